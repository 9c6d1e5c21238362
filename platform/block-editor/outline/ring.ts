/*
 * Draws a frame around the place that has the keyboard, and works out the bounds of such a place.
 * `boundsOf` turns a stop into workspace units, which `show` takes to size the frame.
 */
import * as Blockly from 'blockly/core';
import {svg} from '../fields/panel';
import {setAttributes} from '../surface-item';
import type {Stop} from './words';

const {Coordinate, Rect, svgMath} = Blockly.utils;
const GAP = 3;
/** Of an empty place. */
const WIDTH = 56;
const HEIGHT = 32;

/** Shows where in a workspace the keyboard is. */
export class FocusRing {
  private readonly root = svg('g', {class: 'blocklyOutlineRing'}, svg('rect', {rx: 8}), svg('rect', {rx: 8}));

  show(workspace: Blockly.WorkspaceSvg, {left, top, right, bottom}: Blockly.utils.Rect): void {
    // The gap counts on both sides: from 10 to 110 gives x 7 and width 106.
    const box = {x: left - GAP, y: top - GAP, width: right - left + 2 * GAP, height: bottom - top + 2 * GAP};
    for (const rect of this.root.children) setAttributes(rect, box);
    const layer = workspace.getBubbleCanvas();
    // SVG paints later children on top, so the ring has to be last. Appending also moves it out of
    // any other workspace.
    if (this.root !== layer.lastChild) layer.append(this.root);
  }

  hide(): void {
    this.root.remove();
  }

  get isShown(): boolean {
    return this.root.isConnected;
  }
}

/** In workspace units. */
export function boundsOf({block, field, input}: Stop): Blockly.utils.Rect {
  const {workspace} = block;
  if (field) {
    // These are screen pixels, so both corners are converted. `Rect` takes top, bottom, left,
    // right.
    const {left, top, right, bottom} = field.getScaledBBox();
    const start = svgMath.screenToWsCoordinates(workspace, new Coordinate(left, top));
    const end = svgMath.screenToWsCoordinates(workspace, new Coordinate(right, bottom));
    return new Rect(start.y, end.y, start.x, end.x);
  }
  if (!input) return block.getBoundingRectangleWithoutChildren();
  const {x, y} = input.connection as Blockly.RenderedConnection;
  // From right to left the place extends leftwards: x 100 gives 44 to 100.
  const left = block.RTL ? x - WIDTH : x;
  return new Rect(y, y + HEIGHT, left, left + WIDTH);
}
