import {Timer} from '../../common/timer';
import type {Runtime} from '../engine/runtime';

/** The project timer. It reads the time of the running step, so that all blocks of a step agree. */
export class Clock {
  _paused = false;
  /** Where the timer stands while it is paused, in milliseconds. */
  _pausedTime = 0;
  readonly #timer: Timer;

  constructor(runtime: Runtime) {
    this.#timer = new Timer({now: () => runtime.currentMSecs});
    this.#timer.start();
  }

  /** Seconds since the last reset. */
  projectTimer(): number {
    return (this._paused ? this._pausedTime : this.#timer.timeElapsed()) / 1000;
  }

  pause(): void {
    if (this._paused) return;
    this._pausedTime = this.#timer.timeElapsed();
    this._paused = true;
  }

  resume(): void {
    if (!this._paused) return;
    this._paused = false;
    this.#timer.startTime = this.#timer.time() - this._pausedTime;
  }

  resetProjectTimer(): void {
    this.#timer.start();
    this._pausedTime = 0;
  }
}
