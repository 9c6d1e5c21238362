import tinycolor from 'tinycolor2';

/** Red, green, blue and alpha, 0 to 255 each. */
export type Rgba = readonly [number, number, number, number] | Uint8ClampedArray;

export function parseColorToRgba(color: string | null): Rgba {
  const {r, g, b, a} = tinycolor(color ?? 'rgba(0,0,0,0)').toRgb();
  return [r, g, b, Math.round(a * 255)];
}

export const readPixel = (x: number, y: number, context: CanvasRenderingContext2D): Rgba =>
  context.getImageData(x, y, 1, 1).data;

export function pixelMatches(x: number, y: number, {data, width}: ImageData, color: Rgba): boolean {
  const at = 4 * (y * width + x);
  return data[at] === color[0] && data[at + 1] === color[1] && data[at + 2] === color[2] && data[at + 3] === color[3];
}

export function writePixel(x: number, y: number, {data, width}: ImageData, color: Rgba): void {
  data.set(color, 4 * (y * width + x));
}

/**
 * Paints the run of matching pixels around the position and pushes the runs above and below it, from which the fill
 * goes on. Source and target may be the same.
 */
export function fillSpan(
  x: number,
  y: number,
  source: ImageData,
  target: ImageData,
  paint: Rgba,
  match: Rgba,
  stack: [number, number][]
): void {
  const isOpen = (column: number, row: number): boolean =>
    pixelMatches(column, row, source, match) && (source === target || !pixelMatches(column, row, target, paint));
  if (x < 0 || y < 0 || x >= source.width || y >= source.height || !isOpen(x, y)) return;
  let left = x;
  while (left > 0 && isOpen(left - 1, y)) left--;
  const wasOpen = [false, false];
  for (let column = left; column < source.width && isOpen(column, y); column++) {
    writePixel(column, y, target, paint);
    for (const [i, row] of [y - 1, y + 1].entries()) {
      const open = row >= 0 && row < source.height && isOpen(column, row);
      if (open && !wasOpen[i]) stack.push([column, row]);
      wasOpen[i] = open;
    }
  }
}
