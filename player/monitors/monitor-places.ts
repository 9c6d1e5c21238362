import {ownValue} from '../../common/empty-record';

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

const PADDING = 5;
const COLUMN_STEP = 50;
const AREA = {width: 400, height: 300};
/** At least this much of a monitor that does not fit must lie within the area. */
const LEAST_VISIBLE = 40;
/** Among more there is no free place. */
const MOST = 200;

/**
 * Where a monitor without a position of its own appears: the first free place, column by column. `count`: how many there
 * are, for callers that place thousands.
 */
export function placeNewMonitor(
  layout: MonitorLayoutState,
  id: string,
  width: number,
  height: number,
  count = 0
): MonitorRect {
  const saved = ownValue(layout.savedMonitorPositions, id);
  if (saved) return rectAt(saved, width, height);

  if (count > MOST) return anywhere(width, height);
  const rects = Object.values(layout.monitors);
  const columns = [0, ...rects.map(rect => Math.ceil(rect.lowerEnd.x / COLUMN_STEP) * COLUMN_STEP)];
  const rows = [0, ...rects.map(rect => Math.ceil(rect.lowerEnd.y))];
  let fallback: MonitorRect | undefined;
  for (const x of ascending(columns)) {
    for (const y of ascending(rows)) {
      const padded = rectAt({x, y}, width + 2 * PADDING, height + 2 * PADDING);
      if (rects.some(rect => overlap(rect, padded))) continue;
      const place = rectAt({x: x + PADDING, y: y + PADDING}, width, height);
      if (padded.lowerEnd.x <= AREA.width && padded.lowerEnd.y <= AREA.height) return place;
      if (x + LEAST_VISIBLE <= AREA.width && y + LEAST_VISIBLE <= AREA.height) fallback ??= place;
    }
  }
  return fallback ?? anywhere(width, height);
}

/**
 * Where others go when a monitor has grown over them, as one that becomes a slider does: below it, and those that they
 * meet below them. What touched it before was meant so, and nothing leaves the stage.
 */
export function makeRoom(
  monitors: Readonly<Record<string, MonitorRect>>,
  grown: string,
  before: MonitorRect
): Map<string, Point> {
  const rects = {...monitors};
  const moved = new Map<string, Point>();
  const pushOn = (id: string, former: MonitorRect): void => {
    for (const other of Object.keys(rects)) {
      const rect = rects[other];
      if (other === id || overlap(rect, former) || !overlap(rect, rects[id])) continue;
      const {upperStart, lowerEnd} = rect;
      const place = {x: upperStart.x, y: rects[id].lowerEnd.y + PADDING};
      if (place.y + LEAST_VISIBLE > AREA.height) continue;
      rects[other] = rectAt(place, lowerEnd.x - upperStart.x, lowerEnd.y - upperStart.y);
      moved.set(other, place);
      pushOn(other, rect);
    }
  };
  pushOn(grown, before);
  return moved;
}

const anywhere = (width: number, height: number): MonitorRect =>
  rectAt({x: Math.ceil(Math.random() * 200), y: Math.ceil(Math.random() * 260)}, width, height);

const ascending = (values: number[]): number[] => [...new Set(values)].sort((a, b) => a - b);

export function rectAt(upperStart: Point, width: number, height: number): MonitorRect {
  return {upperStart, lowerEnd: {x: upperStart.x + width, y: upperStart.y + height}};
}

function overlap(a: MonitorRect, b: MonitorRect): boolean {
  return (
    a.upperStart.x < b.lowerEnd.x &&
    b.upperStart.x < a.lowerEnd.x &&
    a.upperStart.y < b.lowerEnd.y &&
    b.upperStart.y < a.lowerEnd.y
  );
}
