/*
 * Edits a gradient theme as one draft object and hands it over whole on submitting. It serves both
 * making and changing: initial gives the starting values and decides the label of the last button.
 * The fields, the presets and the bar of stops merge their parts into the draft through change,
 * and everything drawn comes from that draft. Nothing is stored here; onSubmit does that, once the
 * preview has ended. themeOf builds the theme for the preview and for the create tab alike, so
 * both come from the same steps.
 */
import {Eye, EyeOff} from 'lucide-react';
import {useEffect, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {useLatest} from '../../ui/hooks/use-latest';
import type {CustomTheme} from '../../ui/themes/custom-theme';
import {detectTheme} from '../../ui/themes/detect-theme';
import {createLinearGradient, evenStops, gradientPresets, type ColorStop} from '../../ui/themes/gradients';
import {gradientTheme} from '../../ui/themes/theme-library';
import {endPreview, startPreview} from '../../ui/themes/theme-preview';
import {GradientStops} from './gradient-stops';
import styles from './custom-themes.module.css';

/**
 * Plain values only, replaced by copies and never written to. The primary colour is kept apart
 * from the stops: a new first colour or a preset sets it, and its own field can then change it
 * alone.
 */
export interface GradientDraft {
  name: string;
  description: string;
  stops: ColorStop[];
  /** Degrees. */
  direction: number;
  /** Of the interface's accents. */
  primary: string;
}

/**
 * One object is the starting state of every new editor, which works because changes copy it. The
 * primary colour equals that of the first stop, as it would after choosing that colour on the bar.
 */
const newDraft: GradientDraft = {
  name: '',
  description: '',
  direction: 90,
  primary: '#ff6b6b',
  stops: [
    {color: '#ff6b6b', position: 0},
    {color: '#4ecdc4', position: 100}
  ]
};
/**
 * The place in the list is the angle divided by 45, so the order matters: → at index 2 stands for
 * 90 degrees and ↖ at index 7 for 315.
 */
const arrows = ['↑', '↗', '→', '↘', '↓', '↙', '←', '↖'];

const messages = defineMessages({
  namePlaceholder: {id: 'zp.customThemes.gradientBuilder.namePlaceholder', defaultMessage: 'My Gradient Theme'},
  aboutPlaceholder: {
    id: 'zp.customThemes.gradientBuilder.descriptionPlaceholder',
    defaultMessage: 'Describe your gradient theme...'
  },
  preview: {id: 'zp.customThemes.gradientBuilder.applyPreview', defaultMessage: 'Apply this theme to see how it looks'}
});

/** Like the page's theme in all else. */
export const themeOf = ({name, description, stops, primary, direction}: GradientDraft): CustomTheme =>
  gradientTheme(name, description, stops, primary, direction, detectTheme());

interface GradientThemeEditorProps {
  /** Of a theme that is being changed. */
  initial?: GradientDraft;
  /**
   * Gets the name and description as typed. The name can be blank when the keyboard submits, so
   * the receiver has to check it.
   */
  onSubmit: (draft: GradientDraft) => unknown;
  onCancel: () => void;
}

export function GradientThemeEditor({initial, onSubmit, onCancel}: GradientThemeEditorProps) {
  // initial counts on the first render only; a later one would not reach the draft. To edit
  // another theme the component has to be mounted anew, which the key in the dialog brings about.
  const [draft, setDraft] = useState(initial ?? newDraft);
  // Marks the button of the preset picked last, and is no part of the draft.
  const [preset, setPreset] = useState<string>();
  // Mirrors for the button what startPreview and endPreview do outside React, so each call of them
  // here goes with a change of this flag.
  const [isPreviewed, setIsPreviewed] = useState(false);
  const {formatMessage} = useIntl();
  const {name, description, stops, direction, primary} = draft;
  // Merges into the newest state, not into the draft of this render. When the first colour
  // changes, stops and primary arrive one after the other, and with the rendered draft the second
  // would undo the first.
  const change = (changes: Partial<GradientDraft>): void => setDraft(before => ({...before, ...changes}));
  const submit = (): void => {
    // The preview ends before onSubmit, so the caller does its work with the preview gone. The
    // flag is lowered too, because a failed save leaves the editor open and its button must offer
    // the preview again.
    endPreview();
    setIsPreviewed(false);
    onSubmit(draft);
  };
  // submit holds the draft of this render, so both callbacks are handed over again each time.
  useKeys(submit, onCancel);
  return (
    <div className={styles.whole}>
      <GradientStops
        stops={stops}
        background={createLinearGradient(stops, 90)}
        onChange={changed => change({stops: changed})}
        onFirstColor={color => change({primary: color})}
      />
      <div className={styles.form}>
        <label htmlFor="gradient-direction">
          <FormattedMessage id="zp.customThemes.gradientCreator.direction" defaultMessage="Direction" />
        </label>
        <span className={styles.direction}>
          <input
            id="gradient-direction"
            type="range"
            min={0}
            max={360}
            value={direction}
            onChange={event => change({direction: event.target.valueAsNumber})}
          />
          <output>{direction}°</output>
          <span className="toggles">
            {arrows.map((arrow, i) => (
              <button
                key={arrow}
                type="button"
                title={`${i * 45}°`}
                aria-pressed={direction === i * 45}
                onClick={() => change({direction: i * 45})}
              >
                {arrow}
              </button>
            ))}
          </span>
        </span>
        <span id="gradient-presets">
          <FormattedMessage id="zp.customThemes.gradientCreator.quickPresets" defaultMessage="Quick Presets" />
        </span>
        <span className={styles.presets} role="group" aria-labelledby="gradient-presets">
          {gradientPresets.map(({name: title, colors, direction: turned}) => (
            <button
              key={title.id}
              type="button"
              title={formatMessage(title)}
              aria-label={formatMessage(title)}
              aria-pressed={title.id === preset}
              style={{background: createLinearGradient(evenStops(colors), turned)}}
              onClick={() => {
                setPreset(title.id);
                // Name and description survive a preset, as only these three values are merged.
                // The button's background is made from the same even stops and direction, so the
                // gradient gets what the sample shows.
                change({stops: evenStops(colors), direction: turned, primary: colors[0]});
              }}
            />
          ))}
        </span>
        <label htmlFor="gradient-primary">
          <FormattedMessage
            id="zp.customThemes.gradientCreator.primaryColor"
            defaultMessage="Primary Color (for UI accents)"
          />
        </label>
        <span className="labelled">
          <input
            id="gradient-primary"
            type="color"
            className={styles.color}
            value={primary}
            onChange={event => change({primary: event.target.value})}
          />
          {primary}
        </span>
        <label htmlFor="gradient-name">
          <FormattedMessage id="zp.customThemes.gradientDialog.name" defaultMessage="Name" />
        </label>
        <input
          id="gradient-name"
          className="field"
          maxLength={50}
          autoComplete="off"
          placeholder={formatMessage(messages.namePlaceholder)}
          value={name}
          onChange={event => change({name: event.target.value})}
        />
        <label htmlFor="gradient-about">
          <FormattedMessage id="zp.customThemes.createDialog.description" defaultMessage="Description (optional)" />
        </label>
        <textarea
          id="gradient-about"
          className="field"
          maxLength={200}
          rows={2}
          placeholder={formatMessage(messages.aboutPlaceholder)}
          value={description}
          onChange={event => change({description: event.target.value})}
        />
      </div>
      <footer>
        <button
          type="button"
          className="button"
          title={formatMessage(messages.preview)}
          aria-pressed={isPreviewed}
          disabled={!name.trim() && !isPreviewed}
          onClick={() => {
            // The button is disabled for a blank name only while no preview runs, so a preview can
            // still be stopped after the name has been cleared.
            if (isPreviewed) endPreview();
            else startPreview(themeOf(draft));
            setIsPreviewed(!isPreviewed);
          }}
        >
          {isPreviewed ? <EyeOff size={16} /> : <Eye size={16} />}
          {isPreviewed ? (
            <FormattedMessage id="zp.customThemes.gradientCreator.stopPreview" defaultMessage="Stop Preview" />
          ) : (
            <FormattedMessage id="zp.customThemes.gradientCreator.previewTheme" defaultMessage="Preview" />
          )}
        </button>
        <span />
        <button type="button" className="button" onClick={onCancel}>
          <FormattedMessage id="zp.customThemes.createDialog.cancel" defaultMessage="Cancel" />
        </button>
        <button type="button" className="button button-primary" disabled={!name.trim()} onClick={submit}>
          {initial ? (
            <FormattedMessage id="zp.customThemes.gradientEditor.update" defaultMessage="Save Changes" />
          ) : (
            <FormattedMessage id="zp.customThemes.createDialog.create" defaultMessage="Create Theme" />
          )}
        </button>
      </footer>
    </div>
  );
}

/** Wherever the focus is. */
function useKeys(submit: () => unknown, cancel: () => void): void {
  // The listener reads the callbacks from this ref at each key press, so it need not be attached
  // again whenever a render makes new ones.
  const latest = useLatest({submit, cancel});
  useEffect(() => {
    const press = (event: KeyboardEvent): void => {
      // A prevented event was already handled elsewhere. While an input method is composing, Enter
      // and Escape belong to it and must not save or close the editor.
      if (event.defaultPrevented || event.isComposing) return;
      if (event.key === 'Escape') latest.current.cancel();
      // Plain Enter stays free for new lines in the description and for pressing the focused
      // button. The meta key is Command on a Mac. This path does not pass the disabled button,
      // hence the blank names that onSubmit may meet.
      if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) latest.current.submit();
    };
    document.addEventListener('keydown', press);
    // Needs the very function that was added; left behind, the listener would go on submitting for
    // an editor that is gone.
    return () => document.removeEventListener('keydown', press);
  }, [latest]);
}
