/*
 * Measures how long the find bar takes to list its items and to react to a key, in a sprite large
 * enough to make slow reading or searching show. `scripts` builds the project, `inLargeSprite`
 * opens it and waits until all scripts are drawn, and both benchmarks return a median, so that one
 * slow run counts little.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';
import {longestTask} from '../../testing/longest-task';
import {block, loadSmallProject} from '../../testing/small-project';

const SCRIPTS = 500;
const LENGTH = 20;

function scripts(): Record<string, object> {
  return Object.fromEntries(
    Array.from({length: SCRIPTS * LENGTH}, (_, i) => {
      // Block 45 is place 5 of script 2, so its id is `b2_5`. Place 0 is the hat, and place 19 has
      // no next block.
      const [script, at] = [Math.floor(i / LENGTH), i % LENGTH];
      const id = (place: number): string => `b${script}_${place}`;
      const own =
        at === 0
          ? block('event_whenflagclicked', null, id(1))
          : block('looks_say', id(at - 1), at < LENGTH - 1 ? id(at + 1) : null, {
              MESSAGE: [1, [10, `text ${script} ${at}`]]
            });
      // Twenty scripts stand in a row: script 45 is at x 2000, y 2000.
      return [id(at), {...own, x: (script % 20) * 400, y: Math.floor(script / 20) * 1000}];
    })
  );
}

async function inLargeSprite<T>(use: (page: Page) => Promise<T>): Promise<T> {
  const built = await startBuiltPage();
  try {
    const page = await built.open();
    await loadSmallProject(page, {sprites: [{name: 'Big', blocks: scripts()}]});
    // Scripts drawn during a measurement would be counted in it, so none may be left waiting.
    await page.waitForFunction(
      () => (window as any).ScratchBlocks?.getMainWorkspace()?.getDeferredScripts().size === 0,
      null,
      {timeout: 300_000}
    );
    await page.waitForTimeout(1000);
    return await use(page);
  } finally {
    // Closes the page server even when loading or measuring fails.
    await built.close();
  }
}

/** In a sprite of 10,000 blocks. */
export default [
  {
    name: 'find-bar-open',
    unit: 'ms',
    max: 300,
    run: () =>
      inLargeSprite(async page => {
        const times = [];
        for (let i = 0; i < 5; i++) {
          times.push(
            await page.evaluate(async () => {
              // Makes the bar forget the items it has read. Without it only the first of the five
              // runs would include reading the sprite.
              window.vm!.runtime.emitProjectChanged();
              const start = performance.now();
              document.getElementById('kq-find-input')!.focus();
              while (!document.querySelector('.kq-find-dropdown [role=option]'))
                await new Promise(requestAnimationFrame);
              const time = performance.now() - start;
              // The list closes on blur and needs time to go, or the next run would find the old
              // rows and end at once.
              document.getElementById('kq-find-input')!.blur();
              await new Promise(resolve => setTimeout(resolve, 300));
              return time;
            })
          );
        }
        return median(times);
      })
  },
  {
    name: 'find-bar-key',
    unit: 'ms, longest task of a key',
    max: 50,
    run: () =>
      inLargeSprite(async page => {
        await page.keyboard.press('Control+f');
        // Keeps the work of opening the list out of the first key's time.
        await page.waitForTimeout(500);
        const times = [];
        for (const key of 'text49') {
          times.push(
            await longestTask(page, async () => {
              await page.keyboard.press(key);
              await page.waitForTimeout(300);
            })
          );
        }
        return median(times);
      })
  }
] satisfies Benchmark[];
