/*
 * Turns the drawing into a snapshot and puts one back. Saving compares each item and bitmap tile
 * with the snapshot passed as `before` and reuses its objects where they match. Restoring clears
 * the drawing first, then loads the items, and repaints the raster only for a bitmap costume.
 */
import {contextOf, makeCanvas, paintOn} from './canvas';
import {clearDrawing, getPaintingLayer, getRaster} from './layers';
import {getDrawnItems} from './items';
import {getOutside, readPlaced, setOutside, type PlacedPixels} from './pixels';
import {loadItem, saveItem, type SavedItem} from './saved-item';
import {cutTiles, joinTiles, type Tiles} from './tiles';

/** The drawing at one moment. Steps that follow each other share whatever stayed the same. */
export interface DrawingSnapshot {
  readonly items: readonly SavedItem[];
  readonly bitmap: Tiles | null;
  readonly outside: PlacedPixels | null;
}

/** `pixels` are those of a bitmap costume, null for a vector one. */
export function saveDrawing(pixels: ImageData | null, before?: DrawingSnapshot): DrawingSnapshot {
  const known = new Map(before?.items.map(item => [item.json, item]));
  const items = getDrawnItems().map(item => {
    const saved = saveItem(item);
    const same = known.get(saved.json);
    // Equal JSON is not enough: the pictures are compared by identity, so an item with another
    // picture object is kept as newly saved.
    return same && same.pictures.every((picture, i) => picture === saved.pictures[i]) ? same : saved;
  });
  if (!pixels) return {items, bitmap: null, outside: null};
  const outside = getOutside();
  return {items, bitmap: cutTiles(pixels, before?.bitmap), outside: outside ? readPlaced(outside) : null};
}

export function restoreDrawing({items, bitmap, outside}: DrawingSnapshot): void {
  clearDrawing();
  getPaintingLayer().addChildren(items.map(loadItem));
  // Vector snapshots end here, without touching the raster or the outside pixels.
  if (!bitmap) return;
  const canvas = makeCanvas(bitmap.width, bitmap.height);
  contextOf(canvas).putImageData(joinTiles(bitmap), 0, 0);
  paintOn(getRaster()).drawImage(canvas, 0, 0);
  setOutside(outside);
}
