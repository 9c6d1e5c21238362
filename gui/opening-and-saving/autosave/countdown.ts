import {Listeners} from '../../../common/listeners';

const SECOND = 1000;

/** Counts a period down again and again, in whole seconds. */
export class Countdown {
  /** 0 while it is off. */
  secondsLeft = 0;
  isPaused = false;

  readonly #onEnd: () => void;
  readonly #listeners = new Listeners();
  #period = 0;
  /** On the page's clock. Ticks alone would count too slowly: hidden windows get few of them. */
  #end = 0;
  #timer?: ReturnType<typeof setInterval>;

  constructor(onEnd: () => void) {
    this.#onEnd = onEnd;
  }

  /** Begins a whole period of so many seconds; 0 turns it off. A pause stays. */
  start(period: number): void {
    clearInterval(this.#timer);
    this.#period = period;
    this.#restart();
    if (period > 0) this.#timer = setInterval(() => this.#tick(), SECOND);
    this.#listeners.tell();
  }

  togglePause(): void {
    this.isPaused = !this.isPaused;
    if (!this.isPaused) this.#end = performance.now() + this.secondsLeft * SECOND;
    this.#listeners.tell();
  }

  readonly subscribe = this.#listeners.subscribe;

  #restart(): void {
    this.secondsLeft = this.#period;
    this.#end = performance.now() + this.#period * SECOND;
  }

  #tick(): void {
    if (this.isPaused) return;
    // Timers fire a little early or late.
    this.secondsLeft = Math.round((this.#end - performance.now()) / SECOND);
    if (this.secondsLeft <= 0) {
      this.#restart();
      this.#onEnd();
    }
    this.#listeners.tell();
  }
}

/** "5:00", below a minute "59s", and nothing when no time is left. */
export function formatTimeRemaining(seconds: number): string {
  if (seconds <= 0) return '';
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
