import * as Blockly from 'blockly/core';
import {canChangeInputs, changeInputs, isExtendable, operatorArrows} from './blocks/operators';
import {findAddonBlock} from './blocks/procedures';
import type {BlockComment} from './comments';
import type {Frame} from './frames';
import {hooks} from './hooks';
import {deleteBlock, findPrototype, switchCall} from './procedures';
import {inGroup, lookUp} from './variables';

type Block = Blockly.BlockSvg;
type Entry = {text: string; callback: () => void; enabled?: boolean} | null | false;

const entry = (key: string, callback: () => void, enabled = true): Entry =>
  ({text: Blockly.Msg[key], callback, enabled});
const show = (event: Event, entries: Entry[], rtl: boolean): void =>
  hooks.ContextMenu.show(event, entries.filter(Boolean).map(one => ({enabled: true, ...one as object})), rtl);

const countBlocks = (blocks: readonly Block[]): number => blocks.filter(block => !block.isShadow()).length;

function countText(blocks: number): string {
  const {Msg} = Blockly;
  return blocks === 1 ? Msg.DELETE_BLOCK : Msg.DELETE_X_BLOCKS.replace('%1', String(blocks));
}

/** What a block's menu offers. Definitions may add to it in `customContextMenu`. */
export function showBlockMenu(pressed: Block, event: Event): void {
  const block = pressed.isShadow() ? pressed.getParent() ?? pressed : pressed;
  const {workspace} = block;
  if (workspace.isReadOnly() || !block.contextMenu) return;
  const entries = block.isInFlyout ? [] : ownEntries(block, event);
  const menu: any[] = [...entries, ...variableEntries(block), ...procedureEntries(block),
    ...operatorEntries(block)].filter(Boolean);
  block.customContextMenu?.(menu);
  if (menu.length) show(event, menu, block.RTL);
}

function ownEntries(block: Block, event: Event): Entry[] {
  const below = block.getNextBlock()?.getDescendants(false) ?? [];
  const count = countBlocks(block.getDescendants(false)) - countBlocks(below);
  const {workspace, comment} = block;
  return [
    entry('DUPLICATE_BLOCK', () => hooks.duplicate_(block, event)),
    entry('COPY_BLOCK', () => hooks.copy_(block)),
    comment ? entry('REMOVE_COMMENT', () => inGroup(() => comment.dispose())) :
      entry('ADD_COMMENT', () => inGroup(() => {
        const made = workspace.addComment(null, block.id)!;
        made.fireCreated();
        made.focusText();
      })),
    {text: countText(count), callback: () => deleteBlock(block)}
  ];
}

function variableEntries(block: Block): Entry[] {
  if (!/^data_(variable|listcontents)$/.test(block.type)) return [];
  const workspace = block.workspace.targetWorkspace ?? block.workspace;
  const variable = lookUp(workspace, block.getVars()[0]);
  if (!variable) return [];
  const [rename, remove] = variable.type ? ['RENAME_LIST', 'DELETE_LIST'] : ['RENAME_VARIABLE', 'DELETE_VARIABLE'];
  return [entry(rename, () => hooks.Variables.renameVariable(workspace, variable)),
    {text: Blockly.Msg[remove].replace('%1', variable.name),
      callback: () => hooks.Variables.deleteVariable(workspace, variable)}];
}

function procedureEntries(block: Block): Entry[] {
  const {Procedures} = hooks;
  const edit = entry('EDIT_PROCEDURE', () => Procedures.editProcedureCallback_(block));
  if (block.type === 'procedures_definition') return [edit];
  if (block.type !== 'procedures_call' || findAddonBlock(block.getProcCode!())) return [];
  const workspace = block.workspace.targetWorkspace ?? block.workspace;
  const prototype = findPrototype(workspace, block.getProcCode!());
  return [
    edit,
    !!prototype && entry('GO_TO_DEFINITION', () => workspace.centerOnBlock(prototype.getRootBlock().id)),
    !block.isInFlyout && entry(block.outputConnection ? 'PROCEDURES_TO_STATEMENT' : 'PROCEDURES_TO_REPORTER',
      () => switchCall(block))
  ];
}

function operatorEntries(block: Block): Entry[] {
  if (!isExtendable(block) || block.isInFlyout || !operatorArrows.hidden) return [];
  return [
    entry('OPERATORS_ADD_INPUT', () => changeInputs(block, 1), canChangeInputs(block, 1)),
    entry('OPERATORS_REMOVE_INPUT', () => changeInputs(block, -1), canChangeInputs(block, -1))
  ];
}

export function showWorkspaceMenu(workspace: Blockly.WorkspaceSvg, event: Event): void {
  if (workspace.isReadOnly() || workspace.isFlyout) return;
  const {clientX = 0, clientY = 0} = event as PointerEvent;
  const place = Blockly.utils.svgMath.screenToWsCoordinates(workspace, new Blockly.utils.Coordinate(clientX, clientY));
  const scripts = workspace.getTopBlocks(false).length + workspace.getDeferredScripts().size;
  const count = countBlocks(workspace.getAllBlocks(false));
  show(event, [
    entry('UNDO', () => workspace.undo(false), workspace.hasUndoStack()),
    entry('REDO', () => workspace.undo(true), workspace.hasRedoStack()),
    !!hooks.clipboardXml_ && entry('PASTE', () => inGroup(() => workspace.paste(hooks.clipboardXml_))),
    workspace.isMovable() && entry('CLEAN_UP', () => cleanUp(workspace), scripts > 0),
    workspace.options.comments && entry('ADD_COMMENT', () => inGroup(() => {
      const comment = workspace.addComment(null, null, '', place)!;
      comment.fireCreated();
      comment.focusText();
    })),
    workspace.options.comments && entry('ADD_FRAME', () => inGroup(() =>
      workspace.addFrame(null, Blockly.Msg.FRAME_DEFAULT_TITLE, place).fireCreated())),
    {text: countText(count), enabled: scripts > 0, callback: () => deleteAll(workspace)}
  ], workspace.RTL);
}

function cleanUp(workspace: Blockly.WorkspaceSvg): void {
  workspace.materializeAllScripts();
  workspace.cleanUp();
}

function deleteAll(workspace: Blockly.WorkspaceSvg): void {
  workspace.materializeAllScripts();
  const scripts = workspace.getTopBlocks(false);
  const count = countBlocks(workspace.getAllBlocks(false));
  const remove = (): void =>
    inGroup(() => { for (const block of scripts) if (!block.isDeadOrDying()) block.dispose(false); });
  if (count < 2) return remove();
  Blockly.dialog.confirm(Blockly.Msg.DELETE_ALL_BLOCKS.replace('%1', String(count)), sure => { if (sure) remove(); });
}

export function showCommentMenu(comment: BlockComment, event: Event): void {
  show(event, [
    !comment.blockId && entry('DUPLICATE_COMMENT', () => hooks.duplicate_(comment)),
    entry('REMOVE_COMMENT', () => inGroup(() => comment.dispose()))
  ], comment.workspace.RTL);
}

export function showFrameMenu(frame: Frame, event: Event): void {
  show(event, [
    entry('RENAME_FRAME', () => frame.askTitle()),
    entry(frame.isCollapsed() ? 'EXPAND_FRAME' : 'COLLAPSE_FRAME', () => frame.setCollapsed(!frame.isCollapsed())),
    entry('DELETE_FRAME', () => inGroup(() => frame.dispose()))
  ], frame.workspace.RTL);
}
