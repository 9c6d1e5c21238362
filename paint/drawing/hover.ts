import {paper} from '../graphics';
import {compareStacking, getHelpers, getTopItem, isGroupItem, type ItemData} from './items';
import {getGuideLayer} from './layers';

/** The colour of everything that shows a selection or what the pointer is over. */
export const GUIDE_BLUE = '#009dec';

/** The look that all helper outlines share: as thin as the screen allows. */
export function applyGuideStyle(path: paper.Item): void {
  path.strokeWidth = 1 / paper.view.zoom;
  path.opacity = 1;
  path.blendMode = 'normal';
  path.guide = true;
}

/** An outline over the path, on the guide layer. It does not follow later changes. */
function makePathHover(path: paper.Path): paper.Path {
  const hover = new paper.Path({segments: path.segments, closed: path.closed, insert: false});
  hover.matrix = path.parent?.globalMatrix?.clone() ?? new paper.Matrix();
  return placeHover(hover);
}

/** A frame around the item as it lies, turned with it. */
export function makeBoundsHover(item: paper.Item, margin = 0): paper.Path {
  const hover = new paper.Path.Rectangle({rectangle: item.internalBounds.expand(2 * margin), insert: false});
  hover.matrix = item.matrix.clone();
  return placeHover(hover);
}

function placeHover(hover: paper.Path): paper.Path {
  applyGuideStyle(hover);
  hover.strokeColor = new paper.Color(GUIDE_BLUE);
  hover.fillColor = null;
  hover.data.isHelperItem = true;
  getGuideLayer().addChild(hover);
  return hover;
}

/** An outline over the item on the guide layer. Publish its id with `setHoveredItem`, which removes the last one. */
export const makeHover = (item: paper.Item): paper.Path =>
  item instanceof paper.Path ? makePathHover(item) : makeBoundsHover(item);

/** An outline for the topmost unselected item under the pointer, or for the group around it. */
export function findHoverItem(event: paper.ToolEvent, options: HitOptions): paper.Path | null {
  const {match} = options;
  const hits = paper.project.hitTestAll(event.point, {
    ...options,
    match: (hit: paper.HitResult) => !hit.item.data.noHover && (!match || match(hit))
  });
  if (!hits.length) return null;
  const {item} = hits.reduce((top, other) => (compareStacking(top.item, other.item) < 0 ? other : top));
  if (item.selected) return null;
  const top = getTopItem(item);
  return item instanceof paper.Path && isGroupItem(top) ? makeBoundsHover(top) : makeHover(item);
}

export interface HitOptions {
  segments?: boolean;
  stroke?: boolean;
  curves?: boolean;
  fill?: boolean;
  guide?: boolean;
  handles?: boolean;
  tolerance?: number;
  class?: Function;
  match?(hit: paper.HitResult): boolean;
}

export function removeFlaggedHelpers(flags: readonly (keyof ItemData)[]): void {
  for (const item of getHelpers()) if (flags.some(flag => item.data[flag])) item.remove();
}

export const clearHitPoint = (): void => removeFlaggedHelpers(['isHitPoint']);

/** Marks the point that a press would take. */
export function showHitPoint(point: paper.Point | null): void {
  clearHitPoint();
  if (!point) return;
  const {zoom} = paper.view;
  const marker = new paper.Path.Circle({center: point, radius: 4 / zoom, insert: false});
  Object.assign(marker, {
    strokeWidth: 1 / zoom,
    strokeColor: GUIDE_BLUE,
    fillColor: new paper.Color(1, 1, 1, 0.5),
    guide: true
  });
  Object.assign(marker.data, {isHitPoint: true, isHelperItem: true});
  getGuideLayer().addChild(marker);
}
