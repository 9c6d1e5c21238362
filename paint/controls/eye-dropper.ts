import {contextOf, makeCanvas} from '../drawing/canvas';
import {getBackgroundGuideLayer, getPaintingLayer, getRasterLayer} from '../drawing/layers';
import {paper} from '../graphics';

/** Pixels of the snapshots for each pixel of the view: what the loupe magnifies is sharp. */
export const MAGNIFICATION = 3;

/** What is seen when picking starts. Later changes of the drawing do not count. */
export interface Snapshots {
  /** The drawing alone, from which colours are picked: where nothing is drawn there is no colour. */
  readonly drawing: HTMLCanvasElement;
  /** The drawing on its background. */
  readonly all: HTMLCanvasElement;
}

export function takeSnapshots(): Snapshots {
  // In bitmap costumes the drawing is the pixels and what floats above them; the pixels of vector costumes are empty.
  const drawing = drawLayers([getRasterLayer(), getPaintingLayer()]);
  const all = drawLayers([getBackgroundGuideLayer()]);
  contextOf(all).drawImage(drawing, 0, 0);
  return {drawing, all};
}

function drawLayers(layers: readonly paper.Layer[]): HTMLCanvasElement {
  const {bounds, zoom, viewSize} = paper.view;
  const scale = MAGNIFICATION * zoom;
  const canvas = makeCanvas(MAGNIFICATION * viewSize.width, MAGNIFICATION * viewSize.height);
  for (const layer of layers) {
    // Only what is seen is drawn: all of the workspace would be huge.
    const mask = new paper.Path.Rectangle({rectangle: bounds, insert: false});
    layer.insertChild(0, mask);
    mask.clipMask = true;
    try {
      const picture = layer.rasterize({resolution: 72 * scale, insert: false});
      const {x, y} = bounds.topLeft.floor().subtract(bounds.topLeft).multiply(scale);
      contextOf(canvas).drawImage(picture.canvas, x, y);
    } finally {
      mask.remove();
    }
  }
  return canvas;
}

/** Red, green, blue and alpha at the point of the view. */
export function readPixel({drawing}: Snapshots, x: number, y: number): Uint8ClampedArray {
  return contextOf(drawing).getImageData(Math.floor(MAGNIFICATION * x), Math.floor(MAGNIFICATION * y), 1, 1).data;
}

/** null for no colour. */
export const pixelText = (pixel: Uint8ClampedArray): string | null =>
  pixel[3] ? `#${[...pixel].map(value => value.toString(16).padStart(2, '0')).join('')}` : null;
