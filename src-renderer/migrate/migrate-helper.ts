// Framed by the migration page, in the origin that the data goes to. The document names the database.
import {LEGACY_ORIGIN, type HelperAnswer, type HelperRequest} from './exchange';

const {database: databaseName, store, autoIncrement} = document.documentElement.dataset as Record<string, string>;
/** Large records keep the browser busy; it needs a moment after each. */
const PAUSE_MS = 1000 / 60;

let keys: IDBValidKey[] = [];
let database: IDBDatabase | undefined;
/**
 * Chains the answers, so that one is finished before the next is taken. The catch keeps the chain
 * usable after a failure.
 */
let last: Promise<void> = Promise.resolve();

const send = (request: HelperRequest): void => parent.postMessage(request, LEGACY_ORIGIN);

addEventListener('message', ({origin, data}: MessageEvent<HelperAnswer>) => {
  // Any window can post messages here, so those from other origins are dropped.
  if (origin !== LEGACY_ORIGIN) return;
  last = last
    .then(() => take(data))
    .catch(error => {
      console.error(error);
      send({error: String(error)});
    });
});

async function take(answer: HelperAnswer): Promise<void> {
  if ('record' in answer) {
    await put(answer.record);
    await new Promise(resolve => setTimeout(resolve, PAUSE_MS));
  } else {
    for (const [key, value] of Object.entries(answer.localStorage)) localStorage.setItem(key, value);
    keys = answer.keys;
    // Without keys there is nothing to copy, and the database is never created.
    if (keys.length) database = await openDatabase();
  }
  // Each answer leads to one request, so a single record is under way at a time. No valid key is
  // undefined, so that value means the list is empty.
  const next = keys.shift();
  send(next === undefined ? {done: true} : {next});
}

function openDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(databaseName, 1);
    request.onupgradeneeded = () =>
      request.result.createObjectStore(store, {keyPath: 'id', autoIncrement: autoIncrement === 'true'});
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

function put(record: object): Promise<void> {
  return new Promise((resolve, reject) => {
    const transaction = database!.transaction(store, 'readwrite');
    transaction.objectStore(store).put(record);
    // Waits for the whole transaction, not just the request, so the next record is asked for only
    // after this one is committed.
    transaction.oncomplete = () => resolve();
    transaction.onerror = transaction.onabort = () => reject(transaction.error);
  });
}

// Comes last, when the listener is in place to receive the answer.
send({ready: true});
