import type * as Blockly from 'blockly/core';
import {menuSource} from './menus';
import {isInUse} from './procedures';
import {startOfStep} from './undo-steps';

type Step = Blockly.Events.Abstract & {blockId?: string; varId?: string; ids?: string[]; wasCalled?: boolean};

/**
 * Variables and custom blocks that the next step would take away, but that others have used since, in any sprite, are
 * theirs, too. They stay, and the step no longer knows them.
 */
export function forgetUsed(workspace: Blockly.WorkspaceSvg, redo: boolean): void {
  const steps = (redo ? workspace.getRedoStack() : workspace.getUndoStack()) as Step[];
  const start = startOfStep(steps);
  const last = steps.slice(start);
  const own = new Set(last.flatMap(({blockId = '', ids = []}) => [blockId, ...ids]));
  const targets: any[] = menuSource()?.runtime.targets ?? [];
  const used = last.flatMap(({type, blockId, varId, wasCalled}) => {
    if (type === 'var_create' && !redo) return targets.some(({blocks}) => blocks.usesVariable(varId, own)) ? varId : [];
    const block =
      type === (redo ? 'delete' : 'create') ? (workspace.getBlockById(blockId!) as Blockly.BlockSvg | null) : null;
    return block && !wasCalled && isInUse(block, own) ? blockId : [];
  });
  if (!used.length) return;
  const rest = last.filter(step => !used.includes(step.varId ?? step.blockId));
  steps.splice(start, last.length, ...rest);
  // The one before it is taken back then.
  if (!rest.length) forgetUsed(workspace, redo);
}
