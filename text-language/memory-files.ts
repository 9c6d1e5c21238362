/*
 * Keeps a tree in three maps under normalized paths: the data of files, the count of their last
 * change, and the names in each folder. Writing ends in `put`, which updates all three, so
 * `readdir` and `stat` agree with the data. Failures reject with the code `ENOENT`.
 */
import type {PromiseFileSystem} from './file-system';
import {basenamePath, dirnamePath, normalizeTreePath} from './paths';

/** Counts all changes of all files, so that no two states of a file look alike. */
let clock = 0;

/** A file system that lives in memory, for trees that are needed only for a moment. */
export class MemoryFiles implements PromiseFileSystem {
  /**
   * Data stays as it was given, text or bytes; `readFile` converts it. An entry set here directly
   * would be missing from its folder.
   */
  readonly files = new Map<string, Uint8Array | string>();
  private readonly changed = new Map<string, number>();
  /**
   * The root must be there from the start, because `addFolder` climbs until it meets a known
   * folder.
   */
  private readonly folders = new Map<string, Set<string>>([['/', new Set()]]);

  constructor(files: Record<string, Uint8Array | string> = {}) {
    for (const [path, data] of Object.entries(files)) this.put(path, data);
  }

  /** Makes the folders, too. */
  put(path: string, data: Uint8Array | string): void {
    const normal = normalizeTreePath(path);
    this.addFolder(dirnamePath(normal)).add(basenamePath(normal));
    this.files.set(normal, data);
    this.changed.set(normal, ++clock);
  }

  /**
   * For `/a/b` in an empty tree, this first enters `a` in `/`, then `b` in `/a`, and answers the
   * empty set of `/a/b`.
   */
  private addFolder(path: string): Set<string> {
    const known = this.folders.get(path);
    if (known) return known;
    this.addFolder(dirnamePath(path)).add(basenamePath(path));
    const names = new Set<string>();
    this.folders.set(path, names);
    return names;
  }

  async readFile(path: string, encoding?: string): Promise<any> {
    // An empty file is no missing one: `??` lets an empty string pass.
    const data = this.files.get(normalizeTreePath(path)) ?? missing(path);
    if (encoding) return typeof data === 'string' ? data : new TextDecoder().decode(data);
    return typeof data === 'string' ? new TextEncoder().encode(data) : data;
  }

  async writeFile(path: string, data: Uint8Array | string): Promise<void> {
    // Unlike `put`, this needs the folder to exist, as a disk does.
    if (!this.folders.has(dirnamePath(path))) missing(path);
    this.put(path, data);
  }

  async readdir(path: string): Promise<string[]> {
    return [...(this.folders.get(normalizeTreePath(path)) ?? missing(path))];
  }

  async stat(path: string): Promise<{isDirectory: () => boolean; mtimeMs?: number}> {
    const normal = normalizeTreePath(path);
    const isFolder = this.folders.has(normal);
    if (!isFolder && !this.files.has(normal)) missing(path);
    // The count stands in for a time: it grows with each change but says nothing about when.
    // Folders have none.
    return {isDirectory: () => isFolder, mtimeMs: this.changed.get(normal)};
  }

  async mkdir(path: string): Promise<void> {
    this.addFolder(normalizeTreePath(path));
  }

  async unlink(path: string): Promise<void> {
    const normal = normalizeTreePath(path);
    if (!this.files.delete(normal)) missing(path);
    this.folders.get(dirnamePath(normal))?.delete(basenamePath(normal));
  }

  async rmdir(path: string): Promise<void> {
    const normal = normalizeTreePath(path);
    // An unknown folder gives `undefined` here, so it is refused just like one that still holds
    // something.
    if (this.folders.get(normal)?.size !== 0) missing(path);
    this.folders.delete(normal);
    this.folders.get(dirnamePath(normal))?.delete(basenamePath(normal));
  }

  async rename(from: string, to: string): Promise<void> {
    // Read without an encoding, so text is stored as bytes after a move. Folders cannot be moved,
    // since `readFile` knows only files.
    const data = await this.readFile(from);
    await this.unlink(from);
    await this.writeFile(to, data);
  }
}

/**
 * The `never` lets it stand behind `??`. Its callers are async, so the throw reaches users as a
 * rejection.
 */
function missing(path: string): never {
  throw Object.assign(new Error(`There is nothing at ${path}`), {code: 'ENOENT'});
}
