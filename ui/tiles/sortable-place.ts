import type {PointerPosition} from '../hooks/pointer-position';

export type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

/** In reading order. */
export const sortBoxes = (boxes: readonly Box[], isRtl: boolean): Box[] =>
  [...boxes].sort((a, b) => a.top - b.top || (isRtl ? b.left - a.left : a.left - b.left));

/**
 * The place in a list that a point means: the box under it, where the outer boxes reach to the list's edges and the
 * last one takes what is left of its row. Null outside the list and between inner boxes.
 */
export function indexUnderPointer(
  {x, y}: PointerPosition,
  boxes: readonly Box[],
  container: Box,
  isRtl: boolean
): number | null {
  if (!contains(container, x, y)) return null;
  if (boxes.length === 0) return 0;
  const most = {
    left: Math.min(...boxes.map(box => box.left)),
    right: Math.max(...boxes.map(box => box.right)),
    top: Math.min(...boxes.map(box => box.top)),
    bottom: Math.max(...boxes.map(box => box.bottom))
  };
  const index = boxes.findIndex((box, i) => {
    const isLast = i === boxes.length - 1;
    return contains(
      {
        left: box.left === most.left || (isLast && isRtl) ? -Infinity : box.left,
        right: box.right === most.right || (isLast && !isRtl) ? Infinity : box.right,
        top: box.top === most.top ? -Infinity : box.top,
        bottom: box.bottom === most.bottom ? Infinity : box.bottom
      },
      x,
      y
    );
  });
  return index === -1 ? null : index;
}

const contains = ({left, right, top, bottom}: Box, x: number, y: number): boolean =>
  x >= left && x <= right && y >= top && y <= bottom;

/** The positions 0 to n - 1 as they would follow each other after the drop. */
export function orderAfterDrop(length: number, from: number | null, to: number | null): number[] {
  const order = Array.from({length}, (_, i) => i);
  if (from !== null && to !== null) order.splice(to, 0, ...order.splice(from, 1));
  return order;
}
