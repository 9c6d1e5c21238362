/*
 * Turns a stored costume into something that can be put into the drawing in one go. The slow part,
 * importing the SVG or decoding the picture, is awaited first; the returned `place` then runs
 * without a pause, clearing the drawing before it fills it. A picture that cannot be read does not
 * reject: it gives a result marked as damaged, whose `place` only clears.
 */
import {paper} from '../graphics';
import {paintLog} from '../log';
import type {CostumePicture} from '../props';
import type {CostumeFormat} from '../state/formats';
import {UNITS, boardCentre} from './board';
import {copyPicture} from './canvas';
import {dissolve, importSvg} from './import-svg';
import type {Drawing} from './join-drawings';
import {clearDrawing, getPaintingLayer} from './layers';
import {setBitmap} from './pixels';
import {scaleWithStrokes} from './strokes';

/** Puts the costume into the drawing. Nothing changes before that. */
export interface ReadCostume {
  readonly format: CostumeFormat;
  /**
   * Tells a failed reading from a costume without an image, as both leave the drawing empty.
   */
  readonly isDamaged?: boolean;
  /** Of a vector costume. The drawing lacks what the editor does not know, such as blurs and arrowheads. */
  readonly file?: Drawing;
  place(): void;
}

const bitmapFormats = ['png', 'jpg', 'jpeg', 'bmp', 'gif'];

export async function readCostume(costume: CostumePicture): Promise<ReadCostume> {
  const {image, imageFormat = ''} = costume;
  if (!image) return {format: 'VECTOR_SKIP_CONVERT', place: clearDrawing};
  if (imageFormat === 'svg') return readVector(image, costume);
  if (bitmapFormats.includes(imageFormat)) return readBitmap(image, costume);
  paintLog.error(`Didn't recognize format: ${imageFormat}. Use 'jpg', 'png' or 'svg'.`);
  return damaged('VECTOR_SKIP_CONVERT');
}

const damaged = (format: CostumeFormat): ReadCostume => ({format, isDamaged: true, place: clearDrawing});

async function readVector(text: string, {rotationCenterX, rotationCenterY}: CostumePicture): Promise<ReadCostume> {
  const format = 'VECTOR_SKIP_CONVERT';
  const imported = await importSvg(text).catch((error: unknown) => {
    paintLog.warn(error);
    return null;
  });
  if (!imported) {
    paintLog.error('SVG import failed:');
    paintLog.info(text);
    return damaged(format);
  }
  const {group, origin} = imported;
  // Compared with undefined because 0 is a valid centre. If either number is missing, the middle
  // of the items is used and no `file` is given.
  const hasCentre = rotationCenterX !== undefined && rotationCenterY !== undefined;
  return {
    format,
    file: hasCentre ? {svg: text, rotationCenterX, rotationCenterY} : undefined,
    place() {
      clearDrawing();
      if (!group.children.length) return;
      // Scaled before the centre is taken, since the bounds are measured afterwards and a given
      // centre is multiplied by UNITS to match. A centre at x = 60 with the origin at 10 lies at
      // 50 * UNITS.
      scaleWithStrokes(group, UNITS);
      const centre = hasCentre
        ? new paper.Point(rotationCenterX - origin.x, rotationCenterY - origin.y).multiply(UNITS)
        : group.bounds.center;
      group.translate(boardCentre().subtract(centre));
      getPaintingLayer().addChildren(dissolve(group));
    }
  };
}

async function readBitmap(address: string, {rotationCenterX, rotationCenterY}: CostumePicture): Promise<ReadCostume> {
  const format = 'BITMAP_SKIP_CONVERT';
  const picture = new Image();
  picture.src = address;
  try {
    // After this the natural size is known, so `place` need not wait.
    await picture.decode();
  } catch (error) {
    paintLog.error('The picture cannot be read:', error);
    return damaged(format);
  }
  return {
    format,
    place() {
      clearDrawing();
      const {naturalWidth: width, naturalHeight: height} = picture;
      const {x, y} = boardCentre();
      // Whole pixels keep the bitmap on the raster's grid. Each axis falls back to the middle by
      // itself: with the board's centre at 480, a picture 101 wide begins at 429.5, rounded to
      // 430.
      setBitmap({
        canvas: copyPicture(picture, width, height),
        x: Math.round(x - (rotationCenterX ?? width / 2)),
        y: Math.round(y - (rotationCenterY ?? height / 2))
      });
    }
  };
}
