import {useLayoutEffect, useMemo, useRef, useState, type ReactNode, type RefCallback} from 'react';
import type {PointerPosition} from '../hooks/pointer-position';
import {useLatest} from '../hooks/use-latest';
import {indexUnderPointer, orderAfterDrop, sortBoxes, type Box} from './sortable-place';
import type {TileDrag} from './tile-drag';
import {findScroller, useDragScroll} from './use-drag-scroll';

/** The drag as it was at its end, and the position where it ended. */
export type TileDrop<Kind extends string = string> = TileDrag<Kind> & {newIndex: number};

/** What a list gets from being sortable. */
export interface Sortable<Kind extends string = string> {
  /** For the element whose box bounds the drop zone. */
  containerRef: RefCallback<HTMLElement>;
  draggingIndex: number | null;
  draggingType: Kind | null;
  mouseOverIndex: number | null;
  /** The positions of the items as a drop would leave them. */
  ordering: number[];
  onAddSortable: (element: HTMLElement) => void;
  onRemoveSortable: (element: HTMLElement) => void;
}

interface SortableOptions<Kind extends string> {
  items: readonly unknown[];
  /** Whatever is being dragged on the page. */
  drag: TileDrag<Kind>;
  isRtl: boolean;
  onDrop: (drop: TileDrop<Kind>) => void;
}

interface Measured {
  boxes: Box[];
  container: Box;
  scroller: HTMLElement | null;
  scrollTop: number;
}

const NOWHERE: Box = {left: 0, right: 0, top: 0, bottom: 0};

/** Tells a list where a dragged item would land, and where one was dropped. Its items are `SortableItem`s. */
export function useSortable<Kind extends string>(options: SortableOptions<Kind>): Sortable<Kind> {
  const {items, drag, isRtl, onDrop} = options;
  const elements = useRef(new Set<HTMLElement>());
  const container = useRef<HTMLElement | null>(null);
  // Nothing is measured when the list appeared during the drag.
  const [measured, setMeasured] = useState<Measured | null>(null);
  const before = useRef<{drag: TileDrag<Kind>; newIndex: number | null; count: number}>({
    drag,
    newIndex: null,
    count: items.length
  });
  const latest = useLatest(onDrop);

  const {index: draggingIndex, dragType: draggingType, currentOffset} = drag;
  useDragScroll(measured?.scroller ?? null, measured?.container ?? NOWHERE, currentOffset);
  const mouseOverIndex = currentOffset && measured && indexIn(measured, currentOffset, isRtl);
  const ordering = useMemo(
    () => orderAfterDrop(items.length, draggingIndex, mouseOverIndex),
    [items.length, draggingIndex, mouseOverIndex]
  );

  useLayoutEffect(() => {
    const last = before.current;
    before.current = {drag, newIndex: mouseOverIndex, count: items.length};
    const isSame = drag.dragging === last.drag.dragging;
    if (isSame && (!drag.dragging || items.length === last.count)) return;
    if (!drag.dragging) {
      if (last.newIndex !== null) latest.current({...last.drag, newIndex: last.newIndex});
      return;
    }
    if (!container.current) throw new Error('The containerRef must be assigned to the sortable area');
    const tiles = [...elements.current];
    const scroller = findScroller(tiles[0], container.current);
    setMeasured({
      boxes: sortBoxes(
        tiles.map(element => element.getBoundingClientRect()),
        isRtl
      ),
      container: container.current.getBoundingClientRect(),
      scroller,
      scrollTop: scroller?.scrollTop ?? 0
    });
  }, [drag, mouseOverIndex, items.length, isRtl, latest]);

  const handlers = useMemo(
    () => ({
      containerRef: (element: HTMLElement | null) => {
        container.current = element;
      },
      onAddSortable: (element: HTMLElement) => {
        elements.current.add(element);
      },
      onRemoveSortable: (element: HTMLElement) => {
        elements.current.delete(element);
      }
    }),
    []
  );
  return {...handlers, draggingIndex, draggingType, mouseOverIndex, ordering};
}

/** Where the tiles were measured, also after the list has been scrolled. */
function indexIn(measured: Measured, {x, y}: PointerPosition, isRtl: boolean): number | null {
  const {boxes, container, scroller, scrollTop} = measured;
  const scrolled = (scroller?.scrollTop ?? 0) - scrollTop;
  const {left, right, top, bottom} = container;
  const shown = {left, right, top: top + scrolled, bottom: bottom + scrolled};
  return indexUnderPointer({x, y: y + scrolled}, boxes, shown, isRtl);
}

interface SortableItemProps {
  index: number;
  /** It is there, but takes no place. */
  isHidden?: boolean;
  className?: string;
  onAddSortable: (element: HTMLElement) => void;
  onRemoveSortable: (element: HTMLElement) => void;
  children: ReactNode;
}

export function SortableItem({
  index,
  isHidden = false,
  className,
  onAddSortable,
  onRemoveSortable,
  children
}: SortableItemProps) {
  const element = useRef<HTMLDivElement>(null);
  // Before the list measures what it shows.
  useLayoutEffect(() => {
    if (isHidden) return undefined;
    const item = element.current!;
    onAddSortable(item);
    return () => onRemoveSortable(item);
  }, [isHidden, onAddSortable, onRemoveSortable]);
  return (
    <div ref={element} className={className} hidden={isHidden} style={{order: index}}>
      {children}
    </div>
  );
}
