/*
 * Gathers the entries of the context menus for blocks, the workspace, comments and frames, and
 * opens them. Entry builders may yield null or false for what does not apply. `listed` drops
 * those, and `show` hands the rest to the published menu unless nothing is left. `openMenu` is the
 * drawing end: it moves deleting entries to the bottom, draws the lines and fits the menu into the
 * window. Blocks, the workspace and comments have their menus built through a `NamedPoint`, while
 * that of frames is put together where it is shown.
 */
import * as Blockly from 'blockly/core';
import {canChangeInputs, changeInputs, isExtendable, operatorArrows} from './blocks/operators';
import {NamedPoint} from '../../common/named-point';
import {findAddonBlock} from './blocks/procedures';
import type {BlockComment} from './comments';
import {roomBesideFrames} from './frame-room';
import type {Frame} from './frames';
import {scrollIntoView} from './patches';
import {published} from './published';
import type {MenuEntry} from './index';
import {blockBelow, deleteBlock, findPrototype, isOnStage, isShared, switchCall} from './procedures';
import {inGroup, lookUp} from './variables';

type Block = Blockly.BlockSvg;
type Entry = {text: string; callback: () => void; enabled?: boolean; deletes?: boolean} | null | false;

/**
 * The library passes the scope, the event that opened the menu and the one that chose the entry.
 * Here only duplicating reads any of them.
 */
type Callback = (scope?: unknown, event?: Event, choice?: Event) => void;
const entry = (key: string, callback: Callback, enabled = true): Entry => ({text: Blockly.Msg[key], callback, enabled});
/**
 * Lets null and false through, so it can wrap an entry that may not apply.
 */
const deleting = (one: Entry): Entry => one && {...one, deletes: true};
/**
 * The default stands before the spread, so an entry's own `enabled: false` wins.
 */
const listed = (entries: Entry[]): MenuEntry[] => entries.flatMap(one => (one ? {enabled: true, ...one} : []));
const show = (event: Event, entries: MenuEntry[], rtl: boolean): void => {
  if (entries.length) published.ContextMenu.show(event, entries, rtl);
};

/** Opens where there is room in the window, also beyond the edge of the code area. */
export function openMenu(event: Event, entries: any[], rtl = false): void {
  const {ContextMenu, WidgetDiv, common} = Blockly;
  // The library hangs its popups in this container. With the body, the menu is not confined to the
  // code area.
  common.setParentContainer(document.body);
  const last = entries.filter(({deletes}) => deletes);
  const [first, ...more] = last;
  // Only the first deleting entry asks for a line. From A, delete 1, B, delete 2 comes A, B, line,
  // delete 1, delete 2.
  const sorted = [...entries.filter(({deletes}) => !deletes), ...(first ? [{...first, separator: true}, ...more] : [])];
  // An entry may ask for a line above it. The base library has entries that are nothing but a line.
  const lined = sorted.flatMap(({separator, ...one}, i) => {
    // An entry without text is itself the line and stays as it is.
    if (!separator || !one.text) return [{separator, ...one}];
    // At the very top a line would separate nothing, so it is dropped, as when a menu has only
    // deleting entries.
    return i > 0 ? [{separator}, one] : [one];
  });
  try {
    ContextMenu.show(event, lined, rtl);
  } finally {
    // Has to happen even if showing fails, or later popups would hang in the body too.
    common.setParentContainer(null as never);
  }
  const holder = WidgetDiv.getDiv();
  const menu = holder?.querySelector<HTMLElement>('.blocklyContextMenu');
  if (!holder || !menu) return;
  const items = [...menu.querySelectorAll('.blocklyMenuItem')];
  // Deleting entries were sorted to the end, so the last ones are theirs. Counting from the full
  // length matters when there are none: `slice(-0)` would mark every item.
  for (const item of items.slice(items.length - last.length)) item.classList.add('blocklyMenuItemDeletes');
  // The scroll height leaves out the borders, which the difference of the other two adds. No menu
  // gets higher than the window.
  const height = Math.min(menu.scrollHeight + menu.offsetHeight - menu.clientHeight, innerHeight);
  const below = (event as PointerEvent).clientY;
  // Below the pointer if it fits, else above it, else against the lower edge. In a window of 800,
  // a menu of 300 opened at 400 starts at 400, and opened at 600 it starts at 300. One of 500
  // opened at 400 fits neither way and starts at 300.
  const top = below + height <= innerHeight ? below : below >= height ? below - height : innerHeight - height;
  Object.assign(holder.style, {top: `${Math.max(0, top)}px`, height: `${height}px`});
}

const countBlocks = (blocks: readonly Block[]): number => blocks.filter(block => !block.isShadow()).length;

/**
 * Zero takes the plural text as well.
 */
function countText(blocks: number): string {
  const {Msg} = Blockly;
  return blocks === 1 ? Msg.DELETE_BLOCK : Msg.DELETE_X_BLOCKS.replace('%1', String(blocks));
}

/** What the menu of a block offers, also of one in the palette. Definitions may add to it in `customContextMenu`. */
export const blockMenu = new NamedPoint((block: Block, event: Event): MenuEntry[] => {
  const entries = block.isInFlyout ? [] : ownEntries(block, event);
  const menu = listed([...entries, ...variableEntries(block), ...procedureEntries(block), ...operatorEntries(block)]);
  // Gets the finished list and changes it in place. What it adds no longer passes through
  // `listed`, so it must be complete entries.
  block.customContextMenu?.(menu as any[]);
  return menu;
});

export function showBlockMenu(pressed: Block, event: Event): void {
  let block = pressed;
  // A shadow has no menu of its own; the nearest real block around it answers instead.
  while (block.isShadow() && block.getParent()) block = block.getParent()!;
  const {workspace} = block;
  if (workspace.isReadOnly() || !block.contextMenu) return;
  show(event, blockMenu.run(block, event), block.RTL);
}

function ownEntries(block: Block, event: Event): Entry[] {
  const below = blockBelow(block)?.getDescendants(false) ?? [];
  // Descendants include the block itself and all that follows it. A loop holding two blocks with
  // three below it gives 6 - 3 = 3.
  const count = countBlocks(block.getDescendants(false)) - countBlocks(below);
  const {workspace, comment} = block;
  return [
    entry('DUPLICATE_BLOCK', (_scope, _event, choice) => {
      // A copy hangs on the pointer that opened the menu, if there was one.
      const opened = (event as PointerEvent).pointerType ? event : undefined;
      // A choice made by keyboard brings no mouse event, and then none is passed on.
      published.duplicate_(block, opened, choice instanceof MouseEvent ? choice : undefined);
    }),
    entry('COPY_BLOCK', () => published.copy_(block)),
    comment
      ? deleting(entry('REMOVE_COMMENT', () => inGroup(() => comment.dispose())))
      : entry('ADD_COMMENT', () => inGroup(() => beginComment(workspace.addComment(null, block.id)))),
    {text: countText(count), callback: () => deleteBlock(block), deletes: true}
  ];
}

/** The width of the view's edge that scrollbars cover, in pixels. */
const SCROLLBAR = 16;

/** The user writes next, so the whole comment has to be in sight. That of a wide script stands far to its side. */
function beginComment(comment: BlockComment | null): void {
  // Somebody else may have deleted the block in this moment.
  if (!comment) return;
  // Both callers run this within `inGroup`, so the event belongs to the same group as the adding.
  comment.fireCreated();
  const {workspace} = comment;
  // The view can only go where the workspace knows of something.
  workspace.resizeContents();
  const {top, bottom, left, right} = comment.getBoundingRectangle();
  // Pixels become workspace units: at a scale of 0.5, 16 pixels are 32 units.
  const edge = SCROLLBAR / workspace.scale;
  scrollIntoView(workspace, new Blockly.utils.Rect(top - edge, bottom + edge, left - edge, right + edge));
  comment.focusText();
}

function variableEntries(block: Block): Entry[] {
  if (!/^data_(variable|listcontents)$/.test(block.type)) return [];
  // A block in the palette lives in the flyout's workspace, but its variable belongs to the
  // workspace that the flyout serves.
  const workspace = block.workspace.targetWorkspace ?? block.workspace;
  const variable = lookUp(workspace, block.getVars()[0]);
  if (!variable) return [];
  // Plain variables have the empty string as type, so any type at all means a list here.
  const [rename, remove] = variable.type ? ['RENAME_LIST', 'DELETE_LIST'] : ['RENAME_VARIABLE', 'DELETE_VARIABLE'];
  return [
    entry(rename, () => published.Variables.renameVariable(workspace, variable)),
    {
      text: Blockly.Msg[remove].replace('%1', variable.name),
      callback: () => published.Variables.deleteVariable(workspace, variable),
      deletes: true
    }
  ];
}

function procedureEntries(block: Block): Entry[] {
  const {Procedures} = published;
  const edit = entry('EDIT_PROCEDURE', () => Procedures.editProcedureCallback_(block));
  if (block.type === 'procedures_definition') return [edit];
  if (block.type !== 'procedures_call' || findAddonBlock(block.getProcCode!())) return [];
  const workspace = block.workspace.targetWorkspace ?? block.workspace;
  const code = block.getProcCode!();
  const prototype = findPrototype(workspace, code);
  // A definition in this workspace is centred, one on the stage is shown by the published
  // function, and without either the entry is false and drops out.
  return [
    edit,
    prototype
      ? entry('GO_TO_DEFINITION', () => workspace.centerOnBlock(prototype.getRootBlock().id))
      : isOnStage(code) && entry('GO_TO_DEFINITION', () => Procedures.showGlobalProcedure(code)),
    !block.isInFlyout &&
      entry(block.outputConnection ? 'PROCEDURES_TO_STATEMENT' : 'PROCEDURES_TO_REPORTER', () => switchCall(block))
  ];
}

function operatorEntries(block: Block): Entry[] {
  // These entries stand in for the arrows on the block and appear only while those are hidden.
  if (!isExtendable(block) || block.isInFlyout || !operatorArrows.hidden) return [];
  return [
    entry('OPERATORS_ADD_INPUT', () => changeInputs(block, 1), canChangeInputs(block, 1)),
    entry('OPERATORS_REMOVE_INPUT', () => changeInputs(block, -1), canChangeInputs(block, -1))
  ];
}

export function showWorkspaceMenu(workspace: Blockly.WorkspaceSvg, event: Event): void {
  if (!workspace.isReadOnly() && !workspace.isFlyout) show(event, workspaceMenu.run(workspace, event), workspace.RTL);
}

export const workspaceMenu = new NamedPoint((workspace: Blockly.WorkspaceSvg, event: Event): MenuEntry[] => {
  const {clientX = 0, clientY = 0} = event as PointerEvent;
  const place = Blockly.utils.svgMath.screenToWsCoordinates(workspace, new Blockly.utils.Coordinate(clientX, clientY));
  // Deferred scripts are not among the top blocks yet, but cleaning up and deleting must be
  // possible when there are only such.
  const scripts = workspace.getTopBlocks(false).length + workspace.getDeferredScripts().size;
  const count = countBlocks(workspace.getAllBlocks(false));
  return listed([
    entry('UNDO', () => workspace.undo(false), workspace.hasUndoStack()),
    entry('REDO', () => workspace.undo(true), workspace.hasRedoStack()),
    !!published.clipboardXml_ && entry('PASTE', () => inGroup(() => workspace.paste(published.clipboardXml_))),
    workspace.isMovable() && entry('CLEAN_UP', () => cleanUp(workspace), scripts > 0),
    workspace.options.comments &&
      entry('ADD_COMMENT', () => inGroup(() => beginComment(workspace.addComment(null, null, '', place)))),
    workspace.options.comments &&
      entry('ADD_FRAME', () =>
        inGroup(() => workspace.addFrame(null, Blockly.Msg.FRAME_DEFAULT_TITLE, place).fireCreated())
      ),
    {text: countText(count), enabled: scripts > 0, callback: () => deleteAll(workspace), deletes: true}
  ]);
});

/** Between the first script and the corner of the code area. */
const MARGIN = 24;

/** Puts all scripts below each other. Those in frames stay there, and no other comes into one. */
function cleanUp(workspace: Blockly.WorkspaceSvg): void {
  // Has to come first, or scripts still deferred would be missing from the top blocks.
  workspace.materializeAllScripts();
  const room = roomBesideFrames(workspace.frames_.values());
  const gap = workspace.getRenderer().getConstants().MIN_BLOCK_HEIGHT;
  let top = MARGIN;
  // Holds back the recalculation of the content's size during the moves; switching it on again
  // does it once.
  workspace.setResizesEnabled(false);
  inGroup(() => {
    for (const block of workspace.getTopBlocks(true)) {
      if (room.isFramed(block) || !block.isMovable()) continue;
      const bounds = block.getBoundingRectangle();
      const [width, height] = [bounds.right - bounds.left, bounds.bottom - bounds.top];
      top = room.findTop(MARGIN, top, width, height, gap);
      // `moveBy` takes a distance, not a place: a script whose left edge is at 100 moves by 24 -
      // 100 = -76.
      block.moveBy(MARGIN - bounds.left, top - bounds.top, ['cleanup']);
      top += height + gap;
    }
  });
  workspace.setResizesEnabled(true);
}

function deleteAll(workspace: Blockly.WorkspaceSvg): void {
  workspace.materializeAllScripts();
  const scripts = workspace.getTopBlocks(false);
  const count = countBlocks(workspace.getAllBlocks(false));
  const remove = (): void => {
    // Worked out before anything is deleted and only after the user has agreed, so it reflects the
    // blocks as they are then.
    const needed = scripts.filter(isShared);
    inGroup(() => {
      // A script may have gone while the question was open. Without healing, the blocks below go
      // along with the first.
      for (const block of scripts) if (!block.isDeadOrDying() && !needed.includes(block)) block.dispose(false);
    });
    if (needed.length) Blockly.dialog.alert(Blockly.Msg.PROCEDURE_USED);
  };
  // A single block, or none, is not worth a question.
  if (count < 2) return remove();
  Blockly.dialog.confirm(Blockly.Msg.DELETE_ALL_BLOCKS.replace('%1', String(count)), sure => {
    if (sure) remove();
  });
}

export const commentMenu = new NamedPoint((comment: BlockComment, _event: Event): MenuEntry[] =>
  listed([
    !comment.blockId && entry('DUPLICATE_COMMENT', () => published.duplicate_(comment)),
    deleting(entry('REMOVE_COMMENT', () => inGroup(() => comment.dispose())))
  ])
);

export function showCommentMenu(comment: BlockComment, event: Event): void {
  show(event, commentMenu.run(comment, event), comment.workspace.RTL);
}

export function showFrameMenu(frame: Frame, event: Event): void {
  show(
    event,
    listed([
      entry('RENAME_FRAME', () => frame.askTitle()),
      entry(frame.isCollapsed() ? 'EXPAND_FRAME' : 'COLLAPSE_FRAME', () => frame.setCollapsed(!frame.isCollapsed())),
      deleting(entry('DELETE_FRAME', () => inGroup(() => frame.dispose())))
    ]),
    frame.workspace.RTL
  );
}
