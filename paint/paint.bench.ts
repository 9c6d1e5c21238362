/*
 * Measures in a browser how long strokes keep the page busy and how much memory their undo steps
 * hold. Each benchmark opens the paint page afresh, puts a costume into it through `window.bench`
 * and returns one number, to be held against its `max`.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../testing/benchmark';
import {startBrowserBench} from '../testing/browser';

async function onPaintPage(measure: (page: Page) => Promise<number>): Promise<number> {
  const bench = await startBrowserBench();
  try {
    return await measure(await bench.open('paint/testing/paint-page.tsx'));
  } finally {
    // Runs also when measuring throws, so no browser outlives its benchmark.
    await bench.close();
  }
}

const strokeAmong = (paths: number, max: number): Benchmark => ({
  name: `paint-stroke-among-${paths}-paths`,
  unit: 'ms that the page is busy after a stroke',
  max,
  run: () =>
    onPaintPage(async page => {
      await page.evaluate(
        count => window.bench.open({imageFormat: 'svg', image: window.bench.drawPaths(count)}),
        paths
      );
      // The median of nine strokes, so a single slow one does not decide the result.
      return median(await page.evaluate(() => window.bench.timeStrokes(9)));
    })
});

const photo = (name: string, unit: string, max: number, measure: (page: Page) => Promise<number>): Benchmark => ({
  name,
  unit,
  max,
  run: () =>
    onPaintPage(async page => {
      await page.evaluate(() => window.bench.open({imageFormat: 'png', image: window.bench.drawPicture(960, 720)}));
      return measure(page);
    })
});

export default [
  strokeAmong(500, 100),
  strokeAmong(2000, 400),
  photo('paint-stroke-on-photo', 'ms that the page is busy after a stroke', 50, async page =>
    median(await page.evaluate(() => window.bench.timeStrokes(15)))
  ),
  photo('paint-photo-memory', 'MB for 100 strokes across a photo of 960 x 720', 300, page =>
    page.evaluate(async () => {
      await window.bench.timeStrokes(100);
      const {stack} = window.bench.state().undo;
      // Steps share the tiles that did not change between them. The set counts such a tile once.
      const tiles = new Set(stack.flatMap(({json}) => json.bitmap?.tiles ?? []));
      return [...tiles].reduce((bytes, tile) => bytes + tile.byteLength, 0) / 1e6;
    })
  )
] satisfies Benchmark[];
