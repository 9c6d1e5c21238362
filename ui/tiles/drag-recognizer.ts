import {pointerPosition, type PointerPosition} from '../hooks/pointer-position';

interface Options {
  /** Called for every move from the one on that makes the gesture a drag. */
  onDrag?: (now: PointerPosition, start: PointerPosition) => void;
  /** Called at the end of every gesture, also of a click. */
  onDragEnd?: () => void;
  /** A finger that moves more steeply than this, in degrees, scrolls, and in a row one that moves as flatly. */
  touchDragAngle?: number;
  /** In pixels. */
  distanceThreshold?: number;
}

/** Tells a drag from a click, and on touch screens from scrolling. Listens to the page only during a gesture. */
export class DragRecognizer {
  static readonly STATE_UNIDENTIFIED = 'unidentified';
  static readonly STATE_SCROLL = 'scroll';
  static readonly STATE_DRAG = 'drag';

  #state: 'unidentified' | 'scroll' | 'drag' = DragRecognizer.STATE_UNIDENTIFIED;
  #start: PointerPosition | null = null;
  #events = new AbortController();
  readonly #options: Required<Options>;

  constructor(options: Options) {
    this.#options = {onDrag: () => {}, onDragEnd: () => {}, touchDragAngle: 70, distanceThreshold: 3, ...options};
  }

  start(event: MouseEvent | TouchEvent): void {
    if ('button' in event && event.button !== 0) return;
    this.reset();
    this.#start = pointerPosition(event);
    const {signal} = this.#events;
    const move = (moved: MouseEvent | TouchEvent): void => this.#move(moved);
    const end = (): void => {
      this.reset();
      this.#options.onDragEnd();
    };
    window.addEventListener('mousemove', move, {signal});
    window.addEventListener('touchmove', move, {signal, passive: false});
    for (const type of ['mouseup', 'touchend', 'touchcancel']) window.addEventListener(type, end, {signal});
  }

  gestureInProgress(): boolean {
    return this.#state !== DragRecognizer.STATE_UNIDENTIFIED;
  }

  reset(): void {
    this.#events.abort();
    this.#events = new AbortController();
    this.#start = null;
    this.#state = DragRecognizer.STATE_UNIDENTIFIED;
  }

  #move(event: MouseEvent | TouchEvent): void {
    if (this.#state === DragRecognizer.STATE_SCROLL) return;
    const start = this.#start!;
    const now = pointerPosition(event);
    if (this.#state === DragRecognizer.STATE_UNIDENTIFIED) {
      const dx = Math.abs(now.x - start.x);
      const dy = Math.abs(now.y - start.y);
      if (Math.hypot(dx, dy) < this.#options.distanceThreshold) return;
      if (event.type === 'touchmove' && this.#isScroll(event.target as Element, dx, dy)) {
        this.#state = DragRecognizer.STATE_SCROLL;
        return;
      }
      this.#state = DragRecognizer.STATE_DRAG;
    }
    this.#options.onDrag(now, start);
    event.preventDefault();
  }

  /** A list that fits leaves all ways to the drag. */
  #isScroll(pressed: Element, dx: number, dy: number): boolean {
    const way = scrollingAround(pressed);
    const [along, across] = way === 'sideways' ? [dx, dy] : [dy, dx];
    return way !== null && (Math.atan2(along, across) * 180) / Math.PI > this.#options.touchDragAngle;
  }
}

function scrollingAround(element: Element): 'up and down' | 'sideways' | null {
  for (let list: Element | null = element; list; list = list.parentElement) {
    const {overflowX, overflowY} = getComputedStyle(list);
    if (list.scrollHeight > list.clientHeight && /auto|scroll/.test(overflowY)) return 'up and down';
    if (list.scrollWidth > list.clientWidth && /auto|scroll/.test(overflowX)) return 'sideways';
  }
  return null;
}
