/*
 * Draws a monitor's value in three looks: a row with its label, the large value alone, and the row
 * with a slider below it. All of them take the same props and turn the value into text in one
 * place. The slider also writes to the variable in the VM.
 */
import {useLayoutEffect, useRef} from 'react';
import {useVm} from '../../base/reducers/app-state';
import {setMonitorVariableValue} from '../../../player/monitors/monitor-variable';
import type {ReadoutProps} from './monitor-view';
import styles from '../../../player/monitors/monitor.module.css';

/**
 * React draws nothing for null and undefined, and throws for a plain object, so these become words
 * first.
 */
function readoutText(value: unknown): string | number {
  if (value === null || value === undefined) return String(value);
  if (typeof value === 'object') return Array.isArray(value) ? '[Array]' : '[Object]';
  return value as string | number;
}

const paint = ({categoryColor: {background, text}}: ReadoutProps) => ({background, color: text});

export const DefaultMonitor = (props: ReadoutProps) => (
  <div className={styles.default}>
    <Row {...props} />
  </div>
);

export const LargeMonitor = (props: ReadoutProps) => (
  <div className={styles['large-value']} style={paint(props)}>
    {readoutText(props.value)}
  </div>
);

const Row = (props: ReadoutProps) => (
  <div className={styles.row}>
    <span className={styles.label}>{props.label}</span>
    <span className={styles.value} style={paint(props)}>
      {readoutText(props.value)}
    </span>
  </div>
);

/** The user sets the variable by hand, also while scripts change it. */
export function SliderMonitor(props: ReadoutProps) {
  const {id, targetId, label, value, min, max, isDiscrete} = props;
  const vm = useVm();
  const input = useRef<HTMLInputElement>(null);
  // A ref and not state: holding the handle needs no new drawing, and the effect below reads what
  // is true at that moment.
  const isHeld = useRef(false);
  // The input is uncontrolled, and defaultValue counts just at the start, so later values are
  // written by hand. The range is listed as well because the browser clamps what it is given: 50
  // with a maximum of 10 stands at 10, and must be written again once the maximum is 100.
  useLayoutEffect(() => {
    // What comes back while the user moves the handle is older than where it is.
    if (!isHeld.current) input.current!.value = String(value);
  }, [value, min, max, isDiscrete]);
  return (
    <div className={styles.default}>
      <Row {...props} />
      <div className={styles.row}>
        <input
          ref={input}
          className={`no-drag ${styles.slider}`}
          type="range"
          aria-label={label}
          min={min}
          max={max}
          step={isDiscrete ? 1 : 0.01}
          defaultValue={String(value)}
          onPointerDown={() => {
            isHeld.current = true;
          }}
          onPointerUp={() => {
            isHeld.current = false;
          }}
          onPointerCancel={() => {
            // When the browser takes the pointer over, for instance to scroll, no pointerup
            // follows. Without this the slider would go on ignoring the variable.
            isHeld.current = false;
          }}
          // The keys are the project's again, unless they have led here.
          onClick={event => event.currentTarget.blur()}
          onChange={event => setMonitorVariableValue(vm, targetId, id, Number(event.target.value))}
        />
      </div>
    </div>
  );
}
