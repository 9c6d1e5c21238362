import type {ProjectEntry} from '../../serialization/sb3/format';
import {blankCostume} from '../../serialization/sb3/target-records';
import {createFsAdapter, type FileSystem} from '../file-system';
import {joinPath} from '../paths';
import {REST_FILE} from '../project-rest';
import {collectSourceFiles, type SourceFile} from '../source-files';
import {findTargetOfFolder, firstFree, folderNames, MANIFEST, STAGE_FOLDER} from '../source-tree';
import {applyRest, inOrderOf, readRest, type ReadRest} from './apply-rest';
import {applySource} from './apply-source';
import {compileScripts} from './compile-scripts';
import {addWatchMonitors} from './monitors';
import {placeComments} from './place-comments';
import {packLog as log, type PackProblem} from './problems';
import {newProject, newTarget, ProjectBuild, type AssetFile, type TargetBuild} from './project-build';
import {pruneUnusedMedia} from './prune-media';

export interface PackOptions {
  /** The root of the tree. */
  buildDir: string;
  fs: FileSystem;
  /** Also logs what is passed over. */
  verbose?: boolean;
  /** Leaves out costumes and sounds that no block uses. */
  prune?: boolean;
}

export interface PackResult {
  /** The finished project. */
  manifest: ProjectEntry;
  hasManifest: boolean;
  totalScripts: number;
  /** Of the source files, those that were read. */
  parsedScripts: number;
  /** The project's names of costumes and sounds → their files within the tree. */
  assetFiles: Record<string, string>;
  /** The same files with their content. */
  assets: ReadonlyMap<string, AssetFile>;
  /** Names of the project's own files, in their order if it is a special one. */
  assetOrder?: readonly string[];
  /** What was left out. */
  problems: PackProblem[];
}

/** Builds the project that a source tree describes. Nothing is written. */
export async function packPlinkenTree({
  buildDir,
  fs,
  verbose = false,
  prune = false
}: PackOptions): Promise<PackResult> {
  const adapter = createFsAdapter(fs);
  const manifestPath = joinPath(buildDir, MANIFEST);
  const hasManifest = await adapter.exists(manifestPath);
  const manifest: ProjectEntry | null = hasManifest ? JSON.parse(await adapter.readFile(manifestPath, 'utf8')) : null;
  const build = new ProjectBuild(adapter, buildDir, {...newProject(), ...manifest}, hasManifest);
  const {files, fromIndex} = await collectSourceFiles(
    adapter,
    buildDir,
    manifest,
    verbose ? message => log.info(message) : undefined
  );
  if (!files.length && !hasManifest && !(await adapter.exists(joinPath(buildDir, REST_FILE)))) {
    // An empty project would take the place of somebody's work.
    throw new Error('There is no project in this folder');
  }
  const rest = await readRest(build, files);
  const targets = makeTargets(build, manifest, files, rest, fromIndex);

  let parsedScripts = 0;
  for (const file of files) {
    await build.pause();
    const target = targets.get(file.targetDir);
    if (target && (await applySource(build, target, file, verbose))) parsedScripts++;
  }
  await compileScripts(build, rest.boxes);
  build.targets.forEach(placeComments);
  const names = finalNames(build);
  addWatchMonitors(build, names);
  for (const [{target}, name] of names) target.name = name;
  await applyRest(build, rest);
  const {project} = build;
  if (prune) pruneUnusedMedia(project, verbose);
  for (const target of project.targets) {
    await build.pause();
    if (!target.costumes?.length) {
      target.costumes = [blankCostume(target.isStage)];
      target.currentCostume = 0;
    }
    // Deleting the member would make each record slow for whoever reads it next.
    for (const block of Object.values(target.blocks)) if ('id' in block) block.id = undefined;
  }
  return {
    manifest: project,
    hasManifest,
    totalScripts: files.length,
    parsedScripts,
    assetFiles: Object.fromEntries(Array.from(build.assets, ([md5ext, {path}]) => [md5ext, path])),
    assets: build.assets,
    assetOrder: rest.assetOrder,
    problems: build.problems.all
  };
}

/** The targets by their folders: those of the manifest, then one for every further folder. */
function makeTargets(
  build: ProjectBuild,
  manifest: ProjectEntry | null,
  files: readonly SourceFile[],
  {order, keys}: ReadRest,
  fromIndex: boolean
): ReadonlyMap<string, TargetBuild> {
  const {project} = build;
  const used = [...new Set(files.map(({targetDir}) => targetDir))];
  const inFolders = folderNames(project.targets);
  const known = project.targets.map((target, i) => build.addTarget(target, inFolders[i]));
  const byFolder = new Map<string, TargetBuild>();
  const unknown: string[] = [];
  for (const folder of used) {
    const target = manifest && findTargetOfFolder(manifest.targets, folder);
    const found = target && known.find(candidate => candidate.target === target);
    if (found) byFolder.set(folder, found);
    else unknown.push(folder);
  }
  const sprites = unknown.filter(folder => folder !== STAGE_FOLDER);
  const more = inOrderOf(order, sprites, keys);
  if (!manifest || unknown.includes(STAGE_FOLDER)) more.unshift(STAGE_FOLDER);
  for (const folder of more) {
    const target = newTarget(folder, project.targets.length);
    project.targets.push(target);
    byFolder.set(folder, build.addTarget(target, folder));
  }
  if (!build.stage) {
    const stage = build.targets.find(({target}) => target.name === STAGE_FOLDER) ?? build.targets[0];
    if (stage) stage.target.isStage = true;
  }
  // Sprites that no import list mentions do not belong to the project.
  if (fromIndex) build.keepTargets(target => target.target.isStage || [...byFolder.values()].includes(target));
  return byFolder;
}

/**
 * What the targets are called in the end: what their sources say, unless the project has names already. All names apply
 * at once, so that two sprites may swap theirs. The stage keeps its own.
 */
function finalNames({targets, hasManifest}: ProjectBuild): ReadonlyMap<TargetBuild, string> {
  const names = new Map(targets.map(build => [build, build.target.name]));
  if (hasManifest) return names;
  const sprites = targets.filter(({target}) => !target.isStage);
  const taken = new Set(sprites.filter(({declaredName}) => declaredName === null).map(({target}) => target.name));
  const nameless: TargetBuild[] = [];
  for (const sprite of sprites) {
    const {declaredName} = sprite;
    if (declaredName === null) continue;
    if (taken.has(declaredName)) nameless.push(sprite);
    else names.set(sprite, declaredName);
    taken.add(declaredName);
  }
  for (const sprite of nameless) {
    const name = firstFree(sprite.target.name, candidate => taken.has(candidate));
    names.set(sprite, name);
    taken.add(name);
  }
  return names;
}
