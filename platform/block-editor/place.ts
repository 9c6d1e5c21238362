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

/** What a script covers. Between its wide blocks there may be room. */
export const boxesOf = (script: Blockly.BlockSvg): Blockly.utils.Rect[] =>
  script
    .getDescendants(false)
    // Of what is far from the view, nobody knows the place yet.
    .filter(block => block.initialized && (block === script || !block.outputConnection))
    .map(block => block.getBoundingRectangleWithoutChildren());

/**
 * Moves a new script to where nothing else is, or else to where it hides least of the other blocks, as high up in the
 * view as possible.
 */
export function moveToFreePlace(script: Blockly.BlockSvg): void {
  const {left, top, width, height} = script.workspace.getMetricsManager().getViewMetrics(true);
  const view = new Blockly.utils.Rect(top, top + height, left, left + width);
  const others = script.workspace
    .getTopBoundedElements()
    .filter(item => item !== script && view.intersects(item.getBoundingRectangle()));
  const whole = others.map(item => item.getBoundingRectangle());
  let best = findPlace(script, view, whole);
  if (best.hidden > 0)
    best = findPlace(
      script,
      view,
      others.flatMap((item, i) => (item instanceof Blockly.BlockSvg ? boxesOf(item) : whole[i]))
    );
  const own = script.getBoundingRectangle();
  script.moveBy(best.x - own.left, best.y - own.top);
}

function findPlace(
  script: Blockly.BlockSvg,
  {left, right, top, bottom}: Blockly.utils.Rect,
  others: readonly Blockly.utils.Rect[]
): {x: number; y: number; hidden: number} {
  const own = script.getBoundingRectangle();
  const start = script.workspace.RTL ? right - STEP - own.getWidth() : left + STEP;
  const forward = script.workspace.RTL ? -STEP : STEP;
  let best = {x: start, y: top + STEP, hidden: Infinity};
  for (let y = best.y; y + own.getHeight() <= bottom; y += STEP) {
    for (let x = start; x >= left && x + own.getWidth() <= right; x += forward) {
      const hidden = others.reduce((sum, other) => sum + overlap(other, x, y, own), 0);
      if (hidden < best.hidden) best = {x, y, hidden};
    }
  }
  return best;
}

function overlap(other: Blockly.utils.Rect, x: number, y: number, own: Blockly.utils.Rect): number {
  const width = Math.min(other.right, x + own.getWidth()) - Math.max(other.left, x);
  const height = Math.min(other.bottom, y + own.getHeight()) - Math.max(other.top, y);
  return Math.max(0, width) * Math.max(0, height);
}
