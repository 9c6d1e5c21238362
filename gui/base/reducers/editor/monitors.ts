/*
 * Keeps the monitors' states. An update replaces the whole map, so it must contain all monitors,
 * not just changed ones.
 */
import {MonitorStateMap} from '../../../../project/monitor-state-map';
import {reducerTable} from '../reducer-table';

export const initialState = new MonitorStateMap();
const UPDATE_MONITORS = 'scratch-gui/monitors/UPDATE_MONITORS';

export default reducerTable(initialState, {[UPDATE_MONITORS]: (state, {monitors}) => monitors});

export const updateMonitors = (monitors: MonitorStateMap) => ({type: UPDATE_MONITORS, monitors, meta: {throttle: 100}});
