import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../../testing/browser';

declare const window: {bench: typeof import('./random')};

let browser: BrowserBench;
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

// Any seed must pass; more of them find more. Every third one works from right to left.
test('the block container follows every edit, also undone and repeated', async () => {
  const wrong = await Promise.all(
    [
      [1, 2],
      [3, 4],
      [5, 6]
    ].map(async seeds => {
      const page = await openPage();
      const results: string[] = [];
      for (const seed of seeds) results.push(await page.evaluate(one => window.bench.run(one, 50), seed));
      return results.join('');
    })
  );
  expect(wrong.join('')).toBe('');
  expect(errors).toEqual([]);
}, 300_000);
