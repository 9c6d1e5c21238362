/*
 * Fills areas of a bitmap costume on a press and goes on filling while the pointer is dragged.
 * Each step reads the board, marks the matching pixels in a mask, and swaps those pixels on the
 * raster for the chosen colour or gradient before reporting the image. The masks of one gesture
 * are gathered in `#filled`, which keeps a drag from filling its own result again.
 */
import {artBoard} from '../../drawing/board';
import {contextOf, makeCanvas, paintOn} from '../../drawing/canvas';
import {settleFloating, toFillStyle} from '../../drawing/floating';
import {fillEverywhere, fillSpan, parseColorToRgba, pixelMatches, type Rgba} from '../../drawing/flood';
import {getRaster} from '../../drawing/layers';
import {findOpaque} from '../../drawing/find-opaque';
import {readBoard} from '../../drawing/pixels';
import {buildGradientColor} from '../../drawing/style';
import type {Editor} from '../../editor';
import {paper} from '../../graphics';
import {ensureFillGradient} from '../start-colors';
import type {PaintTool} from '../tool';

const OPAQUE: Rgba = [0, 0, 0, 255];

/** Gives the area of one colour around the pointer another; with Shift all pixels of that colour. */
export class BitFillTool implements PaintTool {
  readonly hasAllButtons = true;
  readonly hasNoSelection = true;
  readonly #editor: Editor;
  /** What this gesture filled: the colours of a gradient are no areas of their own. */
  #filled: ImageData | null = null;

  constructor(editor: Editor) {
    this.#editor = editor;
    editor.clearSelectedItems();
    ensureFillGradient(editor);
  }

  onMouseDown(event: paper.ToolEvent): void {
    // What was pasted floats until now.
    this.#editor.clearSelectedItems();
    settleFloating();
    this.#filled = null;
    this.#paint(event);
  }

  onMouseDrag(event: paper.ToolEvent): void {
    this.#paint(event);
  }

  deactivateTool(): void {
    settleFloating();
  }

  #paint({point, modifiers}: paper.ToolEvent): void {
    const x = Math.trunc(point.x);
    const y = Math.trunc(point.y);
    const {width, height} = artBoard();
    // The left and top edges are tested on the untruncated point, because -0.5 truncates to 0 and
    // would pass as inside.
    if (point.x < 0 || point.y < 0 || x >= width || y >= height) return;
    if (this.#filled && pixelMatches(x, y, this.#filled, OPAQUE)) return;
    const board = readBoard();
    const {primary, secondary, gradientType} = this.#editor.state.color.fillColor;
    // Four bytes a pixel, row by row: at a width of 960 the pixel 3, 2 starts at 4 * (2 * 960 + 3)
    // = 7692.
    const from = 4 * (y * width + x);
    const match = board.data.slice(from, from + 4);
    const isSolid = gradientType === 'SOLID';
    // Such a fill would change nothing, so it is not reported either.
    if (isSolid && pixelMatches(x, y, board, parseColorToRgba(primary))) return;
    const mask = new ImageData(width, height);
    if (modifiers.shift) fillEverywhere(board, mask, OPAQUE, match);
    else {
      const stack: [number, number][] = [[x, y]];
      while (stack.length) fillSpan(...stack.pop()!, board, mask, OPAQUE, match, stack);
    }
    // Adds the pixels marked in this mask to those of the gesture.
    if (this.#filled) fillEverywhere(mask, this.#filled, OPAQUE, OPAQUE);
    else this.#filled = mask;
    // A gradient spans the area of this step alone, not all that the gesture has filled.
    const box = findOpaque(mask.data, width, height)!;
    const bounds = new paper.Rectangle(box.x, box.y, box.width, box.height);
    replacePixels(mask, buildGradientColor(primary, secondary, gradientType, bounds, point));
    this.#editor.onUpdateImage();
  }
}

/** The colour takes the place of the pixels instead of lying over them, so that it can be see-through. */
function replacePixels(mask: ImageData, color: paper.Color | null): void {
  const canvas = makeCanvas(mask.width, mask.height);
  const context = contextOf(canvas);
  context.putImageData(mask, 0, 0);
  const target = paintOn(getRaster());
  target.save();
  // The old pixels have to go while the mask is still opaque. Once tinted with a half transparent
  // colour, it would take only half of them away.
  target.globalCompositeOperation = 'destination-out';
  target.drawImage(canvas, 0, 0);
  target.restore();
  // Without a colour the area stays transparent.
  if (!color) return;
  // Keeps the colour only where the mask has pixels.
  context.globalCompositeOperation = 'source-in';
  context.fillStyle = toFillStyle(color, context);
  context.fillRect(0, 0, mask.width, mask.height);
  target.drawImage(canvas, 0, 0);
}
