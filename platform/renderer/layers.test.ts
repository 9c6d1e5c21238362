/*
 * Checks the drawing order that Layers keeps. The first test applies the same random adds,
 * removals and moves to a Layers and to a plain array, back to front, and compares the two; the
 * second follows a few moves with real indexes on. In both, drawable 0 alone fills the background
 * layer, so sprite indexes start at 1.
 */
import {expect, test} from 'vitest';
import {Layers} from './layers';
import {seededRandom} from '../../common/seeded-random';

const shown = (layers: Layers): number[] =>
  layers.layers.flatMap(({slots, start, end}) => [...slots.subarray(start, end)].filter(id => id >= 0));

test('thousands of moves leave the order that a plain list would have', () => {
  const layers = new Layers(),
    random = seededRandom(3),
    pick = (below: number): number => Math.floor(random() * below);
  layers.setOrdering(['background', 'sprite']);
  layers.add(0, 'background');
  let list: number[] = [],
    next = 1;
  for (let step = 0; step < 6000; step++) {
    // With an empty list this is undefined, which the first branch catches before the id is used.
    const id = list[pick(list.length)],
      from = list.indexOf(id),
      others = list.filter(other => other !== id),
      kind = pick(9);
    // At 150 sprites, kind 0 falls through to the move to the front.
    if (!list.length || (kind === 0 && list.length < 150)) {
      layers.add(next, 'sprite');
      list.push(next++);
    } else if (kind === 1) {
      layers.remove(id);
      list = others;
    } else if (kind < 4) {
      expect(layers.move(id, Infinity, false)).toBe(list.length);
      list = [...others, id];
    } else if (kind < 6) {
      expect(layers.move(id, -Infinity, false)).toBe(1);
      list = [id, ...others];
    } else if (kind < 8) {
      const distance = pick(21) - 10,
        to = Math.max(0, Math.min(others.length, from + distance));
      expect(layers.move(id, distance, true)).toBe(to + 1);
      list = others.toSpliced(to, 0, id);
    } else if (others.length) {
      // Behind another one: its index first, then that very index for this one.
      const other = others[pick(others.length)];
      // A relative move by 0 only reads the index. To put a behind c in [a, b, c], c answers 3 and
      // a lands right below it: [b, a, c].
      layers.move(id, layers.move(other, 0, true), false);
      list = others.toSpliced(others.indexOf(other), 0, id);
    }
    if (step % 50 === 0) expect(shown(layers)).toEqual([0, ...list]);
  }
  expect(list.map(id => layers.indexOf(id))).toEqual(list.map((_, index) => index + 1));
});

test('real indexes stay as given, and what has a higher one is in front', () => {
  const layers = new Layers();
  layers.setOrdering(['background', 'sprite']);
  layers.add(0, 'background');
  for (const id of [1, 2, 3]) layers.add(id, 'sprite');
  layers.hasRealIndexes = true;
  expect(layers.move(1, 100, false)).toBe(100);
  expect(layers.move(2, 50, false)).toBe(50);
  expect(shown(layers)).toEqual([0, 3, 2, 1]);
  // 50 + 49 stays below the 100 of drawable 1, so the order holds.
  expect(layers.move(2, 49, true)).toBe(99);
  expect(shown(layers)).toEqual([0, 3, 2, 1]);
  // Now both have 100, and a relative move upwards passes equals.
  layers.move(2, 1, true);
  expect(shown(layers)).toEqual([0, 3, 1, 2]);
  expect(layers.move(3, Infinity, false)).toBe(101);
  expect(layers.move(3, -Infinity, false)).toBe(1);
  layers.add(4, 'sprite');
  expect([0, 1, 2, 3, 4].map(id => layers.indexOf(id))).toEqual([0, 100, 100, 1, 101]);
});
