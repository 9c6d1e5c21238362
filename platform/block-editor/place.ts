import * as Blockly from 'blockly/core';

const {Coordinate} = Blockly.utils;
/** Between a new script and the edges of the view, and from one place that is tried to the next. */
const STEP = 30;

/**
 * Stored positions count from the left; a right-to-left workspace counts from its right edge. The conversion is its own
 * inverse. It uses a width that never changes (see `getWidth` in patches.ts), so scripts keep their distances when the
 * window or the zoom changes.
 */
export function mirrored(workspace: Blockly.Workspace, {x, y}: {x: number; y: number}): Blockly.utils.Coordinate {
  return new Coordinate(workspace.RTL ? workspace.getWidth() - x : x, y);
}

/** Moves a new script to where it hides least of the others, as high up in the view as possible. */
export function moveToFreePlace(script: Blockly.BlockSvg): void {
  const {workspace} = script;
  const {left, top, width, height} = workspace.getMetricsManager().getViewMetrics(true);
  const own = script.getBoundingRectangle();
  const others = workspace
    .getTopBoundedElements()
    .flatMap(item => (item === script ? [] : item.getBoundingRectangle()));
  const start = workspace.RTL ? left + width - STEP - own.getWidth() : left + STEP;
  const forward = workspace.RTL ? -STEP : STEP;
  let best = {x: start, y: top + STEP, hidden: Infinity};
  for (let y = best.y; y + own.getHeight() <= top + height; y += STEP) {
    for (let x = start; x >= left && x + own.getWidth() <= left + width; x += forward) {
      const hidden = others.reduce((sum, other) => sum + overlap(other, x, y, own), 0);
      if (hidden < best.hidden) best = {x, y, hidden};
    }
  }
  script.moveBy(best.x - own.left, best.y - own.top);
}

function overlap(other: Blockly.utils.Rect, x: number, y: number, own: Blockly.utils.Rect): number {
  const width = Math.min(other.right, x + own.getWidth()) - Math.max(other.left, x);
  const height = Math.min(other.bottom, y + own.getHeight()) - Math.max(other.top, y);
  return Math.max(0, width) * Math.max(0, height);
}
