export const TYPE_AUTOMATIC = 0;
export const TYPE_MANUAL = 1;

export interface RestorePointMetadata {
  title: string;
  /** What the project was called, as the title may say why the point was made; empty for old points. */
  projectTitle: string;
  /** Seconds since 1970. */
  created: number;
  type: number;
  /** Where the project was kept besides files; empty for most. */
  home: string;
  /** Which one has made the point, until it is loaded anew; empty for old points. */
  window: string;
  /** Bytes, as all sizes. */
  projectSize: number;
  thumbnailSize: number;
  thumbnailWidth: number;
  thumbnailHeight: number;
  /** Size by file name. Points share the files that they have in common. */
  assets: Record<string, number>;
}
export interface RestorePoint extends RestorePointMetadata {
  id: number;
}

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;
const number = (value: unknown, fallback = 0): number => (typeof value === 'number' ? value : fallback);

/** Whatever the database holds, as a record that is safe to use. */
export function normalizeMetadata(stored: unknown): RestorePointMetadata {
  const record = isObject(stored) ? stored : {};
  return {
    title: typeof record.title === 'string' && record.title.trim() ? record.title : '?',
    created: number(record.created),
    type: record.type === TYPE_AUTOMATIC ? TYPE_AUTOMATIC : TYPE_MANUAL,
    projectTitle: typeof record.projectTitle === 'string' ? record.projectTitle : '',
    home: typeof record.home === 'string' ? record.home : '',
    window: typeof record.window === 'string' ? record.window : '',
    projectSize: number(record.projectSize),
    thumbnailSize: number(record.thumbnailSize),
    thumbnailWidth: number(record.thumbnailWidth, 480),
    thumbnailHeight: number(record.thumbnailHeight, 360),
    assets: Object.fromEntries(
      Object.entries(isObject(record.assets) ? record.assets : {}).filter(
        (entry): entry is [string, number] => typeof entry[1] === 'number'
      )
    )
  };
}

const MAX_AUTOMATIC = 24;
const MAX_PER_TITLE = 12;
/** In the newest hour in which a title has points; each older hour keeps one less, and at least one. */
const MAX_PER_HOUR = 4;

/** The automatic points, given newest first, that others make superfluous. */
export function findSurplus(points: readonly RestorePoint[]): number[] {
  const automatic = points.filter(({type}) => type === TYPE_AUTOMATIC);
  const hoursByTitle = new Map<string, Map<number, number>>();
  let kept = 0;
  const surplus = automatic.filter(({title, created}) => {
    if (kept >= MAX_AUTOMATIC) return true;
    const hours = hoursByTitle.get(title) ?? new Map<number, number>();
    hoursByTitle.set(title, hours);
    if ([...hours.values()].reduce((sum, count) => sum + count, 0) >= MAX_PER_TITLE) return true;
    const hour = Math.floor(created / 3600);
    if (!hours.has(hour)) hours.set(hour, 0);
    const limit = Math.max(1, MAX_PER_HOUR - [...hours.keys()].indexOf(hour));
    if (hours.get(hour)! >= limit) return true;
    hours.set(hour, hours.get(hour)! + 1);
    kept++;
    return false;
  });
  // After a crash, a window's newest may be all that is left of one of many projects with the same title.
  const newest = new Map(automatic.toReversed().map(point => [point.window, point]));
  return surplus
    .filter(point => !point.window || newest.get(point.window) !== point || ++kept > MAX_AUTOMATIC)
    .map(({id}) => id);
}

/** What all points take together: files that they share count once. */
export function totalSize(points: readonly RestorePointMetadata[]): number {
  const assets = Object.assign({}, ...points.map(point => point.assets).reverse()) as Record<string, number>;
  return [
    ...points.flatMap(({projectSize, thumbnailSize}) => [projectSize, thumbnailSize]),
    ...Object.values(assets)
  ].reduce((sum, size) => sum + size, 0);
}
