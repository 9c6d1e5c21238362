/**
 * Lets one thing after the other change the repository. What runs under the lock must not wait for another turn of it.
 */
export const gitLock = {
  async run<T>(label: string, task: () => Promise<T> | T): Promise<T> {
    if (typeof task !== 'function') throw new Error('git lock: task must be a function');
    const before = last;
    const turn = (async () => {
      await before;
      current = label;
      return task();
    })();
    last = turn.then(
      () => {},
      () => {}
    );
    return turn;
  }
};

let last: Promise<void> = Promise.resolve();
let current = '';

/** What has run last, for the log of a page that hangs. */
export const lastLockLabel = (): string => current;
