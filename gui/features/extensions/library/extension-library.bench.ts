/*
 * Measures two things in the built editor: the main thread's work for opening the extension
 * library, and the longest task while typing in its search field. Each run starts its own page
 * through `withEditor`, which waits until the editor has settled and closes the page afterwards.
 * The search run first loads a made-up gallery of 500 entries through the custom gallery dialog,
 * as a user would with a file.
 */
import type {Page} from 'playwright-core';
import type {Benchmark} from '../../../../testing/benchmark';
import {startBuiltPage} from '../../../testing/built-page';
import {longestTask} from '../../../testing/longest-task';

/**
 * Closes the page even when `use` or the waiting throws, so a failed run leaves nothing open for
 * the next.
 */
async function withEditor<T>(use: (page: Page) => Promise<T>): Promise<T> {
  const built = await startBuiltPage();
  try {
    const page = await built.open();
    await page.waitForFunction(() => (window as any).ScratchBlocks?.getMainWorkspace());
    // The editor still prepares what is used soon.
    await page.waitForTimeout(5000);
    return await use(page);
  } finally {
    await built.close();
  }
}

/**
 * The pictures alternate between two shapes: an even `i` fills the left half of the 2 by 1 view,
 * an odd one the whole of it.
 */
const extensions = Array.from({length: 500}, (_, i) => ({
  id: `extension${i}`,
  name: `Extension ${i}`,
  description: `The blocks of number ${i} do what their names say.`,
  url: `https://gallery.test/${i}.js`,
  credits: [{name: 'Ada', link: 'https://gallery.test/ada'}],
  image:
    'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 1">' +
    `<path d="M0 0h${(i % 2) + 1}v1H0z"/></svg>`
}));

/** The library with the cards of a large gallery. */
async function openLargeLibrary(page: Page): Promise<void> {
  await page.getByText('Add Extension').click();
  await page.getByRole('button', {name: 'Custom Extension Gallery'}).click();
  const dialog = page.getByRole('dialog', {name: 'Load Custom Extension Gallery'});
  await dialog.getByRole('button', {name: 'File', exact: true}).click();
  // The wait for the file chooser has to start before the click, or the event could pass unseen.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('No files selected.').click()]);
  await chooser.setFiles({
    name: 'list.json',
    mimeType: 'application/json',
    buffer: Buffer.from(JSON.stringify({extensions}))
  });
  await page.getByRole('button', {name: 'Add to Library'}).click();
  // The last entry stands for the whole list. It lies far down, so being in the document is
  // enough.
  await page.getByText('Extension 499', {exact: true}).waitFor({state: 'attached'});
  await page.waitForTimeout(500);
}

export default [
  {
    name: 'extension-library-open',
    unit: 'ms of work from the first click to the cards',
    max: 200,
    run: () =>
      withEditor(async page => {
        const session = await page.context().newCDPSession(page);
        await session.send('Performance.enable', {timeDomain: 'threadTicks'});
        // Time in which other programs had the processor does not count.
        const worked = async (): Promise<number> =>
          (await session.send('Performance.getMetrics')).metrics.find(({name}) => name === 'ThreadTime')!.value * 1000;
        const before = await worked();
        await page.evaluate(
          () =>
            new Promise<void>(resolve => {
              // Looks once per frame for the first card with a picture. The `setTimeout` lets the
              // work already under way finish before the clock is read again.
              const look = (): void => {
                if (document.querySelector('article img')) setTimeout(resolve);
                else requestAnimationFrame(look);
              };
              [...document.querySelectorAll('button')].find(each => each.textContent === 'Add Extension')!.click();
              look();
            })
        );
        // The metric is in seconds: from 1.25 to 1.4 gives 150 ms, which is under the limit of
        // 200.
        return (await worked()) - before;
      })
  },
  {
    name: 'extension-library-search',
    unit: 'ms, longest task while typing over 500 cards',
    max: 50,
    run: () =>
      withEditor(async page => {
        await openLargeLibrary(page);
        await page.getByPlaceholder('Search extensions').focus();
        return longestTask(page, async () => {
          // `ext` matches all 500 made-up entries, so the list stays long; `49` leaves 15 of them
          // (49, 149 to 449, and 490 to 499). The deletions bring the long list back.
          for (const key of [
            'e',
            'x',
            't',
            'Backspace',
            'Backspace',
            'Backspace',
            '4',
            '9',
            'Backspace',
            'Backspace'
          ]) {
            await page.keyboard.press(key);
            await page.waitForTimeout(150);
          }
        });
      })
  }
] satisfies Benchmark[];
