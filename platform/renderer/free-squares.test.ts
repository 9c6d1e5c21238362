/*
 * Takes and gives back rectangles of random sizes on two layers, and after each step compares
 * every square that is still held.
 */
import {expect, test} from 'vitest';
import {seededRandom} from '../../common/seeded-random';
import {FreeSquares, type Corner} from './free-squares';

test('rectangles never overlap, and all room comes back', () => {
  // Cubing favours small sides: a random 0.5 gives 1 + floor(0.125 * 32) = 5.
  const squares = new FreeSquares(),
    random = seededRandom(4),
    side = (): number => 1 + Math.floor(random() ** 3 * 32);
  squares.addLayers(2);
  const taken: Array<[corner: Corner, columns: number, rows: number]> = [];
  const places = ([{layer, x, y}, columns, rows]: (typeof taken)[number]): string[] =>
    Array.from({length: columns * rows}, (_, i) => `${layer} ${x + (i % columns)} ${y + Math.floor(i / columns)}`);
  for (let step = 0; step < 500; step++) {
    const [columns, rows] = [side(), side()];
    const corner = squares.take(columns, rows);
    // When nothing fits, a random held rectangle goes back. There is one to choose, since empty
    // layers would have had room.
    if (corner) taken.push([corner, columns, rows]);
    else squares.giveBack(...taken.splice(Math.floor(random() * taken.length), 1)[0]);
    const all = taken.flatMap(places);
    expect(new Set(all).size).toBe(all.length);
  }
  expect(taken.every(([{x, y}, columns, rows]) => x + columns <= 32 && y + rows <= 32)).toBe(true);
  for (const one of taken) squares.giveBack(...one);
  // A whole layer fits only if all its squares came back, and the lower layer is searched first.
  expect([squares.take(32, 32), squares.take(32, 32), squares.take(1, 1)]).toEqual([
    {layer: 0, x: 0, y: 0},
    {layer: 1, x: 0, y: 0},
    null
  ]);
});
