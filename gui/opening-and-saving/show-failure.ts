import type {Dispatch} from 'redux';
import {guiLog} from '../../ui/desktop/gui-log';
import {pageText} from '../../ui/locales/page-text';
import {alertCatalogue} from '../lib/alert-catalogue';
import {showAlert, showTimedAlert} from '../reducers/alerts';

const messages = {
  refused: {id: 'gui.alerts.serverRefused', defaultMessage: 'The server answered with the error {status}.'}
};

/** Shows the alert with the reason behind its text, as the system, the disk or the server gave it. */
export function showFailure(dispatch: Dispatch, alertId: string, error: unknown): void {
  guiLog.error(`${alertId}:`, error);
  const entry = alertCatalogue.find(candidate => candidate.alertId === alertId);
  const message = [entry && pageText(entry.content), reasonOf(error)].filter(Boolean).join(' ');
  if (entry?.maxDisplaySecs) showTimedAlert(dispatch, alertId, {message});
  else dispatch(showAlert(alertId, {message}));
}

function reasonOf(error: unknown): string {
  // The server's status.
  if (typeof error === 'number') return pageText(messages.refused, {status: error});
  const text = error instanceof Error ? error.message : typeof error === 'string' ? error : '';
  return text && !/[.!?。！？]$/.test(text) ? `${text}.` : text;
}
