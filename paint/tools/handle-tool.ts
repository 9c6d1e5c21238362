import {getSelectedDrawnItems} from '../drawing/selection';
import type {Editor} from '../editor';
import {paper} from '../graphics';

type Handle = 'handleIn' | 'handleOut';

/** Bends curves by the handles of their points. The reshape tool forwards gestures on handles to it. */
export class HandleTool {
  readonly #editor: Editor;
  #handle: Handle = 'handleIn';
  #hasMoved = false;

  constructor(editor: Editor) {
    this.#editor = editor;
  }

  onMouseDown(point: paper.Segment, handle: Handle, isMultiselect: boolean): void {
    if (!isMultiselect) this.#editor.clearSelectedItems();
    selectable(point.handleIn).selected = true;
    selectable(point.handleOut).selected = true;
    this.#handle = handle;
    this.#hasMoved = false;
  }

  onMouseDrag({delta, modifiers}: paper.ToolEvent): void {
    const handle = this.#handle;
    const other = handle === 'handleIn' ? 'handleOut' : 'handleIn';
    const points = getSelectedDrawnItems().flatMap(item => (item instanceof paper.Path ? item.segments : []));
    for (const point of points.filter(segment => selectable(segment[handle]).selected)) {
      // The two handles of a smooth point stay in one line.
      const isSmooth = !modifiers.alt && point.handleIn.isCollinear(point.handleOut);
      point[handle] = point[handle].add(delta);
      if (isSmooth && !point[handle].isZero()) {
        point[other] = point[handle].negate().normalize(point[other].length);
      }
    }
    this.#hasMoved = true;
  }

  onMouseUp(): void {
    if (!this.#hasMoved) return;
    this.#editor.setSelectedItems();
    this.#editor.onUpdateImage();
  }
}

/** The library's types know the selection of points only, not that of handles. */
const selectable = (handle: paper.Point): {selected: boolean} => handle as unknown as {selected: boolean};
