/*
 * A plane on which saturation and brightness are set together, by dragging or with the arrow keys.
 * It holds no colour of its own: both ways call onChange, and the handle moves when new values
 * come back as props. A ref keeps where the drag began, for use with Shift.
 */
import {useRef, type KeyboardEvent, type PointerEvent} from 'react';
import {clamp} from '../../common/numbers';
import styles from './color-plane.module.css';
import type {ColorValues} from './color-values';

interface ColorPlaneProps {
  label: string;
  values: ColorValues;
  color: string;
  /** From 0 to 100. */
  onChange: (saturation: number, brightness: number) => void;
}

/**
 * How far one key press goes, on the scale of 100.
 */
const STEP = 2;

/** Saturation grows to the right, brightness upwards. With Shift only the one changes that the drag began with. */
export function ColorPlane({label, values, color, onChange}: ColorPlaneProps) {
  const {hue, saturation, brightness} = values;
  const start = useRef({x: 0, y: 0, saturation, brightness});
  const read = (event: PointerEvent<HTMLElement>): void => {
    const {left, top, width, height} = event.currentTarget.getBoundingClientRect();
    // At 50 of 200 pixels x is 25. Clamping matters because a captured pointer can leave the
    // plane.
    const x = clamp((100 * (event.clientX - left)) / width, 0, 100);
    const y = clamp(100 - (100 * (event.clientY - top)) / height, 0, 100);
    const from = start.current;
    // Measured from the press at each event; a tie counts as upright. The other value goes back to
    // what it was at the press.
    const isAcross = Math.abs(event.clientX - from.x) > Math.abs(event.clientY - from.y);
    if (!event.shiftKey) onChange(x, y);
    else if (isAcross) onChange(x, from.brightness);
    else onChange(from.saturation, y);
  };
  const press = (event: KeyboardEvent): void => {
    const move = {ArrowLeft: [-STEP, 0], ArrowRight: [STEP, 0], ArrowUp: [0, STEP], ArrowDown: [0, -STEP]}[event.key];
    if (!move) return;
    // Arrow keys would also scroll. Other keys keep their effect.
    event.preventDefault();
    onChange(clamp(saturation + move[0], 0, 100), clamp(brightness + move[1], 0, 100));
  };
  return (
    <button
      type="button"
      className={styles.plane}
      style={{'--hue': `${3.6 * hue}deg`} as object}
      aria-label={`${label}: ${Math.round(saturation)}, ${Math.round(brightness)}`}
      onPointerDown={event => {
        event.currentTarget.setPointerCapture(event.pointerId);
        // Must come before read, which compares with it.
        start.current = {x: event.clientX, y: event.clientY, saturation, brightness};
        read(event);
      }}
      onPointerMove={event => {
        if (event.currentTarget.hasPointerCapture(event.pointerId)) read(event);
      }}
      onKeyDown={press}
    >
      <span
        className={styles.handle}
        style={{left: `${saturation}%`, bottom: `${brightness}%`, background: color.slice(0, 7)}}
      />
    </button>
  );
}
