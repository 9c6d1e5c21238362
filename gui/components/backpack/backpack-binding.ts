import type {AssetDragState} from '../../reducers/panes/asset-drag';
import type {DragType} from '../../lib/drag-type';

/** What can be dropped onto the backpack. Scripts reach it by another way. */
export const BACKPACK_DROP_KINDS: readonly DragType[] = ['COSTUME', 'SOUND', 'SPRITE'];

export const isAcceptedAssetDrag = (drag?: Partial<AssetDragState> | null): boolean =>
  Boolean(drag?.dragging && drag.dragType && BACKPACK_DROP_KINDS.includes(drag.dragType));

/** In viewport coordinates; the edges belong to the element. */
export function isPointInElement(element: Element | null | undefined, x: number, y: number): boolean {
  if (!element?.isConnected) return false;
  const {left, right, top, bottom, width, height} = element.getBoundingClientRect();
  return width > 0 && height > 0 && x >= left && x <= right && y >= top && y <= bottom;
}

/** Without accents and case, for comparing what the user looks for. */
export const normalizeSearchText = (value: unknown): string =>
  String(value ?? '').normalize('NFKD').replace(/[\u0300-\u036f]/g, '').toLowerCase();
