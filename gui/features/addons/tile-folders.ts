/*
 * Gives lists of sprites, costumes and sounds folders that exist only as the first part of item
 * names, so moving an item or renaming a folder is done by renaming items in the virtual machine.
 * Names are read by index, split into folder and label, and laid out as headings and items; a
 * change joins another folder to the same label. Which folders are open is not in the names but in
 * one record shared by all who call shareFolders, which is what connects all this to the lists.
 */
import {FolderInput, FolderMinus, FolderOutput, FolderPlus, Pencil} from 'lucide-react';
import type {Stop} from '../../../common/event-emitter';
import type {VM} from '../../../vm/virtual-machine';
import {
  listPoints,
  renewLists,
  showInLists,
  type ListKind,
  type NameField,
  type TileMenuEntry
} from '../../panes/asset-list/list-points';
import type {FolderPlace, ItemPlace, Place} from '../../panes/asset-list/places';
import {showPrompt, whileEdited, whileOpen} from '../../base/dialogs/simple-dialogs';

/** Between a folder and the rest of a name: other editors show such names as they are. */
const SEPARATOR = '//';

/**
 * Splits at the first separator: 'f//d//e' gives the folder 'f' and the label 'd//e'. A name that
 * begins with it, as '//g', is all label, so a folder is never an empty string.
 */
export function splitName(name: string): {label: string; folder?: string} {
  const at = name.indexOf(SEPARATOR);
  return at > 0 ? {folder: name.slice(0, at), label: name.slice(at + SEPARATOR.length)} : {label: name};
}
const joinName = (folder: string | undefined, label: string): string =>
  folder === undefined ? label : folder + SEPARATOR + label;

/** Shows no folder, and keeps it, unless another one is typed. */
export function nameFieldOf(name: string): NameField {
  const {folder, label} = splitName(name);
  // A typed separator names a folder only if the shown label had none. For 'Suns//a//b' the field
  // shows 'a//b'; without the second test even that unchanged text would lose 'Suns'.
  const namesFolder = (typed: string): boolean => typed.includes(SEPARATOR) && !label.includes(SEPARATOR);
  return {text: label, wholeName: typed => (!typed || namesFolder(typed) ? typed : joinName(folder, typed))};
}

/** Every folder stands where its first item is, and its items follow it while it is open. */
export function arrangeFolders(names: readonly string[], isOpen: (folder: string) => boolean): Place[] {
  const items = names.map((name, index): ItemPlace => ({index, ...splitName(name)}));
  const members = new Map<string, ItemPlace[]>();
  for (const item of items) {
    if (item.folder !== undefined) members.set(item.folder, [...(members.get(item.folder) ?? []), item]);
  }
  return items.flatMap((item): Place[] => {
    const {folder} = item;
    if (folder === undefined) return [item];
    const others = members.get(folder)!;
    // Compares objects and not names, so items of the same name still share one heading. With 'f'
    // open, 'a', 'f//b', 'c', 'f//d//e' become a, the heading with members 1 and 3, b, d//e, c;
    // the last item adds nothing at its own place.
    if (others[0] !== item) return [];
    const heading: FolderPlace = {folder, isOpen: isOpen(folder), members: others.map(other => other.index)};
    return heading.isOpen ? [heading, ...others] : [heading];
  });
}

const open: Record<ListKind, Set<string>> = {sprite: new Set(), costume: new Set(), sound: new Set()};

export function setOpen(kind: ListKind, folders: readonly string[]): void {
  // A folder given twice counts once, so callers may append one that is open already.
  open[kind] = new Set(folders);
  renewLists();
}

/**
 * The index of a sprite counts in this order, without the stage and clones, so reading and
 * renaming must both go through here.
 */
const spritesOf = (vm: VM) => vm.runtime.targets.filter(one => one.isOriginal && !one.isStage);
const itemsOf = (vm: VM, kind: ListKind): string[] => {
  if (kind === 'sprite') return spritesOf(vm).map(one => one.getName());
  const target = vm.editingTarget;
  return (kind === 'costume' ? target?.getCostumes() : target?.getSounds())?.map(({name}) => name) ?? [];
};
/**
 * Each folder once, in the order of first items; a name without a folder gives an empty list,
 * which flatMap drops.
 */
export const foldersOf = (vm: VM, kind: ListKind): string[] => [
  ...new Set(itemsOf(vm, kind).flatMap(name => splitName(name).folder ?? []))
];

function rename(vm: VM, kind: ListKind, index: number, name: string): void {
  if (kind === 'costume') vm.renameCostume(index, name);
  else if (kind === 'sound') vm.renameSound(index, name);
  else vm.renameSprite(spritesOf(vm)[index].id, name);
}

/**
 * Keeps the label and changes the folder: 'Suns//sun' put into 'Moons' becomes 'Moons//sun', and
 * undefined leaves 'sun'.
 */
function putInto(vm: VM, kind: ListKind, index: number, folder: string | undefined): void {
  rename(vm, kind, index, joinName(folder, splitName(itemsOf(vm, kind)[index]).label));
}

/** A name has one folder, so the folder's own name has no separator. */
async function askName(vm: VM, kind: ListKind, msg: (key: string) => string, name = ''): Promise<string | undefined> {
  const isListShown = kind === 'sprite' ? whileOpen(vm) : whileEdited(vm);
  const answer = await showPrompt(msg('folder'), msg('folder-name'), name, isListShown);
  // 'Suns//Moons' becomes 'Suns Moons'. A cancelled question and a blank answer both give
  // undefined, so callers need one test.
  return answer?.replaceAll(SEPARATOR, ' ').trim() || undefined;
}

/** Puts one item into a new folder. */
export async function createFolder(vm: VM, kind: ListKind, index: number, msg: (key: string) => string): Promise<void> {
  const name = itemsOf(vm, kind)[index];
  const folder = await askName(vm, kind, msg);
  // The list may have changed under the question.
  const now = itemsOf(vm, kind).indexOf(name);
  if (!folder || now === -1) return;
  putInto(vm, kind, now, folder);
  setOpen(kind, [...open[kind], folder]);
}

/** Lets lists have folders until the answer is called. Several addons may do so at a time. */
export function shareFolders(
  vm: VM,
  kinds: readonly ListKind[],
  msg: (key: string, values?: Record<string, unknown>) => string
): Stop {
  const own = (kind: ListKind): boolean => kinds.includes(kind);
  const tileMenu = (kind: ListKind, index: number): TileMenuEntry[] => {
    const {folder} = splitName(itemsOf(vm, kind)[index] ?? '');
    return [
      {label: msg('create-folder'), icon: FolderPlus, isDivided: true, run: () => createFolder(vm, kind, index, msg)},
      ...foldersOf(vm, kind)
        .filter(other => other !== folder)
        .map(other => ({
          label: msg('move-to', {folder: other}),
          icon: FolderInput,
          run: () => putInto(vm, kind, index, other)
        })),
      ...(folder === undefined
        ? []
        : [{label: msg('take-out'), icon: FolderOutput, run: () => putInto(vm, kind, index, undefined)}])
    ];
  };
  const folderMenu = (kind: ListKind, folder: string): TileMenuEntry[] => {
    // Goes through the names as they were at the start, which relies on renaming leaving the items
    // in their order. The name of another existing folder merges the two, since a folder is no
    // more than its name.
    const renameAll = (name: string | undefined): void => {
      for (const [index, item] of itemsOf(vm, kind).entries()) {
        if (splitName(item).folder === folder) putInto(vm, kind, index, name);
      }
    };
    return [
      {
        label: msg('rename-folder'),
        icon: Pencil,
        async run() {
          const name = await askName(vm, kind, msg, folder);
          if (!name || name === folder) return;
          // The new name is opened before the items get it, so an open folder stays open.
          if (open[kind].has(folder)) setOpen(kind, [...open[kind], name]);
          renameAll(name);
        }
      },
      {label: msg('remove-folder'), icon: FolderMinus, run: () => renameAll(undefined)}
    ];
  };
  // Layout and name field pass kinds that were not asked for on to the next handler. Toggling,
  // moving and the folder menu do not, and so act for whatever kind they are called with.
  return showInLists(
    listPoints.arrange.instead((goOn, kind, names) =>
      own(kind) ? arrangeFolders(names, folder => open[kind].has(folder)) : goOn(kind, names)
    ),
    listPoints.toggleFolder.instead((_, kind, folder) =>
      setOpen(kind, open[kind].has(folder) ? [...open[kind]].filter(one => one !== folder) : [...open[kind], folder])
    ),
    listPoints.changeFolder.instead((_, kind, index, folder) => putInto(vm, kind, index, folder)),
    listPoints.nameField.instead((goOn, kind, name) => (own(kind) ? nameFieldOf(name) : goOn(kind, name))),
    listPoints.tileMenu.instead((goOn, kind, index) => {
      const others = goOn(kind, index);
      // Another addon has the same folders.
      const isNew = own(kind) && !others.some(({label}) => label === msg('create-folder'));
      return isNew ? [...others, ...tileMenu(kind, index)] : others;
    }),
    listPoints.folderMenu.instead((_, kind, folder) => folderMenu(kind, folder))
  );
}
