/*
 * Shows the colours of a gradient twice, as handles on a bar and as a row of colour fields, and
 * turns input into new arrays of stops. The parent owns the stops: changes are made on copies and
 * go out through onChange, while only the pressed handle is remembered here. Stops are known by
 * their index, so sorting waits until a drag ends or a handle loses focus.
 */
import {useRef, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {clamp} from '../../common/numbers';
import {RemoveButton} from '../../ui/controls/remove-button';
import type {ColorStop} from '../../ui/themes/gradients';
import styles from './custom-themes.module.css';

/**
 * At two stops the remove buttons disappear, and at eight the add button does.
 */
const LEAST = 2;
const MOST = 8;

/**
 * Gives a new array and leaves the prop alone. Equal positions keep their order, so a stop added
 * at 50 lands behind one already there.
 */
const inOrder = (stops: readonly ColorStop[]): ColorStop[] => stops.toSorted((a, b) => a.position - b.position);
/**
 * Rounds for display only; a drag can leave a position of 37.5, which reads as 38%.
 */
const textOf = ({color, position}: ColorStop): string => `${color} · ${Math.round(position)}%`;

interface GradientStopsProps {
  stops: ColorStop[];
  background: string;
  onChange: (stops: ColorStop[]) => void;
  /** The first colour is that of the accents too, until the user chooses another. */
  onFirstColor: (color: string) => void;
}

/** The colours of a gradient, on a bar to drag and as a row of fields. */
export function GradientStops({stops, background, onChange, onFirstColor}: GradientStopsProps) {
  const bar = useRef<HTMLDivElement>(null);
  // Index of the handle being dragged, or null. It stays right only while the stops keep their
  // order.
  const [pressed, setPressed] = useState<number | null>(null);
  const remove = useIntl().formatMessage({
    id: 'zp.customThemes.gradientBuilder.removeColor',
    defaultMessage: 'Remove color'
  });
  // Copies the list with one stop changed, on purpose unsorted, so that the index still fits
  // afterwards.
  const put = (index: number, changes: Partial<ColorStop>): ColorStop[] =>
    stops.map((stop, i) => (i === index ? {...stop, ...changes} : stop));
  const follow = (event: React.PointerEvent): void => {
    if (pressed === null) return;
    const {left, width} = bar.current!.getBoundingClientRect();
    // With the bar's left edge at 100 and a width of 400, a pointer at 250 gives 37.5. One at 600
    // would give 125 and is held at 100.
    onChange(put(pressed, {position: clamp(((event.clientX - left) / width) * 100, 0, 100)}));
  };
  // The stops change places only now, so that the same one is dragged all the way.
  const release = (): void => {
    if (pressed === null) return;
    setPressed(null);
    // With stops at 0, 50 and 100, the first one dragged to 70 keeps index 0 until here; then the
    // order becomes 50, 70, 100.
    onChange(inOrder(stops));
  };
  return (
    <>
      <div ref={bar} className={styles.gradient} style={{background}}>
        {stops.map((stop, i) => (
          <button
            key={i}
            type="button"
            className={i === pressed ? `${styles.stop} ${styles.pressed}` : styles.stop}
            style={{left: `${stop.position}%`, '--color': stop.color} as React.CSSProperties}
            title={textOf(stop)}
            aria-label={textOf(stop)}
            onPointerDown={event => {
              // Keeps move and up events coming to this handle when the pointer slips off it;
              // otherwise the drag would stall.
              event.currentTarget.setPointerCapture(event.pointerId);
              setPressed(i);
            }}
            onPointerMove={follow}
            onPointerUp={release}
            onPointerCancel={release}
            onKeyDown={event => {
              // Other keys find nothing in the table and do nothing. Rounding comes before the
              // step, so 33.4 goes to 34 and not 34.4.
              const step = {ArrowLeft: -1, ArrowRight: 1}[event.key];
              if (step) onChange(put(i, {position: clamp(Math.round(stop.position) + step, 0, 100)}));
            }}
            onBlur={() => onChange(inOrder(stops))}
          />
        ))}
      </div>
      <div className={styles.chips}>
        {stops.map((stop, i) => (
          <span key={i} className={styles.chip}>
            <input
              type="color"
              className={styles.color}
              aria-label={textOf(stop)}
              value={stop.color}
              onChange={event => {
                onChange(put(i, {color: event.target.value}));
                // Two callbacks in one event are fine, because the editor merges each into the
                // result of the one before.
                if (i === 0) onFirstColor(event.target.value);
              }}
            />
            <span>{Math.round(stop.position)}%</span>
            {stops.length > LEAST && (
              <RemoveButton title={remove} onClick={() => onChange(stops.filter(other => other !== stop))} />
            )}
          </span>
        ))}
        {stops.length < MOST && (
          <button
            type="button"
            className="button"
            onClick={() => onChange(inOrder([...stops, {color: '#ffffff', position: 50}]))}
          >
            <FormattedMessage id="zp.customThemes.gradientCreator.addColor" defaultMessage="+ Add" />
          </button>
        )}
      </div>
    </>
  );
}
