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

export function contextOf(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext('2d', {willReadFrequently: true})!;
  context.imageSmoothingEnabled = false;
  return context;
}

/** For painting into the pixels of a raster, which is then drawn anew. */
export const paintOn = (raster: paper.Raster): CanvasRenderingContext2D =>
  (raster as unknown as {getContext(isChange: boolean): CanvasRenderingContext2D}).getContext(true);
