/**
 * Works out how far a dragged box jumps to line up with the page or with other objects, in numbers
 * alone and without drawing. The switches choose both what can be snapped to and which spots of
 * the box do the snapping: findTargets gathers the lines and points, and snap compares the box's
 * spots with them. A point within reach wins over lines, as it settles both axes together. Boxes
 * and reach have to be in the same units.
 */
export interface Place {
  x: number;
  y: number;
}
export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}
export const switches = [
  'pageCenter',
  'pageAxes',
  'pageEdges',
  'pageCorners',
  'objectEdges',
  'objectCenters',
  'objectMidlines',
  'objectCorners',
  'boxCenter',
  'boxCorners',
  'boxEdgeMids'
] as const;
export type Switches = Record<(typeof switches)[number], boolean>;

/** What a box snaps to: upright lines, level lines, and points. */
interface Targets {
  xs: number[];
  ys: number[];
  points: Place[];
}

const middle = ({left, top, right, bottom}: Box): Place => ({x: (left + right) / 2, y: (top + bottom) / 2});
const corners = ({left, top, right, bottom}: Box): Place[] =>
  [left, right].flatMap(x => [top, bottom].map(y => ({x, y})));

export function findTargets(page: Box, objects: readonly Box[], on: Switches): Targets {
  const targets: Targets = {xs: [], ys: [], points: []};
  const add = (box: Box, hasCentre: boolean, hasAxes: boolean, hasEdges: boolean, hasCorners: boolean): void => {
    const centre = middle(box);
    if (hasCentre) targets.points.push(centre);
    if (hasCorners) targets.points.push(...corners(box));
    // The axes are the lines through the centre: x = 480 and y = 360 for a page of 960 by 720.
    if (hasAxes) targets.xs.push(centre.x);
    if (hasAxes) targets.ys.push(centre.y);
    if (hasEdges) targets.xs.push(box.left, box.right);
    if (hasEdges) targets.ys.push(box.top, box.bottom);
  };
  add(page, on.pageCenter, on.pageAxes, on.pageEdges, on.pageCorners);
  for (const box of objects) add(box, on.objectCenters, on.objectMidlines, on.objectEdges, on.objectCorners);
  return targets;
}

function sourcesOf(box: Box, on: Switches): Place[] {
  const {x, y} = middle(box);
  const sides = [
    {x, y: box.top},
    {x, y: box.bottom},
    {x: box.left, y},
    {x: box.right, y}
  ];
  return [...(on.boxCenter ? [{x, y}] : []), ...(on.boxCorners ? corners(box) : []), ...(on.boxEdgeMids ? sides : [])];
}

/** How much further the box goes, and where guides show why. Null for an axis on which nothing is near. */
export interface Snap {
  dx: number;
  dy: number;
  x: number | null;
  y: number | null;
}

/** The nearest point within reach, or else the nearest line on each axis. */
export function snap(box: Box, {xs, ys, points}: Targets, on: Switches, reach: number): Snap {
  // With no spot switched on this is empty, and the box stays where it is.
  const sources = sourcesOf(box, on);
  let near = reach;
  let found: Snap | null = null;
  for (const source of sources) {
    for (const {x, y} of points) {
      const distance = Math.hypot(x - source.x, y - source.y);
      // A distance equal to the reach still counts, and of two equally near points the later one
      // wins.
      if (distance > near) continue;
      near = distance;
      found = {dx: x - source.x, dy: y - source.y, x, y};
    }
  }
  if (found) return found;
  const nearest = (lines: readonly number[], values: readonly number[]): [by: number, line: number | null] => {
    let best: [number, number | null] = [reach, null];
    for (const value of values) {
      for (const line of lines) if (Math.abs(line - value) <= Math.abs(best[0])) best = [line - value, line];
    }
    // Without a line best[0] is still the reach, which is a limit and not a movement.
    return best[1] === null ? [0, null] : best;
  };
  const [dx, x] = nearest(
    xs,
    sources.map(source => source.x)
  );
  const [dy, y] = nearest(
    ys,
    sources.map(source => source.y)
  );
  return {dx, dy, x, y};
}
