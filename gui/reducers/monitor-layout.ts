/*
 * Keeps the rectangles of the monitors on the stage, and apart from them the positions that should
 * last. A new monitor first gets a place from placeNewMonitor, which only computes; addMonitorRect
 * then stores it. Moving, resizing and removing require a known ID, and input that fails a check
 * is logged and leaves the state as it was.
 */
import {isNumber} from '../../common/numbers';
import {ownValue} from '../../common/empty-record';
import {guiLog} from '../../ui/desktop/gui-log';
import {reducerTable, without} from './reducer-table';

export interface Point {
  x: number;
  y: number;
}
/** Upper left and lower right corner, in stage pixels. */
export interface MonitorRect {
  upperStart: Point;
  lowerEnd: Point;
}

export interface MonitorLayoutState {
  monitors: Record<string, MonitorRect>;
  /** Places that the project or the user chose; they outlive the monitor. */
  savedMonitorPositions: Record<string, Point>;
}

export const initialState: MonitorLayoutState = {monitors: {}, savedMonitorPositions: {}};

const PREFIX = 'scratch-gui/monitors/';
const badRect = 'Monitor rectangle not formatted correctly';
const missing = (verb: string, id: string) => `Can't ${verb} monitor, monitor with id ${id} does not exist.`;

/**
 * Returns the very same object, so that subscribers see no change.
 */
function refuse(state: MonitorLayoutState, message: string): MonitorLayoutState {
  guiLog.error(message);
  return state;
}

export default reducerTable(initialState, {
  [`${PREFIX}ADD_MONITOR_RECT`]: (state, {monitorId, upperStart, lowerEnd, savePosition}) => {
    // An own-property test, because an ID such as 'constructor' would otherwise be found on the
    // prototype.
    if (Object.hasOwn(state.monitors, monitorId)) {
      return refuse(state, `Can't add monitor, monitor with id ${monitorId} already exists.`);
    }
    // Strict comparisons also refuse a rectangle without width or height, which overlap could not
    // treat as taken space.
    const isRect =
      [upperStart.x, upperStart.y, lowerEnd.x, lowerEnd.y].every(isNumber) &&
      upperStart.x < lowerEnd.x &&
      upperStart.y < lowerEnd.y;
    if (!isRect) return refuse(state, badRect);
    // The position is saved on request only. A place that was merely computed can thus stay out of
    // the saved ones.
    return {
      monitors: {...state.monitors, [monitorId]: {upperStart, lowerEnd}},
      savedMonitorPositions: savePosition
        ? {...state.savedMonitorPositions, [monitorId]: upperStart}
        : state.savedMonitorPositions
    };
  },
  // Keeps the size: a monitor from (10, 10) to (110, 40) moved to (50, 60) ends at (150, 90). The
  // new position is saved in each case, unless it equals the current one.
  [`${PREFIX}MOVE_MONITOR_RECT`]: (state, {monitorId, newX: x, newY: y}) => {
    if (!Object.hasOwn(state.monitors, monitorId)) return refuse(state, missing('move', monitorId));
    if (!isNumber(x) || !isNumber(y)) return refuse(state, badRect);
    const {upperStart, lowerEnd} = state.monitors[monitorId];
    if (upperStart.x === x && upperStart.y === y) return state;
    const moved = rectAt({x, y}, lowerEnd.x - upperStart.x, lowerEnd.y - upperStart.y);
    return {
      monitors: {...state.monitors, [monitorId]: moved},
      savedMonitorPositions: {...state.savedMonitorPositions, [monitorId]: {x, y}}
    };
  },
  // The upper left corner stays put, so the saved position needs no update.
  [`${PREFIX}RESIZE_MONITOR_RECT`]: (state, {monitorId, newWidth, newHeight}) => {
    if (!Object.hasOwn(state.monitors, monitorId)) return refuse(state, missing('resize', monitorId));
    if (!isNumber(newWidth) || !isNumber(newHeight) || newWidth <= 0 || newHeight <= 0) return refuse(state, badRect);
    const {upperStart, lowerEnd} = state.monitors[monitorId];
    const resized = rectAt(upperStart, newWidth, newHeight);
    if (lowerEnd.x === resized.lowerEnd.x && lowerEnd.y === resized.lowerEnd.y) return state;
    return {...state, monitors: {...state.monitors, [monitorId]: resized}};
  },
  // Leaves the saved position alone; placeNewMonitor finds it again when a monitor with this ID
  // returns.
  [`${PREFIX}REMOVE_MONITOR_RECT`]: (state, {monitorId}) => {
    if (!Object.hasOwn(state.monitors, monitorId)) return refuse(state, missing('remove', monitorId));
    return {...state, monitors: without(state.monitors, monitorId)};
  },
  // Unlike removing, this forgets the saved positions, too.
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
export const resetMonitorLayout = () => ({type: `${PREFIX}RESET_MONITOR_LAYOUT`});

const PADDING = 5;
const COLUMN_STEP = 50;
const AREA = {width: 400, height: 300};
/** At least this much of a monitor that does not fit must lie within the area. */
const LEAST_VISIBLE = 40;

/** Where a monitor without a position of its own appears: the first free place, column by column. */
export function placeNewMonitor(state: MonitorLayoutState, id: string, width: number, height: number): MonitorRect {
  const saved = ownValue(state.savedMonitorPositions, id);
  // A saved position wins even if another monitor covers it or it lies outside the area.
  if (saved) return rectAt(saved, width, height);

  const rects = Object.values(state.monitors);
  // Candidates are the stage's edge and the right edges of existing monitors, rounded up to the
  // next multiple of 50: an edge at 105 gives a column at 150.
  const columns = [0, ...rects.map(rect => Math.ceil(rect.lowerEnd.x / COLUMN_STEP) * COLUMN_STEP)];
  const rows = [0, ...rects.map(rect => Math.ceil(rect.lowerEnd.y))];
  let fallback: MonitorRect | undefined;
  for (const x of ascending(columns)) {
    for (const y of ascending(rows)) {
      // With one monitor from (5, 5) to (105, 35), a second of 100 by 30 is tried at (0, 0) as a
      // padded 110 by 40 and overlaps. At row 35 it only touches the first, so it is placed at (5,
      // 40).
      const padded = rectAt({x, y}, width + 2 * PADDING, height + 2 * PADDING);
      if (rects.some(rect => overlap(rect, padded))) continue;
      const place = rectAt({x: x + PADDING, y: y + PADDING}, width, height);
      if (padded.lowerEnd.x <= AREA.width && padded.lowerEnd.y <= AREA.height) return place;
      // Remembers the first free place that sticks out of the area but starts at 360 by 260 or
      // before. A later place that fits completely still wins.
      if (x + LEAST_VISIBLE <= AREA.width && y + LEAST_VISIBLE <= AREA.height) fallback ??= place;
    }
  }
  // Reached when no candidate is free and visible enough; overlapping is accepted then.
  return fallback ?? rectAt({x: Math.ceil(Math.random() * 200), y: Math.ceil(Math.random() * 260)}, width, height);
}

/**
 * The comparison function is needed, as sort would otherwise order numbers as text and put 100
 * before 50.
 */
const ascending = (values: number[]): number[] => [...new Set(values)].sort((a, b) => a - b);

function rectAt(upperStart: Point, width: number, height: number): MonitorRect {
  return {upperStart, lowerEnd: {x: upperStart.x + width, y: upperStart.y + height}};
}

/**
 * Edges that merely touch do not count, which lets monitors stand directly next to each other's
 * padding.
 */
function overlap(a: MonitorRect, b: MonitorRect): boolean {
  return (
    a.upperStart.x < b.lowerEnd.x &&
    b.upperStart.x < a.lowerEnd.x &&
    a.upperStart.y < b.lowerEnd.y &&
    b.upperStart.y < a.lowerEnd.y
  );
}
