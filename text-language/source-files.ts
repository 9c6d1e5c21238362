import type {ProjectEntry} from '../serialization/sb3/format';
import type {FsAdapter} from './file-system';
import {
  basenamePath,
  dirnamePath,
  isAbsolutePath,
  joinPath,
  normalizeTreePath,
  relativePath,
  resolvePath
} from './paths';
import {findTargetOfFolder, IMPORT_LIST, mayBeTargetFolder, SOURCE_ENDING} from './source-tree';

type Files = Pick<FsAdapter, 'readFile' | 'readdir' | 'exists' | 'isDirectory'>;

export interface SourceFile extends SourcePath {
  text: string;
}
interface SourcePath {
  fPath: string;
  /** The folder of its target. */
  targetDir: string;
  /** The folder inside it, which names the hat of a script without one. */
  hatDir: string | null;
  /** The path within the folder of its target. */
  sourceRel: string;
}

/**
 * The sources of a tree in the order in which they are built, and whether import lists chose them. `lists` are the paths
 * of these lists within the tree.
 */
export async function collectSourceFiles(
  fs: Files,
  root: string,
  manifest: ProjectEntry | null,
  log?: (message: string) => void
): Promise<{files: SourceFile[]; fromIndex: boolean; lists: string[]}> {
  const folders = await targetFolders(fs, root);
  const lists = new Set<string>();
  const files = await readImportList(fs, joinPath(root, IMPORT_LIST), root, lists);
  if (!files.length) {
    for (const folder of folders) {
      files.push(...(await readImportList(fs, joinPath(root, folder, IMPORT_LIST), root, lists)));
    }
  }
  const fromIndex = files.length > 0;
  if (!fromIndex) {
    for (const folder of folders) {
      if (manifest && !findTargetOfFolder(manifest.targets, folder)) continue;
      files.push(...(await scan(fs, joinPath(root, folder), root)));
    }
  }
  const unique = new Map(files.map(file => [normalizeTreePath(file.fPath), file]));
  const read = await Promise.all(
    Array.from(unique.values(), async file => ({...file, text: await readSource(fs, file.fPath)}))
  );
  const isWanted = (file: SourceFile): boolean => {
    const isOut = isIgnored(file);
    if (isOut) log?.(`[pack] Ignoring ${relativePath(root, file.fPath)}`);
    return !isOut;
  };
  return {files: read.filter(isWanted), fromIndex, lists: Array.from(lists, path => relativePath(root, path))};
}

/** Whatever ends the lines on this system, texts in the project keep theirs. */
const readSource = async (fs: Files, path: string): Promise<string> =>
  (await fs.readFile(path, 'utf8')).replaceAll('\r\n', '\n');

async function targetFolders(fs: Files, root: string): Promise<string[]> {
  const folders: string[] = [];
  for (const name of await list(fs, root)) {
    if (mayBeTargetFolder(name) && (await fs.isDirectory(joinPath(root, name)))) folders.push(name);
  }
  return folders;
}

/** Every file that would be a source if no import list and no manifest said otherwise. */
export async function listSources(fs: Files, root: string): Promise<string[]> {
  const found: string[] = [];
  for (const folder of await targetFolders(fs, root)) {
    for (const file of await scan(fs, joinPath(root, folder), root)) {
      if (!isIgnored({...file, text: await fs.readFile(file.fPath, 'utf8')}))
        found.push(relativePath(root, file.fPath));
    }
  }
  return found;
}

/** In an order of its own, since disks differ: the order of scripts decides which of them runs first. */
const list = async (fs: Files, folder: string): Promise<string[]> => (await fs.readdir(folder).catch(() => [])).sort();

async function scan(fs: Files, folder: string, root: string): Promise<SourcePath[]> {
  const files: SourcePath[] = [];
  for (const name of await list(fs, folder)) {
    if (name.startsWith('.') || name === IMPORT_LIST) continue;
    const path = joinPath(folder, name);
    if (name.endsWith(SOURCE_ENDING)) files.push(sourceFile(path, root)!);
    else if (await fs.isDirectory(path)) files.push(...(await scan(fs, path, root)));
  }
  return files;
}

/** Null for a path that cannot be a source. */
function sourceFile(fPath: string, root: string): SourcePath | null {
  const path = relativePath(root, fPath);
  const parts = path.split('/');
  if (parts.length < 2 || parts[0] === '..' || isAbsolutePath(path) || !mayBeTargetFolder(parts[0])) return null;
  return {
    fPath,
    targetDir: parts[0],
    hatDir: parts.length > 2 ? parts[1] : null,
    sourceRel: parts.slice(1).join('/')
  };
}

async function readImportList(fs: Files, path: string, root: string, read: Set<string>): Promise<SourcePath[]> {
  if (read.has(path) || !(await fs.exists(path))) return [];
  read.add(path);
  const files: SourcePath[] = [];
  for (const line of (await fs.readFile(path, 'utf8')).split('\n')) {
    const [, , name] = /^\s*import\s+(["'])(.*?)\1/.exec(line) ?? [];
    if (!name) continue;
    const imported = resolvePath(dirnamePath(path), name);
    const isInside = !relativePath(root, imported).startsWith('..');
    if (!isInside || !imported.endsWith(SOURCE_ENDING) || !(await fs.exists(imported))) continue;
    if (basenamePath(imported) === IMPORT_LIST) files.push(...(await readImportList(fs, imported, root, read)));
    else files.push(...[sourceFile(imported, root)].filter(file => file !== null));
  }
  return files;
}

const IGNORED_ENDING = `.ignore${SOURCE_ENDING}`;

function isIgnored({sourceRel, text}: SourceFile): boolean {
  const isHidden = sourceRel.endsWith(IGNORED_ENDING) || /(^|\/)\./.test(sourceRel);
  return isHidden || /(?<!\w)plinken:ignore(?!\w)/.test(text.slice(0, 512));
}

export interface SourceHeader {
  hatOpcode?: string;
  topBlockId?: string;
  x: number | null;
  y: number | null;
}

/** What the comment at the very start of a file says about its first script; null if there is none. */
export function readFileHeader(text: string): SourceHeader | null {
  if (!text.startsWith('/**')) return null;
  const end = text.indexOf('*/');
  const values = new Map<string, string>();
  for (const line of text.slice(0, end < 0 ? undefined : end).split('\n')) {
    const [, key, value] = /\*\s*([^\s:*][^:]*?)\s*:\s*(.*?)\s*$/.exec(line) ?? [];
    if (value) values.set(key, value);
  }
  const [, x, y] = /^(-?\d+),(-?\d+)$/.exec(values.get('pos') ?? '') ?? [];
  return {
    hatOpcode: values.get('hatOpcode'),
    topBlockId: values.get('topBlockId'),
    x: x === undefined ? null : Number(x),
    y: y === undefined ? null : Number(y)
  };
}
