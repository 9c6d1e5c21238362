/** At most one call per window: the first at once, and the latest of a burst when the window ends. */
export function throttle<A extends unknown[]>(call: (...values: A) => void, milliseconds: number): typeof call {
  let pending: A | null = null;
  let isOpen = false;
  const run = (values: A): void => {
    isOpen = true;
    setTimeout(() => {
      isOpen = false;
      const latest = pending;
      pending = null;
      if (latest) run(latest);
    }, milliseconds);
    call(...values);
  };
  return (...values) => {
    if (isOpen) pending = values;
    else run(values);
  };
}
