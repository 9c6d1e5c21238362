/*
 * Holds three flags about the running project; each action sets its own flag and copies the other
 * two.
 */
import {reducerTable} from '../reducer-table';

export const initialState = {
  /** Scripts run. */
  running: false,
  /** The frame loop has started. */
  started: false,
  turbo: false
};
export type VmStatusState = typeof initialState;
/**
 * Reducer keys and creators both append a suffix to this. A suffix must match in both places, or
 * the action passes without any effect.
 */
const PREFIX = 'scratch-gui/vm-status/';

export default reducerTable(initialState, {
  [`${PREFIX}SET_RUNNING_STATE`]: (state, {running}) => ({...state, running}),
  [`${PREFIX}SET_STARTED_STATE`]: (state, {started}) => ({...state, started}),
  [`${PREFIX}SET_TURBO_STATE`]: (state, {turbo}) => ({...state, turbo})
});

export const setRunningState = (running: boolean) => ({type: `${PREFIX}SET_RUNNING_STATE`, running});
export const setStartedState = (started: boolean) => ({type: `${PREFIX}SET_STARTED_STATE`, started});
export const setTurboState = (turbo: boolean) => ({type: `${PREFIX}SET_TURBO_STATE`, turbo});
