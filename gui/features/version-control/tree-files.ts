/*
 * Reads and changes files in the working tree, and moves the project between the running VM and
 * that tree. Paths from callers go through checkPath first, and single writes and deletes are
 * change sets of one entry. Preparing makes sure that a repository exists and brings the project
 * into the tree; applying goes the other way and then notes the result under the git lock.
 */
import {guiLog} from '../../../ui/desktop/gui-log';
import type {VM} from '../../../vm/virtual-machine';
import {initRepo, repoIsReadable} from './history/commits';
import {readPendingMerge} from './history/pending-merge';
import {applyTree, bringProject} from './project-and-tree';
import {getFs, readCommitted, readHead, REPO_DIR, repoExists} from './history/repository';
import {FIRST_HEADS} from './files/places';
import {gitLock} from './store/git-lock';
import {toText} from './text-merge';
import {changeWorktree, leaveOthers} from './unapplied';

/** A path into the working tree, but not into what git keeps there. */
function checkPath(path: unknown): string {
  // One leading "./" is dropped, so "./Cat/main.plinken" becomes "Cat/main.plinken". What is not a
  // string becomes '', whose single empty part is rejected below.
  const inner = typeof path === 'string' ? path.replace(/^\.\//, '') : '';
  const parts = inner.split('/');
  const isOutside = parts.some(part => part === '' || part === '.' || part === '..');
  if (isOutside || inner.includes('\\') || parts[0] === '.git') throw new Error('Invalid workspace path');
  return inner;
}

export async function listWorktreeFiles(): Promise<string[]> {
  return (await repoExists()) ? (await getFs().promises.listFiles(REPO_DIR, '.git')).toSorted() : [];
}

/** Whether the working tree holds a project as text. */
export async function repoHasPlinken(): Promise<boolean> {
  // A listing that fails counts as an empty tree, so the answer is false instead of a rejection.
  const files = await listWorktreeFiles().catch(() => []);
  return files.some(path => /\.plinken$/i.test(path));
}

export async function readWorktreeFile(path: string): Promise<Uint8Array> {
  return getFs().promises.readFile(`${REPO_DIR}/${checkPath(path)}`);
}

export async function changeWorktreeFiles(files: ReadonlyMap<string, Uint8Array | string | null>): Promise<void> {
  // All paths are checked before changeWorktree starts, so one bad path rejects the whole set.
  // "./a" and "a" become one key, and the later content wins.
  const changes = new Map([...files].map(([path, content]) => [checkPath(path), content]));
  await changeWorktree(() => getFs().promises.apply(REPO_DIR, changes));
}

export const writeWorktreeFile = (path: string, content: string | Uint8Array): Promise<void> =>
  changeWorktreeFiles(new Map([[path, content]]));

export const deleteWorktreeFile = (path: string): Promise<void> => changeWorktreeFiles(new Map([[path, null]]));

export async function readHeadFile(path: string): Promise<string | null> {
  const inner = checkPath(path);
  const head = await readHead();
  const content = head && (await readCommitted(head, inner));
  return content && toText(content);
}

export async function preparePlinkenWorkspace(vm: VM): Promise<string[]> {
  await leaveOthers();
  // Asked before initRepo, because both steps after it depend on whether a readable repository was
  // already there.
  const isThere = await repoIsReadable();
  // A new one begins with the project.
  await initRepo({vm});
  if (!isThere) await getFs().promises.writeFile(FIRST_HEADS, JSON.stringify([await readHead()]));
  if (isThere && !(await readPendingMerge())) await bringProject(vm, {mayAsk: true});
  return listWorktreeFiles();
}

export async function applyPlinkenWorkspace(vm: VM): Promise<void> {
  if (!vm) throw new Error('VM not provided');
  const note = await applyTree(vm);
  // In the next turn: nobody has to wait for it.
  void gitLock.run('noteProjectSide', note).catch(error => guiLog.error('The applied text was not noted:', error));
}
