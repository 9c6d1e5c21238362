/*
 * Measures what addons cost an editor: the time to start, the longest task after an edit, the
 * frames of a running project, a search among sprites and the delay of a switch. The `run`
 * functions open a browser of their own through `withPage` and return one number, which is held
 * against `max` or `min`. Start and frames are ratios, for which the same work is also done in a
 * page where `switchOff` has stored the addons as disabled. The others are milliseconds.
 * Measurements are repeated and reduced to a median, or for frames to the best round.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../../testing/benchmark';
import {addSprite, findBlock} from '../../testing/code-area';
import {longestTask} from '../../testing/longest-task';
import {moveScripts} from '../../testing/move-scripts';
import {forever, loadSmallProject} from '../../testing/small-project';
import {startBuiltPage, type BuiltPage, type OpenOptions} from '../../testing/built-page';
import {addonManifests} from '../../base/addon-settings/addon-manifests';
import {VERSION} from '../../base/addon-settings/stored-settings';

/**
 * An odd number, so that the median is a value that was really measured.
 */
const ROUNDS = 5;
/** The median of fewer differs from run to run by more than addons may take. */
const STARTS = 21;

async function withPage<T>(use: (built: BuiltPage) => Promise<T>): Promise<T> {
  const built = await startBuiltPage();
  try {
    // Without `await` the `finally` would close the browser while `use` is still working in it.
    return await use(built);
  } finally {
    await built.close();
  }
}

/** Without it, those addons run that are on from the start. */
const switchOff = {
  content: `localStorage.setItem('zp:addons', '${JSON.stringify({
    _: VERSION,
    ...Object.fromEntries([...addonManifests.keys()].map(id => [id, {enabled: false}]))
  })}')`
};

/** Milliseconds until there are blocks to work with. */
async function startTime(built: BuiltPage, before?: OpenOptions['before']): Promise<number> {
  const page = await built.open({before});
  // The globals appear bit by bit. As long as one is absent the chain gives undefined, and
  // `undefined > 5` is false, so the wait goes on.
  await page.waitForFunction(
    () => (window as any).ScratchBlocks?.getMainWorkspace()?.getFlyout()?.getWorkspace().getTopBlocks(false).length > 5
  );
  // This clock starts with the navigation of the page, so the time includes loading and not the
  // opening of the tab before it.
  const time = await page.evaluate(() => performance.now());
  await page.close();
  return time;
}

/** A project of 50,000 blocks, half of them the numbers in the others, with a sprite that turns for ever. */
async function openLarge(built: BuiltPage, before?: OpenOptions['before']): Promise<Page> {
  const page = await built.open({before});
  // Something has to run without end, or there would be no work in the frames that are counted.
  await addSprite(page, 'Wheel', forever(['motion_turnright', {DEGREES: [1, [4, '5']]}]));
  // Ten sprites with 250 scripts of 10 blocks make 25,000 blocks, and the number in each doubles
  // that.
  for (let i = 0; i < 10; i++) await addSprite(page, `Whale${i}`, moveScripts(250, 10));
  // Scripts that are still waiting to be built would otherwise be built during the measurement and
  // be counted as its work.
  await page.waitForFunction(() => (window as any).ScratchBlocks.getMainWorkspace().getDeferredScripts().size === 0);
  await page.waitForTimeout(3000);
  return page;
}

/** Frames in two seconds of the running project. */
async function countFrames(page: Page): Promise<number> {
  // Two large projects are open at once, and browsers slow down the timers of a page in the
  // background.
  await page.bringToFront();
  return page.evaluate(async () => {
    const {runtime} = window.vm!;
    let frames = 0;
    const count = (): void => void frames++;
    window.vm!.greenFlag();
    // The first half second after the start is left out of the count.
    await new Promise(resolve => setTimeout(resolve, 500));
    runtime.on('AFTER_EXECUTE', count);
    await new Promise(resolve => setTimeout(resolve, 2000));
    runtime.off('AFTER_EXECUTE', count);
    // A project that ran on would take processor time from the other page while that one is
    // counted.
    window.vm!.stopAll();
    return frames;
  });
}

export default [
  {
    name: 'addons-start',
    unit: 'times as long as without addons',
    max: 1.05,
    run: () =>
      withPage(async built => {
        // The first start after the browser opens is thrown away, since it also pays for cold
        // caches.
        await startTime(built);
        const ratios: number[] = [];
        for (let i = 0; i < STARTS; i++) {
          // Neither always comes first.
          const before = i % 2 ? await startTime(built) : null;
          const plain = await startTime(built, switchOff);
          // In odd rounds the start with addons was measured before the plain one, in even rounds
          // it is measured here, after it. 1050 ms against 1000 ms gives 1.05, which is the limit.
          ratios.push((before ?? (await startTime(built))) / plain);
        }
        return median(ratios);
      })
  },
  {
    name: 'addons-edit',
    unit: 'ms of the longest task that follows an edit among 50,000 blocks',
    max: 50,
    run: () =>
      withPage(async built => {
        const page = await openLarge(built);
        const times: number[] = [];
        for (let i = 0; i < ROUNDS; i++) {
          const field = await findBlock(page, 'math_number');
          await page.mouse.click(field.x + 4, field.y);
          // Types 05, 15, 25 and so on, so that the value differs from round to round and there is
          // a change to work on.
          await page.keyboard.type(`${i}5`);
          await page.keyboard.press('Enter');
          times.push(await longestTask(page, () => page.waitForTimeout(2500)));
        }
        return median(times);
      })
  },
  {
    name: 'addons-frames',
    unit: 'of the frames that a running project has without addons',
    min: 0.98,
    run: () =>
      withPage(async built => {
        const plain = await openLarge(built, switchOff);
        const full = await openLarge(built);
        // Keeps the best round of each page, because disturbances from outside lower a count and
        // hardly raise it. With 60 frames without addons, 59 with them give 0.983 and pass, while
        // 58 give 0.967 and fail.
        const frames = {plain: 0, full: 0};
        for (let i = 0; i < ROUNDS; i++) {
          frames.plain = Math.max(frames.plain, await countFrames(plain));
          frames.full = Math.max(frames.full, await countFrames(full));
        }
        return frames.full / frames.plain;
      })
  },
  {
    name: 'addons-search-sprites',
    unit: 'ms until 1,000 sprites have been searched',
    max: 50,
    run: () =>
      withPage(async built => {
        const searching = {
          content: `localStorage.setItem('zp:addons', '{"_":${VERSION},"search-sprites":{"enabled":true}}')`
        };
        const page = await built.open({before: searching});
        await loadSmallProject(page, {sprites: Array.from({length: 1000}, (_, i) => ({name: `Fish ${i}`}))});
        await page.waitForTimeout(3000);
        const field = page.getByPlaceholder('Search sprites');
        const times: number[] = [];
        // The steps narrow and widen the list: of the names Fish 0 to Fish 999, 271 contain a 5
        // and 19 contain 55, and an empty field brings back the whole thousand.
        for (const text of ['5', '55', '', 'f', '']) {
          times.push(
            await longestTask(page, async () => {
              await field.fill(text);
              // The pause belongs to the measured action, so that work which begins a moment after
              // the typing is counted as well.
              await page.waitForTimeout(300);
            })
          );
        }
        return median(times);
      })
  },
  {
    name: 'addons-switch',
    unit: 'ms until an open editor shows a switched addon',
    max: 300,
    run: () =>
      withPage(async built => {
        // Both pages come from one context because they have to share their storage; pages of
        // separate contexts don't.
        const context = await built.browser.newContext();
        const [addons, editor] = [await context.newPage(), await context.newPage()];
        await addons.goto(built.url.replace('gui/gui.html', 'addons/addons.html'));
        await editor.goto(built.url);
        await editor.waitForFunction(() => document.querySelector('.scratchCategoryItemBubble'));
        await editor.waitForTimeout(1000);
        const times: number[] = [];
        for (let i = 0; i < ROUNDS; i++) {
          // Not awaited yet: the editor must already be looking when the switch is pressed. Even
          // rounds wait for the pictures to appear and odd ones for them to go.
          const shown = editor.evaluate(
            isOn =>
              new Promise<number>(resolve => {
                const look = (): void => {
                  const {backgroundImage} = getComputedStyle(document.querySelector('.scratchCategoryItemBubble')!);
                  if ((backgroundImage !== 'none') === isOn) resolve(Date.now());
                  else setTimeout(look, 5);
                };
                look();
              }),
            i % 2 === 0
          );
          // The click happens inside the page, so the time the test takes to find and reach the
          // switch isn't counted. `Date.now()` is used on both sides because `performance.now()`
          // starts at a different moment in each page.
          const pressed = await addons.evaluate(() => {
            const now = Date.now();
            const row = [...document.querySelectorAll('article')].find(({textContent}) =>
              textContent!.includes('category icons')
            )!;
            row.querySelector<HTMLInputElement>('[role="switch"]')!.click();
            return now;
          });
          times.push((await shown) - pressed);
        }
        return median(times);
      })
  }
] satisfies Benchmark[];
