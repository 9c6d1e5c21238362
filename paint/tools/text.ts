/*
 * Moves a text between three states: edited in the field, selected with the frame, or neither. A
 * press goes to the frame, opens the text under the pointer, selects the text that was just
 * edited, or creates a new one. Typing changes the text at once, but the costume hears of it in
 * batches, after a pause or when editing ends. Changes of selection, font and alignment come back
 * through the state, also those that the tool dispatched itself, so the order of assignments and
 * dispatches matters.
 */
import {BoundingBoxTool, hitSelection} from './bounding-box-tool';
import {watchDoubleClicks} from './double-click';
import {NudgeTool} from './nudge-tool';
import {ensureFill, ensureFillOrOutline} from './start-colors';
import {TextField} from './text-field';
import type {PaintTool} from './tool';
import {settleFloating} from '../drawing/floating';
import {makeBoundsHover} from '../drawing/hover';
import {findItems, isPointTextItem} from '../drawing/items';
import {getPaintingLayer} from '../drawing/layers';
import {getSelectedDrawnItems} from '../drawing/selection';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import * as actions from '../state/actions';
import {Cursors, type PaintState} from '../state/types';

/** Typing on after a longer pause starts a new undo step. */
const TYPING_TIMEOUT_MILLIS = 1000;
const TEXT_PADDING = 8;
const FONT_SIZE = 40;
/**
 * 46.15 / 40 gives new texts a line height of about 1.15.
 */
const LEADING = 46.15;

/**
 * Writes texts. While one is edited, a field over the drawing takes the keys; a press beside it then selects the text,
 * so that it can be moved and scaled. In a bitmap costume, leaving the text turns it into pixels.
 */
export class TextTool implements PaintTool {
  readonly boundingBoxTool: BoundingBoxTool;
  readonly #editor: Editor;
  readonly #isDoubleClick = watchDoubleClicks();
  readonly #isBitmap: boolean;
  readonly #nudge: NudgeTool;
  readonly #field: TextField;
  /**
   * It can outlive the mode: after Escape the text is still held while the mode is null, so that a
   * bitmap text can become pixels on deactivation.
   */
  #text: paper.PointText | null = null;
  #mode: 'edit' | 'select' | null = null;
  #guide: paper.Item | null = null;
  #lastInput: number | null = null;
  /** Something was typed that the costume does not have yet. */
  #isUnreported = false;
  #endUnfinished = (): void => {};

  constructor(editor: Editor, isBitmap: boolean) {
    this.#editor = editor;
    this.#isBitmap = isBitmap;
    this.boundingBoxTool = new BoundingBoxTool(editor, isBitmap ? 'BIT_TEXT' : 'TEXT');
    this.#nudge = new NudgeTool(editor, this.boundingBoxTool);
    this.#field = new TextField(editor.textArea!);
    // Read before the selection is cleared below. Editing starts at once if exactly one item was
    // selected and it is a point text.
    const [item, ...others] = getSelectedDrawnItems();
    editor.clearSelectedItems();
    editor.dispatch(actions.clearFillGradient());
    (isBitmap ? ensureFill : ensureFillOrOutline)(editor);
    if (!item || others.length || !isPointTextItem(item)) return;
    this.#beginEdit(item);
    this.#field.selectAll();
  }

  onMouseDown(event: paper.ToolEvent): void {
    const isDouble = this.#isDoubleClick(event);
    // Kept from before, because ending the selection or the editing below sets the mode to null.
    const mode = this.#mode;
    if (isDouble && mode === 'select' && this.#text?.contains(event.point)) {
      this.#endSelect();
      this.#beginEdit(this.#text);
      this.#field.selectAll();
      return;
    }
    if (this.boundingBoxTool.onMouseDown(event, {}, hitSelection())) return;
    if (mode === 'select') {
      this.#endSelect();
      this.#commit();
    }
    // Does nothing unless a text is edited. An empty one is removed here, so #beginSelect finds
    // none: a press on a free spot then just closes it, and the next press there creates a new
    // text.
    this.#endEdit();
    const found = findText(event.point);
    if (found) this.#beginEdit(found);
    else if (mode === 'edit') this.#beginSelect();
    else {
      // A text that was left by Escape still floats.
      if (this.#isBitmap) settleFloating();
      this.#beginEdit(this.#create(event.point));
    }
  }

  onMouseDrag(event: paper.ToolEvent): void {
    if (this.#mode === 'select') this.boundingBoxTool.onMouseDrag(event);
  }

  onMouseUp(event: paper.ToolEvent): void {
    if (this.#mode === 'select') this.boundingBoxTool.onMouseUp(event, hitSelection());
  }

  onMouseMove(event: paper.ToolEvent): void {
    if (findText(event.point)) this.boundingBoxTool.setCursor(Cursors.TEXT);
    else this.boundingBoxTool.onMouseMove(event, hitSelection());
  }

  onKeyDown(event: paper.KeyEvent): void {
    if (this.#mode === 'select') this.#nudge.onKeyDown(event);
    else if (event.key === 'escape' && document.activeElement === this.#editor.textArea) this.#endEdit();
  }

  onKeyUp(event: paper.KeyEvent): void {
    if (this.#mode === 'select') this.#nudge.onKeyUp(event);
  }

  onStateChange(state: PaintState, before: PaintState): void {
    if (state.selectedItems !== before.selectedItems) this.#followSelection(state.selectedItems);
    // A press elsewhere on the page.
    if (this.#mode === 'edit' && before.textEditTarget !== null && state.textEditTarget === null) {
      this.#endEdit();
      this.#beginSelect();
    }
    if (state.font !== before.font) this.#setFont(state.font);
    if (state.textAlignment !== before.textAlignment) {
      for (const text of this.#heldTexts()) text.justification = state.textAlignment.alignment;
      this.#editor.setSelectedItems();
    }
    if (this.#mode === 'edit') this.#placeField();
  }

  deactivateTool(): void {
    // Ending the editing comes first: it removes an empty text and reports what was typed. What is
    // left in a bitmap drawing can then become pixels.
    this.#endEdit();
    this.#commit();
    this.boundingBoxTool.deactivateTool();
  }

  /** Those that are edited or selected. One that was left, by Escape for example, keeps its looks. */
  #heldTexts(): Set<paper.PointText> {
    // The edited text may be among the selected ones as well; the set keeps it from being handled
    // twice.
    const edited = this.#mode === 'edit' ? [this.#text!] : [];
    return new Set([...getSelectedDrawnItems(), ...edited].filter(isPointTextItem));
  }

  #followSelection(items: readonly paper.Item[]): void {
    this.boundingBoxTool.onSelectionChanged(items);
    const [item] = items;
    // When the held text is no longer in the drawing, as can happen on undo, a single selected
    // text takes its place, ready to be moved.
    if (this.#text?.isInserted() || items.length !== 1 || !isPointTextItem(item)) return;
    this.#text = item;
    this.#mode = 'select';
  }

  #create(point: paper.Point): paper.PointText {
    const {color, font, textAlignment} = this.#editor.state;
    const {fillColor, strokeColor, strokeWidth} = color;
    const text = new paper.PointText({
      point,
      content: '',
      fontFamily: font,
      fontSize: FONT_SIZE,
      leading: LEADING,
      justification: textAlignment.alignment,
      fillColor: fillColor.primary,
      insert: false
    });
    // Without letters it is not in the costume.
    text.guide = true;
    // Without a fill, only its outline can show the text.
    if (!fillColor.primary) Object.assign(text, {strokeColor: strokeColor.primary, strokeWidth});
    getPaintingLayer().addChild(text);
    return text;
  }

  #beginEdit(text: paper.PointText): void {
    // Both are set before the first dispatch, since the state change comes back to #placeField,
    // which needs the text.
    this.#text = text;
    this.#mode = 'edit';
    const {state, dispatch} = this.#editor;
    dispatch(actions.changeTextEditTarget(text.id));
    // The tool goes on with the colours, the font and the alignment of the text.
    if (text.content) dispatch(actions.changeSelectedItems([text], this.#isBitmap));
    const font = String(text.fontFamily);
    const alignment = text.justification as PaintState['textAlignment']['alignment'];
    if (font !== state.font) dispatch(actions.changeFont(font));
    if (alignment !== state.textAlignment.alignment) dispatch(actions.setTextAlignment(alignment));
    this.#field.open(text, event => this.#type(event.timeStamp));
    this.#setFont(font);
    this.#endUnfinished = this.#editor.addUnfinished(() => this.#report());
  }

  #type(now: number): void {
    const text = this.#text!;
    // Reported before the new content is set, so that the step ends where the pause began. With
    // inputs at 0, 400 and 1600 ms, the third comes 1200 ms after the second and first reports
    // those two.
    if (this.#lastInput !== null && now - this.#lastInput > TYPING_TIMEOUT_MILLIS) this.#report();
    this.#lastInput = now;
    this.#isUnreported = true;
    text.content = this.#field.value;
    text.guide = !text.content.trim();
    this.#placeField();
    this.#editor.props.onUnfinishedEdit?.();
  }

  #placeField(): void {
    this.#field.place();
    this.#guide?.remove();
    this.#guide = makeBoundsHover(this.#text!, TEXT_PADDING);
    // Four screen pixels, which are 2 units of the drawing at zoom 2.
    const dash = 4 / paper.view.zoom;
    this.#guide.dashArray = [dash, dash];
  }

  #endEdit(): void {
    if (this.#mode !== 'edit') return;
    // Cleared before the dispatch below, whose state change would otherwise look like a press
    // elsewhere and select the text.
    this.#mode = null;
    this.#endUnfinished();
    this.#field.close();
    this.#guide?.remove();
    this.#guide = null;
    this.#editor.dispatch(actions.changeTextEditTarget(null));
    this.#lastInput = null;
    const text = this.#text!;
    // A new text without any input goes silently, as nothing is pending. One that was just emptied
    // by typing still updates the image through the report below.
    if (!text.content.trim()) {
      text.remove();
      this.#text = null;
    }
    this.#report();
  }

  /** Undo then brings the text back selected. */
  #report(): void {
    if (!this.#isUnreported) return;
    this.#isUnreported = false;
    const text = this.#text;
    if (text) text.selected = true;
    this.#editor.onUpdateImage();
    if (text) text.selected = false;
  }

  #beginSelect(): void {
    if (!this.#text) return;
    this.#mode = 'select';
    this.#text.selected = true;
    this.#editor.setSelectedItems();
  }

  #endSelect(): void {
    // The text itself stays held, since the caller goes on to edit or commit it.
    this.#editor.clearSelectedItems();
    this.#mode = null;
  }

  #commit(): void {
    const text = this.#text;
    // Vector texts stay items. In a bitmap there is nothing to do when no text is held or it has
    // left the drawing.
    if (!this.#isBitmap || !text?.isInserted()) return;
    settleFloating([text]);
    this.#text = null;
    this.#editor.onUpdateImage();
  }

  #setFont(family: string): void {
    // Fixed at the call, so that a font that loads late still reaches the same texts after the
    // mode or the selection changed.
    const texts = this.#heldTexts();
    const apply = (): void => {
      for (const text of texts) {
        // Setting it anew measures the letters again.
        text.fontFamily = '';
        text.fontFamily = family;
      }
      this.#field.place();
    };
    // Applied at once and again after loading, when the letters may have other measures. If
    // loading fails, this first pass stands.
    apply();
    const {costume} = this.#editor;
    void document.fonts.load(`16px ${family}`).then(
      () => {
        // Too late if the costume was aborted meanwhile, or if another font was chosen, which has
        // a call of its own.
        if (costume.aborted || family !== this.#editor.state.font) return;
        apply();
        this.#editor.dispatch(actions.redrawSelectionBox());
      },
      () => {}
    );
    this.#editor.setSelectedItems();
  }
}

function findText(point: paper.Point): paper.PointText | undefined {
  // Selected texts are left out; presses on them are a matter for the frame or a double click.
  // Where several overlap, the last one found is taken.
  const texts = findItems({match: item => isPointTextItem(item) && !item.selected && item.contains(point)});
  return texts.at(-1) as paper.PointText | undefined;
}
