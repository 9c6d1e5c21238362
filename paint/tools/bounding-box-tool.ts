import {drawBounds, removeBounds, removeBoundsHandles, type Bounds} from './bounds';
import {BoundsMover} from './bounds-mover';
import {BoundsRotator} from './bounds-rotator';
import {BoundsScaler} from './bounds-scaler';
import type {HitOptions} from '../drawing/hover';
import {getSelectedTopItems} from '../drawing/selection';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import type {Mode} from '../state/modes';
import {Cursors, type Cursor} from '../state/types';

/** A press, with what the modifier keys ask for. */
export interface PressOptions {
  /** Drag copies, as with Alt. */
  readonly clone?: boolean;
  /** Add to the selection or take from it, as with Shift. */
  readonly multiselect?: boolean;
  readonly doubleClicked?: boolean;
}

interface Gesture {
  onMouseDrag(event: paper.ToolEvent): void;
  onMouseUp(event: paper.ToolEvent): void;
}

/**
 * The frame around the selection, with its handles. Tools own one, offer it every press, and forward what follows while
 * it has the gesture. It reports finished changes itself.
 */
export class BoundingBoxTool {
  readonly #editor: Editor;
  readonly #mover: BoundsMover;
  readonly #scaler: BoundsScaler;
  readonly #rotator: BoundsRotator;
  #bounds: Bounds | null = null;
  #gesture: Gesture | null = null;
  #cursor: Cursor | null = null;

  constructor(editor: Editor, mode: Mode) {
    this.#editor = editor;
    this.#mover = new BoundsMover(editor, mode);
    this.#scaler = new BoundsScaler(editor);
    this.#rotator = new BoundsRotator(editor);
  }

  /** true when the press hit a handle or an item: the gesture is then this tool's. */
  onMouseDown(event: paper.ToolEvent, options: PressOptions, hitOptions: HitOptions): boolean {
    const hits = paper.project.hitTestAll(event.point, hitOptions);
    const handle = hits.find(hit => hit.item.data.isScaleHandle) ?? hits.find(hit => hit.item.data.isRotHandle);
    const [hit = null] = handle ? [handle] : hits;
    if (!hit) {
      if (!options.multiselect) this.removeBoundsPath();
      return false;
    }
    if (handle && this.#bounds) {
      const items = getSelectedTopItems();
      if (handle.item.data.isScaleHandle) {
        this.#gesture = this.#scaler;
        this.#scaler.onMouseDown(handle.item.data.index, this.#bounds, items);
        this.removeBoundsHandles();
      } else {
        this.setCursor(Cursors.GRABBING);
        this.#gesture = this.#rotator;
        this.#rotator.onMouseDown(this.#bounds, items);
        this.removeBoundsPath();
      }
      return true;
    }
    this.#gesture = this.#mover;
    this.#mover.onMouseDown(event, hit, options);
    this.removeBoundsHandles();
    return true;
  }

  onMouseDrag(event: paper.ToolEvent): void {
    if (!this.#gesture) return;
    if (this.#gesture === this.#mover) this.setCursor(Cursors.GRABBING);
    this.#gesture.onMouseDrag(event);
  }

  onMouseUp(event: paper.ToolEvent, hitOptions: HitOptions): void {
    if (!this.#gesture) return;
    this.#gesture.onMouseUp(event);
    this.#gesture = null;
    this.setSelectionBounds();
    this.onMouseMove(event, hitOptions);
  }

  /** Shows by the cursor what a press would do. */
  onMouseMove(event: paper.ToolEvent, hitOptions: HitOptions): void {
    const hits = paper.project.hitTestAll(event.point, hitOptions);
    const scale = hits.find(hit => hit.item.data.isScaleHandle);
    if (scale) this.setCursor(cursors[scale.item.data.index as number]);
    else this.setCursor(hits.some(hit => hit.item.data.isRotHandle) ? Cursors.GRAB : Cursors.DEFAULT);
  }

  onSelectionChanged(selectedItems: readonly paper.Item[]): void {
    if (selectedItems.length) this.setSelectionBounds();
    else this.removeBoundsPath();
  }

  /** Draws the frame anew. Addons call it after changing selected items. */
  setSelectionBounds(): void {
    this.removeBoundsPath();
    const items = getSelectedTopItems();
    if (items.length) this.#bounds = drawBounds(items);
    this.#mover.setBounds(this.#bounds);
  }

  removeBoundsPath(): void {
    removeBounds();
    this.#bounds = null;
    this.#mover.setBounds(null);
  }

  removeBoundsHandles(): void {
    removeBoundsHandles();
  }

  deactivateTool(): void {
    this.removeBoundsPath();
    this.setCursor(Cursors.DEFAULT);
  }

  setCursor(cursor: Cursor): void {
    if (cursor === this.#cursor) return;
    this.#cursor = cursor;
    this.#editor.setCursor(cursor);
  }
}

/** For tools that draw: presses on the selection and its handles are the frame's, all others their own. */
export const hitSelection = (): HitOptions => ({
  segments: true,
  stroke: true,
  curves: true,
  fill: true,
  guide: false,
  tolerance: 2 / paper.view.zoom,
  match: ({item}) => item.data.isScaleHandle || item.data.isRotHandle || item.selected
});

/** By the number of the handle. */
const cursors: readonly Cursor[] = [
  Cursors.RESIZE_NESW,
  Cursors.RESIZE_EW,
  Cursors.RESIZE_NWSE,
  Cursors.RESIZE_NS,
  Cursors.RESIZE_NESW,
  Cursors.RESIZE_EW,
  Cursors.RESIZE_NWSE,
  Cursors.RESIZE_NS
];
