/*
 * Flips the drawing or moves it to the middle of the stage. Items are transformed in place, while
 * a bitmap costume without a selection is flipped by redrawing its pixels. Afterwards the
 * selection is set again and then the changed image is reported; when no items are found, neither
 * happens.
 */
import {artBoard, boardCentre} from '../drawing/board';
import {contextOf, makeCanvas} from '../drawing/canvas';
import {boundsOf, getDrawnItems} from '../drawing/items';
import {composeBitmap, setBitmap} from '../drawing/pixels';
import {getSelectedTopItems} from '../drawing/selection';
import type {Editor} from '../editor';
import {isBitmap} from '../state/formats';

export const flipHorizontally = (editor: Editor): void => flip(editor, -1, 1);
export const flipVertically = (editor: Editor): void => flip(editor, 1, -1);

/** Mirrors the selection, or without one everything, as a whole. */
function flip(editor: Editor, x: 1 | -1, y: 1 | -1): void {
  const selected = getSelectedTopItems();
  if (!selected.length && isBitmap(editor.state.format)) flipBitmap(x, y);
  else {
    const items = selected.length ? selected : getDrawnItems();
    if (!items.length) return;
    // One centre for all items, so they also change places: in bounds from 0 to 100, an item at 0
    // to 20 ends at 80 to 100.
    const centre = boundsOf(items).center;
    for (const item of items) item.scale(x, y, centre);
  }
  editor.setSelectedItems();
  editor.onUpdateImage();
}

function flipBitmap(x: 1 | -1, y: 1 | -1): void {
  const pixels = composeBitmap();
  const {width, height} = pixels.canvas;
  const canvas = makeCanvas(width, height);
  const context = contextOf(canvas);
  context.scale(x, y);
  // The negative scale turns the range from -width to 0 into 0 to width, so the image has to start
  // at -width to land on the canvas.
  context.drawImage(pixels.canvas, x < 0 ? -width : 0, y < 0 ? -height : 0);
  const board = artBoard();
  setBitmap({
    canvas,
    x: x < 0 ? board.width - pixels.x - width : pixels.x,
    y: y < 0 ? board.height - pixels.y - height : pixels.y
  });
}

/** Moves the selection, or without one the whole vector drawing, to the middle of the stage. */
export function centerSelection(editor: Editor): void {
  let items = getSelectedTopItems();
  // For a bitmap costume without a selection the list stays empty, and the command does nothing.
  if (!items.length && !isBitmap(editor.state.format)) items = getDrawnItems();
  if (!items.length) return;
  const way = boardCentre().subtract(boundsOf(items).center);
  // Pixels stay on their grid.
  for (const item of items) item.translate(isBitmap(editor.state.format) ? way.round() : way);
  editor.setSelectedItems();
  editor.onUpdateImage();
}
