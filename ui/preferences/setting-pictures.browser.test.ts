/*
 * Saves, loads and deletes a picture inside a browser page, where IndexedDB is at hand, and
 * compares the results outside it.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

let bench: BrowserBench;
beforeAll(async () => {
  bench = await startBrowserBench();
});
afterAll(() => bench.close());

it('keeps a picture under the digest of what it shows', async () => {
  const page = await bench.open('ui/preferences/setting-pictures.ts');
  // Only plain values survive the way back from the page, so the blob is read as text in there.
  const [same, text, gone] = await page.evaluate(async () => {
    const {savePicture, loadPicture, deletePicture} = (window as any).bench as typeof import('./setting-pictures');
    const first = await savePicture(new Blob(['red'], {type: 'image/png'}));
    // The type differs but the bytes do not, and the name depends on the bytes alone.
    const second = await savePicture(new Blob(['red']));
    const found = await (await loadPicture(first))!.text();
    await deletePicture(first);
    return [first === second, found, await loadPicture(first)];
  });
  expect([same, text, gone]).toEqual([true, 'red', undefined]);
});
