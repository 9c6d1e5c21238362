/*
 * Lets the user set a sprite's direction by typing or with a dial, and choose its rotation style.
 * Focusing the number field opens a popover with the dial and the style buttons. Chosen values go
 * to the callbacks and are shown again from the props, so the picker itself keeps only whether the
 * popover is open. The popover is drawn into the document body and places itself by measuring the
 * field.
 */
import {ArrowLeftRight, Ban, RotateCw} from 'lucide-react';
import {useEffect, useLayoutEffect, useRef, useState, type InputHTMLAttributes, type RefObject} from 'react';
import {createPortal} from 'react-dom';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../ui/styles/classes';
import type {RotationStyle} from '../../../project/records';
import {BufferedInputHOC} from '../../../ui/controls/buffered-input';
import {ToggleButtons} from '../../../ui/controls/toggle-buttons';
import {Dial} from './dial';
import styles from './direction-picker.module.css';

/**
 * Made once at module level: a component created during rendering would be a new type each time,
 * and the input would be remounted and lose focus.
 */
const NumberField = BufferedInputHOC((props: InputHTMLAttributes<HTMLInputElement>) => <input {...props} />);
const RADIUS = 56;

const rotationStyles = defineMessages({
  'all around': {id: 'gui.directionPicker.rotationStyles.allAround', defaultMessage: 'All Around'},
  'left-right': {id: 'gui.directionPicker.rotationStyles.leftRight', defaultMessage: 'Left/Right'},
  'don\'t rotate': {id: 'gui.directionPicker.rotationStyles.dontRotate', defaultMessage: 'Do not rotate'}
});
const icons = {'all around': RotateCw, 'left-right': ArrowLeftRight, 'don\'t rotate': Ban};

interface DirectionPickerProps {
  /**
   * Undefined leaves the field blank and puts the dial at 90.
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

function StyleButtons({current, onChange}:
  {current?: RotationStyle; onChange: (style: RotationStyle) => void}) {
  const intl = useIntl();
  // The keys give the order of the buttons, and each has to exist in icons too.
  const buttons = (Object.keys(rotationStyles) as RotationStyle[]).map(style => ({
    title: intl.formatMessage(rotationStyles[style]),
    icon: icons[style],
    isSelected: style === current,
    handleClick: () => onChange(style)
  }));
  return <div className={styles['button-row']}><ToggleButtons buttons={buttons} /></div>;
}

function Popover({anchor, onClose, children}:
  {anchor: RefObject<HTMLElement | null>; onClose: () => void; children: React.ReactNode}) {
  const element = useRef<HTMLDivElement>(null);
  // Runs before the browser paints, so the popover is not seen at a wrong place first. The
  // position is not worked out again on a resize, which closes the popover instead.
  useLayoutEffect(() => {
    const {left, width, top, bottom} = anchor.current!.getBoundingClientRect();
    const {offsetWidth, offsetHeight, style} = element.current!;
    // With bottom 700, height 150 and window height 800, 858 does not fit, so it goes above: a
    // field top of 680 gives 522.
    const isBelow = bottom + 8 + offsetHeight <= innerHeight;
    // Centred on the field but 8 pixels from the edges: left 20, width 60 and a popover of 200
    // give -50, hence 8. In a window too narrow for both margins the right one wins.
    style.left = `${Math.min(Math.max(8, left + (width - offsetWidth) / 2), innerWidth - offsetWidth - 8)}px`;
    style.top = `${isBelow ? bottom + 8 : Math.max(8, top - 8 - offsetHeight)}px`;
  }, [anchor]);
  useEffect(() => {
    const press = (event: Event): void => {
      const target = event.target as Node;
      // The popover is outside the field in the DOM, so both are tested; a press on the field
      // keeps it open.
      if (!element.current!.contains(target) && !anchor.current!.contains(target)) onClose();
    };
    const key = (event: KeyboardEvent): void => {
      if (event.key === 'Escape' || event.key === 'Enter' || event.key === 'Tab') onClose();
    };
    const events = new AbortController();
    for (const type of ['mousedown', 'touchstart']) {
      // Capturing on window sees presses even when a handler further down stops them.
      window.addEventListener(type, press, {capture: true, signal: events.signal});
    }
    window.addEventListener('keydown', key, {capture: true, signal: events.signal});
    window.addEventListener('resize', onClose, {signal: events.signal});
    // One abort removes all four listeners.
    return () => events.abort();
  }, [anchor, onClose]);
  return createPortal(
    <div ref={element} className={`Popover-body ${styles.popover}`}>{children}</div>, document.body);
}
