import {paper} from '../graphics';

const ORIGIN = [0, 0] as unknown as paper.Point;

/**
 * Scales the item about the origin, outlines and dashes included. The library bakes a scaling into the points of paths
 * and leaves their outlines as they were; everything else is drawn through its matrix.
 */
export function scaleWithStrokes(item: paper.Item, factor: number): void {
  item.scale(factor, ORIGIN);
  scaleOutline(item, factor);
}

function scaleOutline(item: paper.Item, factor: number): void {
  if (!item.applyMatrix) return;
  if (item instanceof paper.Group) for (const child of item.children) scaleOutline(child, factor);
  else if (item.strokeScaling) multiplyOutline(item, factor);
}

function multiplyOutline(item: paper.Item, factor: number): void {
  if (item.strokeWidth) item.strokeWidth *= factor;
  if (item.dashArray?.length) item.dashArray = item.dashArray.map(length => length * factor);
  if (item.dashOffset) item.dashOffset *= factor;
}

/** Bakes all matrices into the points of paths and keeps the look of their outlines. */
export function bakeTransforms(item: paper.Item): void {
  widenBy(item, 1);
  (item.matrix as unknown as {apply(recursively: boolean, setApplyMatrix: boolean): void}).apply(true, true);
}

function widenBy(item: paper.Item, outer: number): void {
  const {a, b, c, d} = item.matrix;
  const factor = outer * Math.sqrt(Math.abs(a * d - b * c));
  if (item instanceof paper.Group) for (const child of item.children) widenBy(child, factor);
  else if (item instanceof paper.PathItem && factor && item.strokeScaling) multiplyOutline(item, factor);
}
