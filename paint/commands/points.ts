/*
 * Turns the selected points of paths into smooth or sharp ones by setting their handles. The
 * queries and commands share isCurved and isPointed, so a command leaves alone what already has
 * the wanted form. An edit is reported when at least one point was changed.
 */
import {HANDLE_SHARE} from '../drawing/geometry';
import {getSelectedPoints} from '../drawing/selection';
import type {Editor} from '../editor';

/**
 * An end point needs the one handle on its line; an inner point needs both, lying on one straight
 * line. A point without neighbours counts as curved.
 */
function isCurved({previous, next, handleIn, handleOut}: paper.Segment): boolean {
  if ((previous && handleIn.isZero()) || (next && handleOut.isZero())) return false;
  return !previous || !next || handleOut.isCollinear(handleIn);
}

const isPointed = ({handleIn, handleOut}: paper.Segment): boolean => handleIn.isZero() && handleOut.isZero();

export const hasSelectedUncurvedPoints = (): boolean => getSelectedPoints().some(point => !isCurved(point));
export const hasSelectedUnpointedPoints = (): boolean => getSelectedPoints().some(point => !isPointed(point));

export function curvePoints(editor: Editor): void {
  const points = getSelectedPoints().filter(point => !isCurved(point) && (point.previous || point.next));
  for (const point of points) curve(point);
  publish(editor, points);
}

export function sharpenPoints(editor: Editor): void {
  const points = getSelectedPoints().filter(point => !isPointed(point));
  for (const point of points) point.clearHandles();
  publish(editor, points);
}

function publish(editor: Editor, changed: readonly paper.Segment[]): void {
  if (!changed.length) return;
  editor.setSelectedItems();
  editor.onUpdateImage();
}

function curve(segment: paper.Segment): void {
  const {point, previous, next} = segment;
  if (previous && next) {
    if (isPointed(segment)) {
      // Parallel to the line between both neighbours, so that the curve passes the point smoothly.
      segment.handleIn = previous.point.subtract(next.point).normalize(HANDLE_SHARE * previous.curve.length);
    }
  } else if (previous && segment.handleIn.isZero()) {
    segment.handleIn = endHandle(previous.curve, 1, previous.point.subtract(point));
  } else if (next && segment.handleOut.isZero()) {
    segment.handleOut = endHandle(segment.curve, 0, next.point.subtract(point));
  }
  // The incoming handle wins when both are set: (-10, 0) makes the outgoing one (10, 0).
  if (!segment.handleIn.isZero() && next) segment.handleOut = segment.handleIn.multiply(-1);
  else if (!segment.handleOut.isZero() && previous) segment.handleIn = segment.handleOut.multiply(-1);
}

/** The end of a line bends away from it, to the side that the line bends to. */
function endHandle(line: paper.Curve, time: 0 | 1, towards: paper.Point): paper.Point {
  // Both vectors have length 1 before they are added, so on a straight line the handle stands 45
  // degrees off it.
  const normal = line.getNormalAtTime(time).multiply(line.getCurvatureAtTime(0.5) < 0 ? -1 : 1);
  return normal.add(towards.normalize()).normalize(HANDLE_SHARE * line.length);
}
