/*
 * Measures how fast the code area of a built page responds: the time until scripts are on the
 * screen, and the longest task while typing in a field or dragging a script. Each benchmark starts
 * its own page, repeats its measurement on that page and returns the median, and the page is
 * closed even when a round fails. Rounds share one page, so whatever a round sets in motion has to
 * settle before the next one begins.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';
import {addSprite, findBlock} from '../../testing/code-area';
import {longestTask} from '../../testing/longest-task';
import {moveScripts} from '../../testing/move-scripts';

const ROUNDS = 5;

/** 5,000 blocks, half of them the numbers in the others. */
const blocks = moveScripts(250, 10);

async function withLargeSprites<T>(use: (page: Page) => Promise<T>): Promise<T> {
  const built = await startBuiltPage();
  try {
    const page = await built.open();
    await addSprite(page, 'Whale', blocks);
    await addSprite(page, 'Shark', blocks);
    await isDrawn(page);
    // The `await` matters: with a plain `return use(page)`, the `finally` block would close the
    // page while the measurement is still running.
    return await use(page);
  } finally {
    await built.close();
  }
}

/** Shows a sprite. Answers after how many milliseconds its scripts are on the screen. */
function timeToShow(page: Page, sprite: string): Promise<number> {
  // This function runs inside the page and cannot see variables of the test, so the sprite's name
  // is passed in as an argument.
  return page.evaluate(
    name =>
      new Promise<number>(resolve => {
        const start = performance.now();
        window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName(name)!.id);
        // Frame callbacks run before the browser paints. Stopping the clock right here would leave
        // out style, layout and paint, so a message, which is a task of its own, stops it.
        requestAnimationFrame(() => {
          // After the frame has been drawn.
          const {port1, port2} = new MessageChannel();
          port1.onmessage = () => resolve(performance.now() - start);
          port2.postMessage(null);
        });
      }),
    sprite
  );
}

async function openLongScript(count: number): Promise<number> {
  const built = await startBuiltPage();
  try {
    const page = await built.open();
    await addSprite(page, 'Snake', moveScripts(1, count));
    const times: number[] = [];
    for (let i = 0; i < ROUNDS; i++) {
      await addSprite(page, `Worm${i}`);
      times.push(await timeToShow(page, 'Snake'));
      // Outside the measured time, but needed: drawing left over from this round would otherwise
      // count in the next.
      await isDrawn(page);
    }
    return median(times);
  } finally {
    await built.close();
  }
}

async function isDrawn(page: Page): Promise<void> {
  await page.waitForFunction(() => (window as any).ScratchBlocks.getMainWorkspace().getDeferredScripts().size === 0);
  await page.waitForTimeout(500);
}

/**
 * Turns a single measurement into the function without arguments that a benchmark runs.
 */
const usually = (run: (page: Page, round: number) => Promise<number>) => (): Promise<number> =>
  withLargeSprites(async page => {
    const times: number[] = [];
    for (let i = 0; i < ROUNDS; i++) times.push(await run(page, i));
    return median(times);
  });

export default [
  {
    name: 'code-area-open-script-1000',
    unit: 'ms until one script of 1,000 blocks shows',
    max: 300,
    run: () => openLongScript(1000)
  },
  {
    name: 'code-area-open-script-4000',
    unit: 'ms until one script of 4,000 blocks shows',
    max: 1000,
    run: () => openLongScript(4000)
  },
  {
    name: 'code-area-switch-sprite',
    unit: 'ms until 5,000 blocks show',
    max: 400,
    run: usually(async (page, round) => {
      // Shark was added last, so round 0 begins with Whale and the sprites alternate from there.
      const result = await timeToShow(page, round % 2 ? 'Shark' : 'Whale');
      await isDrawn(page);
      return result;
    })
  },
  {
    name: 'code-area-longest-task-typing',
    unit: 'ms',
    max: 30,
    run: usually(async page => {
      const field = await findBlock(page, 'math_number');
      await page.mouse.click(field.x + 4, field.y);
      await page.waitForTimeout(300);
      const time = await longestTask(page, () => page.keyboard.type('12345', {delay: 50}));
      await page.keyboard.press('Escape');
      return time;
    })
  },
  {
    name: 'code-area-longest-task-dragging',
    unit: 'ms',
    max: 30,
    run: usually(async (page, round) => {
      const {x, y} = await findBlock(page, 'motion_movesteps');
      await page.mouse.move(x, y);
      return longestTask(page, async () => {
        await page.mouse.down();
        // Almost back, and upwards: the next round finds the same script at the same place.
        for (let i = 1; i < 20; i++) {
          // `way` rises to 10 at i = 10 and falls to 1 at i = 19: the pointer gets 100 pixels
          // aside and 10 up, and ends 10 aside and 1 up. Odd rounds go left, which evens out the
          // sideways remainder.
          const way = i <= 10 ? i : 20 - i;
          await page.mouse.move(x + way * 10 * (round % 2 ? -1 : 1), y - way);
          await page.waitForTimeout(16);
        }
        await page.mouse.up();
        await page.waitForTimeout(200);
      });
    })
  }
] satisfies Benchmark[];
