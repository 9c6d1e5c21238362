import {bytesOfDataUrl} from '../common/data-url';
import {hasDoubleDensity} from './picture-density';

type Picture = HTMLCanvasElement | HTMLImageElement | ImageBitmap;

/** Costumes have two pixels a stage unit. */
const RESOLUTION = 2;
const DEFAULT_STAGE = [480, 360] as const;

/** Brings bitmaps to the size that costumes have. */
export class BitmapAdapter {
  private stageSize: readonly [width: number, height: number] = DEFAULT_STAGE;

  setStageSize(width: number, height: number): void {
    this.stageSize = [width, height];
  }

  /** Whole enlargements keep hard pixels; everything else is smoothed. */
  resize(image: Picture, width: number, height: number): HTMLCanvasElement {
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(width));
    canvas.height = Math.max(1, Math.round(height));
    const context = canvas.getContext('2d')!;
    const scale = canvas.width / image.width;
    context.imageSmoothingEnabled = !Number.isInteger(scale) || scale !== canvas.height / image.height;
    context.imageSmoothingQuality = 'high';
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas;
  }

  convertDataURIToBinary(dataUri: string): Uint8Array {
    return bytesOfDataUrl(dataUri);
  }

  /** A picture of resolution 1 as a data URI of resolution 2. */
  convertResolution1Bitmap(dataUri: string, done: (error: unknown, dataUri?: string) => void): void {
    const image = new Image();
    image.onload = () =>
      done(null, this.resize(image, image.width * RESOLUTION, image.height * RESOLUTION).toDataURL());
    image.onerror = () => done(new Error('Image load failed'));
    image.src = dataUri;
  }

  /**
   * The file to store for an imported picture: as large on the stage as it has pixels, but never larger than the stage.
   * A picture that has two pixels a unit, such as an exported costume, or fits only so, stays as it is.
   */
  async importBitmap(file: Uint8Array | ArrayBuffer | string, contentType: string): Promise<Uint8Array> {
    const bytes = typeof file === 'string' ? this.convertDataURIToBinary(file) : new Uint8Array(file as ArrayBuffer);
    const image = await createImageBitmap(new Blob([bytes as BlobPart], {type: contentType}));
    const [width, height] = this.stageSize;
    const fit = Math.min((RESOLUTION * width) / image.width, (RESOLUTION * height) / image.height);
    const scale = fit >= RESOLUTION && !hasDoubleDensity(bytes) ? RESOLUTION : Math.min(fit, 1);
    if (scale === 1) return bytes;
    const canvas = this.resize(image, image.width * scale, image.height * scale);
    return this.convertDataURIToBinary(canvas.toDataURL(contentType, 0.95));
  }
}
