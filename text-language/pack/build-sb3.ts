/*
 * Builds the project from a source tree in three layers, each resting on the next: zipped bytes,
 * loose files by name, and the project object with its assets. The innermost one packs the tree,
 * reports problems, and then joins the files of the assets folder with the records and media that
 * packing returned. Writing the JSON and hashing files pause in between, so that long work does
 * not block the page.
 */
import {joinText} from '../../common/long-text';
import type {ProjectEntry} from '../../serialization/sb3/format';
import {writeZip, type Bytes, type FileToZip} from '../../storage/zip-archive';
import {createFsAdapter, type FileSystem, type FsAdapter} from '../file-system';
import {endingOf, joinPath} from '../paths';
import {progressText, type OnTreeProgress} from '../progress';
import {ASSETS_FOLDER} from '../source-tree';
import {takeTurns, type TakeTurns} from '../../common/turns';
import {contentId} from './content-id';
import {inOrderOf} from './apply-rest';
import type {ProjectFiles} from '../write/write-tree';
import {packPlinkenTree} from './packer';
import type {PackProblem} from './problems';

export interface BuildOptions {
  fs: FileSystem;
  /** The root of the tree. */
  dir: string;
  onProgress?: OnTreeProgress;
  /** Hears what of the tree is not in the project. Whoever applies edited text may refuse it then. */
  onProblems?: (problems: PackProblem[]) => void;
}

/** The project that a source tree describes, as the bytes of a project file. */
export async function buildSb3FromPlinkenTree(options: BuildOptions): Promise<Bytes> {
  const files = await buildProjectFiles(options);
  options.onProgress?.({phase: 'pack', message: progressText('compressing'), completed: 1, total: 1});
  return writeZip(Object.entries(files).map(([name, data]): FileToZip => ({name, data, compression: 'STORE'})));
}

/** The same as loose files by their names. */
export async function buildProjectFiles(options: BuildOptions): Promise<ProjectFiles> {
  const {project, assets} = await buildProject(options);
  return Object.fromEntries([
    ['project.json', new TextEncoder().encode(await writeJson(project, takeTurns()))],
    ...assets.map(({fileName, fileContent}) => [fileName, fileContent])
  ]);
}

export interface BuiltProject {
  /** Belongs to whoever gets it. */
  project: ProjectEntry;
  assets: Array<{fileName: string; fileContent: Uint8Array}>;
}

/** The same for loading it at once. */
export async function buildProject({fs, dir, onProgress, onProblems}: BuildOptions): Promise<BuiltProject> {
  if (!fs || !dir) throw new Error('Invalid filesystem or directory');
  onProgress?.({phase: 'pack', message: progressText('rebuildingPlinken'), completed: 0, total: 1});
  const {manifest, assets, assetOrder, problems} = await packPlinkenTree({buildDir: dir, fs});
  // Called before the assets folder is read, and not at all if there is nothing to report. An
  // exception thrown by the callback ends the build.
  if (problems.length) onProblems?.(problems);
  const pause = takeTurns();
  const custom = await readCustomAssets(createFsAdapter(fs), joinPath(dir, ASSETS_FOLDER), pause);
  const missing = (manifest.customAssets ?? []) as Array<{name: string; md5ext: string}>;
  delete manifest.customAssets;
  // Where both lists have a name, the record from the manifest wins, as it comes later. The names
  // are sorted before the wanted order is applied, so the order in which the folder is listed has
  // no influence.
  const records = new Map([...custom, ...missing].map(({name, md5ext}) => [name, {name, md5ext}]));
  const names = inOrderOf(assetOrder, [...records.keys()].sort());
  if (names.length) manifest.customAssets = names.map(name => records.get(name)!);
  const files = new Map<string, Uint8Array>();
  // Names are made from the content, so files with the same bytes and ending fall together into
  // one entry.
  for (const {md5ext, data} of custom) files.set(md5ext, data);
  for (const [md5ext, {data}] of assets) files.set(md5ext, data);
  return {project: manifest, assets: Array.from(files, ([fileName, fileContent]) => ({fileName, fileContent}))};
}

/** Target by target: a whole project would keep the page busy for too long. */
async function writeJson({targets, ...rest}: ProjectEntry, pause: TakeTurns): Promise<string> {
  const pieces: string[] = [];
  for (const target of targets) {
    await pause();
    // The first target brings the opening of the object with it, so the project must have at least
    // one.
    pieces.push((pieces.length ? ',' : '{"targets":[') + JSON.stringify(target));
  }
  // Cutting off the first brace lets the other fields go on in the same object: `{"monitors":[]}`
  // becomes `],"monitors":[]}`. This needs at least one field besides the targets, or a comma
  // would stand before the closing brace.
  return joinText([...pieces, `],${JSON.stringify(rest).slice(1)}`]);
}

interface CustomAssetFile {
  name: string;
  md5ext: string;
  data: Uint8Array;
}

async function readCustomAssets(fs: FsAdapter, folder: string, pause: TakeTurns): Promise<CustomAssetFile[]> {
  const files: CustomAssetFile[] = [];
  for (const name of await fs.listFiles(folder)) {
    const data = await fs.readFile(joinPath(folder, name));
    // The ending is part of the stored name; a file without one gets `bin`.
    files.push({name, md5ext: `${await contentId(data, pause)}.${endingOf(name) ?? 'bin'}`, data});
  }
  return files;
}
