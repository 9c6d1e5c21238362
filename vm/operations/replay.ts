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
  if ('type' in change) return replayEdit(vm, target, change);
  bringBack(target.blocks, change.blocks);
  for (const {id, title, x, y, width, height, collapsed, blocks} of change.frames)
    target.createFrame(id, title, x, y, width, height, collapsed, blocks);
}

/** Some of the blocks may be there: somebody took them out of a script before another deleted that. There they stay. */
function bringBack(blocks: BlockContainer, added: readonly BlockRecord[]): void {
  const fresh = added.filter(({id}) => !blocks.getBlock(id));
  const isElsewhere = (id: string | null, owner: string): boolean => {
    const present = blocks.getBlock(id);
    return present !== null && present.parent !== owner;
  };
  const {x, y} = added[0] ?? {};
  for (const block of fresh) {
    if (isElsewhere(block.next, block.id)) block.next = null;
    for (const input of Object.values(block.inputs)) if (isElsewhere(input.block, block.id)) input.block = input.shadow;
    const parent = blocks.getBlock(block.parent);
    const isHeld =
      parent && [parent.next, ...Object.values(parent.inputs).map(input => input.block)].includes(block.id);
    if (parent && !isHeld && !block.shadow) Object.assign(block, {parent: null, topLevel: true, x, y});
  }
  blocks.createBlocks(fresh);
}

function replayEdit(vm: VM, target: DrawableTarget, edit: ScriptEdit): void {
  const {blocks} = target;
  if (edit.type === 'move') return move(vm, blocks, edit);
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
    for (const inner of [next, ...Object.values(inputs).map(input => input.block)]) {
      const block = blocks.getBlock(inner);
      if (!block || block.shadow) continue;
      found.add(block.id);
      if (wasThere.has(block.id) === wasThere.has(id)) continue;
      takeOut(blocks, block, place);
      if (wasThere.has(block.id)) gone.push(block.id);
    }
    // Below a value there is one that was typed.
    for (const {name, block, shadow} of Object.values(inputs))
      if (!block && shadow) blocks.moveBlock({id: shadow, newParent: id, newInput: name});
  }
  for (const id of gone) blocks.deleteBlock(id);
}

function move({runtime}: VM, blocks: BlockContainer, edit: ScriptEdit<'move'>): void {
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
  if (present && present.id !== id && !present.shadow) {
    // Others have built on there meanwhile.
    const end = findEnd(blocks, edit);
    if (end && canGoOn(runtime, end)) return blocks.moveBlock({id, ...placeOf(blocks, block), newParent: end.id});
    takeOut(blocks, present, beside(blocks, parent.id));
  }
  blocks.moveBlock({id, ...placeOf(blocks, block), newParent: parent.id, newInput: input});
}

/** The last block that stands where this edit puts another one. Values stand in each other's place, not below. */
export function findEnd(blocks: BlockContainer, edit: ScriptEdit<'move'>): BlockRecord | null {
  const {blockId, newParentId, newInputName: input} = edit;
  const parent = blocks.getBlock(newParentId);
  if (input && !input.startsWith('SUBSTACK')) return null;
  const present = new Set<BlockRecord>();
  let next = blocks.getBlock(input ? parent?.inputs[input]?.block : parent?.next);
  for (; next && next.id !== blockId && !present.has(next); next = blocks.getBlock(next.next)) present.add(next);
  return [...present].at(-1) ?? null;
}

const LAST = new Set(['control_forever', 'control_break', 'control_delete_this_clone', 'procedures_return']);

function canGoOn(runtime: VM['runtime'], {opcode, mutation}: BlockRecord): boolean {
  if (opcode === 'control_stop') return String(mutation?.hasnext) === 'true';
  const json = runtime.getBlocksJSON().find(one => one?.type === opcode);
  return !LAST.has(opcode) && (!json || 'nextStatement' in json);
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
