import type {Frame} from './frame';

/** What the protocol does not report: focus and size of the window. */
export function watchWindow(frame: Frame): void {
  const focus = (on: boolean) => frame.tell({do: 'focus', on});
  addEventListener(
    'focus',
    event => {
      if (event.target === window) focus(true);
    },
    true
  );
  addEventListener(
    'blur',
    event => {
      if (event.target === window) focus(false);
    },
    true
  );
  // A page that is kept awake hears nothing of the focus, but nobody clicks into a window in the background.
  addEventListener('pointerdown', () => focus(true), true);

  let told = '';
  function tellSize(): void {
    const size = `${outerWidth} ${outerHeight}`;
    if (size !== told) frame.tell({do: 'resize', width: outerWidth, height: outerHeight});
    told = size;
  }
  let timer: unknown;
  addEventListener('resize', () => {
    clearTimeout(timer as number);
    timer = setTimeout(tellSize, 50);
  });
  // A zoomed page keeps its size, and hears nothing when the window changes.
  let watch: unknown;
  frame.onState(() => {
    clearInterval(watch as number);
    if (frame.state.zoomed) watch = setInterval(tellSize, 200);
  });
}
