import {paper} from '../graphics';
import {contextOf, copyPicture, paintOn} from './canvas';
import {getPaintingLayer, getRaster} from './layers';
import {findOpaque} from './find-opaque';
import {composeBitmap, getOpaqueBounds, placeRaster, setOutside, type PlacedPixels} from './pixels';

/** Takes the visible pixels of the area out of the bitmap, into a selected item at the same place. */
export function liftPixels(area: paper.Rectangle): paper.Raster | null {
  const bounds = getOpaqueBounds(getRaster(), area);
  if (!bounds.area) return null;
  const {x, y, width, height} = bounds;
  const canvas = copyPicture(getRaster().canvas, width, height, -x, -y);
  paintOn(getRaster()).clearRect(x, y, width, height);
  const raster = makeRaster({canvas, x, y});
  getPaintingLayer().addChild(raster);
  raster.selected = true;
  return raster;
}

/** As `liftPixels`, for all of the costume, what lies around the art board included. */
export function liftAllPixels(): paper.Raster | null {
  const raster = extractBitmapItem(true);
  if (!raster) return null;
  getRaster().clear();
  setOutside(null);
  raster.selected = true;
  return raster;
}

/** A copy of all visible pixels of the costume as one item at the same place, or null when there are none. */
export function extractBitmapItem(insert = false): paper.Raster | null {
  const raster = cropPixels(composeBitmap());
  if (raster && insert) getPaintingLayer().addChild(raster);
  return raster;
}

/** The visible pixels as an item at their place, or null when there are none. */
export function cropPixels({canvas, x, y}: PlacedPixels): paper.Raster | null {
  const {data} = contextOf(canvas).getImageData(0, 0, canvas.width, canvas.height);
  const box = findOpaque(data, canvas.width, canvas.height);
  if (!box) return null;
  const part = copyPicture(canvas, box.width, box.height, -box.x, -box.y);
  return makeRaster({canvas: part, x: x + box.x, y: y + box.y});
}

function makeRaster(pixels: PlacedPixels): paper.Raster {
  const raster = new paper.Raster(pixels.canvas);
  raster.remove();
  raster.smoothing = 'off';
  placeRaster(raster, pixels);
  return raster;
}
