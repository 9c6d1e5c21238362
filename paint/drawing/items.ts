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

/** The smallest box around the items, of which there is at least one. */
export const boundsOf = (items: readonly paper.Item[]): paper.Rectangle =>
  items.map(item => item.bounds).reduce((all, bounds) => all.unite(bounds));

/** Everything that helps editing, the parts of helpers too. */
export const getHelpers = (): paper.Item[] =>
  [getPaintingLayer(), getGuideLayer()]
    .flatMap(layer => layer.children.filter(item => !isDrawn(item)).flatMap(withInner))
    .filter(item => item.data.isHelperItem || (item.guide && !item.clipMask));

const withInner = (item: paper.Item): paper.Item[] => [item, ...(item.children ?? []).flatMap(withInner)];

/** The drawn items that satisfy the filter, those in groups too, bottom first. */
export function findItems(filter: {
  match?: (item: paper.Item) => boolean;
  class?: abstract new (...args: any[]) => paper.Item;
}): paper.Item[] {
  return getDrawnItems()
    .flatMap(withInner)
    .filter(item => (!filter.class || item instanceof filter.class) && (!filter.match || filter.match(item)));
}
