/*
 * Checks the snapping arithmetic on plain boxes, with a reach of 10.
 */
import {expect, it} from 'vitest';
import {findTargets, snap, switches, type Switches} from './snap';

const page = {left: 0, top: 0, right: 960, bottom: 720};
/**
 * A box of 40 by 20 around the given centre.
 */
const box = (x: number, y: number) => ({left: x - 20, top: y - 10, right: x + 20, bottom: y + 10});
const on = (...names: string[]) => Object.fromEntries(switches.map(name => [name, names.includes(name)])) as Switches;

// The box at 937 has its right side at 957, so it moves 3 to reach 960. Its top and bottom, 290
// and 310, are far from 0 and 720, which leaves y null.
it.each([
  ['its centre to that of the page', ['pageCenter', 'boxCenter'], box(485, 355), {dx: -5, dy: 5, x: 480, y: 360}],
  ['nothing that is far away', ['pageCenter', 'boxCenter'], box(500, 355), {dx: 0, dy: 0, x: null, y: null}],
  ['one axis alone', ['pageAxes', 'boxCenter'], box(485, 100), {dx: -5, dy: 0, x: 480, y: null}],
  ['a corner to an edge of the page', ['pageEdges', 'boxCorners'], box(937, 300), {dx: 3, dy: 0, x: 960, y: null}],
  ['the nearest of two objects', ['objectMidlines', 'boxCenter'], box(203, 500), {dx: -3, dy: 0, x: 200, y: null}]
])('snaps %s', (_, names, moved, snapped) => {
  const switched = on(...names);
  const targets = findTargets(page, [box(200, 40), box(210, 90)], switched);
  expect(snap(moved, targets, switched, 10)).toEqual(snapped);
});
