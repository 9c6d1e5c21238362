/*
 * Measures what a backpack of 500 items costs the built editor: in work at the start, in memory,
 * and in work to open the list. Each run gets its page from withPage, which closes the build again
 * afterwards. The items come from fill, which writes them straight into IndexedDB past the
 * editor's own code, so the page learns of them by a reload in start or by a press in the open
 * panel. The order in a run matters: the first two benchmarks take a reading before fill and
 * compare it with one after, while backpack-open needs the items in place before the editor
 * starts.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';

const ITEMS = 500;
const FILE_SIZE = 400_000;

async function withPage(measure: (page: Page) => Promise<number>): Promise<number> {
  // Awaiting measure inside the try keeps the build up until the number is there, and closes it
  // also when opening the page or measuring fails.
  const built = await startBuiltPage();
  try {
    return await measure(await built.open());
  } finally {
    await built.close();
  }
}

/** Sounds of together 200 MB, and pictures as scripts have them. */
const fill = (page: Page) =>
  page.evaluate(
    async ([count, size]) => {
      // This function runs in the page and cannot see the constants of this module, so the count
      // and size come in as arguments.
      const canvas = new OffscreenCanvas(96, 96);
      const context = canvas.getContext('2d')!;
      const database = await new Promise<IDBDatabase>(resolve => {
        const request = indexedDB.open('ZP_Backpack', 1);
        // Runs where the database does not exist at version 1 yet; a store that is already there
        // is used as it is.
        request.onupgradeneeded = () =>
          request.result.createObjectStore('backpack', {keyPath: 'id', autoIncrement: true});
        request.onsuccess = () => resolve(request.result);
      });
      for (let i = 0; i < count; i++) {
        // Hue and place change with i, so that the pictures differ: item 10 gets hue 370 % 360 =
        // 10 and a bar from x = 10 to 58.
        context.fillStyle = `hsl(${(i * 37) % 360} 80% 60%)`;
        context.fillRect(i % 48, 0, 48, 96);
        const thumbnailData = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
        // Bytes wrap at 256, so item 300 is filled with 44.
        const bodyData = new Uint8Array(size).fill(i);
        const record = {
          type: 'sprite',
          mime: 'application/zip',
          name: `item ${i}`,
          bodyData,
          bodyMD5: String(i),
          thumbnailData
        };
        const transaction = database.transaction('backpack', 'readwrite');
        transaction.objectStore('backpack').add(record);
        // Each item has its own transaction and the next waits for it, so the whole 200 MB are not
        // queued at once.
        await new Promise(resolve => {
          transaction.oncomplete = resolve;
        });
      }
      database.close();
    },
    [ITEMS, FILE_SIZE] as const
  );

/** The work of the page's main thread in seconds, so that others on the machine do not count. */
async function workOf(page: Page, action: () => Promise<unknown>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', {timeDomain: 'threadTicks'});
  const read = async (): Promise<number> =>
    (await session.send('Performance.getMetrics')).metrics.find(({name}) => name === 'TaskDuration')!.value;
  // TaskDuration adds up from the past, so only the difference of two readings belongs to the
  // action.
  const before = await read();
  await action();
  return (await read()) - before;
}

const start = (page: Page): Promise<number> =>
  workOf(page, async () => {
    await page.reload();
    // Right after the reload the store may not exist yet; the optional chain then gives undefined
    // and the wait goes on.
    await page.waitForFunction(() =>
      window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
    );
  });

async function starts(page: Page): Promise<number> {
  const times: number[] = [];
  // With five runs the median ignores a single outlier: 1.0, 1.1, 1.1, 1.2 and 3.0 give 1.1.
  for (let i = 0; i < 5; i++) times.push(await start(page));
  return median(times);
}

const toggle = (page: Page) => page.locator('[data-backpack-header] [aria-expanded]');
/**
 * The header counts the items that are loaded, not those that pass the filter.
 */
const waitForItems = (page: Page, count: number) =>
  page.waitForFunction(
    wanted => document.querySelector('[data-backpack-header] .count')?.textContent === String(wanted),
    count
  );

async function usedBytes(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  // Garbage is collected first, or leftovers of earlier work would count as memory in use.
  await session.send('HeapProfiler.collectGarbage');
  const {
    usedSize,
    embedderHeapUsedSize = 0,
    backingStorageSize = 0
  } = (await session.send('Runtime.getHeapUsage')) as {
    usedSize: number;
    embedderHeapUsedSize?: number;
    backingStorageSize?: number;
  };
  return usedSize + embedderHeapUsedSize + backingStorageSize;
}

/** A backpack with 500 items of together 200 MB. */
export default [
  {
    // How much longer the editor takes to start than with an empty one.
    name: 'backpack-start',
    unit: 'times',
    max: 1.2,
    run: () =>
      withPage(async page => {
        const empty = await starts(page);
        await fill(page);
        // A ratio of two medians from the same page: 1.1 s after 1.0 s gives 1.1, whatever the
        // speed of the machine.
        return (await starts(page)) / empty;
      })
  },
  {
    // With all of its items shown.
    name: 'backpack-memory',
    unit: 'MB',
    max: 30,
    run: () =>
      withPage(async page => {
        await start(page);
        await toggle(page).click();
        await page.waitForTimeout(1000);
        const before = await usedBytes(page);
        // The panel is already open and has read the store, so the new items show up after the
        // press on the next line.
        await fill(page);
        await page.locator('[data-backpack-header] [aria-busy]').click();
        await waitForItems(page, 100);
        // A search makes the panel load what is left, which takes the count from 100 to 500; each
        // name contains "item", so none is filtered out.
        await page.getByPlaceholder('Search backpack').fill('item');
        await waitForItems(page, ITEMS);
        await page.waitForTimeout(500);
        return ((await usedBytes(page)) - before) / 2 ** 20;
      })
  },
  {
    // From the press on its strip until the tiles in view have their pictures.
    name: 'backpack-open',
    unit: 'ms',
    max: 200,
    run: () =>
      withPage(async page => {
        await fill(page);
        await start(page);
        // The first items are loaded before the panel opens, so reading them is not part of the
        // measured work.
        await waitForItems(page, 100);
        await page.waitForTimeout(1000);
        return (
          1000 *
          (await workOf(page, () =>
            page.evaluate(async () => {
              document.querySelector<HTMLElement>('[data-backpack-header] [aria-expanded]')!.click();
              const pictures = (): HTMLImageElement[] =>
                [...document.querySelectorAll<HTMLImageElement>('[data-backpack-drop-zone] img')].slice(0, 5);
              // Looks once per frame, and at least one frame passes before the first look.
              do await new Promise(requestAnimationFrame);
              while (pictures().length < 5 || !pictures().every(picture => picture.complete));
            })
          ))
        );
      })
  }
] satisfies Benchmark[];
