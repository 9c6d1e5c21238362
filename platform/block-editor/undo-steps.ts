import * as Blockly from 'blockly/core';
import type {EditMembers, ScriptEdit} from './script-edits';

type Workspace = Blockly.WorkspaceSvg;
type Step = Blockly.Events.Abstract & Partial<EditMembers<'change'> & Record<'oldValue' | 'xml' | 'oldXml', unknown>>;

/** Where the last step begins in a stack of undo or redo: what was done at once is taken back at once. */
export function startOfStep(events: readonly Blockly.Events.Abstract[]): number {
  const {group} = events.at(-1) ?? {};
  return group ? events.findLastIndex(event => event.group !== group) + 1 : Math.max(0, events.length - 1);
}

/** Lets one step of undo take back scripts and frames that were added to the records for the user, and are shown. */
export function noteAddition(workspace: Workspace, edits: readonly ScriptEdit[]): void {
  const {get, fromJson} = Blockly.Events;
  const group = Blockly.utils.idGenerator.genUid();
  for (const edit of edits) {
    const block = edit.type === 'create' ? workspace.getBlockById(edit.blockId) : null;
    // Blocks inside a script come and go with its first one.
    if (edit.type === 'create' && (!block || block.getParent())) continue;
    const event = block ? new (get('create'))(block) : fromJson({...edit}, workspace);
    event.group = group;
    workspace['undoStack_'].push(event);
    workspace['redoStack_'].length = 0;
  }
}

/**
 * The end of a step that edits a custom block of all sprites. Most of what follows from it stands in other workspaces, so
 * undoing and repeating are edits of their own.
 */
export class SharedSignature extends Blockly.Events.Abstract {
  override isBlank = false;

  constructor(
    workspace: Workspace,
    private readonly repeat: (forward: boolean) => void
  ) {
    super();
    this.type = 'shared_signature';
    this.workspaceId = workspace.id;
  }

  override run(forward: boolean): void {
    // The blocks that stand here change first.
    queueMicrotask(() => this.repeat(forward));
  }
}

/** After somebody else has edited such a block, our own edits of it lead nowhere. */
export function forgetSharedSignatures(workspace: Workspace): void {
  for (const steps of [workspace['undoStack_'], workspace['redoStack_']]) {
    const groups = steps.filter(step => step instanceof SharedSignature).map(({group}) => group);
    if (groups.length) steps.splice(0, steps.length, ...steps.filter(({group}) => !groups.includes(group)));
  }
}

/** A block that was taken out of the palette and put back is no step: an undo would seem to do nothing. */
export function forgetVisits(workspace: Workspace): void {
  const steps = workspace.getUndoStack() as Step[];
  for (let last = steps.at(-1); last?.group && last.type === 'delete'; last = steps.at(-1)) {
    const {blockId} = last;
    const start = startOfStep(steps);
    if (steps[start].type !== 'create' || steps.slice(start).some(step => step.blockId !== blockId)) return;
    steps.length = start;
  }
}

/** Names of sprites, costumes and sounds change outside the workspace: what comes back by undo has the new ones. */
export function renameInSteps(workspace: Workspace, fields: readonly string[], oldName: string, newName: string): void {
  for (const step of [...workspace.getUndoStack(), ...workspace.getRedoStack()] as Step[]) {
    if (step.element === 'field' && fields.includes(step.name!)) {
      if (step.oldValue === oldName) step.oldValue = newName;
      if (step.newValue === oldName) step.newValue = newName;
    }
    for (const script of [step.xml, step.oldXml]) {
      for (const field of script instanceof Element ? script.querySelectorAll('field') : []) {
        const isMeant = fields.includes(field.getAttribute('name')!) && field.textContent === oldName;
        if (isMeant) field.textContent = newName;
      }
    }
  }
}
