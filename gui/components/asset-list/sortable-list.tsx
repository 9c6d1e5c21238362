import type {ComponentType} from 'react';
import {useSortable, type Sortable as SortableTiles, type TileDrop} from '../../../ui/tiles/use-sortable';
import type {DragType} from '../../lib/drag-type';
import {useAppSelector} from '../../reducers/app-state';

export {SortableItem} from '../../../ui/tiles/use-sortable';
export type Sortable = SortableTiles<DragType>;
export type DropRecord = TileDrop<DragType>;

/** Makes a list show where something that is dragged in the editor would land, and tells where it was dropped. */
export const SortableHOC = <P extends Sortable & {items: readonly unknown[]}>(Inner: ComponentType<P>) =>
  function SortableList({onDrop, ...props}: Omit<P, keyof Sortable> & {onDrop: (drop: DropRecord) => void}) {
    const own = props as unknown as P;
    const drag = useAppSelector(state => state.scratchGui.assetDrag);
    const isRtl = useAppSelector(state => state.locales.isRtl);
    return <Inner {...own} {...useSortable({items: own.items, drag, isRtl, onDrop})} />;
  };
