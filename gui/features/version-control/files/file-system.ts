import {takeTurns} from '../../../../common/turns';
import type {FileChanges, FileRecord, FileStore} from './file-store';

/** What `stat` tells, in the form that git compares with its index. */
export class Stats {
  readonly type: FileRecord['kind'];
  readonly mode: number;
  readonly size: number;
  readonly ino: number;
  readonly mtimeMs: number;
  readonly ctimeMs: number;
  readonly uid = 1;
  readonly gid = 1;
  readonly dev = 1;

  constructor({kind, mode, size, number, time}: FileRecord) {
    this.type = kind;
    this.mode = mode;
    this.size = size;
    this.ino = number;
    this.mtimeMs = time;
    this.ctimeMs = time;
  }

  isFile = (): boolean => this.type === 'file';
  isDirectory = (): boolean => this.type === 'folder';
  isSymbolicLink = (): boolean => this.type === 'link';
}

type Code = 'ENOENT' | 'EEXIST' | 'EISDIR' | 'ENOTDIR' | 'ENOTEMPTY';
const fail = (code: Code, path: string): Error => Object.assign(new Error(`${code}: ${path}`), {code});

type Encoding = 'utf8' | {encoding?: string} | undefined;

const MODES = {file: 0o100644, folder: 0o040000, link: 0o120000} as const;

/**
 * Files under absolute paths, in the form that git takes. The directory is held in memory; what changes is kept in the
 * order in which it was changed, so that a window that is killed leaves the files as they were at one moment.
 */
export class FileSystem {
  readonly #store: FileStore;
  #records = new Map<string, FileRecord>();
  /** Names in each folder. */
  #names = new Map<string, Set<string>>();
  #loading: Promise<void> | null = null;
  #lastNumber = 0;
  #waiting: FileChanges = noChanges();
  #saving: Promise<void> | null = null;
  #isHeld = false;
  readonly #pause = takeTurns();

  constructor(store: FileStore) {
    this.#store = store;
  }

  async readFile(path: string, options: 'utf8' | {encoding: 'utf8'}): Promise<string>;
  async readFile(path: string, options?: undefined): Promise<Uint8Array>;
  async readFile(path: string, options?: Encoding): Promise<Uint8Array | string> {
    const record = await this.#get(path);
    if (record.kind === 'folder') throw fail('EISDIR', path);
    const content = await this.#read(record);
    const encoding = typeof options === 'object' ? options.encoding : options;
    return encoding ? new TextDecoder().decode(content) : content;
  }

  async writeFile(path: string, data: Uint8Array | string, options?: Encoding | {mode?: number}): Promise<void> {
    const mode = (options as {mode?: number} | undefined)?.mode;
    return this.#write(path, data, 'file', mode !== undefined && mode & 0o100 ? 0o100755 : undefined);
  }

  async unlink(path: string): Promise<void> {
    const record = await this.#get(path);
    if (record.kind === 'folder') throw fail('EISDIR', path);
    this.#forget(record);
    return this.#saved();
  }

  async readdir(path: string): Promise<string[]> {
    const record = await this.#get(path);
    if (record.kind !== 'folder') throw fail('ENOTDIR', path);
    return [...this.#names.get(record.path)!];
  }

  async mkdir(path: string, options?: {recursive?: boolean} | number): Promise<void> {
    await this.#ready();
    const place = normalize(path);
    if (this.#records.has(place)) {
      if (typeof options === 'object' && options.recursive) return;
      throw fail('EEXIST', path);
    }
    if (typeof options === 'object' && options.recursive && place !== '/') await this.mkdir(parentOf(place), options);
    this.#assertFolder(parentOf(place));
    this.#enter({path: place, kind: 'folder', mode: MODES.folder, size: 0, time: Date.now(), number: this.#next()});
    return this.#saved();
  }

  async rmdir(path: string): Promise<void> {
    const record = await this.#get(path);
    if (record.kind !== 'folder') throw fail('ENOTDIR', path);
    if (this.#names.get(record.path)!.size || record.path === '/') throw fail('ENOTEMPTY', path);
    this.#forget(record);
    return this.#saved();
  }

  /** With `recursive` a folder goes with all that is in it, at once. */
  async rm(path: string, {recursive = false, force = false} = {}): Promise<void> {
    await this.#ready();
    const record = this.#records.get(normalize(path));
    if (!record) {
      if (force) return;
      throw fail('ENOENT', path);
    }
    if (!recursive) return record.kind === 'folder' ? this.rmdir(path) : this.unlink(path);
    for (const each of this.#below(record.path).toReversed()) this.#forget(each);
    return this.#saved();
  }

  /** Also of folders: all that is in them moves at once. What had the new name before is replaced. */
  async rename(from: string, to: string): Promise<void> {
    const record = await this.#get(from);
    const place = normalize(to);
    if (place === record.path) return;
    if (place.startsWith(`${record.path}/`)) throw fail('ENOTDIR', to);
    this.#assertFolder(parentOf(place));
    const moving = this.#below(record.path);
    const replaced = this.#records.has(place) ? this.#below(place) : [];
    for (const each of replaced.toReversed()) this.#forget(each);
    for (const each of moving.toReversed()) this.#forget(each, true);
    for (const each of moving) this.#enter({...each, path: place + each.path.slice(record.path.length)});
    return this.#saved();
  }

  async stat(path: string): Promise<Stats> {
    return new Stats(await this.#get(path));
  }

  /** Links are never followed: they lead nowhere here, and out of the tree elsewhere. */
  async lstat(path: string): Promise<Stats> {
    return this.stat(path);
  }

  async readlink(path: string): Promise<string> {
    const record = await this.#get(path);
    if (record.kind !== 'link') throw fail('ENOENT', path);
    return new TextDecoder().decode(await this.#read(record));
  }

  async symlink(target: string, path: string): Promise<void> {
    return this.#write(path, target, 'link');
  }

  /**
   * Everything that the work changes is kept at once when it has ended, and nothing of it when it fails or when the
   * window goes before. Only one such work may go on at a time.
   */
  async atomically<T>(work: () => Promise<T>): Promise<T> {
    if (this.#isHeld) return work();
    await this.#ready();
    await this.#saving;
    this.#isHeld = true;
    try {
      const result = await work();
      this.#isHeld = false;
      await this.#saved();
      return result;
    } catch (error) {
      this.#isHeld = false;
      this.#waiting = noChanges();
      this.#loading = null;
      throw error;
    }
  }

  /**
   * Does the work on a copy of a folder, while others may change this one. What it writes and removes comes here when it has
   * ended, all at once; nothing of it when it fails.
   */
  async apart<T>(folder: string, work: (copy: FileSystem) => Promise<T>): Promise<T> {
    const changed = new Map<string, FileRecord | null>();
    const copy = await this.copy(folder, '', changed);
    const result = await work(copy);
    const start = join(normalize(folder), '').length;
    const changes = new Map<string, Uint8Array | null>();
    for (const [path, record] of changed) {
      if (record?.kind !== 'folder') changes.set(path.slice(start), record && (await copy.#read(record)));
    }
    await this.apply(folder, changes);
    return result;
  }

  /** A copy in memory of a folder, without the folder of this name right below it. Changes to it stay there. */
  async copy(folder: string, except: string, changed?: Map<string, FileRecord | null>): Promise<FileSystem> {
    await this.#ready();
    const root = normalize(folder);
    const isLeftOut = (path: string): boolean => `${path}/`.startsWith(`${root}/${except}/`);
    const parents = root.split('/').map((_, i, parts) => parts.slice(0, i).join('/'));
    const records = [...parents.filter(Boolean).map(path => this.#records.get(path)!), ...this.#below(root)];
    const contents = new Map<number, Uint8Array>();
    const copy: FileSystem = new FileSystem({
      load: async () => records.filter(({path}) => !isLeftOut(path)),
      read: async number => contents.get(number) ?? this.#waiting.contents.get(number) ?? this.#store.read(number),
      async save(changes) {
        for (const [number, content] of changes.contents) if (content) contents.set(number, content);
        for (const [path, record] of changes.records) changed?.set(path, record);
      }
    });
    // Apart from the numbers that this one gives meanwhile.
    copy.#lastNumber = this.#lastNumber + 2 ** 30;
    return copy;
  }

  /** By path, what differs in the other one: what it has there, or null. */
  async changesIn(other: FileSystem, folder: string, except: string): Promise<Map<string, Uint8Array | null>> {
    const changes = new Map<string, Uint8Array | null>();
    const theirs = new Set(await other.listFiles(folder, except));
    for (const path of await this.listFiles(folder, except)) if (!theirs.has(path)) changes.set(path, null);
    for (const path of theirs) {
      const full = join(normalize(folder), path);
      const record = other.#records.get(full)!;
      if (this.#records.get(full)?.number !== record.number) changes.set(path, await other.#read(record));
    }
    return changes;
  }

  /** Writes and removes files below a folder, all at once. */
  async apply(folder: string, changes: ReadonlyMap<string, Uint8Array | string | null>): Promise<void> {
    await this.atomically(async () => {
      for (const [path, content] of changes) if (content === null) await this.#removeFile(join(folder, path));
      for (const [path, content] of changes) {
        if (content === null) continue;
        const full = join(folder, path);
        await this.mkdir(parentOf(full), {recursive: true});
        await this.writeFile(full, content);
      }
    });
  }

  /** Folders that are left empty go, too, as git knows none. */
  async #removeFile(path: string): Promise<void> {
    await this.rm(path, {recursive: true, force: true});
    for (let folder = parentOf(path); this.#names.get(folder)?.size === 0; folder = parentOf(folder)) {
      if (folder === '/') return;
      this.#forget(this.#records.get(folder)!);
    }
  }

  /** All files below a folder, as paths relative to it, but nothing in the folder of this name right below it. */
  async listFiles(folder: string, except?: string): Promise<string[]> {
    await this.#ready();
    const root = normalize(folder);
    const start = join(root, '').length;
    return this.#below(root)
      .filter(({kind, path}) => kind !== 'folder' && !(except && path.startsWith(`${join(root, except)}/`)))
      .map(({path}) => path.slice(start));
  }

  async #write(
    path: string,
    data: Uint8Array | string,
    kind: 'file' | 'link',
    mode: number = MODES[kind]
  ): Promise<void> {
    await this.#ready();
    const place = normalize(path);
    const before = this.#records.get(place);
    if (before?.kind === 'folder') throw fail('EISDIR', path);
    this.#assertFolder(parentOf(place));
    const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : data;
    const content = plainBytes(bytes);
    // A new number each time: by it git sees that the file has changed, however fast that was.
    const number = this.#next();
    if (before) this.#waiting.contents.set(before.number, null);
    this.#waiting.contents.set(number, content);
    this.#enter({path: place, kind, mode, size: content.length, time: Date.now(), number});
    return this.#saved();
  }

  async #read({path, number}: FileRecord): Promise<Uint8Array> {
    const content = this.#waiting.contents.get(number) ?? (await this.#store.read(number));
    if (content) return content;
    // It may have been written anew meanwhile.
    const now = this.#records.get(path);
    if (!now || now.number === number) throw fail('ENOENT', path);
    return this.#read(now);
  }

  async #get(path: string): Promise<FileRecord> {
    await this.#ready();
    const record = this.#records.get(normalize(path));
    if (!record) throw fail('ENOENT', path);
    return record;
  }

  /** The folder first, then what is in it. */
  #below(path: string): FileRecord[] {
    const record = this.#records.get(path);
    if (!record) return [];
    const names = this.#names.get(path) ?? [];
    return [record, ...Array.from(names, name => this.#below(join(path, name))).flat()];
  }

  #assertFolder(path: string): void {
    const record = this.#records.get(path);
    if (!record) throw fail('ENOENT', path);
    if (record.kind !== 'folder') throw fail('ENOTDIR', path);
  }

  #next(): number {
    return ++this.#lastNumber;
  }

  #enter(record: FileRecord): void {
    this.#hold(record);
    this.#waiting.records.set(record.path, record);
  }

  #hold(record: FileRecord): void {
    this.#records.set(record.path, record);
    if (record.kind === 'folder' && !this.#names.has(record.path)) this.#names.set(record.path, new Set());
    if (record.path !== '/') this.#names.get(parentOf(record.path))?.add(nameOf(record.path));
  }

  #forget({path, kind, number}: FileRecord, keepsContent = false): void {
    this.#records.delete(path);
    this.#names.delete(path);
    this.#names.get(parentOf(path))?.delete(nameOf(path));
    const {records, contents} = this.#waiting;
    records.set(path, null);
    if (kind !== 'folder' && !keepsContent) contents.set(number, null);
  }

  /** What is changed within one turn is kept together. */
  #saved(): Promise<void> {
    if (this.#isHeld || !this.#waiting.records.size) return Promise.resolve();
    this.#saving ??= Promise.resolve().then(async () => {
      const changes = this.#waiting;
      this.#waiting = noChanges();
      this.#saving = null;
      try {
        await this.#store.save(changes);
      } catch (error) {
        // The disk may be full. What is held has to be what is kept.
        this.#loading = null;
        throw error;
      }
    });
    return this.#saving;
  }

  async #ready(): Promise<void> {
    await (this.#loading ??= this.#load());
    // Thousands of questions in a row would hold up the page.
    await this.#pause();
  }

  async #load(): Promise<void> {
    try {
      const records = await this.#store.load();
      this.#records.clear();
      this.#names.clear();
      this.#hold({path: '/', kind: 'folder', mode: MODES.folder, size: 0, time: 0, number: 0});
      // Folders come before what is in them.
      for (const record of records.toSorted((a, b) => a.path.length - b.path.length)) this.#hold(record);
      this.#lastNumber = records.reduce((most, {number}) => Math.max(most, number), this.#lastNumber);
    } catch (error) {
      this.#loading = null;
      throw error;
    }
  }
}

/**
 * Of a part of something larger all would be kept. And git's buffers are no plain arrays: what their `slice` answers is
 * no copy, and goes with it to another thread.
 */
function plainBytes(bytes: Uint8Array): Uint8Array {
  if (bytes.length !== bytes.buffer.byteLength) return new Uint8Array(bytes);
  return bytes.constructor === Uint8Array ? bytes : new Uint8Array(bytes.buffer);
}

const noChanges = (): FileChanges => ({records: new Map(), contents: new Map()});

const join = (folder: string, name: string): string => (folder === '/' ? `/${name}` : `${folder}/${name}`);
const parentOf = (path: string): string => path.slice(0, path.lastIndexOf('/')) || '/';
const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

function normalize(path: string): string {
  if (path.startsWith('/') && !/\/(\.{0,2}(\/|$))/.test(path)) return path;
  const parts: string[] = [];
  for (const part of path.split('/')) {
    if (part === '..') parts.pop();
    else if (part && part !== '.') parts.push(part);
  }
  return `/${parts.join('/')}`;
}
