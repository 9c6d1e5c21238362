/*
 * Makes, renames, moves, deletes and adds files in the working tree, and brings open documents and
 * unfolded folders along. Whatever puts files at new paths first checks that nothing is there,
 * before it writes. Creating a file only refreshes the list and opens it; the other operations run
 * through a helper that also applies the changed project afterwards. Items are turned into lists
 * of files at the start, since a folder exists only through the files in it.
 */
import {MAIN_FILE} from '../../../../text-language';
import {pageText} from '../../../../ui/locales/page-text';
import {showConfirm} from '../../../base/dialogs/simple-dialogs';
import {workingTree as tree} from '../../version-control/git-operations';
import {joinPath, parentOf} from '../files';
import {messages} from '../messages';
import type {Workbench} from '../workbench';
import {expandedFolders} from './expanded-folders';
import {filesOf, moves, pathInFolder, type Item} from './tree';

/** Nothing that is made or moved here replaces another file. */
async function refuseIfThere(workbench: Workbench, paths: readonly string[]): Promise<void> {
  // The known list may be older than the working tree, so it is renewed before the search. The
  // error then ends the caller's work ahead of its first write.
  await workbench.refreshFiles();
  const path = paths.find(each => workbench.state.files.includes(each));
  if (path !== undefined) throw new Error(pageText(messages.isThere, {path: workbench.shownPath(path)}));
}

/** In a folder, whose path is empty at the top. The name may begin with further folders. */
export const createFile = (workbench: Workbench, folder: string, name: string): Promise<void> =>
  workbench.attempt(async () => {
    const path = joinPath(folder, name);
    await refuseIfThere(workbench, [path]);
    await tree.writeWorktreeFile(path, '');
    await workbench.refreshFiles();
    await workbench.openFile(path);
    workbench.say(messages.created, {filepath: path});
  });

/** What the project is made of has changed. */
const changeProject = (workbench: Workbench, work: () => Promise<void>): Promise<void> =>
  workbench.attempt(async () => {
    await work();
    // Reached only when the work succeeded; an error skips it and goes to the attempt around it.
    await workbench.refreshAndApply();
  });

/**
 * Open documents and unfolded folders follow only after the working tree has changed, so a refused
 * or failed move leaves them at their old paths.
 */
async function moveTo(workbench: Workbench, item: Item, path: string): Promise<void> {
  const pairs = moves(item, path, workbench.state.files);
  // A target that is itself moving away is not in the way. When folder a becomes a/b, a/x goes to
  // a/b/x, while an existing a/b/x goes on to a/b/b/x.
  const left = new Set(pairs.map(([from]) => from));
  await refuseIfThere(
    workbench,
    pairs.map(([, to]) => to).filter(to => !left.has(to))
  );
  // Null removes a file. All old paths are entered first and the contents after them, so a path
  // that is both old and new, like a/b/x above, ends up with its new content instead of being
  // removed.
  const changes = new Map<string, Uint8Array | null>(pairs.map(([from]) => [from, null]));
  for (const [from, to] of pairs) changes.set(to, await tree.readWorktreeFile(from));
  await tree.changeWorktreeFiles(changes);
  for (const [from, to] of pairs) workbench.moveDocument(from, to);
  if (item.type === 'folder') expandedFolders.move(item.path, path);
}

/**
 * The item stays in its folder: Cat/a.svg with the name b.svg becomes Cat/b.svg. The same name
 * again does nothing.
 */
export async function renameItem(workbench: Workbench, item: Item, name: string): Promise<void> {
  const path = joinPath(parentOf(item.path), name);
  if (path === item.path) return;
  await changeProject(workbench, async () => {
    await moveTo(workbench, item, path);
    workbench.say(messages.renamed, {path});
  });
}

/** A sprite without its main file in a folder at the top becomes part of another one. */
async function mayMove(workbench: Workbench, item: Item, to: string): Promise<boolean> {
  // Looks for a main file directly in a top folder among the files that would move. Without one
  // there is nothing to ask.
  const main = filesOf(item, workbench.state.files).find(path => path === joinPath(path.split('/')[0], MAIN_FILE));
  if (!main) return true;
  const [name, folder] = [main, to].map(path => workbench.nameOfFolder(path.split('/')[0]) ?? path.split('/')[0]);
  const title = pageText(messages.joinTitle, {name, folder});
  return showConfirm(title, pageText(messages.joinText));
}

export async function moveItem(workbench: Workbench, item: Item, folder: string): Promise<void> {
  const path = pathInFolder(item, folder);
  // Asked before any work begins, so declining leaves everything as it was.
  if (path === null || !(await mayMove(workbench, item, folder))) return;
  await changeProject(workbench, async () => {
    await moveTo(workbench, item, path);
    workbench.say(messages.moved, {path: item.path});
  });
}

export const deleteItem = (workbench: Workbench, item: Item): Promise<void> =>
  changeProject(workbench, async () => {
    // Kept for after the deletion, when the same paths tell which documents to close.
    const paths = filesOf(item, workbench.state.files);
    await tree.changeWorktreeFiles(new Map(paths.map(path => [path, null])));
    for (const path of paths) workbench.closeDocument(path);
    workbench.say(messages.deleted, {path: item.path});
  });

export const addFiles = (workbench: Workbench, files: readonly File[], folder: string): Promise<void> =>
  changeProject(workbench, async () => {
    const added = new Map<string, Uint8Array>();
    // Every file is read before the first is written, so one that cannot be read stops the whole
    // addition.
    for (const file of files) added.set(joinPath(folder, file.name), new Uint8Array(await file.arrayBuffer()));
    await refuseIfThere(workbench, [...added.keys()]);
    await tree.changeWorktreeFiles(added);
    workbench.say(messages.addedFiles, {count: files.length});
  });
