/*
 * Measures how quickly a very large workspace opens, reacts to a press, follows a drag and changes
 * the size of its blocks. The measuring itself happens inside the page, and here tries are
 * repeated and reduced to their median, which is held against a maximum in milliseconds. The
 * benchmarks share one browser, started by the first that needs it, while each run opens and
 * closes pages of its own.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBrowserBench, type BrowserBench} from '../../../testing/browser';

declare const window: {bench: typeof import('./large')};

let browser: BrowserBench | undefined;
/**
 * The browser is kept for later calls, so its start is paid for once and lies outside the measured
 * times.
 */
async function openPage(): Promise<Page> {
  browser ??= await startBrowserBench();
  return browser.open('platform/block-editor/tests/large.ts');
}
export const close = (): Promise<void> | undefined => browser?.close();

/** The middle one of five tries in a workspace of 20,000 blocks. */
async function dragging(what: 'press' | 'frame'): Promise<number> {
  const page = await openPage();
  await page.evaluate(() => window.bench.openLarge());
  const tries: number[] = [];
  for (let i = 0; i < 5; i++) tries.push((await page.evaluate(() => window.bench.dragOne()))[what]);
  await page.close();
  return median(tries);
}

const benchmarks: Benchmark[] = [
  {
    name: 'blocks-first-frame',
    unit: 'ms',
    max: 400,
    // Opening is measured on a fresh page each time, since a page that has already loaded the
    // library would not start from the same state.
    async run() {
      const tries: number[] = [];
      for (let i = 0; i < 3; i++) {
        const page = await openPage();
        tries.push((await page.evaluate(() => window.bench.openLarge())).first);
        await page.close();
      }
      return median(tries);
    }
  },
  {name: 'blocks-drag-frame', unit: 'ms', max: 20, run: () => dragging('frame')},
  {
    name: 'blocks-other-shape',
    unit: 'ms',
    max: 500,
    async run() {
      const page = await openPage();
      const tries = await page.evaluate(async () => {
        await window.bench.openLarge(250);
        const times: number[] = [];
        // The tries go through three different paddings, so that each one really changes the
        // shapes.
        for (const size of [0.7, 1, 1.5]) times.push(await window.bench.reshape(size));
        return times;
      });
      await page.close();
      return median(tries);
    }
  },
  {name: 'blocks-press', unit: 'ms', max: 100, run: () => dragging('press')}
];
export default benchmarks;
