import {defineMessages} from 'react-intl';
import type {Store} from 'redux';
import {guiLog} from '../../ui/desktop/gui-log';
import {pageText} from '../../ui/locales/page-text';
import {isOpen, openProject, type OpenProject} from '../base/open-project';
import type {AppState} from '../base/reducers/app-state';
import {showToast} from '../base/reducers/toast';
import {hasEmbeddedFiles, openProjectArchive} from './history-in-file';
import {projectServices} from './project-services';

const messages = defineMessages({
  repoPreserved: {
    id: 'vn.git.notice.repoPreserved',
    defaultMessage: 'This project brings no Git repository. The one in the editor is kept.'
  },
  damaged: {
    id: 'vn.git.notice.damaged',
    defaultMessage: 'The Git history in this file is damaged. The project itself is complete.'
  },
  incomplete: {
    id: 'vn.git.notice.incomplete',
    defaultMessage:
      'Some files of earlier versions are missing from the Git history in this file. The project itself is complete.'
  }
});

// Without a value: each would hold the one before, with all that was read.
let restoring: Promise<void> = Promise.resolve();
let reading: Promise<void> = Promise.resolve();

/** Settles when the editor has the repository of the shown project. */
export const whenRestored = (): Promise<void> => restoring;

/**
 * Reads the repository of the shown project: after that has come, and before that of the next one takes its place. Whoever goes on
 * when all is read calls `release`.
 */
export function whileRepositoryStays<T>(read: (release: () => void) => Promise<T>): Promise<T> {
  let release = (): void => {};
  const released = new Promise<void>(resolve => {
    release = resolve;
  });
  const done = restoring.then(() => read(release));
  reading = Promise.allSettled([reading, Promise.race([released, done])]).then(() => {});
  return done;
}

/**
 * To be called when a project from a file is shown. A repository that came in the file takes the place of the editor's; a
 * failure costs only the history.
 */
export function restoreRepository(store: Store<AppState>, file: ArrayBuffer | Uint8Array): Promise<void> {
  const project = openProject();
  const restored = reading.then(() => restore(store, file, project));
  restoring = Promise.all([restoring, restored]).then(() => {});
  return restored;
}

async function restore(
  {dispatch, getState}: Store<AppState>,
  file: ArrayBuffer | Uint8Array,
  project: OpenProject
): Promise<void> {
  if (!projectServices.versionControl) return;
  try {
    const input = await openProjectArchive(file);
    if (!(await hasEmbeddedFiles(input)) && !(await projectServices.mayHaveRepository?.())) return;
    const git = await projectServices.versionControl();
    const {imported, reason} = await git.importRepo({input, project, policy: 'preserve'});
    if (!isOpen(project)) return;
    if (imported) await git.refreshRepository({vm: getState().scratchGui.vm});
    // Also without one in the file: the project may have its history elsewhere.
    await git.refreshHistory();
    if (imported) {
      if (reason === 'incomplete') dispatch(showToast(pageText(messages.incomplete), 'warning', 'bottom-right'));
    } else if (reason === 'failed') {
      dispatch(showToast(pageText(messages.damaged), 'warning', 'bottom-right'));
    } else if (await git.hasOthersHistory()) {
      dispatch(showToast(pageText(messages.repoPreserved), 'info', 'bottom-right'));
    }
  } catch (error) {
    // The user may have wanted to keep the present one.
    if ((error as Error).name !== 'AbortError') guiLog.error('Failed to restore embedded git history:', error);
  }
}
