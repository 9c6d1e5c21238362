/*
 * A number field for the direction that opens a popover with a dial and the buttons for the
 * rotation style. Field and dial report through the same callback, and nothing is kept here but
 * whether the popover is open. A new direction shows only once the parent passes it back.
 */
import {ArrowLeftRight, Ban, RotateCw} from 'lucide-react';
import {useRef, useState, type InputHTMLAttributes} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../ui/styles/classes';
import type {RotationStyle} from '../../../project/records';
import {BufferedInputHOC} from '../../../ui/controls/buffered-input';
import {Dial} from '../../../ui/controls/dial';
import {Popover} from '../../../ui/controls/popover';
import {ToggleButtons} from '../../../ui/controls/toggle-buttons';
import styles from './direction-picker.module.css';

/**
 * Made once, outside the component. Made while drawing, it would be a new type each time, and
 * React would replace the input and lose focus and typed text.
 */
const NumberField = BufferedInputHOC((props: InputHTMLAttributes<HTMLInputElement>) => <input {...props} />);
const RADIUS = 56;

const rotationStyles = defineMessages({
  'all around': {id: 'gui.directionPicker.rotationStyles.allAround', defaultMessage: 'All Around'},
  'left-right': {id: 'gui.directionPicker.rotationStyles.leftRight', defaultMessage: 'Left/Right'},
  "don't rotate": {id: 'gui.directionPicker.rotationStyles.dontRotate', defaultMessage: 'Do not rotate'}
});
/**
 * The keys must match those of rotationStyles, since both are looked up with the same style.
 */
const icons = {'all around': RotateCw, 'left-right': ArrowLeftRight, "don't rotate": Ban};

interface DirectionPickerProps {
  /**
   * Without a direction the field is empty and the dial stands at 90. With one, the field rounds
   * it while the dial gets the exact value: 89.6 reads 90.
   */
  direction?: number;
  disabled: boolean;
  rotationStyle?: RotationStyle;
  className?: string;
  onChangeDirection: (direction: number) => void;
  onChangeRotationStyle: (style: RotationStyle) => void;
}

/** The direction as a number, and below it, while the number is being edited, as a dial. */
export function DirectionPicker({direction, disabled, rotationStyle, className, ...changes}: DirectionPickerProps) {
  // Focus opens the popover, and its own onClose closes it. While the field is disabled it is
  // hidden, whatever this says.
  const [popoverOpen, setPopoverOpen] = useState(false);
  const field = useRef<HTMLLabelElement>(null);
  return (
    <label ref={field} className={classes('labelled', className)}>
      <FormattedMessage id="gui.SpriteInfo.direction" defaultMessage="Direction" />
      <NumberField
        className="field field-number"
        type="text"
        disabled={disabled}
        value={disabled || direction === undefined ? '' : Math.round(direction)}
        onFocus={() => setPopoverOpen(true)}
        onSubmit={value => changes.onChangeDirection(Number(value))}
      />
      {popoverOpen && !disabled && (
        <Popover anchor={field} onClose={() => setPopoverOpen(false)}>
          <Dial direction={direction ?? 90} radius={RADIUS} onChange={changes.onChangeDirection} />
          <StyleButtons current={rotationStyle} onChange={changes.onChangeRotationStyle} />
        </Popover>
      )}
    </label>
  );
}

function StyleButtons({current, onChange}: {current?: RotationStyle; onChange: (style: RotationStyle) => void}) {
  const intl = useIntl();
  // The order of the keys in rotationStyles is the order of the buttons. Without a current style
  // none of them is selected.
  const buttons = (Object.keys(rotationStyles) as RotationStyle[]).map(style => ({
    title: intl.formatMessage(rotationStyles[style]),
    icon: icons[style],
    isSelected: style === current,
    handleClick: () => onChange(style)
  }));
  return (
    <div className={styles['button-row']}>
      <ToggleButtons buttons={buttons} />
    </div>
  );
}
