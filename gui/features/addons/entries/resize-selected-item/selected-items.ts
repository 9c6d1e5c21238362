import type {VM} from '../../../../../vm/virtual-machine';

/** A selection in stage units, as the fields show it. */
export interface Placed {
  width: number;
  height: number;
  x: number;
  y: number;
  direction: number;
}

/** Drawing units of one stage unit. */
const UNITS = 2;
const AREA_OF = ({width, height}: paper.Rectangle): number => Math.abs(width * height);

/** To more than -180 and at most 180 degrees. */
export function normalAngle(angle: number): number {
  const rest = angle % 360;
  if (rest > 180) return rest - 360;
  return rest <= -180 ? rest + 360 : rest;
}

/** Directions that were set by number: turned shapes whose matrix was applied to their points have none themselves. */
const known = new Map<number, {direction: number; measured: number}>();

const withChildren = (item: paper.Item): paper.Item[] => [item, ...(item.children ?? []).flatMap(withChildren)];

function rotationOf(item: paper.Item): number {
  const turned = withChildren(item).filter(({matrix}) => Math.abs(matrix.rotation) > 1e-9);
  const measured = turned.toSorted((a, b) => AREA_OF(b.bounds) - AREA_OF(a.bounds))[0]?.matrix.rotation ?? 0;
  const kept = known.get(item.id);
  if (!kept) return measured;
  // Somebody has turned it by hand since.
  if (measured && Math.abs(measured - kept.measured) > 1e-6) {
    known.set(item.id, {direction: normalAngle(measured), measured});
    return normalAngle(measured);
  }
  return kept.direction;
}

/** Whole items: what is inside of a selected group goes with it. */
export function selectedItems(): paper.Item[] {
  const items = (window.paintGraphics?.project?.selectedItems ?? []).filter(
    item => item.className !== 'Layer' && !item.data.isHelperItem && !item.guide
  );
  const all = new Set(items);
  const isInside = ({parent}: paper.Item): boolean => parent && (all.has(parent) || isInside(parent));
  return items.filter(item => !isInside(item));
}

const boundsOf = (items: readonly paper.Item[]): paper.Rectangle =>
  items.slice(1).reduce((box, item) => box.unite(item.bounds), items[0].bounds);
const directionOf = (items: readonly paper.Item[]): number =>
  normalAngle(90 + items.reduce((sum, item) => sum + rotationOf(item), 0) / items.length);

export function readPlace(items: readonly paper.Item[], {runtime}: VM): Placed {
  const {width, height, center} = boundsOf(items);
  return {
    width: width / UNITS,
    height: height / UNITS,
    x: (center.x - runtime.stageWidth) / UNITS,
    y: (runtime.stageHeight - center.y) / UNITS,
    direction: directionOf(items)
  };
}

/** Applies the values that are given; the costume gets the change. */
export function changePlace(items: readonly paper.Item[], {runtime}: VM, wanted: Partial<Placed>): void {
  const {width, height, center} = boundsOf(items);
  const now = {x: (center.x - runtime.stageWidth) / UNITS, y: (runtime.stageHeight - center.y) / UNITS};
  const {x = now.x, y = now.y, direction} = wanted;
  const scaleX = wanted.width && width ? (UNITS * wanted.width) / width : 1;
  const scaleY = wanted.height && height ? (UNITS * wanted.height) / height : 1;
  const turn = direction === undefined ? 0 : normalAngle(direction - directionOf(items));
  if (scaleX === 1 && scaleY === 1 && !turn && x === now.x && y === now.y) return;
  for (const item of items) {
    if (scaleX !== 1 || scaleY !== 1) item.scale(scaleX, scaleY, center);
    if (turn) {
      const before = rotationOf(item);
      item.rotate(turn, center);
      known.set(item.id, {direction: normalAngle(before + turn), measured: item.matrix.rotation});
    }
    item.translate(new window.paintGraphics!.Point(UNITS * (x - now.x), -UNITS * (y - now.y)));
  }
  window.paintGraphics!.view.update();
  const tool: any = window.paintGraphics!.tool;
  tool?.boundingBoxTool?.setSelectionBounds();
  tool?.onUpdateImage?.();
}
