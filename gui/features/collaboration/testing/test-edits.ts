/*
 * Makes random edits to a running project, with every choice drawn from the number source handed
 * to the constructor. A public call first checks whether the editor is covered, then takes a
 * target and reads its present blocks, comments or variables to find something to change. Script
 * and comment edits are sent to the VM as the events a workspace would report, while media,
 * sprites and copied scripts go through direct VM calls. Compound edits are a series of events,
 * and later ones look up records that earlier ones have changed, so the listener has to apply each
 * event before it returns.
 */
import {randomId} from '../../../../common/random-id';
import type {ScriptEdit} from '../../../../platform/block-editor';
import type {DrawableTarget} from '../../../../project/drawable-target';
import type {BlockRecord} from '../../../../project/records';
import type {VM} from '../../../../vm/virtual-machine';

/**
 * Shadow blocks, such as the number inside a steps input, belong to the input that holds them, so
 * they are not offered for moving, deleting or stacking.
 */
const allBlocks = ({blocks}: DrawableTarget): BlockRecord[] =>
  Object.values(blocks._blocks).filter(({shadow}) => !shadow);

/** A member who edits without a plan, in the ways that the editor allows. */
export class RandomEditor {
  /**
   * The source has to stay below 1, as Math.random does: a 1 would make a pick read past the end
   * of its list.
   */
  constructor(
    readonly vm: VM,
    readonly random: () => number,
    /** Nothing can be done while the editor is covered. */
    readonly isCovered: () => boolean = () => false
  ) {}

  /**
   * With three entries, 0.5 gives floor(1.5) = 1, the second one. An empty list gives undefined,
   * which callers check or rule out beforehand.
   */
  #pick<T>(list: readonly T[]): T | undefined {
    return list[Math.floor(this.random() * list.length)];
  }
  /**
   * Whole numbers from 0 up to most - 1, so 5 gives 0 to 4.
   */
  #number = (most: number): number => Math.floor(this.random() * most);

  /** Adds a block somewhere, and answers its id. */
  build(): string | null {
    if (this.isCovered()) return null;
    const target = this.#pick(this.vm.runtime.targets.filter(({isOriginal}) => isOriginal))!;
    // #addBlock answers nothing, so the new id is found by comparing the keys before and after.
    const before = new Set(Object.keys(target.blocks._blocks));
    this.#addBlock(target);
    return Object.keys(target.blocks._blocks).find(id => !before.has(id))!;
  }

  /** Changes scripts of one target, in which the others are busy, too. */
  rebuild(): void {
    // A fixed place in the list instead of a pick, so editors on several VMs meet in the same
    // target. The project needs at least two targets.
    if (!this.isCovered()) this.#changeScripts(this.vm.runtime.targets[1]);
  }

  edit(): void {
    if (this.isCovered()) return;
    const target = this.#pick(this.vm.runtime.targets.filter(({isOriginal}) => isOriginal))!;
    // Nineteen entries, where repetition is the weight: scripts get 12 of 19. A draw of 0.7 gives
    // floor(13.3) = 13, the second #changeNotes.
    const kinds = [
      ...Array.from({length: 12}, () => this.#changeScripts),
      this.#changeNotes,
      this.#changeNotes,
      this.#changeVariables,
      this.#changeMedia,
      this.#changeSprites,
      this.#copyScript,
      this.#copyScript
    ];
    // The methods are stored without their object, so call has to supply it; otherwise their
    // private members could not be reached.
    this.#pick(kinds)!.call(this, target);
  }

  /** As the workspace reports it. */
  #report(target: DrawableTarget, ...edits: ScriptEdit[]): void {
    for (const edit of edits) this.vm.blockListener(edit, target.id);
  }

  #changeScripts(target: DrawableTarget): void {
    const all = allBlocks(target);
    const block = this.#pick(all);
    const kind = this.random();
    // A target without blocks can only gain one, whatever was drawn.
    if (!block || kind < 0.3) this.#addBlock(target, block);
    else if (kind < 0.45) {
      const gone = [block.id];
      // The list grows while it is walked: from a stack a, b, c it starts as [a] and ends as [a,
      // b, c], because for-of also visits what is pushed meanwhile.
      for (const id of gone) {
        const {next} = target.blocks.getBlock(id)!;
        if (next) gone.push(next);
      }
      // All arguments are worked out before the first event is sent, so the comments are still
      // there to be read. The move comes first and parts the stack from its parent before the
      // delete.
      this.#report(
        target,
        ...this.#takeOut(block),
        {type: 'delete', blockId: block.id, ids: gone},
        ...Object.values(target.comments)
          .filter(({blockId}) => gone.includes(blockId!))
          .map(({id, ...comment}): ScriptEdit => ({type: 'comment_delete', commentId: id, ...comment, xy: null}))
      );
    } else if (kind < 0.7) {
      // Relies on the picked block having a STEPS input, as the blocks from #addBlock do.
      const {block: number} = block.inputs.STEPS;
      if (number)
        this.#report(target, {
          type: 'change',
          blockId: number,
          element: 'field',
          name: 'NUM',
          newValue: String(this.#number(1000))
        });
    } else if (kind < 0.85) {
      this.#report(target, ...this.#takeOut(block));
    } else {
      // The second pick may be the same block or one beneath it; #put then does nothing.
      this.#put(target, block, this.#pick(all)!);
    }
  }

  /**
   * The default is worked out before the new block exists, so a block is never offered as its own
   * parent.
   */
  #addBlock(target: DrawableTarget, above = this.#pick(allBlocks(target))): void {
    // Made up front because the event's id list and the XML have to name the same two blocks.
    const [id, number] = [randomId(), randomId()];
    const xml =
      `<block type="motion_movesteps" id="${id}" x="${this.#number(500)}" y="${this.#number(500)}">` +
      `<value name="STEPS"><shadow type="math_number" id="${number}"><field name="NUM">10</field></shadow></value></block>`;
    this.#report(target, {type: 'create', blockId: id, ids: [id, number], xml});
    if (above && this.random() < 0.7) this.#put(target, target.blocks.getBlock(id)!, above);
  }

  #takeOut({id, parent}: BlockRecord): ScriptEdit[] {
    const newCoordinate = {x: this.#number(500), y: this.#number(500)};
    // Spreading a null parent adds nothing, so a block that already lies free is moved without an
    // oldParentId.
    return [{type: 'move', blockId: id, ...(parent && {oldParentId: parent}), newCoordinate}];
  }

  /** To another sprite, with its comments. */
  #copyScript({id, blocks, comments}: DrawableTarget): void {
    const other = this.#pick(this.vm.runtime.targets.filter(one => one.isOriginal && one.id !== id));
    const first = this.#pick(blocks.getScripts());
    if (!first || !other) return;
    // Comparing top-level scripts also brings in nested blocks and shadows, which a walk along
    // next would miss.
    const copied = Object.values(blocks._blocks).filter(block => blocks.getTopLevelScript(block.id) === first);
    const ids = copied.map(block => block.id);
    const given = {blocks: copied, comments: Object.values(comments).filter(({blockId}) => ids.includes(blockId!))};
    void this.vm.shareBlocksToTarget(structuredClone(given), other.id, id);
  }

  /** Below another block; what stood there comes to the end of the stack. */
  #put(target: DrawableTarget, block: BlockRecord, above: BlockRecord): void {
    const {blocks} = target;
    // Climbs from the block above to the top of its script. Meeting the moved block on the way
    // means that the join would close a ring.
    for (let next: BlockRecord | null = above; next; next = blocks.getBlock(next.parent)) if (next === block) return;
    this.#report(target, ...this.#takeOut(block));
    // Read only after the block has been taken out, since it may itself have stood here.
    const below = blocks.getBlock(above.next);
    if (below) this.#report(target, ...this.#takeOut(below));
    this.#report(target, {type: 'move', blockId: block.id, newParentId: above.id});
    // Putting b, c below a, where d stood, gives a, b, c, d: d is joined to c, the last of the
    // moved stack.
    let last = block;
    while (last.next) last = blocks.getBlock(last.next)!;
    if (below) this.#report(target, {type: 'move', blockId: below.id, newParentId: last.id});
  }

  #changeNotes(target: DrawableTarget): void {
    const comment = this.#pick(Object.values(target.comments));
    const xy = {x: this.#number(500), y: this.#number(500)};
    // Only blocks without a comment qualify, so none is given a second one.
    const block = this.#pick(allBlocks(target).filter(one => !one.comment));
    if (block && this.random() < 0.3) {
      const size = {width: 200, height: 100, minimized: false};
      this.#report(target, {type: 'comment_create', commentId: randomId(), blockId: block.id, text: 'Hi', xy, ...size});
      return;
    }
    if (!comment || this.random() < 0.4) {
      const size = {width: 200, height: 100};
      this.#report(
        target,
        this.random() < 0.5
          ? {type: 'comment_create', commentId: randomId(), text: 'Hello', xy, ...size}
          : {type: 'frame_create', frameId: randomId(), title: 'Part', xy, ...size, collapsed: false, blockIds: []}
      );
      return;
    }
    const {id: commentId, text, width, height} = comment;
    const kind = this.random();
    if (kind < 0.4)
      this.#report(target, {
        type: 'comment_change',
        commentId,
        oldContents_: {text},
        newContents_: {text: `${this.#number(99)}`}
      });
    else if (kind < 0.8)
      this.#report(target, {type: 'comment_move', commentId, oldCoordinate_: xy, newCoordinate_: xy});
    else this.#report(target, {type: 'comment_delete', commentId, text, xy, width, height});
  }

  #changeVariables(target: DrawableTarget): void {
    const variable = this.#pick(Object.values(target.variables));
    const varId = variable?.id ?? '';
    const kind = this.random();
    // Only thirty names, v0 to v29, so members can ask for the same one.
    const name = `v${this.#number(30)}`;
    if (!variable || kind < 0.5)
      this.#report(target, {
        type: 'var_create',
        varId: randomId(),
        varName: name,
        varType: '',
        isLocal: !target.isStage
      });
    else if (kind < 0.8) this.#report(target, {type: 'var_rename', varId, newName: `${name}-${this.#number(99)}`});
    else if (kind < 0.9) this.#report(target, {type: 'var_delete', varId});
    else if (kind < 0.95) this.vm.setVariableValue(target.id, varId, this.#number(99));
    else
      this.vm.monitorBlockListener({
        type: 'change',
        element: 'checkbox',
        blockId: varId,
        newValue: this.random() < 0.7
      });
  }

  #changeMedia(target: DrawableTarget): void {
    const {vm} = this;
    const count = target.getCostumes().length;
    const index = this.#number(count);
    const kind = this.random();
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${this.#number(99)}"/>`;
    const storage = vm.runtime.storage!;
    const file = (type: string, format: string): object => {
      const asset = storage.createAsset(storage.AssetType[type], format, new TextEncoder().encode(svg), null, true);
      const {assetId} = asset;
      return {name: `c${this.#number(9)}`, asset, assetId, dataFormat: format, md5: `${assetId}.${format}`};
    };
    // Calls marked void are not awaited, so the next edit can start while a costume or sound is
    // still being added.
    if (kind < 0.2) void vm.addCostume('', file('ImageVector', 'svg'), target.id);
    else if (kind < 0.35) vm.updateSvg(index, svg, 1, 2, target.id);
    else if (kind < 0.5) vm.deleteCostume(index, target.id);
    else if (kind < 0.7) vm.renameCostume(index, `d${this.#number(99)}`, target.id);
    else if (kind < 0.8) vm.reorderCostume(target.id, index, this.#number(count));
    else if (kind < 0.9) void vm.duplicateCostume(index, target.id);
    else void vm.addSound(file('Sound', 'wav'), target.id);
  }

  #changeSprites(target: DrawableTarget): void {
    const {vm} = this;
    if (target.isStage) return;
    const kind = this.random();
    if (kind < 0.3) vm.renameSprite(target.id, `S${this.#number(99)}`);
    else if (kind < 0.5) void vm.duplicateSprite(target.id);
    else if (kind < 0.7 && vm.runtime.targets.length > 3) {
      // Needs more than three targets, so repeated deletions cannot empty the project. With three,
      // a draw of 0.6 falls through to reordering.
      const restore = vm.deleteSprite(target.id);
      // Half of the deletions are taken back after 500 ms, unless the editor is covered by then.
      if (this.random() < 0.5) setTimeout(() => !this.isCovered() && void restore?.(), 500);
    } else if (kind < 0.9) vm.reorderTarget(vm.runtime.targets.indexOf(target), this.#number(5));
    else if (kind < 0.95) vm.points.bringToFront.run(target.id);
    else vm.postSpriteInfo({x: this.#number(100)}, target.id);
  }
}
