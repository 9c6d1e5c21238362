/*
 * Collects a drag into one filled shape and on release merges it into the painting or erases with
 * it. A press picks one of two ways to build the stroke and keeps it until the release, so drag
 * and release rely on a press before them. The options are read from the editor's state anew at
 * each press and each time the cursor is drawn, so the outline under the pointer follows the
 * current settings.
 */
import {startBroadStroke} from './broad-stroke';
import {eraseShape, mergeShape} from './merge-shape';
import {startSegmentStroke} from './segment-stroke';
import {ensureFill} from './start-colors';
import type {Stroke, StrokeOptions} from './stroke';
import type {PaintTool} from './tool';
import {getGuideLayer, getPaintingLayer} from '../drawing/layers';
import {getSelectedDrawnItems} from '../drawing/selection';
import {DEFAULT_FILL, styleBrushCursor} from '../drawing/style';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import * as actions from '../state/actions';
import {MIXED} from '../state/types';

/** From this size on screen, in pixels, strokes are built from thick pieces. */
const BROAD_LIMIT = 30;

/** Paints filled shapes that merge with others of their colour, or as the eraser cuts them out of the drawing. */
export class BrushTool implements PaintTool {
  readonly #editor: Editor;
  readonly #isEraser: boolean;
  #stroke: Stroke | null = null;
  #cursor: paper.Shape | null = null;

  constructor(editor: Editor, isEraser: boolean) {
    this.#editor = editor;
    this.#isEraser = isEraser;
    // The eraser stops here: it keeps the selection, which limits what it erases, and needs no
    // fill.
    if (isEraser) return;
    editor.clearSelectedItems();
    editor.dispatch(actions.clearFillGradient());
    ensureFill(editor);
  }

  /** A selection that the user made tells the eraser what to keep to. */
  get hasNoSelection(): boolean {
    return !this.#isEraser || !getSelectedDrawnItems().length;
  }

  onMouseMove(event: paper.ToolEvent): void {
    this.#showCursor(event.point);
  }

  onMouseDown(event: paper.ToolEvent): void {
    const options = this.#readOptions();
    // The limit is in screen pixels: at zoom 2 a round brush below 15 units counts as thin. Square
    // brushes never do.
    const isThin = !options.isSquare && options.brushSize < BROAD_LIMIT / paper.view.zoom;
    this.#stroke = (isThin ? startBroadStroke : startSegmentStroke)(event, options);
    this.#showCursor(event.point);
  }

  onMouseDrag(event: paper.ToolEvent): void {
    this.#stroke!.drag(event);
    this.#showCursor(event.point);
  }

  onMouseUp(event: paper.ToolEvent): void {
    const shape = this.#stroke!.finish(event);
    this.#stroke = null;
    // The stroke may have set these distances on the tool, which outlives it; left in place they
    // would go on spacing out later drag events.
    Object.assign(event.tool, {minDistance: null, maxDistance: null});
    getPaintingLayer().addChild(shape);
    if (this.#isEraser) eraseShape(shape, this.#editor);
    else mergeShape(shape);
    // Comes last, so that the reported image has the stroke already merged or erased.
    this.#editor.onUpdateImage();
  }

  onStateChange(): void {
    // A new size or colour shows at once, without waiting for the pointer to move.
    if (this.#cursor) this.#showCursor(this.#cursor.position);
  }

  deactivateTool(): void {
    this.#cursor?.remove();
  }

  #readOptions(): StrokeOptions {
    const {brushMode, eraserMode, color} = this.#editor.state;
    const {primary} = color.fillColor;
    // The eraser takes its shape from the brush settings too.
    const isSquare = brushMode.brushType === 'SQUARE';
    // A mixed fill is no colour to paint with, so the default stands in for it.
    return this.#isEraser
      ? {...eraserMode, isSquare, isEraser: true}
      : {...brushMode, isSquare, isEraser: false, fillColor: primary === MIXED ? DEFAULT_FILL : primary};
  }

  /** The outline of the brush under the pointer. */
  #showCursor(point: paper.Point): void {
    const options = this.#readOptions();
    const {brushSize, isSquare} = options;
    // Made on first use, and again whenever the old one has been taken out of the project.
    if (!this.#cursor?.isInserted()) {
      this.#cursor = new paper.Shape.Rectangle({rectangle: new paper.Rectangle(0, 0, 1, 1), insert: false});
      this.#cursor.data.isHelperItem = true;
      this.#cursor.guide = true;
      getGuideLayer().addChild(this.#cursor);
    }
    const cursor = this.#cursor;
    cursor.size = new paper.Size(brushSize, brushSize);
    // Half the size as corner radius turns the square into a circle.
    cursor.radius = isSquare ? 0 : brushSize / 2;
    cursor.position = point;
    styleBrushCursor(cursor, options);
    cursor.bringToFront();
  }
}
