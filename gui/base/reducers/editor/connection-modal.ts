/*
 * Holds the id of the extension that the connection window is for: null at first, then whichever
 * was set last.
 */
import {reducerTable} from '../reducer-table';

export interface ConnectionModalState {
  extensionId: string | null;
}
export const initialState: ConnectionModalState = {extensionId: null};
const SET_ID = 'scratch-gui/connection-modal/SET_ID';

export default reducerTable(initialState, {[SET_ID]: (state, {extensionId}) => ({...state, extensionId})});

export const setConnectionModalExtensionId = (extensionId: string) => ({type: SET_ID, extensionId});
