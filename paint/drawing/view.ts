import {paper} from '../graphics';
import {artBoard, workspace} from './board';
import {getDrawnItems} from './items';
import {scaleCrosshairs} from './layers';

const MIN_ZOOM = 0.333;
const MAX_ZOOM = 20;
/** Room around drawn items that can be scrolled to. */
const MARGIN = 50;

let scrollBounds: paper.Rectangle | undefined;

/** What the scrollbars cover, in drawing units. */
export const getScrollBounds = (): paper.Rectangle => scrollBounds ?? artBoard();

/** Zooms by the step and keeps the middle of the view in place. */
export const zoomBy = (step: number): void => zoomOnPoint(step, paper.view.center);

/** Zooms by the step and keeps the point in place. */
export function zoomOnPoint(step: number, point: paper.Point): void {
  const {view} = paper;
  const before = view.zoom;
  // Half steps from the outermost level on lead back to whole numbers.
  const zoom = Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, before + step));
  view.scale(zoom / before, point);
  view.zoom = zoom;
  afterZoom();
}

/** Shows the whole art board, at most at its own size. */
export function resetZoom(): void {
  const {view} = paper;
  const {width, height} = artBoard();
  const fitting = 0.95 * Math.min(view.viewSize.width / width, view.viewSize.height / height);
  view.matrix = new paper.Matrix();
  view.zoom = Math.min(1, Math.max(MIN_ZOOM, fitting || 1));
  view.center = artBoard().center;
  refreshZoomDecorations();
  // What is drawn beside the stage must not push it out of the middle.
  updateScrollBounds();
}

/** Fills two thirds of the view with the area, if that is closer than the view is. */
export function zoomToFit(area: paper.Rectangle): void {
  resetZoom();
  const {view} = paper;
  const {width, height} = view.viewSize;
  const share = 1.5 * view.zoom * Math.max(area.width / width, area.height / height);
  const ratio = Math.min(1, Math.max(0.125, share));
  if (ratio === 1) return;
  view.center = area.center;
  view.zoom /= ratio;
  refreshZoomDecorations();
  clampView();
}

/** Moves what is seen to the right and down. */
export function panBy(dx: number, dy: number): void {
  paper.view.center = paper.view.center.add(new paper.Point(dx, dy));
  clampView();
}

/** Moves the view back into the scroll bounds; where it is larger than they are, it is centred. */
export function clampView(): void {
  const {bounds, center} = paper.view;
  const limits = getScrollBounds();
  const held = (middle: number, size: number, from: number, length: number): number =>
    size >= length ? from + length / 2 : Math.min(from + length - size / 2, Math.max(from + size / 2, middle));
  paper.view.center = new paper.Point(
    held(center.x, bounds.width, limits.x, limits.width),
    held(center.y, bounds.height, limits.y, limits.height)
  );
}

/** Call it after setting the zoom or the matrix of the view directly. */
export const refreshZoomDecorations = (): void => scaleCrosshairs();

/** The art board and everything drawn; unless told to keep to the contents, also what is seen. */
export function updateScrollBounds(contentOnly = false): void {
  const seen = paper.view.bounds;
  let bounds = contentOnly ? artBoard() : artBoard().unite(seen);
  for (const item of getDrawnItems()) bounds = bounds.unite(item.bounds.expand(2 * MARGIN));
  bounds = bounds.intersect(workspace().expand(2 * MARGIN));
  scrollBounds = bounds.expand(Math.max(0, seen.width - bounds.width), Math.max(0, seen.height - bounds.height));
}

function afterZoom(): void {
  refreshZoomDecorations();
  updateScrollBounds(true);
  clampView();
}
