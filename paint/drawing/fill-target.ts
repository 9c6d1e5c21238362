import {paper} from '../graphics';
import {getDrawnItems, isCompoundPathItem, isGroupItem, isPointTextItem} from './items';

/** Hit tests of the library pass over paths without a fill; the fill tool is there for those. */

const TOLERANCE = 2;
/** The ends of a line that is filled like a closed shape are closer than this. */
const GAP = 8;

export interface FillTarget {
  /** Of a compound path, the part that was hit. */
  readonly part: paper.Path | paper.PointText;
  readonly key: 'fillColor' | 'strokeColor';
  readonly isHole?: boolean;
}

/** The topmost outline or area at the point that can take a colour. */
export function findFillTarget(point: paper.Point): FillTarget | null {
  const found = findIn(getDrawnItems(), point);
  return found?.part.selected ? null : found;
}

function findIn(items: readonly paper.Item[], point: paper.Point): FillTarget | null {
  for (const item of [...items].reverse()) {
    const found = hit(item, point);
    if (found) return found;
  }
  return null;
}

function hit(item: paper.Item, point: paper.Point): FillTarget | null {
  if (item.locked || !item.visible || item.data.noHover) return null;
  if (!item.strokeBounds.expand((2 * TOLERANCE) / paper.view.zoom).contains(point)) return null;
  if (isPointTextItem(item)) return {part: item, key: 'fillColor'};
  if (isCompoundPathItem(item)) return hitCompoundPath(item, point);
  if (isGroupItem(item)) {
    const mask = item.children.find(child => child.clipMask);
    return mask?.contains(point) === false
      ? null
      : findIn(
          item.children.filter(child => child !== mask),
          point
        );
  }
  if (!(item instanceof paper.Path)) return null;
  if (isOnOutline(item, point)) return {part: item, key: 'strokeColor'};
  return isFillable(item) && item.contains(point) ? {part: item, key: 'fillColor'} : null;
}

function hitCompoundPath(compound: paper.CompoundPath, point: paper.Point): FillTarget | null {
  const parts = compound.children as paper.Path[];
  const outline = parts.find(part => isOnOutline(part, point));
  if (outline) return {part: outline, key: 'strokeColor'};
  const around = parts.filter(part => part.contains(point)).sort((a, b) => Math.abs(a.area) - Math.abs(b.area));
  return around.length ? {part: around[0], key: 'fillColor', isHole: !compound.contains(point)} : null;
}

function isOnOutline(path: paper.Path, point: paper.Point): boolean {
  if (!path.hasStroke() || !path.segments.length) return false;
  return path.getNearestPoint(point).getDistance(point) <= path.strokeWidth / 2 + TOLERANCE / paper.view.zoom;
}

const isFillable = (path: paper.Path): boolean =>
  path.hasFill() ||
  path.closed ||
  (path.segments.length > 2 && path.firstSegment.point.getDistance(path.lastSegment.point) < GAP);
