import {buildSb3FromPlinkenTree} from '../../../../text-language';
import {MemoryFiles} from '../../../../text-language/memory-files';
import type {VM} from '../../../../vm/virtual-machine';
import {distrustProject} from '../../extensions/security/policy';
import {failed} from '../errors/given-up';
import type {FileSystem} from '../files/file-system';
import {noteHistory} from '../files/whose-history';
import {loadVersion, type VersionOptions} from '../load-version';
import {listBlobs, readLargeBlob} from '../project-files/loose-objects';
import {
  askForEverybody,
  askToReplaceProject,
  askToReplaceText,
  bringProject,
  noteProjectSide,
  projectOfTree,
  treeIsShown
} from '../project-and-tree';
import {readProject} from '../read-project';
import {tellProblems} from '../tell-problems';
import {askToLeaveCommits} from './lost-commits';
import {keepPendingMerge, readPendingMerge} from './pending-merge';
import {exists, getFs, git, here, readCommitted, readCurrentBranch, readHead, REPO_DIR, repoExists} from './repository';
import {checkTree} from './tree-limits';
import {changeWorktree, keepUnapplied, keepWaiting} from '../unapplied';

/** In repositories of earlier versions it holds the whole project. */
export const OLD_FORM = 'project.sb3';

const isName = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** The project as it was in a commit, as a project file. Nothing else is touched. */
export async function readSnapshotAtCommit(oid: string): Promise<Uint8Array<ArrayBuffer>> {
  if (!isName(oid)) throw new Error('Invalid commit OID');
  const old = await readCommitted(oid, OLD_FORM);
  if (old) return new Uint8Array(old);
  try {
    const files = new MemoryFiles();
    for (const [path, blob] of await listBlobs(oid)) files.put(`/${path}`, await readLargeBlob(blob));
    return await buildSb3FromPlinkenTree({fs: files, dir: '/'});
  } catch (error) {
    return failed(`Failed to read snapshot at commit ${oid}`)(error);
  }
}

interface RestoreOptions extends VersionOptions {
  /** The running project as text. It stays when the version has errors: the text then waits until they are mended. */
  present?: FileSystem;
}

/**
 * Loads the project that the working tree holds. Text that is not in order costs only itself, unless `present` is there:
 * old commits open.
 */
export async function restoreProjectFromCurrentRef(vm: VM, {present, ...options}: RestoreOptions = {}): Promise<void> {
  if (!vm) throw new Error('VM not provided');
  if (!(await repoExists())) throw new Error('Repository not initialized');
  const {promises} = getFs();
  try {
    const isOld = await exists(`${REPO_DIR}/${OLD_FORM}`);
    const {built, problems} = isOld
      ? {built: await promises.readFile(`${REPO_DIR}/${OLD_FORM}`), problems: []}
      : await readProject();
    if (problems.length && present) {
      await keepWaiting(present);
      // The project gets the scripts of others as soon as their text is applied.
      if (options.isOwn === false) {
        vm._vnCanTrustProject = false;
        distrustProject(vm);
      }
      void tellProblems(problems, true);
      return;
    }
    await loadVersion(vm, built, options);
    const keepText = noteProjectSide(vm, !problems.length);
    treeIsShown(vm);
    // Text that people have written would seem to be changed at once.
    await (isOld ? bringProject(vm) : keepText());
    await noteHistory(promises, projectOfTree());
    if (problems.length) void tellProblems(problems, false);
  } catch (error) {
    failed('Failed to restore project')(error);
  }
}

const find = (ref: string): Promise<string> =>
  git.expandOid({...here(), oid: ref}).catch(() => git.resolveRef({...here(), ref}));

/** To be called before another branch takes the place of the present one: nothing is left behind unasked. */
export async function askToLeave(ref: string, vm?: VM): Promise<void> {
  await askToReplaceProject(vm);
  await askToLeaveHead(ref);
}

async function askToLeaveHead(ref: string): Promise<void> {
  const next = await find(ref).catch(() => null);
  if (next) await askToLeaveCommits(next);
}

/** The working tree then holds exactly what the branch or commit does, and HEAD stands there. */
export async function checkOut(ref: string): Promise<void> {
  // Before anything is touched: what cannot be found must not cost the tree.
  const oid = await find(ref);
  await checkTree(oid);
  const wanted = new Set(await git.listFiles({...here(), ref: oid}));
  const {promises} = getFs();
  await promises.atomically(async () => {
    await git.checkout({...here(), ref, force: true});
    const left = (await promises.listFiles(REPO_DIR, '.git')).filter(path => !wanted.has(path));
    await promises.apply(REPO_DIR, new Map(left.map(path => [path, null])));
    await keepUnapplied(new Map());
    // Its files are gone from the tree. Completed later, it would take the place of whatever is checked out then.
    await keepPendingMerge(null);
  });
}

/** The project stays as it is until the working tree is applied. */
export async function checkoutBranch(ref: string): Promise<'ok'> {
  if (!isName(ref)) throw new Error('Invalid branch reference');
  await askToLeave(ref);
  await changeWorktree(() => moveTo(ref, 'branch'));
  return 'ok';
}

const moveTo = (ref: string, kind: 'branch' | 'commit'): Promise<void> =>
  checkOut(ref).catch(failed(`Failed to checkout ${kind} ${ref}`));

/** When the version does not load, all is as before. */
export async function checkoutBranchAndRestore({vm, ref}: {vm: VM; ref: string}): Promise<'ok'> {
  if (!isName(ref)) throw new Error('Invalid branch reference');
  if (!(await isNameOfPresent(ref))) return moveAndRestore(vm, ref, 'branch');
  // Whoever makes a branch for what he has begun goes on with it there.
  await git.checkout({...here(), ref, noCheckout: true});
  return 'ok';
}

/** Another branch that stands at the present commit. A pending merge belongs to the branch that it began on. */
async function isNameOfPresent(ref: string): Promise<boolean> {
  if (ref === (await readCurrentBranch()) || (await readPendingMerge())) return false;
  const oid = await git.resolveRef({...here(), ref: `refs/heads/${ref}`}).catch(() => null);
  return oid !== null && oid === (await readHead());
}

/** After this no branch is checked out. */
export async function checkoutCommitAndRestore({vm, oid}: {vm: VM; oid: string}): Promise<'ok'> {
  if (!isName(oid)) throw new Error('Invalid commit OID');
  return moveAndRestore(vm, oid, 'commit');
}

async function moveAndRestore(vm: VM, ref: string, kind: 'branch' | 'commit'): Promise<'ok'> {
  if (kind === 'branch') {
    await askToLeave(ref, vm);
  } else {
    // Who chooses a commit has been asked about his own project.
    await askForEverybody();
    await askToReplaceText();
    await askToLeaveHead(ref);
  }
  return getFs().promises.atomically(async () => {
    await moveTo(ref, kind);
    await restoreProjectFromCurrentRef(vm);
    return 'ok' as const;
  });
}
