/*
 * Measures, in a built page, what addons cost at start and how fast an open editor follows a
 * switch in the addons page. Both benchmarks run inside withPage, which closes what it started
 * even when a step throws; each repeats its measurement ROUNDS times and returns one number to
 * hold against its max.
 */
import {median, type Benchmark} from '../../testing/benchmark';
import {startBuiltPage, type BuiltPage} from '../testing/built-page';

const ROUNDS = 5;

async function withPage<T>(use: (built: BuiltPage) => Promise<T>): Promise<T> {
  const built = await startBuiltPage();
  try {
    return await use(built);
  } finally {
    await built.close();
  }
}

/** Runs in the page before its own scripts. Without it, those addons run that are on from the start. */
function switchOff(): void {
  // Runs in the page, so the ids stand inside: nothing from this module is reachable there.
  const ids =
    'block-cherry-picking block-duplicate block-switching color-picker copy-reporter dev-inspector ' +
    'editor-comment-previews editor-devtools editor-searchable-dropdowns jump-to-def rename-broadcasts ' +
    'reorder-custom-inputs toolbox-category-drag variable-manager';
  const off = ids.split(' ').map(id => [id, {enabled: false}]);
  localStorage.setItem('zp:addons', JSON.stringify({_: 5, ...Object.fromEntries(off)}));
}

/** Milliseconds until there are blocks to work with. */
async function startTime(built: BuiltPage, before?: () => void): Promise<number> {
  const page = await built.open({before});
  await page.waitForFunction(
    () => (window as any).ScratchBlocks?.getMainWorkspace()?.getFlyout()?.getWorkspace().getTopBlocks(false).length > 5
  );
  const time = await page.evaluate(() => performance.now());
  await page.close();
  return time;
}

export default [
  {
    name: 'addons-start',
    unit: 'times as long as without addons',
    max: 1.05,
    run: () =>
      withPage(async built => {
        // One start whose time is thrown away, so that first-time work falls on neither side.
        await startTime(built);
        const [plain, full]: [number[], number[]] = [[], []];
        for (let i = 0; i < ROUNDS; i++) {
          plain.push(await startTime(built, switchOff));
          full.push(await startTime(built));
        }
        // Disturbances mostly add time, so the fastest starts are compared: 1050 ms against 1000
        // ms gives 1.05, just the max.
        return Math.min(...full) / Math.min(...plain);
      })
  },
  {
    name: 'addons-switch',
    unit: 'ms until an open editor shows a switched addon',
    max: 300,
    run: () =>
      withPage(async built => {
        const context = await built.browser.newContext();
        const [addons, editor] = [await context.newPage(), await context.newPage()];
        await addons.goto(built.url.replace('gui/gui.html', 'addons/addons.html'));
        await editor.goto(built.url);
        await editor.waitForFunction(() => document.querySelector('.scratchCategoryItemBubble'));
        await editor.waitForTimeout(1000);
        const times: number[] = [];
        for (let i = 0; i < ROUNDS; i++) {
          // Not awaited yet: the editor should already be looking when the switch is pressed. Even
          // rounds wait for an icon and odd ones for none, so the addon has to be off at first.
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
          const pressed = await addons.evaluate(() => {
            // Date.now, because performance.now starts at a different moment in each page. Taken
            // before the click, so the click's own work counts.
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
