import {defineMessages} from 'react-intl';
import type {Store} from 'redux';
import {failureText} from '../../../ui/accounts/accounts-client';
import {hasAccounts} from '../../../ui/accounts/service';
import {pageText} from '../../../ui/locales/page-text';
import type {SaveWishes} from '../../base/commands/operations';
import {openText} from '../../base/open-text';
import {showFailure} from '../../opening-and-saving/show-failure';
import type {FileOperations} from '../../opening-and-saving/save-to-file';
import {closeAlertById, showTimedAlert} from '../../base/reducers/alerts';
import type {AppState} from '../../base/reducers/app-state';
import {setProjectChanged, setProjectUnchanged} from '../../base/reducers/editor/project-changed';
import {getCurrentProject, getSaveAction, type SaveAction} from '../../opening-and-saving/current-project';
import {platformApi} from './platform-api';
import {saveToPlatform, type SaveResult} from './platform-save';
import {openShareWindow} from './share-request';

const messages = defineMessages({
  changedSince: {
    id: 'vn.share.changedSince',
    defaultMessage: 'Saved. What you have changed since is not on Ovelt yet.'
  },
  unreachable: {
    id: 'vn.share.unreachable',
    defaultMessage: 'Ovelt does not answer. Check your connection, then try again: your project is still here.'
  }
});

/** What the user reads when the platform has not done something. */
export const platformFailure = (error: unknown): string => failureText(error, pageText(messages.unreachable));

/**
 * A project of the platform is saved there, and into its file if it has one; any other, and what nobody may remix, into
 * its file.
 */
export async function saveSmart(store: Store<AppState>, file: FileOperations, wishes?: SaveWishes): Promise<boolean> {
  const {talvo, zp} = store.getState().scratchGui;
  const project = hasAccounts && talvo.username ? getCurrentProject() : null;
  // By itself a project is saved in one place only.
  if (!project || !getSaveAction(project, true) || (wishes?.isQuiet && zp.fileHandle)) return file.smartSave(wishes);
  if (wishes?.isQuiet) return project.isOwner !== false && updateQuietly(store);
  // A quiet save leaves out what was typed as text.
  await openText()?.apply();
  const isWritten = zp.fileHandle ? await file.saveToLastFile!({isQuiet: true}) : true;
  const isUpdated = project.isOwner === false ? askToSave(store, 'remix') : await update(store);
  return isWritten && isUpdated;
}

/** Nobody has asked for it, so nobody is asked anything. */
async function updateQuietly(store: Store<AppState>): Promise<boolean> {
  if (await mustAgree()) return false;
  try {
    noteSaved(store, await saveToPlatform({vm: store.getState().scratchGui.vm, updateOnly: true}));
    return true;
  } catch (error) {
    showFailure(store.dispatch, 'savingError', new Error(platformFailure(error), {cause: error}));
    return false;
  }
}

async function update(store: Store<AppState>): Promise<boolean> {
  const {vm} = store.getState().scratchGui;
  showTimedAlert(store.dispatch, 'saving');
  if (await mustAgree()) {
    store.dispatch(closeAlertById('saving'));
    return askToSave(store, 'update');
  }
  try {
    const result = await saveToPlatform({vm, updateOnly: true});
    noteSaved(store, result);
    if (result.isCurrent) showTimedAlert(store.dispatch, 'saveSuccess');
    else showTimedAlert(store.dispatch, 'zpSavedBeforeChanges', {message: pageText(messages.changedSince)});
    return true;
  } catch (error) {
    store.dispatch(closeAlertById('saving'));
    // Of another user, who has signed in meanwhile, it would be a new project.
    return askToSave(store, getSaveAction(getCurrentProject(), true) ?? 'update', error as Error);
  }
}

/** A service that does not answer will say so when the project comes. */
export async function mustAgree(): Promise<{version: number; text: string} | null> {
  const answer = await platformApi.agreement().catch(() => null);
  const {version = 0, accepted, text = ''} = answer?.agreement ?? {};
  return version > 0 && accepted !== true ? {version, text} : null;
}

/** Opens the window that saves the project once the user has looked at it. */
export function askToSave(store: Store<AppState>, action: SaveAction, initialError?: Error): false {
  const {projectTitle, projectChanged} = store.getState().scratchGui;
  // Its file may be up to date; the platform is not.
  if (initialError && !projectChanged) store.dispatch(setProjectChanged());
  openShareWindow(store, {
    action,
    initialTitle: projectTitle,
    initialError,
    onPublished: result => noteSaved(store, result)
  });
  return false;
}

function noteSaved({dispatch}: Store<AppState>, {isCurrent}: SaveResult): void {
  dispatch(isCurrent ? setProjectUnchanged() : setProjectChanged());
}
