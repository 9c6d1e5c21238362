import {paper} from '../graphics';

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

/** The square that a drag with Shift spans: as long as the longer side, from the press towards the pointer. */
export function squareFromDrag(press: paper.Point, point: paper.Point): {size: paper.Point; centre: paper.Point} {
  const {x, y} = point.subtract(press);
  const side = Math.max(Math.abs(x), Math.abs(y));
  const diagonal = new paper.Point(x < 0 ? -side : side, y < 0 ? -side : side);
  return {size: new paper.Point(side, side), centre: press.add(diagonal.divide(2))};
}
