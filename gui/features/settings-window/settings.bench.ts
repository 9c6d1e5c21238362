/*
 * Measures how long the settings window and changes of the theme keep a page with a large script
 * busy. Each benchmark gets a page of its own from `withPage`, does its steps there and returns
 * one number, which belongs to the `max` beside it. Most repeat the step through `usually` and
 * take the median, while the slider is measured once over a row of key presses. The last one
 * compares two pages and returns a ratio instead of a time.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage, type OpenOptions} from '../../testing/built-page';
import {addSprite, findBlock} from '../../testing/code-area';
import {longestTask} from '../../testing/longest-task';
import {moveScripts} from '../../testing/move-scripts';

/**
 * With 15 rounds the median is the eighth time in order, so a few slow rounds do not decide the
 * result.
 */
const ROUNDS = 15;

/** 5,000 blocks, half of them the numbers in the others. */
const blocks = moveScripts(250, 10);

/** A page with a large script, after it has fetched the settings' code. */
async function withPage(use: (page: Page) => Promise<number>, options?: OpenOptions): Promise<number> {
  const built = await startBuiltPage();
  // The deferred scripts must be finished and the page at rest before `use` starts, or their work
  // would be counted too. The result is awaited inside the block, since the page would otherwise
  // be closed while it is still measured.
  try {
    const page = await built.open(options);
    await addSprite(page, 'Whale', blocks);
    await page.waitForFunction(() => (window as any).ScratchBlocks.getMainWorkspace().getDeferredScripts().size === 0);
    await page.waitForTimeout(4500);
    return await use(page);
  } finally {
    await built.close();
  }
}

/**
 * One round after the other, never at once. The round's number lets the caller alternate what it
 * does.
 */
async function usually(run: (round: number) => Promise<number>): Promise<number> {
  const times: number[] = [];
  for (let i = 0; i < ROUNDS; i++) times.push(await run(i));
  return median(times);
}

/**
 * Plain data, because it is sent into the page; the key that is present tells the cases apart.
 */
type Action = {theme: string; value: string} | {open: true} | {press: string};

/** Milliseconds until the frame after it has been drawn. */
const timeOf = (page: Page, action: Action): Promise<number> =>
  page.evaluate(async what => {
    const start = performance.now();
    const store = window.ReduxStore!;
    if ('theme' in what) {
      const {theme} = store.getState().scratchGui.theme;
      store.dispatch({type: 'scratch-gui/theme/SET_THEME', theme: theme.set(what.theme as 'gui', what.value)});
    } else if ('open' in what) {
      store.dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'settingsModal'});
    } else {
      document.querySelector<HTMLElement>(`nav button[title="${what.press}"]`)!.click();
    }
    // The callback of `requestAnimationFrame` runs before the frame is painted. The message posted
    // from it arrives as a task of its own afterwards, so the time includes layout and painting.
    await new Promise(resolve =>
      requestAnimationFrame(() => {
        const {port1, port2} = new MessageChannel();
        port1.onmessage = resolve;
        port2.postMessage(null);
      })
    );
    return performance.now() - start;
  }, action);

const changeTheme = (theme: string, values: string[]) => (): Promise<number> =>
  withPage(page =>
    usually(async round => {
      // The values take turns, so each round sets another one than the round before and there is a
      // real change to measure.
      const time = await timeOf(page, {theme, value: values[round % values.length]});
      await page.waitForTimeout(1000);
      return time;
    })
  );

async function openSettings(page: Page): Promise<void> {
  await timeOf(page, {open: true});
  await page.waitForSelector('h2.section');
  await page.waitForTimeout(500);
}

/** Milliseconds of work while a block is dragged about. */
const dragTime = (page: Page): Promise<number> =>
  usually(async round => {
    // Looked up in each round, because the round before has moved the block.
    const {x, y} = await findBlock(page, 'motion_movesteps');
    await page.mouse.move(x, y);
    await page.mouse.down();
    const time = await longestTask(page, async () => {
      // Twenty steps of 5 pixels, 100 in all, to the right in even rounds and to the left in odd
      // ones, so the block does not wander off sideways. It moves 40 down each time.
      for (let i = 1; i <= 20; i++) {
        await page.mouse.move(x + i * 5 * (round % 2 ? -1 : 1), y + i * 2);
        await page.waitForTimeout(16);
      }
    });
    await page.mouse.up();
    return time;
  });

export default [
  {
    name: 'settings-open',
    unit: 'ms',
    max: 100,
    run: () =>
      withPage(page =>
        usually(async () => {
          const time = await timeOf(page, {open: true});
          await page.waitForTimeout(500);
          // Closes the dialog, so that the next round opens it again.
          await page.keyboard.press('Escape');
          await page.waitForTimeout(500);
          return time;
        })
      )
  },
  {
    name: 'settings-other-page',
    unit: 'ms',
    max: 50,
    run: () =>
      withPage(async page => {
        await openSettings(page);
        return usually(async round => {
          // Settings open at another page, so already the first press changes the page.
          const time = await timeOf(page, {press: ['Editor', 'Menu Bar', 'Experimental'][round % 3]});
          await page.waitForTimeout(200);
          return time;
        });
      })
  },
  {
    name: 'settings-slider-longest-task',
    unit: 'ms',
    max: 16,
    run: () =>
      withPage(async page => {
        await openSettings(page);
        await timeOf(page, {press: 'Frosted Glass'});
        // Switched on first, since the sliders are needed below; the pause keeps that work out of
        // the measurement.
        await page.getByLabel('Enable Frosted Glass').click();
        await page.waitForTimeout(1000);
        await page.getByRole('slider').first().focus();
        return longestTask(page, async () => {
          for (let i = 0; i < 8; i++) {
            // Left for 0, 3 and 6, right for the others, so the value keeps changing in both
            // directions.
            await page.keyboard.press(i % 3 ? 'ArrowRight' : 'ArrowLeft');
            await page.waitForTimeout(60);
          }
        });
      })
  },
  {name: 'theme-accent', unit: 'ms with 5,000 blocks', max: 150, run: changeTheme('accent', ['red', 'blue', 'pink'])},
  {
    name: 'theme-block-colors',
    unit: 'ms with 5,000 blocks',
    max: 500,
    run: changeTheme('blocks', ['high-contrast', 'dark', 'three'])
  },
  {
    name: 'theme-glass-dragging',
    unit: 'times as long as without',
    max: 1.2,
    async run() {
      const plain = await withPage(dragTime);
      // The same drag with a wallpaper and frosted glass, divided by the plain one: 12 ms against
      // 10 ms gives 1.2, the limit.
      return (
        (await withPage(dragTime, {
          before: () => {
            const url = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg"><path d="M0 0h9v9"/></svg>')}`;
            localStorage.setItem('zp:theme', JSON.stringify({wallpaper: {url}}));
            localStorage.setItem('ov:frosted-glass', '{"enabled":true}');
          }
        })) / plain
      );
    }
  }
] satisfies Benchmark[];
