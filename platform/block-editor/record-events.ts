/*
 * Carries edits to comments, frames and variable scopes as Blockly events that can be undone,
 * redone, written to JSON and repeated on a workspace. `fire` wraps the members of an edit in an
 * event and hands it to Blockly. Undo and redo come back through `run`, while `repeatEdit` takes a
 * plain edit with no event around it. Both end in the table `kinds`, whose keys also decide which
 * types are registered for reading from JSON.
 */
import * as Blockly from 'blockly/core';
import type {BlockComment} from './comments';
import {mirrored} from './place';
import type {CommentRecord, EditMembers, FrameRecord, ScriptEdit, ScriptEditType} from './script-edits';

type Members = Record<string, any>;
/**
 * `forward` is true for redo and for repeating, false for undo.
 */
type Run<Type extends ScriptEditType> = (
  workspace: Blockly.WorkspaceSvg,
  event: EditMembers<Type>,
  forward: boolean
) => void;

/** An event that is a plain record; `kinds` says what undoing and repeating it does. */
class RecordEvent extends Blockly.Events.Abstract {
  override isBlank = false;

  constructor(
    type: string,
    workspace: Blockly.Workspace,
    private readonly members: Members
  ) {
    super();
    this.type = type;
    this.workspaceId = workspace.id;
    // A type without an entry in `kinds` has nothing to run on undo, so it counts as a UI event
    // and stays off the undo stack unless `fire` is given `recordUndo`.
    this.isUiEvent = !(type in kinds);
    if (this.isUiEvent) this.recordUndo = false;
    Object.assign(this, members);
  }

  override toJson(): any {
    // Values are read from the event, not from `members`, so a change made to the event after it
    // was built is written too.
    return {
      type: this.type,
      group: this.group,
      ...Object.fromEntries(Object.keys(this.members).map(key => [key, (this as Members)[key]]))
    };
  }

  override run(forward: boolean): void {
    const workspace = this.getEventWorkspace_() as Blockly.WorkspaceSvg;
    // Comments keep their distance from their block, so the block has to be in its place.
    Blockly.renderManagement.triggerQueuedRenders(workspace);
    (kinds as Record<string, Run<any>>)[this.type]?.(workspace, this, forward);
  }
}

export function fire<Type extends ScriptEditType>(
  type: Type,
  workspace: Blockly.Workspace,
  members: EditMembers<Type>,
  recordUndo?: boolean
): void {
  if (!Blockly.Events.isEnabled()) return;
  const event = new RecordEvent(type, workspace, members);
  if (recordUndo !== undefined) event.recordUndo = recordUndo;
  Blockly.Events.fire(event);
}

const commentOf = (workspace: Blockly.WorkspaceSvg, id: string): BlockComment | null =>
  workspace.getCommentById(id) as BlockComment | null;
/**
 * `exists` is the state wanted afterwards. A comment that is already there is left as it is, and
 * removing one that is gone does nothing.
 */
function setComment(workspace: Blockly.WorkspaceSvg, record: CommentRecord, exists: boolean): void {
  const {commentId, blockId, text, xy, width, height, minimized} = record;
  const comment = commentOf(workspace, commentId);
  if (!exists) comment?.dispose();
  // A script that comes back brings the comments that it was made with.
  else if (!comment)
    workspace
      .addComment(commentId, blockId ?? null, text, xy && mirrored(workspace, xy), width, height, minimized)
      ?.fireCreated();
}
function setFrame(workspace: Blockly.WorkspaceSvg, record: FrameRecord, exists: boolean): void {
  const {frameId, title, xy, width, height, collapsed, blockIds} = record;
  if (exists)
    workspace.addFrame(frameId, title, mirrored(workspace, xy), width, height, collapsed, blockIds).fireCreated();
  else workspace.getFrameById(frameId)?.dispose();
}

const kinds: {[Type in ScriptEditType]?: Run<Type>} = {
  var_scope: (workspace, {varId, oldScope, newScope}, forward) =>
    workspace.changeVariableScope(varId, forward ? newScope : oldScope),
  comment_create: setComment,
  comment_delete: (workspace, event, forward) => setComment(workspace, event, !forward),
  comment_change: (workspace, {commentId, oldContents_: old, newContents_: changed}, forward) =>
    commentOf(workspace, commentId)?.edit(forward ? changed : old),
  comment_move: (workspace, {commentId, oldCoordinate_: old, newCoordinate_: changed}, forward) => {
    const {x, y} = mirrored(workspace, forward ? changed : old);
    commentOf(workspace, commentId)?.moveTo(x, y);
  },
  frame_create: setFrame,
  // Undoing a deletion runs with `forward` false, so `exists` is true and the frame is built again
  // from the record.
  frame_delete: (workspace, event, forward) => setFrame(workspace, event, !forward),
  frame_change: (workspace, {frameId, oldContents_: old, newContents_: changed}, forward) =>
    workspace.getFrameById(frameId)?.edit(forward ? changed : old),
  frame_move: (workspace, {frameId, oldCoordinate_: old, newCoordinate_: changed}, forward) => {
    const {x, y} = mirrored(workspace, forward ? changed : old);
    workspace.getFrameById(frameId)?.moveTo(x, y);
  }
};

/** Makes what the edit has made elsewhere. Nothing happens for edits of other kinds. */
export function repeatEdit(workspace: Blockly.WorkspaceSvg, edit: ScriptEdit): void {
  (kinds as Record<string, Run<any>>)[edit.type]?.(workspace, edit, true);
}

for (const type of Object.keys(kinds)) {
  // A new event takes the group that is current, so the stored one is put back afterwards; without
  // it, events undone as one step would come apart.
  const fromJson = ({type: _, group, ...members}: Members, workspace: Blockly.Workspace): RecordEvent =>
    Object.assign(new RecordEvent(type, workspace, members), {group: group ?? ''});
  // The last argument lets a type that is already registered be replaced instead of throwing.
  Blockly.registry.register('event', type, {fromJson} as any, true);
}
