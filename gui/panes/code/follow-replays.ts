import type {Stop} from '../../../common/event-emitter';
import type {BlockRecords, ScriptEdit} from '../../../platform/block-editor';
import {xmlToMutation} from '../../../project/block-xml';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockRecord} from '../../../project/records';
import {projectOptionsEdits} from '../../../vm/engine/project-options';
import {commentEdit, type PlacedBlocks} from '../../../vm/operations/blocks';
import {replayScripts} from '../../../vm/operations/replay';
import {restoreVariables} from '../../../vm/operations/variables';
import type {BlocksWorkspace} from './blocks-workspace';
import {showNames} from './follow-names';
import {globalProcedureMutations} from './global-procedures';

/** How soon to look again whether the user has let go. */
const LOOK_AGAIN = 100;

/**
 * Shows what others do to the scripts in view, without taking anything out of the user's hands: while a block is dragged
 * or its menu is open nothing moves, and a script in which the user types waits until that is done.
 */
export function followReplays(area: BlocksWorkspace): Stop {
  const {vm, library, workspace} = area;
  let waiting: ScriptEdit[] = [];
  /** Those of them that the user can take back. */
  const own = new Set<ScriptEdit>();
  /** Scripts of other sprites bring variables for all, when they arrive or run. */
  let mayHaveVariables = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const show = (): void => {
    timer = undefined;
    const target = vm.runtime.getTargetById(area.shownTarget);
    if (area.isDisposed || !target) return;
    if (!area.isHeld) {
      area.flush();
      const edits = waiting;
      const added = edits.filter(edit => own.delete(edit));
      // As when the sprite is chosen: blocks bring back what was deleted while another sprite was edited.
      if (edits.some(({type}) => type === 'var_delete') && restoreVariables(vm.runtime, target))
        vm.runtime.emit('VARIABLE_RETURNED');
      const hasVariables = mayHaveVariables || edits.some(({type}) => type.startsWith('var_') || type === 'create');
      mayHaveVariables = false;
      const variables = hasVariables ? showVariables(area, target) : [];
      waiting = library.Xml.followEdits(workspace, recordsOf(target), edits, typedIn(area));
      // The variables that they brought go with them.
      if (added.length) library.Xml.noteAddition(workspace, [...variables, ...added]);
      if (edits.some(edit => edit.type === 'var_rename' || isCovered(edit, target, area))) showNames(area);
      for (const id of area.glowing) workspace.glowStack(id, true);
      if (variables.length || edits.some(edit => changesPalette(edit, target))) area.palette.request();
    }
    if (waiting.length || mayHaveVariables) timer = setTimeout(show, LOOK_AGAIN);
  };

  const showAnew = (isMeant: (block: BlockRecord) => boolean): void => {
    const blocks = vm.runtime.getTargetById(area.shownTarget)?.blocks._blocks ?? {};
    const meant = Object.values(blocks).filter(isMeant);
    waiting.push(
      ...meant.map(({id}): ScriptEdit => ({
        type: 'change',
        blockId: id,
        element: 'mutation',
        newValue: null
      }))
    );
    if (meant.length) timer ??= setTimeout(show);
  };

  const stops = [
    vm.points.replayScripts.instead((replay, change, targetId) => {
      // What the user has done by now comes first, here as in the room, which has to hear of it.
      area.flush();
      replay(change, targetId);
      const isGlobal = 'type' in change && change.type.startsWith('var_');
      if (targetId !== area.shownTarget && !isGlobal) return;
      waiting.push(...('type' in change ? [change] : asEdits(change)));
      timer ??= setTimeout(show);
    }),
    // The user put down a block among scripts that others had changed. It goes where it goes in their copies, too.
    vm.points.editScript.instead((edit, change, targetId = area.shownTarget ?? undefined) => {
      if (!waiting.length || targetId !== area.shownTarget) return edit(change, targetId);
      replayScripts(vm, change, targetId!);
      if (change.type === 'move') waiting.push(change);
      return undefined;
    }),
    // Scripts of the backpack, and their variables, arrive without passing through the workspace.
    vm.points.shareBlocks.after((placed, _, targetId) => {
      if (!placed) return;
      const edits = targetId === area.shownTarget ? asEdits(placed) : [];
      for (const edit of edits) own.add(edit);
      waiting.push(...edits);
      mayHaveVariables = true;
      timer ??= setTimeout(show);
    }),
    vm.points.updateGlobalProcedure.instead((update, oldCode, mutation) => {
      area.flush();
      update(oldCode, mutation);
      if (vm.changeSource !== 'user') library.Xml.forgetSharedSignatures(workspace);
      library.Procedures.setGlobalProcedureMutations(globalProcedureMutations(vm));
      area.palette.request();
      const {proccode} = xmlToMutation(mutation);
      showAnew(block => block.mutation?.proccode === proccode);
    }),
    // Until now its blocks had no shape of their own.
    vm.runtime.listen('EXTENSION_ADDED', ({id}) => showAnew(({opcode}) => opcode.startsWith(`${id}_`))),
    vm.points.storeProjectOptions.after(() => {
      if (area.shownTarget !== vm.runtime.getTargetForStage()?.id) return;
      waiting.push(...projectOptionsEdits(vm.runtime));
      timer ??= setTimeout(show);
    }),
    vm.runtime.listen('VARIABLE_RETURNED', () => {
      mayHaveVariables = true;
      timer ??= setTimeout(show);
    }),
    // The whole target is shown anew.
    vm.listen('workspaceUpdate', () => {
      waiting = [];
      own.clear();
    })
  ];
  return () => {
    clearTimeout(timer);
    for (const stop of stops) stop();
  };
}

const recordsOf = ({blocks, comments}: DrawableTarget): BlockRecords => ({
  blocks: blocks._blocks,
  scripts: blocks._scripts,
  comments
});

const asEdits = ({blocks, frames, comments = []}: PlacedBlocks): ScriptEdit[] => [
  ...blocks.map(({id}): ScriptEdit => ({type: 'create', blockId: id, xml: ''})),
  ...frames.map(({id, x, y, blocks: blockIds, ...frame}): ScriptEdit => ({
    ...frame,
    type: 'frame_create',
    frameId: id,
    xy: {x, y},
    blockIds
  })),
  ...comments.map(commentEdit)
];

/** The block in which the user writes or chooses, or on whose comment. */
function typedIn({library, workspace}: BlocksWorkspace): string | null {
  const comment = document.activeElement?.closest('.scratchCommentBody')?.parentElement?.getAttribute('data-id');
  if (comment) return workspace.getCommentById(comment)?.blockId ?? null;
  if (!library.WidgetDiv.isVisible() && !library.DropDownDiv.isVisible()) return null;
  return workspace.outline?.lastPlace?.block.id ?? null;
}

/** Those that the target sees now. Answers how the new ones were made. */
function showVariables({vm, library: {Events}, workspace}: BlocksWorkspace, target: DrawableTarget): ScriptEdit[] {
  const added: ScriptEdit[] = [];
  const wanted = new Map(
    [vm.runtime.getTargetForStage(), target].flatMap(owner =>
      Object.values(owner?.variables ?? {}).map(variable => [variable.id, {...variable, isLocal: !owner!.isStage}])
    )
  );
  Events.disable();
  try {
    for (const {id, name, type, isLocal, isCloud} of wanted.values()) {
      const shown = workspace.getVariableById(id);
      if (!shown) {
        workspace.createVariable(name, type, id, isLocal, isCloud);
        added.push({type: 'var_create', varId: id, varName: name, varType: type, isLocal, isCloud});
      } else if (shown.name !== name || shown.isLocal !== isLocal || shown.isCloud !== isCloud) {
        workspace.changeVariableScope(id, {name, isLocal, isCloud});
      }
    }
    const known = workspace
      .getVariableMap()
      .getAllVariables()
      .map(variable => variable.getId());
    for (const id of known) if (!wanted.has(id)) workspace.forgetVariable(id);
  } finally {
    Events.enable();
  }
  return added;
}

/** Whether another value was typed below a reporter, which comes back when that one leaves. */
const isCovered = (edit: ScriptEdit, {blocks}: DrawableTarget, {workspace}: BlocksWorkspace): boolean =>
  edit.type === 'change' && !!blocks.getBlock(edit.blockId)?.shadow && !workspace.getBlockById(edit.blockId);

/** The palette lists variables and custom blocks. */
function changesPalette(edit: ScriptEdit, {blocks}: DrawableTarget): boolean {
  if (edit.type.startsWith('var_') || edit.type === 'delete') return true;
  return 'blockId' in edit && !!blocks.getBlock(edit.blockId)?.opcode.startsWith('procedures_');
}
