let last: Promise<unknown> = Promise.resolve();
let waiting = 0;

/** Lets one thing after the other change the repository. What runs under the lock must not wait for a turn of its own. */
export const gitLock = {
  /** The label shows in profiles. */
  run<T>(label: string, task: () => Promise<T> | T): Promise<T> {
    if (typeof task !== 'function') return Promise.reject(new Error('git lock: task must be a function'));
    waiting++;
    const turn = last.then(() => {
      performance.mark(`git: ${label}`);
      return task();
    });
    last = turn.catch(() => {}).finally(() => waiting--);
    return turn;
  },

  /** Nothing runs or waits. */
  isFree: (): boolean => waiting === 0
};
