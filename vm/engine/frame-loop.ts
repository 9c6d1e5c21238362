import {clamp} from '../../common/numbers';
import {Profiler} from './profiler';
import type {Runtime} from './runtime';

/** Above this many steps a second, timers are too coarse. */
const FASTEST_TIMER = 250;
/** A measured step is no longer than this, however long the page slept. */
const LONGEST_STEP = 100;

interface LoopHandle {
  cancel(): void;
}
type Request = (callback: () => void) => () => void;

/** Decides when the project takes a step and when the stage is drawn. */
export class FrameLoop {
  running = false;
  /** Steps a second; 0 is one for each refresh of the display. */
  framerate = 30;
  /** Draws the stage between steps too. */
  interpolation = false;
  _lastRenderTime = 0;
  _lastStepTime = 0;
  _stepInterval: LoopHandle | null = null;
  _renderInterval: LoopHandle | null = null;
  /** Something happened since the last draw. */
  _pendingDraw = false;
  #drawProfilerId = -1;
  readonly #noteVisible = (): void => {
    if (!isHidden()) this._pendingDraw = true;
  };

  constructor(public runtime: Runtime) {
    if (typeof document !== 'undefined') document.addEventListener('visibilitychange', this.#noteVisible);
  }

  now(): number {
    return typeof performance === 'undefined' ? Date.now() : performance.now();
  }

  setFramerate(framerate: number): void {
    this.framerate = framerate;
    this._restart();
  }

  setInterpolation(interpolation: boolean): void {
    this.interpolation = interpolation;
    this._restart();
  }

  start(): void {
    this.running = true;
    if (this.framerate === 0) {
      this._stepInterval = this._renderInterval = repeat(nextFrame, () => {
        this.stepCallback();
        this.renderCallback();
      });
      this.runtime.currentStepTime = 0;
      return;
    }
    this._renderInterval = repeat(nextFrame, () => this.renderCallback());
    const interval = 1000 / this.framerate;
    this._stepInterval =
      this.framerate > FASTEST_TIMER && immediate
        ? repeat(immediate, () => this.stepImmediateCallback())
        : timer(interval, () => this.stepCallback());
    this.runtime.currentStepTime = interval;
  }

  stop(): void {
    this.running = false;
    this._renderInterval?.cancel();
    this._stepInterval?.cancel();
  }

  _restart(): void {
    if (!this.running) return;
    this.stop();
    this.start();
  }

  stepCallback(): void {
    this.runtime._step();
    this._lastStepTime = this.now();
    this._pendingDraw = true;
  }

  stepImmediateCallback(): void {
    if (this.now() - this._lastStepTime >= this.runtime.currentStepTime) this.stepCallback();
  }

  renderCallback(): void {
    const {runtime} = this;
    if (!runtime.renderer) {
      // Scripts run without a stage too, and need their time.
      if (this.framerate === 0) this.noteDraw(this.now());
      return;
    }
    const time = this.now();
    if (this.interpolation && this.framerate !== 0) {
      if (!isHidden()) runtime._renderInterpolatedPositions();
      this.noteDraw(time);
    } else if (this.framerate === 0 || this._pendingDraw || runtime.redrawRequested) {
      this._pendingDraw = false;
      if (!isHidden()) this.draw();
      this.noteDraw(time);
    }
  }

  private draw(): void {
    const {profiler, renderer} = this.runtime;
    if (!profiler) {
      renderer!.draw();
      return;
    }
    if (this.#drawProfilerId < 0) this.#drawProfilerId = Profiler.idByName('RenderWebGL.draw');
    profiler.start(this.#drawProfilerId);
    renderer!.draw();
    profiler.stop();
  }

  private noteDraw(time: number): void {
    this.runtime.screenRefreshTime = time - this._lastRenderTime;
    this._lastRenderTime = time;
    if (this.framerate === 0) this.runtime.currentStepTime = clamp(this.runtime.screenRefreshTime, 0, LONGEST_STEP);
  }

  dispose(): void {
    this.stop();
    if (typeof document !== 'undefined') document.removeEventListener('visibilitychange', this.#noteVisible);
  }
}

function isHidden(): boolean {
  return typeof document !== 'undefined' && document.hidden;
}

/** Asks for the next turn before it takes this one, so that a failing callback does not end the loop. */
function repeat(request: Request, callback: () => void): LoopHandle {
  let cancelled = false;
  let cancel = request(run);
  function run(): void {
    if (cancelled) return;
    cancel = request(run);
    callback();
  }
  return {
    cancel(): void {
      if (cancelled) return;
      cancelled = true;
      cancel();
    }
  };
}

/** Chromium cuts timers to whole milliseconds, so each turn is counted from when the last one was due. */
function timer(interval: number, callback: () => void): LoopHandle {
  let due = performance.now();
  return repeat(run => {
    const now = performance.now();
    due = Math.max(due + interval, now);
    const id = setTimeout(run, due - now);
    return () => clearTimeout(id);
  }, callback);
}

function nextFrame(callback: () => void): () => void {
  if (typeof requestAnimationFrame === 'function') {
    const id = requestAnimationFrame(callback);
    return () => cancelAnimationFrame(id);
  }
  const id = setTimeout(callback, 1000 / 60);
  return () => clearTimeout(id);
}

interface Immediates {
  setImmediate?: (callback: () => void) => unknown;
  clearImmediate?: (id: any) => void;
}

/** Callbacks as soon as the running task has ended. */
const immediate: Request | null = (() => {
  const {setImmediate, clearImmediate} = globalThis as Immediates;
  if (setImmediate && clearImmediate) {
    return callback => {
      const id = setImmediate(callback);
      return () => clearImmediate(id);
    };
  }
  if (typeof MessageChannel === 'undefined') return null;
  // Pages have no such call, but a message to oneself arrives as soon.
  const waiting: Array<(() => void) | null> = [];
  const {port1, port2} = new MessageChannel();
  port1.onmessage = () => waiting.shift()?.();
  return callback => {
    waiting.push(callback);
    port2.postMessage(null);
    return () => {
      const at = waiting.indexOf(callback);
      if (at >= 0) waiting[at] = null;
    };
  };
})();
