import {useLayoutEffect, useMemo, useRef, useState, type ReactNode, type RefCallback} from 'react';
import {useLatest} from '../hooks/use-latest';
import {indexUnderPointer, orderAfterDrop, sortBoxes, type Box} from './sortable-place';
import type {TileDrag} from './tile-drag';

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
}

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
  const mouseOverIndex =
    currentOffset && measured && indexUnderPointer(currentOffset, measured.boxes, measured.container, isRtl);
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
    setMeasured({
      boxes: sortBoxes(
        Array.from(elements.current, element => element.getBoundingClientRect()),
        isRtl
      ),
      container: container.current.getBoundingClientRect()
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
