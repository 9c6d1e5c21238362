/*
 * Builds one target from its entry: blocks first, then plain state, variables, comments and
 * frames, and finally the costumes and sounds that were requested earlier. Comments need the
 * finished blocks, since the two point to each other, and the choice of costume needs the state.
 * How long it waits and what makes it fail differ between a whole project and a single sprite. The
 * readers of blocks, variables and comments also serve readScripts, which fills a plain object
 * instead of a target.
 */
import {ownValue} from '../../common/empty-record';
import {wrapClamp} from '../../common/numbers';
import {vmLog as log} from '../../common/logger';
import type {SoundBank} from '../../platform/audio';
import {BlockContainer} from '../../project/block-container';
import {BlockFrame} from '../../project/block-frame';
import {Comment} from '../../project/comment';
import type {DrawableTarget} from '../../project/drawable-target';
import {
  BACKGROUND_LAYER,
  SPRITE_LAYER,
  type BlockRecord,
  type CostumeRecord,
  type SoundRecord
} from '../../project/records';
import type {RuntimeInterface} from '../../project/runtime-interface';
import {Sprite} from '../../project/sprite';
import {Variable} from '../../project/variable';
import {addMissingInputs} from '../prototype-inputs';
import type {ProjectExtensions} from '../reader-result';
import {deserializeBlocks, extensionsOf} from './block-encoding';
import {readCommentText} from './comment-text';
import type {TargetEntry} from './format';
import {mendLinks} from './mend-links';
import {placeScripts} from './place-scripts';
import {readyBlocks} from './target-records';
import {isSpecialVariable, mergeVariadicOperators, readSpecialOperators} from './special-operators';

/** Ids of targets that have the same ones in other copies of the project. All others get new ones. */
export const sharedIds = new WeakMap<TargetEntry, string>();

/** The costumes and sounds of one target on their way. */
export interface LoadingAssets {
  /**
   * In the order of costumeObjects, so that one index serves for both.
   */
  costumePromises: Array<Promise<CostumeRecord>>;
  soundPromises: Array<Promise<SoundRecord>>;
  /** Filled in as their files arrive. */
  costumeObjects: CostumeRecord[];
  /**
   * Null where there is no audio engine. The sprite takes it over in readTarget.
   */
  soundBank: SoundBank | null;
}

/**
 * Makes a target of its entry, with all its costumes and sounds. A sprite that is added to a project needs only the
 * costume that it wears; what else fails to load is logged.
 */
export async function readTarget(
  entry: TargetEntry,
  runtime: RuntimeInterface,
  extensions: ProjectExtensions,
  assets: LoadingAssets,
  isSprite: boolean,
  wholeBlocks: boolean
): Promise<DrawableTarget> {
  // Blocks that were prepared for this very entry object are used with their container; they are
  // neither decoded nor created a second time.
  const ready = readyBlocks.get(entry);
  const sprite = new Sprite(ready ?? new BlockContainer(runtime), runtime);
  sprite.name = entry.name;
  const blocks = ready?._blocks ?? readBlocks(entry, runtime, wholeBlocks);
  for (const id of extensionsOf(blocks)) extensions.extensionIDs.add(id);
  if (!ready) sprite.blocks.createBlocks(Object.values(blocks));
  const target = sprite.createClone(entry.isStage ? BACKGROUND_LAYER : SPRITE_LAYER);
  // Without a shared id the target keeps the one it got from createClone.
  target.id = sharedIds.get(entry) ?? target.id;
  readState(target, entry);
  readVariables(target, entry, runtime);
  readComments(target, entry, blocks);
  for (const [id, frame] of Object.entries(entry.frames ?? {})) {
    if (!frame) continue;
    target.frames[id] = new BlockFrame(
      id,
      frame.title,
      frame.x,
      frame.y,
      frame.width,
      frame.height,
      frame.collapsed,
      frame.blocks
    );
  }
  // The bank that the sprite brought along is let go before the one that the sounds are loaded
  // into takes its place.
  sprite.soundBank?.dispose();
  sprite.soundBank = assets.soundBank;
  const {costumePromises, soundPromises, costumeObjects} = assets;
  const sounds = Promise.all(soundPromises).then(loaded => {
    sprite.sounds = loaded;
  });
  // A project's target is ready when all its assets are, and one that fails to load rejects the
  // promise, which deserialize passes on.
  if (!isSprite) {
    const costumes = Promise.all(costumePromises).then(loaded => {
      sprite.costumes = loaded;
      runtime.requestTargetsUpdate(target);
    });
    await Promise.all([costumes, sounds]);
    return target;
  }
  // The placeholders are put in at once, so that the list has its full length while the files are
  // still arriving.
  sprite.costumes = costumeObjects;
  const costumes = Promise.all(costumePromises).then(() => {
    target.updateAllDrawableProperties();
    runtime.requestTargetsUpdate(target);
  });
  // Both get their handlers before the next await. If the worn costume fails there, the function
  // ends early, and a rejection of these would otherwise go unhandled.
  costumes.catch(error => log.error('Failed to finish loading costumes: ', error));
  sounds.catch(error => log.error('Failed to finish loading sounds: ', error));
  // Its failure is the one that rejects. An index without a promise falls back to the first
  // costume, and a sprite with no costumes waits for nothing.
  await (costumePromises[target.currentCostume] ?? costumePromises[0]);
  // Whoever saves the sprite as soon as it is there saves all its files.
  await Promise.allSettled([costumes, sounds]);
  return target;
}

function readBlocks(entry: TargetEntry, runtime: RuntimeInterface, wholeBlocks: boolean): Record<string, BlockRecord> {
  const blocks = deserializeBlocks(entry.blocks ?? {});
  // The order matters: the later steps follow links between blocks, so these are mended first.
  // Missing parts come last and see the blocks as the operator steps left them.
  mendLinks(blocks);
  placeScripts(blocks);
  readSpecialOperators(blocks);
  // Projects marked with wholeBlocks keep their operators as they are stored.
  if (runtime.extendableOperators && !wholeBlocks) mergeVariadicOperators(blocks);
  // Object.values takes its list before the loop starts, so inputs added on the way are not
  // visited themselves.
  for (const block of Object.values(blocks)) addMissingParts(block, blocks);
  return blocks;
}

/** What other programs leave out of their blocks. */
function addMissingParts(block: BlockRecord, blocks: Record<string, BlockRecord>): void {
  switch (block.opcode) {
    case 'procedures_prototype':
      // The callback tells whether an input's block really exists. The blocks that come back are
      // new and have to be entered under their ids.
      block.shadow = true;
      for (const input of addMissingInputs(block, id => id !== null && Object.hasOwn(blocks, id)))
        blocks[input.id] = input;
      break;
    case 'argument_reporter_string_number':
    case 'argument_reporter_boolean':
      // The same opcodes inside a script are ordinary reporters; just those that sit directly in a
      // prototype are shadows.
      if (block.parent && blocks[block.parent]?.opcode === 'procedures_prototype') block.shadow = true;
      break;
    case 'control_stop': {
      // A mutation from the file stays untouched.
      if (block.mutation) break;
      // Blocks can follow a stop that leaves its own script running: 'other scripts in sprite'
      // gives hasnext 'true', while 'all' or a missing field gives 'false'. The mutation holds it
      // as text.
      const goesOn = ['other scripts in sprite', 'other scripts in stage'].includes(block.fields.STOP_OPTION?.value);
      block.mutation = {tagName: 'mutation', hasnext: String(goesOn), children: []};
    }
  }
}

/**
 * Copied as they are when the entry has them. Direction and currentCostume are not among them
 * because readState brings those into range.
 */
const PLAIN_STATE = [
  'tempo',
  'volume',
  'videoTransparency',
  'videoState',
  'textToSpeechLanguage',
  'x',
  'y',
  'size',
  'visible',
  'rotationStyle',
  'isStage',
  'targetPaneOrder',
  'draggable',
  'extensionStorage'
] as const;

/**
 * Collects first and assigns once. What the entry lacks, or holds as undefined, NaN or an infinite
 * number, leaves the target's own value in place.
 */
function readState(target: DrawableTarget, entry: TargetEntry): void {
  const state: Record<string, unknown> = {};
  const isUsable = (value: unknown): boolean =>
    typeof value === 'number' ? Number.isFinite(value) : value !== undefined;
  for (const key of PLAIN_STATE) if (Object.hasOwn(entry, key) && isUsable(entry[key])) state[key] = entry[key];
  // The bounds span one full turn in whole degrees, with 180 and not -180 for the half turn.
  if (Number.isFinite(entry.direction)) state.direction = wrapClamp(entry.direction, -179, 180);
  if (Object.hasOwn(entry, 'currentCostume')) {
    // With three costumes 7 becomes 2 and -1 becomes 0. Without costumes the inner maximum keeps
    // the result at 0 instead of -1.
    state.currentCostume = Math.min(Math.max(0, entry.currentCostume), Math.max(0, entry.costumes.length - 1));
  }
  Object.assign(target, state);
}

/** What a target's entry says of its code, for a target that is there already. */
export function readScripts(
  entry: TargetEntry,
  runtime: RuntimeInterface
): Pick<DrawableTarget, 'comments' | 'variables'> & {blocks: Record<string, BlockRecord>} {
  // It has just the members that the two readers below fill, so they work on it as on a target.
  const code = {blocks: readBlocks(entry, runtime, false), comments: {}, variables: {}};
  readVariables(code, entry, runtime);
  readComments(code, entry, code.blocks);
  return code;
}

function readVariables(target: Pick<DrawableTarget, 'variables'>, entry: TargetEntry, runtime: RuntimeInterface): void {
  const add = (id: string, name: string | undefined, type: string, value: unknown, isCloud = false): void => {
    const variable = new Variable(id, name ?? '', type, isCloud);
    // Without a stored value the variable keeps what its constructor gave it.
    if (value !== undefined) variable.value = value;
    target.variables[variable.id] = variable;
  };
  for (const [id, stored] of Object.entries(entry.variables ?? {})) {
    const [name, value, cloudMark] = stored;
    if (isSpecialVariable(name)) continue;
    // All four must hold: a third item that is set, the stage as owner, and room in the runtime.
    // Otherwise it becomes an ordinary variable with the same value. Each cloud variable is
    // reported right away, so that the next question about room can take it into account.
    const isCloud = stored.length === 3 && Boolean(cloudMark) && entry.isStage && runtime.canAddCloudVariable();
    if (isCloud) runtime.addCloudVariable();
    add(id, name, Variable.SCALAR_TYPE, value, isCloud);
  }
  for (const [id, [name, items]] of Object.entries(entry.lists ?? {})) add(id, name, Variable.LIST_TYPE, items);
  // A message has its own name as value.
  for (const [id, name] of Object.entries(entry.broadcasts ?? {})) add(id, name, Variable.BROADCAST_MESSAGE_TYPE, name);
}

function readComments(
  target: Pick<DrawableTarget, 'comments'>,
  entry: TargetEntry,
  blocks: Record<string, BlockRecord>
): void {
  for (const [id, stored] of Object.entries(entry.comments ?? {})) {
    // A comment whose block is not in the target is treated like one that names no block.
    const block = stored.blockId ? ownValue(blocks, stored.blockId) : undefined;
    const {width = Comment.DEFAULT_WIDTH, height = Comment.DEFAULT_HEIGHT} = stored;
    const comment = new Comment(id, readCommentText(stored), stored.x, stored.y, width, height, stored.minimized);
    // One block has room for one comment; the others lie free.
    if (block && (!block.comment || block.comment === id || !Object.hasOwn(entry.comments, block.comment))) {
      // Taken when the block names no comment, this one, or one that the file lacks. If it names
      // 'c1' and the file has 'c1', then 'c2' on the same block lies free. Both sides are set so
      // that they agree.
      comment.blockId = block.id;
      block.comment = id;
    } else {
      // A free comment has no block to lie beside and needs a place; an attached one may go
      // without.
      comment.x ??= 0;
      comment.y ??= 0;
    }
    target.comments[id] = comment;
  }
  // Runs after all comments are read, as until then a block may name one that is still to come.
  for (const block of Object.values(blocks)) if (block.comment && !target.comments[block.comment]) delete block.comment;
}
