/*
 * Keeps a single flag, off at the start, which each update replaces with its value.
 */
import {reducerTable} from '../reducer-table';

/** The microphone is listening. */
export const initialState = false;
const UPDATE = 'scratch-gui/mic-indicator/UPDATE';

export default reducerTable<boolean>(initialState, {[UPDATE]: (state, {visible}) => visible});

export const updateMicIndicator = (visible: boolean) => ({type: UPDATE, visible});
