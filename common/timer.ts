export interface Clock {
  now(): number;
}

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
