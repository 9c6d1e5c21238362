import {vmLog} from '../../common/logger';
import type {DrawableTarget} from '../../project/drawable-target';
import {openProject, validate, type ParsedProject, type ProjectInput} from '../../serialization/parse-project';
import type {ReaderResult} from '../../serialization/reader-result';
import {deserialize as readScratch2} from '../../serialization/sb2/read-project';
import {serialize, writeProjectText, type SerializeOptions} from '../../serialization/sb3/write-project';
import type {ArchiveFile, FurtherFile} from '../../serialization/sb3/asset-lists';
import type {CommentEntry, TargetEntry} from '../../serialization/sb3/format';
import {deserialize as readScratch3} from '../../serialization/sb3/read-project';
import {sharedIds} from '../../serialization/sb3/read-target';
import {hasSameBlocks, readyBlocks} from '../../serialization/sb3/target-records';
import {LaterCostumes} from '../../storage/later-costumes';
import type {ZipArchive} from '../../storage/zip-archive';
import {changeProjectOptions} from '../engine/project-options';
import {runsCodeOfBlocks} from '../extensions/code-of-blocks';
import type {Content, FailedExtension} from '../extensions/extension-manager';
import type {LoadOptions, VM} from '../virtual-machine';
import {joinCalls} from './blocks';
import {encodeNow} from './drawn-pictures';
import {collectFiles, filesToArchive, isSnapshot, packFiles} from './files';
import {targetIdsOf} from './originals';
import {freeSpriteName} from './sprite-names';
import {announceTargets, demandProject, editTarget} from './targets';
import {joinSprite, restoreVariables} from './variables';

/** Loads run one after another: each empties the runtime before it fills it. */
const loads = new WeakMap<VM, Promise<unknown>>();

export function loadProject(vm: VM, input: ProjectInput, options: LoadOptions = {}): Promise<void> {
  const previous = loads.get(vm) ?? Promise.resolve();
  const load = previous.catch(() => {}).then(() => replaceProject(vm, input, options));
  loads.set(vm, load);
  return load;
}

async function replaceProject(vm: VM, input: ProjectInput, options: LoadOptions): Promise<void> {
  const {runtime} = vm;
  const report = (stage: string, loaded: number, total: number): void => {
    vm.emit('LOAD_PROGRESS', {stage, loaded, total});
  };
  // Until the file has proved to be a project, the one that is open stays.
  const [project, archive] = await readInput(input, false, report, options);
  const {cause = 'file', isSameProject = false} = options;
  // Whoever works on a sprite goes on with it, others in a room too.
  for (const {id, name, isStage} of options.targetIds ?? (isSameProject ? targetIdsOf(runtime) : [])) {
    // Sprites may have the same name. Then their order tells which is which.
    const entry = project.targets?.find(
      (target: TargetEntry) => !sharedIds.has(target) && (isStage ? target.isStage : target.name === name)
    );
    if (entry) sharedIds.set(entry, id);
  }
  vm._vnCanTrustProject = options.vnCanTrustProject ?? false;
  const former = vm.lastLoad;
  const number = former.number + 1;
  const isRecovered = archive?.isRecovered ?? false;
  vm.lastLoad = {...(isSameProject ? former : {project: number, projectCause: cause}), number, cause, isRecovered};
  const {answers} = vm.extensionManager;
  const before = runtime.targets.length
    ? {project: serialize(runtime, null, {liveBlocks: true}), files: collectFiles(runtime), answers}
    : null;
  // Text changes few sprites at a time, and reading the blocks of all others takes longest.
  if (isSameProject) findReadyBlocks(runtime.targets, project);
  const editedName = runtime._editingTarget?.getName();
  // Until it is done: nobody edits a project that is being replaced.
  runtime.changeSource = 'load';
  try {
    report('building', 0, 0);
    clear(vm);
    // Scripts that text has brought along are asked about, but not an extension of the project at each save of its text.
    const known = isSameProject ? [...answers].filter(([address]) => !runsCodeOfBlocks(address)) : [];
    vm.extensionManager.answers = new Map(known);
    const putOptionsBack = changeProjectOptions(runtime, commentsOfStage(project));
    runtime.laterCostumes = options.isShownEarly ? new LaterCostumes() : null;
    try {
      const result = await vm.deserializeProject(project, archive);
      report('installing', 0, 0);
      await installProject(vm, result, isSameProject ? 'same project' : 'project');
    } catch (error) {
      runtime.laterCostumes = null;
      putOptionsBack();
      vm.lastLoad = {...former, number};
      if (before) await restore(vm, before, editedName);
      throw error;
    }
    runtime.parseProjectOptions();
    runtime.handleProjectLoaded();
    announceTargets(vm, false);
  } finally {
    runtime.changeSource = 'user';
  }
}

/** Blocks that miss a variable get another one. Those keep out of it: they come back if the project does not load. */
function findReadyBlocks(running: readonly DrawableTarget[], {targets = []}: {targets?: TargetEntry[]}): void {
  const stage = targets.find(({isStage}) => isStage);
  for (const target of running.filter(({isOriginal}) => isOriginal)) {
    const entry = target.isStage ? stage : targets.find(({isStage, name}) => !isStage && name === target.getName());
    if (!entry || !hasSameBlocks(target, entry)) continue;
    const known = {...namesIn(stage), ...namesIn(entry)};
    const used = Object.keys(target.blocks.getAllVariableAndListReferences(null, true));
    if (used.every(id => Object.hasOwn(known, id))) readyBlocks.set(entry, target.blocks);
  }
}

/** Its variables, lists and messages by their ids. */
const namesIn = (entry?: TargetEntry): object => ({...entry?.variables, ...entry?.lists, ...entry?.broadcasts});

function commentsOfStage({targets = []}: {targets?: TargetEntry[]}): CommentEntry[] {
  return Object.values(targets.find(({isStage}) => isStage)?.comments ?? {});
}

/** Puts back the project that a failed load has displaced. */
async function restore(
  vm: VM,
  {project, files, answers}: {project: any; files: ArchiveFile[]; answers: Map<string, boolean>},
  editedName?: string
): Promise<void> {
  try {
    clear(vm);
    vm.extensionManager.answers = answers;
    await installProject(vm, await readScratch3(project, vm.runtime, filesToArchive(files)), 'former project');
    const edited = vm.runtime.targets.find(target => target.getName() === editedName);
    if (edited) editTarget(vm, edited);
  } catch (error) {
    vmLog.error('The former project could not be restored:', error);
  }
}

async function readInput(
  input: ProjectInput,
  isSprite: boolean,
  report: (stage: string, loaded: number, total: number) => void,
  {files, mayRecover, isHandedOver}: LoadOptions = {}
): Promise<ParsedProject> {
  const [project, archive] = isHandedOver
    ? [validate(input, isSprite), null]
    : await openProject(input, isSprite, report, mayRecover);
  if (!files) return [project, archive];
  return [project, filesToArchive(Object.entries(files).map(([fileName, fileContent]) => ({fileName, fileContent})))];
}

/** Makes the targets of a validated project, without adding them to the runtime. */
export function readTargets(
  vm: VM,
  project: any,
  archive: ZipArchive | null,
  isSprite: boolean
): Promise<ReaderResult> {
  if (project.projectVersion === 2) return readScratch2(project, vm.runtime, isSprite, archive);
  return readScratch3(project, vm.runtime, archive, isSprite);
}

export function readProject(vm: VM, project: any, archive: ZipArchive | null): Promise<ReaderResult> {
  return readTargets(vm, project, archive, false);
}

export function loadExtensions(
  vm: VM,
  {extensionIDs, extensionURLs}: ReaderResult['extensions'],
  content: Content
): Promise<FailedExtension[]> {
  // The user trusted the project as it was, without these.
  if (content === 'addition') vm.runtime._vnProjectTrusted = false;
  return vm.extensionManager.loadProjectExtensions(extensionIDs, extensionURLs, content);
}

export function clear(vm: VM): void {
  vm.runtime.dispose();
  vm.editingTarget = null;
  vm.runtime._editingTarget = null;
  announceTargets(vm, false);
}

async function installProject(vm: VM, {targets, extensions}: ReaderResult, content: Content): Promise<void> {
  const {runtime} = vm;
  await vm.points.loadExtensions.run(extensions, content);
  for (const target of targets) runtime.addTarget(target);
  runtime.executableTargets.sort(
    (a, b) => Number(b.isStage) - Number(a.isStage) || (a.layerOrder ?? 0) - (b.layerOrder ?? 0)
  );
  for (const target of targets) {
    delete target.layerOrder;
    restoreVariables(runtime, target);
    target.updateAllDrawableProperties();
  }
  // Blocks may have been prepared before their extension or their variables were there.
  runtime.resetAllCaches();
  editTarget(vm, runtime.targets.find(target => !target.isStage) ?? runtime.targets[0] ?? null);
}

/** A sprite that another copy of this project has already. */
export interface SharedSprite {
  /** It has the same id everywhere, so that edits find it. */
  id: string;
}

/**
 * Sprites come as files, as JSON text or as records whose costumes and sounds may carry their assets. One of another
 * copy of this project is not selected, and whoever shares it cares for its extensions.
 */
export async function addSprite(vm: VM, input: ProjectInput, shared?: SharedSprite): Promise<DrawableTarget> {
  const {runtime} = vm;
  const {number} = vm.lastLoad;
  const apply = runtime.keepChangeSource();
  const isRecord = typeof input === 'object' && !(input instanceof ArrayBuffer) && !ArrayBuffer.isView(input);
  const given = isRecord ? (input as Record<string, any>) : null;
  const [sprite, archive] = await readInput(
    given ? withoutAssets(given) : input,
    true,
    () => {},
    given ? {files: assetsOf(given)} : {}
  );
  const {targets, extensions} = await readTargets(vm, sprite, archive, true);
  const isOwn = isSnapshot(input, runtime);
  const hasScripts = targets.some(({blocks}) => Object.keys(blocks._blocks).length > 0);
  if (shared) targets[0].id = shared.id;
  else if (hasScripts) await vm.points.loadExtensions.run(extensions, isOwn ? 'own blocks' : 'addition');
  demandProject(vm, number, targets);
  apply(() => {
    for (const target of targets) {
      target.sprite.name = freeSpriteName(runtime, target.sprite.name, target.sprite);
      if (runtime.getTargetById(target.id)) throw new Error('A target with this id is already there');
      runtime.addTarget(target);
      delete target.layerOrder;
      joinSprite(runtime, target, isOwn || !!shared);
      joinCalls(target.blocks, Object.values(target.blocks._blocks));
      target.updateAllDrawableProperties();
    }
    if (shared) announceTargets(vm, false);
    else if (targets[0]) editTarget(vm, targets[0]);
    runtime.emitProjectChanged();
  });
  return targets[0];
}

type MediaEntry = {asset?: {data: Uint8Array; assetId: string; dataFormat: string}};

function withoutAssets(sprite: Record<string, any>): Record<string, any> {
  const strip = (entries: MediaEntry[] | undefined): unknown =>
    entries?.map(({asset, ...entry}) => {
      return asset
        ? {
            ...entry,
            assetId: asset.assetId,
            dataFormat: asset.dataFormat,
            md5ext: `${asset.assetId}.${asset.dataFormat}`
          }
        : entry;
    });
  return {
    ...sprite,
    files: undefined,
    ...(sprite.costumes && {costumes: strip(sprite.costumes)}),
    ...(sprite.sounds && {sounds: strip(sprite.sounds)})
  };
}

function assetsOf(sprite: Record<string, any>): Record<string, Uint8Array> {
  const files: Record<string, Uint8Array> = {...sprite.files};
  for (const {asset} of [...(sprite.costumes ?? []), ...(sprite.sounds ?? [])] as MediaEntry[]) {
    if (asset?.data) files[`${asset.assetId}.${asset.dataFormat}`] = asset.data;
  }
  return files;
}

/** The JSON text of the project, or of one sprite. */
export function writeProject(vm: VM, targetId?: string | null, options?: SerializeOptions): string {
  encodeNow();
  return writeProjectText(vm.runtime, targetId, options);
}

/** Hands on the pieces of the archive that these files of the project make. */
export function packProject(_vm: VM, files: readonly FurtherFile[], take: (piece: Uint8Array) => void): Promise<void> {
  return packFiles(files, take);
}
