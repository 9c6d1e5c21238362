import {emptyRecord} from '../../common/empty-record';
import {vmLog as log} from '../../common/logger';
import {createNameGiver} from '../../common/names';
import {reducedSortOrdering} from '../../common/numbers';
import type {TakeTurns} from '../../common/turns';
import type {BlockContainer} from '../../project/block-container';
import type {BlockFrame} from '../../project/block-frame';
import type {Comment} from '../../project/comment';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BrokenAsset, CostumeRecord, SoundRecord} from '../../project/records';
import {Variable} from '../../project/variable';
import {BLANK_SVG_ID} from '../../storage/default-ids';
import {storeCommentText} from './comment-text';
import {extensionsOf, serializeBlocks, serializeWholeBlocks, type BlockMap} from './block-encoding';
import {
  type BlockEntries,
  type CommentEntry,
  type CostumeEntry,
  type FrameEntry,
  type SoundEntry,
  type TargetEntry
} from './format';
import {haveScriptsChanged, prepareList, writeList, writeScripts, type Texts} from './kept-texts';
import {finite, savableList, toSavable} from './savable';

const COSTUME_FORMATS = ['png', 'svg', 'jpeg', 'jpg', 'bmp', 'gif'];
const SOUND_FORMATS = ['wav', 'wave', 'mp3', 'ogg'];
const ASSET_ID = /^[a-f0-9]{32}$/i;

/** What the file says of an asset that could not be loaded is what the project said, not what stands in for it. */
function source<T extends CostumeRecord | SoundRecord>(record: T): T | BrokenAsset {
  return record.broken && ASSET_ID.test(record.broken.assetId) ? record.broken : record;
}

function formatOf(dataFormat: string | undefined, known: readonly string[], fallback: string): string {
  const format = (dataFormat ?? '').toLowerCase();
  return known.includes(format) ? format : fallback;
}

export function serializeCostume(costume: CostumeRecord): CostumeEntry {
  const of = source(costume) as CostumeRecord;
  return {
    name: String(costume.name),
    ...(Number.isFinite(of.bitmapResolution) ? {bitmapResolution: Math.round(of.bitmapResolution!)} : {}),
    dataFormat: formatOf(of.dataFormat, COSTUME_FORMATS, 'png'),
    assetId: of.assetId,
    ...md5ext(of),
    ...(Number.isFinite(of.rotationCenterX) ? {rotationCenterX: of.rotationCenterX} : {}),
    ...(Number.isFinite(of.rotationCenterY) ? {rotationCenterY: of.rotationCenterY} : {})
  };
}

export function serializeSound(sound: SoundRecord): SoundEntry {
  const of = source(sound) as SoundRecord;
  return {
    name: String(sound.name),
    assetId: of.assetId,
    dataFormat: formatOf(of.dataFormat, SOUND_FORMATS, 'wav'),
    ...(typeof of.format === 'string' ? {format: of.format} : {}),
    ...(Number.isFinite(of.rate) ? {rate: Math.round(of.rate!)} : {}),
    ...(Number.isFinite(of.sampleCount) ? {sampleCount: Math.round(of.sampleCount!)} : {}),
    ...md5ext(of)
  };
}

function md5ext({md5}: {md5?: string}): {md5ext?: string} {
  return md5 && /^[a-f0-9]{32}\.[a-z0-9]+$/i.test(md5) ? {md5ext: md5} : {};
}

/** No two entries of a list may be equal; a second one gets a name of its own. Works in place. */
export function makeDistinct<T extends {name: string}>(entries: T[]): T[] {
  const names = entries.map(({name}) => name);
  if (new Set(names).size === names.length) return entries;
  const seen = new Set<string>();
  const give = createNameGiver(names);
  for (const entry of entries) {
    const text = JSON.stringify(entry);
    if (seen.has(text)) entry.name = give(entry.name);
    seen.add(text);
  }
  return entries;
}

/** What a target shows when it has no costume at all. */
export function blankCostume(isStage: boolean): CostumeEntry {
  return {
    name: isStage ? 'backdrop1' : 'costume1',
    bitmapResolution: 1,
    dataFormat: 'svg',
    assetId: BLANK_SVG_ID,
    md5ext: `${BLANK_SVG_ID}.svg`,
    rotationCenterX: isStage ? 240 : 0,
    rotationCenterY: isStage ? 180 : 0
  };
}

/** Short as in files, every block as a record of its own under its own id, or those of the target, for this page alone. */
export type BlockForm = 'file' | 'whole' | 'live';

/** Blocks that need not be read: the targets that these entries describe had the same. */
export const readyBlocks = new WeakMap<TargetEntry, BlockContainer>();

/** The ranks of the targets in the drawing order, from the back. */
export function layerOrders(targets: readonly DrawableTarget[]): number[] {
  return reducedSortOrdering(targets.map(target => target.getLayerOrder() ?? 0));
}

/**
 * The target as it stands in the file; the extensions and special operators that its blocks use join the sets, and the
 * texts of large parts that are known the texts.
 */
export function serializeTarget(
  target: DrawableTarget,
  extensionIds: Set<string>,
  specialOperators: Set<string>,
  form: BlockForm = 'file',
  texts: Texts | null = null
): TargetEntry {
  const {isStage} = target;
  const variables: TargetEntry['variables'] = emptyRecord();
  const lists: TargetEntry['lists'] = emptyRecord();
  const broadcasts: TargetEntry['broadcasts'] = emptyRecord();
  for (const id of Object.keys(target.variables)) {
    const variable = target.variables[id];
    const {name, type, value, isCloud} = variable;
    if (type === Variable.BROADCAST_MESSAGE_TYPE) broadcasts[id] = String(name);
    else if (type === Variable.LIST_TYPE)
      lists[id] = [String(name), texts ? writeList(variable, texts) : savableList(value)];
    else variables[id] = isCloud ? [String(name), toSavable(value), true] : [String(name), toSavable(value)];
  }
  const [blocks, usedExtensions] = encodeScripts(target, specialOperators, form, texts);
  for (const id of usedExtensions) extensionIds.add(id);

  const costumes = makeDistinct(target.getCostumes().map(serializeCostume));
  if (!costumes.length) costumes.push(blankCostume(isStage));
  const name = isStage ? 'Stage' : target.getName();
  const {currentCostume} = target;
  const isInRange = currentCostume >= 0 && currentCostume < costumes.length;
  if (!isInRange) log.warn(`currentCostume property for target ${name} is out of range`);

  const entry: TargetEntry = {
    isStage,
    name: name === '_stage_' ? '_stage_2' : name,
    variables,
    lists,
    broadcasts,
    blocks,
    comments: mapValues(target.comments, comment => serializeComment(comment, blocks)),
    ...(Object.keys(target.frames ?? {}).length ? {frames: mapValues(target.frames, serializeFrame)} : {}),
    currentCostume: isInRange
      ? Math.floor(currentCostume)
      : Math.max(0, Math.min(Math.floor(currentCostume) || 0, costumes.length - 1)),
    costumes,
    sounds: makeDistinct(target.getSounds().map(serializeSound))
  };
  if (target.volume !== undefined && target.volume !== null) entry.volume = finite(target.volume, 100);
  if (form === 'live') readyBlocks.set(entry, target.blocks);
  return entry;
}

/** The properties that stand behind the layer order in a target's entry. */
export function stateOf(target: DrawableTarget): Partial<TargetEntry> {
  if (target.isStage) {
    const {tempo, videoTransparency, videoState, textToSpeechLanguage} = target;
    return {
      ...(isSet(tempo) ? {tempo: finite(tempo, 60)} : {}),
      ...(isSet(videoTransparency) ? {videoTransparency: finite(videoTransparency, 50)} : {}),
      ...(isSet(videoState) ? {videoState} : {}),
      ...(textToSpeechLanguage !== undefined ? {textToSpeechLanguage} : {})
    };
  }
  return {
    visible: Boolean(target.visible),
    x: finite(target.x),
    y: finite(target.y),
    size: finite(target.size, 100),
    direction: finite(target.direction, 90),
    draggable: Boolean(target.draggable),
    rotationStyle: target.rotationStyle
  };
}

function isSet(value: unknown): boolean {
  return value !== undefined && value !== null;
}

function encodeScripts(
  target: DrawableTarget,
  specialOperators: Set<string>,
  form: BlockForm,
  texts: Texts | null
): [entries: BlockEntries, extensionIds: string[]] {
  if (form === 'live') return [target.blocks._blocks as never, extensionsOf(target.blocks._blocks)];
  const blocks = withComments(target);
  if (form === 'whole') return serializeWholeBlocks(blocks);
  if (!texts) return serializeBlocks(blocks, specialOperators);
  const written = writeScripts(target.blocks, blocks);
  for (const opcode of written.specialOperators) specialOperators.add(opcode);
  texts.set(written.entries, written.text);
  return [written.entries, written.extensionIds];
}

/** Whether the entry says of the target's blocks what they are now. */
export const hasSameBlocks = (target: DrawableTarget, {blocks}: TargetEntry): boolean =>
  writeScripts(target.blocks, withComments(target)).text === JSON.stringify(blocks);

/** Writes the large parts ahead, which the next text of the project takes over if they are still the same. */
export async function prepareTarget(target: DrawableTarget, turn: TakeTurns): Promise<void> {
  if (haveScriptsChanged(target.blocks)) writeScripts(target.blocks, withComments(target));
  await turn();
  for (const variable of Object.values(target.variables)) {
    if (variable.type !== Variable.LIST_TYPE) continue;
    await prepareList(variable, turn);
    await turn();
  }
}

/** The target's blocks, each knowing its comment, so that none of those is written in a form that loses its id. */
function withComments(target: DrawableTarget): BlockMap {
  const {_blocks: blocks} = target.blocks;
  const unaware = Object.values(target.comments).filter(
    ({id, blockId}) => blockId && Object.hasOwn(blocks, blockId) && blocks[blockId].comment !== id
  );
  if (!unaware.length) return blocks;
  const aware = unaware.map(({id, blockId}) => [blockId!, {...blocks[blockId!], comment: id}]);
  return {...blocks, ...Object.fromEntries(aware)};
}

function serializeComment(
  {blockId, x, y, width, height, minimized, text}: Comment,
  blocks: BlockEntries
): CommentEntry {
  const isAttached = blockId !== null && Object.hasOwn(blocks, blockId);
  const place = (value: number | null): number | null => (isAttached && !isSet(value) ? null : finite(value));
  return {
    blockId: isAttached ? blockId : null,
    x: place(x),
    y: place(y),
    width: finite(width),
    height: finite(height),
    minimized: Boolean(minimized),
    ...storeCommentText(String(text ?? ''))
  };
}

function serializeFrame({title, x, y, width, height, collapsed, blocks}: BlockFrame): FrameEntry {
  return {
    title,
    x: finite(x),
    y: finite(y),
    width,
    height,
    collapsed: Boolean(collapsed),
    ...(collapsed && blocks.length ? {blocks} : {})
  };
}

function mapValues<T, U>(record: Record<string, T>, change: (value: T) => U): Record<string, U> {
  return Object.fromEntries(Object.entries(record ?? {}).map(([key, value]) => [key, change(value)]));
}
