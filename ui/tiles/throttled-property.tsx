import {memo, useEffect, useState, type ComponentType} from 'react';

/** The value as it was when it was last taken over, which happens at most once in the given time. */
function useThrottled<T>(value: T, interval: number): T {
  const [shown, setShown] = useState({value, since: 0});
  const isOld = !Object.is(value, shown.value);
  useEffect(() => {
    if (!isOld) return undefined;
    const show = (): void => setShown({value, since: performance.now()});
    const wait = shown.since + interval - performance.now();
    if (wait <= 0) {
      show();
      return undefined;
    }
    const timer = setTimeout(show, wait);
    return () => clearTimeout(timer);
  }, [value, isOld, shown, interval]);
  return shown.value;
}

/** For components whose one property changes more often than it is worth drawing. */
export const ThrottledPropertyHOC =
  <K extends string>(name: K, interval: number) =>
  <P extends Partial<Record<K, unknown>>>(Inner: ComponentType<P>) => {
    const Shown = memo(Inner) as unknown as ComponentType<P>;
    return memo(function Throttled(props: P) {
      const value = useThrottled(props[name], interval);
      return <Shown {...props} {...{[name]: value}} />;
    }) as unknown as ComponentType<P>;
  };
