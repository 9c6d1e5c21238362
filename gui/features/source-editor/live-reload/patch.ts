/*
 * Puts new scripts into targets of the running project without loading it again. For each patch
 * the target is looked up by its key, its threads are stopped and its blocks replaced; if it is
 * the one being edited, the workspace has to follow. There only the changed stacks are drawn where
 * possible, and otherwise the whole workspace is updated once at the end.
 */
import {BlockContainer} from '../../../../project/block-container';
import type {DrawableTarget} from '../../../../project/drawable-target';
import {readScripts} from '../../../../serialization/sb3/read-target';
import type {VM} from '../../../../vm/virtual-machine';
import {ScratchBlocksLoader} from '../../../base/workspace/scratch-blocks-loader';
import {mainWorkspace} from '../../../base/workspace/main-workspace';
import {keyOf, type TargetPatch} from './changes';

const findTarget = ({runtime}: VM, key: string): DrawableTarget | undefined =>
  runtime.targets.find(target => target.isOriginal && keyOf({isStage: target.isStage, name: target.getName()}) === key);

/** Exchanges the scripts of the targets, while all others run on. Answers what has happened, or null and a reason. */
export function patchTargets(vm: VM, patches: readonly TargetPatch[]): {message: string} | {reason: string} {
  if (!patches.length) return {message: 'no source changes'};
  let stacks = 0;
  let mustDraw = false;
  for (const patch of patches) {
    const target = findTarget(vm, patch.key);
    // Patches before this one stay applied, so the caller has to load the whole project on a
    // reason.
    if (!target) return {reason: `${patch.key} is not loaded`};
    replaceScripts(vm, target, patch);
    // The workspace shows the editing target alone; others need no drawing of blocks.
    if (target !== vm.editingTarget) continue;
    const {scripts, replacesVariables} = patch;
    if (scripts && !replacesVariables && patchWorkspace(target, scripts)) {
      stacks += scripts.changed.length + scripts.removed.length;
    } else {
      mustDraw = true;
    }
  }
  vm.emitTargetsUpdate(false);
  if (mustDraw) vm.emitWorkspaceUpdate();
  vm.renderer?.draw();
  // Two changed stacks and one removed give " (3 stacks)"; nothing is added when no stack was
  // drawn singly.
  const count = stacks ? ` (${stacks} stack${stacks === 1 ? '' : 's'})` : '';
  return {message: `hot patched ${patches.map(({key}) => key).join(', ')}${count}`};
}

function replaceScripts({runtime}: VM, target: DrawableTarget, {entry, replacesVariables}: TargetPatch): void {
  // The set keeps the target from being handled twice should it be among the clones itself.
  const all = new Set([target, ...target.sprite.clones]);
  // Stopped before the exchange, as running threads still refer to the old blocks.
  for (const each of all) runtime.stopForTarget(each);
  // Read from a copy, so that the entry in the patch stays as it was.
  const {blocks, comments, variables} = readScripts(structuredClone(entry), runtime);
  const container = new BlockContainer(runtime);
  container.createBlocks(Object.values(blocks));
  target.sprite.blocks = container;
  // Original, clones and sprite share one container; one left out would go on with the old
  // scripts.
  for (const each of all) each.blocks = container;
  target.comments = comments;
  if (replacesVariables) target.variables = variables;
  runtime.requestRedraw();
}

/** Draws only the scripts that changed. Answers false when that was not possible. */
function patchWorkspace(target: DrawableTarget, {changed, removed}: {changed: string[]; removed: string[]}): boolean {
  const workspace = mainWorkspace();
  if (!workspace) return false;
  const {Events, Xml, utils} = ScratchBlocksLoader.get();
  const wasOn = Events.isEnabled();
  // Disposing and drawing would otherwise fire events as if the user had edited the blocks.
  if (wasOn) Events.disable();
  workspace.setResizesEnabled(false);
  try {
    // With false the blocks below go as well, so a changed stack is cleared entirely before it is
    // drawn again.
    for (const id of [...removed, ...changed]) workspace.getBlockById(id)?.dispose(false);
    // Reads the new blocks, so replaceScripts must have run before.
    const scripts = changed.map(id => target.blocks.blockToXML(id, target.comments));
    const xml = `<xml xmlns="http://www.w3.org/1999/xhtml">${scripts.join('')}</xml>`;
    Xml.domToWorkspace(utils.xml.textToDom(xml), workspace as never);
  } catch {
    // The workspace may be half drawn by now; the caller then has it updated as a whole.
    return false;
  } finally {
    workspace.setResizesEnabled(true);
    if (wasOn) Events.enable();
  }
  workspace.refreshToolboxSelection();
  // The undo steps refer to blocks that have just been disposed.
  workspace.clearUndo();
  return true;
}
