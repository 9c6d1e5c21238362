/*
 * Turns the running project, or one target of it, into the record or the JSON text that gets
 * saved, and puts loose blocks together for the clipboard. The record and the text take the same
 * path through `serializeProject` or `serializeSprite`; only the text path hands down a `Texts`
 * map, from which large values are written without stringifying them again. Serializing a target
 * fills two sets, the extension ids in use and the opcodes that need special variables. Storage,
 * addresses and the extension list are derived from those sets, so they have to come after the
 * targets.
 */
import type {BlockFrame} from '../../project/block-frame';
import type {TravellingComment} from '../../project/comment';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BlockRecord} from '../../project/records';
import type {RuntimeInterface} from '../../project/runtime-interface';
import {nextTurn, takeTurns} from '../../common/turns';
import {joinText} from '../../common/long-text';
import {collectExtensionURLs, getExtensionIdForOpcode} from './extension-id';
import {SPECIAL_VARIABLES, type ProjectEntry, type ProjectMeta, type TargetEntry} from './format';
import type {Texts} from './kept-texts';
import {serializeMonitors} from './monitor-records';
import {toSavable} from './savable';
import {layerOrders, prepareTarget, serializeTarget, stateOf} from './target-records';

export interface SerializeOptions {
  /** Takes over the file's meta record, key by key. */
  meta?: Partial<ProjectMeta> | null;
  /** Every block as a record of its own under its own id: for whoever must find the same blocks again. */
  wholeBlocks?: boolean;
  /** The blocks stay what they are, and only this page can read them back. */
  liveBlocks?: boolean;
  /** Part of the interface of older callers; saving always keeps everything. */
  allowOptimization?: boolean;
}

/** The running project as project.json holds it, or one target as sprite.json does. Changes nothing in the project. */
export function serialize(runtime: RuntimeInterface, targetId?: null, options?: SerializeOptions): ProjectEntry;
export function serialize(runtime: RuntimeInterface, targetId: string, options?: SerializeOptions): TargetEntry;
export function serialize(
  runtime: RuntimeInterface,
  targetId?: string | null,
  options?: SerializeOptions
): ProjectEntry | TargetEntry;
export function serialize(
  runtime: RuntimeInterface,
  targetId?: string | null,
  options: SerializeOptions = {}
): ProjectEntry | TargetEntry {
  // Null, undefined and an empty id all mean the whole project; any other id must belong to a
  // target that exists.
  return targetId
    ? serializeSprite(runtime, runtime.getTargetById(targetId)!, options)
    : serializeProject(runtime, options);
}

/** The same as JSON text. Large parts that are as they were in the last one are taken from it. */
export function writeProjectText(
  runtime: RuntimeInterface,
  targetId?: string | null,
  options: SerializeOptions = {}
): string {
  const texts: Texts = new Map();
  const write = (value: unknown): string[] | undefined => {
    // Kept texts are found by the identity of the value, so a copy of a list or record would miss
    // its text and be stringified. `JSON.stringify` answers undefined for undefined, and
    // `writeMembers` then leaves the member out, as it would be in ordinary JSON.
    const text = texts.get(value as object) ?? JSON.stringify(value);
    return text === undefined ? undefined : [text];
  };
  // Lists are taken apart so that the array of items reaches `write` as itself and its kept text
  // can be found. A list `a: ['l', [1, 2]]` comes out as `"a":`, `["l",`, `[1,2]` and `]`.
  const writeTarget = (target: TargetEntry): Iterable<string> =>
    writeMembers(target, (key, value) =>
      key === 'lists'
        ? writeMembers(target.lists, (_, [name, items]) => [`[${JSON.stringify(name)},`, ...write(items)!, ']'])
        : write(value)
    );
  // The generators do nothing until `joinText` walks through them, but the record is complete by
  // then, since `serializeProject` or `serializeSprite` runs at once.
  const written = targetId
    ? writeTarget(serializeSprite(runtime, runtime.getTargetById(targetId)!, options, texts))
    : writeMembers({...serializeProject(runtime, options, texts)}, (key, value) =>
        key === 'targets' ? writeItems((value as TargetEntry[]).map(writeTarget)) : write(value)
      );
  return joinText(written);
}

function* writeMembers<T>(
  record: Record<string, T>,
  write: (key: string, value: T) => Iterable<string> | undefined
): Generator<string> {
  // Stays `{` until a member has been written, so leading members that are skipped leave no stray
  // comma, and a record without any written member becomes `{}`.
  let before = '{';
  for (const [key, value] of Object.entries(record)) {
    const text = write(key, value);
    if (!text) continue;
    yield `${before}${JSON.stringify(key)}:`;
    yield* text;
    before = ',';
  }
  yield before === '{' ? '{}' : '}';
}

function* writeItems(items: ReadonlyArray<Iterable<string>>): Generator<string> {
  yield '[';
  for (const [i, item] of items.entries()) {
    if (i) yield ',';
    yield* item;
  }
  yield ']';
}

/** Await it before `writeProjectText`, which then takes little of the page's time at once. */
export async function prepareProjectText(runtime: RuntimeInterface): Promise<void> {
  const turn = takeTurns();
  // Only originals are saved, so only they are prepared, one after the other and sharing one turn
  // taker.
  for (const target of runtime.targets.filter(({isOriginal}) => isOriginal)) await prepareTarget(target, turn);
  // What follows has the page for itself.
  await nextTurn();
}

function serializeProject(
  runtime: RuntimeInterface,
  {meta, wholeBlocks = false, liveBlocks = false}: SerializeOptions,
  texts?: Texts
): ProjectEntry {
  // `filter` makes a new array, so sorting does not reorder the runtime's own targets. The stage
  // comes first, and the others keep their order because the sort is stable.
  const targets = runtime.targets
    .filter(target => target.isOriginal)
    .sort((a, b) => Number(b.isStage) - Number(a.isStage));
  const orders = runtime.renderer ? layerOrders(targets) : null;
  const extensionIds = new Set<string>();
  const specialOperators = new Set<string>();
  // `liveBlocks` wins when both options are set.
  const form = liveBlocks ? 'live' : wholeBlocks ? 'whole' : 'file';
  const entries = targets.map((target, i) => {
    const entry = serializeTarget(target, extensionIds, specialOperators, form, texts);
    // The stage is at 0 and everything else at least at 1: a sprite whose order is 0 gets 1, one
    // with 3 keeps it.
    if (orders) entry.layerOrder = target.isStage ? 0 : Math.max(1, orders[i]);
    return Object.assign(entry, stateOf(target));
  });
  // A pass of its own, because the ids are complete only after the last target. Within the loop
  // above, the stage would lose the storage of an extension that only a later sprite uses.
  targets.forEach((target, i) => setStorage(entries[i], target.extensionStorage, extensionIds));
  // With the stage sorted to the front, these become variables of the stage; a project without
  // targets has nowhere to put them.
  if (entries[0]) addSpecialVariables(entries[0], specialOperators);
  const customFonts = runtime.fontManager?.serializeJSON();
  const customAssets = runtime.assetManager?.serializeJSON();
  const extensionStorage = usedStorage(runtime.extensionStorage, extensionIds);
  const monitors = serializeMonitors(runtime.getMonitorState().values(), runtime, extensionIds);
  const extensionURLs = collectExtensionURLs(extensionIds, runtime);
  // Spreading null, undefined or false adds nothing, so optional parts are missing from the record
  // instead of being null. The caller's `meta` comes last in its record and replaces single keys:
  // `{agent: 'x'}` leaves `semver` and `vm` alone.
  return {
    ...(extensionStorage && {extensionStorage}),
    targets: entries,
    monitors,
    extensions: inLoadingOrder(extensionIds, runtime.extensionManager),
    ...(extensionURLs && {extensionURLs}),
    ...(customFonts && {customFonts}),
    ...(customAssets && {customAssets}),
    ...(wholeBlocks && {wholeBlocks}),
    meta: {
      semver: '3.0.0',
      vm: '0.2.0',
      ...(runtime.origin ? {origin: runtime.origin} : {}),
      agent: '',
      platform: {...runtime.platform},
      ...meta
    }
  };
}

function serializeSprite(
  runtime: RuntimeInterface,
  target: DrawableTarget,
  {wholeBlocks}: SerializeOptions,
  texts?: Texts
): TargetEntry {
  // Fresh sets, so the sprite names only the extensions that it uses itself. `liveBlocks` has no
  // effect on a single target.
  const extensionIds = new Set<string>();
  const specialOperators = new Set<string>();
  const entry = Object.assign(
    serializeTarget(target, extensionIds, specialOperators, wholeBlocks ? 'whole' : 'file', texts),
    stateOf(target)
  );
  setStorage(entry, target.extensionStorage, extensionIds);
  addSpecialVariables(entry, specialOperators);
  const extensionURLs = collectExtensionURLs(extensionIds, runtime);
  const customFonts = runtime.fontManager?.serializeJSON();
  // Unlike a project, which has the list even when it is empty, a sprite without extensions gets
  // no such member.
  if (extensionIds.size) entry.extensions = inLoadingOrder(extensionIds, runtime.extensionManager);
  if (extensionURLs) entry.extensionURLs = extensionURLs;
  if (customFonts) entry.customFonts = customFonts;
  if (wholeBlocks) entry.wholeBlocks = true;
  return entry;
}

function addSpecialVariables(entry: TargetEntry, specialOperators: ReadonlySet<string>): void {
  for (const opcode of specialOperators) {
    const {name, value} = SPECIAL_VARIABLES[opcode];
    // The name serves as the id too, so a variable that already has this id is replaced, not
    // doubled.
    entry.variables[name] = [name, value];
  }
}

function setStorage(entry: TargetEntry, storage: Record<string, unknown>, extensionIds: ReadonlySet<string>): void {
  const used = usedStorage(storage, extensionIds);
  if (used) entry.extensionStorage = used;
}

/** What extensions keep in the project, without those that it no longer uses. */
function usedStorage(
  storage: Record<string, unknown> | null | undefined,
  extensionIds: ReadonlySet<string>
): Record<string, unknown> | null {
  // Only null and undefined count as nothing kept; 0, false and an empty text stay.
  const used = Object.entries(storage ?? {}).filter(
    ([id, value]) => extensionIds.has(id) && value !== null && value !== undefined
  );
  // Null instead of an empty record lets the callers leave the member out.
  return used.length ? Object.fromEntries(used.map(([id, value]) => [id, toSavable(value)])) : null;
}

/** Extensions may build on ones that were loaded before them. */
function inLoadingOrder(extensionIds: ReadonlySet<string>, extensionManager: any): string[] {
  // Ids that the manager does not list follow at the end. With a, b and c loaded and c, d and a in
  // use, the result is a, c, d.
  const loaded = [...(extensionManager?._loadedExtensions?.keys() ?? [])].filter(id => extensionIds.has(id));
  return [...new Set([...loaded, ...extensionIds])];
}

export type StandaloneInput =
  | BlockRecord[]
  | {blocks: BlockRecord[]; frames?: BlockFrame[] | null; comments?: TravellingComment[]};

export type StandaloneBlocks =
  | BlockRecord[]
  | {
      blocks: BlockRecord[];
      extensionURLs?: Record<string, string>;
      frames?: BlockFrame[];
      comments?: TravellingComment[];
    };

/**
 * Blocks for the clipboard and the backpack, with the addresses of the extensions that they need; often just the list.
 */
export function serializeStandaloneBlocks(input: StandaloneInput, runtime: RuntimeInterface): StandaloneBlocks {
  const {blocks, frames, comments} = Array.isArray(input) ? {blocks: input} : input;
  // Blocks whose opcode belongs to no extension give undefined, which must not get into the set of
  // ids.
  const ids = new Set(blocks.map(block => getExtensionIdForOpcode(block.opcode)).filter(id => id !== undefined));
  const extensionURLs = collectExtensionURLs(ids, runtime);
  // Empty lists of frames or comments count as none. The caller then gets its own array back, not
  // a copy.
  if (!extensionURLs && !frames?.length && !comments?.length) return blocks;
  return {
    blocks,
    ...(extensionURLs && {extensionURLs}),
    ...(frames?.length && {frames}),
    ...(comments?.length && {comments})
  };
}

/**
 * The digits are in the order of their character codes, so times of equal length sort as texts the
 * way they sort as numbers.
 */
const BASE_62 = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz';
const RANDOM_LENGTH = 14;

export function generateOveltUUID(): string {
  let time = '';
  // Takes the lowest digit first and puts each further one in front: 125 gives `1`, then 2 is left
  // and makes `21`. The check of `time` lets zero become `0` instead of an empty text.
  for (let rest = Date.now(); rest > 0 || !time; rest = Math.floor(rest / 62)) time = BASE_62[rest % 62] + time;
  const random = Array.from(crypto.getRandomValues(new Uint8Array(RANDOM_LENGTH)), byte => BASE_62[byte % 62]).join('');
  return `OVELT-${time}-${random}`;
}
