import type {LucideIcon} from 'lucide-react';
import {useSyncExternalStore} from 'react';
import type {Stop} from '../../../common/event-emitter';
import {NamedPoint} from '../../../common/named-point';
import {Listeners} from '../../../common/listeners';
import type {ActionMenuButton} from '../../../ui/menus/action-menu';
import type {DragType} from '../../base/drag-type';
import type {ItemPlace, Place} from './places';

/** Backdrops are the stage's costumes. */
export type ListKind = 'sprite' | 'costume' | 'sound';
const kinds: Partial<Record<DragType, ListKind>> = {SPRITE: 'sprite', COSTUME: 'costume', SOUND: 'sound'};
/** The list whose tiles are dragged so. */
export const listKindOf = (dragType: DragType): ListKind => kinds[dragType]!;

export interface TileMenuEntry {
  label: string;
  icon: LucideIcon;
  /** Stands behind a line. */
  isDivided?: boolean;
  run: () => unknown;
}
/** The field in which an item is renamed. */
export interface NameField {
  text: string;
  /** What the item is called after this was typed. */
  wholeName: (typed: string) => string;
}
/** The main one first; it may be there a second time. */
export type AddButtons = readonly ActionMenuButton[];

/** Where others change the lists of sprites, costumes and sounds. Whoever adds what is shown does it by `showInLists`. */
export const listPoints = {
  /** What is shown, and in which order. */
  arrange: new NamedPoint((_kind: ListKind, names: readonly string[]): Place[] =>
    names.map((label, index): ItemPlace => ({index, label}))
  ),
  toggleFolder: new NamedPoint((_kind: ListKind, _folder: string): void => {}),
  /** An item was dropped among those of another folder, or of none. */
  changeFolder: new NamedPoint((_kind: ListKind, _index: number, _folder: string | undefined): void => {}),
  nameField: new NamedPoint((_kind: ListKind, name: string): NameField => ({text: name, wholeName: typed => typed})),
  tileMenu: new NamedPoint((_kind: ListKind, _index: number): TileMenuEntry[] => []),
  folderMenu: new NamedPoint((_kind: ListKind, _folder: string): TileMenuEntry[] => []),
  addMenu: new NamedPoint((_kind: ListKind | 'backdrop', buttons: AddButtons): AddButtons => buttons)
};

let version = 0;
const listeners = new Listeners();

/** They are shown as the points answer now. */
export function renewLists(): void {
  version++;
  listeners.tell();
}
/** The lists show these additions to the points until the answer is called. */
export function showInLists(...additions: Stop[]): Stop {
  renewLists();
  return () => {
    for (const end of additions) end();
    renewLists();
  };
}
/** Changes whenever the lists have to be made anew. */
export const useListVersion = (): number => useSyncExternalStore(listeners.subscribe, () => version);

export function useNameField(kind: ListKind, name: string): NameField {
  useListVersion();
  return listPoints.nameField.run(kind, name);
}

/** The ways to add something, as addons have them. */
export function useAddButtons(kind: ListKind | 'backdrop', buttons: AddButtons): AddButtons {
  useListVersion();
  return listPoints.addMenu.run(kind, buttons);
}
