/**
 * Gives the page promises for its IndexedDB databases. `run` takes a transaction from
 * `createTransaction`, which waits for `open`, and `open` connects only when no connection is
 * there or under way. Every instance enters itself in this list, so that all connections are
 * closed when the page is hidden; a later call simply connects again.
 */
const databases: LocalDatabase[] = [];
const SAFARI_WAIT = 100;

/** One database of the page with one store, whose records have their key in `id`. */
export class LocalDatabase {
  #opening: Promise<IDBDatabase> | null = null;

  constructor(
    readonly name: string,
    readonly version: number,
    readonly storeName: string
  ) {
    databases.push(this);
  }

  /** The transaction's failures become those of a promise. */
  static setTransactionErrorHandler(transaction: IDBTransaction, reject: (error: Error) => void): void {
    transaction.onerror = () => reject(new Error(`Transaction error: ${transaction.error}`));
    // A transaction can abort without any request having failed, for instance when storage is
    // full. If both events come, the second `reject` has no effect.
    transaction.onabort = () => reject(new Error(`Transaction aborted: ${transaction.error}`));
  }

  open(): Promise<IDBDatabase> {
    // Callers who come during the opening share one promise. A failure is forgotten, so the next
    // call tries again instead of getting the old error.
    this.#opening ??= this.#connect().catch(error => {
      this.#opening = null;
      throw error;
    });
    return this.#opening;
  }

  close(): void {
    // Works during the opening too: the database is closed as soon as it is there. A failed
    // opening is ignored here, since the callers of `open` get the error.
    this.#opening?.then(
      database => database.close(),
      () => {}
    );
    this.#opening = null;
  }

  async createTransaction(
    mode: IDBTransactionMode
  ): Promise<{db: IDBDatabase; transaction: IDBTransaction; store: IDBObjectStore}> {
    const db = await this.open();
    const transaction = db.transaction(this.storeName, mode);
    return {db, transaction, store: transaction.objectStore(this.storeName)};
  }

  /** Resolves once the result is safely stored. */
  async run(mode: IDBTransactionMode, work: (store: IDBObjectStore) => IDBRequest): Promise<any> {
    const {transaction, store} = await this.createTransaction(mode);
    return new Promise((resolve, reject) => {
      LocalDatabase.setTransactionErrorHandler(transaction, reject);
      const request = work(store);
      // A request's own success comes too early, because its transaction may still abort and undo
      // the change.
      transaction.oncomplete = () => resolve(request.result);
    });
  }

  async deleteEverything(): Promise<void> {
    await this.run('readwrite', store => store.clear());
  }

  async #connect(): Promise<IDBDatabase> {
    if (!globalThis.indexedDB) throw new Error('indexedDB is not supported');
    await waitForSafari();
    return new Promise((resolve, reject) => {
      const request = indexedDB.open(this.name, this.version);
      request.onupgradeneeded = () => request.result.createObjectStore(this.storeName, {keyPath: 'id'});
      request.onerror = () => reject(new Error(`IDB Error ${request.error}`));
      request.onsuccess = () => resolve(request.result);
    });
  }
}

/** After a start, Safari may never answer who opens a database before it has listed them all. */
async function waitForSafari(): Promise<void> {
  const {userAgent} = navigator;
  // Chromium browsers also write "Safari/" in their user agent, hence the two exclusions.
  const isSafari = !('userAgentData' in navigator) && /Safari\//.test(userAgent) && !/Chrom(e|ium)\//.test(userAgent);
  if (!isSafari || !indexedDB.databases) return;
  let timer: ReturnType<typeof setInterval> | undefined;
  await new Promise<void>(resolve => {
    // Asked again every 100 ms until one answer comes. Even a refusal ends the wait, and the empty
    // `catch` keeps it from being reported as unhandled.
    const ask = (): void =>
      void indexedDB
        .databases()
        .finally(resolve)
        .catch(() => {});
    timer = setInterval(ask, SAFARI_WAIT);
    ask();
  });
  clearInterval(timer);
}

globalThis.addEventListener?.('pagehide', () => databases.forEach(database => database.close()));
