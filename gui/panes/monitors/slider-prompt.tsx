/*
 * Asks for the two ends of a slider's range and hands them on as numbers. The fields keep plain
 * text while the user types, and readRange judges it when the form is submitted. Whether the
 * slider moves in whole steps is not asked for: it follows from how the numbers are written.
 */
import {useEffect, useId, useRef, useState, type Ref} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {withUsualSigns} from '../../../common/full-width';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import styles from './slider-prompt.module.css';

export interface SliderRange {
  sliderMin: number;
  sliderMax: number;
  isDiscrete: boolean;
}

interface SliderPromptProps {
  minValue: number;
  maxValue: number;
  isDiscrete: boolean;
  onCancel: () => void;
  onOk: (range: SliderRange) => void;
}

/** The range in the order in which a slider needs it; null when one of the texts is no number. */
export function readRange(minText: string, maxText: string): SliderRange | null {
  const texts = [minText, maxText].map(withUsualSigns);
  // Number('') is 0, so an empty field would pass as zero. NaN makes the check below refuse it,
  // along with Infinity.
  const [a, b] = texts.map(text => (text.trim() === '' ? NaN : Number(text)));
  if (!Number.isFinite(a) || !Number.isFinite(b)) return null;
  // The text decides, not the number: "10" and "2" give 2 to 10 in whole steps, while "1.0" asks
  // for fractions although it equals 1. The full-width point has to be replaced before this.
  return {sliderMin: Math.min(a, b), sliderMax: Math.max(a, b), isDiscrete: !texts.some(text => text.includes('.'))};
}

export function SliderPrompt({minValue, maxValue, isDiscrete, onCancel, onOk}: SliderPromptProps) {
  // Keeps the kind of slider when OK is pressed without an edit: 5 appears as "5.00" on a slider
  // with fractions, and its point is found again by readRange. With whole steps it is "5".
  const decimals = isDiscrete ? 0 : 2;
  const [min, setMin] = useState(minValue.toFixed(decimals));
  const [max, setMax] = useState(maxValue.toFixed(decimals));
  const intl = useIntl();
  const first = useRef<HTMLInputElement>(null);
  // Runs once, after the field exists, so that typing replaces the old minimum at once.
  useEffect(() => {
    first.current!.focus();
    first.current!.select();
  }, []);
  // A text that is no number closes the prompt as Cancel does, and the old range stays.
  const submit = (): void => {
    const range = readRange(min, max);
    if (range) onOk(range);
    else onCancel();
  };
  return (
    <WindowedModal
      id="sliderPrompt"
      contentLabel={intl.formatMessage({id: 'gui.sliderModal.title', defaultMessage: 'Change slider range'})}
      width={360}
      height={204}
      minWidth={280}
      minHeight={180}
      resizable={false}
      centered
      onRequestClose={onCancel}
    >
      <form
        className={styles.prompt}
        onSubmit={event => {
          // The browser would otherwise send the form and load the page anew.
          event.preventDefault();
          submit();
        }}
      >
        <RangeField
          ref={first}
          label={intl.formatMessage({id: 'gui.sliderModal.min', defaultMessage: 'Minimum value'})}
          value={min}
          onChange={setMin}
        />
        <RangeField
          label={intl.formatMessage({id: 'gui.sliderModal.max', defaultMessage: 'Maximum value'})}
          value={max}
          onChange={setMax}
        />
        <div className={styles.buttons}>
          <button type="button" className="button" onClick={onCancel}>
            <FormattedMessage id="gui.sliderPrompt.cancel" defaultMessage="Cancel" />
          </button>
          <button type="submit" className="button button-primary">
            <FormattedMessage id="gui.sliderPrompt.ok" defaultMessage="OK" />
          </button>
        </div>
      </form>
    </WindowedModal>
  );
}

function RangeField({
  label,
  value,
  onChange,
  ref
}: {
  label: string;
  value: string;
  onChange: (text: string) => void;
  ref?: Ref<HTMLInputElement>;
}) {
  const id = useId();
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{label}</label>
      <input
        ref={ref}
        id={id}
        className="field field-number"
        name={label}
        value={value}
        onChange={event => onChange(event.target.value)}
      />
    </div>
  );
}
