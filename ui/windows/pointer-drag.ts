/**
 * Follows the pointer from a press on the handle until its release. `move` gets the travel since the press, at most
 * once a frame, and once more with the last travel at the end, before `end`. Gives back a function that drops the drag.
 */
export function followPointer(
  handle: HTMLElement,
  start: PointerEvent,
  move: (dx: number, dy: number) => void,
  end?: () => void
) {
  const events = new AbortController();
  let frame = 0;
  let last: PointerEvent | null = null;

  const apply = (): void => {
    frame = 0;
    if (last) move(last.clientX - start.clientX, last.clientY - start.clientY);
    last = null;
  };
  const drop = (): void => {
    cancelAnimationFrame(frame);
    events.abort();
    if (handle.hasPointerCapture(start.pointerId)) handle.releasePointerCapture(start.pointerId);
  };
  const ours =
    (listener: (event: PointerEvent) => void) =>
    (event: PointerEvent): void => {
      if (event.pointerId === start.pointerId) listener(event);
    };
  const {signal} = events;
  handle.addEventListener(
    'pointermove',
    ours(event => {
      last = event;
      frame ||= requestAnimationFrame(apply);
    }),
    {signal}
  );
  // Chromium takes a quick drag for a scroll that glides on, and the next tap then only ends that, without a click.
  handle.addEventListener('touchmove', event => event.preventDefault(), {signal, passive: false});
  for (const release of ['pointerup', 'pointercancel'] as const) {
    handle.addEventListener(
      release,
      ours(() => {
        apply();
        drop();
        end?.();
      }),
      {signal}
    );
  }
  try {
    handle.setPointerCapture(start.pointerId);
  } catch {
    // A pointer that is gone already cannot be captured; its release still ends the drag.
  }
  start.preventDefault();
  return drop;
}
