import {joinPath, nameOf, parentOf} from '../files';

export type TreeNode =
  | {type: 'file'; name: string; path: string}
  | {type: 'folder'; name: string; path: string; children: TreeNode[]};

/** Folders first, then files, each by name. Folders are there because files are in them. */
export function buildTree(paths: readonly string[]): TreeNode[] {
  const folders = new Map<string, TreeNode[]>([['', []]]);
  const inside = (path: string): TreeNode[] => {
    const known = folders.get(path);
    if (known) return known;
    const children: TreeNode[] = [];
    folders.set(path, children);
    inside(parentOf(path)).push({type: 'folder', name: nameOf(path), path, children});
    return children;
  };
  for (const path of paths) inside(parentOf(path)).push({type: 'file', name: nameOf(path), path});
  for (const nodes of folders.values()) {
    nodes.sort((a, b) => (a.type === b.type ? a.name.localeCompare(b.name) : a.type === 'folder' ? -1 : 1));
  }
  return folders.get('')!;
}

/** A file, or a folder with all that is in it. */
export interface Item {
  path: string;
  type: 'file' | 'folder';
}

/** The files that go with it. */
export const filesOf = ({path, type}: Item, all: readonly string[]): string[] =>
  type === 'file' ? all.filter(file => file === path) : all.filter(file => file.startsWith(`${path}/`));

/** From where to where its files go when the item gets this path. */
export const moves = (item: Item, path: string, all: readonly string[]): Array<[from: string, to: string]> =>
  filesOf(item, all).map(file => [file, path + file.slice(item.path.length)]);

/** The path in another folder; null when there is nothing to move, or a folder would go into itself. */
export function pathInFolder({path, type}: Item, folder: string): string | null {
  const isWithin = type === 'folder' && `${folder}/`.startsWith(`${path}/`);
  return parentOf(path) === folder || isWithin ? null : joinPath(folder, nameOf(path));
}
