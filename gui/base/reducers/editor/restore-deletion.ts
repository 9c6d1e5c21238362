import {reducerTable} from '../reducer-table';

/** What the Edit menu can bring back. */
export interface RestoreDeletionState {
  restoreFun: (() => unknown) | null;
  deletedItem: '' | 'Sprite' | 'Costume' | 'Sound';
}
export const initialState: RestoreDeletionState = {restoreFun: null, deletedItem: ''};
const RESTORE_UPDATE = 'scratch-gui/restore-deletion/RESTORE_UPDATE';

export default reducerTable(initialState, {[RESTORE_UPDATE]: (state, action) => ({...state, ...action.state})});

/** Once it is back, or another project is open, there is nothing to bring back. */
export const forgetRestorableDeletion = () => setRestorableDeletion(initialState);

export const setRestorableDeletion = ({restoreFun, deletedItem}: RestoreDeletionState) => ({
  type: RESTORE_UPDATE,
  state: {restoreFun, deletedItem}
});
