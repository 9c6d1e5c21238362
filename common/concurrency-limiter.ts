interface WaitingCall<A extends unknown[], R> {
  args: A;
  resolve: (value: R | PromiseLike<R>) => void;
  reject: (error: unknown) => void;
}

/** Runs at most `maxConcurrent` calls of an asynchronous job at once, in the order in which they were asked for. */
export class ConcurrencyLimiter<A extends unknown[], R> {
  _current = 0;
  _queue: WaitingCall<A, R>[] = [];

  constructor(
    readonly callback: (...args: A) => Promise<R>,
    readonly maxConcurrent: number
  ) {}

  do(...args: A): Promise<R> {
    return new Promise<R>((resolve, reject) => {
      this._queue.push({args, resolve, reject});
      this.startNext();
    });
  }

  private startNext(): void {
    if (this._current >= this.maxConcurrent) return;
    const call = this._queue.shift();
    if (!call) return;
    this._current++;
    const done = (): void => {
      this._current--;
      this.startNext();
    };
    try {
      this.callback(...call.args).then(
        value => {
          call.resolve(value);
          done();
        },
        error => {
          call.reject(error);
          done();
        }
      );
    } catch (error) {
      // The job failed before it had a promise to give.
      call.reject(error);
      done();
    }
  }
}
