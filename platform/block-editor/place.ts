import * as Blockly from 'blockly/core';

const {Coordinate} = Blockly.utils;

/**
 * Stored positions count from the left; a right-to-left workspace counts from its right edge. The conversion is its own
 * inverse. It uses a width that never changes (see `getWidth` in patches.ts), so scripts keep their distances when the
 * window or the zoom changes.
 */
export function mirrored(workspace: Blockly.Workspace, {x, y}: {x: number; y: number}): Blockly.utils.Coordinate {
  return new Coordinate(workspace.RTL ? workspace.getWidth() - x : x, y);
}
