/*
 * Runs the workspace helpers in a real browser, where drawing, fonts and scrolling can be
 * measured. One page is opened for all the tests, and `run` sends a function into it and brings
 * back the result. The page keeps its state between tests, so those that need scripts load their
 * own first, and the font test puts the fonts back at its end.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../../testing/browser';

let bench: BrowserBench;
let page: Page;
beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('gui/base/workspace/test-page.ts');
});
afterAll(() => bench.close());

/**
 * The function travels as source text and is called with the page's exports. It can therefore use
 * nothing from the scope around it, and its result has to survive being passed between browser and
 * test.
 */
const run = <T>(call: (page: typeof import('./test-page')) => T | Promise<T>): Promise<T> =>
  page.evaluate(`(${call})(window.bench)`) as Promise<T>;

it('draws a script as a picture of its own', async () => {
  const {svg, size, colors, isSameElsewhere} = await run(async ({showScripts, exportBlockImage}) => {
    showScripts(
      '<block id="hat" type="event_whenflagclicked" x="50" y="70">' +
        '<next><block type="motion_movesteps"/></next></block>'
    );
    const address = await exportBlockImage('hat');
    const draw = async (source: string) => {
      const image = new Image();
      image.src = source;
      await image.decode();
      const canvas = document.createElement('canvas');
      Object.assign(canvas, {width: image.width, height: image.height});
      const context = canvas.getContext('2d')!;
      context.drawImage(image, 0, 0);
      return {canvas, context};
    };
    const {canvas, context} = await draw(address);
    const at = (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data].join();
    // An empty corner, a point in the hat block and one in the block below it; the expected colors
    // are transparent, yellow and blue.
    const colors = [at(0, 0), at(14, 45), at(14, 95)];
    // Renaming the attribute makes the browser ignore it, as a program without support for it
    // would.
    const elsewhere = await draw(address.replaceAll('dominant-baseline', 'unknown'));
    return {
      svg: decodeURIComponent(address),
      size: [canvas.width, canvas.height],
      colors,
      isSameElsewhere: elsewhere.canvas.toDataURL() === canvas.toDataURL()
    };
  });
  // Not every program knows where the middle of a text's line is.
  expect(isSameElsewhere).toBe(true);
  expect(svg).toMatch(/^data:image\/svg\+xml;utf-8,<svg/);
  // Links may only hold data, because an SVG shown as an image loads nothing from outside.
  expect(svg).not.toMatch(/href="(?!data:)/);
  expect(size[0]).toBeGreaterThan(100);
  expect(colors).toEqual(['0,0,0,0', '255,191,0,255', '76,151,255,255']);
});

it('draws a script in the font of the interface, which the picture brings along', async () => {
  const {fonts, isDrawn} = await run(async ({showScripts, exportBlockImage, applyThemeFonts}) => {
    await applyThemeFonts({google: ['Oswald'], system: [], history: []});
    showScripts('<block id="show" type="looks_show" x="50" y="70"/>');
    // As the drawn blocks do, and the name of the chosen category, this loads the letters in use.
    for (const weight of [500, 700]) await document.fonts.load(`${weight} 16px Oswald`);
    const address = await exportBlockImage('show');
    const pixels = async (source: string): Promise<string> => {
      const image = new Image();
      image.src = source;
      await image.decode();
      const canvas = document.createElement('canvas');
      Object.assign(canvas, {width: image.width, height: image.height});
      canvas.getContext('2d')!.drawImage(image, 0, 0);
      return canvas.toDataURL();
    };
    // The first 20 characters of each font address are enough to show that the font is embedded
    // and not linked. Two are expected, as many as the weights loaded above.
    const fonts = [...decodeURIComponent(address).matchAll(/src: url\("(.{20})/g)].map(([, start]) => start);
    // With `font-face` renamed the embedded font no longer applies, so different pixels prove that
    // it was used.
    const isDrawn = (await pixels(address)) !== (await pixels(address.replaceAll('font-face', 'unknown')));
    // Later tests share the page and should not meet this font.
    await applyThemeFonts({google: [], system: [], history: []});
    return {fonts, isDrawn};
  });
  expect(fonts).toEqual(['data:font/woff2;base', 'data:font/woff2;base']);
  expect(isDrawn).toBe(true);
});

it('makes thumbnails that fit their tile', async () => {
  const sizes = await run(({makeThumbnailPng}) =>
    Promise.all(
      [
        [200, 100],
        [100, 200],
        [0, 0]
      ].map(async size => {
        const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${size[0]}" height="${size[1]}"/>`;
        // The result comes without the start of its data address, which is put back below to load
        // it.
        const png = await makeThumbnailPng(`data:image/svg+xml,${svg}`);
        const image = new Image();
        image.src = `data:image/png;base64,${png}`;
        await image.decode();
        return [image.width, image.height];
      })
    )
  );
  // The longer side becomes 96 and the other keeps the proportion: 96 * 100 / 200 = 48. A picture
  // without a size gives an empty square.
  expect(sizes).toEqual([
    [96, 48],
    [48, 96],
    [96, 96]
  ]);
});

it('leads to a block and back', async () => {
  const views = await run(async ({showScripts, makeNavigator, workspace}) => {
    // The last block lies beyond `far`, so that there is still content to the right and below when
    // the view goes there.
    showScripts(
      '<block id="near" type="looks_show" x="50" y="60"/>' +
        '<block id="far" type="looks_hide" x="3000" y="4000"/>' +
        '<block type="looks_show" x="6000" y="7000"/>'
    );
    const navigator = makeNavigator();
    const view = () => {
      const {viewLeft, viewTop} = workspace().getMetrics();
      return [viewLeft, viewTop].map(Math.round);
    };
    const seen = [view()];
    // This block is already in view, so nothing scrolls and no view is stored; the second entry
    // equals the first.
    navigator.scrollBlockIntoView('near');
    seen.push(view());
    navigator.scrollBlockIntoView('far');
    seen.push(view());
    // The current view is the one stored last, so it moves to the forward list and the view before
    // it is shown.
    navigator.navigationHistory.goBack();
    seen.push(view());
    navigator.navigationHistory.goForward();
    seen.push(view());
    return seen;
  });
  // Block position times scale, less the offset of 32: 2025 - 32 = 1993 and 2700 - 32 = 2668.
  const [start, far] = [views[0], [3000 * 0.675 - 32, 4000 * 0.675 - 32].map(Math.round)];
  expect(views).toEqual([start, start, far, start, far]);
});

it('writes copied blocks without their place, and reads them with the extensions that they need', async () => {
  const [texts, found] = await run(({blocks, writeBlocks, readBlocks, neededExtensions}) => {
    const {Xml} = blocks();
    const {textToDom} = Xml;
    const write = (xml: string) => {
      const element = textToDom(xml);
      const urls = {chart: 'https://x.test/chart.js'};
      // `lost` counts as unknown here, so its block is copied but its id stays out of the record.
      return writeBlocks({element, extensions: neededExtensions(element, urls, id => id !== 'lost')}, Xml);
    };
    const written = [
      '<block type="motion_sety" x="1" y="2"><value name="Y"><block type="looks_size" x="3"/></value></block>',
      '<block type="pen_stamp" x="1" y="2"><next><block type="chart_draw">' +
        '<next><block type="lost_x"/></next></block></next></block>'
    ].map(write);
    // After the two written texts come a mark without blocks, text without a mark, XML that breaks
    // off, and a block whose mark has no record. The middle three give null; the last has its
    // extensions derived from the block.
    const read = [...written, ' <!--ovelt-->', 'words', '<!--ovelt--><block', '<!--ovelt--><block type="pen_clear"/>']
      .map(text => readBlocks(text, textToDom))
      .map(copied => copied && [copied.element.getAttribute('type'), copied.extensions]);
    return [written, read] as const;
  });
  const record = {v: 1, ids: ['pen', 'chart'], urls: {chart: 'https://x.test/chart.js'}};
  expect(texts[0]).toBe(
    '<!--ovelt--><block type="motion_sety"><value name="Y"><block type="looks_size"/></value></block>'
  );
  // Compares the encoded text itself, so the order of the keys in `record` matters.
  expect(texts[1].split('<block')[0]).toBe(`<!--ovelt-extensions-base64:${btoa(JSON.stringify(record))}-->`);
  const derived = {v: 1, ids: ['pen'], urls: {}};
  expect(found).toEqual([['motion_sety', null], ['pen_stamp', record], null, null, null, ['pen_clear', derived]]);
});
