/**
 * Takes a lock of the browser's, until the answer is called or this page goes. With `ifAvailable` the answer is null when
 * others have it.
 */
export function holdLock(name: string, options: LockOptions): Promise<(() => void) | null> {
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(name, options, lock => (lock ? new Promise<void>(release => resolve(release)) : resolve(null)))
      .catch(reject);
  });
}
