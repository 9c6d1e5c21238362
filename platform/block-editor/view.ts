import * as Blockly from 'blockly/core';

const {Rect} = Blockly.utils;
type Workspace = Blockly.WorkspaceSvg;

/** The visible part of a workspace with half as much on every side; null while nothing of it can be seen. */
export function nearView(workspace: Workspace): Blockly.utils.Rect | null {
  const {left, top, width, height} = workspace.getMetricsManager().getViewMetrics(true);
  return width > 0 && height > 0 ? new Rect(top - height / 2, top + height * 1.5, left - width / 2,
    left + width * 1.5) : null;
}

/** Takes scripts that are far from the view out of layout and painting. Their size on the screen is not needed. */
export function hideFarScripts(workspace: Workspace): void {
  const near = nearView(workspace);
  if (!near) return;
  for (const block of workspace.getTopBlocks(false)) {
    setShown(block, block.isDragging() || near.intersects(block.getBoundingRectangle()));
  }
}

export function showAllScripts(workspace: Workspace): void {
  for (const block of workspace.getTopBlocks(false)) setShown(block, true);
}

const holders = new WeakMap<Workspace, SVGSVGElement>();

/**
 * Hidden scripts stay in the page, inside an element that is not laid out. Hiding them by their own style would not do:
 * the browser still lays out the text of a hidden group at every change of size.
 */
function holderOf(workspace: Workspace): SVGSVGElement {
  let holder = holders.get(workspace);
  if (!holder) {
    holder = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
    holder.style.display = 'none';
    workspace.getCanvas().prepend(holder);
    holders.set(workspace, holder);
  }
  return holder;
}

export function setShown(block: Blockly.BlockSvg, shown: boolean): void {
  const root = block.getSvgRoot();
  const canvas = block.workspace.getCanvas();
  const holder = holderOf(block.workspace);
  if (shown && !block.hiddenByFrame) {
    if (root.parentNode === holder) canvas.append(root);
  } else if (root.parentNode === canvas && !root.contains(document.activeElement)) {
    holder.append(root);
  }
}

const waiting = new WeakSet<Workspace>();

/** Calls back in the next frame after the view or any script has moved. */
export function watchView(workspace: Workspace, update: () => void): void {
  workspace.addChangeListener(event => {
    if (event.isUiEvent && event.type !== 'viewport_change' || waiting.has(workspace)) return;
    waiting.add(workspace);
    requestAnimationFrame(() => {
      waiting.delete(workspace);
      if (workspace.rendered) update();
    });
  });
}
