import {paper} from '../graphics';
import {artBoard} from './board';
import {contextOf, makeCanvas, paintOn} from './canvas';
import {findOpaque} from './find-opaque';
import {getRaster, getRasterLayer} from './layers';

/** Pixels, and where their top-left corner lies in the drawing. */
export interface PlacedPixels {
  readonly canvas: HTMLCanvasElement;
  readonly x: number;
  readonly y: number;
}

/**
 * The tools paint on the art board alone. What a costume holds beyond it, such as a photo wider than the stage, waits
 * in a picture of its own below.
 */
export const getOutside = (): paper.Raster | undefined =>
  getRasterLayer().children.find(item => item.data.isOutside) as paper.Raster | undefined;

export function placeRaster(raster: paper.Raster, {canvas, x, y}: PlacedPixels): void {
  raster.matrix = new paper.Matrix().translate(new paper.Point(x + canvas.width / 2, y + canvas.height / 2));
}

export function readPlaced(raster: paper.Raster): PlacedPixels {
  const {x, y} = raster.bounds.topLeft.round();
  return {canvas: raster.canvas, x, y};
}

export function setOutside(pixels: PlacedPixels | null): void {
  getOutside()?.remove();
  if (!pixels) return;
  const raster = new paper.Raster(pixels.canvas);
  Object.assign(raster, {smoothing: 'off', locked: true});
  raster.data.isOutside = true;
  placeRaster(raster, pixels);
  getRasterLayer().insertChild(0, raster);
}

/** What lies on the art board. Reading it takes a while: do it once for each edit. */
export function readBoard(): ImageData {
  const {canvas} = getRaster();
  return contextOf(canvas).getImageData(0, 0, canvas.width, canvas.height);
}

/** Draws into the costume's pixels; `draw` gets a context in drawing coordinates. */
export function drawIntoBitmap(area: paper.Rectangle, draw: (context: CanvasRenderingContext2D) => void): void {
  const context = paintOn(getRaster());
  context.save();
  draw(context);
  context.restore();
  if (!artBoard().contains(area)) setOutside(withoutBoard(compose(getOutside(), area, draw)));
}

/** Everything that the bitmap costume holds, and what `draw` adds. Without need for more, the raster's own canvas. */
export function composeBitmap(
  area?: paper.Rectangle,
  draw?: (context: CanvasRenderingContext2D) => void
): PlacedPixels {
  const raster = getRaster();
  const outside = getOutside();
  if (!outside && !draw) return {canvas: raster.canvas, x: 0, y: 0};
  return compose(outside, area ? area.unite(artBoard()) : artBoard(), context => {
    context.drawImage(raster.canvas, 0, 0);
    draw?.(context);
  });
}

function compose(
  below: paper.Raster | undefined,
  area: paper.Rectangle,
  draw: (context: CanvasRenderingContext2D) => void
): PlacedPixels {
  const bounds = below ? area.unite(below.bounds) : area;
  const x = Math.floor(bounds.left);
  const y = Math.floor(bounds.top);
  const canvas = makeCanvas(Math.ceil(bounds.right) - x, Math.ceil(bounds.bottom) - y);
  const context = contextOf(canvas);
  context.translate(-x, -y);
  if (below) context.drawImage(below.canvas, Math.round(below.bounds.x), Math.round(below.bounds.y));
  draw(context);
  return {canvas, x, y};
}

/** The pixels around the art board, or null when there are none. */
export function withoutBoard({canvas, x, y}: PlacedPixels): PlacedPixels | null {
  const {width, height} = artBoard();
  const around = makeCanvas(canvas.width, canvas.height);
  const context = contextOf(around);
  context.drawImage(canvas, 0, 0);
  context.clearRect(-x, -y, width, height);
  const {data} = context.getImageData(0, 0, around.width, around.height);
  return findOpaque(data, around.width, around.height) ? {canvas: around, x, y} : null;
}

/** Makes the pixels the whole content of the costume. */
export function setBitmap(pixels: PlacedPixels): void {
  const {canvas, x, y} = pixels;
  const raster = getRaster();
  raster.clear();
  paintOn(raster).drawImage(canvas, x, y);
  const isInside = artBoard().contains(new paper.Rectangle(x, y, canvas.width, canvas.height));
  setOutside(isInside ? null : withoutBoard(pixels));
}

/** The smallest rectangle of whole pixels that holds every visible one; of area 0 when there is none. */
export function getOpaqueBounds(raster: paper.Raster, within?: paper.Rectangle): paper.Rectangle {
  const area = within ?? new paper.Rectangle(0, 0, raster.width, raster.height);
  if (area.width < 1 || area.height < 1) return new paper.Rectangle(area.x, area.y, 0, 0);
  const {data, width, height} = raster.getImageData(area);
  const box = findOpaque(data, width, height);
  return box
    ? new paper.Rectangle(area.x + box.x, area.y + box.y, box.width, box.height)
    : new paper.Rectangle(area.x, area.y, 0, 0);
}
