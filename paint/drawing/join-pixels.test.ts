import {expect, test} from 'vitest';
import {findPixelChanges, repeatPixelChanges, type Pixels} from './join-pixels';

const OPAQUE = 0xff000000;
/** A row of letters for each row of pixels; a dot is transparent. */
const draw = (x: number, y: number, ...rows: string[]): Pixels => ({
  data: Uint32Array.from(rows.join(''), letter => (letter === '.' ? 0 : OPAQUE + letter.charCodeAt(0))),
  width: rows[0].length,
  height: rows.length,
  x,
  y
});
const rowsOf = ({data, width, x, y}: Pixels): unknown[] => [
  x,
  y,
  ...(Array.from(data, pixel => (pixel ? String.fromCharCode(pixel - OPAQUE) : '.'))
    .join('')
    .match(new RegExp(`.{${width}}`, 'g')) ?? [])
];

test('only what one has changed goes onto the picture of the other, wherever both begin', () => {
  const before = draw(-1, 0, 'aaa', 'aaa');
  // Pictures are cut to what can be seen: this one has lost its first column, and a pixel at the end.
  const after = draw(0, 0, 'ab', 'a.');
  const changes = findPixelChanges(before, after);
  expect(changes).toEqual({x: -1, y: 0, width: 3, height: 2, runs: [0, 1, 1, 2, 1, 1]});
  const present = draw(-2, -1, 'ccc.', '.cac', '.aaa');
  expect(rowsOf(repeatPixelChanges(present, after, changes)!)).toEqual([-2, -1, 'ccc.', '..ab', '..a.']);
  // What somebody has painted beyond the other's picture is there, too.
  expect(rowsOf(repeatPixelChanges(draw(0, 1, 'c'), after, changes)!)).toEqual([0, 0, '.b', 'c.']);
  expect(findPixelChanges(before, before).runs).toEqual([]);
  const far = {...changes, x: 1e9};
  expect([repeatPixelChanges(present, after, far), repeatPixelChanges(present, after, {...far, x: NaN})]).toEqual([
    null,
    null
  ]);
});
