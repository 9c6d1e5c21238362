import type {CodeWorkspace} from '../../../platform/block-editor';
import type {UndoOwner} from '../../base/commands/undo';

/** What hangs on the pointer stays there: its last step may be the one that made it. */
function step(workspace: CodeWorkspace, redo: boolean): void {
  if (!workspace.isDragging()) workspace.undo(redo);
}

export const codeUndo = (workspace: CodeWorkspace): UndoOwner => ({
  element: () => workspace.getInjectionDiv(),
  canUndo: () => workspace.hasUndoStack(),
  canRedo: () => workspace.hasRedoStack(),
  undo: () => step(workspace, false),
  redo: () => step(workspace, true),
  subscribe(listener) {
    workspace.addChangeListener(listener);
    return () => workspace.removeChangeListener(listener);
  }
});
