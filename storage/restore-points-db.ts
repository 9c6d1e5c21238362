const NAME = 'ZP_RestorePoints';
const VERSION = 2;
/**
 * "meta" makes the ids under which "projects" and "thumbnails" hold the rest of a point. "assets" goes by file name,
 * for all points together.
 */
const storeNames = ['meta', 'projects', 'assets', 'thumbnails'] as const;
export type StoreName = (typeof storeNames)[number];
export type Stores = (name: StoreName) => IDBObjectStore;

let opened: Promise<IDBDatabase> | null = null;

/** One connection for the life of the page; one that failed or was lost is made anew. */
function open(): Promise<IDBDatabase> {
  const forget = (): void => {
    opened = null;
  };
  opened ??= new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(NAME, VERSION);
    request.onupgradeneeded = () => {
      for (const name of storeNames) request.result.createObjectStore(name, {autoIncrement: name === 'meta'});
    };
    request.onerror = () => reject(request.error);
    request.onsuccess = () => {
      request.result.onclose = forget;
      resolve(request.result);
    };
  }).catch(error => {
    forget();
    throw new Error(`Could not open database: ${error}`, {cause: error});
  });
  return opened;
}

export function answer<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/**
 * All of the work takes place, or nothing of it. The work may wait for requests only: the transaction ends when none is
 * under way. `purpose` begins the message of a failure.
 */
export async function transact<T>(
  mode: 'readonly' | 'readwrite',
  purpose: string,
  work: (stores: Stores) => Promise<T>
): Promise<T> {
  const database = await open();
  try {
    // What is said to be kept has to survive a power cut.
    const transaction = database.transaction(storeNames, mode, {durability: 'strict'});
    const ended = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    ended.catch(() => {});
    const result = await work(name => transaction.objectStore(name)).catch(error => {
      try {
        transaction.abort();
      } catch {
        // A request that fails has ended it already.
      }
      // The requests of a transaction that fails only say that it has ended.
      throw transaction.error ?? error;
    });
    await ended;
    return result;
  } catch (error) {
    throw new Error(`${purpose}: ${error}`, {cause: error});
  }
}
