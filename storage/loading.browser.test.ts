/*
 * Loads drawings, pictures, sounds and downloads in a real browser. One page with the module of
 * test cases serves the whole file; each test calls a function of window.bench through
 * page.evaluate and compares the plain values that come back. Functions given to evaluate run in
 * the page and cannot see variables of this file, so inputs are passed as arguments.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../testing/browser';

let bench: BrowserBench;
let page: Page;
beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('storage/test-loading.ts');
});
afterAll(() => bench.close());

type Module = typeof import('./test-loading');
declare const window: Window & typeof globalThis & {bench: Module};

it('makes skins of drawings, with the centre that the project or the file states', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30" viewBox="0 0 40 30">' +
    '<rect width="40" height="30"/></svg>';
  const load = (text: string, more: object = {}): Promise<any> =>
    page.evaluate(([t, m]) => window.bench.loadSvg(t as string, m as object), [text, more]);
  // Without a stated centre, the middle of 40 by 30 is used: 20, 15.
  expect(await load(svg)).toMatchObject({
    size: [40, 30],
    rotationCenterX: 20,
    rotationCenterY: 15,
    bitmapResolution: 1,
    broken: false
  });
  // In the coordinates of the drawing, which begin anywhere.
  expect(await load(svg.replace('"0 0 40', '"100 -50 40'))).toMatchObject({rotationCenterX: 120, rotationCenterY: -35});
  // The centre noted in the file outranks the middle of the drawing.
  expect(await load(`${svg}<!--rotationCenter:12.5:-3-->`)).toMatchObject({rotationCenterX: 12.5, rotationCenterY: -3});
  // Exponent notation must be read too, or the 5 after it would be lost.
  expect(await load(`${svg}<!--rotationCenter:-2.8e-14:5-->`)).toMatchObject({rotationCenterY: 5});
  // Numbers from the project win over the 12.5 and -3 in the file.
  expect(await load(`${svg}<!--rotationCenter:12.5:-3-->`, {rotationCenterX: 1, rotationCenterY: 2})).toMatchObject({
    rotationCenterX: 1,
    rotationCenterY: 2
  });
});

it('brings pictures to two pixels a unit, and draws old text layers into them', async () => {
  const load = (more: object, withText = false): Promise<any> =>
    page.evaluate(([m, t]) => window.bench.loadPicture(m as object, t as boolean), [more, withText]);
  // At one pixel a unit, 100 by 80 is doubled along with its centre, and the enlarged picture
  // needs a new asset.
  expect(await load({bitmapResolution: 1, rotationCenterX: 50, rotationCenterY: 40})).toMatchObject({
    size: [200, 160],
    rotationCenterX: 100,
    rotationCenterY: 80,
    bitmapResolution: 2,
    isNewAsset: true,
    corner: [255, 0, 0, 255]
  });
  // Already at two pixels a unit, so the stored file stays; the centre is half of 100 by 80.
  expect(await load({bitmapResolution: 2})).toMatchObject({
    size: [100, 80],
    rotationCenterX: 50,
    rotationCenterY: 40,
    isNewAsset: false
  });
  // The size stays, yet the merged text layer alone calls for a new asset; its blue covers the red
  // corner.
  expect(await load({bitmapResolution: 2}, true)).toMatchObject({
    size: [100, 80],
    isNewAsset: true,
    textLayerMD5: undefined,
    corner: [0, 0, 255, 255]
  });
});

it('puts defaults in place of damaged files, and remembers those', async () => {
  const result = await page.evaluate(() => window.bench.loadDamaged());
  expect(result.costume).toMatchObject({
    isDefault: true,
    broken: {assetId: result.ids[0], rotationCenterX: 7, bitmapResolution: 2}
  });
  expect(result.sound).toMatchObject({
    isDefault: true,
    format: '',
    hasPlayer: true,
    broken: {assetId: result.ids[1], rate: 5}
  });
});

it('unpacks and decodes many pictures beside the page, and finds the damaged ones', async () => {
  const result: any = await page.evaluate(() => window.bench.loadManyPictures(150));
  expect(result).toMatchObject({whole: 150, broken: Array(50).fill(2), widths: 1});
  // The first and the last ones, and each damaged one three times.
  expect(result.decodedHere).toBeLessThan(3 * 50 + 100);
});

it('downloads in a worker', async () => {
  // package.json begins with a brace, whose byte is 123.
  expect(await page.evaluate(url => window.bench.download(url), `${bench.url}package.json`)).toEqual({
    isWorkerUsed: true,
    start: 123,
    missing: true
  });
});
