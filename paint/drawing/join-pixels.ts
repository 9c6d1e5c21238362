import {findOpaque, type PixelBox} from './find-opaque';

/** Whole pixels, each as one number. `x` and `y` lead from the rotation centre to the upper left corner. */
export interface Pixels extends PixelBox {
  readonly data: Uint32Array;
}

/** Which pixels differ, row by row through a box: how many stayed, how many changed, how many stayed, and so on. */
export interface PixelChanges extends PixelBox {
  readonly runs: readonly number[];
}

/** No bitmap costume is as large. What comes from elsewhere may say that it lies far away. */
const MOST_PIXELS = 2 ** 26;

/** The places are rounded as the paint editor does it. */
export const toPixels = ({data, width, height}: ImageData, centreX: number, centreY: number): Pixels => ({
  data: new Uint32Array(data.buffer, data.byteOffset, width * height),
  width,
  height,
  x: Math.round(-centreX),
  y: Math.round(-centreY)
});

/** Of a bitmap costume's file. */
export async function readPixels(file: Uint8Array, centreX = 0, centreY = 0): Promise<Pixels> {
  const picture = await createImageBitmap(new Blob([file as BlobPart]));
  const {width, height} = picture;
  // As in the paint editor, whose pixels are compared with these.
  const context = new OffscreenCanvas(width, height).getContext('2d', {willReadFrequently: true})!;
  context.drawImage(picture, 0, 0);
  picture.close();
  return toPixels(context.getImageData(0, 0, width, height), centreX, centreY);
}

export const toImage = ({data, width, height}: Pixels): ImageData =>
  new ImageData(new Uint8ClampedArray(data.buffer as ArrayBuffer, data.byteOffset, 4 * data.length), width, height);

export function findPixelChanges(before: Pixels, after: Pixels): PixelChanges {
  const {x, y, width, height} = unite(before, after);
  const [old, now] = [before, after].map(pixels => cover(pixels, {x, y, width, height}));
  const runs: number[] = [];
  let start = 0;
  for (let i = 0, hasChanged = false; i <= now.length; i++) {
    if (i < now.length && (old[i] !== now[i]) === hasChanged) continue;
    if (i < now.length || hasChanged) runs.push(i - start);
    start = i;
    hasChanged = !hasChanged;
  }
  return {x, y, width, height, runs};
}

/** Does to `present` what has made `after` of another picture. Null for pictures that do not belong together. */
export function repeatPixelChanges(present: Pixels, after: Pixels, changes: PixelChanges): Pixels | null {
  const box = unite(present, changes);
  const {x, y, width, height, runs} = changes;
  if (!(box.width * box.height <= MOST_PIXELS)) return null;
  const data = cover(present, box);
  const now = cover(after, changes);
  let at = 0;
  for (let i = 0; i < runs.length; at += runs[i++]) {
    if (i % 2 === 0) continue;
    for (let pixel = at; pixel < Math.min(at + runs[i], width * height); pixel++) {
      const [column, row] = [pixel % width, Math.floor(pixel / width)];
      data[(y + row - box.y) * box.width + x + column - box.x] = now[pixel];
    }
  }
  return trim({...box, data});
}

/** Costumes are no larger than what can be seen of them. */
function trim(pixels: Pixels): Pixels {
  const {data, width, height, x, y} = pixels;
  const seen = findOpaque(new Uint8ClampedArray(data.buffer), width, height) ?? {x: 0, y: 0, width: 1, height: 1};
  const box = {...seen, x: x + seen.x, y: y + seen.y};
  return {...box, data: cover(pixels, box)};
}

function unite(a: PixelBox, b: PixelBox): PixelBox {
  const [x, y] = [Math.min(a.x, b.x), Math.min(a.y, b.y)];
  const width = Math.max(a.x + a.width, b.x + b.width) - x;
  const height = Math.max(a.y + a.height, b.y + b.height) - y;
  return {x, y, width, height};
}

/** The pixels of the box: those of the picture, and transparent ones around it. */
function cover(pixels: Pixels, box: PixelBox): Uint32Array {
  const all = new Uint32Array(box.width * box.height);
  const left = Math.max(pixels.x, box.x);
  const right = Math.min(pixels.x + pixels.width, box.x + box.width);
  const bottom = Math.min(pixels.y + pixels.height, box.y + box.height);
  for (let y = Math.max(pixels.y, box.y); y < bottom && left < right; y++) {
    const start = (y - pixels.y) * pixels.width - pixels.x;
    all.set(pixels.data.subarray(start + left, start + right), (y - box.y) * box.width + left - box.x);
  }
  return all;
}
