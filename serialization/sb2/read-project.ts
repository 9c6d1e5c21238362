/*
 * Builds targets and monitors from the JSON of a Scratch 2 project or a single sprite.
 * startLoading first sets the costumes and sounds of the whole object tree loading; Import then
 * walks the same tree, makes a target for each object and waits for its files. Names are resolved
 * through the ids and messages that one Import holds, so the stage has to be read before its
 * sprites, and monitors come last, when all targets, variables and used extensions are known. At
 * the end deserialize fixes the layers and then sorts the targets for the pane.
 */
import {splitFirst} from '../../common/names';
import {clamp, wrapClamp} from '../../common/numbers';
import {vmLog as log} from '../../common/logger';
import type {SoundBank} from '../../platform/audio';
import {BlockContainer} from '../../project/block-container';
import {Comment} from '../../project/comment';
import type {DrawableTarget} from '../../project/drawable-target';
import {MonitorRecord, type MonitorFields} from '../../project/monitor-record';
import {
  BACKGROUND_LAYER,
  SPRITE_LAYER,
  type CostumeRecord,
  type RotationStyle,
  type SoundRecord
} from '../../project/records';
import type {RuntimeInterface} from '../../project/runtime-interface';
import {Sprite} from '../../project/sprite';
import {Variable} from '../../project/variable';
import {loadCostume} from '../../storage/load-costume';
import {loadSound} from '../../storage/load-sound';
import type {ZipArchive} from '../../storage/zip-archive';
import {deserializeCostume, deserializeSound, type LayeredCostume} from '../../storage/zip-assets';
import type {ProjectExtensions, ReaderResult} from '../reader-result';
import {getExtensionIdForOpcode, rememberExtensionURLs} from '../sb3/extension-id';
import {generateExtensionId, lookUpBlock} from './block-map';
import {BroadcastMessages, VariableIds} from './ids';
import {ScriptConverter, X_SCALE, Y_SCALE} from './scripts';

/** Scratch 2 objects are validated loosely: what is missing or odd is left out one by one. */
type Json = any;

const VERSION = 2;
const ROTATION_STYLES: Record<string, RotationStyle> = {
  none: "don't rotate",
  leftRight: 'left-right',
  normal: 'all around'
};
/**
 * The file gives the mode as a number; one that is not listed here leaves the monitor's mode
 * undefined.
 */
const MODES: Record<string | number, MonitorFields['mode']> = {1: 'default', 2: 'large', 3: 'slider', list: 'list'};

/**
 * Mirrors the tree of objects. The entries of children match those of the JSON by index, with null
 * where the child is a monitor, so neither side may be filtered on its own.
 */
interface LoadingAssets {
  costumes: Array<Promise<CostumeRecord>>;
  sounds: Array<Promise<SoundRecord>>;
  bank: SoundBank | null;
  children: Array<LoadingAssets | null>;
}

/** Makes targets and monitors of a Scratch 2 project, or of one sprite that is added to the present project. */
export async function deserialize(
  json: Json,
  runtime: RuntimeInterface,
  isSprite = false,
  archive?: ZipArchive | null
): Promise<ReaderResult> {
  const extensions: ProjectExtensions = {extensionIDs: new Set(), extensionURLs: new Map()};
  // Answers null only for an object without objName; the root is taken to have one.
  const assets = startLoading(json, runtime, archive, !isSprite)!;
  const targets = await new Import(runtime, extensions).readAll(json, assets, !isSprite);
  rememberExtensionURLs(runtime, extensions.extensionURLs, isSprite);
  // Targets still come in file order here, the stage first, and that is the order of their layers.
  // The sort below would destroy it, so the layers are numbered beforehand.
  targets.forEach((target, i) => {
    target.layerOrder = i;
  });
  // The stage comes first at -1, and sprites without a stored position go to the end.
  const place = (target: DrawableTarget): number => (target.isStage ? -1 : (target.targetPaneOrder ?? Infinity));
  // Two sprites without a position give Infinity - Infinity, which is NaN; the 0 in its place
  // keeps them in their order.
  targets.sort((a, b) => place(a) - place(b) || 0);
  for (const target of targets) delete target.targetPaneOrder;
  return {targets, extensions};
}

/** Every file starts on its way before the first block is read. */
function startLoading(
  object: Json,
  runtime: RuntimeInterface,
  archive: ZipArchive | null | undefined,
  isStage: boolean
): LoadingAssets | null {
  // Among the children, only the stage's sprites have an objName; monitors have no files to load.
  if (!('objName' in object)) return null;
  // Each object gets one bank, shared by its sounds. readObject later hands the same bank to the
  // sprite.
  const bank = runtime.audioEngine?.createBank() ?? null;
  return {
    bank,
    costumes: (object.costumes ?? []).map((stored: Json) =>
      runtime.wrapAssetRequest(() => startCostume(stored, runtime, archive, isStage))
    ),
    sounds: (object.sounds ?? []).map((stored: Json) =>
      runtime.wrapAssetRequest(() => startSound(stored, runtime, archive, bank))
    ),
    children: (object.children ?? []).map((child: Json) => startLoading(child, runtime, archive, false))
  };
}

async function startCostume(
  stored: Json,
  runtime: RuntimeInterface,
  archive: ZipArchive | null | undefined,
  isStage: boolean
): Promise<CostumeRecord> {
  // A missing or zero resolution counts as 1. A backdrop at resolution 2 has its centre at 480,
  // 360.
  const bitmapResolution = stored.bitmapResolution || 1;
  // "abc.svg" gives the id abc and the format svg; without an extension the format is png.
  const [assetId, extension] = splitFirst(String(stored.baseLayerMD5), '.');
  const dataFormat = extension || 'png';
  const costume: LayeredCostume = {
    name: String(stored.costumeName),
    bitmapResolution,
    // Backdrops always lie with their middle on the stage's.
    rotationCenterX: isStage ? 240 * bitmapResolution : stored.rotationCenterX,
    rotationCenterY: isStage ? 180 * bitmapResolution : stored.rotationCenterY,
    assetId,
    dataFormat,
    md5: `${assetId}.${dataFormat}`
  };
  if (stored.textLayerMD5) costume.textLayerMD5 = splitFirst(stored.textLayerMD5, '.')[0];
  const textLayerFile = stored.textLayerID ? `${stored.textLayerID}.png` : undefined;
  // Inside the archive the file goes by its number, not by its hash. The catch lets loadCostume
  // run even after a damaged file, so that one bad picture does not end the import here.
  await deserializeCostume(costume, runtime, archive, `${stored.baseLayerID}.${dataFormat}`, textLayerFile).catch(
    reportDamage
  );
  return loadCostume(costume.md5, costume, runtime, VERSION);
}

async function startSound(
  stored: Json,
  runtime: RuntimeInterface,
  archive: ZipArchive | null | undefined,
  bank: SoundBank | null
): Promise<SoundRecord> {
  const [assetId, extension] = splitFirst(String(stored.md5), '.');
  // The extension is put in lower case, so that "WAV" and "wav" name one format, and it then
  // serves for the archive's file name as well.
  const dataFormat = (extension || 'wav').toLowerCase();
  const sound: SoundRecord = {
    name: String(stored.soundName),
    format: stored.format,
    rate: stored.rate,
    sampleCount: stored.sampleCount,
    assetId,
    dataFormat,
    md5: `${assetId}.${dataFormat}`
  };
  await deserializeSound(sound, runtime, archive, `${stored.soundID}.${dataFormat}`).catch(reportDamage);
  return loadSound(sound, runtime, bank);
}

/** A file that cannot be read is replaced, as one that is missing. */
function reportDamage(error: unknown): void {
  log.warn('A file of the project is damaged:', error);
}

/** What one import knows of names; two imports share nothing. */
class Import {
  /**
   * Shared by all objects of the import: names that the stage has claimed lead to the stage's ids
   * when a sprite uses them.
   */
  private readonly variableIds = new VariableIds();
  private readonly broadcasts = new BroadcastMessages();

  constructor(
    private readonly runtime: RuntimeInterface,
    private readonly extensions: ProjectExtensions
  ) {}

  /**
   * Reads the tree, then does what needs all of it: messages, variables that nobody declared,
   * extension addresses and monitors. For a lone sprite it stops after the messages.
   */
  async readAll(root: Json, assets: LoadingAssets, isStage: boolean): Promise<DrawableTarget[]> {
    const targets = await this.readObject(root, assets, isStage);
    // Must follow the reading of all scripts, which collects the messages. It also has to run for
    // a lone sprite, because it writes the new name into the fields of a message without one.
    const messages = this.broadcasts.toVariables();
    // Messages belong to the whole project; the one that takes in a lone sprite finds or makes those that it names.
    if (!isStage) return targets;
    // The first target is the root, here the stage.
    for (const message of messages) targets[0].variables[message.id] = message;
    for (const target of targets) declareUsed(target);
    // The id is formed as lookUpBlock forms it, so the address is filed under the extension that
    // the opcodes name.
    for (const {extensionName, javascriptURL} of root.info?.savedExtensions ?? []) {
      const id = generateExtensionId(String(extensionName));
      if (typeof javascriptURL === 'string') this.extensions.extensionURLs.set(id, javascriptURL);
    }
    // Monitors need their owner and its variables, and the set of extensions that the scripts have
    // filled.
    for (const child of root.children ?? []) if (!('objName' in child)) this.readWatcher(child, targets);
    return targets;
  }

  /** The object's target, followed by those of its children. */
  private async readObject(object: Json, assets: LoadingAssets, isStage: boolean): Promise<DrawableTarget[]> {
    const {runtime} = this;
    const sprite = new Sprite(new BlockContainer(runtime), runtime);
    // Has to come before the name is read, and before readWatcher looks up owners by name.
    if (isStage) nameStage(object);
    sprite.name = String(object.objName);
    const target = sprite.createClone(isStage ? BACKGROUND_LAYER : SPRITE_LAYER);
    // The bank the sprite was made with gives way to the one its sounds are already loading into.
    sprite.soundBank?.dispose();
    sprite.soundBank = assets.bank;
    // From here to the first await nothing else runs, so the stage's names have their ids before
    // any child is read.
    this.readVariables(target, object, isStage);
    this.readScripts(target, object, isStage);
    readState(target, object);
    target.isStage = isStage;

    const costumes = Promise.all(assets.costumes).then(loaded => {
      sprite.costumes = loaded;
      runtime.requestTargetsUpdate(target);
    });
    const sounds = Promise.all(assets.sounds).then(loaded => {
      sprite.sounds = loaded;
    });
    const children: Json[] = object.children ?? [];
    // All sprites are begun in file order and then wait side by side. A null entry stands for a
    // monitor and is dropped below.
    const sprites = await Promise.all(
      children.map((child, i) => assets.children[i] && this.readObject(child, assets.children[i], false))
    );
    await Promise.all([costumes, sounds]);
    return [target, ...sprites.flatMap(made => made ?? [])];
  }

  private readVariables(target: DrawableTarget, object: Json, isStage: boolean): void {
    const {runtime} = this;
    const variableId = this.variableIds.getterFor(target.id, isStage);
    for (const {name, value, isPersistent} of object.variables ?? []) {
      // Only the stage can hold cloud variables, and only while the runtime still takes them. The
      // variable is registered at once, before the next one asks; one that is turned down becomes
      // an ordinary variable.
      const isCloud = isPersistent === true && isStage && runtime.canAddCloudVariable();
      if (isCloud) runtime.addCloudVariable();
      const variable = new Variable(variableId(name, ''), String(name), '', isCloud);
      variable.value = value;
      target.variables[variable.id] = variable;
    }
    for (const {listName, contents} of object.lists ?? []) {
      const list = new Variable(variableId(listName, 'list'), String(listName), 'list');
      list.value = contents ?? [];
      target.variables[list.id] = list;
    }
  }

  private readScripts(target: DrawableTarget, object: Json, isStage: boolean): void {
    // Comments that belong to a block, by the block's index. The converter gets this map to attach
    // them.
    const waiting = new Map<number, Comment[]>();
    for (const [x, y, width, height, isOpen, blockIndex, text] of object.scriptComments ?? []) {
      // Written as a negation so that a missing index counts as free, just like -1.
      const isFree = !(blockIndex >= 0);
      const comment = new Comment(
        null,
        String(text),
        isFree ? x * X_SCALE : null,
        isFree ? y * Y_SCALE : null,
        width * X_SCALE,
        height * Y_SCALE,
        !isOpen
      );
      target.comments[comment.id] = comment;
      if (!isFree) waiting.set(blockIndex, [...(waiting.get(blockIndex) ?? []), comment]);
    }
    const converter = new ScriptConverter({
      variableId: this.variableIds.getterFor(target.id, isStage),
      broadcasts: this.broadcasts,
      extensionIds: this.extensions.extensionIDs,
      comments: waiting
    });
    for (const script of object.scripts ?? []) converter.addScript(script);
    target.blocks.createBlocks(converter.finish());
    // Whatever the map still holds once the scripts are converted gets a position, since attached
    // comments were made with null for theirs.
    for (const comment of [...waiting.values()].flat()) Object.assign(comment, {x: 0, y: 0});
    target.blocks.updateTargetSpecificBlocks(isStage);
  }

  /**
   * Makes the block behind a monitor and asks the runtime to show it. A monitor of an unknown
   * command, or without an owner, is logged and left out while the rest of the project loads.
   */
  private readWatcher(watcher: Json, targets: readonly DrawableTarget[]): void {
    const {runtime} = this;
    const isList = 'listName' in watcher;
    const command: string = isList ? 'contentsOfList:' : watcher.cmd;
    const param = isList ? watcher.listName : watcher.param;
    const row = lookUpBlock([command, param]);
    if (!row) {
      log.warn(`Could not find monitor block with opcode: ${command}`);
      return;
    }
    const category = row.opcode.split('_')[0];
    const extensionId = getExtensionIdForOpcode(row.opcode);
    // True for an extension that no script uses. Its hidden monitors are dropped; a visible one is
    // kept.
    const isUnused = extensionId !== undefined && !this.extensions.extensionIDs.has(extensionId);
    if (category === 'videoSensing' || (isUnused && !watcher.visible)) return;

    const hasList = ({variables}: DrawableTarget): boolean =>
      Object.values(variables).some(({type, name}) => type === 'list' && name === watcher.listName);
    // A list monitor may name no target. The stage is first in targets, so the search from the end
    // prefers a sprite's list to the stage's of the same name.
    const owner =
      watcher.target === undefined
        ? targets.findLast(hasList)
        : targets.find(target => target.getName() === watcher.target);
    if (!owner) {
      // A stray monitor is no reason to refuse the project.
      log.error('Cannot create monitor for target that cannot be found by name');
      return;
    }
    const variableId = this.variableIds.getterFor(owner.id, owner.isStage);
    const extensionIds = this.extensions.extensionIDs;
    const converter = new ScriptConverter({variableId, broadcasts: this.broadcasts, extensionIds});
    const block = converter.addBlock([command, param])!;
    // The id changes below, but inner blocks still name the old one as their parent; line by line
    // they are moved over before the blocks are created.
    const madeId = block.id;
    // The monitor of a variable or list goes by the id of what it shows; others take the id the
    // runtime gives for this owner, or else the opcode.
    if (command === 'getVar:') block.id = variableId(param, '');
    else if (isList) block.id = variableId(param, 'list');
    else block.id = runtime.monitorBlockInfo[block.opcode]?.getId(owner.id, block.fields) ?? block.opcode;
    const targetId = owner.isStage ? null : owner.id;
    // Monitors with the same id share one block, so an existing one only has its state updated.
    const present = runtime.monitorBlocks.getBlock(block.id);
    const state = {isMonitored: Boolean(watcher.visible), targetId};
    if (present) {
      Object.assign(present, state);
    } else {
      Object.assign(block, state, {topLevel: true, x: 0, y: 0});
      for (const inner of converter.blocks) if (inner.parent === madeId) inner.parent = block.id;
      runtime.monitorBlocks.createBlocks(converter.blocks);
    }
    runtime.requestAddMonitor(
      new MonitorRecord({
        id: block.id,
        targetId,
        spriteName: owner.isStage ? null : owner.getName(),
        opcode: block.opcode,
        params: runtime.monitorBlocks._getBlockParams(block),
        value: '',
        mode: isList ? 'list' : MODES[watcher.mode],
        sliderMin: watcher.sliderMin,
        sliderMax: watcher.sliderMax,
        isDiscrete: watcher.isDiscrete,
        x: watcher.x,
        y: watcher.y,
        width: watcher.width,
        height: watcher.height,
        visible: watcher.visible
      })
    );
  }
}

/** Variables that no object lists belong to the one whose scripts set them, and to each of its clones. */
function declareUsed({id: targetId, blocks, variables}: DrawableTarget): void {
  // Each id comes with its references; the first is enough to learn name and type.
  for (const [id, [{referencingField, type}]] of Object.entries(blocks.getAllVariableAndListReferences())) {
    // An id that starts with another target's belongs there, and message ids start with neither.
    if (!id.startsWith(`${targetId}-`) || Object.hasOwn(variables, id)) continue;
    variables[id] = new Variable(id, String(referencingField.value), type);
  }
}

/** Translated projects name their stage in their own language. */
function nameStage(stage: Json): void {
  // The monitors are compared with the old name, so this loop has to run before objName is
  // overwritten. Both changes are made in the JSON itself.
  for (const child of stage.children ?? []) {
    if (!('objName' in child) && child.target === stage.objName) child.target = 'Stage';
  }
  stage.objName = 'Stage';
}

/**
 * Copies position, look and sound settings to the target; a value that is missing or unusable
 * leaves the target's default in place.
 */
function readState(target: DrawableTarget, object: Json): void {
  // Files hold texts, nothing and no number where numbers belong.
  const take = (key: string, set: (value: number) => void): void => {
    // Number(null) would be 0 and pass as a real value, hence NaN. A text such as "12" counts as
    // 12.
    const value = object[key] === null ? NaN : Number(object[key]);
    if (Number.isFinite(value)) set(value);
  };
  take('scratchX', x => {
    target.x = x;
  });
  take('scratchY', y => {
    target.y = y;
  });
  take('direction', direction => {
    // Brings the angle into the range from -179 to 180; 270 becomes -90.
    target.direction = wrapClamp(direction, -179, 180);
  });
  take('scale', scale => {
    target.size = scale * 100;
  });
  take('currentCostumeIndex', index => {
    // With two costumes an index of 5 becomes 1. An empty list would make the upper bound -1, so
    // it is held at 0.
    target.currentCostume = clamp(Math.floor(index), 0, Math.max(0, (object.costumes?.length ?? 0) - 1));
  });
  take('tempoBPM', tempo => {
    target.tempo = tempo;
  });
  take('videoAlpha', alpha => {
    // Opacity from 0 to 1 turns into transparency in percent: 0.25 gives 75.
    target.videoTransparency = 100 - 100 * alpha;
  });
  take('indexInLibrary', index => {
    // Kept on the target just until deserialize has sorted by it.
    target.targetPaneOrder = index;
  });
  if (Object.hasOwn(object, 'isDraggable')) target.draggable = Boolean(object.isDraggable);
  if (Object.hasOwn(object, 'visible')) target.visible = Boolean(object.visible);
  const {rotationStyle} = object;
  if (Object.hasOwn(ROTATION_STYLES, rotationStyle)) target.rotationStyle = ROTATION_STYLES[rotationStyle];
  if (object.info && Object.hasOwn(object.info, 'videoOn')) target.videoState = object.info.videoOn ? 'on' : 'off';
}
