/*
 * Lists the stored themes as cards to wear, edit, download or delete. A click on a card hands its
 * theme to onChangeTheme, and the card whose uuid matches the current theme is marked as active.
 * Editing is left to the dialog through onEdit, while deleting first sets doomed, which opens a
 * question, and goes on only when that is confirmed. An empty library shows an invitation to
 * create a theme instead. Swatch paints the small sample, here and in the create tab.
 */
import {Blend, Download, SwatchBook, Trash2} from 'lucide-react';
import {useState} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {EmptyState} from '../../ui/controls/empty-state';
import {IconButton} from '../../ui/controls/icon-button';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import {CustomTheme} from '../../ui/themes/custom-theme';
import type {Theme} from '../../ui/themes/theme';
import {writeThemeFile} from '../../ui/themes/theme-files';
import {removeTheme} from '../../ui/themes/theme-library';
import {SimpleDialog} from '../../ui/windows/simple-dialog';
import type {TabProps} from './custom-themes-dialog';
import {messages as shared} from './messages';
import styles from './custom-themes.module.css';

/**
 * gradient and custom describe a theme that has no description of its own.
 */
const messages = defineMessages({
  edit: {id: 'zp.customThemes.editGradient', defaultMessage: 'Edit gradient'},
  export: {id: 'zp.customThemes.exportTheme', defaultMessage: 'Export theme'},
  remove: {id: 'zp.customThemes.deleteTheme', defaultMessage: 'Delete theme'},
  gradient: {id: 'zp.customThemes.gradientTheme', defaultMessage: 'Gradient theme'},
  custom: {id: 'zp.customThemes.customTheme', defaultMessage: 'Custom theme'}
});
const questions = {
  sure: {id: 'vn.customThemes.deleteConfirm', defaultMessage: 'Delete “{name}”? This cannot be undone.'},
  deleted: {id: 'vn.customThemes.deleted', defaultMessage: '“{name}” deleted.'},
  failed: {id: 'zp.customThemes.delete.failed', defaultMessage: 'Failed to delete theme: {error}'}
} satisfies Record<string, MessageDescriptor>;

/**
 * Each character other than an unaccented Latin letter or a digit becomes an underscore, so that
 * the name suits a file: "My Theme 2!" gives "my_theme_2_-theme.json".
 */
export const fileNameOf = (name: string): string => `${name.replace(/[^A-Za-z0-9]/g, '_').toLowerCase()}-theme.json`;

export function LibraryTab(props: TabProps & {onCreate: () => void; onEdit: (theme: CustomTheme) => void}) {
  const {theme: current, themes, onChangeTheme, onCreate, onEdit, attempt, tell} = props;
  const {formatMessage} = useIntl();
  // The theme the user is being asked about; null means that no question is open.
  const [doomed, setDoomed] = useState<CustomTheme | null>(null);
  // Comes after the hooks, whose number must not change when the library fills up or becomes
  // empty.
  if (themes.length === 0) {
    return (
      <EmptyState
        icon={SwatchBook}
        title={<FormattedMessage id="zp.customThemes.empty" defaultMessage="No custom themes yet" />}
        hint={
          <FormattedMessage
            id="vn.customThemes.empty.hint"
            defaultMessage="Create one from your current look, or build a gradient."
          />
        }
      >
        <button type="button" className="button button-primary" onClick={onCreate}>
          <FormattedMessage id="vn.customThemes.empty.create" defaultMessage="Create a theme" />
        </button>
      </EmptyState>
    );
  }
  // Falls back to the kind of theme when the description is empty, with the author behind it
  // unless that is "User". A gradient theme by "Studio" reads "Gradient theme · Studio"; filter
  // drops the false or empty part, so no lone separator is left.
  const about = ({description, gradient, author}: CustomTheme): string =>
    description ||
    [formatMessage(gradient ? messages.gradient : messages.custom), author !== 'User' && author]
      .filter(Boolean)
      .join(' · ');
  // Compares uuids, as the current theme may be another object than the one in the list. A theme
  // that is not a custom one never matches.
  const isShown = ({uuid}: CustomTheme): boolean => current instanceof CustomTheme && current.uuid === uuid;
  const remove = (theme: CustomTheme): void => {
    // Closes the question at once, so it is gone before a failure can open the alert.
    setDoomed(null);
    void attempt(
      () => {
        // The windows keep their look, which is stored by itself from now on.
        if (isShown(theme)) onChangeTheme(() => theme._create(theme._getOptions()));
        // Comes after the page has been given its own copy, so the theme in use is not the one
        // being removed. If this throws, the success message below is skipped.
        removeTheme(theme.uuid);
        tell(formatMessage(questions.deleted, {name: theme.name}));
      },
      error => formatMessage(questions.failed, {error})
    );
  };
  // Uses the same writer as the full export, with a list of one. Nothing is reported on success;
  // only a failure shows a message.
  const save = (theme: CustomTheme): unknown =>
    attempt(
      async () => saveBlobAs(fileNameOf(theme.name), await writeThemeFile([theme])),
      error => formatMessage(shared.exportFailed, {error})
    );
  return (
    <div className={styles.themes}>
      {themes.map(theme => {
        // Worked out once per card, since the frame, the pressed state and the tag must agree.
        const isActive = isShown(theme);
        return (
          <div key={theme.uuid} className={isActive ? `${styles.theme} ${styles.active}` : styles.theme}>
            <button
              type="button"
              className={styles.main}
              title={about(theme)}
              aria-pressed={isActive}
              onClick={() => onChangeTheme(() => theme)}
            >
              <Swatch theme={theme} />
              <span className={styles.name}>
                <b>{theme.name}</b>
                {isActive && (
                  <span className="tag tag-accent">
                    <FormattedMessage id="vn.customThemes.active" defaultMessage="Active" />
                  </span>
                )}
              </span>
              <span className={styles.about}>{about(theme)}</span>
            </button>
            <span className={styles.actions}>
              {theme.gradient && (
                <IconButton icon={Blend} title={formatMessage(messages.edit)} onClick={() => onEdit(theme)} />
              )}
              <IconButton icon={Download} title={formatMessage(messages.export)} onClick={() => save(theme)} />
              <IconButton icon={Trash2} title={formatMessage(messages.remove)} onClick={() => setDoomed(theme)} />
            </span>
          </div>
        );
      })}
      {doomed && (
        <SimpleDialog
          type="confirm"
          title={formatMessage(messages.remove)}
          message={formatMessage(questions.sure, {name: doomed.name})}
          answers={{deletes: true}}
          onOk={() => remove(doomed)}
          onCancel={() => setDoomed(null)}
        />
      )}
    </div>
  );
}

/** The theme's gradient, or its accent. */
export function Swatch({theme}: {theme: Theme}) {
  // Asks the theme itself for its colours, so any Theme can be shown, not just a custom one.
  const colors = theme.getGuiColors();
  const image = colors['menu-bar-background-image'];
  // "none" is a non-empty text but paints nothing, so it counts as having no image. Then the
  // accent is used, and the fixed blue only if the theme gives no accent. The CSS background
  // property takes an image or a colour, so one style serves all three cases.
  const background = image && image !== 'none' ? image : (colors['looks-secondary'] ?? '#4c97ff');
  return <span className={styles.swatch} style={{background}} />;
}
