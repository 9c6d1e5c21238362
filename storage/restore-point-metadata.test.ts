/*
 * Checks which automatic points `findSurplus` gives up, and how stored metadata is repaired and
 * summed. `points` builds lists with the newest first, and the cases vary title, window or type to
 * reach different limits.
 */
import {expect, it} from 'vitest';
import {findSurplus, normalizeMetadata, totalSize, TYPE_AUTOMATIC, TYPE_MANUAL} from './restore-point-metadata';

const HOUR = 3600;
/** Newest first, as many in each hour as stated. */
function points(...inEachHour: number[]) {
  const ages = inEachHour.flatMap((count, hour) => Array.from({length: count}, (_, i) => hour * HOUR + i));
  return ages.map((age, i) => {
    // The newest falls in the last second of hour 999, so that each group stays within one clock
    // hour: ages 3600 to 3604 land in hour 998.
    const created = 1000 * HOUR - 1 - age;
    return {...normalizeMetadata({title: 'Pong', type: TYPE_AUTOMATIC, created}), id: ages.length - i};
  });
}

it.each([
  ['five in an hour', points(5), 4],
  ['five in each of five hours', points(5, 5, 5, 5, 5), 4 + 3 + 2 + 1 + 1],
  ['one in each of thirteen hours', points(...Array<number>(13).fill(1)), 12],
  ['thirty of different titles', points(30).map(point => ({...point, title: `${point.id}`})), 24],
  ['six in an hour by two windows', points(6).map((point, i) => ({...point, window: i < 5 ? 'A' : 'B'})), 5],
  ['thirty in an hour by as many windows', points(30).map(point => ({...point, window: `${point.id}`})), 24],
  ['forty made by hand', points(40).map(point => ({...point, type: TYPE_MANUAL})), 40]
])('of %s the right number stays, and the newest do', (_, all, left) => {
  const surplus = findSurplus(all);
  expect(all.length - surplus.length).toBe(left);
  expect(surplus).not.toContain(all[0].id);
  // Pruning what was left must find nothing more to remove.
  expect(findSurplus(all.filter(({id}) => !surplus.includes(id)))).toEqual([]);
});

it('lets the windows of one title push out no other title', () => {
  const pong = points(30).map(point => ({...point, id: point.id + 5, window: `${point.id}`}));
  const maze = points(0, 0, 2).map(point => ({...point, title: 'Maze'}));
  // The first pass keeps four of Pong and both of Maze. The other 26 of Pong are each the newest
  // of their window, so 18 more fit under the limit of 24 and the eight oldest go.
  expect(findSurplus([...pong, ...maze])).toEqual([13, 12, 11, 10, 9, 8, 7, 6]);
});

it('reads whatever is stored, and counts shared files once', () => {
  const odd = {title: ' ', type: 7, created: '1', assets: {'a.png': 'x'}};
  expect(normalizeMetadata(null)).toEqual(normalizeMetadata(odd));
  expect(normalizeMetadata({type: 7}).type).toBe(TYPE_MANUAL);
  const point = normalizeMetadata({projectSize: 10, thumbnailSize: 1, assets: {'a.png': 100}});
  // Projects and thumbnails count per point, shared files once: 2 * (10 + 1) + 100 + 1000.
  expect(totalSize([point, {...point, assets: {'a.png': 100, 'b.png': 1000}}])).toBe(1122);
});
