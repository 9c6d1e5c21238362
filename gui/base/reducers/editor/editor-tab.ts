/*
 * Keeps which editor tab is in front, by its index, with the blocks first. The index is stored
 * unchecked, so callers should pass one of the constants.
 */
import {reducerTable} from '../reducer-table';

export const BLOCKS_TAB_INDEX = 0;
export const COSTUMES_TAB_INDEX = 1;
export const SOUNDS_TAB_INDEX = 2;

export const initialState = {activeTabIndex: BLOCKS_TAB_INDEX};
const ACTIVATE_TAB = 'scratch-gui/navigation/ACTIVATE_TAB';

export default reducerTable(initialState, {
  [ACTIVATE_TAB]: (state, {activeTabIndex}) => ({...state, activeTabIndex})
});

export const activateTab = (activeTabIndex: number) => ({type: ACTIVATE_TAB, activeTabIndex});
