import {paper} from '../graphics';
import {contextOf, makeCanvas} from './canvas';
import {getDrawnItems} from './items';
import {drawIntoBitmap} from './pixels';
import {endsOf} from './style';
import {beginColorMask, makeBrushStamp, stampLine, type FillStyle} from './stamps';

/**
 * In a bitmap costume, a selection, a new shape and a text float above the pixels until something else is done. This
 * turns them into pixels, all of them or the given ones. false when there were none.
 */
export function settleFloating(items = getDrawnItems()): boolean {
  for (const item of items) {
    drawIntoBitmap(getFloatingArea(item), context => drawFloating(item, context));
    item.remove();
  }
  return items.length > 0;
}

/** Everything that the item would paint on. */
export const getFloatingArea = (item: paper.Item): paper.Rectangle => item.strokeBounds.expand(4);

/** Draws the item as it would be committed, into a context in drawing coordinates. */
export function drawFloating(item: paper.Item, context: CanvasRenderingContext2D): void {
  if (item instanceof paper.Raster) drawRaster(item, context);
  else if (item instanceof paper.Shape) drawShape(item, context);
  else {
    const {x, y} = item.strokeBounds;
    const picture = item.rasterize({resolution: 72, insert: false});
    context.drawImage(picture.canvas, Math.floor(x), Math.floor(y));
  }
}

function drawRaster(raster: paper.Raster, context: CanvasRenderingContext2D): void {
  const {width, height, matrix} = raster;
  context.save();
  context.imageSmoothingEnabled = false;
  // Pixels that were only moved stay sharp.
  const isMoved = matrix.a === 1 && matrix.d === 1 && !matrix.b && !matrix.c;
  if (isMoved) context.translate(Math.round(matrix.tx - width / 2), Math.round(matrix.ty - height / 2));
  else {
    context.transform(matrix.a, matrix.b, matrix.c, matrix.d, matrix.tx, matrix.ty);
    context.translate(-width / 2, -height / 2);
  }
  context.drawImage(raster.canvas, 0, 0);
  context.restore();
}

/** Without an outline width the shape is filled. Otherwise its outline is painted with the brush, pixel by pixel. */
function drawShape(shape: paper.Shape, target: CanvasRenderingContext2D): void {
  const isFilled = !shape.strokeWidth;
  const color = isFilled ? shape.fillColor : shape.strokeColor;
  if (!color) return;
  const area = getFloatingArea(shape);
  const left = Math.floor(area.left);
  const top = Math.floor(area.top);
  const canvas = makeCanvas(Math.ceil(area.right) - left, Math.ceil(area.bottom) - top);
  const context = contextOf(canvas);
  const style = toFillStyle(color, context, left, top);
  const outline = shape.toPath(false);
  outline.translate(new paper.Point(-left, -top));
  if (isFilled) {
    context.fillStyle = style;
    fillPixels(outline, context);
  } else {
    const {context: stamped, unmask} = beginColorMask(context, style);
    const zoom = shape.data.zoomLevel ?? paper.view.zoom;
    // Undo steps round their numbers, and the stamp would cut 9.9999 to 9.
    const width = Number((shape.strokeWidth / zoom).toFixed(2));
    const stamp = makeBrushStamp(width, typeof style === 'string' && stamped === context ? style : 'black');
    const points = outline.clone({insert: false}) as paper.Path;
    points.flatten(0.25);
    const corners = points.segments.map(segment => segment.point);
    corners.forEach((corner, i) => stampLine(stamped, stamp, corner, corners[(i + 1) % corners.length]));
    unmask();
  }
  target.drawImage(canvas, left, top);
}

/** Fills whole pixels, those whose middle lies inside, so that edges are as hard as those of the brush. */
function fillPixels(path: paper.Path, context: CanvasRenderingContext2D): void {
  const outline = path.clone({insert: false}) as paper.Path;
  outline.flatten(0.25);
  const points = outline.segments.map(segment => segment.point);
  const {top, bottom} = outline.bounds;
  for (let y = Math.max(0, Math.round(top)); y < Math.round(bottom); y++) {
    const middle = y + 0.5;
    const crossings = points
      .flatMap((a, i) => {
        const b = points[(i + 1) % points.length];
        return a.y <= middle !== b.y <= middle ? [a.x + ((middle - a.y) / (b.y - a.y)) * (b.x - a.x)] : [];
      })
      .sort((a, b) => a - b);
    for (let i = 0; i + 1 < crossings.length; i += 2) {
      const from = Math.round(crossings[i]);
      context.fillRect(from, y, Math.round(crossings[i + 1]) - from, 1);
    }
  }
}

/** A gradient runs between the same points as that of the item. */
export function toFillStyle(
  color: paper.Color,
  context: CanvasRenderingContext2D,
  left = 0,
  top = 0
): Exclude<FillStyle, null> {
  if (!color.gradient) return color.toCSS(color.alpha === 1);
  const {gradient} = color;
  const {origin, destination} = endsOf(color);
  const [x, y, endX, endY] = [origin.x - left, origin.y - top, destination.x - left, destination.y - top];
  const style = gradient.radial
    ? context.createRadialGradient(x, y, 0, x, y, origin.getDistance(destination))
    : context.createLinearGradient(x, y, endX, endY);
  const {stops} = gradient;
  stops.forEach((stop, i) => style.addColorStop(stop.offset ?? i / (stops.length - 1), stop.color.toCSS(false)));
  return style;
}
