/*
 * Pins down how `AddonSearch` scores and sorts: a hit at the beginning of a word counts 1.5 times
 * its weight, one inside counts the bare weight, and each term takes its best hit only.
 */
import {expect, it} from 'vitest';
import {AddonSearch} from './search';

it('finds what has every word, names and beginnings first', () => {
  const search = new AddonSearch([
    [
      [1, ['Block shape']],
      [0.5, ['Changes how blocks look']]
    ],
    [
      [1, ['Unblock']],
      [0.5, ['For the shape of things']]
    ],
    [
      [1, ['Stage']],
      [0.25, ['block colour']]
    ],
    [[1, ['将积木保存为图片']]]
  ]);
  const find = (query: string): unknown[] => search.search(query).map(({index, score}) => [index, score]);
  // The items score 1 × 1.5, then 1 for the inside of `Unblock`, then 0.25 × 1.5 = 0.375. Capitals
  // make no difference.
  expect(find('BLOCK')).toEqual([
    [0, 1.5],
    [1, 1],
    [2, 0.375]
  ]);
  // Terms add up: 1.5 + 1.5 = 3, and 1 + 0.5 × 1.5 = 1.75. The third item lacks `shape` and drops
  // out.
  expect(find('block shape')).toEqual([
    [0, 3],
    [1, 1.75]
  ]);
  // Text without spaces is one long word, so this is a hit inside it, at the bare weight of 1.
  expect(find('积木')).toEqual([[3, 1]]);
  expect(find('hologram')).toEqual([]);
});
