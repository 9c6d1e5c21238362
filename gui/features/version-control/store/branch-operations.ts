/*
 * Carries out the branch, checkout and merge actions of the interface, then brings the store up to
 * date. Most actions pass through runGitOperation under a name, do their work in the history
 * modules and load the repository before the history. Checkouts and merges may also replace the
 * running project, so they go through reloadAfter, which notices whether that happened. Starting
 * or applying a merge adds mergeAndRestore, which puts the merge and the loading of its result
 * into one atomic step.
 */
import type {VM} from '../../../../vm/virtual-machine';
import * as branches from '../history/branches';
import {askToDeleteBranch} from '../history/lost-commits';
import * as merge from '../history/merge';
import {readPendingMerge} from '../history/pending-merge';
import {getFs} from '../history/repository';
import {
  askToLeave,
  checkoutBranchAndRestore,
  checkoutCommitAndRestore,
  restoreProjectFromCurrentRef
} from '../history/restore';
import type {Author, SourceProblem} from '../tree-interface';
import {copyProjectSide} from '../unapplied';
import {gitLock} from './git-lock';
import {loadHistory, loadRepository} from './loaders';
import {runGitOperation} from './run-operation';

interface Ref {
  ref: string;
}

export const createBranch = ({ref}: Ref): Promise<Ref> =>
  runGitOperation(
    'create-branch',
    async () => {
      await branches.createBranch({ref});
      await loadRepository();
      await loadHistory();
      return {ref};
    },
    'INVALID_NAME'
  );

export const deleteBranch = ({ref}: Ref): Promise<Ref> =>
  runGitOperation(
    'delete-branch',
    async () => {
      // Comes first, so that a rejection here leaves the branch alone.
      await askToDeleteBranch(ref);
      await branches.deleteBranch(ref);
      await loadRepository();
      await loadHistory();
      return {ref};
    },
    'INVALID_NAME'
  );

async function reloadAfter<T>(vm: VM, work: () => Promise<T>): Promise<T> {
  // Copied before the work, as a load during it changes the number. If it was 4 and is 5
  // afterwards, the project came from the tree and loadRepository gets no vm; if it is still 4,
  // the vm is passed along. When the work throws, neither load runs.
  const {number} = vm.lastLoad;
  const result = await work();
  // What the work has loaded from the tree need not be written there again.
  await loadRepository(vm.lastLoad.number === number ? {vm} : {});
  await loadHistory();
  return result;
}

export const checkoutBranch = ({vm, ref}: Ref & {vm: VM}): Promise<Ref> =>
  runGitOperation(
    'checkout',
    async () => {
      await reloadAfter(vm, () => checkoutBranchAndRestore({vm, ref}));
      return {ref};
    },
    'DETACHED_HEAD'
  );

export const checkoutCommit = ({vm, oid}: {vm: VM; oid: string}): Promise<{oid: string}> =>
  runGitOperation(
    'checkout-commit',
    async () => {
      await reloadAfter(vm, () => checkoutCommitAndRestore({vm, oid}));
      return {oid};
    },
    'DETACHED_HEAD'
  );

/**
 * Takes a turn of its own. Code that already holds a turn must call branches.listBranches
 * directly, since a nested turn would wait for the outer one to end, and that one for it.
 */
export const listBranches = (): Promise<string[]> => gitLock.run('list-branches', branches.listBranches);

export interface Sides {
  ours: string;
  theirs: string;
}
export interface MergePreview extends Sides {
  conflicts: string[];
  /** Those of them that are settled as a whole. */
  whole: string[];
  /**
   * Speaks of conflicts alone: a merge without any is clean even if problems has entries.
   */
  clean: boolean;
  /** What is wrong in the merged text. */
  problems: SourceProblem[];
}

export const previewMerge = (sides: Sides): Promise<MergePreview> =>
  runGitOperation('merge-preview', async () => {
    const {conflicts, whole, problems} = await merge.mergeBranchesPreview(sides);
    return {...sides, conflicts, whole, clean: conflicts.length === 0, problems};
  });

export interface MergeOptions extends Sides {
  vm: VM;
  resolutions?: merge.Resolutions;
  author?: Author | null;
}

/** Both ways of merging load what comes of it, unless it has errors, and leave everything as it was when that fails. */
async function mergeAndRestore<T extends object>({vm, ours, theirs}: MergeOptions, work: () => Promise<T>): Promise<T> {
  // Asked before the atomic part begins, so a rejection here ends the merge with nothing made.
  await askToLeave(ours, vm);
  // False for a ref that is not among the listed branches.
  const isOwn = (await branches.listBranches()).includes(theirs);
  return reloadAfter(vm, () =>
    getFs().promises.atomically(async () => {
      // Must come before the work, so that the restore gets the project side as it was before the
      // merge.
      const present = await copyProjectSide();
      const made = await work();
      // A result without the field merged, like the bare oid of applyMerge, counts as finished and
      // is restored. Only merged: false skips the restore.
      const isPending = 'merged' in made && !made.merged;
      if (!isPending) await restoreProjectFromCurrentRef(vm, {present, isOwn});
      return made;
    })
  );
}

export const applyMerge = (options: MergeOptions): Promise<{oid: string}> =>
  runGitOperation('merge', () => mergeAndRestore(options, () => merge.mergeBranchesApply(options)), 'DIVERGED');

/** While conflicts are left, the running project stays: text with markers is none. */
export const startMerge = (options: MergeOptions): Promise<merge.StartedMerge> =>
  runGitOperation('merge-start', () => mergeAndRestore(options, () => merge.startEditorMerge(options)), 'DIVERGED');

export const completeMerge = ({vm, author}: {vm: VM; author?: Author | null}): Promise<{oid: string}> =>
  runGitOperation('merge-complete', async () => {
    const oid = await reloadAfter(vm, () => merge.completeEditorMerge({author}));
    return {oid};
  });

export const abortMerge = ({vm}: {vm: VM}): Promise<void> =>
  runGitOperation('merge-abort', async () => {
    // Nothing is compared here as in reloadAfter: the vm is always passed on, and the history is
    // not loaded again.
    await merge.abortEditorMerge();
    await loadRepository({vm});
  });

export const getMergeState = readPendingMerge;
