/*
 * Keeps the chosen year, `NOW` at the start, and offers one selector per year that tells whether
 * it is the current one.
 */
import {reducerTable} from '../reducer-table';

export type TimeTravelYear = 'NOW' | '1920' | '1990' | '2020' | '220022BC';
export interface TimeTravelState {
  year: TimeTravelYear;
}
export const initialState: TimeTravelState = {year: 'NOW'};
const SET_TIME_TRAVEL = 'scratch-gui/time-travel/SET_TIME_TRAVEL';

export default reducerTable(initialState, {[SET_TIME_TRAVEL]: (state, {year}) => ({...state, year})});

export const setTimeTravel = (year: TimeTravelYear) => ({type: SET_TIME_TRAVEL, year});

/**
 * Reads the state of the whole store, so the reducer must be mounted as `scratchGui.timeTravel`;
 * elsewhere the lookup throws.
 */
const isYear =
  (year: TimeTravelYear) =>
  (state: {scratchGui: {timeTravel: TimeTravelState}}): boolean =>
    state.scratchGui.timeTravel.year === year;
export const isTimeTravelNow = isYear('NOW');
export const isTimeTravel1920 = isYear('1920');
export const isTimeTravel1990 = isYear('1990');
export const isTimeTravel2020 = isYear('2020');
export const isTimeTravel220022BC = isYear('220022BC');
