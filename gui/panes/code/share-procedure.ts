import {readList} from '../../../project/block-container';
import {commentsOn} from '../../../project/comment';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockRecord} from '../../../project/records';
import {positionBlocksInView} from '../../base/workspace/place-code';
import type {BlocksWorkspace} from './blocks-workspace';

/**
 * Completes the edit of a block that all sprites share, or did until now. Its definition stands on the stage while they
 * do: one that was made in a sprite goes there, and back when the sprite keeps the block for itself.
 */
export async function shareProcedure(area: BlocksWorkspace, oldCode: string, mutation: Element): Promise<void> {
  const {vm, library} = area;
  area.flush();
  const stage = vm.runtime.getTargetForStage();
  const sprite = vm.editingTarget;
  const code = mutation.getAttribute('proccode') ?? '';
  if (!stage || !sprite) return;
  const isShared = mutation.getAttribute('global') === 'true';
  const own = sprite !== stage && sprite.blocks.getProcedureDefinition(code);
  // A copy that the sprite was given, and keeps for itself from now on.
  if (own && !isShared) return;
  // One that only has the same name stays.
  if (own && sprite.blocks.isProcedureGlobal(own)) return moveScript(area, own, sprite, stage);
  const ids = readList(mutation.getAttribute('argumentids'));
  const covering = [...(freed.get(area) ?? []), ...blocksInCalls(vm.runtime.targets, oldCode)];
  vm.updateGlobalProcedure(oldCode, library.Xml.domToText(mutation));
  for (const {targetId, blockId, callId, input} of covering) {
    if (!ids.includes(input) || !vm.runtime.getTargetById(targetId)?.blocks.getBlock(blockId)?.topLevel) continue;
    vm.blockListener({type: 'move', blockId, newParentId: callId, newInputName: input}, targetId);
  }
  freed.set(
    area,
    covering.filter(({input}) => !ids.includes(input))
  );
  const left = sprite !== stage && !isShared && stage.blocks.getProcedureDefinition(code);
  if (left) await moveScript(area, left, stage, sprite);
}

/** A block that a call holds, or held until the edit that removed its input. */
interface HeldBlock {
  targetId: string;
  blockId: string;
  callId: string;
  input: string;
}

/** Undo brings inputs back, and then what was in them. The blocks of the sprite that is shown return by themselves. */
const freed = new WeakMap<BlocksWorkspace, HeldBlock[]>();

const blocksInCalls = (targets: readonly DrawableTarget[], code: string): HeldBlock[] =>
  targets.flatMap(({id: targetId, isOriginal, blocks}) =>
    Object.values(isOriginal ? blocks._blocks : {}).flatMap(({id: callId, opcode, mutation, inputs}) =>
      opcode === 'procedures_call' && mutation?.proccode === code
        ? Object.values(inputs).flatMap(({name: input, block, shadow}) =>
            block && block !== shadow ? {targetId, blockId: block, callId, input} : []
          )
        : []
    )
  );

/** The script arrives with its variables and comments, like one that is dropped on a tile. */
async function moveScript(
  {vm, store}: BlocksWorkspace,
  first: string,
  from: DrawableTarget,
  to: DrawableTarget
): Promise<void> {
  const {scratchGui, locales} = store.getState();
  const old = scriptOf(from, first);
  const comments = commentsOn(from.comments, old);
  const view = scratchGui.workspaceMetrics.targets[to.id];
  const copies = positionBlocksInView({blocks: structuredClone(old), comments}, view, locales.isRtl);
  const known = new Set(to.blocks.getScripts());
  await vm.shareBlocksToTarget(vm.exportStandaloneBlocks(copies), to.id, from.id);
  const arrived = to.blocks.getScripts().find(id => !known.has(id));
  const made = arrived ? scriptOf(to, arrived) : [];
  // Without its copy the script has to stay.
  if (made.length !== old.length) return;
  for (const {id: commentId, blockId, text, width, height, minimized} of comments) {
    const comment = {commentId, blockId, text, width, height, minimized};
    vm.blockListener({type: 'comment_delete', ...comment, xy: null}, from.id);
  }
  vm.blockListener({type: 'delete', blockId: first}, from.id);
  vm.refreshWorkspace();
}

const scriptOf = ({blocks}: DrawableTarget, first: string): BlockRecord[] =>
  Object.values(blocks._blocks).filter(({id}) => blocks.getTopLevelScript(id) === first);
