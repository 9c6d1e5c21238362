/*
 * Measures the renderer inside a real browser and exports the results as a list of benchmarks,
 * each with a unit and an upper limit. Every run goes through inPage, which opens the stage page,
 * lets the run measure there and closes the browser again. The functions given to page.evaluate
 * run in the page, so they take their helpers from window.bench and cannot use this module's own
 * variables; only a plain result comes back.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../testing/benchmark';
import {startBrowserBench} from '../../testing/browser';

type Bench = typeof import('./test-stage');
declare const window: {bench: Bench; gc?: () => void};

/** What a frame takes when other programs leave the machine alone: a quarter of the frames do no worse. */
function undisturbed(times: number[]): number {
  // Of 60 times this picks index 15 in ascending order. Sorting changes the array that was passed
  // in, and without the comparison function the numbers would be ordered as text.
  return times.sort((a, b) => a - b)[times.length >> 2];
}

async function inPage(measure: (page: Page) => Promise<number>): Promise<number> {
  const browser = await startBrowserBench();
  try {
    // The await has to stay: a bare return of the promise would let the finally block close the
    // browser while the measurement still runs.
    return await measure(await browser.open('platform/renderer/test-stage.ts'));
  } finally {
    await browser.close();
  }
}

const benchmarks: Benchmark[] = [
  {
    name: 'renderer-frame',
    unit: 'ms',
    max: 40,
    run: () =>
      inPage(async page =>
        undisturbed(
          await page.evaluate(() => {
            const {TestStage, crowd} = window.bench;
            const stage = new TestStage(),
              frame = crowd(stage, 3000, 20_000);
            const gl = stage.renderer.canvas.getContext('webgl2')!,
              pixel = new Uint8Array(4);
            // The first frames also pay for setting up, but slow outliers like these do not move
            // the lower quartile.
            return Array.from({length: 60}, () => {
              const start = performance.now();
              frame();
              // Only an answer proves that the work is done.
              gl.bindFramebuffer(gl.FRAMEBUFFER, null);
              gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
              return performance.now() - start;
            });
          })
        )
      )
  },
  {
    name: 'renderer-draw-calls',
    unit: 'calls',
    max: 6,
    run: () =>
      inPage(page =>
        page.evaluate(() => {
          const {TestStage, crowd} = window.bench;
          const stage = new TestStage(),
            frame = crowd(stage, 3000, 20_000),
            {stats} = stage.renderer;
          // This frame takes the one-time work, so the difference below counts the draw calls of
          // the second frame alone.
          frame();
          const before = stats.draws;
          frame();
          // Reading back even once, in either frame, gives Infinity and so fails whatever the
          // number of draw calls.
          return stats.readbacks ? Infinity : stats.draws - before;
        })
      )
  },
  {
    name: 'renderer-touching',
    unit: 'ms',
    max: 0.3,
    run: () =>
      inPage(async page =>
        median(
          await page.evaluate(() => {
            const {TestStage, seededRandom} = window.bench;
            const stage = new TestStage(),
              random = seededRandom(1);
            // Rings around their middles: boxes meet much more often than pixels do.
            const ring = stage.bitmap(20, 20, (x, y) => [
              0,
              0,
              0,
              Math.abs(Math.hypot(x - 9.5, y - 9.5) - 9) < 1 ? 255 : 0
            ]);
            const others = Array.from({length: 2000}, () =>
              stage.sprite(ring, random() * 480 - 240, random() * 360 - 180)
            );
            // Only the 60 pixels of the diagonal can touch, and with the faintest opacity there
            // is, 1 of 255.
            const me = stage.sprite(stage.bitmap(60, 60, (x, y) => [0, 0, 0, x === y ? 1 : 0]));
            // Rings that do touch are left out, so the timed call has to go through all the others
            // and cannot stop at an early hit.
            const apart = others.filter(other => !stage.renderer.isTouchingDrawables(me, [other]));
            return Array.from({length: 200}, (_, i) => {
              // Positions that change, as in a game, so that nothing is remembered from the test before.
              for (const other of apart) stage.renderer.updateDrawableVisible(other, true);
              // The size alternates between 100 and 100.000001, a change too small to matter for
              // what touches.
              stage.renderer.updateDrawableDirectionScale(me, 90, [100 + (i % 2) / 1e6, 100]);
              const start = performance.now();
              stage.renderer.isTouchingDrawables(me, apart);
              return performance.now() - start;
            });
          })
        )
      )
  },
  {
    name: 'renderer-heap-growth',
    unit: 'KB a frame',
    max: 1,
    run: () =>
      inPage(page =>
        page.evaluate(() => {
          const {TestStage, crowd} = window.bench;
          const stage = new TestStage(),
            frame = crowd(stage, 3000, 20_000);
          const heap = (): number => {
            // Collecting first leaves only memory that is still in use, otherwise garbage from the
            // frames would count as growth.
            window.gc!();
            return (performance as unknown as {memory: {usedJSHeapSize: number}}).memory.usedJSHeapSize;
          };
          // Caches and buffers may grow to their working size during these frames without being
          // counted.
          for (let i = 0; i < 60; i++) frame();
          const before = heap();
          for (let i = 0; i < 600; i++) frame();
          // A heap that shrank counts as 0. Growth of 614,400 bytes over the 600 frames would be
          // exactly 1 KB a frame.
          return Math.max(0, heap() - before) / 600 / 1024;
        })
      )
  },
  {
    name: 'renderer-pictures-kept',
    unit: 'drawings in memory after 100 that were replaced',
    max: 40,
    run: () =>
      inPage(async page => {
        const session = await page.context().newCDPSession(page);
        await session.send('Performance.enable');
        // The browser has a document for each drawing.
        const documents = async (): Promise<number> =>
          (await session.send('Performance.getMetrics')).metrics.find(({name}) => name === 'Documents')!.value;
        const before = await documents();
        await page.evaluate(async () => {
          const stage = new window.bench.TestStage(),
            {renderer} = stage;
          const sprite = renderer.createDrawable('sprite');
          // Each round makes two drawings, the first and its replacement, which gives the 100 of
          // the unit.
          for (let i = 0; i < 50; i++) {
            // The browser itself keeps small ones for a while.
            const path = `M${i} 0${'h9v9'.repeat(20_000)}`;
            const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"><path d="${path}"/></svg>`;
            const skin = await stage.svg(svg);
            renderer.updateDrawableSkinId(sprite, skin);
            renderer.draw();
            // Only the first h9 is replaced, which is enough to make it a different drawing of the
            // same length.
            renderer.updateSVGSkin(skin, svg.replace('h9', 'h8'));
            await renderer.whenSkinReady(skin);
            renderer.draw();
            renderer.destroySkin(skin);
          }
        });
        // Infinity lets the loop start. It ends as soon as 40 or fewer are left, or after 15 waits
        // of 300 ms.
        let kept = Infinity;
        // The browser gives them up one after the other.
        for (let i = 0; i < 15 && kept > 40; i++) {
          await page.evaluate(() => window.gc!());
          await page.waitForTimeout(300);
          kept = (await documents()) - before;
        }
        return kept;
      })
  }
];

export default benchmarks;
