/*
 * Draws an oval or rectangle as a paper shape that stays editable above the bitmap while it is
 * selected. A press goes to the bounding box tool first, and only one that it does not take starts
 * a new shape, after settling the earlier one. Each drag builds the shape afresh, and the release
 * selects it or throws it away. Later changes of colour, thickness, fill mode or zoom arrive
 * through `onStateChange`, which restyles the selected shape.
 */
import {settleFloating} from '../../drawing/floating';
import {boxFromDrag} from '../../drawing/geometry';
import {getDrawnItems} from '../../drawing/items';
import {getPaintingLayer} from '../../drawing/layers';
import {applyColorState} from '../../drawing/style';
import type {Editor} from '../../editor';
import {paper} from '../../graphics';
import type {PaintState} from '../../state/types';
import {BoundingBoxTool, hitSelection} from '../bounding-box-tool';
import {NudgeTool} from '../nudge-tool';
import {ensureFill} from '../start-colors';
import type {PaintTool} from '../tool';

const TOLERANCE = 2;

/** Draws ovals and rectangles, filled or as outlines. One can be changed until it is no longer selected. */
export class BitShapeTool implements PaintTool {
  readonly boundingBoxTool: BoundingBoxTool;
  readonly onKeyDown: NudgeTool['onKeyDown'];
  readonly onKeyUp: NudgeTool['onKeyUp'];
  readonly #editor: Editor;
  readonly #isOval: boolean;
  #isDrawing = false;
  #hasSettled = false;
  #shape: paper.Shape | null = null;

  constructor(editor: Editor, mode: 'BIT_OVAL' | 'BIT_RECT') {
    this.#editor = editor;
    this.#isOval = mode === 'BIT_OVAL';
    this.boundingBoxTool = new BoundingBoxTool(editor, mode);
    const nudge = new NudgeTool(editor, this.boundingBoxTool);
    this.onKeyDown = nudge.onKeyDown;
    this.onKeyUp = nudge.onKeyUp;
    editor.clearSelectedItems();
    ensureFill(editor);
  }

  onMouseDown(event: paper.ToolEvent): void {
    this.#isDrawing = !this.boundingBoxTool.onMouseDown(event, {}, hitSelection());
    if (!this.#isDrawing) return;
    // Has to be read before the settling. If the new shape turns out too small, the release must
    // still report that the earlier one has gone into the bitmap.
    this.#hasSettled = getDrawnItems().length > 0;
    this.#editor.clearSelectedItems();
    settleFloating();
  }

  onMouseDrag(event: paper.ToolEvent): void {
    if (!this.#isDrawing) {
      this.boundingBoxTool.onMouseDrag(event);
      return;
    }
    this.#shape?.remove();
    const options = {rectangle: boxFromDrag(event), strokeJoin: 'round', insert: false};
    this.#shape = this.#isOval ? new paper.Shape.Ellipse(options) : new paper.Shape.Rectangle(options);
    this.#shape.strokeScaling = false;
    getPaintingLayer().addChild(this.#shape);
    this.#style(this.#shape);
  }

  onMouseUp(event: paper.ToolEvent): void {
    if (!this.#isDrawing) {
      this.boundingBoxTool.onMouseUp(event, hitSelection());
      return;
    }
    const shape = this.#shape;
    // Lets go of the finished shape, or the first drag of the next gesture would remove it.
    this.#shape = null;
    this.#isDrawing = false;
    // The least area shrinks with the zoom: 2 square units at zoom 1, 0.5 at zoom 4. A drag
    // without width or height has no area and leaves no shape.
    const isDrawn = Boolean(shape && shape.size.width * shape.size.height >= TOLERANCE / paper.view.zoom);
    if (isDrawn) {
      shape!.selected = true;
      this.#editor.setSelectedItems();
    } else shape?.remove();
    if (isDrawn || this.#hasSettled) this.#editor.onUpdateImage();
  }

  onMouseMove(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseMove(event, hitSelection());
  }

  onStateChange(state: PaintState, before: PaintState): void {
    if (state.selectedItems !== before.selectedItems) {
      this.boundingBoxTool.onSelectionChanged(state.selectedItems);
      // A shape being drawn is not selected yet and would be settled along with the others.
      if (!this.#isDrawing) settleFloating(getDrawnItems().filter(item => !item.selected));
    }
    const [shape] = state.selectedItems;
    // A shape may still be listed in the state after it was taken out of the drawing.
    if (!(shape instanceof paper.Shape) || !shape.isInserted()) return;
    const isFilled = !shape.strokeWidth;
    // Undoes the zoom of the last styling: size 10 styled at zoom 2 has a stroke of 20, and 20 / 2
    // is 10 again. At zoom 3 the thickness therefore still matches, and only the zoom check below
    // sets the stroke to 30.
    const thickness = shape.strokeWidth / shape.data.zoomLevel;
    const isRestyled =
      isFilled !== state.fillBitmapShapes || (!isFilled && Math.abs(thickness - state.bitBrushSize) > 1e-3);
    // A colour that changes together with the selection is not put on the shape.
    const isRecolored =
      state.color.fillColor !== before.color.fillColor && state.selectedItems === before.selectedItems;
    // The outline is measured on screen, so that scaling the shape leaves it alone.
    if (isRestyled || isRecolored || shape.data.zoomLevel !== paper.view.zoom) this.#style(shape);
    if (isRestyled) this.#editor.onUpdateImage();
  }

  deactivateTool(): void {
    this.#editor.clearSelectedItems();
    settleFloating();
    this.boundingBoxTool.deactivateTool();
  }

  #style(shape: paper.Shape): void {
    const {color, fillBitmapShapes, bitBrushSize} = this.#editor.state;
    const {zoom} = paper.view;
    applyColorState(
      shape,
      fillBitmapShapes
        ? {fillColor: color.fillColor, strokeColor: null, strokeWidth: 0}
        : {fillColor: null, strokeColor: color.fillColor, strokeWidth: bitBrushSize * zoom}
    );
    // `onStateChange` needs the zoom of the current stroke width, so both have to be set together.
    shape.data.zoomLevel = zoom;
  }
}
