import type {FsAdapter} from '../file-system';
import {joinPath} from '../paths';
import {PROJECT_FOLDER} from '../project-rest';
import {collectSourceFiles, listSources} from '../source-files';
import {ASSETS_FOLDER, EXTENSIONS_FOLDER, MANIFEST} from '../source-tree';

/** The project that a tree held before. */
export interface FormerTree {
  /** The text of each of its sources, by its path within the tree. */
  sources: ReadonlyMap<string, string>;
  /** All files that belong to it. */
  files: ReadonlySet<string>;
  /** Sources that it did not read, although nothing but an import list or the manifest says so. */
  hasUnreadSources: boolean;
}

export async function readFormerTree(fs: FsAdapter, root: string): Promise<FormerTree> {
  const manifest = await fs
    .readFile(joinPath(root, MANIFEST), 'utf8')
    .then(text => JSON.parse(text))
    .catch(() => null);
  const {files: read, lists} = await collectSourceFiles(fs, root, manifest);
  const sources = new Map(read.map(({targetDir, sourceRel, text}) => [`${targetDir}/${sourceRel}`, text]));
  const files = new Set([...sources.keys(), ...lists]);
  if (manifest) files.add(MANIFEST);
  for (const folder of [ASSETS_FOLDER, PROJECT_FOLDER])
    for (const path of await fs.listFiles(joinPath(root, folder))) files.add(`${folder}/${path}`);
  for (const [path, text] of sources) {
    const [folder] = path.split('/', 1);
    for (const file of namedFiles(text, 'file')) files.add(joinPath(folder, file));
    for (const file of namedFiles(text, 'from')) if (file.startsWith(`${EXTENSIONS_FOLDER}/`)) files.add(file);
  }
  const all = manifest || lists.length ? await listSources(fs, root) : [];
  return {sources, files, hasUnreadSources: all.some(path => !sources.has(path))};
}

/** Paths behind a word, as in `costume "cat" file "assets/cat.svg"`. */
function namedFiles(text: string, word: string): string[] {
  return Array.from(text.matchAll(new RegExp(`\\b${word}\\s+"([^"\\\\\\n]+)"`, 'g')), ([, path]) => path).filter(
    path => !path.split('/').includes('..')
  );
}
