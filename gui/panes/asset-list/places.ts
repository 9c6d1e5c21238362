/** An item of a list, by its position among all. */
export interface ItemPlace {
  index: number;
  label: string;
  folder?: string;
}
/** The tile of a folder. Those of its items follow it while it is open. */
export interface FolderPlace {
  folder: string;
  isOpen: boolean;
  members: readonly number[];
}
export type Place = ItemPlace | FolderPlace;

export const isFolder = (place: Place | undefined): place is FolderPlace => place !== undefined && 'members' in place;

/** Where an item belongs that was dropped at a place of the list: its position among all others, and its folder. */
export function placeAfterDrop(
  places: readonly Place[],
  from: number,
  to: number
): {newIndex: number; folder?: string} {
  const moved = places[from] as ItemPlace;
  const others = places.toSpliced(from, 1);
  const [before, after]: Array<Place | undefined> = [others[to - 1], others[to]];
  const without = (index: number): number => (index > moved.index ? index - 1 : index);
  if (isFolder(before) && before.isOpen) {
    const first = before.members.find(index => index !== moved.index);
    return {newIndex: first === undefined ? moved.index : without(first), folder: before.folder};
  }
  // Behind the last item of an open folder is still inside of it.
  if (before && !isFolder(before)) return {newIndex: without(before.index) + 1, folder: before.folder};
  if (before) return {newIndex: without(before.members.at(-1)!) + 1, folder: undefined};
  return {newIndex: after ? without(isFolder(after) ? after.members[0] : after.index) : moved.index};
}
