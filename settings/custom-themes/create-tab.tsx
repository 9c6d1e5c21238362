/*
 * Offers two ways to make a theme, from the current look or from a gradient, and the editor that
 * changes a stored gradient. CreateTab picks one of three components, and each does its saving
 * inside attempt, so that a throw ends as a message in the dialog's window. On success the theme
 * goes to onChangeTheme where the page is to wear it, and then finish leaves this tab and drops
 * the form. A failure skips the steps after it, so the form stays open with what was typed.
 */
import {useState} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {CustomTheme, gradientInfo, gradientRecord} from '../../ui/themes/custom-theme';
import {detectTheme} from '../../ui/themes/detect-theme';
import {addTheme, createFromCurrentTheme, requireName, updateTheme} from '../../ui/themes/theme-library';
import {endPreview} from '../../ui/themes/theme-preview';
import type {TabProps} from './custom-themes-dialog';
import {GradientThemeEditor, themeOf} from './gradient-theme-editor';
import {Swatch} from './library-tab';
import {messages as shared} from './messages';
import styles from './custom-themes.module.css';

/**
 * The keys current and gradient must match the modes of CreateTab, whose buttons look up their
 * labels with messages[id].
 */
const messages = defineMessages({
  current: {id: 'vn.customThemes.create.fromCurrent', defaultMessage: 'From current'},
  gradient: {id: 'vn.customThemes.create.gradient', defaultMessage: 'Gradient'},
  namePlaceholder: {id: 'zp.customThemes.createDialog.namePlaceholder', defaultMessage: 'My Custom Theme'},
  aboutPlaceholder: {
    id: 'zp.customThemes.createDialog.descriptionPlaceholder',
    defaultMessage: 'A custom theme based on current settings'
  },
  updated: {id: 'vn.customThemes.updated', defaultMessage: 'Theme updated.'}
});
/**
 * The {error} in each text is the message of the caught error, which attempt passes to the
 * callbacks below.
 */
const failures = {
  create: {id: 'vn.customThemes.createFailed', defaultMessage: 'Failed to create theme: {error}'},
  gradient: {id: 'vn.customThemes.gradientFailed', defaultMessage: 'Failed to create gradient theme: {error}'},
  update: {id: 'vn.customThemes.updateFailed', defaultMessage: 'Failed to update gradient theme: {error}'}
} satisfies Record<string, MessageDescriptor>;

/** Makes a theme, or changes the gradient of one. */
export function CreateTab({edited, ...props}: TabProps & {edited: CustomTheme | null}) {
  // Stands before the early return because React needs the same hooks in the same order on every
  // render, with or without an edited theme.
  const [mode, setMode] = useState<'current' | 'gradient'>('current');
  if (edited) return <EditGradient {...props} edited={edited} />;
  return (
    <>
      <div className="toggles is-text">
        {(['current', 'gradient'] as const).map(id => (
          <button
            key={id}
            type="button"
            aria-pressed={id === mode}
            onClick={() => {
              // Switching away unmounts the gradient editor together with its isPreviewed flag,
              // and the editor does not end a preview on unmounting. Without this call the page
              // would go on wearing a theme that no button here could take off.
              endPreview();
              setMode(id);
            }}
          >
            <FormattedMessage {...messages[id]} />
          </button>
        ))}
      </div>
      {mode === 'current' ? <FromCurrent {...props} /> : <CreateGradient {...props} />}
    </>
  );
}

/**
 * Stores the page's look under a name and makes the result the current theme. Name and description
 * are passed on as typed; trimming here only decides whether the form may be sent.
 */
function FromCurrent({theme, onChangeTheme, attempt, finish}: TabProps) {
  const [name, setName] = useState('');
  const [about, setAbout] = useState('');
  const {formatMessage} = useIntl();
  const save = (): unknown =>
    attempt(
      () => {
        // Creation comes first: if it throws, the current theme is left alone and the tab stays
        // open. The message takes its name from the created theme, not from the field.
        const created = createFromCurrentTheme(detectTheme(), name, about);
        onChangeTheme(() => created);
        finish(formatMessage(shared.saved, {name: created.name}));
      },
      error => formatMessage(failures.create, {error})
    );
  return (
    <form
      className={styles.whole}
      onSubmit={event => {
        // Otherwise the browser would submit the form itself and load a page, losing the state of
        // this one.
        event.preventDefault();
        // Repeats the test of the disabled button for any other way a submit event may come. A
        // name of three spaces trims to nothing and is dropped without a message.
        if (name.trim()) save();
      }}
    >
      <div className={styles.look}>
        <Swatch theme={theme} />
        <p>
          <b>
            <FormattedMessage id="vn.customThemes.create.snapshot" defaultMessage="Current look" />
          </b>
          <span className="hint">
            <FormattedMessage
              id="vn.customThemes.create.fromCurrent.hint"
              defaultMessage="Saves accent, GUI mode, blocks, wallpaper, and fonts."
            />
          </span>
        </p>
      </div>
      <div className={styles.form}>
        <label htmlFor="theme-name">
          <FormattedMessage id="zp.customThemes.createDialog.name" defaultMessage="Name" />
        </label>
        <input
          id="theme-name"
          className="field"
          maxLength={50}
          autoComplete="off"
          placeholder={formatMessage(messages.namePlaceholder)}
          value={name}
          onChange={event => setName(event.target.value)}
        />
        <label htmlFor="theme-about">
          <FormattedMessage id="zp.customThemes.createDialog.description" defaultMessage="Description (optional)" />
        </label>
        <textarea
          id="theme-about"
          className="field"
          maxLength={200}
          rows={3}
          placeholder={formatMessage(messages.aboutPlaceholder)}
          value={about}
          onChange={event => setAbout(event.target.value)}
        />
      </div>
      <footer>
        <span />
        <button className="button button-primary" disabled={!name.trim()}>
          <FormattedMessage id="vn.customThemes.create.save" defaultMessage="Save to library" />
        </button>
      </footer>
    </form>
  );
}

/**
 * Adds the editor's draft to the library as a new theme. Cancelling calls finish without a text,
 * so the library opens with no status line.
 */
function CreateGradient({onChangeTheme, attempt, finish}: TabProps) {
  const {formatMessage} = useIntl();
  return (
    <GradientThemeEditor
      onCancel={() => finish()}
      onSubmit={draft =>
        attempt(
          () => {
            // What addTheme returns, rather than the theme built from the draft, is worn by the
            // page and named in the message.
            const created = addTheme(themeOf(draft));
            onChangeTheme(() => created);
            finish(formatMessage(shared.saved, {name: created.name}));
          },
          // That the name is missing says enough.
          error => (draft.name.trim() ? formatMessage(failures.gradient, {error}) : error)
        )
      }
    />
  );
}

/**
 * Needs a theme that has a gradient, which the library tab sees to by showing its edit button for
 * no others.
 */
function EditGradient({edited, theme, onChangeTheme, attempt, finish}: TabProps & {edited: CustomTheme}) {
  const {formatMessage} = useIntl();
  // Splits the stored gradient into the values the editor works with; gradientRecord puts them
  // together again on saving.
  const {colorStops, direction, primaryColor} = gradientInfo(edited.gradient!);
  return (
    <>
      <h3>
        <FormattedMessage id="vn.customThemes.editGradient" defaultMessage="Edit gradient" />
      </h3>
      <GradientThemeEditor
        initial={{
          name: edited.name,
          description: edited.description,
          stops: colorStops,
          direction,
          primary: primaryColor
        }}
        onCancel={() => finish()}
        onSubmit={draft =>
          attempt(
            () => {
              // The uuid stays the same, so this replaces a theme rather than adding one.
              // requireName runs while the argument is being built, so if it throws, updateTheme
              // is not called at all.
              const changed = updateTheme(edited.uuid, {
                name: requireName(draft.name),
                description: draft.description.trim(),
                accent: gradientRecord(draft.stops, draft.direction, draft.primary)
              });
              // The page changes only if it wears the theme being edited; editing another one
              // leaves the look alone. The instanceof test comes first because the current theme
              // need not be a custom one, and the uuids are compared since the two may be
              // different objects for the same theme.
              if (theme instanceof CustomTheme && theme.uuid === edited.uuid) onChangeTheme(() => changed);
              finish(formatMessage(messages.updated));
            },
            // That the name is missing says enough.
            error => (draft.name.trim() ? formatMessage(failures.update, {error}) : error)
          )
        }
      />
    </>
  );
}
