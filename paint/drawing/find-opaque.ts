/**
 * Trims transparent margins off RGBA pixels: `findOpaque` finds the first and last used row, then
 * searches columns only between those.
 */
export interface PixelBox {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** The smallest box with every pixel that is not fully transparent, or null. Looks from the edges inwards. */
export function findOpaque(bytes: Uint8ClampedArray, width: number, height: number): PixelBox | null {
  const pixels = new Uint32Array(bytes.buffer, bytes.byteOffset, width * height);
  const isEmpty = (from: number, step: number, count: number): boolean => {
    // Alpha is the fourth byte, which on a little-endian machine is the top 8 bits.
    for (let at = from; count > 0; count--, at += step) if (pixels[at] >>> 24) return false;
    return true;
  };
  let top = 0;
  while (top < height && isEmpty(top * width, 1, width)) top++;
  if (top === height) return null;
  let bottom = height - 1;
  // Needs no bounds check: row `top` has a pixel that stops this loop and both column loops.
  while (isEmpty(bottom * width, 1, width)) bottom--;
  const rows = bottom - top + 1;
  let left = 0;
  while (isEmpty(top * width + left, width, rows)) left++;
  let right = width - 1;
  while (isEmpty(top * width + right, width, rows)) right--;
  return {x: left, y: top, width: right - left + 1, height: rows};
}
