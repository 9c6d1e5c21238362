/*
 * A press selects what was clicked, and a drag then moves the selection together with its frame.
 * onMouseDown settles the selection first, copies it if asked, and only then records where each
 * item stands; onMouseDrag places the items from those records, and onMouseUp reports the change
 * and clears them. The area taken at the press doubles as the sign that there is something to
 * drag: while it is null, drags do nothing.
 */
import type {PressOptions} from './bounding-box-tool';
import type {Bounds} from './bounds';
import {boardCentre, getDragLimits} from '../drawing/board';
import {
  boundsOf,
  getCompoundPathOf,
  getTopItem,
  isCompoundPathItem,
  isGroupItem,
  isPointTextItem
} from '../drawing/items';
import {holdInside, snapToAngleStep} from '../drawing/geometry';
import {getDragCrosshairLayer} from '../drawing/layers';
import {getSelectedDrawnItems, getSelectedTopItems, isSelectedInPart, selectWithContainers} from '../drawing/selection';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import {paintPoints} from '../points';
import {isBitmap} from '../state/formats';
import type {Mode} from '../state/modes';

/** Distances on screen, in pixels. */
const SNAP = 4;
const FADE = 10;
/**
 * Reached when the middle of the stage lies within the dragged area; from there it falls to 0 over
 * FADE pixels.
 */
const CROSSHAIR_OPACITY = 0.75;

/** Selects what is clicked and moves what is selected. When reshaping, items inside groups are taken alone. */
export class BoundsMover {
  readonly #editor: Editor;
  readonly #isReshaping: boolean;
  #bounds: Bounds | null = null;
  #press = new paper.Point(0, 0);
  /**
   * Positions at the press. The frame is in this list too, so it needs no step of its own during a
   * drag.
   */
  #moved: {item: paper.Item; from: paper.Point}[] = [];
  #area: paper.Rectangle | null = null;
  #hasMoved = false;

  constructor(editor: Editor, mode: Mode) {
    this.#editor = editor;
    this.#isReshaping = mode === 'RESHAPE';
  }

  /** The frame that moves along. */
  setBounds(bounds: Bounds | null): void {
    this.#bounds = bounds;
  }

  /**
   * The fields are reset before selecting, because a press can end early: when the text tool takes
   * over, or when Shift has just removed the last selected item. Both leave the area null.
   */
  onMouseDown(event: paper.ToolEvent, hit: paper.HitResult, options: PressOptions): void {
    this.#moved = [];
    this.#area = null;
    this.#hasMoved = false;
    this.#press = event.point;
    if (this.#select(this.#isReshaping ? hit.item : getClickedWhole(hit.item), options) === 'handed over') return;
    if (options.clone) this.#clone();
    // Read after selecting and cloning, so that a newly clicked item or the fresh copies are what
    // gets dragged.
    const items = this.#getItems();
    if (!items.length) return;
    this.#area = boundsOf(items);
    const taken = this.#bounds ? [...items, this.#bounds.path] : items;
    this.#moved = taken.map(item => ({item, from: item.position}));
  }

  /**
   * The offset is measured from the press each time, not from the last event, so snapping in and
   * out leaves no error behind.
   */
  onMouseDrag(event: paper.ToolEvent): void {
    if (!this.#area) return;
    const {shift} = event.modifiers;
    const pointer = holdInside(event.point, getDragLimits(isBitmap(this.#editor.state.format)));
    const dragged = pointer.subtract(this.#press);
    const toCentre = boardCentre().subtract(this.#area.center);
    // Screen pixels turned into drawing units: at zoom 2 the selection snaps within 2 units of the
    // centre.
    const reach = SNAP / paper.view.zoom;
    const isNear = Math.abs(dragged.x - toCentre.x) < reach && Math.abs(dragged.y - toCentre.y) < reach;
    const placed = shift || this.#isReshaping ? null : paintPoints.placeSelection.run({area: this.#area, dragged});
    // An addon's placement comes first, then steps of 45 degrees with Shift, then the snap to the
    // centre, then the plain drag. Reshaping takes neither the addon's placement nor the centre.
    const offset = placed ?? (shift ? snapToAngleStep(dragged, 45) : isNear && !this.#isReshaping ? toCentre : dragged);
    for (const {item, from} of this.#moved) item.position = from.add(offset);
    // Judged anew on each drag, so items brought back to where they started do not count as moved.
    this.#hasMoved = !offset.isZero();
    this.#showCrosshair(offset);
  }

  onMouseUp(): void {
    getDragCrosshairLayer().visible = false;
    this.#moved = [];
    this.#area = null;
    if (this.#hasMoved) this.#editor.onUpdateImage();
    this.#hasMoved = false;
  }

  #getItems(): paper.Item[] {
    return this.#isReshaping ? getSelectedDrawnItems() : getSelectedTopItems();
  }

  /**
   * A plain press on something selected changes nothing, so that several items can be dragged by
   * one of them. With multiselect it is taken out, unless it is a double click.
   */
  #select(item: paper.Item, {multiselect, doubleClicked}: PressOptions): 'handed over' | undefined {
    const isSelected = isSelectedInPart(item);
    if (isSelected && !doubleClicked) {
      if (!multiselect) return;
      this.#mark(item, false);
    } else {
      if (isSelected && !multiselect && isPointTextItem(item)) {
        this.#editor.changeMode('TEXT');
        return 'handed over';
      }
      if (!multiselect) this.#editor.clearSelectedItems();
      this.#mark(item, true, isSelected && this.#isReshaping);
    }
    this.#editor.setSelectedItems();
  }

  #mark(item: paper.Item, isSelected: boolean, withPoints = false): void {
    if (!this.#isReshaping) {
      selectWithContainers(item, isSelected);
      return;
    }
    // Cleared first, so that points selected one by one do not outlast the new choice.
    item.selected = false;
    if (withPoints) (item as paper.Path).fullySelected = isSelected;
    else item.selected = isSelected;
  }

  /** The copies are selected and dragged; the originals stay. */
  #clone(): void {
    // A clone takes over the selected state of its original, so deselecting the originals leaves
    // just the copies selected.
    const items = this.#getItems();
    for (const item of items) {
      item.clone();
      selectWithContainers(item, false);
    }
    if (!items.length) return;
    this.#editor.setSelectedItems();
    this.#editor.onUpdateImage();
  }

  /** The closer the items come to the middle of the stage, the clearer it shows. */
  #showCrosshair(offset: paper.Point): void {
    const layer = getDragCrosshairLayer();
    const area = this.#area!;
    const {x, y} = area.center.add(offset).subtract(boardCentre()).abs();
    // Zero while the middle of the stage lies within the area's extent. An area 50 wide whose
    // centre is 30 to the side is 5 away, which at zoom 1 halves the opacity to 0.375.
    const away = Math.hypot(Math.max(0, x - area.width / 2), Math.max(0, y - area.height / 2));
    layer.visible = true;
    layer.opacity = CROSSHAIR_OPACITY * Math.max(0, 1 - (away * paper.view.zoom) / FADE);
  }
}

/** A click on something inside a group or a compound path takes all of it. */
function getClickedWhole(item: paper.Item): paper.Item {
  const top = getTopItem(item);
  return isGroupItem(top) || isCompoundPathItem(top) ? top : (getCompoundPathOf(item) ?? item);
}
