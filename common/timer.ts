export interface Clock {
  now(): number;
}

/** Goes on evenly when the system's clock is set. In whole milliseconds, or the timer block would show a dozen decimals. */
export const steadyTime = (): number => Math.round(performance.timeOrigin + performance.now());

/** A stopwatch in milliseconds. */
export class Timer {
  startTime = 0;
  constructor(private readonly clock: Clock = performance) {}

  time(): number {
    return this.clock.now();
  }

  start(): void {
    this.startTime = this.clock.now();
  }

  timeElapsed(): number {
    return this.clock.now() - this.startTime;
  }
}
