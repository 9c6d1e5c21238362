/*
 * Checks how a point is turned into a place among sorted boxes and how a drop reorders positions,
 * with five tiles in two rows.
 */
import {expect, it} from 'vitest';
import {indexUnderPointer, orderAfterDrop, sortBoxes, type Box} from './sortable-place';

const box = (left: number, top: number): Box => ({left, top, right: left + 80, bottom: top + 80});
const container = {left: 0, top: 0, right: 400, bottom: 400};
/** Three in the first row, two in the second, with gaps of ten. */
const boxes = sortBoxes([box(100, 100), box(10, 10), box(190, 10), box(100, 10), box(10, 100)], false);

// Sorting gives the lower row the places 3 and 4. The point (95, 50) lies between the right edge
// 90 of box 0 and the left edge 100 of box 1, hence null.
it.each([
  ['on a tile', 110, 20, 1],
  ['above a tile', 200, 2, 2],
  ['right of a row', 390, 50, 2],
  ['behind the last tile', 390, 150, 4],
  ['below the last row', 20, 399, 3],
  ['between two tiles', 95, 50, null],
  ['outside the list', 401, 50, null]
])('a point %s means its place', (_, x, y, index) => {
  expect(indexUnderPointer({x, y}, boxes, container, false)).toBe(index);
});

it('an empty list has one place, and a drop shifts the tiles in between', () => {
  expect(indexUnderPointer({x: 5, y: 5}, [], container, false)).toBe(0);
  // Taking 2 out leaves 0, 1, 3, 4, and it goes back in at place 0.
  expect(orderAfterDrop(5, 2, 0)).toEqual([2, 0, 1, 3, 4]);
  expect(orderAfterDrop(3, 0, null)).toEqual([0, 1, 2]);
});
