import {joinPath, toForwardSlashes} from './paths';

/** What we need of a file system with promises, be it the disk or one that lives in a page. */
export interface PromiseFileSystem {
  readFile(path: string, encoding?: any): Promise<any>;
  writeFile(path: string, data: any): Promise<unknown>;
  readdir(path: string): Promise<string[]>;
  stat(path: string): Promise<FileStatus>;
  mkdir(path: string): Promise<unknown>;
  unlink(path: string): Promise<unknown>;
  rmdir(path: string): Promise<unknown>;
  rename?(from: string, to: string): Promise<unknown>;
}
interface FileStatus {
  isDirectory?: () => boolean;
  type?: string;
  size?: number;
  mtimeMs?: number;
  ino?: number;
}
export type FileSystem = PromiseFileSystem | {promises: PromiseFileSystem};

export type FsAdapter = ReturnType<typeof createFsAdapter>;

/** Everything that reads or writes a source tree goes through here. */
export function createFsAdapter(fs: FileSystem) {
  if (!fs) throw new Error('A file-system implementation is required');
  const disk = 'promises' in fs && fs.promises ? fs.promises : (fs as PromiseFileSystem);
  if (typeof disk.readFile !== 'function') throw new Error('The file-system implementation must provide readFile');

  function readFile(path: string): Promise<Uint8Array<ArrayBuffer>>;
  function readFile(path: string, encoding: 'utf8'): Promise<string>;
  async function readFile(path: string, encoding?: 'utf8'): Promise<any> {
    if (!encoding) return disk.readFile(path);
    // Some editors put a mark in front of the text.
    return (await disk.readFile(path, encoding)).replace(/^\uFEFF/, '');
  }

  const exists = (path: string): Promise<boolean> =>
    disk.stat(path).then(
      () => true,
      () => false
    );

  const isDirectory = async (path: string): Promise<boolean> => {
    const status = await disk.stat(path).catch(() => null);
    return status?.isDirectory ? status.isDirectory() : status?.type === 'dir';
  };

  /** Every file below a folder, at any depth, by its path within it. None if there is no such folder. */
  async function listFiles(folder: string): Promise<string[]> {
    const paths: string[] = [];
    for (const name of await disk.readdir(folder).catch(() => [])) {
      const path = joinPath(folder, name);
      if (await isDirectory(path)) paths.push(...(await listFiles(path)).map(inner => `${name}/${inner}`));
      else paths.push(name);
    }
    return paths;
  }

  return {
    readFile,
    writeFile: (path: string, data: string | Uint8Array) => disk.writeFile(path, data),
    readdir: (path: string) => disk.readdir(path),
    stat: (path: string) => disk.stat(path),
    unlink: (path: string) => disk.unlink(path),
    rmdir: (path: string) => disk.rmdir(path),
    exists,
    isDirectory,
    listFiles,

    /**
     * Writes a file whole or not at all. On a disk, a write can be interrupted in its middle, and the new file takes the
     * old one's place when it is complete. What lives in a page's database needs no such care.
     */
    async replaceFile(path: string, data: string | Uint8Array): Promise<void> {
      if (!('open' in disk) || !disk.rename) {
        await disk.writeFile(path, data);
        return;
      }
      await disk.writeFile(`${path}~`, data);
      await disk.rename(`${path}~`, path);
    },

    /** Creates a folder with all that it stands in. */
    async mkdirp(path: string): Promise<void> {
      const text = toForwardSlashes(path);
      let folder = text.startsWith('/') ? '/' : '';
      for (const part of text.split('/').filter(Boolean)) {
        folder += (folder && !folder.endsWith('/') ? '/' : '') + part;
        // Most of them are there already.
        await disk.mkdir(folder).catch(() => {});
      }
      if (!(await exists(path))) throw new Error(`mkdir failed: ${path}`);
    }
  };
}
