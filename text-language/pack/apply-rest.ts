import {isRecord, ownValue} from '../../common/empty-record';
import type {BlockEntry, FrameEntry, TargetEntry} from '../../serialization/sb3/format';
import {joinPath, relativePath} from '../paths';
import {REST_FILE, renewRest, spriteKeys, type ProjectRest, type RestFrame, type TargetRest} from '../project-rest';
import type {SourceFile} from '../source-files';
import {MAIN_FILE, spriteNameIn, STAGE_FOLDER} from '../source-tree';
import {contentId} from './content-id';
import type {ProjectBuild, TargetBuild} from './project-build';

/** What is read of the file, and how it calls the sprite of each folder. */
export interface ReadRest extends Partial<ProjectRest> {
  keys: ReadonlyMap<string, string>;
}

/** What the text has no words for. A damaged file is a problem of the build, which then goes on without it. */
export async function readRest(build: ProjectBuild, files: readonly SourceFile[]): Promise<ReadRest> {
  const names = new Map(files.map(({targetDir}) => [targetDir, targetDir]));
  for (const {targetDir, sourceRel, text} of files) {
    if (sourceRel === MAIN_FILE) names.set(targetDir, spriteNameIn(text) ?? targetDir);
  }
  names.delete(STAGE_FOLDER);
  const found = await readFile(build);
  // Earlier versions called sprites by their folders.
  const keys = found.order
    ? spriteKeys(names, found.order)
    : new Map(Array.from(names.keys(), folder => [folder, folder]));
  return {...renewRest(found), keys};
}

async function readFile({fs, root, problems}: ProjectBuild): Promise<Partial<ProjectRest>> {
  const text = await fs.readFile(joinPath(root, REST_FILE), 'utf8').catch(() => null);
  if (text === null) return {};
  try {
    const members = Object.entries(Object(JSON.parse(text)));
    const damaged = members.filter(([name, value]) => !isUsable(name, value)).map(([name]) => name);
    if (damaged.length) problems.add(REST_FILE, `not what it should be: ${damaged.join(', ')}`);
    return Object.fromEntries(members.filter(([name]) => !damaged.includes(name)));
  } catch (error) {
    problems.add(REST_FILE, (error as Error).message);
    return {};
  }
}

const LISTS = ['order', 'sprites', 'messages', 'monitors', 'fonts', 'customAssets', 'assetOrder'];

function isUsable(name: string, value: unknown): boolean {
  return LISTS.includes(name) ? Array.isArray(value) && value.every(item => item !== null) : isRecord(value);
}

/** Completes a project whose scripts are there already. */
export async function applyRest(build: ProjectBuild, rest: ReadRest): Promise<void> {
  const {project, stage} = build;
  // Scripts may write such a name in other letters.
  for (const name of rest.messages ?? []) {
    if (stage) stage.target.broadcasts[stage.broadcasts.findInAnyCase(name, () => name)] = name;
  }
  if (rest.meta) project.meta = {...rest.meta, ...project.meta};
  if (rest.monitors) project.monitors = [...project.monitors, ...rest.monitors];
  if (rest.extensionStorage) project.extensionStorage = rest.extensionStorage;
  delete project.customAssets;
  if (rest.customAssets) {
    project.customAssets = await Promise.all(rest.customAssets.map(asset => takeFile(build, asset)));
  }
  if (rest.fonts) project.customFonts = await Promise.all(rest.fonts.map(font => takeFile(build, font)));
  for (const target of build.targets) {
    const key = rest.keys.get(target.folder);
    const ofTarget = target.target.isStage ? rest.stage : key && ownValue(rest.ofSprites ?? {}, key);
    if (!ofTarget) continue;
    try {
      applyTargetRest(target, ofTarget);
    } catch (error) {
      if (!(error instanceof TypeError)) throw error;
      build.problems.add(REST_FILE, `not what it should be: ${target.folder}`);
    }
  }
}

/** Takes the file of a font or of one of the project's own assets into the project, under its name there. */
async function takeFile<T extends {md5ext?: string; file?: string}>(
  {fs, root, assets, pause}: ProjectBuild,
  {file, ...record}: T
): Promise<Omit<T, 'file'>> {
  // The text may be a stranger's, and Git's own folder has the user's logins.
  const isOfProject = file && !/^(\.\.|\.git(\/|$))/i.test(relativePath(root, joinPath(root, file)));
  const data = isOfProject ? await fs.readFile(joinPath(root, file)).catch(() => null) : null;
  if (!data) return record;
  const md5ext = `${await contentId(data, pause)}.${file!.slice(file!.lastIndexOf('.') + 1)}`;
  assets.set(md5ext, {path: file!, data});
  return {...record, md5ext};
}

function applyTargetRest(build: TargetBuild, rest: TargetRest): void {
  const {target} = build;
  if (rest.extensionStorage) target.extensionStorage = rest.extensionStorage;
  if ((rest.costumes || rest.sounds) && !build.hasDeclaredMedia) {
    target.costumes = [];
    target.sounds = [];
  }
  for (const [place, costume] of Object.entries(rest.costumes ?? {})) target.costumes.splice(Number(place), 0, costume);
  if (rest.currentCostume !== undefined) target.currentCostume = rest.currentCostume;
  for (const [place, sound] of Object.entries(rest.sounds ?? {})) target.sounds.splice(Number(place), 0, sound);
  for (const [id, value] of Object.entries(rest.values ?? {})) {
    if (Object.hasOwn(target.variables, id)) target.variables[id] = target.variables[id].with(1, value) as never;
  }
  if (rest.frames) {
    target.frames = Object.fromEntries(rest.frames.map((frame, i) => [`~f${i + 1}`, toFrame(frame, target)]));
  }
  if (!rest.procedures) return;
  for (const block of Object.values(target.blocks) as BlockEntry[]) {
    const more = block.opcode === 'procedures_prototype' && ownValue(rest.procedures, block.mutation!.proccode);
    if (more) Object.assign(block.mutation!, more);
  }
}

/** A folded frame holds the scripts that stand at these places. */
function toFrame({scripts, ...frame}: RestFrame, {blocks}: TargetEntry): FrameEntry {
  const places = new Set(scripts?.map(place => place.join()));
  const held = Object.entries(blocks).filter(([, block]) => {
    const {topLevel, x, y} = block as BlockEntry;
    return topLevel && places.has([x, y].join());
  });
  return {...frame, ...(scripts && {blocks: held.map(([id]) => id)})};
}

/** Those that `order` does not name come last. `keys` tells what it calls them. */
export function inOrderOf(
  order: readonly string[] | undefined,
  names: readonly string[],
  keys?: ReadonlyMap<string, string>
): string[] {
  const places = new Map(order?.map((name, i) => [name, i]));
  const placeOf = (name: string): number => places.get(keys?.get(name) ?? name) ?? Infinity;
  return names.toSorted((a, b) => placeOf(a) - placeOf(b) || 0);
}
