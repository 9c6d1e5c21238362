import {useEffect, useRef, useState} from 'react';
import {useLatest} from '../../../ui/hooks/use-latest';

const REST = 300;

/**
 * While sliders move, each step only shows what it changes; the values are kept when the sliders rest. The last function
 * keeps others at once, in place of those.
 */
export function useSliding<T>(
  kept: T,
  show: (moved: T) => void,
  keep: (values: T) => void
): [now: T, slide: (moved: T) => void, set: (values: T) => void] {
  const [moved, setMoved] = useState<T | null>(null);
  const latest = useLatest({moved, keep});
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined);
  const finish = useRef(() => {
    clearTimeout(rest.current);
    const {moved: values, keep: take} = latest.current;
    if (values === null) return;
    take(values);
    setMoved(null);
  });
  useEffect(() => finish.current, []);
  return [
    moved ?? kept,
    values => {
      setMoved(values);
      show(values);
      clearTimeout(rest.current);
      rest.current = setTimeout(finish.current, REST);
    },
    values => {
      clearTimeout(rest.current);
      setMoved(null);
      keep(values);
    }
  ];
}
