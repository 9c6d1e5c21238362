import {useEffect, useRef} from 'react';
import {useLatest} from './use-latest';

/** Calls back when the value differs from that of the render before; not for the first one. */
export function useChange<T>(value: T, onChange: (value: T, before: T) => void): void {
  const before = useRef(value);
  const latest = useLatest(onChange);
  useEffect(() => {
    const old = before.current;
    if (Object.is(old, value)) return;
    before.current = value;
    latest.current(value, old);
  }, [value, latest]);
}
