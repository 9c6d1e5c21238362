import * as git from 'isomorphic-git';
import {dirnamePath} from '../../../../text-language/paths';
import {changeDatabase, claimDatabase, leaveDatabase} from '../files/claim-database';
import {DatabaseFileStore} from '../files/file-store';
import {FileSystem} from '../files/file-system';
import {GIT_DIR, REPO_DIR} from '../files/places';
import {forgetKnown, forgetProjects, rateAsOwn} from '../files/whose-history';

export {git, GIT_DIR, REPO_DIR};

let fs: {promises: FileSystem} | undefined;

/** The page's files, which outlive it. */
export function getFs(): {promises: FileSystem} {
  return (fs ??= {promises: new FileSystem(new DatabaseFileStore(claimDatabase))});
}

/** To be called when a project was opened: it may have a repository of its own, in another database. */
export async function findOwnRepository(): Promise<void> {
  // Whatever the file brings, or has elsewhere: no other one is asked about.
  await claimDatabase({mayAsk: false});
  const isHere = (await repoExists()) && (await rateAsOwn(getFs().promises)) > 0;
  if (!isHere && (await changeDatabase())) forgetFiles();
}

/** Makes room for another repository. This one is found again with its project. */
export async function leaveRepository(): Promise<void> {
  if (await leaveDatabase()) forgetFiles();
}

function forgetFiles(): void {
  fs = undefined;
  forgetRead();
  forgetKnown();
}

let cache = {};

/** What every call of git's wants to know. */
export const here = (): {fs: {promises: FileSystem}; dir: string; cache: object} => ({
  fs: getFs(),
  dir: REPO_DIR,
  cache
});

/** Git holds what it has read of large files. To be called when another repository takes the place of this one. */
export function forgetRead(): void {
  cache = {};
}

/** Rejects when the files cannot be reached at all: a history that is there must never count as missing. */
export async function exists(path: string): Promise<boolean> {
  return getFs()
    .promises.stat(path)
    .then(
      () => true,
      error => {
        if (error.code === 'ENOENT') return false;
        throw error;
      }
    );
}

/** Makes all folders above a path. */
export const ensureParentDir = (files: Pick<FileSystem, 'mkdir'>, path: string): Promise<void> =>
  files.mkdir(dirnamePath(path), {recursive: true});

export const repoExists = (): Promise<boolean> => exists(GIT_DIR);

/** Null when no branch is checked out. */
export async function readCurrentBranch(): Promise<string | null> {
  return (await git.currentBranch(here()).catch(() => null)) ?? null;
}

export async function readHead(): Promise<string | null> {
  return git.resolveRef({...here(), ref: 'HEAD'}).catch(() => null);
}

/** Whether a commit comes from another one. */
export const isDescendant = (oid: string, ancestor: string): Promise<boolean> =>
  git.isDescendent({...here(), oid, ancestor, depth: -1}).catch(() => false);

/** A file as it is in the working tree; null when that has none. */
export const readPresent = (path: string): Promise<Uint8Array | null> =>
  getFs()
    .promises.readFile(`${REPO_DIR}/${path}`)
    .catch(() => null);

/** A file as it is in a commit; null when that has none. */
export async function readCommitted(oid: string, filepath: string): Promise<Uint8Array | null> {
  return git.readBlob({...here(), oid, filepath}).then(
    ({blob}) => blob,
    () => null
  );
}

export async function readBlob(oid: string): Promise<Uint8Array> {
  return (await git.readBlob({...here(), oid})).blob;
}

export async function deleteRepo(): Promise<void> {
  await getFs().promises.rm(REPO_DIR, {recursive: true, force: true});
  await forgetProjects(getFs().promises);
  forgetRead();
}
