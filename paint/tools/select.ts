/*
 * Sends each press on a vector drawing to one of two helpers and keeps the gesture there until the
 * release. The frame around the selection is asked first; a press that it does not take starts a
 * band instead. Drags and the release follow the choice recorded at the press. Plain movement
 * updates the hovered item and the frame, and a new selection in the state is passed on to the
 * frame.
 */
import {BoundingBoxTool} from './bounding-box-tool';
import {watchDoubleClicks} from './double-click';
import {NudgeTool} from './nudge-tool';
import {SelectionBoxTool} from './selection-box-tool';
import type {PaintTool} from './tool';
import {findHoverItem, type HitOptions} from '../drawing/hover';
import {getCompoundPathOf, getTopItem} from '../drawing/items';
import {getSelectedDrawnItems, selectWithContainers} from '../drawing/selection';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import type {PaintState} from '../state/types';

const TOLERANCE = 2;

/** Selects, moves, scales and rotates whole items of a vector drawing. */
export class SelectTool implements PaintTool {
  readonly boundingBoxTool: BoundingBoxTool;
  readonly onKeyDown: NudgeTool['onKeyDown'];
  readonly onKeyUp: NudgeTool['onKeyUp'];
  readonly #editor: Editor;
  readonly #isDoubleClick = watchDoubleClicks();
  readonly #selectionBoxTool: SelectionBoxTool;
  /**
   * Who took the press. It is null between gestures, so a drag or release without a press reaches
   * neither helper.
   */
  #gesture: 'band' | 'bounds' | null = null;

  constructor(editor: Editor) {
    this.#editor = editor;
    this.boundingBoxTool = new BoundingBoxTool(editor, 'SELECT');
    this.#selectionBoxTool = new SelectionBoxTool(editor, 'SELECT');
    const nudge = new NudgeTool(editor, this.boundingBoxTool);
    this.onKeyDown = nudge.onKeyDown;
    this.onKeyUp = nudge.onKeyUp;
    // Points that were selected for reshaping become a selection of their whole items.
    for (const item of getSelectedDrawnItems()) {
      for (const whole of [getCompoundPathOf(item), getTopItem(item)]) {
        // An item that is its own top item needs no second selecting.
        if (whole && whole !== item) selectWithContainers(whole, true, true);
      }
    }
    editor.setSelectedItems();
    this.boundingBoxTool.setSelectionBounds();
  }

  onMouseDown(event: paper.ToolEvent): void {
    this.#editor.clearHoveredItem();
    const doubleClicked = this.#isDoubleClick(event);
    const {alt: clone, shift: multiselect} = event.modifiers;
    const isTaken = this.boundingBoxTool.onMouseDown(event, {clone, multiselect, doubleClicked}, getHitOptions());
    this.#gesture = isTaken ? 'bounds' : 'band';
    if (!isTaken) this.#selectionBoxTool.onMouseDown(multiselect);
  }

  onMouseDrag(event: paper.ToolEvent): void {
    if (this.#gesture === 'band') this.#selectionBoxTool.onMouseDrag(event);
    if (this.#gesture === 'bounds') this.boundingBoxTool.onMouseDrag(event);
  }

  onMouseMove(event: paper.ToolEvent): void {
    const hover = findHoverItem(event, getHitOptions());
    // Moves come in quick succession, so the state changes only when another item is hovered. No
    // hit counts as null, as it does in the state.
    if ((hover?.id ?? null) !== this.#editor.state.hoveredItemId) this.#editor.setHoveredItem(hover?.id ?? null);
    this.boundingBoxTool.onMouseMove(event, getHitOptions());
  }

  onMouseUp(event: paper.ToolEvent): void {
    if (this.#gesture === 'band') this.#selectionBoxTool.onMouseUpVector(event);
    if (this.#gesture === 'bounds') this.boundingBoxTool.onMouseUp(event, getHitOptions());
    this.#gesture = null;
  }

  onStateChange(state: PaintState, before: PaintState): void {
    if (state.selectedItems !== before.selectedItems) this.boundingBoxTool.onSelectionChanged(state.selectedItems);
  }

  deactivateTool(): void {
    this.#editor.clearHoveredItem();
    this.boundingBoxTool.deactivateTool();
  }
}

/**
 * Built anew for each hit test, since the tolerance follows the zoom: at zoom 4 it is 2 / 4 = 0.5
 * units of the drawing, still 2 pixels on the screen.
 */
const getHitOptions = (): HitOptions => ({
  segments: true,
  stroke: true,
  curves: true,
  fill: true,
  guide: false,
  tolerance: TOLERANCE / paper.view.zoom,
  // Helper items are passed over, except for the handles that scale and rotate, which must stay
  // within reach of the pointer.
  match: ({item}) => !item.data.isHelperItem || item.data.isScaleHandle || item.data.isRotHandle
});
