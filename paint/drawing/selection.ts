import {paper} from '../graphics';
import type {Mode} from '../state/modes';
import {compareStacking, getCompoundPathOf, getDrawnItems, isCompoundPathItem, isGroupItem} from './items';

/** Selects the item, as a whole or with all its points; groups and compound paths with everything inside. */
export function markSelected(item: paper.Item, selected: boolean, fullySelected = false): void {
  // In this order: the first also clears the points, the second then marks the item alone.
  (item as paper.Path).fullySelected = fullySelected;
  item.selected = selected;
  if (!isGroupItem(item) && !isCompoundPathItem(item)) return;
  for (const child of item.children) {
    if (isGroupItem(child)) markSelected(child, selected, fullySelected);
    else {
      (child as paper.Path).fullySelected = fullySelected;
      child.selected = selected;
    }
  }
}

/** As `markSelected`, for the outermost group around the item, or its compound path. */
export function selectWithContainers(item: paper.Item, selected: boolean, fullySelected = false): void {
  if (item.parent && isGroupItem(item.parent)) selectWithContainers(item.parent, selected, fullySelected);
  else if (getCompoundPathOf(item)) markSelected(getCompoundPathOf(item)!, selected, fullySelected);
  else if (!item.data.noSelect) markSelected(item, selected, fullySelected);
}

/** false when there is nothing to select. */
export function selectEverything(): boolean {
  const items = getDrawnItems();
  for (const item of items) selectWithContainers(item, true);
  return items.length > 0;
}

/** false when there is nothing to select. */
export function selectAllPoints(): boolean {
  const items = getDrawnItems();
  for (const item of items) selectItemPoints(item, true);
  return items.length > 0;
}

export function selectItemPoints(item: paper.Item, selected: boolean): void {
  if (item instanceof paper.Path) item.fullySelected = selected;
  else for (const child of item.children ?? []) selectItemPoints(child, selected);
}

/** In the drawing only; `editor.clearSelectedItems` also tells the state. */
export function deselectEverything(): void {
  paper.project.deselectAll();
}

/** What moving, grouping and ordering work on: whole items, bottom first. */
export const getSelectedTopItems = (): paper.Item[] => getDrawnItems().filter(isSelectedInPart);

/** Of a compound path, one selected part is enough. */
export const isSelectedInPart = (item: paper.Item): boolean =>
  item.selected || (isCompoundPathItem(item) && item.children.some(child => child.selected));

/** What colours and points work on: selected items without groups, bottom first. */
export function getSelectedDrawnItems(): paper.Item[] {
  return paper.project.selectedItems
    .filter(item => !(item instanceof paper.Group) && !item.data.isSelectionBound)
    .sort(compareStacking);
}

export function getSelectedPoints(): paper.Segment[] {
  return getSelectedDrawnItems().flatMap(item =>
    item instanceof paper.Path ? item.segments.filter(segment => segment.selected) : []
  );
}

/** Removes the items and reports the change. false when there were none. */
export function removeItemsAndReport(items: readonly paper.Item[], onUpdateImage: () => void): boolean {
  if (!items.length) return false;
  for (const item of items) item.remove();
  onUpdateImage();
  return true;
}

/** Text, pictures and shapes have no points to reshape. */
export const isReshapeExcluded = (topItem: paper.Item): boolean =>
  !(topItem instanceof paper.PathItem) && !isGroupItem(topItem);

/** Selects of a group or compound path what the band touches: all of it, or when reshaping, the points inside. */
export function bandSelectContainer(
  container: paper.Item,
  band: paper.Rectangle,
  topItem: paper.Item,
  event: paper.ToolEvent,
  mode: Mode
): void {
  if (mode !== 'RESHAPE') {
    if (isTouched(container, band)) toggle(topItem, event);
    return;
  }
  for (const child of [...container.children]) {
    if (child.children) bandSelectContainer(child, band, topItem, event, mode);
    else bandSelectItem(child, event, band, mode, topItem);
  }
}

export function bandSelectItem(
  item: paper.Item,
  event: paper.ToolEvent,
  band: paper.Rectangle,
  mode: Mode,
  topItem: paper.Item
): void {
  if (mode !== 'RESHAPE') {
    if (isTouched(item, band)) toggle(topItem, event);
    return;
  }
  if (!(item instanceof paper.Path)) return;
  const inside = item.segments.filter(segment => band.contains(segment.point));
  for (const segment of inside) segment.selected = !(event.modifiers.shift && segment.selected);
  // Without points inside, a band across the outline takes the path, so that its points show.
  if (!inside.length && isTouched(item, band)) item.selected = true;
}

/** With Shift, a band takes away what is selected already. */
function toggle(item: paper.Item, event: paper.ToolEvent): void {
  selectWithContainers(item, !(event.modifiers.shift && item.selected));
}

function isTouched(item: paper.Item, band: paper.Rectangle): boolean {
  if (!band.intersects(item.bounds)) return false;
  if (band.contains(item.bounds)) return true;
  if (item.children) return item.children.some(child => isTouched(child, band));
  if (!(item instanceof paper.Path)) return true;
  const frame = new paper.Path.Rectangle({rectangle: band, insert: false});
  return item.intersects(frame) || (Boolean(item.fillColor ?? item.parent?.fillColor) && item.contains(band.center));
}
