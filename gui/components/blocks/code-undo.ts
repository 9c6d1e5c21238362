/*
 * Adapts a code workspace to the interface of the undo commands; listeners are told of every
 * workspace change, not only of those to the undo stack.
 */
import type {CodeWorkspace} from '../../../platform/block-editor';
import type {UndoOwner} from '../../commands/undo';

export const codeUndo = (workspace: CodeWorkspace): UndoOwner => ({
  element: () => workspace.getInjectionDiv(),
  canUndo: () => workspace.hasUndoStack(),
  canRedo: () => workspace.hasRedoStack(),
  undo: () => workspace.undo(false),
  redo: () => workspace.undo(true),
  subscribe(listener) {
    workspace.addChangeListener(listener);
    return () => workspace.removeChangeListener(listener);
  }
});
