import type {ProjectEntry} from '../../serialization/sb3/format';
import {ZipArchive} from '../../storage/zip-archive';
import {createFsAdapter, type FileSystem} from '../file-system';
import {packLog as log} from '../pack/problems';
import {progressText, type OnTreeProgress} from '../progress';
import {PROJECT_FOLDER, REST_FILE, type ProjectRest} from '../project-rest';
import {ASSETS_FOLDER, IMPORT_LIST, plainName} from '../source-tree';
import {takeTurns} from '../../common/turns';
import {projectToText} from './project-text';
import {findRenamed} from './renamed-sprites';
import {TreeUpdate} from './tree-update';

/** The files of a project by their names, project.json among them. */
export type ProjectFiles = Record<string, Uint8Array>;

/** As the virtual machine keeps the project of a moment. */
export interface CapturedProject {
  json: string;
  assets: ReadonlyArray<{fileName: string; fileContent: Uint8Array}>;
}

export interface WriteOptions {
  fs: FileSystem;
  /** The root of the tree. */
  dir: string;
  /** The open project, unless one of the next three is given. */
  vm?: {
    captureProject?(): CapturedProject;
    saveProjectSb3DontZip?(): ProjectFiles;
    saveProjectSb3?(type: 'arraybuffer'): Promise<ArrayBuffer>;
  };
  /** The open project as it was at a moment. */
  captured?: CapturedProject;
  /** A project that is not in an archive: as fast as can be. */
  files?: ProjectFiles;
  sb3ArrayBuffer?: ArrayBuffer | Uint8Array;
  onProgress?: OnTreeProgress;
  /** Whether files of the former project go. */
  clear?: boolean;
  /** By their names, folders of sprites that the tree has no more, though versions do that it is compared with. */
  deleted?: ReadonlyMap<string, string>;
}

/**
 * Writes a project as a source tree. Only what differs is written, and what the former project had goes last, so that an
 * interrupted write leaves a tree that still can be built.
 */
export async function writeProjectToPlinkenTree(options: WriteOptions): Promise<void> {
  const {fs, dir, onProgress, clear = true, deleted} = options;
  if (!fs || !dir) throw new Error('Invalid filesystem or directory');
  const report = (message: string, completed = 0, total = 1): void =>
    onProgress?.({phase: 'write', message, completed, total});
  report(progressText('readingProject'));
  const pause = takeTurns();
  const source = await openSource(options, pause);
  const {project} = source;
  // A stranger's project may name any place on the disk.
  const has = (key: string): boolean => isFileName(key) && source.has(key);
  report(progressText('writingPlinken'));
  await pause();

  const tree = await TreeUpdate.start(createFsAdapter(fs), dir);
  const write = (path: string, key: string): Promise<void> => tree.writeMedia(path, key, () => source.read(key));
  const renamed = await findRenamed(project.targets, tree, has);
  const {rest, extensions, targets} = projectToText(project, has, tree, {renamed, deleted});
  await pause();
  await writeFonts(project, rest, has, write);
  await writeCustomAssets(project, rest, has, write);
  for (const [path, text] of extensions) await tree.writeText(path, text);
  let done = 0;
  for (const {target, folder, sources, media} of targets) {
    await pause();
    for (const [key, path] of media) await write(`${folder}/${path}`, key);
    // A source names its media, which must be there before it.
    for (const [path, text] of sources) await tree.writeText(`${folder}/${path}`, text);
    report(progressText('writingAssets', {spriteName: target.name}), ++done, Math.max(1, project.targets.length));
  }
  await tree.writeText(REST_FILE, `${JSON.stringify(rest, null, 2)}\n`);
  // Sources that the former project left out would join this one.
  if (tree.hasUnreadSources) {
    await tree.writeText(IMPORT_LIST, tree.sources.map(path => `import ${JSON.stringify(path)};\n`).join(''));
  }
  if (clear) await tree.removeOthers();
}

interface Source {
  project: ProjectEntry;
  has(key: string): boolean;
  read(key: string): Promise<Uint8Array>;
}

async function openSource(
  {vm, captured, files, sb3ArrayBuffer}: WriteOptions,
  pause: () => Promise<void>
): Promise<Source> {
  const parse = async (bytes: Uint8Array): Promise<ProjectEntry> => {
    const text = new TextDecoder().decode(bytes);
    await pause();
    return JSON.parse(text);
  };
  captured ??= files || sb3ArrayBuffer ? undefined : vm?.captureProject?.();
  if (captured) {
    const assets = new Map(captured.assets.map(({fileName, fileContent}) => [fileName, fileContent]));
    await pause();
    return {project: JSON.parse(captured.json), has: key => assets.has(key), read: async key => assets.get(key)!};
  }
  const loose = files ?? (sb3ArrayBuffer ? undefined : vm?.saveProjectSb3DontZip?.());
  if (loose) {
    const has = (key: string): boolean => Object.hasOwn(loose, key);
    if (!has('project.json')) throw new Error('Failed to obtain project data');
    return {project: await parse(loose['project.json']), has, read: async key => loose[key]};
  }
  if (!sb3ArrayBuffer && !vm?.saveProjectSb3) throw new Error('VM does not support saveProjectSb3');
  const bytes = sb3ArrayBuffer ?? (await vm!.saveProjectSb3!('arraybuffer'));
  if (!bytes?.byteLength) throw new Error('Failed to obtain project data');
  const archive = await ZipArchive.open(bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes));
  const json = archive.find('project.json');
  if (!json) throw new Error('Invalid sb3: no project.json');
  return {
    project: await parse(await json.read()),
    has: key => archive.findAsset(key) !== undefined,
    read: key => archive.findAsset(key)!.read()
  };
}

type Write = (path: string, key: string) => Promise<void>;

const FONTS = `${PROJECT_FOLDER}/fonts`;

async function writeFonts(
  {customFonts}: ProjectEntry,
  rest: ProjectRest,
  has: Source['has'],
  write: Write
): Promise<void> {
  if (!customFonts?.length) return;
  rest.fonts = [];
  for (const font of customFonts as NonNullable<ProjectRest['fonts']>) {
    const {md5ext} = font;
    if (!md5ext || !has(md5ext)) {
      rest.fonts.push(font);
      continue;
    }
    // Two families may have one plain name, but not one file.
    const file = `${FONTS}/${plainName(font.family, 'font')}-${md5ext.slice(0, 8)}${md5ext.slice(md5ext.indexOf('.'))}`;
    await write(file, md5ext);
    const {system, family, fallback} = font;
    rest.fonts.push({system, family, fallback, file});
  }
}

async function writeCustomAssets(
  {customAssets}: ProjectEntry,
  rest: ProjectRest,
  has: Source['has'],
  write: Write
): Promise<void> {
  const assets = (customAssets ?? []) as Array<{name: string; md5ext: string}>;
  const folders = new Set(assets.flatMap(({name}) => foldersOf(name)));
  const others: NonNullable<ProjectRest['customAssets']> = [];
  for (const {name, md5ext} of assets) {
    if (!has(md5ext)) {
      log.warn('[plinken-tree] missing custom asset in sb3:', md5ext);
      others.push({name, md5ext});
    } else if (isPath(name) && !folders.has(name)) {
      await write(`${ASSETS_FOLDER}/${name}`, md5ext);
    } else {
      const file = `${PROJECT_FOLDER}/${ASSETS_FOLDER}/${md5ext}`;
      await write(file, md5ext);
      others.push({name, file});
    }
  }
  if (others.length) rest.customAssets = others;
  const names = assets.map(({name}) => name);
  if (names.some((name, i) => i > 0 && name < names[i - 1])) rest.assetOrder = names;
}

const isFileName = (name: unknown): boolean => typeof name === 'string' && !name.includes('/') && isPath(name);

/**
 * Whether a file may lie under this name: nothing may land outside of the folder, or under another name. Nor may a folder
 * be a repository, ".git" (which Windows has under further names) or one with a file "HEAD": Git runs the programs that
 * its settings name.
 */
const isPath = (name: string): boolean =>
  name.split('/').every(part => !/^(\.{0,2}|(\.git|git~1)[. ]*|head)$/i.test(part)) && !/[\\\0]/.test(name);

const foldersOf = (name: string): string[] =>
  name
    .split('/')
    .slice(0, -1)
    .map((_, i, parts) => parts.slice(0, i + 1).join('/'));
