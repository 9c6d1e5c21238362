/*
 * Turns a drag into a dashed rectangle and its release into a selection. Each drag replaces the
 * rectangle in the guide layer; the release reads its bounds, removes it and reports what was
 * selected. In vector drawings whole items or their parts are picked, in bitmaps pixels are
 * lifted, and the caller chooses the release method that fits.
 */
import {artBoard} from '../drawing/board';
import {applyGuideStyle} from '../drawing/hover';
import {getDrawnItems, isCompoundPathItem, isGroupItem} from '../drawing/items';
import {getGuideLayer} from '../drawing/layers';
import {liftPixels} from '../drawing/lift';
import {bandSelectContainer, bandSelectItem, isReshapeExcluded} from '../drawing/selection';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import type {Mode} from '../state/modes';

/** The band that is drawn around things to select them. The select and reshape tools forward a gesture to it. */
export class SelectionBoxTool {
  readonly #editor: Editor;
  readonly #mode: Mode;
  #band: paper.Path | null = null;

  constructor(editor: Editor, mode: Mode) {
    this.#editor = editor;
    this.#mode = mode;
  }

  onMouseDown(multiselect: boolean): void {
    if (!multiselect) this.#editor.clearSelectedItems();
  }

  onMouseDrag(event: paper.ToolEvent): void {
    this.#band?.remove();
    // One screen pixel in units of the drawing. At zoom 2 it is 0.5, so the band is shifted by
    // 0.25 and its dashes are 1.5 long.
    const pixel = 1 / paper.view.zoom;
    const half = new paper.Point(pixel / 2, pixel / 2);
    this.#band = new paper.Path.Rectangle({from: event.downPoint.add(half), to: event.point.add(half), insert: false});
    applyGuideStyle(this.#band);
    Object.assign(this.#band, {strokeColor: '#aaaaaa', dashArray: [3 * pixel, 3 * pixel]});
    this.#band.data = {isRectSelect: true, isHelperItem: true};
    getGuideLayer().addChild(this.#band);
  }

  /** Selects the items that the band touches. */
  onMouseUpVector(event: paper.ToolEvent): void {
    // A press without a drag made no band; the selection then stays as the press left it.
    if (!this.#band) return;
    const {bounds} = this.#band;
    for (const item of getDrawnItems()) {
      if (this.#mode === 'RESHAPE' && isReshapeExcluded(item)) continue;
      if (isGroupItem(item) || isCompoundPathItem(item)) bandSelectContainer(item, bounds, item, event, this.#mode);
      else bandSelectItem(item, event, bounds, this.#mode, item);
    }
    this.#drop();
    this.#editor.setSelectedItems();
  }

  /** Lifts the pixels in the band, so that they float above the others. */
  onMouseUpBitmap(event: paper.ToolEvent): void {
    if (!this.#band) return;
    const {topLeft, bottomRight} = this.#band.bounds;
    // Whole pixels within the board: corners at 10.4 and 20.6 become 10 and 21. A band beside the
    // board leaves no positive size, so nothing is lifted.
    const area = new paper.Rectangle(topLeft.round(), bottomRight.round()).intersect(artBoard());
    this.#drop();
    if (area.width > 0 && area.height > 0 && liftPixels(area)) this.#editor.setSelectedItems();
  }

  #drop(): void {
    this.#band?.remove();
    this.#band = null;
  }
}
