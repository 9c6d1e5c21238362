/*
 * Gathers the version control functions of many modules behind one entrance. Some are passed on as
 * they are; the others are wrapped by `inTurn`, so that a call goes through the one `gitLock`
 * under the operation's name. `workingTree` bundles a part of both kinds into a single object for
 * the editor and the terminal, using the same wrapped functions that are exported here.
 */
import * as branches from './history/branches';
import * as commits from './history/commits';
import * as embedded from './project-files/embed-repo';
import * as projectAndTree from './project-and-tree';
import * as projectRepository from './project-repository';
import * as merge from './history/merge';
import {readPendingMerge} from './history/pending-merge';
import * as readme from './readme';
import * as remotes from './remotes/remotes';
import * as repository from './history/repository';
import * as restore from './history/restore';
import {isOthersHistory} from './files/whose-history';
import {gitLock} from './store/git-lock';
import type {Merges, WorkingTree} from './tree-interface';
import * as typed from './typed-text';
import * as treeFiles from './tree-files';

/**
 * Version control for the rest of the program: the source editor, the terminal, opening and saving, extensions. What
 * writes waits for its turn. Whoever holds the lock already uses the files behind this one.
 */

type Operation = (...args: any[]) => Promise<unknown>;

/**
 * Starts the operation only inside the callback given to the lock, so nothing of it runs before
 * its turn. The cast keeps the signature of the wrapped function for callers. `operation.name` is
 * the name of the inner function; the wrapper itself has none, so wrapping twice would lose it.
 */
const inTurn = <F extends Operation>(operation: F): F =>
  ((...args) => gitLock.run(operation.name, () => operation(...args))) as F;

export {getFs, git, readCurrentBranch, REPO_DIR, repoExists} from './history/repository';
export {computeCommitGraph, getBranchLogs} from './history/commit-graph';
export {downloadRepoZip, exportRepoToZip, openHistory} from './project-files/embed-repo';
export {readReadme} from './readme';
export {getRemoteTrackingState, getUpstreamBranch} from './remotes/remotes';
export {refreshHistory, refreshRepository} from './store';
export {getDefaultAuthor, setDefaultAuthor} from './history/author';
/** Also that its newest commit can be read. */
export {repoIsReadable as repoHasHead} from './history/commits';
export {listBranches} from './history/branches';
export {mergeBranchesPreview} from './history/merge';
export {readSnapshotAtCommit} from './history/restore';
export {listWorktreeFiles, readHeadFile, readWorktreeFile, repoHasPlinken} from './tree-files';
export {readPendingMerge as getPendingMerge} from './history/pending-merge';

/**
 * The functions are taken from their modules while this one loads. If a module behind it imported
 * this file, the cycle could reach such a line before the function exists.
 */
export const initRepo = inTurn(commits.initRepo);
/**
 * This and the status take a turn as well, unlike `listBranches`, which is passed on unwrapped. A
 * wrapped function is therefore not necessarily one that writes.
 */
export const getRepoChanges = inTurn(commits.getRepoChanges);
export const getRepoStatus = inTurn(commits.getRepoStatus);
export const commitProject = inTurn(commits.commitProject);
export const commitSb3 = inTurn(commits.commitSb3);
export const pickAndCommitSb3 = inTurn(commits.pickAndCommitSb3);

export const restoreProjectFromCurrentRef = inTurn(restore.restoreProjectFromCurrentRef);
export const checkoutBranch = inTurn(restore.checkoutBranch);
/**
 * One call is one turn until its promise settles. A caller that chains two wrapped functions takes
 * two turns, and another operation may run between them.
 */
export const checkoutBranchAndRestore = inTurn(restore.checkoutBranchAndRestore);
export const checkoutCommitAndRestore = inTurn(restore.checkoutCommitAndRestore);

export const createBranch = inTurn(branches.createBranch);
export const deleteBranch = inTurn(branches.deleteBranch);
/**
 * `mergeBranchesPreview` takes no turn, so the branches may have moved between a preview and this
 * call.
 */
export const mergeBranchesApply = inTurn(merge.mergeBranchesApply);
/**
 * Starting, completing and aborting are separate turns. The lock is not held while a merge is
 * pending, so other operations can run in the meantime.
 */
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

/** Whether there is a history here that is not known to be the open project's. */
export const hasOthersHistory = (): Promise<boolean> => isOthersHistory(repository.getFs().promises);
export const writeReadme = inTurn(readme.writeReadme);
export const deleteRepo = inTurn(repository.deleteRepo);
export const ensureParentDir = inTurn(repository.ensureParentDir);
export const importRepo = inTurn(projectRepository.importRepo);
/**
 * Takes a turn although embedding the repository does not: the note on a saved file may have to
 * wait for operations that the save itself did not wait for.
 */
export const noteSavedFile = inTurn(embedded.noteSavedFile);
export const importRepoFromSb3 = inTurn(embedded.importRepoFromSb3);
/** Takes no turn: a save must not wait for a push. */
export {embedRepoIntoSb3Blob} from './project-files/embed-repo';

/**
 * `workingTree` spreads all of `treeFiles` first and then puts these wrapped functions over their
 * namesakes. A new writing function in that module would reach the editor without a turn unless it
 * is wrapped here and listed there too.
 */
export const writeWorktreeFile = inTurn(treeFiles.writeWorktreeFile);
export const deleteWorktreeFile = inTurn(treeFiles.deleteWorktreeFile);
export const changeWorktreeFiles = inTurn(treeFiles.changeWorktreeFiles);
export const preparePlinkenWorkspace = inTurn(treeFiles.preparePlinkenWorkspace);
export const applyPlinkenWorkspace = inTurn(treeFiles.applyPlinkenWorkspace);

/**
 * Not exported, like `checkText` below: from this module both are reached only through
 * `workingTree`.
 */
const keepTypedText = inTurn(typed.keepTypedText);
const checkText = inTurn(projectAndTree.checkText);

/** What the source editor and the terminal work with. */
export const workingTree: WorkingTree & Merges = {
  ...treeFiles,
  getPendingMerge: readPendingMerge,
  writeWorktreeFile,
  deleteWorktreeFile,
  changeWorktreeFiles,
  keepTypedText,
  checkText,
  preparePlinkenWorkspace,
  applyPlinkenWorkspace,
  completeEditorMerge,
  abortEditorMerge
};
