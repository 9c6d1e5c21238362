/*
 * Stages, unstages and commits changes, undoes the last commit and reads the snapshot of a commit.
 * The staging actions pick rows from the status by comparing their head, workdir and stage
 * columns, and load the list of changes again when done. Commit and undo alter the history too, so
 * they load the repository and then the history. Undo writes its commit, the files and the project
 * in one atomic step.
 */
import {guiLog} from '../../../../ui/desktop/gui-log';
import type {VM} from '../../../../vm/virtual-machine';
import {getDefaultAuthor} from '../history/author';
import {commitProject, toGitAuthor, type CommitOptions} from '../history/commits';
import {readStatus, stageRows, type StatusRow} from '../history/stage';
import {GitError} from '../errors/git-error';
import {askToReplaceProject} from '../project-and-tree';
import {getFs, git, here, readCurrentBranch} from '../history/repository';
import {checkOut, readSnapshotAtCommit as readSnapshot, restoreProjectFromCurrentRef} from '../history/restore';
import {change} from './git-store';
import {loadChanges, loadHistory, loadRepository, readChanges} from './loaders';
import {runGitOperation} from './run-operation';

interface Files {
  filepaths: string | readonly string[];
}

/**
 * Takes one path or a list and drops empty ones: 'a' gives ['a'], and ['', 'b'] gives ['b'].
 */
const toPaths = ({filepaths}: Files): string[] => [filepaths].flat().filter(path => path);

/** What is staged is what the working tree holds: none of these writes the project into it. */
export const stageFiles = (files: Files): Promise<{staged: number}> =>
  runGitOperation('stage', async () => {
    const wanted = new Set(toPaths(files));
    // A rename is two rows in the status. For a file renamed from a to b, asking for b adds a as
    // well; otherwise the next commit would hold the file under both names.
    for (const {filepath, oldPath} of await readChanges()) if (oldPath && wanted.has(filepath)) wanted.add(oldPath);
    const staged = await stageRows((await readStatus()).filter(([path]) => wanted.has(path)));
    await loadChanges();
    return {staged};
  });

export const stageAllFiles = (): Promise<{staged: number}> =>
  runGitOperation('stage-all', async onProgress => {
    // Equal columns mean that the index already holds what the working tree has. A new file with
    // workdir 2 and stage 0 is taken; once staged it has 2 and 2 and is passed over.
    const staged = await stageRows(
      (await readStatus()).filter(([, , workdir, stage]) => workdir !== stage),
      onProgress
    );
    await loadChanges();
    return {staged};
  });

async function unstage(rows: readonly StatusRow[]): Promise<number> {
  let count = 0;
  await getFs().promises.atomically(async () => {
    for (const [filepath] of rows) {
      // The second handler keeps a failure from rejecting the whole atomic step: it is logged and
      // the loop goes on. With three rows and one failure the count is 2.
      await git.resetIndex({...here(), filepath}).then(
        () => count++,
        error => guiLog.error('Failed to unstage', filepath, error)
      );
    }
  });
  await loadChanges();
  return count;
}

export const unstageFiles = (files: Files): Promise<{unstaged: number}> =>
  runGitOperation('unstage', async () => {
    const wanted = new Set(toPaths(files));
    return {unstaged: await unstage((await readStatus()).filter(([path]) => wanted.has(path)))};
  });

export const unstageAllFiles = (): Promise<{unstaged: number}> =>
  runGitOperation('unstage-all', async () => ({
    unstaged: await unstage((await readStatus()).filter(([, head, , stage]) => head !== stage))
  }));

/** `all`: also what nobody has staged. */
export const commit = ({
  vm,
  all = false,
  ...options
}: Omit<CommitOptions, 'onProgress'> & {vm: VM; all?: boolean}): Promise<{oid: string}> =>
  runGitOperation(
    'commit',
    async onProgress => {
      const oid = await commitProject({...options, vm, onlyStaged: !all, onProgress});
      await loadRepository({vm});
      await loadHistory();
      // A new object each time, so change() sees a difference and tells the listeners even after
      // two commits in a row. It comes after the loads, when the store already has the new commit.
      change({notice: {kind: 'committed', at: Date.now()}});
      return {oid};
    },
    'NO_CHANGES'
  );

/** The commit stays in the history: a further one takes back what it did. */
export const undoLastCommit = ({
  vm,
  restorePointLabel = 'Before git undo'
}: {
  vm: VM;
  restorePointLabel?: string;
}): Promise<{oid: string}> =>
  runGitOperation('undo-commit', async () => {
    const branch = await readCurrentBranch();
    if (!branch) {
      throw new GitError('DETACHED_HEAD', 'Cannot undo commit while detached. Check out a branch first.', {
        raw: 'detached'
      });
    }
    const [last] = await git.log({...here(), depth: 1});
    // After a merge the next one in the log may be of the other side.
    const [before] = last.commit.parent;
    // The first commit has no parents, so there is no earlier tree to return to.
    if (!before) {
      throw new GitError('NO_PREVIOUS_COMMIT', 'No previous commit to undo to.', {raw: 'No previous commit'});
    }
    // Asked once it is certain that there is something to undo, and before anything is written.
    await askToReplaceProject(vm);
    // Only the first line is kept: 'Fix jump' with details below becomes 'Undo: Fix jump'. If that
    // line is blank, the first seven characters of the oid stand in.
    const subject = last.commit.message.split('\n', 1)[0].trim() || last.oid.slice(0, 7);
    const oid = await getFs().promises.atomically(async () => {
      // With commits A and B, this makes C on top of B with the tree of A. Passing the tree leaves
      // the index out of it, so staged changes do not get in.
      const made = await git.commit({
        ...here(),
        message: `Undo: ${subject}`,
        author: toGitAuthor(getDefaultAuthor()),
        tree: (await git.readCommit({...here(), oid: before})).commit.tree
      });
      // The commit alone does not touch the files. They have to be checked out before the project
      // is restored from the ref.
      await checkOut(branch);
      await restoreProjectFromCurrentRef(vm, {label: restorePointLabel});
      return made;
    });
    await loadRepository({vm});
    await loadHistory();
    return {oid};
  });

export const readSnapshotAtCommit = (oid: string): Promise<Uint8Array<ArrayBuffer>> =>
  runGitOperation('download-commit', () => readSnapshot(oid), 'SNAPSHOT_MISSING');
