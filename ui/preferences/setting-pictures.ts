/*
 * Stores pictures in IndexedDB under the SHA-256 digest of their bytes. Saving, loading and
 * deleting all go through request, which opens the database on first use and gives each operation
 * a transaction of its own.
 */
import {sha256Hex} from '../../common/sha256-hex';

const DATABASE = 'ov:pictures';
const STORE = 'pictures';

/** Keeps a picture that a setting names, such as a wallpaper. The same picture always gets the same name. */
export async function savePicture(picture: Blob): Promise<string> {
  // Hashed before the transaction begins, because IndexedDB closes a transaction that has no
  // request pending while something else is awaited.
  const name = await sha256Hex(await picture.arrayBuffer());
  await request('readwrite', store => store.put(picture, name));
  return name;
}

export const loadPicture = (name: string): Promise<Blob | undefined> => request('readonly', store => store.get(name));
export const deletePicture = (name: string): Promise<void> => request('readwrite', store => store.delete(name));

/**
 * Holds the promise and not the database, so calls that come while it is opening share one
 * opening.
 */
let database: Promise<IDBDatabase> | undefined;

function openDatabase(): Promise<IDBDatabase> {
  const opening = indexedDB.open(DATABASE, 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
  return settled(opening);
}

async function request<T>(mode: IDBTransactionMode, ask: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  database ??= openDatabase();
  const transaction = (await database).transaction(STORE, mode);
  const result = await settled(ask(transaction.objectStore(STORE)));
  if (mode === 'readwrite') {
    // A request succeeds before its transaction is committed, and the commit can still fail, for
    // instance for lack of space. Waiting for it means that a resolved save or delete has really
    // taken place.
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
  }
  return result;
}

const settled = <T>(asked: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    asked.onsuccess = () => resolve(asked.result);
    asked.onerror = () => reject(asked.error);
  });
