/*
 * Creates the repository and turns the open project or a project file into commits. The way is the
 * same for both: the project is written as text into the working tree, the index is brought to
 * that text, and `commitIndex` makes a commit of the index. Status rows steer this: they compare
 * the newest commit, the working tree and the index for each file. Whoever commits goes through
 * `initRepo` first, which leaves a readable repository alone.
 */
import type {ReadCommitResult} from 'isomorphic-git';
import {defineMessages} from 'react-intl';
import {pageText} from '../../../../ui/locales/page-text';
import {chooseFile} from '../../../../ui/desktop/choose-file';
import {writeProjectToPlinkenTree} from '../../../../text-language';
import type {VM} from '../../../../vm/virtual-machine';
import {openProject, type OpenProject} from '../../../base/open-project';
import {getDefaultAuthor, setDefaultAuthor} from './author';
import {failed} from '../errors/given-up';
import {noteHistory} from '../files/whose-history';
import type {OnProgress} from '../progress';
import {bringProject, findConflicts, projectOfTree} from '../project-and-tree';
import {getFs, GIT_DIR, git, here, readCurrentBranch, REPO_DIR, repoExists} from './repository';
import {readStatus, stageRows, type StatusRow} from './stage';
import {checkTree} from './tree-limits';
import {recoverTypedText} from '../typed-text';
import {keepUnapplied} from '../unapplied';
import type {Author} from '../tree-interface';

const messages = defineMessages({
  status: {id: 'vn.git.computing', defaultMessage: 'Computing file status…'},
  init: {id: 'vn.git.initializing', defaultMessage: 'Initializing repository…'},
  snapshot: {id: 'vn.git.savingSnapshot', defaultMessage: 'Saving project snapshot…'},
  convert: {id: 'vn.git.convertingPlinken', defaultMessage: 'Converting project to plinken…'},
  commit: {id: 'vn.git.commit', defaultMessage: 'Creating commit…'},
  first: {id: 'vn.git.initialCommit', defaultMessage: 'Initialize repository'}
});

/** Whether there is a repository whose newest commit can be read. */
export async function repoIsReadable(): Promise<boolean> {
  // A missing repository and a damaged one both answer false, and `initRepo` treats them alike.
  if (!(await repoExists())) return false;
  // Any rejection counts as unreadable, whatever its cause. Take care when adding checks there: a
  // false answer lets `initRepo` remove HEAD and the default branch.
  return checkTree('HEAD').then(
    () => true,
    () => false
  );
}

/** What of a damaged repository would stand in the way of a new beginning. Its objects stay, and its other branches. */
async function clearDamage(defaultBranch: string): Promise<void> {
  const {promises} = getFs();
  for (const name of ['HEAD', 'config', 'index', `refs/heads/${defaultBranch}`]) {
    // With `force` a missing file is no error, so this also runs where there was no repository
    // yet.
    await promises.rm(`${GIT_DIR}/${name}`, {force: true});
  }
  await keepUnapplied(new Map());
}

/**
 * Makes the repository, with the project as its first commit. One that is there already stays as it is, unless its newest
 * commit cannot be read.
 */
export async function initRepo({
  defaultBranch = 'main',
  vm = null,
  onProgress
}: {defaultBranch?: string; vm?: VM | null; onProgress?: OnProgress} = {}): Promise<{fs: unknown; dir: string}> {
  if (typeof defaultBranch !== 'string' || !defaultBranch) throw new Error('Invalid default branch name');
  // Comes before the check for a repository, so it happens on every call, also when nothing has to
  // be made.
  await recoverTypedText();
  const found = {fs: getFs(), dir: REPO_DIR};
  if (await repoIsReadable()) return found;
  const {promises} = getFs();
  await promises.atomically(async () => {
    onProgress?.({phase: 'init', message: pageText(messages.init), completed: 0, total: 1});
    await promises.mkdir(REPO_DIR, {recursive: true});
    // Has to precede `git.init`, which would otherwise meet the old HEAD and config.
    await clearDamage(defaultBranch);
    await git.init({...here(), defaultBranch});
    // Without a `vm` this empty file is all that the first commit holds.
    await promises.writeFile(`${REPO_DIR}/.gitignore`, '');
    await git.add({...here(), filepath: '.gitignore'});
    if (vm) {
      onProgress?.({phase: 'snapshot', message: pageText(messages.snapshot), completed: 0, total: 1});
      await bringProject(vm, {onProgress});
      await stageAllChanges(onProgress);
    }
    await git.commit({...here(), message: pageText(messages.first), author: toGitAuthor(getDefaultAuthor())});
    // With a `vm` the tree has just been filled from the open project, so the tree's project is
    // noted; without one there is no such text, and the open project is taken.
    await noteHistory(promises, vm ? projectOfTree() : openProject());
  });
  return found;
}

/** Brings the index to what the working tree holds. Answers how many files that took. */
export async function stageAllChanges(onProgress?: OnProgress): Promise<number> {
  onProgress?.({phase: 'status', message: pageText(messages.status), completed: 0, total: 1});
  // Rows whose index already agrees with the working tree are left out. A deleted file has 0 in
  // the working tree and 1 in the index until its removal is staged, so deletions are included.
  return stageRows(
    (await readStatus()).filter(([, , workdir, stage]) => workdir !== stage),
    onProgress
  );
}

/**
 * The first test that fits decides. Head, working tree and index of 1, 2, 1 give "modified", and
 * 1, 2, 2 gives "staged". A new file stays "untracked" even when staged, as 0, 2, 2 meets the
 * second test before any other. An unchanged 1, 1, 1 fits none and is not listed.
 */
const descriptions: Array<[test: (row: StatusRow) => boolean, description: string]> = [
  [([, head, workdir, stage]) => head === 1 && workdir === 2 && stage === 1, 'modified'],
  [([, head, workdir]) => head === 0 && workdir === 2, 'untracked'],
  [([, head, , stage]) => head === 1 && (stage === 2 || stage === 3), 'staged'],
  [([, head, workdir]) => head === 1 && workdir === 0, 'deleted']
];

export interface FileChange {
  filepath: string;
  description: string;
}

/** What the open project has changed since the last commit. */
export async function getRepoChanges(vm: VM): Promise<FileChange[]> {
  if (!(await repoExists())) throw new Error('Repository not initialized');
  // The status looks at files, so the project has to be written to them first.
  await bringProject(vm);
  const rows = await readStatus(() => true);
  return rows.flatMap(row => {
    const found = descriptions.find(([test]) => test(row));
    return found ? [{filepath: row[0], description: found[1]}] : [];
  });
}

export interface CommitOptions {
  message: string;
  author?: Author | null;
  onProgress?: OnProgress;
}

/**
 * Takes `unknown` because callers may pass on unchecked input; a message of blanks alone is
 * refused, too.
 */
const checkMessage = (message: unknown): void => {
  if (typeof message !== 'string' || !message.trim()) throw new Error('Commit message is required');
};

/** Answers the new commit's id. With `onlyStaged` it takes what the user has chosen, else all that has changed. */
export async function commitProject({
  vm,
  onlyStaged = false,
  ...options
}: CommitOptions & {vm: VM; onlyStaged?: boolean}): Promise<string> {
  const {message, author, onProgress} = options;
  // Checked before `initRepo`, so that a missing message does not leave a new repository behind.
  checkMessage(message);
  if (!vm) throw new Error('VM is required');
  // Stands outside the chain below: its errors do not get the prefix of a failed commit.
  await initRepo({vm});
  return getFs()
    .promises.atomically(async () => {
      onProgress?.({phase: 'snapshot', message: pageText(messages.snapshot), completed: 0, total: 1});
      // A falsy answer means that the project was not brought into the tree. Going on without
      // asking would commit the text that lies there.
      if (!(await bringProject(vm, {onProgress}))) await replaceOtherText(vm);
      // Comes after the project is written and before anything is staged, so text with conflict
      // markers does not get into the index here. One conflict is enough to stop.
      const [conflict] = await findConflicts();
      if (conflict) throw new Error(`Still has conflict markers: ${conflict.shownPath}`);
      if (!onlyStaged) await stageAllChanges(onProgress);
      // Compares the index with the newest commit, not with the working tree: with `onlyStaged`,
      // changes that are not staged do not count.
      if (!(await readStatus()).some(([, head, , stage]) => head !== stage)) {
        throw new Error(onlyStaged ? 'No staged changes to commit' : 'No changes to commit');
      }
      return commitIndex({message, author, onProgress});
    })
    .catch(failed('Failed to commit'));
}

/** The working tree has text that may be another project's. Rejects when the user wants to keep it: nothing is committed. */
async function replaceOtherText(vm: VM): Promise<void> {
  if (!(await bringProject(vm, {mayAsk: true}))) throw new Error('Another project is being merged');
  // That text may have been staged, too.
  await stageRows((await readStatus()).filter(([, head, , stage]) => head !== stage));
}

/** Makes a commit of what is staged. */
export async function commitIndex({
  message,
  author,
  onProgress,
  parent,
  project = projectOfTree()
}: CommitOptions & {parent?: string[]; project?: OpenProject}): Promise<string> {
  // Remembered before the commit is made, so the name stays for later commits even if this one
  // fails.
  if (author) setDefaultAuthor(author);
  onProgress?.({phase: 'commit', message: pageText(messages.commit), completed: 1, total: 1});
  await noteHistory(getFs().promises, project);
  // `parent` is handed on only when given; otherwise isomorphic-git takes the commit at HEAD. A
  // merge needs to name its parents here.
  return git.commit({
    ...here(),
    message: message.trim(),
    author: toGitAuthor(author ?? getDefaultAuthor()),
    ...(parent && {parent})
  });
}

/** Git asks for a name. */
export const toGitAuthor = ({name, email}: Author): Author => ({name: name || 'User', email});

/** Commits what a project file holds, and leaves the open project and the working tree as they are. */
export async function commitSb3({
  sb3ArrayBuffer,
  ...options
}: CommitOptions & {sb3ArrayBuffer: ArrayBuffer}): Promise<string> {
  if (!(sb3ArrayBuffer instanceof ArrayBuffer)) throw new Error('Invalid SB3 buffer');
  checkMessage(options.message);
  // Without a `vm`, so a new repository starts with the empty `.gitignore` alone and the open
  // project stays out of it.
  await initRepo();
  const {promises} = getFs();
  return promises.atomically(async () => {
    // The copy leaves out `.git`, and so does the comparison at the end: the working tree goes
    // back to what it was, while the new commit and its objects remain.
    const before = await promises.copy(REPO_DIR, '.git');
    options.onProgress?.({phase: 'snapshot', message: pageText(messages.convert)});
    await writeProjectToPlinkenTree({sb3ArrayBuffer, fs: getFs(), dir: REPO_DIR, onProgress: options.onProgress});
    await stageAllChanges(options.onProgress);
    // The tree holds the file's project at this moment, so the default `projectOfTree()` is
    // replaced by the open project.
    const oid = await commitIndex({...options, project: openProject()});
    await promises.apply(REPO_DIR, await promises.changesIn(before, REPO_DIR, '.git'));
    return oid;
  });
}

export async function pickAndCommitSb3(options: CommitOptions): Promise<string> {
  // Closing the dialog without a choice ends in an error, not in a silent return, so callers have
  // to handle it.
  const file = await chooseFile('.sb,.sb2,.sb3,.json');
  if (!file) throw new Error('No file selected');
  return commitSb3({...options, sb3ArrayBuffer: await file.arrayBuffer()});
}

export interface RepoStatus {
  initialized: boolean;
  currentBranch: string | null;
  branches: string[];
  commits: ReadCommitResult[];
  changes: FileChange[];
}

export async function getRepoStatus(vm: VM): Promise<RepoStatus> {
  if (!(await repoExists())) {
    return {initialized: false, currentBranch: null, branches: [], commits: [], changes: []};
  }
  // The entries are awaited one after the other. The changes come last, and reading them also
  // writes the open project to the working tree, so asking for the status is not a mere read.
  return {
    initialized: true,
    currentBranch: await readCurrentBranch(),
    branches: await git.listBranches(here()),
    commits: await git.log({...here(), depth: 20}),
    changes: await getRepoChanges(vm)
  };
}
