import * as Blockly from 'blockly/core';
import {recordsToXml, scriptOf, type BlockRecords} from './block-records';
import type {BlockComment} from './comments';
import {hangsOn} from './joining';
import {loaderOf} from './loading';
import {mirrored} from './place';
import {repeatEdit} from './record-events';
import type {EditMembers, ScriptEdit} from './script-edits';
import {hideFarScripts} from './view';
import {buildStack, flush} from './xml';

type Workspace = Blockly.WorkspaceSvg;
type Block = Blockly.BlockSvg;

/**
 * Shows edits that were made to the records, not here. No listener hears of them, and what the user can undo stays. The
 * variables have to be there already. Scripts that hold a `busy` block are left as they are; the answer is what has to be
 * shown later.
 */
export function followEdits(
  workspace: Workspace,
  records: BlockRecords,
  edits: readonly ScriptEdit[],
  busy: string | null = null
): ScriptEdit[] {
  const later: ScriptEdit[] = [];
  const focused = Blockly.getSelected();
  Blockly.Events.disable();
  workspace.setResizesEnabled(false);
  try {
    const wrong = new Set<string>();
    for (const edit of edits) {
      const touched = blocksOf(edit);
      if (busy && touched.some(id => isInScriptOf(workspace, records, id, busy))) {
        later.push(edit);
        continue;
      }
      if (edit.type === 'change') showValue(workspace, edit);
      else if (edit.type === 'move') showPlace(workspace, records, edit);
      else if (edit.type === 'delete') showDeletion(workspace, records, edit.blockId);
      else if (!edit.type.startsWith('var_')) repeatEdit(workspace, edit);
      // A mutation decides which inputs and fields there are. What was deleted may have come back with another one.
      const isOther =
        edit.type === 'change' ? edit.element === 'mutation' : edit.type === 'delete' && !!records.blocks[edit.blockId];
      for (const id of touched) if (isOther || !isAsRecorded(workspace, records, id)) wrong.add(id);
    }
    // No edit names the scripts that had to make room for a block, nor all that was deleted with one.
    if (edits.some(({type}) => type === 'move' || type === 'delete'))
      for (const id of [...(records.scripts ?? []), ...lostOnes(workspace, records)]) {
        if (isAsRecorded(workspace, records, id)) continue;
        if (!busy || !isInScriptOf(workspace, records, id, busy)) wrong.add(id);
      }
    if (wrong.size) rebuild(workspace, records, wrong);
    placeComments(workspace, records);
  } finally {
    workspace.setResizesEnabled(true);
    Blockly.Events.enable();
  }
  hideFarScripts(workspace);
  const present = focused && workspace.getBlockById(focused.id);
  if (present && present !== (focused as unknown)) Blockly.getFocusManager().focusNode(present);
  return later;
}

/** Ids of the blocks that an edit may leave in another place, or with other neighbours. */
function blocksOf(edit: ScriptEdit): string[] {
  switch (edit.type) {
    case 'create':
      return [edit.blockId, ...(edit.ids ?? [])];
    case 'change':
      return [edit.blockId];
    case 'move':
      return [edit.blockId, edit.oldParentId, edit.newParentId].filter(id => id !== undefined);
    case 'delete':
      return [edit.blockId];
    default:
      return [];
  }
}

function isInScriptOf(workspace: Workspace, records: BlockRecords, id: string, busy: string): boolean {
  const root = workspace.getBlockById(busy)?.getRootBlock();
  return workspace.getBlockById(id)?.getRootBlock() === root || scriptOf(records, id) === root?.id;
}

function showValue(workspace: Workspace, {blockId, element, name, newValue}: EditMembers<'change'>): void {
  const field = element === 'field' && name ? workspace.getBlockById(blockId)?.getField(name) : null;
  if (field && String(field.getValue()) !== String(newValue)) field.setValue(newValue);
}

/** Joins the block where it stands in the records now, if there is room. */
function showPlace(workspace: Workspace, records: BlockRecords, {blockId}: EditMembers<'move'>): void {
  const block = workspace.getBlockById(blockId) as Block | null;
  const record = records.blocks[blockId];
  if (!block?.initialized || !record || isAsRecorded(workspace, records, blockId)) return;
  const above = record.parent ? records.blocks[record.parent] : null;
  if (!above) {
    if (block.isShadow()) return;
    block.unplug(false);
    moveTo(block, record);
    return;
  }
  const parent = workspace.getBlockById(above.id) as Block | null;
  const input = Object.values<{name: string; block: string}>(above.inputs).find(one => one.block === blockId);
  const end = input ? parent?.getInput(input.name)?.connection : parent?.nextConnection;
  const own = input && block.outputConnection ? block.outputConnection : block.previousConnection;
  const present = end?.targetBlock();
  // What hangs on the block first has to leave it. The script is made anew then.
  if (hangsOn(parent, block)) return;
  if (!parent?.initialized || !end || !own || (present && !present.isShadow()) || block.isShadow()) return;
  block.unplug(false);
  end.connect(own);
}

function moveTo(block: Block, {x, y}: {x?: number; y?: number}): void {
  const to = mirrored(block.workspace, {x: Number(x) || 0, y: Number(y) || 0});
  const from = block.getRelativeToSurfaceXY();
  if (Math.round(to.x - from.x) || Math.round(to.y - from.y)) block.moveBy(to.x - from.x, to.y - from.y);
}

function showDeletion(workspace: Workspace, records: BlockRecords, id: string): void {
  const block = workspace.getBlockById(id);
  // Somebody may have taken a part of it out in time.
  if (block && !records.blocks[id] && block.getDescendants(false).every(inside => !records.blocks[inside.id]))
    block.dispose(false);
}

/** Blocks take their comments along, whose places come as edits of their own. */
function placeComments(workspace: Workspace, {comments = {}}: BlockRecords): void {
  Blockly.renderManagement.triggerQueuedRenders(workspace);
  for (const comment of [...workspace.getTopComments()] as unknown as BlockComment[]) {
    const record = Object.hasOwn(comments, comment.id) ? comments[comment.id] : null;
    if (!record) continue;
    const xy = record.x === null ? null : {x: Number(record.x), y: Number(record.y)};
    const blockId: string | null = record.blockId ?? null;
    if (blockId !== comment.blockId) {
      // Two have written one for the same block.
      const shown = comment.record();
      comment.dispose();
      repeatEdit(workspace, {type: 'comment_create', ...shown, blockId, xy});
    } else if (comment.block) {
      comment.block.comment = comment;
      if (xy) comment.showAt(mirrored(workspace, xy));
    }
  }
}

const lostOnes = (workspace: Workspace, {blocks}: BlockRecords): string[] =>
  workspace.getAllBlocks(false).flatMap(block => (block.isShadow() || blocks[block.id] ? [] : block.id));

/** Whether the block and all that joins it directly are as the records have them. */
function isAsRecorded(workspace: Workspace, records: BlockRecords, id: string): boolean {
  const block = workspace.getBlockById(id) as Block | null;
  const record = records.blocks[id];
  if (!record) return !block;
  if (!block) return isWaiting(workspace, records, id);
  if (block.type !== record.opcode || (block.getParent()?.id ?? null) !== (record.parent ?? null)) return false;
  if ((block.getNextBlock()?.id ?? null) !== (record.next ?? null)) return false;
  if (record.topLevel) {
    const {x, y} = block.getRelativeToSurfaceXY();
    const place = mirrored(workspace, {x: Number(record.x) || 0, y: Number(record.y) || 0});
    if (Math.abs(place.x - x) > 1 || Math.abs(place.y - y) > 1) return false;
  }
  return (
    Object.values<{name: string; block: string | null}>(record.inputs).every(
      input => !block.getInput(input.name) || (block.getInputTargetBlock(input.name)?.id ?? null) === input.block
    ) &&
    Object.values<{name: string; id?: string; value: unknown}>(record.fields).every(
      ({name, id: variable, value}) =>
        !block.getField(name) || String(block.getFieldValue(name)) === String(variable ?? value)
    )
  );
}

/** Scripts that are not drawn yet are read from the records when they are. */
function isWaiting(workspace: Workspace, records: BlockRecords, id: string): boolean {
  const script = scriptOf(records, id);
  return script !== null && !!loaderOf(workspace)?.waiting.has(script);
}

/** Makes the scripts anew that hold these blocks, here or in the records. */
function rebuild(workspace: Workspace, records: BlockRecords, ids: Iterable<string>): void {
  const waiting = [...ids];
  const seen = new Set<string>();
  const gone = new Set<Blockly.Block>();
  const wanted = new Set<string>();
  for (let id = waiting.pop(); id; id = waiting.pop()) {
    if (seen.has(id)) continue;
    seen.add(id);
    const shown = workspace.getBlockById(id)?.getRootBlock();
    if (shown && !gone.has(shown)) {
      gone.add(shown);
      waiting.push(...shown.getDescendants(false).map(inside => inside.id));
    }
    const script = scriptOf(records, id);
    if (!script || wanted.has(script) || isWaiting(workspace, records, id)) continue;
    wanted.add(script);
    waiting.push(...idsIn(records, script));
  }
  for (const block of gone) block.dispose(false);
  const tops = [...wanted].flatMap(id => {
    const xml = records.blocks[id].topLevel ? recordsToXml(records, id) : null;
    return xml ? [buildStack(xml, workspace)] : [];
  });
  flush(workspace, tops);
}

function idsIn({blocks}: BlockRecords, first: string): Set<string> {
  const ids = new Set([first]);
  for (const id of ids) {
    const {next, inputs = {}} = blocks[id] ?? {};
    if (next) ids.add(next);
    for (const input of Object.values<{block: string | null}>(inputs)) if (input.block) ids.add(input.block);
  }
  return ids;
}
