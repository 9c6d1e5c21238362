import {seededRandom} from '../../common/seeded-random';

/** In milliseconds: what each look at a stopwatch adds, so that work takes its time and the result is the same everywhere. */
const LOOK = 0.01;
const START = Date.UTC(2024, 0, 1, 12);

const real = {Date, now: performance.now.bind(performance), random: Math.random};

/** Time and chance of the page, moved by hand. Waits, glides and timers take no real time then. */
export class PageClock {
  #time = 0;
  #looks = 0;

  /** Milliseconds of real time. */
  static now(): number {
    return real.now();
  }

  install(seed: number | null): void {
    // Whole milliseconds, as pages have them: a wait of a tenth of a second takes three steps at 30 a second.
    const now = (): number => START + Math.round(this.#time);
    globalThis.Date = class extends real.Date {
      constructor(...parts: []) {
        super(...((parts.length ? parts : [now()]) as []));
      }

      static override now(): number {
        return now();
      }
    } as DateConstructor;
    performance.now = () => this.#time + LOOK * this.#looks++;
    if (seed !== null) Math.random = seededRandom(seed);
  }

  uninstall(): void {
    globalThis.Date = real.Date;
    performance.now = real.now;
    Math.random = real.random;
  }

  move(milliseconds: number): void {
    this.#time += milliseconds;
    this.#looks = 0;
  }

  get time(): number {
    return this.#time;
  }
}
