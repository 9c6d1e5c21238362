/*
 * Recognizes failures of version control by the wording of their messages, and gives each a code
 * for the program, a text for the user, or both. `findFailure` goes through one ordered table and
 * returns the first entry that fits; where that has no code, a second pass looks for one.
 * `toGitError` takes the code from the result, and `localizeGitError` the text and, by
 * `hasDetail`, the decision to look up the reason after the colon as well. Whoever rewords a
 * message that is thrown must change its entry here too, or it is no longer recognized.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';
import type {GitErrorCode} from './git-error';

/** What messages of failures mean. Only those that users see have a text for them. */
interface Failure {
  /** Messages begin with it, or have one of the words in it. */
  starts?: string;
  /**
   * Counts only where `starts` is absent, and may match anywhere in the message. Each entry needs
   * one of the two. The patterns must not get the `g` flag: `test` would then remember its
   * position in these shared objects, and the same message could fit one time and fail the next.
   */
  has?: RegExp;
  /**
   * Left out where the beginning tells only which action failed, not why, as with “Failed to
   * push”. `findFailure` then tries to get it from the rest of the message. If that gives nothing
   * either, `toGitError` uses its fallback.
   */
  code?: GitErrorCode;
  /**
   * Without it `localizeGitError` returns its own fallback, by default the message as it came. The
   * general entry for “detached” is such a case: it gives a code and nothing to show.
   */
  text?: MessageDescriptor;
  /** After a colon comes the reason. */
  hasDetail?: boolean;
}

/**
 * Descriptors, not finished strings: they are translated by `pageText` when an error is shown, so
 * this table can be built as the module loads. Texts whose entry has `hasDetail` end without a
 * full stop, because a colon and the reason may follow: “Nothing was pulled: The server cannot be
 * reached. …”. Keep it so when you add one.
 */
const texts = defineMessages({
  notInitialized: {id: 'vn.git.error.notInitialized', defaultMessage: 'There is no Git repository yet.'},
  nothingStaged: {
    id: 'vn.git.error.nothingStaged',
    defaultMessage: 'Nothing is staged. Tick the files to commit in the list of changes, or press “Stage all”.'
  },
  noChanges: {id: 'vn.git.error.noChanges', defaultMessage: 'Nothing has changed since the last commit.'},
  noSnapshot: {id: 'vn.git.error.noSnapshot', defaultMessage: 'The project of this commit cannot be found.'},
  noBranchToPush: {
    id: 'vn.git.error.noBranchToPush',
    defaultMessage: 'There is no branch to push. Check one out first.'
  },
  noBranchToPull: {
    id: 'vn.git.error.noBranchToPull',
    defaultMessage: 'No branch is checked out that could take the changes.'
  },
  noUpstream: {
    id: 'vn.git.error.noUpstream',
    defaultMessage: 'The remote does not have this branch yet. Push it once, then it can be pulled.'
  },
  diverged: {
    id: 'vn.git.error.diverged',
    defaultMessage:
      'Both sides have new commits that the other lacks. Merge the remote branch on the “Branches” page, then push.'
  },
  noHead: {
    id: 'vn.git.error.noHead',
    defaultMessage: 'A branch needs a commit to start from. Initialize the repository or check out a commit first.'
  },
  deleteBranch: {id: 'vn.git.error.deleteBranch', defaultMessage: 'The branch could not be deleted'},
  save: {id: 'vn.git.error.save', defaultMessage: 'The project could not be saved'},
  restore: {id: 'vn.git.error.restore', defaultMessage: 'The version could not be loaded'},
  clone: {id: 'vn.git.error.clone', defaultMessage: 'The repository could not be cloned'},
  commit: {id: 'vn.git.error.commit', defaultMessage: 'Nothing was committed'},
  push: {id: 'vn.git.error.push', defaultMessage: 'Nothing was pushed'},
  pull: {id: 'vn.git.error.pull', defaultMessage: 'Nothing was pulled'},
  checkoutBranch: {id: 'vn.git.error.checkoutBranch', defaultMessage: 'The branch could not be checked out'},
  checkoutCommit: {id: 'vn.git.error.checkoutCommit', defaultMessage: 'The commit could not be checked out'},
  createBranch: {id: 'vn.git.error.createBranch', defaultMessage: 'The branch could not be created'},
  branchExists: {
    id: 'vn.git.error.branchExists',
    defaultMessage: 'There is a branch of this name already. Choose another name.'
  },
  branchName: {
    id: 'vn.git.error.branchName',
    defaultMessage: 'A branch can be named with letters from A to Z, digits, “.”, “_”, “-” and “/”.'
  },
  merge: {id: 'vn.git.error.merge', defaultMessage: 'Nothing was merged'},
  readSnapshot: {id: 'vn.git.error.readSnapshot', defaultMessage: 'The project of this commit could not be read'},
  deleteRepo: {id: 'vn.git.error.deleteRepo', defaultMessage: 'The repository could not be deleted'},
  path: {id: 'vn.git.error.path', defaultMessage: 'This is no path for a file.'},
  config: {id: 'vn.git.error.config', defaultMessage: 'This is no Git configuration file, or it is damaged.'},
  tooLarge: {id: 'vn.git.error.tooLarge', defaultMessage: 'This version has more files than any project.'},
  largeFiles: {id: 'vn.git.error.largeFiles', defaultMessage: 'This version has larger files than any project.'},
  otherMerge: {
    id: 'vn.git.error.otherMerge',
    defaultMessage: 'Another project’s merge waits in the source editor. Complete or abort it first.'
  },
  noMerge: {id: 'vn.git.error.noMerge', defaultMessage: 'No merge is in progress.'},
  noMessage: {id: 'vn.git.error.noMessage', defaultMessage: 'Say what has changed: a commit needs a message.'},
  detached: {
    id: 'vn.git.error.detached',
    defaultMessage: 'An old commit is checked out. Check out a branch before you undo a commit.'
  },
  noPrevious: {id: 'vn.git.error.noPrevious', defaultMessage: 'There is no earlier commit to go back to.'},
  undo: {id: 'vn.git.error.undo', defaultMessage: 'The commit could not be undone'},
  noProject: {id: 'vn.git.error.noProject', defaultMessage: 'Open a project first.'},
  initialize: {id: 'vn.git.error.initialize', defaultMessage: 'The repository could not be initialized'},
  notPlinken: {
    id: 'vn.git.error.notPlinken',
    defaultMessage: 'That repository is not a plinken project (no .plinken files found).'
  },
  markers: {
    id: 'vn.git.error.markers',
    defaultMessage: 'Two versions of some lines still stand side by side. Choose one of them in the source editor'
  },
  remoteExists: {
    id: 'vn.git.error.remoteExists',
    defaultMessage: 'There is a remote of this name already. Remove it first, or choose another name.'
  },
  name: {
    id: 'vn.git.error.name',
    defaultMessage: 'This name cannot be used. Take letters from A to Z, digits, “.”, “_” and “-”.'
  },
  address: {
    id: 'vn.git.error.address',
    defaultMessage: 'This is no address of a repository. They begin with “https://”.'
  },
  rejected: {
    id: 'vn.git.error.rejected',
    defaultMessage: 'The remote has commits that are not here yet. Pull first, then push again.'
  },
  auth: {
    id: 'vn.git.error.auth',
    defaultMessage:
      'The server did not accept the login (401). Check the access token on the “Remote” page and the author name in the settings.'
  },
  forbidden: {
    id: 'vn.git.error.forbidden',
    defaultMessage: 'The server refuses this (403). The token may lack the right to this repository.'
  },
  notFound: {
    id: 'vn.git.error.notFound',
    defaultMessage: 'Nothing was found there (404). Check the address; a private repository needs an access token.'
  },
  network: {
    id: 'vn.git.error.network',
    defaultMessage: 'The server cannot be reached. Check the address and the connection; nothing was lost.'
  }
});

/**
 * The order decides, since the first entry that fits wins. Exact beginnings come before the loose
 * words at the end; otherwise “Project snapshot not found” would count as a 404, for it contains
 * “not found”. For the same reason the pattern for a branch that already exists stands before
 * “Failed to create branch”, which would give only the general text. Among the last entries the
 * order matters too: a message with both “401” and “not found” gets `AUTH`. Put a new entry before
 * every wider one that would also fit its message.
 */
const failures: readonly Failure[] = [
  {starts: 'Repository not initialized', code: 'NOT_INITIALIZED', text: texts.notInitialized},
  {starts: 'No staged changes to commit', code: 'NO_CHANGES', text: texts.nothingStaged},
  {starts: 'No changes to commit', code: 'NO_CHANGES', text: texts.noChanges},
  {starts: 'Project snapshot not found', code: 'SNAPSHOT_MISSING', text: texts.noSnapshot},
  {starts: 'No branch to push', code: 'NO_BRANCH', text: texts.noBranchToPush},
  {starts: 'No branch checked out to pull into', code: 'NO_BRANCH', text: texts.noBranchToPull},
  {starts: 'No upstream branch', code: 'NO_UPSTREAM', text: texts.noUpstream},
  {starts: 'Diverged branches', code: 'DIVERGED', text: texts.diverged},
  {starts: 'No previous commit', code: 'NO_PREVIOUS_COMMIT', text: texts.noPrevious},
  {starts: 'Cannot undo commit while detached', code: 'DETACHED_HEAD', text: texts.detached},
  {starts: 'Invalid branch name', code: 'INVALID_NAME', text: texts.branchName},
  {starts: 'Invalid workspace path', code: 'INVALID_NAME', text: texts.path},
  {starts: 'Cannot create branch: HEAD is missing', text: texts.noHead},
  {starts: 'Cannot delete branch', text: texts.deleteBranch},
  {starts: 'Failed to delete branch', text: texts.deleteBranch},
  {starts: 'Failed to save project', text: texts.save, hasDetail: true},
  {starts: 'Failed to restore project', text: texts.restore, hasDetail: true},
  {starts: 'Failed to clone', text: texts.clone, hasDetail: true},
  {starts: 'Failed to commit', text: texts.commit, hasDetail: true},
  {starts: 'Failed to push', text: texts.push, hasDetail: true},
  {starts: 'Failed to pull', text: texts.pull, hasDetail: true},
  {starts: 'Failed to checkout branch', text: texts.checkoutBranch, hasDetail: true},
  {starts: 'Failed to checkout commit', text: texts.checkoutCommit, hasDetail: true},
  {has: /create branch at .* already exists/, text: texts.branchExists},
  {starts: 'Failed to create branch', text: texts.createBranch, hasDetail: true},
  {starts: 'Failed to merge', text: texts.merge, hasDetail: true},
  {starts: 'Failed to read snapshot at commit', text: texts.readSnapshot, hasDetail: true},
  {starts: 'Failed to delete repo', text: texts.deleteRepo},
  {starts: 'Invalid git configuration file', text: texts.config},
  {starts: 'Too many files in a version', text: texts.tooLarge},
  {starts: 'Too large files in a version', text: texts.largeFiles},
  {starts: 'Another project is being merged', text: texts.otherMerge},
  {starts: 'No merge in progress', text: texts.noMerge},
  {starts: 'Commit message is required', text: texts.noMessage},
  {starts: 'Failed to undo commit', text: texts.undo},
  {starts: 'VM is required', text: texts.noProject},
  {starts: 'VM not provided', text: texts.noProject},
  {starts: 'Failed to initialize', text: texts.initialize},
  {starts: 'Still has conflict markers', text: texts.markers, hasDetail: true},
  {starts: 'Failed to create remote', text: texts.remoteExists},
  {has: /invalid git reference/, code: 'INVALID_NAME', text: texts.name},
  {has: /Cannot parse remote URL|unrecognized transport protocol|requires a "url" parameter/, text: texts.address},
  {has: /not a plinken project/i, code: 'NOT_PLINKEN', text: texts.notPlinken},
  {has: /detached/i, code: 'DETACHED_HEAD'},
  {has: /non-fast-forward|not a (simple )?fast-forward|rejected/i, code: 'NON_FAST_FORWARD', text: texts.rejected},
  {has: /401|unauthorized|authentication/i, code: 'AUTH', text: texts.auth},
  {has: /403|forbidden/i, code: 'FORBIDDEN', text: texts.forbidden},
  {has: /404|not found/i, code: 'NOT_FOUND', text: texts.notFound},
  {has: /cors|failed to fetch|networkerror|network error/i, code: 'NETWORK', text: texts.network}
];

/**
 * A beginning is compared exactly, with upper and lower case and without trimming, so “failed to
 * push” does not fit “Failed to push”. With `has`, case matters unless the pattern carries the `i`
 * flag. The assertion relies on every entry without `starts` having a pattern; one with neither
 * would throw here, for any message that gets as far as it.
 */
const fits = ({starts, has}: Failure, message: string): boolean =>
  starts === undefined ? has!.test(message) : message.startsWith(starts);

/** The first that fits and, for what a message wraps without having a code of its own, the code of the reason. */
export function findFailure(message: string): Failure | undefined {
  // “Failed to push: 401 Unauthorized” stops at the entry for “Failed to push”, which has a text
  // but no code. The entry for 401 would fit as well, but stands further down, so the user's text
  // still names the action that failed.
  const found = failures.find(failure => fits(failure, message));
  // Undefined means that nothing fits, and both callers then use their fallback. An entry with a
  // code is returned as it stands in the table, not as a copy, so callers must only read it.
  if (!found || found.code) return found;
  // The second search covers the whole message again but skips entries without a code, so the
  // words of a `has` pattern can be found behind the wrapper's own beginning. For “Failed to push:
  // 401 Unauthorized” it reaches `AUTH`, and the result has that code with the text and
  // `hasDetail` of the push entry. `localizeGitError` then looks up “401 Unauthorized” by itself
  // for the second half of its sentence. The spread makes a new object, since writing the code
  // into `found` would keep it in the table for all later messages. The code stays undefined if no
  // entry with one fits.
  return {...found, code: failures.find(failure => failure.code && fits(failure, message))?.code};
}
