import * as Blockly from 'blockly/core';
import type {BlockComment} from './comments';
import {mirrored} from './place';

type Members = Record<string, any>;
type Run = (workspace: Blockly.WorkspaceSvg, event: RecordEvent & Members, forward: boolean) => void;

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
    this.isUiEvent = !(type in kinds);
    if (this.isUiEvent) this.recordUndo = false;
    Object.assign(this, members);
  }

  override toJson(): any {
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
    kinds[this.type]?.(workspace, this, forward);
  }
}

export function fire(type: string, workspace: Blockly.Workspace, members: Members, recordUndo?: boolean): void {
  if (!Blockly.Events.isEnabled()) return;
  const event = new RecordEvent(type, workspace, members);
  if (recordUndo !== undefined) event.recordUndo = recordUndo;
  Blockly.Events.fire(event);
}

const commentOf = (workspace: Blockly.WorkspaceSvg, event: Members): BlockComment | null =>
  workspace.getCommentById(event.commentId) as BlockComment | null;
const setComment: Run = (workspace, event, exists) => {
  // A script that comes back brings the comments that it was made with.
  if (exists && commentOf(workspace, event)) return;
  if (exists)
    workspace
      .addComment(
        event.commentId,
        event.blockId,
        event.text,
        mirrored(workspace, event.xy),
        event.width,
        event.height,
        event.minimized
      )
      ?.fireCreated();
  else workspace.getCommentById(event.commentId)?.dispose();
};
const setFrame: Run = (workspace, event, exists) => {
  if (exists)
    workspace
      .addFrame(
        event.frameId,
        event.title,
        mirrored(workspace, event.xy),
        event.width,
        event.height,
        event.collapsed,
        event.blockIds
      )
      .fireCreated();
  else workspace.getFrameById(event.frameId)?.dispose();
};
const place = (event: Members, forward: boolean): {x: number; y: number} =>
  forward ? event.newCoordinate_ : event.oldCoordinate_;
const contents = (event: Members, forward: boolean): Members => (forward ? event.newContents_ : event.oldContents_);

const kinds: Record<string, Run> = {
  comment_create: setComment,
  comment_delete: (workspace, event, forward) => setComment(workspace, event, !forward),
  comment_change: (workspace, event, forward) => commentOf(workspace, event)?.edit(contents(event, forward)),
  comment_move: (workspace, event, forward) => {
    const {x, y} = mirrored(workspace, place(event, forward));
    commentOf(workspace, event)?.moveTo(x, y);
  },
  frame_create: setFrame,
  frame_delete: (workspace, event, forward) => setFrame(workspace, event, !forward),
  frame_change: (workspace, event, forward) => workspace.getFrameById(event.frameId)?.edit(contents(event, forward)),
  frame_move: (workspace, event, forward) => {
    const {x, y} = mirrored(workspace, place(event, forward));
    workspace.getFrameById(event.frameId)?.moveTo(x, y);
  }
};

for (const type of Object.keys(kinds)) {
  const fromJson = ({type: _, group, ...members}: Members, workspace: Blockly.Workspace): RecordEvent =>
    Object.assign(new RecordEvent(type, workspace, members), {group: group ?? ''});
  Blockly.registry.register('event', type, {fromJson} as any, true);
}
