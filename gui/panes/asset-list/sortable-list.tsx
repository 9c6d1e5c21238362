import {useEffect, useMemo, useRef, type ComponentType} from 'react';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useSortable, type Sortable as SortableTiles, type TileDrop} from '../../../ui/tiles/use-sortable';
import type {DragType} from '../../base/drag-type';
import {useAppSelector} from '../../base/reducers/app-state';
import {listKindOf, listPoints, useListVersion, type ListKind} from './list-points';
import {isFolder, placeAfterDrop, type FolderPlace, type ItemPlace, type Place} from './places';

export {SortableItem} from '../../../ui/tiles/use-sortable';
export type DropRecord = TileDrop<DragType>;

/** What the list shows. Positions of `Sortable` are those of its places, not of the items. */
export interface Sortable extends SortableTiles<DragType> {
  /** The place of every item that is shown. */
  placeOf: ReadonlyMap<number, {at: number} & ItemPlace>;
  folders: ReadonlyArray<{at: number} & FolderPlace>;
}

/** Makes a list show where something that is dragged in the editor would land, and tells where it was dropped. */
export const SortableHOC = <P extends Sortable & {items: ReadonlyArray<{name: string}>; dragType: DragType}>(
  Inner: ComponentType<P>
) =>
  function SortableList({onDrop, ...props}: Omit<P, keyof Sortable> & {onDrop: (drop: DropRecord) => void}) {
    const {items, dragType} = props as unknown as P;
    const kind = listKindOf(dragType);
    const drag = useAppSelector(state => state.scratchGui.assetDrag);
    const isRtl = useAppSelector(state => state.locales.isRtl);
    const {places, placeOf, folders} = usePlaces(kind, items);
    const isOwn = drag.dragType === dragType;
    const from = isOwn && drag.index !== null ? (placeOf.get(drag.index)?.at ?? null) : drag.index;
    const shownDrag = useMemo(() => (drag.index === from ? drag : {...drag, index: from}), [drag, from]);
    const drop = (shown: DropRecord): void => {
      if (!isFolderList(places) || shown.dragType !== dragType || shown.index === null) return onDrop(shown);
      const {index, folder: before} = places[shown.index] as ItemPlace;
      // What is let go where a folder has just opened goes into it.
      const isInto = opened.current?.at === shown.newIndex;
      const others = places.toSpliced(shown.index, 1);
      const heading = others.findIndex(place => isFolder(place) && place.folder === opened.current?.folder);
      const to = isInto && heading >= 0 ? heading + 1 : shown.newIndex;
      const {newIndex, folder} = placeAfterDrop(places, shown.index, to);
      if (folder !== before) listPoints.changeFolder.run(kind, index, folder);
      onDrop({...shown, index, newIndex});
    };
    const opened = useRef<{folder: string; at: number} | null>(null);
    useEffect(() => {
      // With every drag anew.
      if (drag.dragging) opened.current = null;
    }, [drag.dragging]);
    const sortable = useSortable({items: places, drag: shownDrag, isRtl, onDrop: drop});
    const at = isOwn ? sortable.mouseOverIndex : null;
    useHeldFolder(at === null ? undefined : places[at], folder => {
      opened.current = {folder, at: at!};
      listPoints.toggleFolder.run(kind, folder);
    });
    return <Inner {...(props as unknown as P)} {...sortable} placeOf={placeOf} folders={folders} />;
  };

/** Something that is held over a closed folder for so long opens it. */
const HOLD = 500;

function useHeldFolder(held: Place | undefined, open: (folder: string) => void): void {
  const latest = useLatest(open);
  const folder = isFolder(held) && !held.isOpen ? held.folder : null;
  useEffect(() => {
    if (folder === null) return undefined;
    const timer = setTimeout(() => latest.current(folder), HOLD);
    return () => clearTimeout(timer);
  }, [folder, latest]);
}

/** Otherwise the places are the items' positions. */
const isFolderList = (places: readonly Place[]): boolean =>
  places.some((place, at) => isFolder(place) || place.index !== at);

function usePlaces(kind: ListKind, items: ReadonlyArray<{name: string}>) {
  const version = useListVersion();
  return useMemo(() => {
    const places = listPoints.arrange.run(
      kind,
      items.map(({name}) => name)
    );
    const placeOf = new Map<number, {at: number} & ItemPlace>();
    const folders: Array<{at: number} & FolderPlace> = [];
    for (const [at, place] of places.entries()) {
      if (isFolder(place)) folders.push({...place, at});
      else placeOf.set(place.index, {...place, at});
    }
    return {places, placeOf, folders};
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- the version stands for what the point would answer
  }, [kind, items, version]);
}
