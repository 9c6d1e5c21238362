import {findItems, getDrawnItems, isCompoundPathChild} from '../drawing/items';
import {getPaintingLayer} from '../drawing/layers';
import type {Editor} from '../editor';
import {paper} from '../graphics';

/** The new shape grows together with the shapes of its look that it touches. */
export function mergeShape(shape: paper.PathItem): void {
  let whole = shape;
  for (const item of getDrawnItems().reverse()) {
    if (!(item instanceof paper.PathItem) || item === shape || !looksAlike(item, shape) || !touches(item, shape)) {
      continue;
    }
    const next = whole.unite(item, {insert: false});
    Object.assign(next, {strokeColor: item.strokeColor, strokeWidth: item.strokeWidth});
    next.insertAbove(whole === shape ? item : whole);
    whole.remove();
    item.remove();
    whole = next;
  }
}

/** The width of an outline that is not there does not count. */
function looksAlike(a: paper.Item, b: paper.Item): boolean {
  if (!a.fillColor || !b.fillColor || !a.fillColor.equals(b.fillColor)) return false;
  if (!a.strokeColor || !b.strokeColor) return !a.strokeColor && !b.strokeColor;
  return a.strokeColor.equals(b.strokeColor) && a.strokeWidth === b.strokeWidth;
}

function touches(a: paper.PathItem, b: paper.PathItem): boolean {
  return a.strokeBounds.intersects(b.strokeBounds) && (a.intersects(b) || encloses(a, b) || encloses(b, a));
}

function encloses(outer: paper.PathItem, inner: paper.PathItem): boolean {
  const first = (inner instanceof paper.CompoundPath ? (inner.firstChild as paper.Path) : (inner as paper.Path))
    ?.firstSegment;
  return Boolean(first && outer.hitTest(first.point));
}

/**
 * Takes the shape out of all others. A selection keeps it to the selected ones, unless it misses them all. The shape
 * itself goes.
 */
export function eraseShape(eraser: paper.PathItem, editor: Editor): void {
  const touched = (findItems({class: paper.PathItem}) as paper.PathItem[]).filter(
    item =>
      item !== eraser && item.parent !== eraser && !item.clipMask && !isCompoundPathChild(item) && touches(item, eraser)
  );
  const selected = touched.filter(item => item.selected);
  if (!selected.length) editor.clearSelectedItems();
  for (const item of (selected.length ? selected : touched).reverse()) {
    if (isLine(item)) cutLine(item, eraser);
    else cutArea(item, eraser);
  }
  eraser.remove();
  if (selected.length) editor.setSelectedItems();
}

const isLine = (item: paper.PathItem): item is paper.Path =>
  item instanceof paper.Path && (!item.fillColor || item.fillColor.alpha === 0);

/** Leaves the pieces of the line outside the area. */
function cutLine(line: paper.Path, area: paper.PathItem): void {
  const rest = line.subtract(area, {insert: false, trace: false});
  replace(line, rest instanceof paper.CompoundPath ? (rest.removeChildren() as paper.Path[]) : [rest as paper.Path]);
}

function cutArea(item: paper.PathItem, eraser: paper.PathItem): void {
  const rest = item.subtract(eraser, {insert: false});
  // The outline of an open path goes on where it bounds no area.
  if (item instanceof paper.Path && !item.closed && item.strokeColor) {
    const line = item.clone({insert: false});
    line.fillColor = null;
    line.insertAbove(item);
    cutLine(line, eraser.unite(rest, {insert: false}));
  }
  replace(item, rest instanceof paper.CompoundPath ? separateCompoundPath(rest) : [rest]);
}

function replace(item: paper.PathItem, parts: readonly paper.PathItem[]): void {
  const group = item.parent;
  for (const part of parts) {
    if (part.isEmpty()) continue;
    part.copyAttributes(item, true);
    part.insertBelow(item);
  }
  item.remove();
  if (group !== getPaintingLayer() && !group.children.length) group.remove();
}

/** Every outer outline becomes a shape of its own, with the holes in it. */
function separateCompoundPath(compound: paper.CompoundPath): paper.PathItem[] {
  if (!compound.clockwise) compound.reverse();
  const byArea = (compound.removeChildren() as paper.Path[]).sort((a, b) => Math.abs(a.area) - Math.abs(b.area));
  const holes = byArea.filter(path => !path.clockwise);
  return byArea
    .filter(path => path.clockwise)
    .map(outer => {
      const own = holes.filter(hole => hole.segments.length && outer.contains(hole.firstSegment.point));
      for (const hole of own) holes.splice(holes.indexOf(hole), 1);
      return own.length ? new paper.CompoundPath({children: [outer, ...own], insert: false}) : outer;
    });
}
