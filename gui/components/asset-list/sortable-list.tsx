import {useEffect, useMemo, useRef, type ComponentType, type ReactNode, type RefCallback} from 'react';
import type {DragType} from '../../lib/drag-type';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useAppSelector} from '../../reducers/app-state';
import type {AssetDragState} from '../../reducers/panes/asset-drag';
import {indexUnderPointer, orderAfterDrop, sortBoxes, type Box} from '../../../ui/tiles/sortable-place';

export type DropRecord = AssetDragState & {newIndex: number};

/** What a list gets from being sortable. */
export interface Sortable {
  /** For the element whose box bounds the drop zone. */
  containerRef: RefCallback<HTMLElement>;
  draggingIndex: number | null;
  draggingType: DragType | null;
  mouseOverIndex: number | null;
  /** The positions of the items as a drop would leave them. */
  ordering: number[];
  onAddSortable: (element: HTMLElement) => void;
  onRemoveSortable: (element: HTMLElement) => void;
}

interface Measured { boxes: Box[]; container: Box }

/** Makes a list show where a dragged item would land, and tells where one was dropped. */
export const SortableHOC = <P extends Sortable & {items: readonly unknown[]}>(Inner: ComponentType<P>) =>
  function SortableList({onDrop, ...props}: Omit<P, keyof Sortable> & {onDrop: (drop: DropRecord) => void}) {
    const {items} = props as unknown as P;
    const drag = useAppSelector(state => state.scratchGui.assetDrag);
    const isRtl = useAppSelector(state => state.locales.isRtl);
    const elements = useRef<HTMLElement[]>([]);
    const container = useRef<HTMLElement | null>(null);
    const measured = useRef<Measured | null>(null);
    const before = useRef<{drag: AssetDragState; newIndex: number | null} | null>(null);
    const latest = useLatest(onDrop);

    if (drag.dragging && before.current && !before.current.drag.dragging) {
      if (!container.current) throw new Error('The containerRef must be assigned to the sortable area');
      measured.current = {
        boxes: sortBoxes(elements.current.map(element => element.getBoundingClientRect()), isRtl),
        container: container.current.getBoundingClientRect()
      };
    }
    const {index: draggingIndex, dragType: draggingType, currentOffset} = drag;
    // Nothing is measured when the list appeared during the drag.
    const mouseOverIndex = currentOffset && measured.current &&
      indexUnderPointer(currentOffset, measured.current.boxes, measured.current.container, isRtl);
    const ordering = useMemo(
      () => orderAfterDrop(items.length, draggingIndex, mouseOverIndex), [items.length, draggingIndex, mouseOverIndex]);

    useEffect(() => {
      const last = before.current;
      before.current = {drag, newIndex: mouseOverIndex};
      if (drag.dragging || !last?.drag.dragging) return;
      measured.current = null;
      if (last.newIndex !== null) latest.current({...last.drag, newIndex: last.newIndex});
    }, [drag, mouseOverIndex, latest]);

    const handlers = useMemo(() => ({
      containerRef: (element: HTMLElement | null) => { container.current = element; },
      onAddSortable: (element: HTMLElement) => { elements.current.push(element); },
      onRemoveSortable: (element: HTMLElement) => {
        elements.current = elements.current.filter(other => other !== element);
      }
    }), []);
    return (
      <Inner
        {...props as unknown as P}
        {...handlers}
        draggingIndex={draggingIndex}
        draggingType={draggingType}
        mouseOverIndex={mouseOverIndex}
        ordering={ordering}
      />
    );
  };

interface SortableItemProps {
  index: number;
  className?: string;
  onAddSortable: (element: HTMLElement) => void;
  onRemoveSortable: (element: HTMLElement) => void;
  children: ReactNode;
}

export function SortableItem({index, className, onAddSortable, onRemoveSortable, children}: SortableItemProps) {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const item = element.current!;
    onAddSortable(item);
    return () => onRemoveSortable(item);
  }, [onAddSortable, onRemoveSortable]);
  return <div ref={element} className={className} style={{order: index}}>{children}</div>;
}
