import type {BlockPicture} from '../../../../base/workspace/block-image';

/** What browsers give a canvas. */
const MOST_PIXELS = 2 ** 24;
const LONGEST_SIDE = 8192;
/** Beyond this the user decides. */
const LARGE = 8000;
const LEAST_SCALE = 0.1;
const ATTEMPTS = 5;

/** How much larger than its drawing a picture is: small ones stay sharp when they are enlarged. */
export function scaleFor(width: number, height: number): number {
  const longest = Math.max(width, height);
  const wanted = longest < 1000 ? 2 : longest < 2000 ? 1.5 : 1;
  return Math.min(wanted, Math.sqrt(MOST_PIXELS / (width * height)), LONGEST_SIDE / width, LONGEST_SIDE / height);
}

/** Whether the browser has memory for a canvas at all. */
export function hasMemory(): boolean {
  try {
    return new OffscreenCanvas(100, 100).getContext('2d') !== null;
  } catch {
    return false;
  }
}

/**
 * As PNG, or as JPEG where that fails. Null when the user does not want a picture of that size; throws a RangeError
 * when there is no memory for it.
 */
export async function rasterise(
  {text, ...size}: BlockPicture,
  confirmSize: (size: {width: number; height: number}) => Promise<boolean>,
  log: (line: string) => void
): Promise<Blob | null> {
  // Drawn at twice its size on the screen.
  const [width, height] = [size.width * 2, size.height * 2];
  if (Math.max(width, height) > LARGE && !(await confirmSize({width, height}))) return null;
  const image = new Image();
  image.src = `data:image/svg+xml;utf-8,${encodeURIComponent(text)}`;
  await image.decode();
  let scale = scaleFor(width, height);
  for (let attempt = 0; attempt < ATTEMPTS && scale >= LEAST_SCALE; attempt++, scale *= 0.75) {
    const canvas = new OffscreenCanvas(Math.floor(width * scale), Math.floor(height * scale));
    const memory = ((canvas.width * canvas.height * 4) / 2 ** 20).toFixed(2);
    log(
      `Attempt ${attempt + 1}: Canvas ${canvas.width}×${canvas.height}, estimated memory: ${memory}MB, ` +
        `scale: ${scale.toFixed(2)}`
    );
    const context = canvas.getContext('2d');
    if (!context) continue;
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    const png = await encode(canvas, 'image/png');
    if (png) return png;
    log('Trying JPEG fallback...');
    const jpeg = await encode(canvas, 'image/jpeg');
    if (jpeg) return jpeg;
  }
  throw new RangeError('There is no memory for a picture of this size');
}

const encode = async (canvas: OffscreenCanvas, type: string): Promise<Blob | null> => {
  const blob = await canvas.convertToBlob({type, quality: 0.9}).catch(() => null);
  return blob?.size ? blob : null;
};
