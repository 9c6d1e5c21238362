/*
 * Turns whatever a failed operation has thrown into a readable reason and puts it behind the text
 * of a catalogued alert. The raw error goes to the log first, since the alert may show only a
 * translation of it.
 */
import type {MessageDescriptor} from 'react-intl';
import type {Dispatch} from 'redux';
import {isStorageFull} from '../../common/error-text';
import {guiLog} from '../../ui/desktop/gui-log';
import {pageText} from '../../ui/locales/page-text';
import {alertCatalogue} from '../base/alerts/catalogue';
import {showAlert, showTimedAlert} from '../base/reducers/alerts';

const messages = {
  refused: {id: 'gui.alerts.serverRefused', defaultMessage: 'The server answered with the error {status}.'},
  protected: {id: 'vn.alerts.fileProtected', defaultMessage: 'The file is write-protected.'},
  noFolder: {id: 'vn.alerts.folderMissing', defaultMessage: 'Its folder is no longer there.'},
  diskFull: {id: 'vn.alerts.diskFull', defaultMessage: 'The disk is full.'}
};
/** What the system's codes mean when a file is written. */
const fileErrors: Readonly<Record<string, MessageDescriptor>> = {
  EACCES: messages.protected,
  EPERM: messages.protected,
  EROFS: messages.protected,
  ENOENT: messages.noFolder,
  ENOSPC: messages.diskFull,
  EDQUOT: messages.diskFull
};

/** Shows the alert with the reason behind its text. */
export function showFailure(dispatch: Dispatch, alertId: string, error: unknown): void {
  guiLog.error(`${alertId}:`, error);
  const entry = alertCatalogue.find(candidate => candidate.alertId === alertId);
  const text = entry ? pageText(entry.content) : '';
  const reason = reasonOf(error);
  // A text "Not saved" with a full disk gives "Not saved: The disk is full."; one that ends as a
  // sentence gets no colon. If either part is empty, the other stands alone.
  const message = text && reason ? `${text}${isSentence(text) ? '' : ':'} ${reason}` : text || reason;
  if (entry?.maxDisplaySecs) showTimedAlert(dispatch, alertId, {message});
  else dispatch(showAlert(alertId, {message}));
}

const isSentence = (text: string): boolean => /[.!?。！？]$/.test(text);

/**
 * Goes from the specific to the general: a number, full storage, a system code, then the error's
 * own words. Anything else gives an empty string, so that the alert keeps its plain text.
 */
function reasonOf(error: unknown): string {
  // The server's status.
  if (typeof error === 'number') return pageText(messages.refused, {status: error});
  if (isStorageFull(error)) return pageText(messages.diskFull);
  const text = error instanceof Error ? error.message : typeof error === 'string' ? error : '';
  // "EROFS: read-only file system" gives EROFS. Without such a beginning the code is empty,
  // matches no entry, and the message itself is used.
  const [, code = ''] = /^(E[A-Z]+): /.exec(text) ?? [];
  if (Object.hasOwn(fileErrors, code)) return pageText(fileErrors[code]);
  return text && !isSentence(text) ? `${text}.` : text;
}
