import {Listeners} from '../../../../common/listeners';

let folders: ReadonlySet<string> = new Set();
const listeners = new Listeners();

function change(changed: ReadonlySet<string>): void {
  folders = changed;
  listeners.tell();
}

/** Folders stay as the user left them when the source editor is shown again. */
export const expandedFolders = {
  get: (): ReadonlySet<string> => folders,
  toggle(path: string): void {
    const changed = new Set(folders);
    if (!changed.delete(path)) changed.add(path);
    change(changed);
  },
  /** An open folder stays open under its new path, with those in it. */
  move(from: string, to: string): void {
    const rename = (path: string): string => (`${path}/`.startsWith(`${from}/`) ? to + path.slice(from.length) : path);
    change(new Set([...folders].map(rename)));
  },
  subscribe: listeners.subscribe
};
