import {paper} from '../graphics';
import {getGuideLayer, getPaintingLayer} from './layers';

/**
 * What the data record of an item may hold. Only plain values: undo steps, copies and costumes keep it.
 * `zoomLevel` is the zoom at which a bitmap shape got its outline width.
 */
export interface ItemData {
  isHelperItem?: true;
  isHitPoint?: true;
  isSelectionBound?: true;
  isScaleHandle?: true;
  isRotHandle?: true;
  isRectSelect?: true;
  noSelect?: true;
  noHover?: true;
  /** Covers a hole of the shape below. */
  isHoleFill?: true;
  index?: number;
  zoomLevel?: number;
}

export const isGroupItem = (item: paper.Item): item is paper.Group =>
  item instanceof paper.Group && !(item instanceof paper.Layer);
export const isCompoundPathItem = (item: paper.Item): item is paper.CompoundPath => item instanceof paper.CompoundPath;
export const isPointTextItem = (item: paper.Item): item is paper.PointText => item instanceof paper.PointText;
export const isCompoundPathChild = (item: paper.Item): boolean => getCompoundPathOf(item) !== null;

export function getCompoundPathOf(item: paper.Item): paper.CompoundPath | null {
  return item.parent instanceof paper.CompoundPath ? item.parent : null;
}

/** A part of a compound path has no colours of its own. */
export const getStyledItem = (item: paper.Item): paper.Item => getCompoundPathOf(item) ?? item;

/** The ancestor that stands directly in its layer. */
export function getTopItem(item: paper.Item): paper.Item {
  while (item.parent && !(item.parent instanceof paper.Layer)) item = item.parent;
  return item;
}

/** Negative when a lies below b. */
export function compareStacking(a: paper.Item, b: paper.Item): number {
  const paths = [a, b].map(item => {
    const path: number[] = [];
    for (let at: paper.Item | null = item; at && !(at instanceof paper.Layer); at = at.parent) path.unshift(at.index);
    return [item.layer?.index ?? 0, ...path];
  });
  const depth = Math.min(paths[0].length, paths[1].length);
  for (let i = 0; i < depth; i++) if (paths[0][i] !== paths[1][i]) return paths[0][i] - paths[1][i];
  return paths[0].length - paths[1].length;
}

const isDrawn = (item: paper.Item): boolean => !item.clipMask && !item.guide && !item.data.isHelperItem;

/** What the costume consists of, bottom first, without the insides of groups. */
export const getDrawnItems = (): paper.Item[] => getPaintingLayer().children.filter(isDrawn);

/** Every drawn item, those in groups too, and if wanted the helpers. */
export function getAllItems(withHelpers = false): paper.Item[] {
  const items = getDrawnItems().flatMap(withInner);
  if (!withHelpers) return items;
  return [
    ...items,
    ...[getPaintingLayer(), getGuideLayer()]
      .flatMap(layer => layer.children.filter(item => !isDrawn(item)).flatMap(withInner))
      .filter(item => item.data.isHelperItem || (item.guide && !item.clipMask))
  ];
}

const withInner = (item: paper.Item): paper.Item[] => [item, ...(item.children ?? []).flatMap(withInner)];

/** The drawn items that satisfy the filter, bottom first. */
export function findItems(filter: {
  match?: (item: paper.Item) => boolean;
  class?: abstract new (...args: any[]) => paper.Item;
}): paper.Item[] {
  return getAllItems().filter(
    item => (!filter.class || item instanceof filter.class) && (!filter.match || filter.match(item))
  );
}
