/*
 * Counts the commits that a step would cut off from everything that stays, and asks the user
 * before they go. Each question gathers two lists of commit ids, the heads at stake and the heads
 * that remain, and walks the parents from both. With nothing to lose it resolves without a dialog;
 * a refusal comes as a rejection, so callers have to await it before they change anything. What
 * was last written to SAVED_HEADS counts as remaining only when the whole history is replaced.
 */
import {defineMessages} from 'react-intl';
import {pageText} from '../../../../ui/locales/page-text';
import {showConfirm} from '../../../base/dialogs/simple-dialogs';
import {givenUp} from '../errors/given-up';
import {readHeadList} from '../files/heads';
import {SAVED_HEADS} from '../files/places';
import {getFs, git, here, readHead} from './repository';

const messages = defineMessages({
  title: {id: 'vn.git.replaceHistory.title', defaultMessage: 'Replace the history?'},
  one: {
    id: 'vn.git.replaceHistory.one',
    defaultMessage: 'The history in the editor has a commit that is in no file and on no remote.'
  },
  many: {
    id: 'vn.git.replaceHistory.many',
    defaultMessage: 'The history in the editor has {count} commits that are in no file and on no remote.'
  },
  yes: {id: 'vn.git.replaceHistory.yes', defaultMessage: 'Replace it'},
  no: {id: 'vn.git.replaceHistory.no', defaultMessage: 'Keep it'},
  deleteTitle: {id: 'vn.git.deleteBranch.title', defaultMessage: 'Delete the branch?'},
  deleteOne: {
    id: 'vn.git.deleteBranch.one',
    defaultMessage: 'The branch {branch} has a commit that is on no other branch. It would be lost.'
  },
  deleteMany: {
    id: 'vn.git.deleteBranch.many',
    defaultMessage: 'The branch {branch} has {count} commits that are on no other branch. They would be lost.'
  },
  deleteYes: {id: 'vn.git.deleteBranch.yes', defaultMessage: 'Delete it'},
  leaveTitle: {id: 'vn.git.leaveCommits.title', defaultMessage: 'Leave commits behind?'},
  leaveOne: {
    id: 'vn.git.leaveCommits.one',
    defaultMessage: 'The commit that you made here is on no branch. To keep it, create a branch first.'
  },
  leaveMany: {
    id: 'vn.git.leaveCommits.many',
    defaultMessage: 'The {count} commits that you made here are on no branch. To keep them, create a branch first.'
  },
  leaveYes: {id: 'vn.git.leaveCommits.yes', defaultMessage: 'Leave without them'},
  leaveNo: {id: 'vn.git.leaveCommits.no', defaultMessage: 'Stay here'}
});

/**
 * A list of one id, or an empty one for a ref that cannot be resolved, so that callers can flatten
 * the results and such refs drop out.
 */
const resolve = async (ref: string): Promise<string[]> =>
  git.resolveRef({...here(), ref}).then(
    oid => [oid],
    () => []
  );

async function branchHeads(except?: string): Promise<string[]> {
  const names = (await git.listBranches(here())).filter(name => name !== except);
  return (await Promise.all(names.map(name => resolve(`refs/heads/${name}`)))).flat();
}

const currentHead = async (): Promise<string[]> => [await readHead()].filter(oid => oid !== null);

/**
 * HEAD counts even when its branch is the excepted one. An id may be in the list twice, which does
 * no harm to the count.
 */
export const localHeads = async (except?: string): Promise<string[]> => [
  ...(await branchHeads(except)),
  ...(await currentHead())
];

async function remoteHeads(): Promise<string[]> {
  // When the remote refs cannot be listed, no commit counts as being on a remote: that leads to a
  // question too many rather than to a silent loss.
  const refs = await git.listRefs({...here(), filepath: 'refs/remotes'}).catch(() => []);
  return (await Promise.all(refs.map(ref => resolve(`refs/remotes/${ref}`)))).flat();
}

/** To be called when a project file with this repository in it has been written, or opened. */
export async function rememberSavedHeads(heads: string[]): Promise<void> {
  // Replaces the former list as a whole, so `heads` has to name all that the file holds.
  await getFs().promises.writeFile(SAVED_HEADS, JSON.stringify(heads));
}

/** How many commits can be reached from the first ones but from none of the others. */
async function countOnlyIn(heads: string[], others: string[]): Promise<number> {
  // A commit that cannot be read has no parents here, so the walk ends there instead of failing.
  // Heads passed in from another repository need not exist in this one.
  const parentsOf = async (oid: string): Promise<string[]> =>
    git.readCommit({...here(), oid}).then(
      ({commit}) => commit.parent,
      () => []
    );
  // Adds what it visits to `known` and counts only what was not in there. A commit reached by both
  // sides of a merge therefore counts once.
  const reach = async (from: string[], known: Set<string>): Promise<number> => {
    const waiting = [...from];
    let count = 0;
    for (let oid = waiting.pop(); oid; oid = waiting.pop()) {
      if (known.has(oid)) continue;
      known.add(oid);
      count++;
      waiting.push(...(await parentsOf(oid)));
    }
    return count;
  };
  const known = new Set<string>();
  // Nearly always there is nothing to lose, and then no history has to be read.
  if (heads.every(head => others.includes(head))) return 0;
  // Has to be finished before the heads are walked, since it fills `known`. With A, B and C in a
  // row, C the newest, others [A] leave A known; from [C] the walk then counts C and B, stops at A
  // and gives 2.
  await reach(others, known);
  return reach(heads, known);
}

/** Commits that are nowhere but here. */
export async function countUnsavedCommits(alsoIn: string[] = []): Promise<number> {
  const saved = await readHeadList(getFs().promises, SAVED_HEADS);
  return countOnlyIn(await localHeads(), [...(await remoteHeads()), ...saved, ...alsoIn]);
}

/**
 * A branch that does not resolve has no heads and gives 0. So does one whose tip is also HEAD,
 * since that still leads to the commits.
 */
const countCommitsOnlyOn = async (branch: string): Promise<number> =>
  countOnlyIn(await resolve(`refs/heads/${branch}`), [...(await localHeads(branch)), ...(await remoteHeads())]);

/**
 * To be asked before another repository takes the place of this one, which has these heads. Rejects when the user wants to keep
 * it.
 */
export async function askToReplaceHistory(next: string[] = []): Promise<void> {
  const count = await countUnsavedCommits(next);
  if (!count) return;
  const answers = {yes: pageText(messages.yes), no: pageText(messages.no), deletes: true};
  const question = pageText(count === 1 ? messages.one : messages.many, {count});
  if (!(await showConfirm(pageText(messages.title), question, answers))) throw givenUp();
}

/** To be asked before another commit is checked out. Rejects when the user wants to keep what only HEAD leads to. */
export async function askToLeaveCommits(next: string): Promise<void> {
  // HEAD must not be among the others here, or the count would be 0 every time. When HEAD is at
  // the tip of a branch nothing is asked, and commits that `next` itself leads to are not left
  // behind.
  const count = await countOnlyIn(await currentHead(), [...(await branchHeads()), next, ...(await remoteHeads())]);
  if (!count) return;
  const answers = {yes: pageText(messages.leaveYes), no: pageText(messages.leaveNo), deletes: true};
  const question = pageText(count === 1 ? messages.leaveOne : messages.leaveMany, {count});
  if (!(await showConfirm(pageText(messages.leaveTitle), question, answers))) throw givenUp();
}

/** Rejects when the user wants to keep the branch. */
export async function askToDeleteBranch(branch: string): Promise<void> {
  const count = await countCommitsOnlyOn(branch);
  if (!count) return;
  const answers = {yes: pageText(messages.deleteYes), no: pageText(messages.no), deletes: true};
  const question = pageText(count === 1 ? messages.deleteOne : messages.deleteMany, {branch, count});
  if (!(await showConfirm(pageText(messages.deleteTitle), question, answers))) throw givenUp();
}
