import * as Blockly from 'blockly/core';

/** The visible part of a workspace with half as much on every side; null while nothing of it can be seen. */
export function nearView(workspace: Blockly.WorkspaceSvg, around = 0.5): Blockly.utils.Rect | null {
  const {left, top, width, height} = workspace.getMetricsManager().getViewMetrics(true);
  const [x, y] = [width * around, height * around];
  return width > 0 && height > 0 ? new Blockly.utils.Rect(top - y, top + height + y, left - x, left + width + x) : null;
}
