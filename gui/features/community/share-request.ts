import {defineMessages} from 'react-intl';
import type {Store} from 'redux';
import type {AppState} from '../../base/reducers/app-state';
import {openModal} from '../../base/reducers/modals';
import type {SaveAction} from '../../opening-and-saving/current-project';
import type {SaveResult} from './platform-save';

export const SHARE_WINDOW = 'vn-share-window';

/** Of the window, and of the menu entry that opens it. */
export const shareTitles = defineMessages({
  save: {id: 'vn.share.windowTitleSave', defaultMessage: 'Save to Ovelt'},
  update: {id: 'vn.share.windowTitleUpdate', defaultMessage: 'Update Ovelt project'},
  remix: {id: 'vn.share.windowTitleRemix', defaultMessage: 'Remix to Ovelt'}
});

export interface ShareRequest {
  initialTitle: string;
  action: SaveAction;
  /** Why it has failed before. */
  initialError?: {code?: string; message: string};
  onPublished?(result: SaveResult): void;
}

let request: ShareRequest = {initialTitle: '', action: 'save'};
export const getShareRequest = (): ShareRequest => request;

/** While the window is open, another request only brings it to the front. */
export function openShareWindow({dispatch, getState}: Store<AppState>, wanted: ShareRequest): void {
  const isOpen = (getState().scratchGui.modals as Record<string, unknown>)[SHARE_WINDOW];
  if (isOpen) window.wm?.getWindow(SHARE_WINDOW)?.bringToFront();
  else request = wanted;
  dispatch(openModal(SHARE_WINDOW));
}
