/*
 * Shows the settings of one addon, each with a control that fits its type, and a button for each
 * preset. Controls read their value from the store while rendering and write back through `set`,
 * so no copy is kept here. A changed setting can make others appear or vanish, as their conditions
 * are evaluated anew on every render. Buffered fields hand over their text on submit, and for
 * numbers it is checked and limited before it is stored.
 */
import {RotateCcw} from 'lucide-react';
import {Fragment} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {clamp} from '../common/numbers';
import type {AddonSetting} from '../gui/base/addon-settings/manifest';
import {settingsStore as store} from '../gui/base/addon-settings/settings-store';
import {BufferedInput} from '../ui/controls/buffered-input';
import {Checkbox} from '../ui/controls/checkbox';
import styles from './addons.module.css';
import type {Listed} from './listed';
import {manifestText} from './texts';

/** The settings of an addon that apply just now, and its presets. */
export function SettingControls({id, manifest: {settings = [], presets = []}}: Listed) {
  const text = (key: string, english: string): string => manifestText(id, key, english);
  // A setting whose condition fails is merely not shown; nothing here changes its stored value.
  const shown = settings.filter(setting => store.evaluateCondition(id, setting.if));
  // Presets alone are reason enough for the box; with neither, no empty box is left behind.
  if (!shown.length && !presets.length) return null;
  return (
    <div className={styles.settings}>
      {shown.map(setting => (
        <Fragment key={setting.id}>
          <label htmlFor={controlId(id, setting)}>{text(`@settings-name-${setting.id}`, setting.name)}</label>
          <span>
            <Control addonId={id} setting={setting} />
          </span>
        </Fragment>
      ))}
      {presets.length > 0 && (
        <>
          <span>
            <FormattedMessage id="addonsPage.presets" defaultMessage="Presets" />
          </span>
          <span className={styles.presets}>
            {presets.map(({id: preset, name, description = ''}) => (
              <button
                key={preset}
                type="button"
                className="button"
                title={text(`@preset-description-${preset}`, description)}
                onClick={() => store.applyAddonPreset(id, preset)}
              >
                {text(`@preset-name-${preset}`, name)}
              </button>
            ))}
          </span>
        </>
      )}
    </div>
  );
}

/**
 * Holds the addon's id as well, because two open addons may have settings of the same id. The
 * label and its control both take their id from here and must agree.
 */
const controlId = (addonId: string, {id}: AddonSetting): string => `setting/${addonId}/${id}`;

function Control({addonId, setting}: {addonId: string; setting: AddonSetting}) {
  const {id, type, min, max, potentialValues = []} = setting;
  const reset = useIntl().formatMessage({id: 'addonsPage.reset', defaultMessage: 'Reset'});
  const value = store.getAddonSetting(addonId, id);
  // The reset button sends `null` through here instead of looking up a default in the manifest.
  const set = (now: unknown): void => store.setAddonSetting(addonId, id, now);
  const common = {id: controlId(addonId, setting)};
  // Shared by the colour, text and number controls; switches and choices go without it.
  const resetButton = (
    <button type="button" className="icon-button" title={reset} aria-label={reset} onClick={() => set(null)}>
      <RotateCcw size={16} />
    </button>
  );
  switch (type) {
    case 'boolean':
      // Compared with `true`, so that a missing value shows as unchecked and the checkbox still
      // gets a boolean.
      return <Checkbox {...common} checked={value === true} onChange={event => set(event.target.checked)} />;
    // The pressed button is the one whose id equals the value; if none does, none looks pressed.
    case 'select':
      return (
        <span {...common} className="toggles is-text" role="group">
          {potentialValues.map(option => (
            <button key={option.id} type="button" aria-pressed={option.id === value} onClick={() => set(option.id)}>
              {manifestText(addonId, `@settings-select-${id}-${option.id}`, option.name)}
            </button>
          ))}
        </span>
      );
    // React calls `onChange` on each input event, so the store may be written many times while a
    // colour is being picked.
    case 'color':
      return (
        <>
          <input
            {...common}
            type="color"
            className={styles.color}
            value={String(value)}
            onChange={event => set(event.target.value)}
          />
          {resetButton}
        </>
      );
    // A missing value shows as an empty field, not as the word `undefined`.
    case 'string':
    case 'untranslated':
      return (
        <>
          <BufferedInput {...common} className="field" value={String(value ?? '')} onSubmit={set} />
          {resetButton}
        </>
      );
    // Whatever type was not named above is edited as a number.
    default: {
      // A `positive_integer` starts at 0, whatever `min` says; other numbers may have no lower
      // limit at all.
      const lowest = type === 'positive_integer' ? 0 : min;
      // What is no number leaves the stored one.
      const submit = (typed: string): void => {
        // `Number('')` would be 0, so a blank field is made `NaN` by hand. Otherwise clearing the
        // field would store a zero.
        const number = typed.trim() ? Number(typed) : NaN;
        // Limits that are missing become infinite and so have no effect. With 0 and 10 as limits,
        // `3.6` is stored as 4 and `12.6` as 10, while `Infinity` fails the check and is not
        // stored.
        if (Number.isFinite(number)) set(Math.round(clamp(number, lowest ?? -Infinity, max ?? Infinity)));
      };
      return (
        <>
          <BufferedInput
            {...common}
            type="number"
            min={lowest}
            max={max}
            className="field field-number"
            value={String(value ?? '')}
            onSubmit={submit}
          />
          {resetButton}
        </>
      );
    }
  }
}
