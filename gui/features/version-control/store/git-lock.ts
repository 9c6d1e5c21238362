let last: Promise<unknown> = Promise.resolve();
let waiting = 0;
/** Of the turn that runs. */
let end = (): void => {};

/** Waits for a turn. */
function take(): Promise<void> {
  const before = last;
  let resolve: () => void;
  last = new Promise<void>(done => {
    resolve = done;
  });
  return before.then(() => {
    end = resolve;
  });
}

/** Lets one thing after the other change the repository. What runs under the lock must not wait for a turn of its own. */
export const gitLock = {
  /** The label shows in profiles. */
  async run<T>(label: string, task: () => Promise<T> | T): Promise<T> {
    if (typeof task !== 'function') throw new Error('git lock: task must be a function');
    waiting++;
    await take();
    try {
      performance.mark(`git: ${label}`);
      return await task();
    } finally {
      waiting--;
      end();
    }
  },

  /** For a part of a turn that only waits for others: meanwhile the next turns come. */
  async rest<T>(work: () => Promise<T>): Promise<T> {
    end();
    try {
      return await work();
    } finally {
      await take();
    }
  },

  /** Nothing runs or waits. */
  isFree: (): boolean => waiting === 0
};
