/** Milliseconds and pixels within which two presses are one double click. */
const SPAN = 400;
const REACH = 6;

interface Press {
  x: number;
  y: number;
  time: number;
}

let last: Press | null = null;
/** The press that has changed what is under it. */
let spent: Press | null = null;
/** When a click has answered a window that lay over the page's own. */
let answered = -Infinity;
let isSwallowing = false;

/**
 * For whatever opens, closes or goes under the pointer. People click twice where once is enough; the second click, meant
 * for what stood there before, then reaches nothing. Clicks elsewhere work at once.
 */
export function endDoubleClick(): void {
  // However late this is: a busy page hears of both clicks long after they were made.
  spent = last;
}

function onPress(event: PointerEvent): void {
  const {clientX: x, clientY: y, timeStamp: time} = event;
  const isSecond =
    time - answered < SPAN ||
    (spent !== null && time - spent.time < SPAN && Math.hypot(x - spent.x, y - spent.y) <= REACH);
  isSwallowing = isSecond && event.isTrusted;
  answered = -Infinity;
  if (isSwallowing) {
    swallow(event);
  } else {
    last = {x, y, time};
    spent = null;
  }
}

/** Whoever presses a key between two clicks means both. */
function onKey({repeat}: KeyboardEvent): void {
  if (repeat) return;
  last = spent = null;
  answered = -Infinity;
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

if (typeof window !== 'undefined') {
  window.addEventListener('pointerdown', onPress, true);
  window.addEventListener('keydown', onKey, true);
  window.addEventListener('dialog-answered-by-click', ({timeStamp}) => {
    answered = timeStamp;
  });
  for (const type of ['mousedown', 'touchstart', 'pointerup', 'mouseup', 'touchend', 'click', 'dblclick']) {
    window.addEventListener(
      type,
      event => {
        // Keys click, too.
        const isByKey = type === 'click' && (event as MouseEvent).detail === 0;
        if (isSwallowing && !isByKey) swallow(event);
      },
      {capture: true, passive: false}
    );
  }
}
