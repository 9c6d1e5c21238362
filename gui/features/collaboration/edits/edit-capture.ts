/*
 * Turns what the user does to the project in this page into messages for the other members of the
 * room. The constructor hangs handlers on the VM's operations and events, and these report a
 * change when its source is 'user', so that a replayed edit is not sent out again. Script edits,
 * painted bitmaps, sprite moves and variable values wait in outboxes for a moment. Other messages
 * go through `#send`, which first flushes the waiting scripts and moves, so that a message never
 * overtakes them. When another project is loaded, what waits is dropped.
 */
import type {Stop} from '../../../../common/event-emitter';
import type {NamedPoint} from '../../../../common/named-point';
import {clamp} from '../../../../common/numbers';
import {changesScripts} from '../../../../platform/block-editor';
import type {DrawableTarget} from '../../../../project/drawable-target';
import type {CostumeRecord, SoundRecord} from '../../../../project/records';
import {toSavable} from '../../../../serialization/sb3/savable';
import {projectOptionsEdits} from '../../../../vm/engine/project-options';
import {originalsOf} from '../../../../vm/operations/originals';
import {commentEdit} from '../../../../vm/operations/blocks';
import type {VM} from '../../../../vm/virtual-machine';
import type {OpPayloads, OpType} from '../protocol/envelope';
import {itemsOf} from './find-item';
import type {OwnEdits} from './own-edits';
import {MAX_PICTURE} from '../protocol/payload-checks';
import {findVectorChanges} from './drawn-together';
import {PaintedBitmaps} from './painted-bitmaps';
import {ScriptOutbox} from './script-outbox';
import type {SharedState, Submit} from './shared-state';

/** While a sprite is dragged, so often others hear of its place. */
const DRAG_PAUSE = 100;

export interface CaptureOptions {
  vm: VM;
  shared: SharedState;
  submit: Submit;
  /**
   * Is told of a script edit before it is carried out, and emptied when the project is replaced.
   */
  own: OwnEdits;
  /** The user opens another project, in the room's place, or this one after a change of its text: `load` does so. */
  openProject(load: () => Promise<void>, isSame: boolean): Promise<void>;
}

/** Hears every edit that the user makes in this page, wherever it is made, and hands it on for the others. */
export class EditCapture {
  readonly #vm: VM;
  readonly #shared: SharedState;
  readonly #submit: Submit;
  readonly #own: OwnEdits;
  /**
   * Gets the `flush` of this class as its callback, so that a call from there sends state changes
   * and moves along with the scripts.
   */
  readonly #scripts: ScriptOutbox;
  readonly #bitmaps: PaintedBitmaps;
  /**
   * Undo the subscriptions made in the constructor.
   */
  readonly #stops: Stop[];
  /** Sprites that were moved or turned, with what is new of them. */
  readonly #moved = new Map<string, Record<string, unknown>>();
  /** Variables that the user has set, by id. */
  readonly #values = new Map<string, {targetId: string; value: unknown}>();
  /**
   * One timer for both moves and values. It must be undefined whenever none is running, because
   * `??=` starts a new one only then.
   */
  #dragTimer?: ReturnType<typeof setTimeout>;

  constructor({vm, shared, submit, own, openProject}: CaptureOptions) {
    this.#vm = vm;
    this.#own = own;
    this.#shared = shared;
    this.#submit = submit;
    this.#scripts = new ScriptOutbox(vm, submit, () => this.flush());
    this.#bitmaps = new PaintedBitmaps(vm, update => this.#send('costume-update', update));
    const {points} = vm;
    const tellState = (): void => this.#tellState();
    const {fontManager, assetManager, sequencer} = vm.runtime;
    this.#stops = [
      points.editScript.before((edit, targetId = vm.editingTarget?.id) => {
        // Runs ahead of the edit, while the handler below runs after it: the edit is expected
        // first and queued for sending once it is done.
        if (this.#isOwn && targetId && changesScripts(edit)) own.expect(edit, targetId);
      }),
      points.editScript.after((_, edit, targetId = vm.editingTarget?.id) => {
        if (!this.#isOwn || !targetId) return;
        shared.noteVariable(edit, targetId);
        this.#scripts.add(edit, targetId);
      }),
      ...this.#captureSprites(),
      ...this.#captureMedia('costume'),
      ...this.#captureMedia('sound'),
      ...this.#capturePictures(),
      this.#watch(points.shareBlocks, (_, targetId) => placed => {
        if (!placed) return;
        // Blocks know their comments only once these are there.
        const blocks = placed.blocks.map(({comment, ...block}) => block);
        // Cloned, so that later changes to the live blocks cannot alter the message. It is
        // submitted before the comments below are queued, since these refer to its blocks.
        this.#send('blocks-share', {targetId, blocks: structuredClone({blocks, frames: placed.frames})});
        for (const comment of placed.comments ?? []) this.#scripts.add(commentEdit(comment), targetId);
      }),
      this.#watch(
        points.updateGlobalProcedure,
        (oldCode, mutation) => () => this.#send('block-event', {event: {type: 'global_procedure', oldCode, mutation}})
      ),
      this.#watch(points.setVariableValue, (targetId, varId, value) => isDone => {
        if (isDone) this.#noteValue(targetId, varId, value);
      }),
      this.#watch(points.editMonitor, edit => () => {
        if (edit.type === 'change' && edit.element === 'checkbox') this.#sendShown(edit.blockId, edit.newValue);
      }),
      this.#watch(points.changeMonitor, (monitorId, {visible, ...change}) => () => {
        // Visibility has a message of its own. A change of `{visible: false}` alone leaves
        // `change` without keys, so nothing more follows; other properties go out as
        // `monitor_changed`.
        if (visible !== undefined) this.#sendShown(monitorId, visible);
        if (Object.keys(change).length)
          this.#send('block-event', {event: {type: 'monitor_changed', monitorId, change}});
      }),
      this.#watch(points.storeProjectOptions, () => () => this.#sendOptions()),
      this.#watch(vm.extensionManager.points.reorder, (from, newIndex) => {
        // Read before the move, as `from` counts in the old order. With a, b, c and `from` 2 this
        // is c; once c stands first, index 2 would give b. An index out of range gives undefined,
        // and nothing is sent.
        const extensionId = [...vm.extensionManager._loadedExtensions.keys()][from];
        return () => extensionId && this.#send('extension-reorder', {extensionId, newIndex});
      }),
      points.loadProject.instead(async (goOn, input, options) => {
        // The order matters: waiting edits are dropped while the old project is still open, and
        // the shared state learns only when the new one has been loaded.
        const load = async (): Promise<void> => {
          this.forget();
          await goOn(input, options);
          shared.learn();
        };
        // A load that comes from the collaboration itself runs directly. For others `openProject`
        // decides when `load` runs; without options the project counts as a different one.
        await (options?.cause === 'collaboration' ? load() : openProject(load, options?.isSameProject ?? false));
      }),
      vm.runtime.listen('SPRITE_INFO_CHANGED', (target, changes) => this.#noteMove(target, changes)),
      vm.runtime.listen('EXTENSION_ADDED', tellState),
      vm.runtime.listen('EXTENSION_REMOVED', tellState),
      vm.runtime.listen('VARIABLE_RETURNED', tellState),
      vm.listen('workspaceUpdate', tellState),
      fontManager.listen('change', tellState),
      assetManager.listen('change', () => {
        // While a thread is being executed, the change comes from a running script and not from an
        // edit, so it is not told as one.
        if (sequencer.activeThread) shared.learnFiles();
        else this.#tellState();
      })
    ];
  }

  /**
   * Changes carried out under another source, such as 'replay', pass through the same operations
   * and must not be reported.
   */
  get #isOwn(): boolean {
    return this.#vm.changeSource === 'user';
  }

  /** Whether the others have been told of everything. */
  get isEmpty(): boolean {
    // All four outboxes count. `isSettled` relies on this before a digest of the project is taken,
    // as an edit still waiting here would make the copies differ.
    return this.#scripts.isEmpty && this.#bitmaps.isEmpty && this.#moved.size === 0 && this.#values.size === 0;
  }

  /** Resolves when painted bitmaps have been sent, which takes a moment. */
  tellBitmaps(): Promise<unknown> {
    // `flush` does not cover bitmaps, so a caller that needs them sent has to wait for this as
    // well.
    return this.#bitmaps.whenSent();
  }

  /** Sends at once what waits. */
  flush(): void {
    if (!this.#isOwn) return;
    // Moves and values go last, even those made before a script edit that goes out with them.
    this.#shared.tellChanges(this.#submit);
    this.#scripts.flush();
    this.#sendMoves();
  }

  /** What waits belongs to a project that is being replaced. */
  forget(): void {
    this.#own.forget();
    this.#scripts.clear();
    this.#moved.clear();
    this.#values.clear();
    clearTimeout(this.#dragTimer);
    // Clearing alone would leave the old handle in place, and `??=` would then never start another
    // timer.
    this.#dragTimer = undefined;
  }

  stop(): void {
    // There is no way to start again: the subscriptions are made in the constructor only.
    this.forget();
    for (const stop of this.#stops) stop();
  }

  #tellState(): void {
    // The one who is told of a change comes after it, and so does what follows from it.
    if (this.#isOwn) this.#shared.tellChanges(this.#submit);
  }

  #send<Type extends OpType>(type: Type, payload: OpPayloads[Type]): void {
    // Keeps the order of edits. A move that is still waiting when its sprite is deleted goes out
    // before `sprite-delete`, not after it.
    this.flush();
    this.#submit(type, payload);
  }

  /**
   * Hears an operation that the user has asked for. `begin` is called before it, and what it answers when it is done.
   */
  #watch<F extends (...args: any[]) => any>(
    point: NamedPoint<F>,
    begin: (...args: Parameters<F>) => (result: Awaited<ReturnType<F>>) => unknown
  ): Stop {
    // Works in three steps: `begin` sees the state before the operation and may keep an old name
    // or index, `goOn` carries the operation out, and the function that `begin` returned gets the
    // result. If the operation throws or its promise rejects, that function is not called and
    // nothing is reported.
    return point.instead((goOn, ...args) => {
      if (!this.#isOwn) return goOn(...args);
      const end = begin(...args);
      const result = goOn(...args);
      // A synchronous operation has to stay synchronous for its caller, so its result is not
      // wrapped in a promise.
      if (!(result instanceof Promise)) {
        end(result);
        return result;
      }
      return result.then(value => {
        end(value);
        return value;
      }) as ReturnType<F>;
    });
  }

  // Sprites

  #captureSprites(): Stop[] {
    const {runtime, points} = this.#vm;
    const add = (target: DrawableTarget): void => {
      const spriteJson = JSON.parse(this.#vm.toJSON(target.id, {wholeBlocks: true}));
      // Of a file that was missing here already, nobody needs to be asked.
      const files = [...target.getCostumes(), ...target.getSounds()].flatMap(({asset, md5}) => (asset ? md5 : []));
      // Costumes and sounds may share a file; the set names each file once.
      this.#send('sprite-add', {targetId: target.id, spriteJson, assetRefs: [...new Set(files)]});
    };
    return [
      this.#watch(points.addSprite, () => add),
      this.#watch(points.duplicateSprite, () => copy => {
        // The copy has to exist for the others before its layer can be set.
        add(copy);
        this.#sendLayer(copy.id);
      }),
      this.#watch(points.bringToFront, targetId => () => {
        const target = runtime.getTargetById(targetId);
        if (target && !this.#isPlayed(target)) this.#sendLayer(targetId);
      }),
      this.#watch(points.putBackSprite, restored => () => {
        this.#sendLayer(restored.id);
        this.#sendMonitors(restored);
      }),
      this.#watch(points.deleteSprite, targetId => restore => restore && this.#send('sprite-delete', {targetId})),
      this.#watch(points.renameSprite, targetId => () => {
        // Read back from the sprite after the renaming, so that the others get the name it really
        // has and not the one asked for.
        const name = runtime.getTargetById(targetId)?.getName();
        if (name) this.#send('sprite-rename', {targetId, name});
      }),
      this.#watch(points.reorderTarget, (_, to) => hasMoved => {
        const originals = originalsOf(runtime);
        // Index 0 is the stage's. With four originals, a `to` of 9 becomes 3 and a `to` of 0
        // becomes 1. The list is read after the move, so the sprite that was moved stands at this
        // index.
        const newIndex = clamp(to, 1, originals.length - 1);
        if (hasMoved) this.#send('sprite-reorder', {targetId: originals[newIndex].id, newIndex});
      })
    ];
  }

  /** Running scripts change the order of the others. */
  #sendLayer(spriteId: string): void {
    const {executableTargets} = this.#vm.runtime;
    const at = executableTargets.findIndex(({id}) => id === spriteId);
    // The next original after the sprite, with clones skipped. In the order stage, A, clone of B,
    // C, the answer for A is C. It is undefined when no original follows.
    const behind = executableTargets.slice(at + 1).find(({isOriginal}) => isOriginal)?.id;
    if (at >= 0) this.#send('block-event', {event: {type: 'sprite_layer', spriteId, behind}});
  }

  /** Those that have come back with their sprite. */
  #sendMonitors({id: targetId}: DrawableTarget): void {
    const {runtime} = this.#vm;
    const monitors = runtime
      .getMonitorState()
      .values()
      .filter(monitor => monitor.targetId === targetId);
    // A monitor without a block adds nothing here, because the empty list is flattened away.
    const blocks = monitors.flatMap(({id}) => runtime.monitorBlocks.getBlock(id!) ?? []);
    const event = {type: 'monitors_added' as const, monitors: monitors.map(one => ({...one, value: ''})), blocks};
    if (monitors.length) this.#send('block-event', {event: structuredClone(event)});
  }

  /** In a game that runs, sliders and sprites that can be dragged are the player's, and not everybody's. */
  get #isPlaying(): boolean {
    // Threads that only update a monitor do not count, as they run without any game.
    return this.#vm.runtime.threads.some(({updateMonitor}) => !updateMonitor);
  }

  /** Whether moving the sprite is part of a game. No other copy has the same clones. */
  #isPlayed(target: DrawableTarget): boolean {
    // A clone always counts as played. An original does so only while it is being dragged, is
    // draggable and scripts run; with nothing running, the same drag is an edit.
    return !target.isOriginal || (target === this.#vm._dragTarget && target.draggable && this.#isPlaying);
  }

  #noteMove(target: DrawableTarget, changes: Record<string, unknown>): void {
    if (!this.#isOwn || this.#isPlayed(target)) return;
    const {id} = target;
    // Later changes win over earlier ones of the same property. An x of 10, then an x of 12, then
    // a new direction make one message with x 12 and that direction.
    this.#moved.set(id, {...this.#moved.get(id), ...changes});
    // Later moves do not put the timer off, so a long drag is told about every 100 ms and not only
    // at its end.
    this.#dragTimer ??= setTimeout(() => this.flush(), DRAG_PAUSE);
  }

  #noteValue(targetId: string, varId: string, value: unknown): void {
    // Lists are told even while a game runs; single values are not.
    if (!Array.isArray(value) && this.#isPlaying) return;
    this.#values.set(varId, {targetId, value});
    this.#dragTimer ??= setTimeout(() => this.flush(), DRAG_PAUSE);
  }

  /** Other monitors than those of variables are for whoever looks for a fault. */
  #sendShown(varId: string, isShown: unknown): void {
    // An id that has no monitor block does not match either, and nothing is sent for it.
    if (/^data_(variable|listcontents)$/.test(this.#vm.runtime.monitorBlocks.getBlock(varId)?.opcode ?? ''))
      this.#send('block-event', {event: {type: 'variable_shown', varId, isShown: Boolean(isShown)}});
  }

  #sendMoves(): void {
    clearTimeout(this.#dragTimer);
    this.#dragTimer = undefined;
    // Uses `#submit` and not `#send`: that would call `flush`, which comes back here before the
    // map is cleared, without end.
    for (const [targetId, props] of this.#moved) this.#submit('target-update', {targetId, props});
    this.#moved.clear();
    for (const [varId, {targetId, value}] of this.#values) {
      // Turned into text only now, so of several values set during the pause just the last is
      // serialized.
      const event = {type: 'variable_value' as const, targetId, varId, json: JSON.stringify(toSavable(value))};
      this.#submit('block-event', {event, targetId});
    }
    this.#values.clear();
  }

  // Costumes and sounds

  #captureMedia(kind: 'costume' | 'sound'): Stop[] {
    const {points, runtime} = this.#vm;
    const isCostume = kind === 'costume';
    const owner = (id?: string | null): DrawableTarget | null | undefined =>
      id ? runtime.getTargetById(id) : this.#vm.editingTarget;
    const add = (made: CostumeRecord | SoundRecord | null): void => {
      // Finds the owner by the record itself, after the operation. If nothing was made, `made` is
      // null, no list contains it and no message is sent.
      const target = runtime.targets.find(one => one.isOriginal && itemsOf(one, kind).includes(made!));
      if (!target || !made) return;
      const payload = {
        targetId: target.id,
        index: itemsOf(target, kind).indexOf(made),
        assetRefs: made.asset ? [made.md5] : []
      };
      if (isCostume) this.#send('costume-add', {...payload, costume: recordOf(made as CostumeRecord)});
      else this.#send('sound-add', {...payload, sound: recordOf(made as SoundRecord)});
    };
    /** Of one item: its target, its place and its name, as they were before. */
    const item = (index: number, id?: string | null): {targetId: string; index: number; item: string} | null => {
      const target = owner(id);
      const name = itemsOf(target, kind)[index]?.name;
      // The name goes along with the index because receivers such as `DrawnTogether` go by the
      // name first. Without a target or an item at that place the answer is null.
      return target && name !== undefined ? {targetId: target.id, index, item: name} : null;
    };
    // Both lists must keep the same order, as the five names are assigned by position.
    const [adding, duplicating, deleting, renaming, reordering] = isCostume
      ? [points.addCostume, points.duplicateCostume, points.deleteCostume, points.renameCostume, points.reorderCostume]
      : [points.addSound, points.duplicateSound, points.deleteSound, points.renameSound, points.reorderSound];
    return [
      this.#watch(adding as NamedPoint<(...args: any[]) => any>, () => add),
      this.#watch(duplicating as NamedPoint<(...args: any[]) => any>, () => add),
      this.#watch(deleting, (index, id) => {
        // Looked up before the deletion. After deleting index 1 of a, b, c, that index would name
        // c.
        const deleted = item(index, id);
        return isDone => isDone && deleted && this.#send(`${kind}-delete`, deleted);
      }),
      this.#watch(renaming, (index, _name, id) => {
        const renamed = item(index, id);
        return () => {
          // The message needs both names: `item` holds the old one, taken before, and `name` the
          // new one, taken here.
          const name = itemsOf(owner(id), kind)[index]?.name;
          if (renamed && name) this.#send(`${kind}-rename`, {...renamed, name});
        };
      }),
      this.#watch(reordering, (targetId, oldIndex, newIndex) => {
        // Also read before the move, while `oldIndex` still points at the item.
        const name = itemsOf(owner(targetId), kind)[oldIndex]?.name;
        return hasMoved => hasMoved && this.#send(`${kind}-reorder`, {targetId, oldIndex, newIndex, item: name});
      })
    ];
  }

  #capturePictures(): Stop[] {
    const vm = this.#vm;
    const {points, runtime} = vm;
    const owner = (id?: string | null): DrawableTarget | null =>
      (id ? runtime.getTargetById(id) : vm.editingTarget) ?? null;
    return [
      this.#watch(points.selectCostume, (index, id) => () => {
        const target = owner(id);
        if (target) this.#send('costume-select', {targetId: target.id, index, item: target.getCostumes()[index]?.name});
      }),
      this.#watch(points.updateSvg, (index, svg, rotationCenterX, rotationCenterY, id) => {
        const target = owner(id);
        const costume = target?.getCostumes()[index];
        if (!target || !costume) return () => {};
        // Has to be kept before the update, since the changes are found by comparing the old
        // drawing with the new one.
        const before = costume.asset;
        return () => {
          // For a large drawing the last spread below replaces the text in `svg` with the file's
          // name and lists that file in `assetRefs`. `costume.md5` is read after the update, to
          // name the new file.
          const isLarge = svg.length > MAX_PICTURE;
          const drawn = {svg, rotationCenterX, rotationCenterY};
          this.#send('costume-update', {
            targetId: target.id,
            index,
            item: costume.name,
            isVector: true,
            ...drawn,
            changes: before?.dataFormat === 'svg' ? findVectorChanges(before, drawn) : undefined,
            ...(isLarge && {svg: costume.md5, assetRefs: [costume.md5]})
          });
        };
      }),
      this.#watch(points.updateBitmap, (index, bitmap, _x, _y, _resolution, id) => {
        const target = owner(id);
        const costume = target?.getCostumes()[index];
        if (!target || !costume) return () => {};
        // A copy, because the update may write into the record itself, and the old fields are
        // needed to tell what was painted.
        const before = {...costume};
        return () => this.#bitmaps.add(target, costume, before, bitmap);
      }),
      this.#watch(points.updateSoundBuffer, (index, buffer, _encoded, id) => () => {
        // Looked up after the update, so that `md5` names the file with the new sound.
        const target = owner(id);
        const sound = target?.getSounds()[index];
        if (!target || !sound) return;
        const {numberOfChannels, length, sampleRate} = buffer;
        this.#send('sound-update', {
          targetId: target.id,
          index,
          item: sound.name,
          // The samples themselves would be some hundred times as long as the file.
          audioData: {numberOfChannels, length, sampleRate, channels: []},
          assetRefs: [sound.md5]
        });
      })
    ];
  }

  /** They stand in a comment of the stage. */
  #sendOptions(): void {
    const {runtime} = this.#vm;
    const stage = runtime.getTargetForStage();
    // They join the script outbox and so go out with the next flush, in order with other script
    // edits.
    if (stage) for (const edit of projectOptionsEdits(runtime)) this.#scripts.add(edit, stage.id);
  }
}

function recordOf(item: CostumeRecord | SoundRecord): Record<string, unknown> {
  const {name, md5, dataFormat, assetId} = item;
  // Either field is enough to make it a sound. Only plain fields are copied: the asset itself
  // stays out, as files are named in `assetRefs`.
  if ('rate' in item || 'sampleCount' in item) {
    const {rate, sampleCount} = item as SoundRecord;
    return {name, md5, dataFormat, assetId, rate, sampleCount};
  }
  const {rotationCenterX, rotationCenterY, bitmapResolution} = item as CostumeRecord;
  return {name, md5, dataFormat, assetId, rotationCenterX, rotationCenterY, bitmapResolution};
}
