import {pageText} from '../../../../ui/locales/page-text';
import {answer} from '../../../../storage/restore-points-db';

/** What is known of a file, folder or link; its bytes stand apart, under their number. */
export interface FileRecord {
  path: string;
  kind: 'file' | 'folder' | 'link';
  mode: number;
  size: number;
  /** In milliseconds. */
  time: number;
  /** Names its bytes. Folders have a number, too, but no bytes. */
  number: number;
}

export interface FileChanges {
  records: Map<string, FileRecord | null>;
  contents: Map<number, Uint8Array | null>;
}

/** Where a file system keeps its files. */
export interface FileStore {
  load(): Promise<FileRecord[]>;
  read(number: number): Promise<Uint8Array | undefined>;
  /** Keeps all the changes or none; those that were asked for first come first. */
  save(changes: FileChanges): Promise<void>;
}

const RECORDS = 'records';
const CONTENTS = 'contents';
/** In bytes. */
const LARGE = 2 ** 16;

const diskFull = {id: 'vn.alerts.diskFull', defaultMessage: 'The disk is full.'};
/** What the database says of a full disk, nobody understands. */
const explain = (error: Error): Error =>
  error.name === 'QuotaExceededError' || /no_space/i.test(error.message)
    ? new Error(pageText(diskFull), {cause: error})
    : error;

/** In bytes. */
const MOST_RECENT = 2 ** 25;

/**
 * Contents that were read or written last: thousands of questions to the database take many seconds. A number always
 * stands for the same content. Small ones are kept here, and everybody gets a copy, as from the database. Large ones,
 * which are media, are found as long as somebody else holds them, as the running project does; nobody changes those.
 */
class RecentContents {
  readonly #contents = new Map<number, Uint8Array>();
  readonly #large = new Map<number, WeakRef<Uint8Array>>();
  #size = 0;

  get(number: number): Uint8Array | undefined {
    const large = this.#large.get(number)?.deref();
    // What was handed on to another thread is empty here.
    return large?.length ? large : this.#contents.get(number)?.slice();
  }

  add(number: number, content: Uint8Array): void {
    if (content.length > LARGE) this.#large.set(number, new WeakRef(content));
    if (content.length > LARGE || this.#contents.has(number)) return;
    this.#contents.set(number, content.slice());
    this.#size += content.length;
    for (const [oldest, {length}] of this.#contents) {
      if (this.#size <= MOST_RECENT) return;
      this.#contents.delete(oldest);
      this.#size -= length;
    }
  }

  forget(number: number): void {
    this.#large.delete(number);
  }
}

/** Keeps files in a database of the page. */
export class DatabaseFileStore implements FileStore {
  #database: Promise<IDBDatabase> | null = null;
  readonly #recent = new RecentContents();
  readonly #findName: () => Promise<string>;

  /** The name of the database is asked for when it is first needed. */
  constructor(findName: () => Promise<string>) {
    this.#findName = findName;
  }

  /** Until it is needed again. */
  async close(): Promise<void> {
    const database = this.#database;
    this.#database = null;
    (await database)?.close();
  }

  async load(): Promise<FileRecord[]> {
    const database = await this.#open();
    return answer<FileRecord[]>(database.transaction(RECORDS).objectStore(RECORDS).getAll());
  }

  async read(number: number): Promise<Uint8Array | undefined> {
    const recent = this.#recent.get(number);
    if (recent) return recent;
    const database = await this.#open();
    const store = database.transaction(CONTENTS).objectStore(CONTENTS);
    const stored = await answer<Uint8Array | Blob | undefined>(store.get(number));
    const content = stored instanceof Blob ? new Uint8Array(await stored.arrayBuffer()) : stored;
    if (content) this.#recent.add(number, content);
    return content;
  }

  async save({records, contents}: FileChanges): Promise<void> {
    const database = await this.#open();
    // A commit that is said to be made has to survive a power cut; what came before it does so with it.
    const isCommit = [...records.keys()].some(path => /\/\.git\/(HEAD|refs\/)/.test(path));
    const transaction = database.transaction([RECORDS, CONTENTS], 'readwrite', {
      durability: isCommit ? 'strict' : 'relaxed'
    });
    const recordStore = transaction.objectStore(RECORDS);
    const contentStore = transaction.objectStore(CONTENTS);
    for (const [path, record] of records) {
      if (record) recordStore.put(record);
      else recordStore.delete(path);
    }
    for (const [number, content] of contents) {
      // The database would copy a large one on the page's own thread.
      if (content) contentStore.put(content.length > LARGE ? new Blob([content as BlobPart]) : content, number);
      else contentStore.delete(number);
    }
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(explain(transaction.error ?? new Error('The files could not be kept')));
    });
    for (const [number, content] of contents) {
      if (content) this.#recent.add(number, content);
      else this.#recent.forget(number);
    }
  }

  #open(): Promise<IDBDatabase> {
    const forget = (): void => {
      this.#database = null;
    };
    this.#database ??= this.#findName()
      .then(
        name =>
          new Promise<IDBDatabase>((resolve, reject) => {
            const request = indexedDB.open(name, 1);
            request.onupgradeneeded = () => {
              request.result.createObjectStore(RECORDS, {keyPath: 'path'});
              request.result.createObjectStore(CONTENTS);
            };
            request.onerror = () => reject(explain(request.error!));
            request.onsuccess = () => {
              request.result.onclose = forget;
              resolve(request.result);
            };
          })
      )
      .catch(error => {
        forget();
        throw error;
      });
    return this.#database;
  }
}
