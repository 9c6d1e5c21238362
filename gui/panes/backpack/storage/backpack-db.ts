import {errorText} from '../../../../common/error-text';
import {pageText} from '../../../../ui/locales/page-text';
import type {PictureCentre} from './backpack-item';

/** The page that takes over the data of earlier versions writes these too, keys included. */
export interface BackpackRecord extends PictureCentre {
  /** Counts up, in the order in which items were saved. */
  id: number;
  type: string;
  mime: string;
  name: string;
  /** A plain buffer where an earlier version wrote it, as with the thumbnail. */
  bodyData: Uint8Array<ArrayBuffer> | ArrayBuffer;
  bodyMD5: string;
  thumbnailData: Uint8Array<ArrayBuffer> | ArrayBuffer;
}

let connection: IDBDatabase | null = null;

export async function openBackpackDatabase(): Promise<IDBDatabase> {
  if (connection) return connection;
  if (typeof indexedDB === 'undefined') throw new Error('indexedDB is not supported');
  const opened = await new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('ZP_Backpack', 1);
    request.onupgradeneeded = () => request.result.createObjectStore('backpack', {keyPath: 'id', autoIncrement: true});
    request.onerror = () => reject(new Error(`DB error: ${request.error}`, {cause: request.error}));
    request.onsuccess = () => resolve(request.result);
  });
  opened.onclose = () => forget(opened);
  return (connection = opened);
}

function forget(closed: IDBDatabase): void {
  if (connection === closed) connection = null;
}

export async function getBackpackTransaction(mode: IDBTransactionMode): Promise<IDBTransaction> {
  const database = await openBackpackDatabase();
  // What is said to be saved has to survive a power cut.
  const start = (of: IDBDatabase): IDBTransaction => of.transaction('backpack', mode, {durability: 'strict'});
  try {
    return start(database);
  } catch (error) {
    if ((error as Error).name !== 'InvalidStateError') throw error;
    forget(database);
    return start(await openBackpackDatabase());
  }
}

/** The answer of the work's last request, once everything is stored. */
export async function transact<T>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => Promise<T>): Promise<T> {
  const transaction = await getBackpackTransaction(mode);
  const ended = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  try {
    const [result] = await Promise.all([work(transaction.objectStore('backpack')), ended]);
    return result;
  } catch (failure) {
    // The requests of a transaction that fails only say that it has ended.
    const error = transaction.error ?? failure;
    if (mode === 'readonly') throw error;
    throw new Error(
      pageText(
        {id: 'vn.backpack.notChanged', defaultMessage: 'The backpack could not be changed: {reason}'},
        {reason: errorText(error)}
      ),
      {cause: error}
    );
  }
}
