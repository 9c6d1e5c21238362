/*
 * Keeps the editor's alerts as one slice of the store, in the order they were raised. Raising one
 * looks up its id in a catalogue and appends a record built from the entry found there; an id that
 * is not found changes nothing. Popup and inline alerts share the one list, and the two filters at
 * the end tell them apart by `alertType`. Closing by position counts among the popups alone, so
 * whoever draws them must number them through `popupAlerts`.
 */
import type {MessageDescriptor} from 'react-intl';
import type {Dispatch} from 'redux';
import {alertCatalogue, type AlertKind, type AlertLevel} from '../alerts/catalogue';
import {connectableExtensions} from '../extension-catalogue/connectable-extensions';
import {reducerTable, without} from './reducer-table';

export interface AlertRecord {
  alertId?: string;
  alertType: AlertKind;
  level: AlertLevel;
  content?: MessageDescriptor;
  /** In place of the catalogue's text. */
  message?: string;
  closeButton?: boolean;
  iconURL?: string;
  iconSpinner?: boolean;
  showDownload?: boolean;
  showSaveNow?: boolean;
  showReconnect?: boolean;
  extensionId?: string;
  extensionName?: MessageDescriptor | string;
}
export interface AlertsState {
  visible: boolean;
  alertsList: AlertRecord[];
}
export const initialState: AlertsState = {visible: true, alertsList: []};

const SHOW_ALERT = 'scratch-gui/alerts/SHOW_ALERT';
const SHOW_EXTENSION_ALERT = 'scratch-gui/alerts/SHOW_EXTENSION_ALERT';
const CLOSE_EXTENSION_ALERTS = 'scratch-gui/alerts/CLOSE_EXTENSION_ALERTS';
const CLOSE_ALERT = 'scratch-gui/alerts/CLOSE_ALERT';
const CLOSE_ALERT_WITH_ID = 'scratch-gui/alerts/CLOSE_ALERT_WITH_ID';
const CLOSE_ALERTS_WITH_ID = 'scratch-gui/alerts/CLOSE_ALERTS_WITH_ID';

/**
 * Compares by identity, so another alert with the same id stays. Without an alert the old state
 * object comes back, and subscribers see no change.
 */
const remove = (state: AlertsState, alert: AlertRecord | undefined): AlertsState =>
  alert ? {...state, alertsList: state.alertsList.filter(other => other !== alert)} : state;

export default reducerTable(initialState, {
  [SHOW_ALERT]: (state, {alertId, data}) => {
    const entry = alertCatalogue.find(candidate => candidate.alertId === alertId);
    if (!entry) return state;
    // An entry's `clearList` names the alerts that the new one replaces. Without that list all
    // stay, so the same alert can stand here twice.
    const kept = state.alertsList.filter(alert => !entry.clearList?.includes(alert.alertId ?? ''));
    // The two fields left out steer the raising and the closing, and the record has no use for
    // them. An entry without a type becomes 'STANDARD', which counts as a popup.
    const raised: AlertRecord = {
      ...without(entry, 'clearList', 'maxDisplaySecs'),
      alertType: entry.alertType ?? 'STANDARD',
      ...(data?.message && {message: data.message})
    };
    return {...state, alertsList: [...kept, raised]};
  },
  [SHOW_EXTENSION_ALERT]: (state, {data}) => {
    const extension = connectableExtensions.get(data.extensionId);
    if (!extension) return state;
    // Has no `alertId`: it is closed through its extension or by position.
    const raised: AlertRecord = {
      alertType: 'EXTENSION',
      closeButton: true,
      extensionId: data.extensionId,
      extensionName: extension.name,
      iconURL: extension.connectionSmallIconURL,
      level: 'warn',
      showReconnect: true
    };
    return {...state, alertsList: [...state.alertsList, raised]};
  },
  [CLOSE_EXTENSION_ALERTS]: (state, {extensionId}) => ({
    ...state,
    alertsList: state.alertsList.filter(alert => alert.extensionId !== extensionId)
  }),
  // With an inline alert first and two popups after it, index 1 means the third record. An index
  // past the end finds nothing and changes nothing.
  [CLOSE_ALERT]: (state, {index}) => remove(state, popupAlerts(state.alertsList)[index]),
  // Only the first match goes, which is the oldest.
  [CLOSE_ALERT_WITH_ID]: (state, {alertId}) =>
    remove(
      state,
      state.alertsList.find(alert => alert.alertId === alertId)
    ),
  [CLOSE_ALERTS_WITH_ID]: (state, {alertId}) => ({
    ...state,
    alertsList: state.alertsList.filter(alert => alert.alertId !== alertId)
  })
});

export const showAlert = (alertId: string, data?: {message?: string}) => ({type: SHOW_ALERT, alertId, data});
/** After the connection to a peripheral was lost. */
export const showExtensionAlert = (data: {extensionId: string}) => ({type: SHOW_EXTENSION_ALERT, data});
/** Once it is connected again. */
export const closeExtensionAlerts = (extensionId: string) => ({type: CLOSE_EXTENSION_ALERTS, extensionId});
/** By its position among the popup alerts. */
export const closeAlertAt = (index: number) => ({type: CLOSE_ALERT, index});
export const closeAlertById = (alertId: string) => ({type: CLOSE_ALERT_WITH_ID, alertId});

/** Closes the alert again after the time that the catalogue gives it, if any. */
export function showTimedAlert(dispatch: Dispatch, alertId: string, data?: {message?: string}): void {
  const entry = alertCatalogue.find(candidate => candidate.alertId === alertId);
  if (!entry) return;
  dispatch(showAlert(alertId, data));
  if (entry.maxDisplaySecs) {
    // The catalogue counts in seconds, the timer in milliseconds: 3 becomes 3000.
    setTimeout(() => dispatch({type: CLOSE_ALERTS_WITH_ID, alertId}), entry.maxDisplaySecs * 1000);
  }
}

export const popupAlerts = (list: readonly AlertRecord[]): AlertRecord[] =>
  list.filter(alert => alert.alertType !== 'INLINE');
export const inlineAlerts = (list: readonly AlertRecord[]): AlertRecord[] =>
  list.filter(alert => alert.alertType === 'INLINE');
