import {paper} from '../graphics';
import {contextOf, makeCanvas} from '../drawing/canvas';
import {drawFloating, getFloatingArea} from '../drawing/floating';
import {getDrawnItems, getStyledItem} from '../drawing/items';
import {getPaintingLayer} from '../drawing/layers';
import {cropPixels, extractBitmapItem} from '../drawing/lift';
import {loadItem, saveItem, type SavedItem} from '../drawing/saved-item';
import {getSelectedDrawnItems, getSelectedTopItems, selectWithContainers} from '../drawing/selection';
import {thicknessOf} from '../drawing/style';
import type {Editor} from '../editor';
import * as actions from '../state/actions';
import {isBitmap} from '../state/formats';
import {removeSelection} from './remove';

/** In drawing units, to the right and down, for every paste since the copy. */
const PASTE_STEP = 10;

/** Copies the selection, or without one everything. Later costumes can take it, too. */
export function copySelection(editor: Editor): void {
  const items = collect(editor);
  if (items.length) editor.dispatch(actions.setClipboard(items.map(saveItem)));
}

function collect({state: {mode, format}}: Editor): paper.Item[] {
  const selected =
    mode === 'RESHAPE' ? [...new Set(getSelectedDrawnItems().map(getStyledItem))] : getSelectedTopItems();
  if (selected.length) return selected;
  if (!isBitmap(format)) return getDrawnItems();
  const pixels = extractBitmapItem();
  return pixels ? [pixels] : [];
}

export function cutSelection(editor: Editor): void {
  copySelection(editor);
  if (removeSelection(editor)) editor.clearSelectedItems();
}

export function pasteItems(editor: Editor): void {
  editor.clearSelectedItems();
  const {clipboard, format} = editor.state;
  let items = (clipboard.items as readonly SavedItem[]).map(loadItem);
  if (!items.length) return;
  if (isBitmap(format) && !(items.length === 1 && items[0] instanceof paper.Raster)) {
    const pixels = toPixels(items);
    if (!pixels) return;
    items = [pixels];
  }
  if (!isBitmap(format)) items = items.map(toVector);
  const offset = PASTE_STEP * clipboard.pasteOffset;
  for (const item of items) {
    getPaintingLayer().addChild(item);
    item.translate(new paper.Point(offset, offset));
    selectWithContainers(item, true);
  }
  editor.dispatch(actions.incrementPasteOffset());
  editor.setSelectedItems();
  editor.onUpdateImage();
}

/** The outline of a shape from a bitmap costume is measured on screen; in the drawing it has its own width. */
function toVector(item: paper.Item): paper.Item {
  if (!(item instanceof paper.Shape)) return item;
  const path = item.toPath(false);
  path.strokeScaling = true;
  path.strokeWidth = thicknessOf(item) ?? 0;
  return path;
}

/** As the tools would paint them: shapes of bitmap costumes keep their hard edges. */
function toPixels(items: readonly paper.Item[]): paper.Raster | null {
  const area = items.map(getFloatingArea).reduce((all, one) => all.unite(one));
  const [x, y] = [Math.floor(area.x), Math.floor(area.y)];
  const canvas = makeCanvas(Math.ceil(area.right) - x, Math.ceil(area.bottom) - y);
  const context = contextOf(canvas);
  context.translate(-x, -y);
  for (const item of items) drawFloating(item, context);
  return cropPixels({canvas, x, y});
}
