/*
 * Gathers the version control functions of the neighbouring modules and puts many of them behind
 * one shared lock. A caller gets a wrapper of the same type, and calling it hands the original
 * function with its arguments to the lock. What is re-exported straight from its module takes no
 * turn here. The object at the end bundles the worktree functions for the editor and the terminal;
 * its queued versions must stay below the spread, since a later key replaces an earlier one of the
 * same name.
 */
import * as branches from './branches';
import * as commits from './commits';
import * as embedded from './embed-repo';
import * as workspace from './git-workspace';
import * as merge from './merge';
import {readPendingMerge} from './pending-merge';
import * as readme from './readme';
import * as remotes from './remotes';
import * as repository from './repository';
import * as restore from './restore';
import {gitLock} from './store/git-lock';
import type {Merges, WorkingTree} from './working-tree';
import * as worktree from './worktree';

/**
 * Version control for the rest of the program: the source editor, the terminal, opening and saving, extensions. What
 * writes waits for its turn. Whoever holds the lock already uses the files behind this one.
 */

type Operation = (...args: any[]) => Promise<unknown>;

/**
 * The operation starts only inside the callback given to the lock, which gets the function's own
 * name along with it, such as "push" for remotes.push. The arguments are those of the moment of
 * the call, so an object changed while the call waits is seen changed. The cast gives callers back
 * the parameters and result of the wrapped function, which the generic arrow function loses.
 */
const inTurn = <F extends Operation>(operation: F): F =>
  ((...args) => gitLock.run(operation.name, () => operation(...args))) as F;

export {getFs, git, readCurrentBranch, REPO_DIR, repoExists} from './repository';
export {computeCommitGraph, getBranchLogs} from './commit-graph';
export {downloadRepoZip, exportRepoToZip, openHistory} from './embed-repo';
export {readReadme} from './readme';
export {getRemoteTrackingState, getUpstreamBranch} from './remotes';
export {refreshHistory, refreshRepository} from './store';
export {getDefaultAuthor, setDefaultAuthor} from './author';
/** Also that its newest commit can be read. */
export {repoIsReadable as repoHasHead} from './commits';
export {listBranches} from './branches';
export {mergeBranchesPreview} from './merge';
export {readSnapshotAtCommit} from './restore';
export {listWorktreeFiles, readHeadFile, readWorktreeFile} from './worktree';
export {readPendingMerge as getPendingMerge} from './pending-merge';

export const initRepo = inTurn(commits.initRepo);
/**
 * This and the status below take a turn like the commits do, so a caller may have to wait for a
 * running operation before it gets an answer.
 */
export const getRepoChanges = inTurn(commits.getRepoChanges);
export const getRepoStatus = inTurn(commits.getRepoStatus);
export const commitProject = inTurn(commits.commitProject);
export const commitSb3 = inTurn(commits.commitSb3);
export const pickAndCommitSb3 = inTurn(commits.pickAndCommitSb3);

export const restoreProjectFromCurrentRef = inTurn(restore.restoreProjectFromCurrentRef);
export const checkoutBranch = inTurn(restore.checkoutBranch);
export const checkoutBranchAndRestore = inTurn(restore.checkoutBranchAndRestore);
export const checkoutCommitAndRestore = inTurn(restore.checkoutCommitAndRestore);

export const createBranch = inTurn(branches.createBranch);
export const deleteBranch = inTurn(branches.deleteBranch);
export const mergeBranchesApply = inTurn(merge.mergeBranchesApply);
export const startEditorMerge = inTurn(merge.startEditorMerge);
export const completeEditorMerge = inTurn(merge.completeEditorMerge);
export const abortEditorMerge = inTurn(merge.abortEditorMerge);

export const addRemote = inTurn(remotes.addRemote);
export const removeRemote = inTurn(remotes.removeRemote);
export const getRemotes = inTurn(remotes.getRemotes);
export const fetchRemote = inTurn(remotes.fetchRemote);
export const push = inTurn(remotes.push);
export const pull = inTurn(remotes.pull);
export const cloneRepo = inTurn(remotes.cloneRepo);

export const writeReadme = inTurn(readme.writeReadme);
export const deleteRepo = inTurn(repository.deleteRepo);
export const importRepo = inTurn(workspace.importRepo);
/**
 * Of this module only the import is queued here; its other functions are handed on as they are.
 */
export const importRepoFromSb3 = inTurn(embedded.importRepoFromSb3);
/** Takes no turn: a save must not wait for a push. */
export {embedRepoIntoSb3Blob} from './embed-repo';

/**
 * These five are also listed by name in workingTree below. A further worktree function that has to
 * take turns needs both a wrapper here and an entry there, or the spread brings in the unqueued
 * one.
 */
export const writeWorktreeFile = inTurn(worktree.writeWorktreeFile);
export const deleteWorktreeFile = inTurn(worktree.deleteWorktreeFile);
export const changeWorktreeFiles = inTurn(worktree.changeWorktreeFiles);
export const preparePlinkenWorkspace = inTurn(worktree.preparePlinkenWorkspace);
export const applyPlinkenWorkspace = inTurn(worktree.applyPlinkenWorkspace);

/** What the source editor and the terminal work with. */
export const workingTree: WorkingTree & Merges = {
  ...worktree,
  getPendingMerge: readPendingMerge,
  writeWorktreeFile,
  deleteWorktreeFile,
  changeWorktreeFiles,
  preparePlinkenWorkspace,
  applyPlinkenWorkspace,
  completeEditorMerge,
  abortEditorMerge
};
