/** Only the one version that ever held what is moved. */
export async function openIfPresent(databases: IDBDatabaseInfo[], name: string): Promise<IDBDatabase | undefined> {
  // Checked against the list first because indexedDB.open would create a missing database, and
  // would fail on one with a higher version than asked for.
  if (!databases.some(d => d.name === name && d.version === 1)) return undefined;
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(name, 1);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(new Error(`Failed to open: ${request.error}`));
  });
}

/**
 * Fetches keys without their values, so that records can be read one at a time.
 */
export function listKeys(database: IDBDatabase, store: string): Promise<IDBValidKey[]> {
  return read(database, store, objects => objects.getAllKeys());
}

/** A record, and those of its bytes that can be handed over instead of copied. */
export async function readRecord(database: IDBDatabase, store: string, key: IDBValidKey) {
  const record = await read<Record<string, unknown>>(database, store, objects => objects.get(key));
  // A key without a record yields undefined, which ends the transfer with an error instead of
  // passing on a gap.
  if (typeof record !== 'object' || record === null) {
    throw new Error(`IDB ${String(key)} returned non-object: ${String(record)}`);
  }
  // A set, since two views may share one buffer and postMessage throws when a buffer is listed
  // twice.
  const buffers = new Set<ArrayBuffer>();
  for (const [name, value] of Object.entries(record)) {
    if (value instanceof Blob) {
      record[name] = await value.arrayBuffer().catch(error => {
        throw new Error(`Failed to read blob: ${error}`);
      });
    }
    // A view such as a Uint8Array can't be transferred itself; the buffer beneath it can.
    const bytes = ArrayBuffer.isView(record[name]) ? record[name].buffer : record[name];
    if (bytes instanceof ArrayBuffer) buffers.add(bytes);
  }
  return {record, buffers: [...buffers]};
}

/**
 * Opens a transaction per request: an IndexedDB transaction ends by itself once it has no pending
 * requests, so it couldn't be kept across the waits between messages.
 */
function read<T>(database: IDBDatabase, store: string, ask: (objects: IDBObjectStore) => IDBRequest): Promise<T> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(store, 'readonly');
    const request = ask(transaction.objectStore(store));
    request.onsuccess = () => resolve(request.result);
    transaction.onerror = () => reject(new Error(`Transaction error: ${transaction.error}`));
  });
}
