import {inlineSvgFonts} from '../../costume-image/inline-fonts';
import {paintLog} from '../log';
import {encodePictures, exportSvg, writeSvg} from './export-svg';
import {UNITS} from './board';
import {copyPicture} from './canvas';
import {getDrawnItems} from './items';
import {clearDrawing, getPaintingLayer} from './layers';
import {extractBitmapItem} from './lift';
import {saveItem} from './saved-item';
import {setBitmap, type PlacedPixels} from './pixels';

/**
 * The vector drawing as pixels. The page's own renderer draws it, with the fonts that texts name, so that it looks as
 * on the stage. The drawing stays as it is.
 */
export async function renderDrawing(
  inlineFonts: (svg: string) => string = inlineSvgFonts
): Promise<PlacedPixels | null> {
  if (!getDrawnItems().length) return null;
  const exported = exportSvg(getDrawnItems().map(saveItem));
  await encodePictures(exported);
  const {left, top} = exported.bounds;
  const svg = writeSvg(exported, UNITS)!.replace(
    '<svg ',
    '<svg shape-rendering="crispEdges" text-rendering="geometricPrecision" '
  );
  const picture = new Image();
  picture.src = `data:image/svg+xml;utf8,${encodeURIComponent(inlineFonts(svg))}`;
  const x = Math.floor(UNITS * left);
  const y = Math.floor(UNITS * top);
  try {
    await picture.decode();
  } catch (error) {
    paintLog.warn('The drawing is converted without its fonts:', error);
    const raster = getPaintingLayer().rasterize({resolution: 72, insert: false});
    return {canvas: raster.canvas, x, y};
  }
  if (!picture.naturalWidth || !picture.naturalHeight) return null;
  return {canvas: copyPicture(picture, picture.naturalWidth, picture.naturalHeight), x, y};
}

export function placePixels(pixels: PlacedPixels | null): void {
  clearDrawing();
  if (pixels) setBitmap(pixels);
}

/** Turns the pixels of the costume into one picture of a vector drawing. */
export function convertToVector(): void {
  const picture = extractBitmapItem();
  clearDrawing();
  if (picture) getPaintingLayer().addChild(picture);
}
