import type {BlockPicture} from '../../../lib/workspace/block-image';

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

/** As PNG. Null when the user does not want a picture of that size; throws a RangeError when there is no memory for it. */
export async function rasterise(
  {text, ...size}: BlockPicture,
  confirmSize: (size: {width: number; height: number}) => boolean
): Promise<Blob | null> {
  // Drawn at twice its size on the screen.
  const [width, height] = [size.width * 2, size.height * 2];
  if (Math.max(width, height) > LARGE && !confirmSize({width, height})) return null;
  const image = new Image();
  image.src = `data:image/svg+xml;utf-8,${encodeURIComponent(text)}`;
  await image.decode();
  let scale = scaleFor(width, height);
  for (let attempt = 0; attempt < ATTEMPTS && scale >= LEAST_SCALE; attempt++, scale *= 0.75) {
    const canvas = new OffscreenCanvas(Math.floor(width * scale), Math.floor(height * scale));
    const context = canvas.getContext('2d');
    if (!context) continue;
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    const blob = await canvas.convertToBlob({type: 'image/png'}).catch(() => null);
    if (blob?.size) return blob;
  }
  throw new RangeError('There is no memory for a picture of this size');
}
