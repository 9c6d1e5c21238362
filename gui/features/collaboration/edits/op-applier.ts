import {base64ToUint8Array} from '../../../../common/base64';
import {ownValue} from '../../../../common/empty-record';
import {createLogger} from '../../../../common/logger';
import {unusedName} from '../../../../common/names';
import {changesScripts, isScriptEdit, readEventRecord} from '../../../../platform/block-editor';
import {eventToBlocks} from '../../../../project/block-xml';
import type {DrawableTarget, SpriteInfo} from '../../../../project/drawable-target';
import type {AssetRecord, BlockRecord, CostumeRecord, SoundRecord} from '../../../../project/records';
import {renewProjectOptions} from '../../../../vm/engine/project-options';
import type {PlacedBlocks} from '../../../../vm/operations/blocks';
import {originalsOf} from '../../../../vm/operations/originals';
import type {Restore, VM} from '../../../../vm/virtual-machine';
import type {BlockEvent, OpPayloads, OpType} from '../protocol/envelope';
import {joinPictures, type PictureUpdate} from './drawn-together';
import {findItem, itemsOf, type ItemKind} from './find-item';
import {givenName} from './item-names';
import {joinComment} from './join-comments';
import {OwnEdits, type OtherOp, type OwnOp} from './own-edits';
import type {RoomNames} from './room-names';
import type {Applier} from '../sessions/session';
import {stateEvents, variableKey, type SharedState} from './shared-state';

const log = createLogger('collaboration');

/** What another member has deleted. */
export interface Deleted {
  kind: 'sprite' | ItemKind;
  targetId: string;
  /** Among the costumes or sounds. */
  index?: number;
  name: string;
  /** Who did it. */
  clientId?: string;
}

export interface ApplierOptions {
  vm: VM;
  shared: SharedState;
  /** Not at the host, whose names are the room's. */
  names: RoomNames | null;
  /** The file of a costume, a sound or a font, which has come before the edit that needs it. */
  createAsset(md5ext: string): Promise<AssetRecord | null>;
  /** The user has the costumes of this target open, and must not be led to another one. */
  isDrawing(targetId: string): boolean;
  /** Deletes it by `remove`, which answers how to bring it back. The user may be working in it. */
  delete(deleted: Deleted, remove: () => Restore | null): unknown;
  /** Asks the user first, so that it may take long. */
  loadExtension(address: string): void;
  /** Tells the room what has been done here by now: it was done before the edit that comes. */
  tellOwnEdits(): void;
  /** Resolves when bitmaps that were painted here have been told, too: they are encoded first. */
  tellBitmaps(): Promise<unknown>;
}
type Apply<Type extends OpType> = (
  payload: OpPayloads[Type],
  options: ApplierOptions,
  op: Pick<OtherOp, 'blocks' | 'clientId'>
) => unknown;

/**
 * Names of edits that need a thing to be there: those of a target's own, and those of its costumes and sounds. Two may
 * delete the same.
 */
const needsTarget = /^(target-update|sprite-rename|(costume|sound)-(?!add|delete))/;

export class OpApplier implements Applier {
  readonly #options: ApplierOptions;
  readonly own: OwnEdits;
  /** The user has opened another project here, for which the edits of others are not meant. */
  isElsewhere = false;
  #queue: Promise<unknown> = Promise.resolve();
  #waiting = 0;
  /** Edits of others whose turn has come, oldest first. */
  #coming: OtherOp[] = [];

  constructor(options: ApplierOptions) {
    this.#options = options;
    this.own = new OwnEdits(options.vm, op => (appliers[op.type] as Apply<OpType>)(op.payload, options, op));
  }

  tellOwnEdits(): void {
    this.#options.tellOwnEdits();
  }

  joinPictures(present: PictureUpdate, next: PictureUpdate): PictureUpdate | Promise<PictureUpdate> {
    const {vm, createAsset} = this.#options;
    return joinPictures(present, next, vm, createAsset);
  }

  addOwn(op: OwnOp): void {
    if (this.isIdle) this.own.forgetOrdered();
    this.own.add(op);
  }

  /** Whether the project has all edits that came. */
  get isIdle(): boolean {
    return this.#waiting === 0;
  }

  async whenIdle(): Promise<void> {
    while (!this.isIdle) await this.#queue.catch(() => {});
  }

  get firstWaiting(): number | null {
    return this.#coming[0]?.seq ?? null;
  }

  isStage(targetId: string): boolean {
    return this.#options.vm.runtime.getTargetForStage()?.id === targetId;
  }

  findFreeName(type: OpType, payload: OpPayloads[OpType]): string {
    const {targetId, item} = payload as {targetId: string; item?: string};
    const {runtime} = this.#options.vm;
    const kind = type.split('-')[0];
    const isSprite = kind === 'sprite';
    const target = runtime.getTargetById(targetId);
    const present = isSprite
      ? originalsOf(runtime).flatMap(other => (other === target ? [] : other.getName()))
      : itemsOf(target, kind as ItemKind).map(({name}) => name);
    const coming = this.#coming.filter(
      op => op.type.startsWith(kind) && ((op.payload as {targetId: string}).targetId === targetId) !== isSprite
    );
    const names = [...present, ...coming.map(op => givenName(op.type, op.payload))];
    return unusedName(givenName(type, payload)!, names.filter(name => name !== undefined && name !== item) as string[]);
  }

  validate<Type extends OpType>(type: Type, payload: OpPayloads[Type]): OtherOp['blocks'] {
    if (type === 'block-event') return eventToBlocks((payload as OpPayloads['block-event']).event as {xml?: string});
    // What is missing may be on its way: a sprite takes a while to load, and its author works on with it.
    if (!this.isIdle || !needsTarget.test(type)) return undefined;
    const {targetId, index, oldIndex = index, item} = payload as Record<string, any>;
    const target = this.#options.vm.runtime.getTargetById(targetId);
    if (!target) throw new Error(`no such target: ${targetId}`);
    if (oldIndex === undefined) return undefined;
    const kind = type.split('-')[0] as ItemKind;
    if (findItem(itemsOf(target, kind), oldIndex, item) < 0) throw new Error(`no such ${kind}: ${item ?? oldIndex}`);
    return undefined;
  }

  /** Strictly one after another: a sprite may take a while to load, and the next edit is one of it. */
  apply(op: OtherOp, findLater: () => readonly OwnOp[] = () => []): Promise<unknown> {
    const {vm, tellOwnEdits} = this.#options;
    this.#coming.push(op);
    tellOwnEdits();
    const done = this.run(() => {
      if (this.isElsewhere) return undefined;
      tellOwnEdits();
      // The user trusted the project as it was, without this.
      vm.runtime._vnProjectTrusted = false;
      // An own picture that comes later has all of the costume. It comes back with what is missing in it.
      if (op.type === 'costume-update')
        return updateCostume(op.payload as PictureUpdate, this.#options, () => findLater().length > 0);
      const result = vm.withChangeSource('replay', () => this.own.do(op));
      const redo = (): unknown =>
        vm.withChangeSource('replay', () => {
          // Some edits say so themselves, but what arranges the stage does not.
          vm.runtime.emitProjectChanged();
          return Promise.allSettled(findLater().map(async later => this.own.do({...later, seq: Infinity})));
        });
      // At once: the user may go on with what is there.
      return result instanceof Promise ? result.then(redo) : redo();
    });
    return done.finally(() => {
      this.#coming = this.#coming.filter(other => other !== op);
    });
  }

  run(work: () => unknown): Promise<unknown> {
    this.#waiting++;
    const done = this.#queue
      .catch(() => {})
      .then(work)
      .finally(() => this.#waiting--);
    this.#queue = done;
    return done;
  }
}

function withTarget(vm: VM, id: string | undefined, use: (target: DrawableTarget) => unknown): unknown {
  const target = vm.runtime.getTargetById(id ?? null);
  return target ? use(target) : undefined;
}

/** For edits of one costume or sound: its present place, if it still is there. */
function withItem(
  kind: ItemKind,
  {vm, names}: ApplierOptions,
  payload: {targetId: string; index: number; item?: string},
  use: (index: number, target: DrawableTarget) => unknown
): unknown {
  return withTarget(vm, payload.targetId, target => {
    const at = names?.find(kind, payload) ?? findItem(itemsOf(target, kind), payload.index, payload.item);
    return at < 0 ? undefined : use(at, target);
  });
}

const appliers: {readonly [Type in OpType]: Apply<Type>} = {
  'block-event': applyBlockEvent,

  'blocks-share': ({targetId, blocks}, {vm}) => {
    const {blocks: added = [], frames = []} = structuredClone(
      Array.isArray(blocks) ? {blocks} : blocks
    ) as Partial<PlacedBlocks>;
    const target = vm.runtime.getTargetById(targetId);
    if (target) useNamesakes(added, target);
    vm.replayScripts({blocks: added, frames}, targetId);
  },

  'target-update': ({targetId, props}, {vm}) =>
    withTarget(vm, targetId, target => {
      // Also while the user holds the sprite, who may let go of it outside of the stage.
      target.postSpriteInfo({...(props as SpriteInfo), force: true});
      vm.runtime.requestTargetsUpdate(target);
    }),

  'sprite-add': async ({targetId, spriteJson}, {vm, names, shared, createAsset}) => {
    const present = vm.runtime.getTargetById(targetId);
    if (present) {
      // It is ours, and somebody else's came before it.
      const originals = originalsOf(vm.runtime);
      vm.reorderTarget(originals.indexOf(present), originals.length - 1);
      present.goToFront();
      return;
    }
    const sprite = typeof spriteJson === 'string' ? JSON.parse(spriteJson) : structuredClone(spriteJson);
    const entries = [sprite.costumes, sprite.sounds];
    if (!entries.every(Array.isArray)) throw new Error('A sprite without lists of costumes and sounds');
    await Promise.all(
      entries.flat().map(async entry => {
        const asset = entry.md5ext && (await createAsset(entry.md5ext));
        if (asset) entry.asset = asset;
      })
    );
    for (const id of Object.keys({...sprite.variables, ...sprite.lists})) shared.note(variableKey(targetId, id), '');
    for (const {family, fallback, md5ext} of sprite.customFonts ?? [])
      shared.note(`font ${family}`, `${fallback} ${md5ext}`);
    await vm.withChangeSource('replay', () => {
      names?.freeSpriteName(targetId, sprite.name);
      return vm.addSprite(sprite, {id: targetId});
    });
    // The user may have given the name to another one while this one was loaded.
    if (names && vm.runtime.getTargetById(targetId)?.getName() !== sprite.name)
      vm.withChangeSource('replay', () => {
        names.freeSpriteName(targetId, sprite.name);
        vm.renameSprite(targetId, sprite.name);
      });
  },
  'sprite-delete': ({targetId}, options, {clientId}) => {
    const {vm} = options;
    return withTarget(vm, targetId, target =>
      options.delete({kind: 'sprite', targetId, name: target.getName(), clientId}, () =>
        vm.runtime.getTargetById(targetId) ? vm.deleteSprite(targetId) : null
      )
    );
  },
  'sprite-rename': ({targetId, name}, {vm, names}) =>
    withTarget(vm, targetId, () => {
      if (names?.isSpriteNamedHere(targetId)) return;
      names?.freeSpriteName(targetId, name);
      vm.renameSprite(targetId, name);
    }),
  'sprite-reorder': ({targetId, newIndex}, {vm}) =>
    withTarget(vm, targetId, target => vm.reorderTarget(originalsOf(vm.runtime).indexOf(target), newIndex)),

  'costume-add': async ({targetId, costume, index}, {vm, names, createAsset, isDrawing}) => {
    const {md5} = costume as unknown as CostumeRecord;
    const asset = await createAsset(md5);
    await withTarget(vm, targetId, async target => {
      const record = {...costume, ...(asset && {asset})};
      const isWorn = !isDrawing(targetId);
      await vm.withChangeSource('replay', () => vm.addCostume(md5, record, targetId, null, isWorn));
      names?.note('costume', targetId, target.getCostumes().at(-1)!, String(costume.name));
      const last = target.getCostumes().length - 1;
      if (index !== undefined && index < last)
        vm.withChangeSource('replay', () => void vm.reorderCostume(targetId, last, index));
    });
  },
  'costume-delete': (payload, options, op) => deleteItem('costume', options, payload, op),
  'costume-rename': (payload, options) => renameItem('costume', options, payload),
  'costume-select': (payload, options) =>
    withItem('costume', options, payload, index => {
      if (!options.isDrawing(payload.targetId)) options.vm.selectCostume(index, payload.targetId);
    }),
  'costume-reorder': ({oldIndex: index, newIndex, ...payload}, options) =>
    withItem('costume', options, {...payload, index}, at => options.vm.reorderCostume(payload.targetId, at, newIndex)),
  'costume-duplicate': (payload, options) =>
    withItem('costume', options, payload, index => options.vm.duplicateCostume(index, payload.targetId)),
  'costume-update': (payload, options) => updateCostume(payload, options),

  'sound-add': async ({targetId, sound, index}, {vm, names, createAsset}) => {
    const asset = await createAsset((sound as unknown as SoundRecord).md5);
    await withTarget(vm, targetId, async target => {
      await vm.withChangeSource('replay', () => vm.addSound({...sound, ...(asset && {asset})}, targetId));
      names?.note('sound', targetId, target.getSounds().at(-1)!, String(sound.name));
      const last = target.getSounds().length - 1;
      if (index !== undefined && index < last)
        vm.withChangeSource('replay', () => void vm.reorderSound(targetId, last, index));
    });
  },
  'sound-delete': (payload, options, op) => deleteItem('sound', options, payload, op),
  'sound-rename': (payload, options) => renameItem('sound', options, payload),
  'sound-reorder': ({oldIndex: index, newIndex, ...payload}, options) =>
    withItem('sound', options, {...payload, index}, at => options.vm.reorderSound(payload.targetId, at, newIndex)),
  'sound-duplicate': (payload, options) =>
    withItem('sound', options, payload, index => options.vm.duplicateSound(index, payload.targetId)),
  'sound-update': updateSound,

  'extension-load': ({extensionId}, {loadExtension}) => loadExtension(extensionId),
  'extension-remove': ({extensionId}, {vm}) => {
    if (vm.extensionManager.isExtensionLoaded(extensionId)) vm.removeExtensions([extensionId]);
  },
  'extension-reorder': ({extensionId, newIndex}, {vm: {extensionManager}}) => {
    const at = [...extensionManager._loadedExtensions.keys()].indexOf(extensionId);
    if (at >= 0) extensionManager.reorderExtension(at, newIndex);
  }
};

function applyBlockEvent(
  {event, targetId}: OpPayloads['block-event'],
  options: ApplierOptions,
  {blocks}: Pick<OtherOp, 'blocks'>
): unknown {
  const {vm, shared, createAsset} = options;
  const {runtime} = vm;
  if (isScriptEdit(event)) {
    // A click runs a script, and a drop goes where this user's pointer is. Both are for whoever makes them.
    if (!changesScripts(event)) return undefined;
    const target =
      runtime.getTargetById(targetId ?? null) ??
      runtime.targets.find(one => one.isOriginal && one.getName() === (event as BlockEvent).targetName) ??
      // Whoever deleted the sprite has not deleted the variables of all sprites that were made in it.
      (event.type.startsWith('var_') ? runtime.getTargetForStage() : null);
    if (!target) return undefined;
    if (event.type === 'create') {
      const created = blocks ?? eventToBlocks(event as {xml?: string});
      useNamesakes(created, target);
      vm.replayScripts({blocks: created, frames: []}, target.id);
      return undefined;
    }
    const edit = readEventRecord(event as Parameters<typeof readEventRecord>[0]);
    shared.noteVariable(edit, target.id);
    // A menu gives only the id.
    if (edit.type === 'change') edit.newValue = shared.namesakes.get(String(edit.newValue)) ?? edit.newValue;
    if (edit.type === 'comment_change')
      edit.newContents_ = joinComment(edit, ownValue(target.comments, edit.commentId)?.text);
    const isText = /^comment_(create|change)$/.test(edit.type);
    const before = isText ? runtime.findProjectOptionsComment()?.text : null;
    vm.replayScripts(edit, target.id);
    if (edit.type === 'var_create' && !target.lookupVariableById(edit.varId)) {
      const namesake = target.lookupVariableByNameAndType(edit.varName, edit.varType);
      if (namesake) shared.namesakes.set(edit.varId, namesake.id);
    }
    if (isText && runtime.findProjectOptionsComment()?.text !== before) renewProjectOptions(runtime);
    return undefined;
  }
  const {type} = event as {type: keyof typeof stateEvents};
  if (Object.hasOwn(stateEvents, type)) return stateEvents[type](event, vm, shared, createAsset);
  log.warn(`An edit of an unknown kind is passed over: ${type}`);
  return undefined;
}

/** Two may have created a variable under one name at the same moment. There is one, which both mean. */
function useNamesakes(blocks: readonly BlockRecord[], target: DrawableTarget): void {
  const owners = [target, target.runtime.getTargetForStage()!];
  for (const field of blocks.flatMap(({fields}) => Object.values(fields))) {
    if (!field.id || target.lookupVariableById(field.id)) continue;
    const seen = owners.flatMap(({variables}) => Object.values(variables));
    const namesake = seen.find(({type, name}) => type === field.variableType && name === field.value);
    if (namesake) field.id = namesake.id;
  }
}

function deleteItem(
  kind: ItemKind,
  options: ApplierOptions,
  payload: OpPayloads['costume-delete'],
  {clientId}: Pick<OtherOp, 'clientId'>
): unknown {
  const {vm} = options;
  const {targetId} = payload;
  return withItem(kind, options, payload, (index, target) => {
    const item = itemsOf(target, kind)[index];
    return options.delete({kind, targetId, index, name: item.name, clientId}, () => {
      // The user may have moved it meanwhile.
      const at = itemsOf(target, kind).indexOf(item);
      return kind === 'costume' ? vm.deleteCostume(at, targetId) : vm.deleteSound(at, targetId);
    });
  });
}

function renameItem(kind: ItemKind, options: ApplierOptions, payload: OpPayloads['costume-rename']): unknown {
  const {vm, names} = options;
  const {targetId, name} = payload;
  return withItem(kind, options, payload, (index, target) => {
    const item = itemsOf(target, kind)[index];
    if (!names?.isNamedHere(item)) {
      if (kind === 'costume') vm.renameCostume(index, name, targetId);
      else vm.renameSound(index, name, targetId);
    }
    names?.note(kind, targetId, item, name);
  });
}

/** A picture as its author's editor encoded it, so that everybody has the same file. */
function updateCostume(payload: PictureUpdate, options: ApplierOptions, isOver = () => false): unknown {
  const {vm, createAsset, tellBitmaps} = options;
  const {isVector, svg, bitmapData, bitmapResolution = 2, rotationCenterX: x = 0, rotationCenterY: y = 0} = payload;
  return withItem('costume', options, payload, async (place, target) => {
    const costume = target.getCostumes()[place];
    const [file] = payload.assetRefs ?? [];
    const data = file
      ? (await createAsset(file))?.data
      : isVector
        ? new TextEncoder().encode(svg)
        : base64ToUint8Array(bitmapData!.split(',')[1] ?? '');
    if (!data) throw new Error(`No file ${file}`);
    const picture = isVector ? null : await toCanvas(data);
    await tellBitmaps();
    // The user may have moved or deleted it meanwhile.
    const index = target.getCostumes().indexOf(costume);
    if (index < 0 || isOver()) return;
    vm.withChangeSource('replay', () => {
      if (picture) vm.updateBitmap(index, picture, x, y, bitmapResolution, target.id, data);
      else vm.updateSvg(index, new TextDecoder().decode(data), x, y, target.id);
    });
  });
}

async function toCanvas(png: Uint8Array): Promise<HTMLCanvasElement> {
  const image = await createImageBitmap(new Blob([png as BlobPart], {type: 'image/png'}));
  const canvas = document.createElement('canvas');
  Object.assign(canvas, {width: image.width, height: image.height});
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  image.close();
  return canvas;
}

function updateSound(payload: OpPayloads['sound-update'], options: ApplierOptions): unknown {
  const {vm, createAsset} = options;
  const {numberOfChannels, length, sampleRate, channels} = payload.audioData;
  const {audioEngine} = vm.runtime;
  return withItem('sound', options, payload, async (place, target) => {
    const sound = target.getSounds()[place];
    const [file] = payload.assetRefs ?? [];
    const asset = file ? await createAsset(file) : null;
    if (file && !asset) throw new Error(`No file ${file}`);
    if (!audioEngine) return;
    const buffer = asset
      ? await audioEngine.decodeSoundBuffer({data: asset.data, name: payload.item ?? '', md5: file, format: ''})
      : new AudioBuffer({numberOfChannels, length: Math.max(1, length), sampleRate});
    if (!asset) channels.forEach((samples, i) => buffer.copyToChannel(Float32Array.from(samples), i));
    // The user may have moved or deleted it meanwhile.
    const index = target.getSounds().indexOf(sound);
    vm.withChangeSource('replay', () => vm.updateSoundBuffer(index, buffer, asset && {asset}, target.id));
  });
}
