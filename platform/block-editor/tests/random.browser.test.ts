/*
 * Runs the random editing rounds of `./random` in real browser pages and passes when they report
 * no difference. One browser, started before the tests, serves them all. `edit` opens a page for
 * each group of seeds, lets the groups run side by side, and collects the texts that the runs
 * return.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../../testing/browser';

declare const window: {bench: typeof import('./random')};

let browser: BrowserBench;
/**
 * Shared by all tests and not emptied between them, so an uncaught page error from one test also
 * fails the checks of later ones.
 */
const errors: Error[] = [];
async function openPage(): Promise<Page> {
  const page = await browser.open('platform/block-editor/tests/random.ts', {width: 1300, height: 800});
  page.on('pageerror', error => errors.push(error));
  return page;
}
beforeAll(async () => {
  browser = await startBrowserBench();
});
afterAll(() => browser.close());

/** Any seed must pass; more of them find more. Every third one works from right to left. */
async function edit(seeds: readonly number[][], steps: number, length = 0, isFollowed = false): Promise<void> {
  // Groups run in parallel, but the seeds within one take turns: `run` replaces the page's
  // `Math.random` and empties its log, so two runs cannot share a page at once.
  const wrong = await Promise.all(
    seeds.map(async own => {
      const page = await openPage();
      const results: string[] = [];
      for (const seed of own) {
        results.push(
          await page.evaluate(
            ([one, count, blocks, followed]) => window.bench.run(one, count, blocks, followed === 1),
            [seed, steps, length, Number(isFollowed)]
          )
        );
      }
      return results.join('');
    })
  );
  expect(wrong.join('')).toBe('');
  expect(errors).toEqual([]);
}

test('the block container follows every edit, also undone and repeated', async () => {
  await edit(
    [
      [1, 2],
      [3, 4],
      [5, 6]
    ],
    50
  );
}, 300_000);

test('it also follows edits of a long script that is only partly drawn', async () => {
  await edit([[1], [2], [3]], 20, 450);
}, 300_000);

test('a second workspace shows the same when it only hears of the edits', async () => {
  await edit(
    [
      [11, 12],
      [13, 27]
    ],
    40,
    0,
    true
  );
  await edit([[41]], 15, 450, true);
}, 300_000);
