/*
 * Checks which of five costumes skinsAround picks, farthest first, and how strongly.
 */
import {expect, it} from 'vitest';
import {skinsAround, type Skinning} from './skins';

// Of nine wanted before costume 4, distance 3 keeps 25 - 2 * 10 = 5 percent; distance 4 falls
// below zero.
it.each([
  [1, 0, 2, '1 25'],
  [2, 1, 2, '0 15, 3 25, 1 25'],
  [9, 0, 4, '1 5, 2 15, 3 25'],
  [1, 1, 0, '1 25'],
  [0, 0, 2, '']
])('%i before and %i after costume %i', (previous, next, index, shown) => {
  const skins = skinsAround(index, 5, {previous, next, opacity: 25, opacityStep: 10} as Skinning);
  expect(skins.map(skin => `${skin.index} ${Math.round(100 * skin.opacity)}`).join(', ')).toBe(shown);
});
