import {takeTurns} from '../../common/turns';
import type {FsAdapter} from '../file-system';
import {contentId} from '../pack/content-id';
import {dirnamePath, endingOf, joinPath, relativePath} from '../paths';
import {MAIN_FILE, mayBeTargetFolder, mediaIn, SOURCE_ENDING, spriteNameIn} from '../source-tree';
import {readFormerTree, type FormerTree} from './former-tree';
import {signaturesIn, type Signature} from './signatures';

/** What was written under a path, and how the disk described the file afterwards. */
interface WrittenFile {
  key: string;
  mark: string;
}
/** Large files that this session has written or compared need no second look while the disk says that they are the same. */
const known = new Map<string, WrittenFile>();

/** Brings a tree up to date, file by file. */
export class TreeUpdate {
  /** By paths within the tree. */
  private readonly kept = new Set<string>();
  private readonly folders = new Set<string>();
  private readonly pause = takeTurns();

  private constructor(
    private readonly fs: FsAdapter,
    private readonly root: string,
    private readonly former: FormerTree
  ) {}

  static async start(fs: FsAdapter, root: string): Promise<TreeUpdate> {
    await fs.mkdirp(root);
    return new TreeUpdate(fs, root, await readFormerTree(fs, root));
  }

  get hasUnreadSources(): boolean {
    return this.former.hasUnreadSources;
  }

  /** Of the former project, by the names of its sprites. */
  get spriteFolders(): Map<string, string> {
    const folders = new Map<string, string>();
    for (const [path, text] of this.former.sources) {
      const [folder, file] = path.split('/');
      const name = file === MAIN_FILE ? spriteNameIn(text) : null;
      if (name !== null) folders.set(name, folder);
    }
    return folders;
  }

  /** What the former project called the files of a target, by the kind and name of each costume and sound. */
  mediaFiles(folder: string): Map<string, string> {
    const main = this.former.sources.get(`${folder}/${MAIN_FILE}`) ?? '';
    return new Map(mediaIn(main).map(({kind, name, file}) => [`${kind} ${name}`, file]));
  }

  /** The names under which the former project had the costumes and sounds of a target. */
  async mediaKeys(folder: string): Promise<string[]> {
    const main = this.former.sources.get(`${folder}/${MAIN_FILE}`) ?? '';
    return Promise.all(mediaIn(main).map(({file}) => this.keyOf(joinPath(this.root, folder, file))));
  }

  private async keyOf(path: string): Promise<string> {
    const before = known.get(path);
    if (before && before.mark === (await this.markOf(path))) return before.key;
    const data = await this.fs.readFile(path).catch(() => null);
    return data ? `${await contentId(data, this.pause)}.${endingOf(path)}` : '';
  }

  /** The custom blocks of a target of the former project, in the order in which its sources are read. */
  signatures(folder: string): Signature[] {
    const own = [...this.former.sources].filter(([path]) => path.startsWith(`${folder}/`));
    return own.flatMap(([, text]) => signaturesIn(text));
  }

  /** Of the project as it is now. */
  get sources(): string[] {
    return [...this.kept].filter(path => path.endsWith(SOURCE_ENDING) && mayBeTargetFolder(path.split('/')[0]));
  }

  /** Answers where the file lies. */
  private keep(path: string): string {
    const full = joinPath(this.root, path);
    if (relativePath(this.root, full).startsWith('..')) throw new Error(`${path} lies outside of the folder`);
    this.kept.add(path);
    return full;
  }

  async writeText(path: string, text: string): Promise<void> {
    const full = this.keep(path);
    const old = this.former.sources.get(path) ?? (await this.fs.readFile(full, 'utf8').catch(() => null));
    if (old !== text) await this.write(full, text);
  }

  /** `key` names the content: another file has another key. */
  async writeMedia(path: string, key: string, read: () => Promise<Uint8Array>): Promise<void> {
    const full = this.keep(path);
    const mark = await this.markOf(full);
    const before = known.get(full);
    if (mark !== null && before?.key === key && before.mark === mark) return;
    const data = await read();
    const old = await this.fs.readFile(full).catch(() => null);
    if (!old || !isEqualBytes(old, data)) await this.write(full, data);
    const after = await this.markOf(full);
    if (after === null) known.delete(full);
    else known.set(full, {key, mark: after});
  }

  private async write(path: string, data: string | Uint8Array): Promise<void> {
    const folder = dirnamePath(path);
    if (!this.folders.has(folder)) await this.fs.mkdirp(folder);
    this.folders.add(folder);
    await this.fs.replaceFile(path, data);
  }

  /** Null where the file system does not tell when a file was changed. */
  private async markOf(path: string): Promise<string | null> {
    const status = await this.fs.stat(path).catch(() => null);
    return status?.mtimeMs === undefined ? null : [status.ino, status.size, status.mtimeMs].join(' ');
  }

  /** Deletes what belonged to the former project alone. */
  async removeOthers(): Promise<void> {
    const gone = [...this.former.files].filter(path => !this.kept.has(path));
    for (const path of gone) await this.fs.unlink(joinPath(this.root, path)).catch(() => {});
    const emptied = new Set(gone.flatMap(path => foldersAbove(path)));
    for (const folder of [...emptied].sort().reverse()) {
      const full = joinPath(this.root, folder);
      const names = await this.fs.readdir(full).catch(() => null);
      if (names?.length === 0) await this.fs.rmdir(full).catch(() => {});
    }
  }
}

function isEqualBytes(a: Uint8Array, b: Uint8Array): boolean {
  if (a === b) return true;
  if (a.length !== b.length) return false;
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i]) return false;
  return true;
}

function foldersAbove(path: string): string[] {
  const folder = dirnamePath(path);
  return folder === '.' ? [] : [folder, ...foldersAbove(folder)];
}
