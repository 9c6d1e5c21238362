/*
 * Reads a whole project, or one sprite, into targets with their costumes and sounds, and for a
 * project also its monitors. Entries are sorted by layer, their assets are requested, and
 * readTarget then runs on all of them side by side; the finished targets are put back into the
 * order of the file. One AssetLoadTracker sees every asset request of a run. Monitors come last
 * because they need finished targets and the final ids of variables. The blocks of clipboard and
 * backpack take a short way of their own that touches no runtime.
 */
import {splitFirst} from '../../common/names';
import {takeTurns} from '../../common/turns';
import type {TravellingComment} from '../../project/comment';
import type {AssetRecord, CostumeRecord, PlatformRecord, SoundRecord} from '../../project/records';
import type {RuntimeInterface} from '../../project/runtime-interface';
import {AssetLoadTracker} from '../../storage/asset-load-tracker';
import {loadCostume} from '../../storage/load-costume';
import {loadSound} from '../../storage/load-sound';
import type {ZipArchive} from '../../storage/zip-archive';
import {deserializeCostume, deserializeSound} from '../../storage/zip-assets';
import type {ProjectExtensions, ReaderResult} from '../reader-result';
import {replaceUnsafeVariableIds} from '../unsafe-ids';
import type {BlockMap} from './block-encoding';
import {rememberExtensionURLs} from './extension-id';
import type {CostumeEntry, ProjectEntry, SoundEntry, TargetEntry} from './format';
import {readMonitors} from './read-monitors';
import {readTarget, type LoadingAssets} from './read-target';
import {makeDistinct} from './target-records';

export {deserializeBlocks} from './block-encoding';

/** So many that it is worth it to show a project before all are decoded. */
const MANY_COSTUMES = 200;

/** Makes targets and monitors of a validated project, or of one sprite that is added to the present project. */
export async function deserialize(
  json: ProjectEntry | TargetEntry,
  runtime: RuntimeInterface,
  archive?: ZipArchive | null,
  isSprite = false
): Promise<ReaderResult> {
  const project = json as ProjectEntry;
  // This waits before anything in the runtime is changed, so a project that is still held back
  // leaves no trace there.
  await confirmPlatform(project.meta?.platform, runtime);
  if (!isSprite) runtime.origin = project.meta?.origin || null;
  const extensions: ProjectExtensions = {extensionIDs: new Set(), extensionURLs: readURLs(json.extensionURLs)};
  rememberExtensionURLs(runtime, extensions.extensionURLs, isSprite);
  // Fonts and other assets are waited for one after the other, before any costume is asked for.
  if (json.customFonts) await runtime.fontManager?.deserialize(json.customFonts, archive, isSprite);
  if (json.customAssets) await runtime.assetManager?.deserialize(json.customAssets, archive, isSprite);

  // Messages belong to the whole project, which finds or makes those that a lone sprite names.
  const inFileOrder = isSprite ? [{...(json as TargetEntry), broadcasts: {}}] : project.targets;
  // The place in the file is kept on the entry itself, because the next step sorts by layer.
  // readTarget copies it to the target, where it serves to restore the order.
  inFileOrder.forEach((entry, i) => {
    entry.targetPaneOrder = i;
  });
  // If either entry lacks a layerOrder the difference is NaN, which counts as equal, and as the
  // sort is stable, a file without any layers keeps its order. The array is a copy but the entries
  // are the same objects, which readTarget needs to find them in its WeakMaps.
  const entries = inFileOrder.toSorted((a, b) => (a.layerOrder ?? NaN) - (b.layerOrder ?? NaN) || 0);
  const tracker = new AssetLoadTracker(runtime);
  const mayComeLater = !isSprite && Boolean(runtime.laterCostumes);
  // All targets count together: 200 costumes are not yet many, 201 are.
  const hasMany = entries.reduce((sum, {costumes}) => sum + (costumes?.length ?? 0), 0) > MANY_COSTUMES;
  // Pictures that are seen come first: decoding them takes the page longest.
  const assets = entries
    .map(entry => startLoading(entry, runtime, archive, tracker, mayComeLater && hasMany))
    .map(loadRest => loadRest());
  // By now both passes have run to their end and every loadAsset call has been made, so the
  // tracker can know the full number.
  tracker.finishDiscovery();

  const wholeBlocks = Boolean(json.wholeBlocks);
  const reading: Array<ReturnType<typeof readTarget>> = [];
  // The page shows how far it is between them.
  const turn = takeTurns();
  for (const [i, entry] of entries.entries()) {
    await turn();
    // The promise is kept and not waited for, so that a target with slow assets does not hold up
    // the reading of the next.
    const target = readTarget(entry, runtime, extensions, assets[i], isSprite, wholeBlocks);
    // Whoever waits for all of them hears of it.
    target.catch(() => {});
    reading.push(target);
  }
  // Results come in the order of the entries, not in that of finishing, so the index is the layer
  // counted from 0 without gaps. One failed target fails the whole call.
  const targets = await Promise.all(reading);
  targets.forEach((target, i) => {
    target.layerOrder = i;
  });
  // The targets go back to the order of the file. For layers 2, 0, 1 in the file the list was
  // second, third, first until here, and each target has its layer number already.
  targets.sort((a, b) => a.targetPaneOrder! - b.targetPaneOrder!);
  for (const target of targets) delete target.targetPaneOrder;
  // This needs the variables of all targets, and its map of old to new ids is what ties the
  // monitors to them.
  const renamedVariables = replaceUnsafeVariableIds(targets);
  if (!isSprite) {
    readMonitors(project.monitors, targets, runtime, extensions, renamedVariables);
    if (project.extensionStorage) runtime.extensionStorage = project.extensionStorage;
  }
  return {targets, extensions};
}

/**
 * Anything that is not an object with text values yields fewer entries or none, but no error.
 */
function readURLs(stored: unknown): Map<string, string> {
  return new Map(
    Object.entries(Object(stored ?? {})).filter((entry): entry is [string, string] => typeof entry[1] === 'string')
  );
}

/** Whoever listens decides when a project of another program may load. */
async function confirmPlatform(platform: PlatformRecord | undefined, runtime: RuntimeInterface): Promise<void> {
  // Counted before the event goes out, since each listener has to answer. Without listeners nobody
  // could, and the promise would stay open.
  const listeners = runtime.listenerCount('PLATFORM_MISMATCH');
  if (!platform || platform.name === runtime.platform.name || !listeners) return;
  await new Promise<void>(resolve => {
    // With two listeners the first answer makes this 1 and loading still waits; the second makes
    // it 2 and lets it go on.
    let answers = 0;
    runtime.emit('PLATFORM_MISMATCH', platform, () => {
      if (++answers === listeners) resolve();
    });
  });
}

/** Asks for the costume that the target wears. The answered function asks for all the rest. */
function startLoading(
  entry: TargetEntry,
  runtime: RuntimeInterface,
  archive: ZipArchive | null | undefined,
  tracker: AssetLoadTracker,
  mayComeLater: boolean
): () => LoadingAssets {
  const soundBank = runtime.audioEngine?.createBank() ?? null;
  // The placeholders are made once and shared by both stages of loading, so the costume that is
  // asked for first is the same object that ends up in the list.
  const costumeObjects = makeDistinct(entry.costumes ?? []).map(costumePlaceholder);
  // Numbers beyond the list mean its last costume.
  const seen = Math.min(entry.currentCostume ?? 0, costumeObjects.length - 1);
  // All but the worn costume are marked before any load starts, as loadCostume is given the
  // tracker.
  if (mayComeLater) costumeObjects.forEach((costume, i) => i !== seen && tracker.unseen.add(costume));
  const load = (costume: CostumeRecord): Promise<CostumeRecord> => {
    const {md5, assetId, dataFormat} = costume;
    const types = runtime.storage?.AssetType;
    const type = dataFormat.toLowerCase() === 'svg' ? types?.ImageVector : types?.ImageBitmap;
    const identity = AssetLoadTracker.identity(md5, assetId, dataFormat);
    // The archive has the first chance to fill in costume.asset; storage is asked when the costume
    // still has none, and null stands for an asset found nowhere.
    const download = tracker.loadAsset(type ?? 'costume', identity, async () => {
      await deserializeCostume(costume, runtime, archive, md5);
      return costume.asset ?? runtime.storage?.load(type!, assetId, dataFormat.toLowerCase()) ?? null;
    });
    return tracker.prepareReference(download, asset => loadCostume(md5, costume, runtime, null, asset, tracker));
  };
  // Without costumes the index is -1, so nothing is loaded here, and the map below has no item
  // that would use it.
  const first = costumeObjects[seen] && load(costumeObjects[seen]);
  // Kept back as a function so that the caller can start the worn costumes of all targets first.
  // With three sprites, three worn costumes are requested before any other costume or any sound.
  return () => ({
    costumeObjects,
    soundBank,
    costumePromises: costumeObjects.map((costume, i) => (i === seen ? first : load(costume))),
    soundPromises: makeDistinct(entry.sounds ?? []).map(stored => {
      const sound = soundPlaceholder(stored);
      const {md5, assetId, dataFormat} = sound;
      const type = runtime.storage?.AssetType.Sound;
      const identity = AssetLoadTracker.identity(md5, assetId, dataFormat);
      // Works as for costumes: archive first, then storage, then null.
      const download = tracker.loadAsset(type ?? 'sound', identity, async () => {
        await deserializeSound(sound, runtime, archive, md5);
        return sound.asset ?? runtime.storage?.load(type!, assetId, dataFormat) ?? null;
      });
      return tracker.prepareReference(download, asset => loadSound(sound, runtime, soundBank, asset, tracker));
    })
  });
}

/** Costumes that never were in a file may bring their asset along. */
type StoredCostume = CostumeEntry & {assetType?: AssetRecord['assetType']; asset?: AssetRecord};

function costumePlaceholder(stored: StoredCostume): CostumeRecord {
  const dataFormat = stored.dataFormat || stored.assetType?.runtimeFormat || 'png';
  // An entry with assetId 'abc' and neither md5ext nor a format gets 'abc.png'. If there is no
  // assetId either, the name is empty and the assetId below stays undefined.
  const md5 = stored.md5ext || (stored.assetId ? `${stored.assetId}.${dataFormat}` : '');
  return {
    name: stored.name,
    asset: stored.asset ?? null,
    assetId: splitFirst(md5, '.')[0] || stored.assetId,
    dataFormat,
    md5,
    bitmapResolution: stored.bitmapResolution,
    rotationCenterX: stored.rotationCenterX,
    rotationCenterY: stored.rotationCenterY
  };
}

function soundPlaceholder(stored: SoundEntry): SoundRecord {
  const md5 = stored.md5ext || (stored.assetId ? `${stored.assetId}.${stored.dataFormat || 'wav'}` : '');
  return {
    name: stored.name,
    assetId: splitFirst(md5, '.')[0] || stored.assetId,
    md5,
    dataFormat: (stored.dataFormat || splitFirst(md5, '.')[1] || 'wav').toLowerCase(),
    format: stored.format,
    rate: stored.rate,
    sampleCount: stored.sampleCount
  };
}

/**
 * What both stored forms are brought to, so that callers need not tell them apart.
 */
export interface StandaloneResult {
  blocks: any[];
  frames: any[];
  comments: TravellingComment[];
  extensionURLs: Map<string, string>;
}

/** The blocks of the clipboard and the backpack, as a copy that belongs to the caller. */
export function deserializeStandaloneBlocks(stored: any): StandaloneResult {
  // Callers may change blocks, frames and comments freely; the stored value stays as it was and
  // can be pasted again.
  const copy = structuredClone(stored);
  // A bare list holds nothing but blocks, so the other parts are empty.
  if (Array.isArray(copy)) return {blocks: copy, frames: [], comments: [], extensionURLs: new Map()};
  const {blocks, frames = [], comments = [], extensionURLs} = copy;
  return {blocks, frames, comments, extensionURLs: readURLs(extensionURLs)};
}

export type {BlockMap};
