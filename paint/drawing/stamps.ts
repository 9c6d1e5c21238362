import {contextOf, makeCanvas} from './canvas';

/** How bitmap tools paint: one dab, prepared once and copied to every point of a line. */

export type FillStyle = string | CanvasGradient | null;

/**
 * A dab of the size, round and with hard edges. The eraser's look is for the preview under the pointer: it shows the
 * area that a stroke would take away.
 */
export function makeBrushStamp(size: number, fill: FillStyle, isEraser = false): HTMLCanvasElement {
  const side = Math.max(1, Math.trunc(size));
  const stamp = makeCanvas(side, side);
  const context = contextOf(stamp);
  const rows = spansOfDisc(side);
  context.fillStyle = isEraser ? 'white' : (fill ?? 'transparent');
  rows.forEach((inset, y) => context.fillRect(inset, y, side - 2 * inset, 1));
  if (!isEraser) return stamp;
  context.fillStyle = 'cornflowerblue';
  rows.forEach((inset, y) => {
    const next = Math.max(inset + 1, rows[y - 1] ?? side / 2, rows[y + 1] ?? side / 2);
    context.fillRect(inset, y, next - inset, 1);
    context.fillRect(side - next, y, next - inset, 1);
  });
  return stamp;
}

/** The empty pixels left of a disc, row by row. Very small ones are squares: as discs they would look like crosses. */
function spansOfDisc(side: number): number[] {
  if (side < 4) return Array.from({length: side}, () => 0);
  const radius = side / 2;
  return Array.from({length: side}, (_, y) => {
    const height = Math.abs(y + 0.5 - radius);
    return Math.round(radius - Math.sqrt(Math.max(0, radius * radius - height * height)));
  });
}

/** Copies the stamp to every point of the line. */
export function stampLine(context: CanvasRenderingContext2D, stamp: HTMLCanvasElement, from: Place, to: Place): void {
  const half = Math.ceil(stamp.width / 2);
  walkLine(from, to, (x, y) => context.drawImage(stamp, x - half, y - half));
}

interface Place {
  readonly x: number;
  readonly y: number;
}

/** Visits every pixel of the straight line, both ends included. */
export function walkLine(from: Place, to: Place, visit: (x: number, y: number) => void): void {
  let x = Math.trunc(from.x);
  let y = Math.trunc(from.y);
  const endX = Math.trunc(to.x);
  const endY = Math.trunc(to.y);
  const width = Math.abs(endX - x);
  const height = Math.abs(endY - y);
  const stepX = Math.sign(endX - x);
  const stepY = Math.sign(endY - y);
  let error = width - height;
  for (;;) {
    visit(x, y);
    if (x === endX && y === endY) return;
    const doubled = 2 * error;
    if (doubled > -height) {
      error -= height;
      x += stepX;
    }
    if (doubled < width) {
      error += width;
      y += stepY;
    }
  }
}

/** Stamps of these overlap visibly: they are painted through a mask. */
export const needsColorMask = (fill: FillStyle): boolean =>
  typeof fill === 'string' ? fill.startsWith('rgba(') || (fill.startsWith('#') && fill.length > 7) : fill !== null;

/** Stamp into `context`, then call `unmask` once. */
export function beginColorMask(
  target: CanvasRenderingContext2D,
  fill: FillStyle
): {context: CanvasRenderingContext2D; unmask: () => void} {
  const style = fill ?? '#00000000';
  if (!needsColorMask(style)) {
    target.fillStyle = style;
    return {context: target, unmask: () => {}};
  }
  const mask = makeCanvas(target.canvas.width, target.canvas.height);
  const context = contextOf(mask);
  return {
    context,
    unmask() {
      context.globalCompositeOperation = 'source-in';
      context.fillStyle = style;
      context.fillRect(0, 0, mask.width, mask.height);
      target.drawImage(mask, 0, 0);
    }
  };
}
