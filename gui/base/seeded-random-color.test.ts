/*
 * Draws thirty colours from the shared sequence and checks that their channels stay within 50 to
 * 149.
 */
import {expect, it} from 'vitest';
import {seededRandomColor} from './seeded-random-color';

it('gives colours of middle brightness', () => {
  const channels = Array.from({length: 30}, seededRandomColor).flatMap(color => color.match(/\d+/g)!.map(Number));
  expect(Math.min(...channels) >= 50 && Math.max(...channels) <= 149).toBe(true);
});
