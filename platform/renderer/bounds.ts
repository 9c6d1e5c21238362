import {MATRIX, BOX, type Drawables} from './drawables';
import {copiesAcross, isWarped, LOOK} from './effects';
import {Probe} from './probe';
import {hullOf} from './skin';
import type {Bounds, DrawableId} from './types';

/** So many units of a sprite stay on the stage, or half of its shorter side if that is less. */
const FENCE = 15;
/** Bubbles sit beside this much of a sprite's top. */
const BUBBLE_STRIP = 8;
/** Rows and columns in which a warped sprite's outline is looked for. */
const MOST_WARPED_SAMPLES = 160;

/** The box around the hull of what the costume covers; of its whole rectangle until the picture was decoded. */
export function boundsOf(drawables: Drawables, id: DrawableId): Bounds {
  const hull = hullFor(drawables, id);
  return hull ? reach(drawables, id, hull, -Infinity) : outerBoundsOf(drawables, id);
}

export function outerBoundsOf(drawables: Drawables, id: DrawableId): Bounds {
  const boxes = drawables.boxes(id),
    at = id * BOX;
  return {left: round(boxes[at]), right: round(boxes[at + 1]), bottom: round(boxes[at + 2]), top: round(boxes[at + 3])};
}

/** The box around the corners of the hull at the sprite's upper end, which is where a speech bubble belongs. */
export function bubbleBoundsOf(drawables: Drawables, id: DrawableId): Bounds {
  const hull = hullFor(drawables, id);
  if (hull) return reach(drawables, id, hull, reach(drawables, id, hull, -Infinity).top - BUBBLE_STRIP);
  const whole = boundsOf(drawables, id);
  return {...whole, bottom: whole.top};
}

/** The nearest position to the wanted one at which enough of the costume's rectangle stays on the stage. */
export function fence(
  drawables: Drawables,
  id: DrawableId,
  x: number,
  y: number,
  stage: Bounds
): [x: number, y: number] {
  const nowX = Math.round(drawables.x[id]),
    nowY = Math.round(drawables.y[id]),
    boxes = drawables.boxes(id),
    at = id * BOX;
  const left = boxes[at],
    right = boxes[at + 1],
    bottom = boxes[at + 2],
    top = boxes[at + 3];
  const kept = Math.min(FENCE, Math.floor(Math.min(right - left, top - bottom) / 2));
  return [
    keep(x, nowX, left, right, stage.left + kept, stage.right - kept),
    keep(y, nowY, bottom, top, stage.bottom + kept, stage.top - kept)
  ];
}

function keep(wanted: number, now: number, low: number, high: number, from: number, to: number): number {
  if (high + wanted - now < from) return Math.ceil(now + from - high);
  if (low + wanted - now > to) return Math.floor(now + to - low);
  return wanted;
}

/** The convex hull of what is covered, 0 to 1 across the costume; null where it is not known or empty. */
function hullFor(drawables: Drawables, id: DrawableId): Float64Array | null {
  const look = id * LOOK,
    density = Math.max(Math.abs(drawables.scaleX[id]), Math.abs(drawables.scaleY[id]));
  const shape = density > 0 ? drawables.skins[id]?.shape(density / copiesAcross(drawables.looks, look), false) : null;
  if (!shape) return null;
  const hull = isWarped(drawables.looks, look) ? warpedHull(drawables, id) : shape.hull;
  return hull.length ? hull : null;
}

/** The box on the stage around the corners of the hull that are not lower than `from`. */
function reach(drawables: Drawables, id: DrawableId, hull: Float64Array, from: number): Bounds {
  const m = drawables.matrices(id),
    at = id * MATRIX,
    {width, height} = drawables.skins[id]!;
  const a = m[at] * width,
    b = m[at + 1] * width,
    c = m[at + 2] * height,
    d = m[at + 3] * height,
    e = m[at + 4],
    f = m[at + 5];
  let left = Infinity,
    right = -Infinity,
    bottom = Infinity,
    top = -Infinity;
  for (let i = 0; i < hull.length; i += 2) {
    const x = a * hull[i] + c * hull[i + 1] + e,
      y = b * hull[i] + d * hull[i + 1] + f;
    if (y < from) continue;
    if (x < left) left = x;
    if (x > right) right = x;
    if (y < bottom) bottom = y;
    if (y > top) top = y;
  }
  return {left: round(left), right: round(right), top: round(top), bottom: round(bottom)};
}

const straight = new Probe();

/** Found by trying: an effect may bend the outline in any way. */
function warpedHull(drawables: Drawables, id: DrawableId): Float64Array {
  const skin = drawables.skins[id]!;
  const columns = Math.min(MOST_WARPED_SAMPLES, Math.ceil(skin.width)),
    rows = Math.min(MOST_WARPED_SAMPLES, Math.ceil(skin.height));
  straight.aim(drawables, id, false);
  const left = new Float64Array(rows).fill(Infinity),
    right = new Float64Array(rows).fill(-Infinity);
  const isCovered = (column: number, row: number): boolean =>
    straight.coversPlace((column + 0.5) / columns, (row + 0.5) / rows);
  for (let row = 0; row < rows; row++) {
    let first = 0,
      last = columns - 1;
    while (first <= last && !isCovered(first, row)) first++;
    while (last > first && !isCovered(last, row)) last--;
    if (first > last) continue;
    left[row] = first;
    right[row] = last;
  }
  return hullOf(left, right, columns, rows);
}

/** To 1/1024, so that a costume as large as the stage ends exactly at its edges. */
function round(value: number): number {
  return Math.round(value * 1024) / 1024;
}
