import {artBoard} from './board';

/**
 * A hidden canvas, by default of the art board's size. Its pixels stay in main memory, since they are read after every
 * stroke.
 */
export function makeCanvas(width = artBoard().width, height = artBoard().height): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  contextOf(canvas);
  return canvas;
}

/** The picture on a hidden canvas of the size, with its corner at the place. */
export function copyPicture(
  picture: HTMLImageElement | HTMLCanvasElement,
  width: number,
  height: number,
  x = 0,
  y = 0
): HTMLCanvasElement {
  const canvas = makeCanvas(width, height);
  contextOf(canvas).drawImage(picture, x, y);
  return canvas;
}

export function contextOf(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext('2d', {willReadFrequently: true})!;
  context.imageSmoothingEnabled = false;
  return context;
}

/** For painting into the pixels of a raster, which is then drawn anew. */
export const paintOn = (raster: paper.Raster): CanvasRenderingContext2D =>
  (raster as unknown as {getContext(isChange: boolean): CanvasRenderingContext2D}).getContext(true);
