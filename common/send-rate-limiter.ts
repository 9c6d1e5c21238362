import {Timer} from './timer';

/** Answers whether one more message may go now: a number of them each second, in bursts of up to that number. */
export class TokenBucketLimiter {
  readonly #timer = new Timer();
  readonly #interval: number;
  #tokens: number;
  #lastRefill: number;

  constructor(private readonly maxPerSecond: number) {
    this.#interval = 1000 / maxPerSecond;
    this.#tokens = maxPerSecond;
    this.#timer.start();
    this.#lastRefill = this.#timer.timeElapsed();
  }

  okayToSend(): boolean {
    const time = this.#timer.timeElapsed();
    const fresh = Math.floor((time - this.#lastRefill) / this.#interval);
    if (fresh > 0) this.#lastRefill = time;
    this.#tokens = Math.min(this.maxPerSecond, this.#tokens + fresh);
    if (this.#tokens <= 0) return false;
    this.#tokens--;
    return true;
  }
}
