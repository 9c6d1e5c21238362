/*
 * Builds the outline of a stroke from a dot at the press and one piece for each drag step, united
 * as they come. The shape so far and the place reached live in the closure, shared by dragging and
 * finishing. Finishing smooths the result only if it is a single path and the stroke has moved.
 */
import {addShape, drawDot, smoothOutline, sweepSquare, union, type StartStroke} from './stroke';
import {holdStep, turnRight} from '../drawing/geometry';
import {paper} from '../graphics';

/** Thick strokes and square ones: a shape for every step, united with those before it. */
export const startSegmentStroke: StartStroke = (event, options) => {
  const {brushSize: size, simplifySize, isSquare} = options;
  event.tool.minDistance = 2 / paper.view.zoom;
  event.tool.maxDistance = size;
  const start = event.point;
  let last = start;
  let shape: paper.PathItem = drawDot(start, options);
  const dot = shape.clone({insert: false}) as paper.Path;
  return {
    drag({delta, modifiers}) {
      const step = holdStep(delta, modifiers);
      // Without a length there would be no direction to lay the piece along.
      if (step.isZero()) return;
      const next = last.add(step);
      const piece = isSquare ? sweepSquare(last, next, size) : capsule(last, next, size);
      shape = union(shape, addShape(piece, options));
      last = next;
    },
    finish() {
      if (!(shape instanceof paper.Path) || last === start) return shape;
      smoothOutline(shape, simplifySize);
      // Smoothing may have eaten into the first dot.
      return isSquare ? shape : union(shape, dot);
    }
  };
};

/**
 * A bar with round ends: from (0, 0) to (10, 0) at size 4 it reaches from -2 to 12 and 2 to either
 * side. The flattening may stray by a fifth of the size, at most 5.
 */
function capsule(from: paper.Point, to: paper.Point, size: number): paper.Path {
  const ahead = to.subtract(from).normalize(size / 2);
  const side = turnRight(ahead);
  const path = new paper.Path({
    segments: [
      to.subtract(side),
      from.subtract(side),
      new paper.Segment(from.subtract(ahead), side.negate(), side),
      from.add(side),
      to.add(side),
      new paper.Segment(to.add(ahead), side, side.negate())
    ],
    closed: true,
    insert: false
  });
  // Boolean operations are much faster on straight lines.
  path.flatten(Math.min(5, size / 5));
  return path;
}
