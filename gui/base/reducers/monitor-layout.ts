/*
 * Keeps the rectangle of each monitor on the stage, and apart from that the positions worth
 * remembering. Adding, moving, resizing and removing are checked first; a request that fails the
 * check is logged and gives back the very same state, so nothing that compares by identity reacts.
 * Saved positions outlive their monitor, which lets it return to its old place. `setMonitorLayout`
 * replaces everything at once and is not checked.
 */
import {isNumber} from '../../../common/numbers';
import {rectAt, type MonitorLayoutState, type Point} from '../../../player/monitors/monitor-places';
import {guiLog} from '../../../ui/desktop/gui-log';
import {reducerTable, without} from './reducer-table';

export const initialState: MonitorLayoutState = {monitors: {}, savedMonitorPositions: {}};

const PREFIX = 'scratch-gui/monitors/';
const badRect = 'Monitor rectangle not formatted correctly';
const missing = (verb: string, id: string) => `Can't ${verb} monitor, monitor with id ${id} does not exist.`;

/**
 * Returns the state it was given, so a reducer function can log and leave in a single statement.
 */
function refuse(state: MonitorLayoutState, message: string): MonitorLayoutState {
  guiLog.error(message);
  return state;
}

export default reducerTable(initialState, {
  [`${PREFIX}ADD_MONITOR_RECT`]: (state, {monitorId, upperStart, lowerEnd, savePosition}) => {
    // An existing rectangle is not overwritten; it has to be moved, resized or removed first.
    // `hasOwn` keeps an id such as `toString` from being found on the prototype.
    if (Object.hasOwn(state.monitors, monitorId)) {
      return refuse(state, `Can't add monitor, monitor with id ${monitorId} already exists.`);
    }
    // The corners must be numbers and span a real area: from (1, 1) to (1, 1) is refused because
    // the width is 0. The number test comes first, as text could pass the comparisons.
    const isRect =
      [upperStart.x, upperStart.y, lowerEnd.x, lowerEnd.y].every(isNumber) &&
      upperStart.x < lowerEnd.x &&
      upperStart.y < lowerEnd.y;
    if (!isRect) return refuse(state, badRect);
    return {
      monitors: {...state.monitors, [monitorId]: {upperStart, lowerEnd}},
      savedMonitorPositions: savePosition
        ? {...state.savedMonitorPositions, [monitorId]: upperStart}
        : state.savedMonitorPositions
    };
  },
  [`${PREFIX}MOVE_MONITOR_RECT`]: (state, {monitorId, newX: x, newY: y}) => {
    if (!Object.hasOwn(state.monitors, monitorId)) return refuse(state, missing('move', monitorId));
    if (!isNumber(x) || !isNumber(y)) return refuse(state, badRect);
    const {upperStart, lowerEnd} = state.monitors[monitorId];
    // A move to the same place keeps the state, and does not save the position either.
    if (upperStart.x === x && upperStart.y === y) return state;
    // Only the corner is new, the size is carried over: a monitor from (5, 5) to (105, 35) that
    // moves to (200, 100) stays 105 - 5 = 100 wide and 35 - 5 = 30 high.
    const moved = rectAt({x, y}, lowerEnd.x - upperStart.x, lowerEnd.y - upperStart.y);
    return {
      monitors: {...state.monitors, [monitorId]: moved},
      savedMonitorPositions: {...state.savedMonitorPositions, [monitorId]: {x, y}}
    };
  },
  // The upper start corner stays fixed and the saved position is left alone. Unlike a position,
  // which may be zero or negative, a size must be above zero.
  [`${PREFIX}RESIZE_MONITOR_RECT`]: (state, {monitorId, newWidth, newHeight}) => {
    if (!Object.hasOwn(state.monitors, monitorId)) return refuse(state, missing('resize', monitorId));
    if (!isNumber(newWidth) || !isNumber(newHeight) || newWidth <= 0 || newHeight <= 0) return refuse(state, badRect);
    const {upperStart, lowerEnd} = state.monitors[monitorId];
    const resized = rectAt(upperStart, newWidth, newHeight);
    if (lowerEnd.x === resized.lowerEnd.x && lowerEnd.y === resized.lowerEnd.y) return state;
    return {...state, monitors: {...state.monitors, [monitorId]: resized}};
  },
  [`${PREFIX}REMOVE_MONITOR_RECT`]: (state, {monitorId}) => {
    if (!Object.hasOwn(state.monitors, monitorId)) return refuse(state, missing('remove', monitorId));
    // `savedMonitorPositions` stays as it is, so a monitor added later under the same id can be
    // put back where it was.
    return {...state, monitors: without(state.monitors, monitorId)};
  },
  [`${PREFIX}SET_MONITOR_LAYOUT`]: (_, {layout}) => layout,
  // Forgets the saved positions too, not just the rectangles.
  [`${PREFIX}RESET_MONITOR_LAYOUT`]: () => initialState
});

export const addMonitorRect = (monitorId: string, upperStart: Point, lowerEnd: Point, savePosition = false) => ({
  type: `${PREFIX}ADD_MONITOR_RECT`,
  monitorId,
  upperStart,
  lowerEnd,
  savePosition
});
export const moveMonitorRect = (monitorId: string, newX: number, newY: number) => ({
  type: `${PREFIX}MOVE_MONITOR_RECT`,
  monitorId,
  newX,
  newY
});
export const resizeMonitorRect = (monitorId: string, newWidth: number, newHeight: number) => ({
  type: `${PREFIX}RESIZE_MONITOR_RECT`,
  monitorId,
  newWidth,
  newHeight
});
export const removeMonitorRect = (monitorId: string) => ({type: `${PREFIX}REMOVE_MONITOR_RECT`, monitorId});
/** The outcome of many changes: each one by itself would have the whole page look. */
export const setMonitorLayout = (layout: MonitorLayoutState) => ({type: `${PREFIX}SET_MONITOR_LAYOUT`, layout});
export const resetMonitorLayout = () => ({type: `${PREFIX}RESET_MONITOR_LAYOUT`});
