import {ConcurrencyLimiter} from '../common/concurrency-limiter';
import {vmLog as log} from '../common/logger';
import type {AssetRecord} from '../project/records';
import {areWorkersThere, workBeside} from './work-beside';

const MAX_DECODES = 12;
const ATTEMPTS = 3;
/** So many that wait are worth a worker. */
const MANY = 8;
const POOL_LIFETIME = 1000;

export type DecodedImage = ImageBitmap | HTMLImageElement;
const decodeQueue = new ConcurrencyLimiter(decodeWithRetries, MAX_DECODES);

/** Pictures that were decoded while their files were read. */
const decoded = new WeakMap<Uint8Array, ImageBitmap>();

export function keepDecoded(file: Uint8Array, image: ImageBitmap): void {
  decoded.set(file, image);
}

/** The picture of a bitmap file. Pages that decode many at once see some fail at random: those are tried again. */
export async function decodeImage(asset: AssetRecord): Promise<DecodedImage> {
  const image = decoded.get(asset.data);
  decoded.delete(asset.data);
  return image ?? decodeQueue.do(asset);
}

async function decodeWithRetries(asset: AssetRecord): Promise<DecodedImage> {
  let first: unknown;
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    try {
      return await decodeOnce(asset);
    } catch (error) {
      log.error(error);
      first ??= error;
      if (attempt < ATTEMPTS - 1)
        await new Promise(resolve => setTimeout(resolve, 500 * attempt + 100 * Math.random()));
    }
  }
  throw first;
}

async function decodeOnce(asset: AssetRecord): Promise<DecodedImage> {
  if ((decodeQueue._queue.length > MANY || areWorkersThere()) && typeof Worker === 'function') {
    const {image} = await workBeside(asset.data, {type: asset.assetType.contentType});
    if (image) return image;
  }
  if (typeof createImageBitmap === 'function') {
    return createImageBitmap(new Blob([asset.data as BlobPart], {type: asset.assetType.contentType}));
  }
  const image = new Image();
  image.src = asset.encodeDataURI();
  try {
    await image.decode();
  } catch {
    throw new Error('Costume load failed. Asset could not be read.');
  }
  return image;
}

let pool: HTMLCanvasElement[] = [];

export function takeCanvas(width: number, height: number): HTMLCanvasElement {
  const canvas = pool.pop() ?? document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  return canvas;
}

/** Canvases serve again for a second, which covers one project load. */
export function releaseCanvas(canvas: HTMLCanvasElement): void {
  if (pool.push(canvas) === 1)
    setTimeout(() => {
      pool = [];
    }, POOL_LIFETIME);
}
