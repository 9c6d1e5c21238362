/*
 * Renders each drum at 44100 samples a second and checks that it is loud early, quiet at the end,
 * within its peak limit and at most three seconds long.
 */
import {expect, it} from 'vitest';
import {drums, renderDrum} from './music-drums';

it.each(drums.map(drum => [drum.name, drum] as const))('%s strikes at once and dies away', (_, drum) => {
  const samples = renderDrum(drum, 44100);
  const loudness = (from: number, to: number): number => {
    const part = samples.subarray(Math.floor(from * samples.length), Math.floor(to * samples.length));
    // Root mean square, so that negative samples count as much as positive ones.
    return Math.sqrt(part.reduce((sum, sample) => sum + sample * sample, 0) / part.length);
  };
  expect(samples.every(sample => Math.abs(sample) <= 0.81)).toBe(true);
  expect(loudness(0, 0.2)).toBeGreaterThan(0.03);
  expect(loudness(0.95, 1)).toBeLessThan(0.03);
  expect(samples.length / 44100).toBeLessThanOrEqual(3);
});
