import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../common/named-point';
import {BlockComment, loadComment, writeComment} from './comments';
import {asBlock, copyTo, isArgumentOfPrototype, startDragWithFakeEvent} from './drag';
import {adoptProcedures} from './procedures';
import {published} from './published';
import {mirrored} from './place';
import {inGroup} from './variables';
import {blockToDomWithXY, domToBlock} from './xml';
import {copyXml} from './xml-text';

type Block = Blockly.BlockSvg;
const STEP = 24;

export function isCopyable(item: unknown): item is Block | BlockComment {
  if (item instanceof Blockly.BlockSvg) return !item.isShadow() || isArgumentOfPrototype(item);
  return item instanceof BlockComment;
}

/** A block with what is inside it and below it. */
function toXml(item: Block | BlockComment): Element {
  return item instanceof BlockComment ? writeComment(item, true) : asBlock(blockToDomWithXY(item, true));
}

/** Puts a block or comment on the clipboard that all workspaces of the page share; `single` leaves out what is below it. */
export const copying = new NamedPoint((item: unknown, single = false): void => {
  if (!isCopyable(item)) return;
  published.clipboardXml_ = toXml(item);
  if (single) published.clipboardXml_.querySelector(':scope > next')?.remove();
  published.clipboardSource_ = item.workspace;
});

/**
 * Makes a copy. A pointer that has pressed a block, and is somewhere else now, holds the copy at the same place until
 * the next press.
 */
export function duplicate(item: unknown, event?: MouseEvent, now?: MouseEvent): void {
  if (!isCopyable(item)) return;
  if (item instanceof Blockly.BlockSvg && event) {
    // The drag ends the group: one undo takes the copy back.
    Blockly.Events.setGroup(true);
    startDragWithFakeEvent(item.workspace, event, copyTo(item.workspace, item), now);
  } else {
    inGroup(() => add(toXml(item), item.workspace));
  }
}

/** Adds a copied block or comment. */
export const pasting = new NamedPoint((workspace: Blockly.WorkspaceSvg, element: Element): void => {
  workspace.cancelCurrentGesture();
  const item = add(element, workspace);
  if (item) pasted.run(item);
});

/** What was pasted lies loose and is chosen. */
export const pasted = new NamedPoint((item: Block | BlockComment): void =>
  Blockly.getFocusManager().focusNode(item as unknown as Blockly.IFocusableNode)
);

function add(element: Element, workspace: Blockly.WorkspaceSvg): Block | BlockComment | null {
  const copied = copyXml(element);
  const own = [copied, ...copied.querySelectorAll('[id]')].filter(({tagName}) => tagName !== 'field');
  for (const one of own) one.removeAttribute('id');
  adoptProcedures(workspace, copied);
  const {x, y} = freePlace(copied, workspace);
  const [oldX, oldY] = placeOf(copied);
  for (const one of copied.querySelectorAll('comment')) {
    const [left, top] = placeOf(one);
    if (Number.isFinite(left - oldX)) setPlace(one, left - oldX + x, top - oldY + y);
  }
  setPlace(copied, x, y);
  if (copied.tagName.toLowerCase() !== 'comment') return domToBlock(copied, workspace);
  const comment = loadComment(copied, workspace, null);
  comment?.fireCreated();
  return comment;
}

const placeOf = (element: Element): number[] => ['x', 'y'].map(name => parseFloat(element.getAttribute(name) ?? ''));
const setPlace = (element: Element, x: number, y: number): void => {
  element.setAttribute('x', String(x));
  element.setAttribute('y', String(y));
};

/** Beside the original and every earlier copy; what has no position goes into the middle of the view. */
function freePlace(element: Element, workspace: Blockly.WorkspaceSvg): {x: number; y: number} {
  const view = workspace.getMetricsManager().getViewMetrics(true);
  const [x, y] = placeOf(element);
  const place =
    Number.isFinite(x) && Number.isFinite(y)
      ? mirrored(workspace, {x, y})
      : {x: view.left + view.width / 2, y: view.top + view.height / 3};
  const taken = [...workspace.getTopBlocks(false), ...workspace.getTopComments()].map(item =>
    item.getRelativeToSurfaceXY()
  );
  while (taken.some(other => Math.abs(other.x - place.x) <= 1 && Math.abs(other.y - place.y) <= 1)) {
    place.x += workspace.RTL ? -STEP : STEP;
    place.y += STEP;
  }
  const {x: left, y: top} = mirrored(workspace, place);
  return {x: Math.round(left), y: Math.round(top)};
}

/** Pastes the clipboard into the workspace that it came from. */
export function pasteClipboard(): void {
  const source: Blockly.WorkspaceSvg | null = published.clipboardSource_ ?? published.mainWorkspace;
  const workspace = source?.targetWorkspace ?? source;
  if (published.clipboardXml_ && workspace) inGroup(() => workspace.paste(published.clipboardXml_));
}
