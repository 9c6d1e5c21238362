import {useEffect, useState} from 'react';
import {useLatest} from '../../../ui/hooks/use-latest';

/** A figure or text that may change all the time: it is read once a frame. */
export function useEachFrame<T extends string | number>(read: () => T): T {
  const [value, setValue] = useState(read);
  const latest = useLatest(read);
  useEffect(() => {
    let frame = 0;
    const look = (): void => {
      setValue(latest.current());
      frame = requestAnimationFrame(look);
    };
    look();
    return () => cancelAnimationFrame(frame);
  }, [latest]);
  return value;
}
