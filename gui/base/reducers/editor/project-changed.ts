/*
 * Keeps whether the project has changes, as a flag that the two action creators turn on and off.
 */
import {reducerTable} from '../reducer-table';

export const initialState = false;
const SET_PROJECT_CHANGED = 'scratch-gui/project-changed/SET_PROJECT_CHANGED';

export default reducerTable<boolean>(initialState, {[SET_PROJECT_CHANGED]: (state, {changed}) => changed});

export const setProjectChanged = () => ({type: SET_PROJECT_CHANGED, changed: true});
export const setProjectUnchanged = () => ({type: SET_PROJECT_CHANGED, changed: false});
