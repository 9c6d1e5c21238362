import {boardCentre} from './drawing/board';
import {contextOf} from './drawing/canvas';
import {encodePictures, exportSvg, writeSvg, type ExportedSvg} from './drawing/export-svg';
import {findOpaque} from './drawing/find-opaque';
import {drawFloating, getFloatingArea} from './drawing/floating';
import type {Drawing} from './drawing/join-drawings';
import {getRaster} from './drawing/layers';
import {composeBitmap} from './drawing/pixels';
import {getDrawnItems} from './drawing/items';
import type {DrawingSnapshot} from './drawing/snapshot';
import type {UpdateImage} from './props';

/** Reports that wait for pictures; they outlive their editor. */
const running = new Set<Promise<void>>();

export async function allReported(): Promise<void> {
  while (running.size) await Promise.all(running);
}

/** Hands finished edits to their costumes. */
export class EditReporter {
  /** Of each costume, the last drawing that was reported. */
  readonly #latest = new Map<string, ExportedSvg | null>();

  /** `saved` is the drawing as it is, `board` its pixels if it is a bitmap. */
  report(saved: DrawingSnapshot, board: ImageData | null, imageId: string, onUpdateImage: UpdateImage): void {
    if (board) {
      this.#latest.delete(imageId);
      const {pixels, x, y} = readPixels(board);
      this.#waitFor(onUpdateImage(false, pixels, boardCentre().x - x, boardCentre().y - y, imageId));
      return;
    }
    const exported = exportSvg(saved.items);
    const {centreX, centreY} = exported;
    this.#latest.set(imageId, exported);
    const svg = writeSvg(exported);
    if (svg !== undefined) {
      onUpdateImage(true, svg, centreX, centreY, imageId);
      return;
    }
    // Encoding new pictures takes a moment; a later edit then has them, too.
    this.#waitFor(
      encodePictures(exported).then(() => {
        if (this.#latest.get(imageId) === exported) onUpdateImage(true, writeSvg(exported)!, centreX, centreY, imageId);
      })
    );
  }

  #waitFor(work: void | Promise<void>): void {
    const done = work?.finally(() => running.delete(done!));
    if (done) running.add(done);
  }

  /** The costume gets the file again that it was opened with. */
  giveBack({svg, rotationCenterX, rotationCenterY}: Drawing, imageId: string, onUpdateImage: UpdateImage): void {
    this.#latest.delete(imageId);
    onUpdateImage(true, svg, rotationCenterX, rotationCenterY, imageId);
  }
}

/** The visible pixels of a bitmap costume, with what still floats above them. */
function readPixels(board: ImageData): {pixels: ImageData; x: number; y: number} {
  const floating = getDrawnItems();
  const {canvas, x, y} = floating.length
    ? composeBitmap(
        floating.map(getFloatingArea).reduce((all, one) => all.unite(one)),
        context => {
          for (const item of floating) drawFloating(item, context);
        }
      )
    : composeBitmap();
  const context = contextOf(canvas);
  const all = canvas === getRaster().canvas ? board : context.getImageData(0, 0, canvas.width, canvas.height);
  const box = findOpaque(all.data, all.width, all.height) ?? {x: 0, y: 0, width: 1, height: 1};
  const isWhole = box.width === all.width && box.height === all.height;
  return {
    pixels: isWhole ? all : context.getImageData(box.x, box.y, box.width, box.height),
    x: x + box.x,
    y: y + box.y
  };
}
