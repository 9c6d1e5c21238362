/*
 * Draws one entry of the addon page, for an addon and for a plugin alike; a given `onDelete` marks
 * the plugin. The row keeps no state of its own: it reads the switch from the store while
 * rendering and hands a flip to `onSwitch`, so the caller can still ask or refuse. While off, it
 * shows just the description under its head line; while on, it opens credits, notes, warnings and
 * the controls of `SettingControls`. A plugin gets a delete button, whereas an addon gets a reset
 * button if it is on and has settings.
 */
import {Info, Palette, Puzzle, RotateCcw, TriangleAlert, X} from 'lucide-react';
import {useId} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {settingsStore as store} from '../gui/base/addon-settings/settings-store';
import {classes} from '../ui/styles/classes';
import styles from './addons.module.css';
import type {Listed} from './listed';
import {SettingControls} from './setting-controls';
import {badgeTags, tagLabel} from './tags';
import {manifestText} from './texts';

interface AddonRowProps extends Listed {
  /** Since the editor was loaded. */
  isChanged: boolean;
  /**
   * Puts the id in brackets after the name, as in `Name (id)`.
   */
  showsId: boolean;
  /**
   * Gets the wanted state, not the present one. The checkbox shows what the store says, so when
   * the caller declines and leaves the store alone, the switch stays where it was.
   */
  onSwitch: (isOn: boolean) => void;
  /** Plugins can be deleted. */
  onDelete?: () => void;
}

/** An addon or a plugin: its switch, and while it is on, all that can be set. */
export function AddonRow({id, manifest, isChanged, showsId, onSwitch, onDelete}: AddonRowProps) {
  const {formatMessage} = useIntl();
  // Ties the article to the span with the name, so that assistive tools announce the row by it.
  // `useId` keeps the link distinct among many rows on one page.
  const nameId = useId();
  // There is no subscription to the store here: a change shows once something above renders the
  // row again.
  const isOn = store.getAddonEnabled(id);
  const text = (key: string, english: string): string => manifestText(id, key, english);
  // The empty defaults let the markup below ask for lengths and map over lists that a manifest
  // leaves out.
  const {tags, credits = [], info = [], settings = [], noCompiler} = manifest;
  // `||` rather than `??`, so that an empty description falls through too. A plugin then says that
  // it tells nothing, while an addon gets an empty text.
  const description =
    text('@description', manifest.description) ||
    (onDelete
      ? formatMessage({id: 'addonsPage.noDescription', defaultMessage: 'This plugin does not tell what it does.'})
      : '');
  // A plugin keeps the puzzle piece even if its manifest carries the `theme` tag.
  const Icon = !onDelete && tags.includes('theme') ? Palette : Puzzle;
  const reset = formatMessage({id: 'addonsPage.reset', defaultMessage: 'Reset'});
  const remove = formatMessage({id: 'addonsPage.deletePlugin', defaultMessage: 'Delete plugin'});
  return (
    <article className={classes(styles.addon, isOn && styles.isOn)} aria-labelledby={nameId}>
      <div className={styles.line}>
        <label>
          <input
            type="checkbox"
            role="switch"
            className={styles.switch}
            checked={isOn}
            onChange={event => onSwitch(event.target.checked)}
          />
          <Icon size={18} aria-hidden />
          <span id={nameId}>
            {text('@name', manifest.name)}
            {showsId && ` (${id})`}
          </span>
        </label>
        {isChanged && (
          <span
            className={styles.changed}
            title={formatMessage({id: 'addonsPage.changed', defaultMessage: 'Changed'})}
          />
        )}
        {badgeTags
          .filter(tag => tags.includes(tag))
          .map(tag => (
            <span key={tag} className={classes('tag', tag === 'danger' && 'tag-danger')}>
              {tagLabel(formatMessage, tag)}
            </span>
          ))}
        {onDelete && (
          <button type="button" className="icon-button" title={remove} aria-label={remove} onClick={onDelete}>
            <X size={16} />
          </button>
        )}
        {!onDelete && isOn && settings.length > 0 && (
          <button
            type="button"
            className="icon-button"
            title={reset}
            aria-label={reset}
            onClick={() => store.resetAddon(id)}
          >
            <RotateCcw size={16} />
          </button>
        )}
      </div>
      {!isOn && (
        <p className={`hint ${styles.about}`} title={description}>
          {description}
        </p>
      )}
      {isOn && (
        <div className={styles.details}>
          <p className="hint">{description}</p>
          {credits.length > 0 && (
            <p className="hint">
              <FormattedMessage id="addonsPage.credits" defaultMessage="Credits:" />{' '}
              {credits.map(({name, link}, i) => (
                <span key={name}>
                  {i > 0 && ', '}
                  {link ? (
                    <a href={link} target="_blank" rel="noreferrer">
                      {name}
                    </a>
                  ) : (
                    name
                  )}
                </span>
              ))}
            </p>
          )}
          {info.map(({id: infoId, text: english, type}) => (
            <p key={infoId} className={`hint ${styles.info}`}>
              {type === 'warning' ? <TriangleAlert size={14} /> : <Info size={14} />}
              {text(`@info-${infoId}`, english)}
            </p>
          ))}
          {noCompiler && (
            <p className={`hint ${styles.info}`}>
              <TriangleAlert size={14} />
              <FormattedMessage
                id="addonsPage.noCompiler"
                defaultMessage="This addon does not work with compiled scripts."
              />
            </p>
          )}
          <SettingControls id={id} manifest={manifest} />
        </div>
      )}
    </article>
  );
}
