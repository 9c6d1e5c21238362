/*
 * Runs the selection of a bitmap costume by handing each gesture to one of two helpers. The
 * bounding box tool gets the press first; if it does not take it, the old selection is dropped and
 * settled and a selection band begins. Changes of the selected items reach `onStateChange`, which
 * passes them to the bounding box and settles what is no longer selected.
 */
import {settleFloating} from '../../drawing/floating';
import {getDrawnItems} from '../../drawing/items';
import type {Editor} from '../../editor';
import * as actions from '../../state/actions';
import type {PaintState} from '../../state/types';
import {BoundingBoxTool, hitSelection} from '../bounding-box-tool';
import {NudgeTool} from '../nudge-tool';
import {SelectionBoxTool} from '../selection-box-tool';
import type {PaintTool} from '../tool';

/** Lifts the pixels in a band, so that they can be moved, scaled and turned, until something else is selected. */
export class BitSelectTool implements PaintTool {
  readonly boundingBoxTool: BoundingBoxTool;
  readonly onKeyDown: NudgeTool['onKeyDown'];
  readonly onKeyUp: NudgeTool['onKeyUp'];
  readonly #editor: Editor;
  readonly #selectionBoxTool: SelectionBoxTool;
  #hasBand = false;

  constructor(editor: Editor) {
    this.#editor = editor;
    this.boundingBoxTool = new BoundingBoxTool(editor, 'BIT_SELECT');
    this.#selectionBoxTool = new SelectionBoxTool(editor, 'BIT_SELECT');
    const nudge = new NudgeTool(editor, this.boundingBoxTool);
    this.onKeyDown = nudge.onKeyDown;
    this.onKeyUp = nudge.onKeyUp;
    editor.dispatch(actions.clearFillGradient());
    this.boundingBoxTool.setSelectionBounds();
  }

  onMouseDown(event: paper.ToolEvent): void {
    const {alt: clone, shift: multiselect} = event.modifiers;
    // Decided once at the press; drag and release follow the same helper, so neither sees half a
    // gesture.
    this.#hasBand = !this.boundingBoxTool.onMouseDown(event, {clone, multiselect}, hitSelection());
    if (!this.#hasBand) return;
    this.#editor.clearSelectedItems();
    this.#settle();
    this.#selectionBoxTool.onMouseDown(multiselect);
  }

  onMouseDrag(event: paper.ToolEvent): void {
    (this.#hasBand ? this.#selectionBoxTool : this.boundingBoxTool).onMouseDrag(event);
  }

  onMouseUp(event: paper.ToolEvent): void {
    if (this.#hasBand) this.#selectionBoxTool.onMouseUpBitmap(event);
    else this.boundingBoxTool.onMouseUp(event, hitSelection());
  }

  onMouseMove(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseMove(event, hitSelection());
  }

  onStateChange(state: PaintState, before: PaintState): void {
    // Compared by identity, so other state changes cost nothing here.
    if (state.selectedItems === before.selectedItems) return;
    this.boundingBoxTool.onSelectionChanged(state.selectedItems);
    this.#settle();
  }

  deactivateTool(): void {
    this.#editor.clearSelectedItems();
    // Comes after the clearing, since `#settle` passes over items that are still selected.
    this.#settle();
    this.boundingBoxTool.deactivateTool();
  }

  #settle(): void {
    // Selected items go on floating. The image is reported only if `settleFloating` answers that
    // something was settled.
    if (settleFloating(getDrawnItems().filter(item => !item.selected))) this.#editor.onUpdateImage();
  }
}
