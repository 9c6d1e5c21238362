/*
 * Keeps a single callback that brings back a deleted item, along with the kind of that item; a new
 * deletion replaces the one before, so there is no stack.
 */
import {reducerTable} from '../reducer-table';

/** What the Edit menu can bring back. */
export interface RestoreDeletionState {
  restoreFun: (() => unknown) | null;
  deletedItem: '' | 'Sprite' | 'Costume' | 'Sound';
}
export const initialState: RestoreDeletionState = {restoreFun: null, deletedItem: ''};
const RESTORE_UPDATE = 'scratch-gui/restore-deletion/RESTORE_UPDATE';

export default reducerTable(initialState, {[RESTORE_UPDATE]: (state, action) => ({...state, ...action.state})});

export const setRestorableDeletion = ({restoreFun, deletedItem}: RestoreDeletionState) => ({
  type: RESTORE_UPDATE,
  state: {restoreFun, deletedItem}
});
