/*
 * Checks the shape of the diode curve: it starts flat, never falls, rises in tiny steps and ends
 * near 1.42.
 */
import {expect, it} from 'vitest';
import {diodeCurve} from './effect-nodes';

it('lets a diode pass more and more, without a jump that would crackle', () => {
  const steps = Array.from(diodeCurve, (value, i) => value - (diodeCurve[i - 1] ?? 0));
  expect(Math.min(...steps)).toBe(0);
  expect(Math.max(...steps)).toBeLessThan(0.01);
  expect(diodeCurve.at(-1)).toBeCloseTo(1.42, 2);
});
