/*
 * Lets a press, a drag and a release act on the points of paths. The press leaves behind what a
 * release in place would do; the first drag event drops that and notes where the selected points
 * stand. The release then reports a change only if points were dragged or one was removed.
 */
import {getDragLimits} from '../drawing/board';
import {HANDLE_SHARE, holdInside, holdStep} from '../drawing/geometry';
import {getSelectedPoints} from '../drawing/selection';
import type {Editor} from '../editor';

/** Selects, adds, moves and deletes points. The reshape tool forwards gestures on points to it. */
export class PointTool {
  readonly #editor: Editor;
  /** What a release without a drag does. */
  #onClick: (() => boolean) | null = null;
  #moved: {point: paper.Segment; from: paper.Point}[] = [];

  constructor(editor: Editor) {
    this.#editor = editor;
  }

  /** A new point on the outline, which keeps its shape. */
  add({item, location}: paper.HitResult): paper.Segment {
    const point = (item as paper.Path).divideAt(location) ?? location.segment;
    if (!point.hasHandles()) point.smooth({});
    return point;
  }

  onMouseDown(point: paper.Segment, isMultiselect: boolean, isDouble: boolean): void {
    const wasSelected = point.selected;
    if (!wasSelected) {
      if (!isMultiselect) this.#editor.clearSelectedItems();
      point.selected = true;
    }
    // The choice waits for the release, because dragging a selected point has to take the other
    // selected ones along.
    this.#onClick = (): boolean => {
      if (wasSelected && isMultiselect) point.selected = false;
      else if (wasSelected) {
        this.#editor.clearSelectedItems();
        point.selected = true;
      }
      if (isDouble) removePoint(point);
      return isDouble;
    };
    this.#moved = [];
  }

  onMouseDrag({point, downPoint, modifiers}: paper.ToolEvent): void {
    this.#onClick = null;
    if (!this.#moved.length) {
      this.#moved = getSelectedPoints().map(selected => ({point: selected, from: selected.point.clone()}));
    }
    // Measured from the press and not from the last event, so that a pointer led back brings the
    // points back too.
    const offset = holdStep(holdInside(point, getDragLimits(false)).subtract(downPoint), modifiers);
    for (const {point: moved, from} of this.#moved) moved.point = from.add(offset);
  }

  onMouseUp(): void {
    const isChanged = this.#onClick?.() ?? this.#moved.length > 0;
    this.#onClick = null;
    this.#editor.setSelectedItems();
    if (isChanged) this.#editor.onUpdateImage();
  }
}

function removePoint(point: paper.Segment): void {
  // Read first, as removing the point detaches it from its path.
  const {path, index} = point;
  point.remove();
  if (path.segments.length < 2) {
    path.remove();
    return;
  }
  // What followed the point now has its index. At either end of an open path one neighbour is
  // missing, and the length becomes 0.
  const before = path.segments[index - 1] as paper.Segment | undefined;
  const after = path.segments[index] as paper.Segment | undefined;
  // The curve stays round where the point was.
  const length = before?.curve && after ? HANDLE_SHARE * before.curve.length : 0;
  if (before) before.handleOut = before.handleOut.normalize(length);
  if (after) after.handleIn = after.handleIn.normalize(length);
}
