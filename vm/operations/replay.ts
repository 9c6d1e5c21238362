import type {ScriptEdit} from '../../platform/block-editor/script-edits';
import type {BlockContainer} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BlockRecord} from '../../project/records';
import type {VM} from '../virtual-machine';
import type {PlacedBlocks} from './blocks';

/** Between a block and the one that had to make room for it. */
const ASIDE = 50;

/**
 * Does an edit that was made to another copy of this project, where the scripts may have been others. Every copy does
 * the same with the same edits.
 */
export function replayScripts(vm: VM, change: ScriptEdit | PlacedBlocks, targetId: string): void {
  const target = vm.runtime.getTargetById(targetId);
  if (!target) return;
  if ('type' in change) return replayEdit(target, change);
  target.blocks.createBlocks(change.blocks);
  for (const {id, title, x, y, width, height, collapsed, blocks} of change.frames)
    target.createFrame(id, title, x, y, width, height, collapsed, blocks);
}

function replayEdit(target: DrawableTarget, edit: ScriptEdit): void {
  const {blocks} = target;
  if (edit.type === 'move') return move(blocks, edit);
  const deleted = edit.type === 'delete' ? blocks.getBlock(edit.blockId) : null;
  if (deleted && !deleted.shadow) {
    spareOthers(blocks, deleted.id, (edit as ScriptEdit<'delete'>).ids);
    takeOut(blocks, deleted);
  }
  // Somebody has deleted the block meanwhile.
  if (edit.type === 'comment_create' && edit.blockId && !blocks.getBlock(edit.blockId)) return undefined;
  blocks.blocklyListen(edit, target);
  return undefined;
}

/** What others have put into a script since its author saw it lies beside when that is deleted. */
function spareOthers(blocks: BlockContainer, first: string, seen: readonly string[] = []): void {
  if (!seen.length) return;
  const place = beside(blocks, first);
  const wasThere = new Set([first, ...seen]);
  const gone: string[] = [];
  const found = new Set([first]);
  for (const id of found) {
    const {next, inputs} = blocks.getBlock(id)!;
    const bodies = Object.values(inputs).filter(({name}) => name.startsWith('SUBSTACK'));
    for (const below of [next, ...bodies.map(({block}) => block)]) {
      const block = blocks.getBlock(below);
      if (!block) continue;
      found.add(block.id);
      if (wasThere.has(block.id) === wasThere.has(id)) continue;
      takeOut(blocks, block, place);
      if (wasThere.has(block.id)) gone.push(block.id);
    }
  }
  for (const id of gone) blocks.deleteBlock(id);
}

function move(blocks: BlockContainer, edit: ScriptEdit<'move'>): void {
  const {blockId: id, newParentId, newInputName: input, newCoordinate} = edit;
  const block = blocks.getBlock(id);
  if (!block) return;
  const parent = blocks.getBlock(newParentId);
  if (!parent) {
    // Only scripts have a place that is the same for everybody.
    takeOut(blocks, block, newCoordinate ?? (block.parent ? beside(blocks, id) : undefined));
    return;
  }
  // Two members may each have put one script into the other.
  if (isInside(blocks, parent, id)) return;
  const present = blocks.getBlock(input ? parent.inputs[input]?.block : parent.next);
  if (block.shadow && present && !present.shadow && input) {
    parent.inputs[input].shadow = id;
    block.parent = parent.id;
    blocks.resetCache();
    return;
  }
  if (present && present.id !== id && !present.shadow) takeOut(blocks, present, beside(blocks, parent.id));
  blocks.moveBlock({id, ...placeOf(blocks, block), newParent: parent.id, newInput: input});
}

function beside(blocks: BlockContainer, id: string): {x: number; y: number} {
  const {x, y} = blocks.getScriptPlace(id);
  return {x: x + ASIDE, y: y + ASIDE};
}

/** Makes the block the first of a script of its own. */
function takeOut(blocks: BlockContainer, block: BlockRecord, newCoordinate?: {x: number; y: number}): void {
  blocks.moveBlock({id: block.id, ...placeOf(blocks, block), newCoordinate});
}

/** Where the block hangs now, whatever its author saw. */
function placeOf(blocks: BlockContainer, {id, parent}: BlockRecord): {oldParent?: string; oldInput?: string} {
  const holder = blocks.getBlock(parent);
  if (!holder) return {};
  return {oldParent: holder.id, oldInput: Object.values(holder.inputs).find(({block}) => block === id)?.name};
}

function isInside(blocks: BlockContainer, {id: first}: BlockRecord, id: string): boolean {
  // Blocks from elsewhere may go round in a circle.
  const above = new Set([first]);
  for (const one of above) {
    const {parent} = blocks.getBlock(one) ?? {};
    if (parent) above.add(parent);
  }
  return above.has(id);
}
