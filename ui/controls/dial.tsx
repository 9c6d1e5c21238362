/*
 * Draws a round face with a handle on its rim and turns a drag of that handle into an angle. A
 * press notes how far the pointer is off the current direction, and each move then reports pointer
 * angle plus that offset through `onChange`. The handle itself moves only when the parent passes
 * the new `direction` back.
 */
import {useEffect, useRef} from 'react';
import {pointerPosition} from '../hooks/pointer-position';
import {useLatest} from '../hooks/use-latest';
import styles from './dial.module.css';

/** A direction to turn by hand: 0 is up, 90 to the right. */
export function Dial({
  direction,
  radius,
  onChange
}: {
  direction: number;
  radius: number;
  onChange: (direction: number) => void;
}) {
  const face = useRef<HTMLDivElement>(null);
  const handle = useRef<HTMLDivElement>(null);
  // If the effect depended on `direction` itself, the first move would run its cleanup and end the
  // drag.
  const latest = useLatest({direction, onChange});

  useEffect(() => {
    const events = new AbortController();
    let gesture = new AbortController();
    const angleOf = (event: MouseEvent | TouchEvent): number => {
      const {x, y} = pointerPosition(event);
      const {left, top, width, height} = face.current!.getBoundingClientRect();
      // `atan2` counts from the right, so 90 is added to put 0 at the top. The result lies between
      // -90 and 270: a pointer straight left of the centre gives 180 + 90 = 270.
      return (Math.atan2(y - top - height / 2, x - left - width / 2) * 180) / Math.PI + 90;
    };
    const press = (event: MouseEvent | TouchEvent): void => {
      // The handle does not jump to the pointer when it is not taken by its centre.
      const offset = latest.current.direction - angleOf(event);
      // A second press ends the gesture before it, or two `move` listeners would report with
      // different offsets.
      gesture.abort();
      gesture = new AbortController();
      const move = (moved: MouseEvent | TouchEvent): void => {
        // Taken at 84 while `direction` is 90, the offset is 6, so a move to 100 reports 106. The
        // sum is not brought back into a fixed range.
        latest.current.onChange(angleOf(moved) + offset);
        moved.preventDefault();
      };
      const {signal} = gesture;
      window.addEventListener('mousemove', move, {signal});
      // Browsers may treat touch listeners on the window as passive, and `preventDefault` would
      // then do nothing.
      window.addEventListener('touchmove', move, {signal, passive: false});
      for (const type of ['mouseup', 'touchend', 'touchcancel']) {
        window.addEventListener(type, () => gesture.abort(), {signal});
      }
      event.preventDefault();
    };
    handle.current!.addEventListener('mousedown', press, {signal: events.signal});
    handle.current!.addEventListener('touchstart', press, {signal: events.signal, passive: false});
    return () => {
      events.abort();
      gesture.abort();
    };
  }, [latest]);

  const r = radius;
  const angle = (direction * Math.PI) / 180;
  // Measured from the top left corner: with a radius of 50, direction 90 gives x = 100 and y = 50.
  const x = r + r * Math.sin(angle);
  const y = r - r * Math.cos(angle);
  return (
    <div ref={face} className={styles.container} style={{width: 2 * r, height: 2 * r}}>
      <svg className={styles.face} viewBox={`${-r} ${-r} ${2 * r} ${2 * r}`} aria-hidden>
        <circle r={r - 1} />
        {Array.from({length: 24}, (_, i) => (
          <path key={i} d={`M 0 ${-r + 4} v ${i % 6 ? 4 : 9}`} transform={`rotate(${i * 15})`} />
        ))}
      </svg>
      <svg className={styles.gauge} width={2 * r} height={2 * r} aria-hidden>
        <path d={`M ${r} 0 L ${r} ${r} L ${x} ${y} A ${r} ${r} 0 0 ${direction < 0 ? 1 : 0} ${r} 0 Z`} />
      </svg>
      <div ref={handle} className={styles.handle} style={{top: y, left: x, transform: `rotate(${direction}deg)`}}>
        <svg viewBox="0 0 24 24" width="24" height="24" aria-hidden>
          <path d="M12 6v12m0-12 5 5m-5-5-5 5" />
        </svg>
      </div>
    </div>
  );
}
