import {clamp} from '../../common/numbers';
import {paper} from '../graphics';

/** Handles of this share of a curve's length make it evenly round. */
export const HANDLE_SHARE = 0.3902628565;

/** The vector turned to the nearest multiple of the step, in degrees. Its length stays. */
export function snapToAngleStep(vector: paper.Point, step: number): paper.Point {
  const length = vector.length;
  if (!length) return vector.clone();
  const angle = Math.round(vector.angle / step) * step;
  // Exact zeros, so that a horizontal line stays horizontal.
  const radians = (angle * Math.PI) / 180;
  const clean = (value: number) => (Math.abs(value) < 1e-12 ? 0 : value);
  return new paper.Point(clean(Math.cos(radians)) * length, clean(Math.sin(radians)) * length);
}

/** The point, or the nearest one of the area. */
export const holdInside = ({x, y}: paper.Point, {left, right, top, bottom}: paper.Rectangle): paper.Point =>
  new paper.Point(clamp(x, left, right), clamp(y, top, bottom));

/** The vector turned by a right angle, clockwise on screen. */
export const turnRight = ({x, y}: paper.Point): paper.Point => new paper.Point(-y, x);

/** A step of a freehand stroke: with Shift in eight directions, with Alt only up and down, with Control only across. */
export function holdStep(step: paper.Point, {shift, alt, control, meta}: paper.ToolEvent['modifiers']): paper.Point {
  if (shift) return snapToAngleStep(step, 45);
  if (alt) return new paper.Point(0, step.y);
  return control || meta ? new paper.Point(step.x, 0) : step;
}

/** The square that a drag with Shift spans: as long as the longer side, from the press towards the pointer. */
function squareFromDrag(press: paper.Point, point: paper.Point): {size: paper.Point; centre: paper.Point} {
  const {x, y} = point.subtract(press);
  const side = Math.max(Math.abs(x), Math.abs(y));
  const diagonal = new paper.Point(x < 0 ? -side : side, y < 0 ? -side : side);
  return {size: new paper.Point(side, side), centre: press.add(diagonal.divide(2))};
}

/** The box that a drag spans: with Shift a square, with Alt around the press. */
export function boxFromDrag({downPoint, point, modifiers}: paper.ToolEvent): paper.Rectangle {
  const square = modifiers.shift ? squareFromDrag(downPoint, point) : null;
  const size = square?.size ?? point.subtract(downPoint).abs();
  const centre = modifiers.alt ? downPoint : (square?.centre ?? downPoint.add(point).divide(2));
  return new paper.Rectangle(centre.subtract(size.divide(2)), new paper.Size(size.x, size.y));
}
