import * as Blockly from 'blockly/core';

/** The visible part of a workspace with half as much on every side; null while nothing of it can be seen. */
export function nearView(workspace: Blockly.WorkspaceSvg): Blockly.utils.Rect | null {
  const {left, top, width, height} = workspace.getMetricsManager().getViewMetrics(true);
  return width > 0 && height > 0
    ? new Blockly.utils.Rect(top - height / 2, top + height * 1.5, left - width / 2, left + width * 1.5)
    : null;
}
