import {paper} from '../graphics';
import {findItems} from './items';

/** A free end of an open path, from which a line can go on. */
export interface LineEnd {
  readonly path: paper.Path;
  readonly isFirst: boolean;
}

export const pointOfEnd = ({path, isFirst}: LineEnd): paper.Point =>
  (isFirst ? path.firstSegment : path.lastSegment).point;

/** The tolerance is a distance on screen, in pixels. */
export const pointsTouch = (a: paper.Point, b: paper.Point, tolerance: number): boolean =>
  a.getDistance(b) <= tolerance / paper.view.zoom;

/** The topmost free end at the point. Paths in groups have none. */
export function findOpenPathEnd(point: paper.Point, tolerance: number, except?: paper.Path): LineEnd | null {
  const paths = findItems({class: paper.Path}) as paper.Path[];
  for (const path of paths.reverse()) {
    if (path.closed || path === except || !path.segments.length || !(path.parent instanceof paper.Layer)) continue;
    for (const isFirst of [true, false]) {
      const end = {path, isFirst};
      if (pointsTouch(pointOfEnd(end), point, tolerance)) return end;
    }
  }
  return null;
}

/** The line and the paths at whose ends it starts and stops become one, which is closed if both ends meet. */
export function joinLine(line: paper.Path, start: LineEnd | null, end: LineEnd | null): paper.Path {
  const whole = start?.path ?? line;
  if (start?.isFirst) whole.reverse();
  // Without another path, the library joins the path to itself.
  whole.join(start ? line : (undefined as never), CLOSE);
  if (end && end.path !== whole && end.path !== line) {
    if (!end.isFirst) end.path.reverse();
    whole.join(end.path, CLOSE);
  }
  return whole;
}

const CLOSE = 1e-6;
