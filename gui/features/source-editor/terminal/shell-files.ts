import {InMemoryFs, type FsStat} from 'just-bash/browser';
import {getFs, REPO_DIR, workingTree as tree} from '../../version-control/git-operations';
import {conflictLabels} from '../../version-control/conflict-labels';
import {mergeFile} from '../../version-control/merge-file';
import {isEqual, isTextFile, toText} from '../../version-control/text-merge';
import {pageText} from '../../../../ui/locales/page-text';
import {messages} from '../messages';

interface Known {
  size: number;
  mtime: Date;
}

const pathInTree = (path: string): string => path.slice(REPO_DIR.length + 1);

/**
 * The working tree as a shell sees it for one line. A file is read when the line reads it, and only what the line has
 * touched is compared afterwards.
 */
export class ShellFiles extends InMemoryFs {
  /** Files of the working tree, by their paths here, as they were when the line began. */
  #known = new Map<string, Known>();
  /** What the line has found in them. */
  #read = new Map<string, Uint8Array>();
  /** Files and folders that may have changed. */
  #touched = new Set<string>();

  static async open(): Promise<ShellFiles> {
    const files = new ShellFiles();
    await files.load();
    return files;
  }

  /** Takes over the working tree as it is now. */
  async load(): Promise<void> {
    const before = [...this.#known.keys()];
    this.#known = new Map();
    this.#read.clear();
    await super.mkdir(REPO_DIR, {recursive: true});
    for (const path of await tree.listWorktreeFiles()) {
      const full = `${REPO_DIR}/${path}`;
      const {size, mtimeMs} = await getFs().promises.stat(full);
      this.#known.set(full, {size, mtime: new Date(mtimeMs)});
      const read = async (): Promise<Uint8Array> => {
        const content = await tree.readWorktreeFile(path);
        this.#read.set(full, content.slice());
        return content;
      };
      this.writeFileLazy(full, read, {mtime: new Date(mtimeMs)});
    }
    for (const path of before) if (!this.#known.has(path)) await super.rm(path, {force: true});
    this.#touched.clear();
  }

  /** Writes what the line has changed into the working tree. Answers whether there was anything. */
  async syncShellChanges(): Promise<boolean> {
    const changes = new Map<string, Uint8Array | string | null>();
    const now = new Set<string>();
    for (const path of this.getAllPaths()) {
      if (!path.startsWith(`${REPO_DIR}/`) || !(await this.lstat(path)).isFile) continue;
      now.add(path);
      if (!this.#isTouched(path)) continue;
      const content = await this.readFileBuffer(path);
      const inner = pathInTree(path);
      const present = this.#known.has(path) ? await tree.readWorktreeFile(inner).catch(() => null) : null;
      if (!present || !isEqual(content, present)) changes.set(inner, this.#join(path, content, present));
    }
    for (const path of this.#known.keys()) if (!now.has(path)) changes.set(pathInTree(path), null);
    if (changes.size) await tree.changeWorktreeFiles(changes);
    return changes.size > 0;
  }

  /** A line may take long, and text is saved in the source editor meanwhile. */
  #join(path: string, content: Uint8Array, present: Uint8Array | null): Uint8Array | string {
    const before = this.#read.get(path);
    if (!before || !present || isEqual(before, present) || !isTextFile(path)) return content;
    const labels = {ours: pageText(messages.terminal), theirs: conflictLabels().ours};
    return mergeFile(pathInTree(path), toText(content), toText(before), toText(present), labels).text;
  }

  #isTouched(path: string): boolean {
    for (const touched of this.#touched) if (path === touched || path.startsWith(`${touched}/`)) return true;
    return false;
  }

  #touch(...paths: string[]): void {
    for (const path of paths) this.#touched.add(this.resolvePath('/', path));
  }

  // The size of a file would otherwise be known only after reading it.
  override async stat(path: string): Promise<FsStat> {
    return this.#statUnread(path) ?? super.stat(path);
  }
  override async lstat(path: string): Promise<FsStat> {
    return this.#statUnread(path) ?? super.lstat(path);
  }
  #statUnread(path: string): FsStat | null {
    const full = this.resolvePath('/', path);
    const known = this.#known.get(full);
    if (!known || this.#isTouched(full)) return null;
    return {isFile: true, isDirectory: false, isSymbolicLink: false, mode: 0o644, ...known};
  }

  override writeFile(...args: Parameters<InMemoryFs['writeFile']>): Promise<void> {
    this.#touch(args[0]);
    return super.writeFile(...args);
  }
  override appendFile(...args: Parameters<InMemoryFs['appendFile']>): Promise<void> {
    this.#touch(args[0]);
    return super.appendFile(...args);
  }
  override createExclusive(...args: Parameters<InMemoryFs['createExclusive']>): Promise<void> {
    this.#touch(args[0]);
    return super.createExclusive(...args);
  }
  override rm(...args: Parameters<InMemoryFs['rm']>): Promise<void> {
    this.#touch(args[0]);
    return super.rm(...args);
  }
  override cp(...args: Parameters<InMemoryFs['cp']>): Promise<void> {
    this.#touch(args[1]);
    return super.cp(...args);
  }
  override mv(...args: Parameters<InMemoryFs['mv']>): Promise<void> {
    this.#touch(...args);
    return super.mv(...args);
  }
  override link(...args: Parameters<InMemoryFs['link']>): Promise<void> {
    this.#touch(args[1]);
    return super.link(...args);
  }
  override symlink(...args: Parameters<InMemoryFs['symlink']>): Promise<void> {
    this.#touch(args[1]);
    return super.symlink(...args);
  }
  override utimes(...args: Parameters<InMemoryFs['utimes']>): Promise<void> {
    this.#touch(args[0]);
    return super.utimes(...args);
  }
}
