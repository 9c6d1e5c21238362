/**
 * Picks a spot for a box among windows that may cover the view. The usual corner is tried first,
 * then the right side of each window, then the space below each; the first that fits the view and
 * touches no window's area wins. If none does, the usual corner is returned, covered or not.
 */
interface Point {
  x: number;
  y: number;
}
interface Size {
  width: number;
  height: number;
}
type Box = Point & Size;

/**
 * Boxes that merely share an edge do not overlap.
 */
const overlap = (a: Box, b: Box): boolean =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;

export const isFree = (box: Box, windows: readonly Box[]): boolean => !windows.some(window => overlap(box, window));

/** A place in the view, at its upper left if possible, where no window covers something of this size. */
export function findFreePlace(view: Box, size: Size, margin: Point, windows: readonly Box[]): Point {
  const usual = {x: view.x + margin.x, y: view.y + margin.y};
  const beside = windows.map(window => ({x: window.x + window.width + margin.x, y: usual.y}));
  const below = windows.map(window => ({x: usual.x, y: window.y + window.height + margin.y}));
  const fits = ({x, y}: Point): boolean =>
    x + size.width <= view.x + view.width && y + size.height <= view.y + view.height;
  return [usual, ...beside, ...below].find(at => fits(at) && isFree({...at, ...size}, windows)) ?? usual;
}
