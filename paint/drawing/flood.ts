import tinycolor from 'tinycolor2';

/** Red, green, blue and alpha, 0 to 255 each. */
export type Rgba = readonly [number, number, number, number] | Uint8ClampedArray;

export function parseColorToRgba(color: string | null): Rgba {
  const {r, g, b, a} = tinycolor(color ?? 'rgba(0,0,0,0)').toRgb();
  return [r, g, b, Math.round(a * 255)];
}

export function pixelMatches(x: number, y: number, {data, width}: ImageData, color: Rgba): boolean {
  const at = 4 * (y * width + x);
  return data[at] === color[0] && data[at + 1] === color[1] && data[at + 2] === color[2] && data[at + 3] === color[3];
}

/** Whole pixels as numbers, in the byte order of the machine: comparing those is several times as fast. */
const wholePixels = ({data}: ImageData): Uint32Array => new Uint32Array(data.buffer, data.byteOffset, data.length / 4);
const toWhole = (color: Rgba): number => new Uint32Array(Uint8Array.from(color).buffer)[0];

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
  const {width, height} = source;
  if (x < 0 || y < 0 || x >= width || y >= height) return;
  const read = wholePixels(source);
  const written = source === target ? read : wholePixels(target);
  const wanted = toWhole(match);
  const color = toWhole(paint);
  const isOpen = (at: number): boolean => read[at] === wanted && written[at] !== color;
  const row = y * width;
  if (!isOpen(row + x)) return;
  let left = x;
  while (left > 0 && isOpen(row + left - 1)) left--;
  let isAboveOpen = false;
  let isBelowOpen = false;
  for (let column = left; column < width && isOpen(row + column); column++) {
    written[row + column] = color;
    const above = y > 0 && isOpen(row + column - width);
    const below = y < height - 1 && isOpen(row + column + width);
    if (above && !isAboveOpen) stack.push([column, y - 1]);
    if (below && !isBelowOpen) stack.push([column, y + 1]);
    isAboveOpen = above;
    isBelowOpen = below;
  }
}

/** As `fillSpan`, for all pixels that match, wherever they are. */
export function fillEverywhere(source: ImageData, target: ImageData, paint: Rgba, match: Rgba): void {
  const read = wholePixels(source);
  const written = wholePixels(target);
  const wanted = toWhole(match);
  const color = toWhole(paint);
  for (let at = 0; at < read.length; at++) if (read[at] === wanted) written[at] = color;
}
