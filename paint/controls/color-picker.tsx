/*
 * Lets the user choose a colour by sliders, a plane, a typed code, the system's picker or the eye
 * dropper. Sliders, plane and text go through change, which remembers the slider values and then
 * hands the colour text to the owner. The owner's new colour comes back as a prop, and the
 * remembered values are used as long as they belong to it. Which of the two gradient colours is
 * edited depends on an index in the editor's state.
 */
import {Pipette, Slash} from 'lucide-react';
import {useRef, useState, type InputHTMLAttributes} from 'react';
import {defineMessages, useIntl, type MessageDescriptor} from 'react-intl';
import styles from './color-picker.module.css';
import {ColorPlane} from './color-plane';
import {
  normalizeHexColor,
  readColor,
  sliderBackground,
  writeColor,
  type Channel,
  type ColorValues
} from './color-values';
import {GradientTools} from './gradient-tools';
import {paper} from '../graphics';
import * as actions from '../state/actions';
import type {Mode} from '../state/modes';
import type {ColorState, ColorValue, GradientType} from '../state/types';
import {useEditor, usePaint} from '../view/context';
import {BufferedInputHOC} from '../../ui/controls/buffered-input';
import {usePanelFocus} from '../../ui/hooks/use-panel-focus';

const messages = defineMessages({
  hue: {id: 'paint.paintEditor.hue', defaultMessage: 'Color'},
  saturation: {id: 'paint.paintEditor.saturation', defaultMessage: 'Saturation'},
  brightness: {id: 'paint.paintEditor.brightness', defaultMessage: 'Brightness'},
  alpha: {id: 'zp.paint.alpha', defaultMessage: 'Opacity'},
  system: {id: 'paint.colorPicker.system', defaultMessage: "Choose from the system's colors"},
  code: {id: 'paint.colorPicker.code', defaultMessage: 'Color code'},
  none: {id: 'paint.colorPicker.none', defaultMessage: 'No color'},
  pick: {id: 'paint.colorPicker.pick', defaultMessage: 'Pick a color from the drawing'}
});

/** Tools whose marks have one colour, and those that need one. */
const plainModes: readonly Mode[] = [
  'BRUSH',
  'ERASER',
  'TEXT',
  'LINE',
  'PEN',
  'BIT_BRUSH',
  'BIT_ERASER',
  'BIT_LINE',
  'BIT_TEXT'
];
/**
 * Here the button for no colour is left out, and an eye dropper that finds none changes nothing.
 */
const colorfulModes: readonly Mode[] = ['BIT_LINE', 'BIT_RECT', 'BIT_OVAL', 'BIT_TEXT'];

/**
 * Made once, outside the components: a new component type on each render would mount the field
 * anew and lose what is being typed.
 */
const TextInput = BufferedInputHOC((props: InputHTMLAttributes<HTMLInputElement>) => <input {...props} />);

interface ColorPickerProps {
  label: string;
  color: ColorState;
  /**
   * null stands for no colour.
   */
  onChangeColor: (color: string | null) => void;
  onChangeGradientType: (type: GradientType) => void;
  onSwap: () => void;
}

export function ColorPicker({label, color, onChangeColor, onChangeGradientType, onSwap}: ColorPickerProps) {
  const editor = useEditor();
  const intl = useIntl();
  // 0 is the primary colour, 1 the secondary. The pickers for fill and outline share it.
  const index = usePaint(state => state.fillMode.colorIndex);
  const mode = usePaint(state => state.mode);
  const isPicking = usePaint(state => state.color.eyeDropper.active);
  const shown = index ? color.secondary : color.primary;
  const [values, remember] = useColorValues(shown, index);
  const panel = useRef<HTMLDivElement>(null);
  usePanelFocus(panel);

  // Without a text of its own the colour is written from the values, which gives null at alpha 0.
  // The same text is remembered and handed on, so that useColorValues can recognise it when it
  // comes back.
  const change = (next: ColorValues, text = writeColor(next)): void => {
    remember(next, text);
    onChangeColor(text);
  };
  // The opacity slider runs to 100 but alpha to 1: 40 becomes 0.4. Moving another slider while
  // alpha is 0 makes the colour opaque, because it would otherwise be written as null again and
  // the move would have no effect.
  const changeChannel = (channel: Channel, value: number): void =>
    change(
      channel === 'alpha' ? {...values, alpha: value / 100} : {...values, alpha: values.alpha || 1, [channel]: value}
    );
  const changeText = (text: string): void => {
    // "#ABC" goes on as "#aabbcc". The typed code itself is passed along instead of being computed
    // back from hue, saturation and brightness.
    const normal = normalizeHexColor(text);
    change(readColor(normal), normal);
  };
  const needsColor = colorfulModes.includes(mode);
  // Bypasses change, so the sliders are read from the picked colour unless it is the one
  // remembered.
  const pick = (picked: string | null): void => {
    if (picked || !needsColor) onChangeColor(picked);
  };
  // No colour and mixed colours give "#00000000". The system's colour input takes no alpha and
  // gets the first seven characters; a colour chosen there has six digits and is therefore opaque.
  const hex = normalizeHexColor(shown);
  // Takes a list, so that the plane can stand in for the saturation and brightness rows.
  const channels = (...shownChannels: Channel[]) =>
    shownChannels.map(channel => (
      <ChannelRow
        key={channel}
        label={intl.formatMessage(messages[channel])}
        value={channel === 'alpha' ? 100 * values.alpha : values[channel]}
        color={hex}
        background={sliderBackground(channel, values)}
        isSeeThrough={channel === 'alpha'}
        onChange={value => changeChannel(channel, value)}
      />
    ));
  // For controls without visible text: the tooltip and the name for screen readers are the same.
  const named = (message: MessageDescriptor) => {
    const title = intl.formatMessage(message);
    return {title, 'aria-label': title};
  };
  // With tabIndex -1 the panel can be focused by code without being a tab stop.
  return (
    <div ref={panel} className={styles.picker} role="dialog" aria-label={label} tabIndex={-1}>
      {!plainModes.includes(mode) && (
        <GradientTools color={color} onChangeType={onChangeGradientType} onSwap={onSwap} />
      )}
      {channels('hue')}
      {editor.props.hasColorPlane?.() ? (
        <ColorPlane
          label={`${intl.formatMessage(messages.saturation)}, ${intl.formatMessage(messages.brightness)}`}
          values={values}
          color={hex}
          onChange={(saturation, brightness) => change({...values, alpha: values.alpha || 1, saturation, brightness})}
        />
      ) : (
        channels('saturation', 'brightness')
      )}
      {channels('alpha')}
      <hr />
      <div className={styles.line}>
        <input
          type="color"
          className={styles.system}
          value={hex.slice(0, 7)}
          {...named(messages.system)}
          onChange={event => changeText(event.target.value)}
        />
        <TextInput
          className="field"
          value={hex}
          placeholder="#123abc"
          spellCheck={false}
          aria-label={intl.formatMessage(messages.code)}
          onSubmit={changeText}
        />
      </div>
      <div className={styles.line}>
        {!needsColor && (
          <button
            type="button"
            className={styles.none}
            aria-pressed={shown === null}
            {...named(messages.none)}
            onClick={() => change({...values, alpha: 0})}
          >
            <Slash size={22} aria-hidden />
          </button>
        )}
        <button
          type="button"
          className={styles.pick}
          aria-pressed={isPicking}
          {...named(messages.pick)}
          onClick={() =>
            editor.dispatch(isPicking ? actions.deactivateEyeDropper() : actions.activateEyeDropper(paper.tool, pick))
          }
        >
          <Pipette size={18} aria-hidden />
        </button>
      </div>
    </div>
  );
}

/**
 * The sliders keep their places while the colour they made is shown. Grey and black would otherwise forget the hue.
 */
function useColorValues(shown: ColorValue, index: 0 | 1) {
  // Undefined until the first change, when the values are read from the colour itself.
  const [made, setMade] = useState<{values: ColorValues; color: ColorValue; index: 0 | 1}>();
  // Hue 30 at brightness 0 is written as "#000000", which reads back as hue 0; the remembered 30
  // stays instead. A colour from elsewhere, such as the eye dropper, differs and drops the memory.
  // The index counts too, since both gradient colours may be equal while their sliders stand
  // apart.
  const isShown = made?.color === shown && made.index === index;
  const remember = (values: ColorValues, color: ColorValue): void => setMade({values, color, index});
  return [isShown ? made.values : readColor(shown), remember] as const;
}

interface ChannelRowProps {
  label: string;
  /** From 0 to 100. */
  value: number;
  onChange: (value: number) => void;
  /**
   * A CSS gradient. For a see-through channel a second layer is put beneath it.
   */
  background: string;
  color: string;
  isSeeThrough: boolean;
}

/**
 * The field shows one decimal, 33.333 as 33.3, while the slider keeps the full value. What is
 * typed is brought into range, 120 to 100, as min and max do not stop typing.
 */
function ChannelRow({label, value, onChange, background, color, isSeeThrough}: ChannelRowProps) {
  return (
    <div className={styles.channel}>
      <label>
        {label}
        <TextInput
          type="number"
          step="any"
          min={0}
          max={100}
          className="field field-number"
          value={Math.round(10 * value) / 10}
          onSubmit={typed => onChange(Math.max(0, Math.min(100, typed)))}
        />
      </label>
      <input
        type="range"
        aria-label={label}
        min={0}
        max={100}
        step="any"
        value={value}
        style={{'--color': color, background: background + (isSeeThrough ? ', var(--see-through)' : '')} as object}
        onChange={event => onChange(event.target.valueAsNumber)}
      />
    </div>
  );
}
