import * as Blockly from 'blockly/core';

const {Rect} = Blockly.utils;
type Workspace = Blockly.WorkspaceSvg;

/** The visible part of a workspace with as much again on every side; null while nothing of it can be seen. */
export function nearView(workspace: Workspace): Blockly.utils.Rect | null {
  const {left, top, width, height} = workspace.getMetricsManager().getViewMetrics(true);
  return width > 0 && height > 0 ? new Rect(top - height, top + height * 2, left - width, left + width * 2) : null;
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

function setShown(block: Blockly.BlockSvg, shown: boolean): void {
  const {style} = block.getSvgRoot();
  const display = shown && !block.hiddenByFrame ? '' : 'none';
  if (style.display !== display) style.display = display;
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
