/*
 * Runs the effects in a real browser, since they need its offline audio rendering. One page is
 * opened for all tests, and `apply` sends each case into it and brings back plain numbers. The
 * tests compare lengths, the loudness in and around the selection, and the place of the selection
 * afterwards.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBrowserBench, type BrowserBench} from '../../../../testing/browser';
import type {SoundEffect} from './sound-effects';

/**
 * Only a type, for the functions given to `page.evaluate`: they run in the page, and see nothing
 * of this module but their arguments.
 */
declare const window: {bench: typeof import('./sound-effects')};

let bench: BrowserBench;
let page: Page;
beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('gui/panes/sounds/effects/sound-effects.ts');
});
afterAll(() => bench.close());

/** Applies the effect to a tone of half the loudness; tells what becomes of it, a tenth of a second at a time. */
const apply = (effect: SoundEffect, from: number, to: number, length = 22050) =>
  page.evaluate(
    async ([name, start, end, count]) => {
      // Made inside the page, as an `AudioBuffer` cannot be passed into it.
      const buffer = new AudioBuffer({length: count, sampleRate: 22050, numberOfChannels: 1});
      buffer.copyToChannel(
        Float32Array.from({length: count}, (_, i) => Math.sin(i * 0.2) / 2),
        0
      );
      const changed = await window.bench.applyEffect(buffer, name, start, end);
      // 2205 samples are a tenth of a second at this rate. Pieces beyond the end are empty and
      // give 0.
      const peaks = Array.from({length: 10}, (_, i) =>
        changed.samples.subarray(i * 2205, (i + 1) * 2205).reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
      );
      return {length: changed.samples.length, start: changed.start, end: changed.end, peaks};
    },
    [effect, from, to, length] as const
  );

// The speed changes by 2 ** (1/3), about 1.26: 10000 / 1.26 gives 7937 samples, 10000 * 1.26 gives
// 12599. The echo adds its tail of 0.75 seconds.
it.each([
  ['faster', 10000, 7937],
  ['slower', 10000, 12599],
  ['echo', 22050, Math.floor(1.75 * 22050)],
  ['robot', 22050, 22050]
] as const)('%s makes %d samples %d', async (effect, before, after) => {
  expect((await apply(effect, 0, 1, before)).length).toBe(after);
});

// The tone peaks at 0.5, so a gain of 1.25 gives 0.625. A fade in from 0.3 to 0.7 has reached a
// quarter at 0.4, hence 0.125 for the first tenth.
it.each([
  ['higher', [0.5, 0.625, 0.625, 0.625, 0.5]],
  ['lower', [0.5, 0.375, 0.375, 0.375, 0.5]],
  ['mute', [0.5, 0, 0, 0, 0.5]],
  ['fade in', [0.5, 0.125, 0.25, 0.375, 0.5]],
  ['fade out', [0.5, 0.5, 0.375, 0.25, 0.5]]
] as const)('%s changes the selection and nothing else', async (effect, loudness) => {
  const {peaks} = await apply(effect, 0.3, 0.7);
  // The tenths of a second from 0.1 to 0.2, 0.3 to 0.6, and 0.8 to 0.9. At the ends of the selection it changes softly.
  for (const [i, at] of [1, 3, 4, 5, 8].entries()) expect(peaks[at]).toBeCloseTo(loudness[i], 1);
});

it('tells where the selection is afterwards, and reverses only that', async () => {
  const {start, end} = await apply('faster', 0.5, 1, 20000);
  // The first 10000 samples stay and the other 10000 shrink to 7937, so the selection starts at
  // 10000 of 17937.
  expect([start, end]).toEqual([expect.closeTo(10000 / 17937, 4), expect.closeTo(1, 4)]);
  const reversed = await page.evaluate(async () => {
    const buffer = new AudioBuffer({length: 8, sampleRate: 22050, numberOfChannels: 1});
    buffer.copyToChannel(
      Float32Array.from({length: 8}, (_, i) => i / 8),
      0
    );
    return [...(await window.bench.applyEffect(buffer, 'reverse', 0.25, 0.5)).samples].map(sample => sample * 8);
  });
  // From 0.25 to 0.5 of eight samples are those at 2 and 3, which change places.
  expect(reversed).toEqual([0, 1, 3, 2, 4, 5, 6, 7]);
});
