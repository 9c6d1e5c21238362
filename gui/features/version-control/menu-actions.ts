/*
 * Runs commit, push and pull for the open editor and tells the user how each ends. All three pass
 * their git call to one shared runner, which shows an alert while the work lasts, then swaps it
 * for a success alert or for a toast with the localized error. Commit first needs a message from a
 * prompt; push and pull start at once, with a remote if one is given.
 */
import type {Store} from 'redux';
import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import type {Editor} from '../../base/commands/command';
import {showPrompt, whileOpen} from '../../base/dialogs/simple-dialogs';
import {closeAlertById, showTimedAlert} from '../../base/reducers/alerts';
import type {AppState} from '../../base/reducers/app-state';
import {showToast} from '../../base/reducers/toast';
import {getDefaultAuthor} from './history/author';
import {signIn} from './remotes/credentials';
import {localizeGitError, toGitError} from './errors/git-error';
import * as git from './store';

const messages = {
  commit: {id: 'vn.menuBar.gitCommit.title', defaultMessage: 'Commit'},
  message: {id: 'vn.menuBar.gitCommit.prompt', defaultMessage: 'Commit message'}
};

/** Says that it runs, and how it has ended. */
async function run(
  {dispatch}: Store<AppState>,
  alert: 'gitCommit' | 'gitPush' | 'gitPull',
  work: () => Promise<unknown>
): Promise<void> {
  const running = {gitCommit: 'gitCommitting', gitPush: 'gitPushing', gitPull: 'gitPulling'}[alert];
  showTimedAlert(dispatch, running);
  try {
    await work();
    showTimedAlert(dispatch, `${alert}Success`);
  } catch (error) {
    // Closed before the check for ABORTED, so that a command the user gave up leaves no running
    // alert behind. Such a command ends here without a log entry or a toast.
    dispatch(closeAlertById(running));
    const {code, message} = toGitError(error);
    if (code === 'ABORTED') return;
    guiLog.error('Git command failed:', error);
    dispatch(showToast(localizeGitError(message), 'error', 'bottom-right'));
  }
}

export async function commit({vm, store}: Editor): Promise<void> {
  const message = (await showPrompt(pageText(messages.commit), pageText(messages.message), '', whileOpen(vm)))?.trim();
  // A missing answer and one of nothing but spaces both stop here, before any alert is shown.
  if (!message) return;
  await run(store, 'gitCommit', () => git.commit({vm, message, author: getDefaultAuthor(), all: true}));
}

export const push = ({vm, store}: Editor, remote?: string): Promise<void> =>
  run(store, 'gitPush', () => git.pushBranch({vm, remote, onAuth: signIn()}));

export const pull = ({vm, store}: Editor, remote?: string): Promise<void> => {
  // Read before the pull begins, so the restore point bears the title the project had when the
  // user asked.
  const {projectTitle} = store.getState().scratchGui;
  return run(store, 'gitPull', () => git.pullBranch({vm, remote, onAuth: signIn(), restorePointLabel: projectTitle}));
};
