/*
 * Turns mouse gestures into stamped pixels on the costume's raster. A press settles what floats,
 * reads size and colour and makes the stamp; drags then stamp from the last point to the new one,
 * and the release reports the image. Brush and line paint on a temporary overlay that is merged at
 * the release, while the eraser works on the raster directly. Between gestures a cursor raster in
 * the guide layer follows the pointer.
 */
import {artBoard} from '../../drawing/board';
import {makeCanvas, paintOn} from '../../drawing/canvas';
import {settleFloating} from '../../drawing/floating';
import {holdStep} from '../../drawing/geometry';
import {getGuideLayer, getRaster, setGuideItem} from '../../drawing/layers';
import {placeRaster} from '../../drawing/pixels';
import {makeBrushStamp, stampLine} from '../../drawing/stamps';
import type {Editor} from '../../editor';
import {paper} from '../../graphics';
import * as actions from '../../state/actions';
import {MIXED} from '../../state/types';
import {ensureFill} from '../start-colors';
import type {PaintTool} from '../tool';

type Kind = 'brush' | 'line' | 'eraser';

/** Paints pixels: along the pointer, as one straight line, or as the eraser taking them away. */
export class BitBrushTool implements PaintTool {
  readonly hasNoSelection = true;
  readonly #editor: Editor;
  readonly #kind: Kind;
  /** What is painted lies above the costume until the release, so that see-through strokes do not add up. */
  #overlay: paper.Raster | null = null;
  #stamp = makeBrushStamp(1, null);
  #last = new paper.Point(0, 0);
  #cursor: paper.Raster | null = null;
  #cursorLook = '';

  constructor(editor: Editor, kind: Kind) {
    this.#editor = editor;
    this.#kind = kind;
    editor.clearSelectedItems();
    if (kind === 'eraser') return;
    editor.dispatch(actions.clearFillGradient());
    ensureFill(editor);
  }

  onMouseMove({point}: paper.ToolEvent): void {
    this.#showCursor(point);
  }

  onMouseDown({point}: paper.ToolEvent): void {
    // The dab would cover what is being painted. The release shows it again, because `#showCursor`
    // rebuilds a cursor that is no longer inserted.
    this.#cursor?.remove();
    // What was pasted floats until now.
    this.#editor.clearSelectedItems();
    settleFloating();
    const {size, color} = this.#readOptions();
    // The stamp is solid and the overlay carries the alpha: at alpha 0.5 two crossing dabs stay
    // solid in the overlay and come out at 0.5 together. For the eraser only the stamp's alpha
    // counts.
    this.#stamp = makeBrushStamp(size, this.#kind === 'eraser' ? 'black' : color && opaque(color));
    if (this.#kind !== 'eraser') this.#overlay = addOverlay(color);
    this.#last = point;
    this.#paint(point);
  }

  onMouseDrag({point, modifiers}: paper.ToolEvent): void {
    if (this.#kind === 'line') {
      // `#last` stays at the press for a line, so each drag wipes the overlay and draws the whole
      // line anew.
      this.#overlay!.clear();
      this.#paint(point);
      return;
    }
    const next = this.#last.add(holdStep(point.subtract(this.#last), modifiers));
    this.#paint(next);
    // Keeps the point that was painted to, not the pointer, as the modifiers may have changed the
    // step. The next stroke would otherwise start with a gap.
    this.#last = next;
  }

  onMouseUp(event: paper.ToolEvent): void {
    // Paints up to the release point before the overlay is merged.
    this.onMouseDrag(event);
    const overlay = this.#overlay;
    if (overlay) {
      const context = paintOn(getRaster());
      context.save();
      // The canvas holds solid pixels, as the item's opacity applies only on display, so it has to
      // be given again here.
      context.globalAlpha = overlay.opacity;
      context.drawImage(overlay.canvas, 0, 0);
      context.restore();
      overlay.remove();
      this.#overlay = null;
    }
    this.#editor.onUpdateImage();
    this.#showCursor(event.point);
  }

  deactivateTool(): void {
    this.#cursor?.remove();
    settleFloating();
  }

  #readOptions(): {size: number; color: string | null} {
    const {bitBrushSize, bitEraserSize, color} = this.#editor.state;
    const {primary} = color.fillColor;
    return {size: this.#kind === 'eraser' ? bitEraserSize : bitBrushSize, color: primary === MIXED ? null : primary};
  }

  #paint(to: paper.Point): void {
    const context = paintOn(this.#overlay ?? getRaster());
    context.save();
    // Takes alpha away where the stamp is opaque, instead of painting its black.
    if (this.#kind === 'eraser') context.globalCompositeOperation = 'destination-out';
    stampLine(context, this.#stamp, this.#last, to);
    context.restore();
  }

  /** The dab that a press would leave, pixel on pixel. */
  #showCursor(point: paper.Point): void {
    const {size, color} = this.#readOptions();
    const look = `${size} ${color}`;
    // A new stamp is made only when size or colour changed or the cursor was removed; otherwise
    // the raster is just moved.
    if (look !== this.#cursorLook || !this.#cursor?.isInserted()) {
      this.#cursor?.remove();
      this.#cursor = new paper.Raster(makeBrushStamp(size, color, this.#kind === 'eraser' || !color));
      this.#cursor.smoothing = 'off';
      this.#cursor.data.isHelperItem = true;
      setGuideItem(this.#cursor);
      getGuideLayer().addChild(this.#cursor);
      this.#cursorLook = look;
    }
    const {canvas} = this.#cursor;
    // A canvas 5 wide gives 3, so with the pointer at 10.6 its left edge is at 7.
    const half = Math.ceil(canvas.width / 2);
    placeRaster(this.#cursor, {canvas, x: Math.trunc(point.x) - half, y: Math.trunc(point.y) - half});
  }
}

function opaque(color: string): string {
  const solid = new paper.Color(color);
  solid.alpha = 1;
  return solid.toCSS(true);
}

function addOverlay(color: string | null): paper.Raster {
  const overlay = new paper.Raster(makeCanvas());
  Object.assign(overlay, {smoothing: 'off', position: artBoard().center});
  overlay.opacity = color ? new paper.Color(color).alpha : 1;
  overlay.data.isHelperItem = true;
  setGuideItem(overlay);
  getGuideLayer().addChild(overlay);
  return overlay;
}
