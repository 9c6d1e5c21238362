import {pointerPosition, type PointerPosition} from '../hooks/pointer-position';

export interface DragOptions {
  /** Called for every move from the one on that makes the gesture a drag. */
  onDrag?: (now: PointerPosition, start: PointerPosition) => void;
  /** Called at the end of every gesture, also of a click. */
  onDragEnd?: () => void;
  /** A finger that moves more steeply than this, in degrees, scrolls. */
  touchDragAngle?: number;
  /** Which way fingers scroll here. In a row, it is those that move less steeply. */
  scrolling?: () => 'up and down' | 'sideways' | null;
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
  readonly #options: Required<DragOptions>;

  constructor(options: DragOptions) {
    this.#options = {
      onDrag: () => {},
      onDragEnd: () => {},
      touchDragAngle: 70,
      scrolling: () => 'up and down',
      distanceThreshold: 3,
      ...options
    };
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
      if (event.type === 'touchmove' && this.#isScroll(dx, dy)) {
        this.#state = DragRecognizer.STATE_SCROLL;
        return;
      }
      this.#state = DragRecognizer.STATE_DRAG;
    }
    this.#options.onDrag(now, start);
    event.preventDefault();
  }

  #isScroll(dx: number, dy: number): boolean {
    const way = this.#options.scrolling();
    const [along, across] = way === 'sideways' ? [dx, dy] : [dy, dx];
    return way !== null && (Math.atan2(along, across) * 180) / Math.PI > this.#options.touchDragAngle;
  }
}
