/*
 * Draws the editor for one sound and passes what the user does on to its owner. Edits, playback
 * and selection go to `sound`, while renaming, copying and pasting go through the callbacks in the
 * props. Nothing of the sound is kept here: what is shown comes from `state`, and only the
 * loudness levels are derived and remembered between renders. The effect buttons come from a
 * table, so a new effect needs an entry there besides its processing.
 */
import {
  Bot,
  ClipboardPaste,
  Copy,
  CopyPlus,
  Play,
  Rabbit,
  Redo2,
  Square,
  Trash2,
  TriangleAlert,
  Turtle,
  Undo2,
  Volume1,
  Volume2,
  VolumeX
} from 'lucide-react';
import {useMemo, type ComponentType, type InputHTMLAttributes, type MouseEvent, type Ref} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {BufferedInputHOC} from '../../../ui/controls/buffered-input';
import {classes} from '../../../ui/styles/classes';
import {measureChunkLevels} from '../../base/media/levels';
import {pieceOf, type EditedSound, type SoundState} from './edited-sound';
import {SOUND_EFFECT_TYPES, type SoundEffect} from './effects/sound-effects';
import {EchoIcon, FadeInIcon, FadeOutIcon, ReverseIcon} from './sound-icons';
import {SoundSelection} from './sound-selection';
import {formatProgress, formatSoundSize, soundMessages} from './sound-texts';
import {WaveformView} from './waveform-view';
import waveform from './waveform.module.css';
import styles from './sound-editor.module.css';

/**
 * Used below with the sound's id as its key, so that another sound gets a fresh field instead of a
 * name half typed for the last one. Made once out here, because a component created during
 * rendering would be a new type each time and lose the focus.
 */
const NameField = BufferedInputHOC((props: InputHTMLAttributes<HTMLInputElement>) => <input type="text" {...props} />);

interface Props {
  ref: Ref<HTMLDivElement>;
  /**
   * Its `undo`, `redo`, `select`, `play` and `stop` are passed on as bare functions, so they must
   * work without being called on the object.
   */
  sound: EditedSound;
  /**
   * An edit has to bring a new `samples` array: the levels are measured again only when the array
   * is another one, not when its contents change.
   */
  state: SoundState;
  name: string;
  /** In seconds. */
  duration: number;
  /** Of the stored file, in bytes. */
  size: number;
  /**
   * Shows a warning besides the text, although `samples` holds a single channel.
   */
  isStereo: boolean;
  /**
   * Only disables the paste button; the copy buttons are always enabled.
   */
  canPaste: boolean;
  onChangeName: (name: string) => void;
  onCopy: () => void;
  onPaste: () => void;
  onCopyToNew: () => void;
}

/**
 * Also the least number of pieces to aim for in the waveform. A sound of 60000 samples is measured
 * in pieces of 100, and from 614400 samples on the pieces stay at 1024, so longer sounds get more
 * of them.
 */
const WIDTH = 600;
const HEIGHT = 160;
/** Bytes that the Scratch website takes. */
const TOO_LARGE = 10_000_000;

/** The selected sound: its name and tools, its waveform, the effects, and what is to be known of it. */
export function SoundEditorView(props: Props) {
  const {sound, state, name, duration, size, isStereo, canPaste} = props;
  // `pieceOf(state)` is the piece that the tools work on. Delete is enabled only when that is the
  // very `selection` object, so an equal copy would disable it, and so does having no selection
  // while a piece is returned.
  const {samples, sampleRate, selection, playhead} = state;
  // Short sounds would have too few pieces to be seen.
  const levels = useMemo(
    () => measureChunkLevels(samples, Math.min(1024, Math.ceil(samples.length / WIDTH))),
    [samples]
  );
  // Drops the selection on a press beside the things that use it. Buttons are left out because an
  // effect or a copy needs the selection when the click arrives, labels because renaming should
  // not lose it, and the waveform because it handles selecting itself.
  const clear = ({target}: MouseEvent): void => {
    if (selection && !(target as Element).closest(`button, label, .${waveform.wave}`)) sound.select(null);
  };
  return (
    <div ref={props.ref} className={styles.editor} onMouseDown={clear}>
      <div className={styles.toolbar}>
        <label className={`labelled ${styles.name}`}>
          <FormattedMessage {...soundMessages.sound} />
          <NameField key={sound.soundId} className="field" value={name} tabIndex={1} onSubmit={props.onChangeName} />
        </label>
        <IconButton title={soundMessages.undo} icon={Undo2} disabled={!state.canUndo} onClick={sound.undo} />
        <IconButton title={soundMessages.redo} icon={Redo2} disabled={!state.canRedo} onClick={sound.redo} />
        <hr />
        <Tool title={soundMessages.copy} icon={Copy} onClick={props.onCopy} />
        <Tool title={soundMessages.paste} icon={ClipboardPaste} disabled={!canPaste} onClick={props.onPaste} />
        <Tool title={soundMessages.copyToNew} icon={CopyPlus} isDirected onClick={props.onCopyToNew} />
        <hr />
        <Tool
          title={soundMessages.delete}
          icon={Trash2}
          disabled={pieceOf(state) !== selection}
          onClick={() => void sound.delete()}
        />
      </div>
      <div className={styles.page}>
        <div className={waveform.wave} style={{height: HEIGHT}} dir="ltr">
          <WaveformView levels={levels} width={WIDTH} height={HEIGHT} />
          <SoundSelection selection={selection} playhead={playhead} onSelect={sound.select} />
        </div>
        <div className={styles.controls}>
          <Effects sound={sound} state={state} />
          <PlayButton isPlaying={Boolean(playhead)} sound={sound} />
        </div>
        <div className={styles.info}>
          <b>{formatProgress(state, duration)}</b>
          <span>
            {`${sampleRate}Hz `}
            <FormattedMessage {...(isStereo ? soundMessages.stereo : soundMessages.mono)} />
            {` (${formatSoundSize(size)})`}
          </span>
        </div>
        <div className={styles.warnings}>
          {size >= TOO_LARGE && <Warning text={soundMessages.tooLarge} />}
          {isStereo && <Warning text={soundMessages.stereoAlert} />}
        </div>
      </div>
    </div>
  );
}

type Icon = ComponentType<{size?: number}>;

/**
 * In the order in which the buttons appear. The last entry of a row marks icons that are mirrored
 * where text runs from the right, here those with a loudspeaker.
 */
const effects: ReadonlyArray<[effect: SoundEffect, title: MessageDescriptor, icon: Icon, isDirected?: boolean]> = [
  [SOUND_EFFECT_TYPES.FASTER, soundMessages.faster, Rabbit],
  [SOUND_EFFECT_TYPES.SLOWER, soundMessages.slower, Turtle],
  [SOUND_EFFECT_TYPES.LOUDER, soundMessages.louder, Volume2, true],
  [SOUND_EFFECT_TYPES.SOFTER, soundMessages.softer, Volume1, true],
  [SOUND_EFFECT_TYPES.MUTE, soundMessages.mute, VolumeX, true],
  [SOUND_EFFECT_TYPES.FADEIN, soundMessages.fadeIn, FadeInIcon],
  [SOUND_EFFECT_TYPES.FADEOUT, soundMessages.fadeOut, FadeOutIcon],
  [SOUND_EFFECT_TYPES.REVERSE, soundMessages.reverse, ReverseIcon],
  [SOUND_EFFECT_TYPES.ROBOT, soundMessages.robot, Bot],
  [SOUND_EFFECT_TYPES.ECHO, soundMessages.echo, EchoIcon]
];

/** Above this, the peaks are cut off already. */
const CLIPPING = 1.2;

/**
 * Measures the loudness apart from the waveform, in pieces of the default size and not in those
 * fitted to the width, so the limit does not depend on how the sound is drawn.
 */
function Effects({sound, state}: Pick<Props, 'sound' | 'state'>) {
  const {samples} = state;
  const levels = useMemo(() => measureChunkLevels(samples), [samples]);
  const {start, end} = pieceOf(state);
  // Rounds outwards so that pieces covered in part count as well: with 100 levels, a selection
  // from 0.255 to 0.503 looks at those from 25 up to 51. One loud piece is enough to disable the
  // louder button; the other effects stay available.
  const isTooLoud = levels
    .slice(Math.floor(start * levels.length), Math.ceil(end * levels.length))
    .some(level => level > CLIPPING);
  return (
    <div className={styles.effects}>
      {effects.map(([effect, title, icon, isDirected]) => (
        <Tool
          key={effect}
          title={title}
          icon={icon}
          iconSize={24}
          isDirected={isDirected}
          disabled={effect === SOUND_EFFECT_TYPES.LOUDER && isTooLoud}
          onClick={() => void sound.apply(effect)}
        />
      ))}
    </div>
  );
}

/**
 * Shared by both kinds of button.
 */
interface ButtonProps {
  title: MessageDescriptor;
  icon: Icon;
  /**
   * Read by `Tool` alone; `IconButton` draws its icon at 20.
   */
  iconSize?: number;
  /** Mirrored in languages that are written from the right. */
  isDirected?: boolean;
  /**
   * Left out, the button is enabled.
   */
  disabled?: boolean;
  onClick: () => void;
}

/**
 * Shows no text, so the title is also given as the label for screen readers. It does not read
 * `isDirected`, so its icons are not mirrored by it.
 */
function IconButton({title, icon: Img, disabled, onClick}: ButtonProps) {
  const label = useIntl().formatMessage(title);
  return (
    <button
      type="button"
      className="icon-button"
      title={label}
      aria-label={label}
      disabled={disabled}
      onClick={onClick}
    >
      <Img size={20} />
    </button>
  );
}

/** An icon over its title. */
function Tool({title, icon: Img, iconSize = 20, isDirected, disabled, onClick}: ButtonProps) {
  // Serves as tooltip and as visible text, which already names the button for screen readers.
  const label = useIntl().formatMessage(title);
  return (
    <button
      type="button"
      className={classes(styles.tool, isDirected && styles.directed)}
      title={label}
      disabled={disabled}
      onClick={onClick}
    >
      <Img size={iconSize} />
      <span>{label}</span>
    </button>
  );
}

/**
 * One button for both: icon, label and action all follow `isPlaying`, so they cannot disagree. It
 * keeps no state of its own and changes only when the playhead in `state` does.
 */
function PlayButton({isPlaying, sound}: {isPlaying: boolean; sound: EditedSound}) {
  const label = useIntl().formatMessage(isPlaying ? soundMessages.stop : soundMessages.play);
  const Img = isPlaying ? Square : Play;
  return (
    <button
      type="button"
      className={styles['round-button']}
      title={label}
      aria-label={label}
      onClick={isPlaying ? sound.stop : sound.play}
    >
      <Img size={24} fill="currentColor" />
    </button>
  );
}

/**
 * Decides nothing itself: the view shows it for a stored file of 10,000,000 bytes or more and for
 * stereo, and both can appear together.
 */
const Warning = ({text}: {text: MessageDescriptor}) => (
  <p className={styles.warning}>
    <TriangleAlert size={16} />
    <FormattedMessage {...text} />
  </p>
);
