/*
 * Drives the paint editor in a browser as a user does, with mouse, keys and buttons, and looks at
 * the result through `window.bench`. All tests share one page, so the chosen tool and the kept
 * views carry over from one test to the next, while undo steps start anew with each costume
 * opened. A test usually opens a costume, acts on it, and compares the items drawn, the state or
 * the edits reported. Callbacks of `page.evaluate` run inside the page: they see nothing of this
 * module except their arguments, and what they return must survive serialisation.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../testing/browser';
import type * as PaintPage from './testing/paint-page';

/**
 * The type comes from a type-only import, so callbacks are checked against the page's exports
 * without that module being loaded in the test process.
 */
declare global {
  interface Window {
    bench: typeof PaintPage;
  }
}

let bench: BrowserBench;
let page: Page;
/**
 * Numbers the costumes, so that `open` never uses an id twice.
 */
let opened = 0;

// Screen positions are worked out from the canvas at the moment they are needed, so this window
// size may change as long as the canvas still shows the points that are clicked.
beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('paint/testing/paint-page.tsx', {width: 1000, height: 760});
});
afterAll(() => bench.close());
beforeEach(() =>
  page.evaluate(async () => {
    // Finishing comes before emptying: work left over from the test before may still report an
    // edit, which would otherwise count for the next one. The list is emptied in place, because
    // the page goes on adding to the same array.
    await window.bench.editor()?.finish();
    window.bench.edits.splice(0);
  })
);

/**
 * Everything is optional, since some tests leave a field out on purpose: an empty record opens as
 * an empty drawing, and without a rotation centre the editor takes the middle.
 */
interface Costume {
  image?: string;
  imageFormat?: string;
  rotationCenterX?: number;
  rotationCenterY?: number;
  zoomLevelId?: string;
  width?: number;
  height?: number;
}

/** Opens a costume and waits for its drawing. */
async function open(costume: Costume): Promise<void> {
  // The editor ignores new properties whose `imageId` is the one it has, so even the same picture
  // needs a new id to be opened again.
  const imageId = `costume ${++opened}`;
  await page.evaluate(([props, id]) => window.bench.open({...props, imageId: id}), [costume, imageId] as const);
}

/**
 * The centre is the middle of the default root of 100 x 80 and stays 50, 40 when another root is
 * given. A shape at 0, 0 is therefore expected at -50, -40.
 */
const svg = (content: string, root = 'width="100" height="80"') => ({
  imageFormat: 'svg',
  image: `<svg xmlns="http://www.w3.org/2000/svg" ${root}>${content}</svg>`,
  rotationCenterX: 50,
  rotationCenterY: 40
});

/** The drawn items in stage units from the rotation centre on, rounded. */
const drawn = () =>
  page.evaluate(() => {
    const {items} = window.bench;
    return items.getDrawnItems().map(item => {
      // Drawing units are half a stage unit, and the rotation centre lies at 480, 360. A left edge
      // at 400 gives (400 - 480) / 2 = -40. These bounds leave out the outline, so a thick stroke
      // does not change the expected numbers.
      const {x, y, width, height} = item.bounds;
      return [item.className, ...[(x - 480) / 2, (y - 360) / 2, width / 2, height / 2].map(Math.round)].join(' ');
    });
  });
const lastEdit = () =>
  page.evaluate(() => {
    // A vector edit carries its picture as a string; of any other only the width and height are
    // handed over. Without an edit this throws, so a test that expects one fails here.
    const {image, ...edit} = window.bench.edits.at(-1)!;
    return {
      ...edit,
      svg: typeof image === 'string' ? image : '',
      size: typeof image === 'string' ? [] : [image.width, image.height]
    };
  });
/**
 * Counts since the list was last emptied. Conversions report only after they have rendered, which
 * is why tests poll this instead of reading it once.
 */
const edits = () => page.evaluate(() => window.bench.edits.length);
const state = () =>
  page.evaluate(() => {
    // Steps and selected items are reduced to their counts, which is all that the tests compare.
    // The stack includes the step made on opening, so an untouched costume has one step and
    // pointer 0.
    const {mode, format, undo, selectedItems} = window.bench.state();
    return {mode, format, steps: undo.stack.length, pointer: undo.pointer, selected: selectedItems.length};
  });
const press = (name: string) => page.getByRole('button', {name}).click();
/** A point in stage units from the rotation centre on, as the mouse knows it. */
const onScreen = (x: number, y: number) =>
  page.evaluate(
    ([px, py]) => {
      const {paper} = window.bench;
      // The way back from `drawn`: the stage point 10, -10 is 500, 340 in the drawing.
      // `projectToView` then applies zoom and scrolling, and the corner of the canvas is added
      // last.
      const place = paper.view.projectToView(new paper.Point(480 + 2 * px, 360 + 2 * py));
      const canvas = document.querySelector('canvas')!.getBoundingClientRect();
      return [canvas.x + place.x, canvas.y + place.y] as const;
    },
    [x, y]
  );
async function drag(from: [number, number], to: [number, number], key?: string | null): Promise<void> {
  await page.mouse.move(...(await onScreen(...from)));
  await page.mouse.down();
  // Held from the press on, Shift would deselect.
  if (key) await page.keyboard.down(key);
  // Several moves in between, so the tool gets drag events on the way and not just one jump to the
  // end.
  await page.mouse.move(...(await onScreen(...to)), {steps: 4});
  // The button goes up before the key does, so the gesture still ends with the key held.
  await page.mouse.up();
  if (key) await page.keyboard.up(key);
}

// Numbers follow from the centre 50, 40. Scaled by 2, the first rectangle starts at 10, 10 and so
// at -40, -30. With the shifted view box, 30, 40 becomes -20, 0: its start is not subtracted. A
// root three times as wide as its view box does not enlarge the shape. Without a centre, two
// squares spanning 60 x 20 are placed around 30, 10, so the first starts at -30, -10.
test('a vector costume opens as its items, where the stage shows them', async () => {
  const cases: [string, Costume, string[]][] = [
    [
      'with outlines that transforms widen',
      svg('<g transform="scale(2)"><rect x="5" y="5" width="30" height="20" stroke="red" stroke-width="3"/></g>'),
      ['Path -40 -30 60 40']
    ],
    [
      'whose view box starts elsewhere',
      svg('<rect x="30" y="40" width="10" height="10"/>', 'width="100" height="80" viewBox="10,20,100,80"'),
      ['Path -20 0 10 10']
    ],
    [
      'whose width says something else than its view box',
      svg('<rect width="10" height="10"/>', 'width="300" height="240" viewBox="0 0 100 80"'),
      ['Path -50 -40 10 10']
    ],
    [
      'with names of another kind',
      {...svg(''), image: '<svg:svg width="100" height="80"><svg:rect width="10" height="20"/></svg:svg>'},
      ['Path -50 -40 10 20']
    ],
    [
      'without a rotation centre',
      {...svg('<rect width="20" height="20"/><rect x="40" width="20" height="20"/>'), rotationCenterX: undefined},
      ['Path -30 -10 20 20', 'Path 10 -10 20 20']
    ],
    [
      'with groups: the outer one goes, those that look different stay',
      svg(
        '<g><g opacity=".5"><rect width="10" height="10"/><rect x="20" width="10" height="10"/></g><g><path d="M0 0h10v10"/></g><g/></g>'
      ),
      ['Group -50 -40 30 10', 'Path -50 -40 10 10']
    ],
    ['without anything', {}, []]
  ];
  for (const [name, costume, items] of cases) {
    // The name of the case is passed to `expect`, as a failure would otherwise not tell which of
    // the costumes it was.
    await open(costume);
    expect(await drawn(), name).toEqual(items);
  }
  // Opening and leaving costumes is no edit, so not one of the cases may have reported anything.
  expect(await edits()).toBe(0);
});

test('what the editor reports looks as what it opened', async () => {
  const gradients = `<defs><linearGradient id="a"><stop offset="0" stop-color="#f00"/><stop offset="1" stop-color="#00f"/></linearGradient>
    <radialGradient id="b"><stop offset="0" stop-color="#ff0"/><stop offset="1" stop-color="#0a0" stop-opacity=".2"/></radialGradient>
    <clipPath id="c"><circle cx="50" cy="40" r="20"/></clipPath></defs>`;
  // A picture that can be put straight into `href`, so the costumes below need nothing from
  // elsewhere.
  const photo = await page.evaluate(() => window.bench.drawPicture(30, 30));
  // Shared by the labels that are centred vertically in different ways, so that only the way of
  // centring differs between them.
  const label = 'text-anchor="middle" font-size="20" font-family="Sans Serif"';
  const pictures: [string, string][] = [
    [
      'gradients',
      `${gradients}<rect width="40" height="80" fill="url(#a)"/><circle cx="70" cy="40" r="30" fill="url(#b)"/>`
    ],
    [
      'an outline of curves and lines',
      '<path d="M10 10c40 0 60 20 60 50z"/><path d="M90 10v30h-9c-5 0 -5 -20 0 -25z" stroke="red"/><path d="M1 1M50 5c9 0 9 9 0 9c-9 0 -9 -9 0 -9z"/>'
    ],
    [
      'outlines and dashes',
      '<g transform="translate(5 5) scale(3)"><path d="M0 0h25v20" fill="none" stroke="#083" stroke-width="2" stroke-dasharray="4 2"/></g>'
    ],
    [
      'clipped and see-through groups',
      `${gradients}<g clip-path="url(#c)" opacity=".5"><rect width="100" height="80" fill="red"/><rect width="50" height="80"/></g>`
    ],
    [
      'a text of two lines',
      '<text x="10" y="30" font-size="20" font-family="Serif"><tspan x="10" y="30">Hello</tspan><tspan x="10" dy="30">two  lines</tspan></text>'
    ],
    ['a plain text', '<text x="10" y="30" font-size="20" font-family="Marker" fill="#c00">plain</text>'],
    [
      'a turned, centred text',
      '<text transform="translate(50 40) rotate(20)" text-anchor="middle" font-size="18" font-family="Sans Serif">middle</text>'
    ],
    [
      'texts of several looks',
      `<g font-family="Sans Serif" font-size="14"><text x="50" y="16" text-anchor="middle">one <tspan font-weight="bold" fill="red">two</tspan> x</text>
        <text x="5" y="36">a <tspan style="font-size:20px">b  c <tspan fill="#00f">d</tspan> e</tspan><tspan dy="5" font-family="Marker">f</tspan></text>
        <text x="5" y="60" dominant-baseline="middle">m<tspan baseline-shift="super" font-size="9">2</tspan> n</text></g>`
    ],
    [
      'texts in small units',
      `<g transform="scale(.02)" font-family="Sans Serif" font-size="700"><text x="250" y="1000">one <tspan fill="red">two</tspan> x</text>
        <text x="250" y="2500" dominant-baseline="middle">one</text></g>`
    ],
    [
      'a text with a gradient',
      `<linearGradient id="a" gradientUnits="userSpaceOnUse" x1="10" x2="60" y2="0"><stop stop-color="red"/><stop offset="1" stop-color="#00f"/></linearGradient>
        <text x="10" y="40" font-size="20" font-family="Sans Serif" fill="url(#a)">colours</text>`
    ],
    [
      'lines that all look different from their text',
      '<text font-size="40"><tspan x="5" y="30" font-size="18" fill="#0a0">one</tspan><tspan x="5" y="60" font-size="18" fill="#0a0">two</tspan></text>'
    ],
    ['a picture', `<image x="10" y="10" width="60" height="60" href="${photo}"/>`],
    [
      'a picture that fills a turned shape',
      `<defs><pattern id="p" patternContentUnits="objectBoundingBox" width="1" height="1">
        <use href="#photo" transform="translate(-.25) scale(.05)"/></pattern>
        <image id="photo" width="30" height="30" href="${photo}"/></defs>
        <circle cx="40" cy="40" r="25" transform="rotate(10)" stroke="red" stroke-width="3" fill="url(#p)"/>`
    ],
    [
      'a pattern in shares of its shape',
      '<pattern id="p" width=".5" height=".5"><path d="M0 0h10v10z"/></pattern><path d="M10 10h60v40h-60z" fill="url(#p)"/>'
    ],
    [
      'gradients that say the rest of another one, and of one colour',
      `<linearGradient id="p" gradientUnits="userSpaceOnUse" x2="40" y2="0"/><linearGradient id="q" href="#p"><stop stop-color="red"/>
        <stop offset="1" stop-color="#00f"/></linearGradient><path d="M0 0h50v30z" fill="url(#q)"/>
        <linearGradient id="r"><stop stop-color="#0a0"/></linearGradient><path d="M0 40h50v30z" fill="url(#r)"/>`
    ],
    [
      'what viewers that know less should see',
      `<path d="M0 0h90v9z"/><switch><foreignObject requiredExtensions="x"/><path d="M0 20h90v9z"/></switch><switch><g/><a href="#x"><circle r="30"/></a></switch>`
    ],
    [
      'a clip in shares of what it cuts',
      `<clipPath id="p" clipPathUnits="objectBoundingBox"><circle cx=".5" cy=".5" r=".5"/></clipPath>
        <path d="M10 10h60v40h-60z" clip-path="url(#p)"/>`
    ],
    [
      'a mask with a hole',
      `<mask id="n" fill="black"><rect width="100%" height="100%" fill="#fff"/><circle cx="40" cy="40" r="20"/></mask>
        <path d="M10 10h70v60h-70z" mask="url(#n)"/>`
    ],
    [
      'hidden layers',
      '<g style="display:none"><g><path d="M0 0h90v20z"/></g></g><g transform="scale(0)"><svg><path d="M0 0h9v9z"/></svg></g><g visibility="hidden"><path d="M0 50h90v20z"/></g><circle r="30"/>'
    ],
    [
      'labels by their middle',
      `<g dominant-baseline="central"><text x="50" y="20" ${label}>Hxg</text></g><text x="50" y="60" dy=".35em" ${label}>Hxg</text>
        <text x="20" y="40" ${label}><tspan alignment-baseline="middle">Hxg</tspan></text>`
    ],
    [
      'links, and drawings within the drawing',
      `<a href="#x"><path d="M0 0h20v20z"/></a><svg x="30" y="20" width="60" height="40" viewBox="5 5 20 20"><path d="M5 5h10v10z"/></svg>
        <symbol id="s" viewBox="0 0 20 20"><path d="M0 0h10v10z"/></symbol><use href="#s" x="50" y="40" width="40" height="40"/>
        <svg width="30" height="30" y="50"><use href="#s" fill="red"/></svg>`
    ],
    [
      'patterns that say the rest of another one',
      `<pattern id="p" width="40" height="30" patternUnits="userSpaceOnUse"><image width="40" height="30" href="${photo}"/></pattern>
        <pattern id="q" href="#p" patternTransform="translate(5 5) rotate(5) scale(2)"/><path d="M15 15h40v30z" fill="url(#q)"/>
        <pattern id="r" width="4" height="4" patternUnits="userSpaceOnUse"><path d="M0 0h2v4h-2z"/></pattern>
        <pattern id="s" href="#r" patternTransform="scale(2)"/><path d="M60 40h30v30z" fill="url(#s)"/>`
    ]
  ];
  for (const [name, content] of pictures) {
    const costume = svg(content);
    await open(costume);
    // Opening alone reports nothing. This makes the editor write the drawing out without a change
    // to it.
    await page.evaluate(() => window.bench.report());
    const first = await lastEdit();
    // The rotation centres go along with both pictures, because the reported one may have another
    // frame than the original and then another centre.
    expect(
      await page.evaluate(([before, after]) => window.bench.compare(before, after), [
        {svg: costume.image, x: 50, y: 40},
        first
      ] as const),
      name
    ).toBeLessThan(0.01);
    // Nothing adds up from one opening to the next.
    await open({image: first.svg, imageFormat: 'svg', rotationCenterX: first.x, rotationCenterY: first.y});
    await page.evaluate(() => window.bench.report());
    // The limit is ten times tighter than for the first round. Both pictures now come from the
    // editor, so a small shift or loss that repeats with each opening would show here.
    expect(
      await page.evaluate(([before, after]) => window.bench.compare(before, after), [first, await lastEdit()] as const),
      name
    ).toBeLessThan(0.001);
  }
});

// The gradient covers y from 0 to 80. At the first baseline, 30, it is 30 / 80 = 0.375 on its way
// to blue, so red prevails; at the second, 70, it is 0.875 and blue prevails. A gradient that
// started again with each line would colour both halves alike.
test('a gradient runs through all lines of a text, also while it is edited', async () => {
  await open(
    svg(
      `<linearGradient id="a" x2="0" y1="0" y2="80" gradientUnits="userSpaceOnUse"><stop stop-color="#f00"/><stop offset="1" stop-color="#00f"/></linearGradient>
      <text x="10" y="30" font-size="30" fill="url(#a)"><tspan x="10" y="30">MM</tspan><tspan x="10" y="70">MM</tspan></text>`
    )
  );
  const colors = await page.evaluate(() => {
    // Not inserted, or the raster would become an item of the drawing itself.
    const {canvas} = window.bench.items.getDrawnItems()[0].rasterize({resolution: 72, insert: false});
    const {width, height} = canvas;
    return [0, height / 2].map(top => {
      const {data} = canvas.getContext('2d')!.getImageData(0, top, width, height / 2);
      // Pixels are four bytes each, so the index modulo 4 is the channel: 0 for red, 2 for blue.
      // Empty pixels add nothing to either sum.
      const sum = (channel: number) => data.reduce((all, value, i) => (i % 4 === channel ? all + value : all), 0);
      return sum(0) > sum(2) ? 'red' : 'blue';
    });
  });
  expect(colors).toEqual(['red', 'blue']);
});

test('outlines of turned circles have no spikes on an enlarged costume', async () => {
  // Relative curves whose second pair repeats the first with all signs turned. The steps add up to
  // zero, so the path is back at its start before `z` closes it, and closing adds no line.
  const curves =
    'c9.49775,21.25552 -10.78876,50.99167 -45.31117,66.41755c-34.52241,15.42588 -70.2078,10.70003 -79.70555,-10.55549' +
    'c-9.49775,-21.25552 10.78876,-50.99167 45.31117,-66.41755c34.52241,-15.42588 70.2078,-10.70003 79.70555,10.55549z';
  const circle = svg(`<path d="M378.95162,224.26552${curves}" fill="none" stroke="#000" stroke-width="4"/>`);
  // Replaces the centre 50, 40 that `svg` sets, since this path lies around 300 to 400 across.
  await open({...circle, rotationCenterX: 240, rotationCenterY: 180});
  await page.evaluate(() => window.bench.report());
  const [framed, all] = await page.evaluate(drawn => window.bench.measurePainted(drawn, 4), (await lastEdit()).svg);
  expect(all).toEqual(framed);
});

test('converting to pixels and back keeps the look, and undo leads through both', async () => {
  await open(
    svg(
      '<rect x="10" y="10" width="40" height="30" fill="#f80"/><text x="10" y="70" font-size="20" font-family="Pixel">Text</text>'
    )
  );
  const [rectangle, text] = await drawn();
  // Pixels are rendered asynchronously, so the edit arrives some time after the click. The way
  // back to vectors needs no such wait, but goes through the same polling.
  await press('Bitmap');
  await expect.poll(edits).toBe(1);
  // Two steps: the opened costume and the conversion. The mode changes with the format, from
  // `SELECT` to its counterpart for pixels.
  expect(await state()).toEqual({mode: 'BIT_SELECT', format: 'BITMAP', steps: 2, pointer: 1, selected: 0});
  expect(await lastEdit()).toMatchObject({isVector: false});
  await press('Vector');
  await expect.poll(edits).toBe(2);
  expect(await state()).toEqual({mode: 'SELECT', format: 'VECTOR', steps: 3, pointer: 2, selected: 0});
  expect((await lastEdit()).svg).toContain('data:image/png;base64,');
  await page.evaluate(() => window.bench.editor().undo());
  // A restored step sets a format with `SKIP_CONVERT`. The plain `BITMAP` or `VECTOR` would make
  // the editor convert the drawing that it has just put back.
  expect(await state()).toMatchObject({mode: 'BIT_SELECT', format: 'BITMAP_SKIP_CONVERT', pointer: 1});
  expect(await lastEdit()).toMatchObject({isVector: false});
  await page.evaluate(() => window.bench.editor().undo());
  expect(await state()).toMatchObject({mode: 'SELECT', format: 'VECTOR_SKIP_CONVERT', pointer: 0});
  // The text is a text again and not a picture of one: undo brings back the items, it does not
  // convert pixels.
  expect(await drawn()).toEqual([rectangle, text]);
  await page.evaluate(() => window.bench.editor().redo());
  expect(await state()).toMatchObject({format: 'BITMAP_SKIP_CONVERT', pointer: 1});
  // Two conversions, two undos and one redo. Undo and redo report as well, because the costume has
  // to follow the drawing.
  expect(await edits()).toBe(5);
});

test('undo gives a costume back the file that it came with', async () => {
  const picture = await page.evaluate(() => window.bench.drawPicture(30, 30));
  // With a filter in it, the file holds more than plain shapes. The comparison below asks for the
  // very string that was opened, which a newly written file would hardly match.
  const costume = svg(
    `<filter id="blur"><feGaussianBlur stdDeviation="3"/></filter><image width="9" height="9" href="${picture}"/>` +
      '<path filter="url(#blur)" d="M20 20h40v40z" fill="red"/>'
  );
  await open(costume);
  await page.evaluate(() => {
    const {editor, items, report} = window.bench;
    // Removes the path and leaves the picture, then reports that as a step, so that undo has
    // somewhere to go back to.
    items.getDrawnItems()[1].remove();
    report();
    editor().undo();
  });
  // Reports may still be on their way when `undo` returns; `finish` waits until they have arrived.
  await page.evaluate(() => window.bench.editor().finish());
  expect(await lastEdit()).toMatchObject({svg: costume.image, x: 50, y: 40});
  await page.evaluate(() => window.bench.editor().redo());
  // After redo the shown step is no longer the opened one, so the costume is written from the
  // drawing, which has lost its path.
  expect((await lastEdit()).svg).not.toContain('<path');
});

test('a bitmap wider than the stage keeps what lies beyond it', async () => {
  // Larger than the 960 x 720 pixels of the board in both directions, so there is something to
  // lose on every side.
  const image = await page.evaluate(() => window.bench.drawPicture(1400, 900));
  for (const imageFormat of ['png', 'jpeg']) {
    await open({image, imageFormat});
    await page.evaluate(() => window.bench.report());
    // No centre was given, so it is the middle of the whole picture, 1400 / 2 and 900 / 2, and not
    // the middle of the part on the stage.
    expect(await lastEdit()).toMatchObject({isVector: false, size: [1400, 900], x: 700, y: 450});
  }
  await press('Vector');
  // Two pixels make one stage unit: 1400 x 900 becomes 700 x 450, placed from -350, -225 on. The
  // part beyond the stage has come along into the vector drawing.
  await expect.poll(drawn).toEqual(['Raster -350 -225 700 450']);
});

test('a costume that cannot be read says so and takes no edits', async () => {
  const photo = await page.evaluate(() => window.bench.drawPicture(30, 30));
  // Different ways to fail: markup that is not well formed, a mask and a pattern that the editor
  // does not take, an address in place of a picture, data that is no image, and an unknown format.
  for (const costume of [
    {image: '<svg><rect</svg>', imageFormat: 'svg'},
    svg(`<mask id="m"><g><image href="${photo}"/><path d="M0 0h9"/></g></mask><circle r="40" mask="url(#m)"/>`),
    svg(
      `<pattern id="p" width=".5" height=".5"><image width="9" height="9" href="${photo}"/></pattern><circle r="40" fill="url(#p)"/>`
    ),
    {image: 'https://example.invalid/x', imageFormat: 'svg'},
    {image: 'data:image/png;base64,AAAA', imageFormat: 'png'},
    {image: 'x', imageFormat: 'tiff'}
  ]) {
    await open(costume);
    await expect.poll(() => page.getByRole('status').textContent()).toContain('cannot be read');
    // Asks for a report all the same. The editor drops it unless its status is `ready`, so the
    // costume is not overwritten with the empty canvas.
    await page.evaluate(() => window.bench.report());
    expect(await edits()).toBe(0);
    expect(await page.getByRole('button', {name: 'Bitmap'}).isDisabled()).toBe(true);
  }
});

test('a costume fetches nothing, whatever it refers to', async () => {
  const asked: string[] = [];
  // Registered before the costume opens, so that the first request would be noticed. It is also
  // aborted, which keeps the test independent of the network.
  await page.route('https://example.invalid/**', route => {
    asked.push(route.request().url());
    return route.abort();
  });
  const elsewhere = 'fill="url(https://example.invalid/x.svg#a)"';
  await open(
    svg(`<path d="M0 0h9v9" ${elsewhere}/><text y="9" ${elsewhere}>a <tspan font-weight="bold">b</tspan></text>`)
  );
  // Writing the costume is covered too, not only reading it.
  await page.evaluate(() => window.bench.report());
  // Makes sure that the text was really drawn and written. An empty drawing would fetch nothing
  // either.
  expect((await lastEdit()).svg).toContain('<text');
  expect(asked).toEqual([]);
});

test('work stays with the costume that it was done on', async () => {
  await open(svg('<rect width="10" height="10"/>'));
  // A conversion that ends after another costume was chosen, and two costumes chosen at once.
  await page.evaluate(
    ([one, two]) => {
      // All in one call, with no waiting in between: the conversion is still rendering when the
      // next costume is chosen, and that one is still being read when the last arrives. Both must
      // notice that their costume was left, and drop what they have.
      window.bench.editor().dispatch(window.bench.actions.changeFormat('BITMAP'));
      window.bench.show({...one, imageId: 'skipped'});
      window.bench.show({...two, imageId: 'shown'});
    },
    [svg('<rect width="30" height="30"/>'), svg('<rect width="20" height="20"/>')]
  );
  await expect.poll(drawn).toEqual(['Path -50 -40 20 20']);
  // The right drawing alone proves little, since the conversion could still end and replace it.
  // The pause gives it time to do so before the drawing is looked at again.
  await page.waitForTimeout(300);
  expect(await drawn()).toEqual(['Path -50 -40 20 20']);
  // A single step: the list was started anew for the shown costume and holds nothing of the
  // conversion.
  expect(await state()).toMatchObject({format: 'VECTOR_SKIP_CONVERT', steps: 1});
  expect(await edits()).toBe(0);
  // Typing is finished before the costume is left.
  await page.evaluate(() => {
    const editor = window.bench.editor();
    const done = editor.addUnfinished(() => {
      // Takes itself off before it reports, or a later `finish` would call it again. `done` is
      // assigned by then, as this callback runs only when the costume is left.
      done();
      editor.onUpdateImage();
    });
  });
  await open(svg('<rect width="10" height="10"/>'));
  // The edit bears the id of the costume being left, although it is reported while the next one is
  // already asked for.
  expect(await lastEdit()).toMatchObject({imageId: 'shown'});
  expect(await edits()).toBe(1);
});

test('the frame around the selection scales, skews, turns and moves it', async () => {
  const square = svg('<rect x="20" y="10" width="20" height="20"/>'); // -30 -30 to -10 -10
  // Each row has a key, the start and end of the drag, and the result. Moving the corner by 20
  // doubles the width, and the height with it unless Shift is held. A side ignores movement along
  // itself. With Alt the side moves by 10 and so does the opposite one: 20 + 2 x 10 = 40. Dragged
  // from -10 to -50, the side passes the fixed one at -30 and leaves a width of 20 beyond it.
  // Skewing by 10 widens the bounds to 30.
  const gestures: [string, string | null, [number, number], [number, number], string][] = [
    ['a corner, in proportion', null, [-10, -10], [10, -10], 'Path -30 -30 40 40'],
    ['a corner, freely', 'Shift', [-10, -10], [10, -10], 'Path -30 -30 40 20'],
    ['a side', null, [-10, -20], [0, -5], 'Path -30 -30 30 20'],
    ['a side, from the middle', 'Alt', [-10, -20], [0, -20], 'Path -40 -30 40 20'],
    ['a side across the other: mirrored', null, [-10, -20], [-50, -20], 'Path -50 -30 20 20'],
    ['skewed', 'Control', [-20, -30], [-10, -30], 'Path -30 -30 30 20'],
    ['moved', null, [-25, -25], [25, -5], 'Path 20 -10 20 20'],
    ['moved close to the middle', null, [-20, -15], [0.2, 5.2], 'Path -10 -10 20 20'],
    ['moved straight', 'Shift', [-25, -25], [15, -22], 'Path 10 -30 20 20']
  ];
  for (const [name, key, from, to, result] of gestures) {
    await open(square);
    // A point inside the square, so the click selects it. The frame to be dragged is there only
    // after that.
    await page.mouse.click(...(await onScreen(-22, -22)));
    expect(await state(), name).toMatchObject({selected: 1});
    await drag(from, to, key);
    expect(await drawn(), name).toEqual([result]);
    // One gesture is one edit, however many mouse moves it took.
    expect(await edits(), name).toBe(1);
    // Emptied for each gesture, so that the count above starts from zero in the next round.
    await page.evaluate(() => window.bench.edits.splice(0));
  }
  // With Alt a copy is dragged: one step for the copy, one for its new place.
  await open(square);
  // Alt is pressed before the drag begins, whereas the `key` of `drag` goes down only after the
  // mouse button.
  await page.keyboard.down('Alt');
  await drag([-22, -22], [28, -22]);
  await page.keyboard.up('Alt');
  // The move by 50 takes one square from -30 to 20, while another remains in the old place.
  expect(await drawn()).toEqual(['Path -30 -30 20 20', 'Path 20 -30 20 20']);
  expect(await edits()).toBe(2);
  await open(square);
  await page.mouse.click(...(await onScreen(-22, -22)));
  for (let i = 0; i < 3; i++) await page.keyboard.press('Shift+ArrowRight');
  const x = await page.evaluate(() => window.bench.items.getDrawnItems()[0].bounds.x);
  // The left edge starts at 480 - 2 x 30 = 420. Each press moves it by 15 pixels on the screen, 45
  // in all, and dividing by the zoom turns these into drawing units. That is why the bounds are
  // read unrounded here.
  expect(x).toBeCloseTo(420 + 45 / (await page.evaluate(() => window.bench.paper.view.zoom)), 3);
});

test('another tool, chosen while an arrow key is held, begins with a step of its own', async () => {
  for (const tool of ['Select', 'Reshape']) {
    await open(svg('<rect x="20" y="10" width="20" height="20"/>'));
    await press(tool);
    await page.mouse.click(...(await onScreen(-22, -22)));
    // Only goes down here. The move is not a finished step while the key is held.
    await page.keyboard.down('ArrowRight');
    await press('Brush');
    // Choosing the brush has ended the move: one step for opening, one for the arrow key. A brush
    // that started before that would have the move in its own first step.
    expect(await state(), tool).toMatchObject({mode: 'BRUSH', steps: 2, pointer: 1});
    await page.keyboard.up('ArrowRight');
    // Letting go of the key afterwards must not report the same move a second time.
    expect(await state(), tool).toMatchObject({steps: 2});
  }
  // The mode outlasts the costume and the page is shared, so later tests would otherwise start
  // with the brush.
  await press('Select');
});

test('the state takes valid values and keeps the old ones otherwise', async () => {
  // Each row has an action, its fields, the path to look at, and the value expected there. Numbers
  // out of range are moved to the nearest limit, 150 to 100, and fractions are cut where whole
  // numbers are needed, 5.7 to 5. A missing or unknown value leaves the old one. `toString` is
  // refused although every plain object inherits that name, and a zoom level cannot take the name
  // of the field that holds the current id.
  const cases: [string, object, string, unknown][] = [
    ['brush-mode/CHANGE_BRUSH_SIZE', {brushSize: 0}, 'brushMode.brushSize', 1],
    ['brush-mode/CHANGE_BRUSH_SIZE', {}, 'brushMode.brushSize', 10],
    ['stroke-width/CHANGE_STROKE_WIDTH', {strokeWidth: 150}, 'color.strokeWidth', 100],
    ['stroke-width/CHANGE_STROKE_WIDTH', {strokeWidth: -5}, 'color.strokeColor.primary', null],
    ['triangle-mode/CHANGE_TRIANGLE_SIDE_COUNT', {trianglePolyCount: 5.7}, 'triangleMode.trianglePolyCount', 5],
    ['triangle-mode/CHANGE_TRIANGLE_POINT_COUNT', {trianglePointCount: 0}, 'triangleMode.trianglePointCount', 0.01],
    ['rect-mode/CHANGE_ROUNDED_CORNER_SIZE', {roundedCornerSize: 12.9}, 'rectMode.roundedCornerSize', 12],
    ['fill-style/CHANGE_FILL_COLOR', {color: '#ABCD'}, 'color.fillColor.primary', '#ABCD'],
    ['fill-style/CHANGE_FILL_COLOR', {color: 'red'}, 'color.fillColor.primary', '#9966FF'],
    ['modes/CHANGE_MODE', {mode: 'toString'}, 'mode', 'SELECT'],
    ['layout/SET_LAYOUT', {layout: 'RTL'}, 'layout.rtl', false],
    ['modals/OPEN_MODAL', {modal: 'strokeColor'}, 'modals.strokeColor', true],
    ['undo/UNDO', {format: 'VECTOR_SKIP_CONVERT'}, 'format', 'VECTOR_SKIP_CONVERT'],
    ['zoom-levels/SET_ZOOM_LEVEL_ID', {zoomLevelId: 'currentZoomLevelId'}, 'zoomLevels.currentZoomLevelId', undefined]
  ];
  const results = await page.evaluate(all => {
    // The reducer is called directly, and every case starts from the same fresh state. Neither the
    // editor's own state nor the case before has any influence.
    const {ScratchPaintReducer} = window.bench;
    const fresh = ScratchPaintReducer(undefined, {type: 'start'});
    return all.map(([type, fields, path]) =>
      path
        .split('.')
        .reduce<any>((value, key) => value[key], ScratchPaintReducer(fresh, {type: `scratch-paint/${type}`, ...fields}))
    );
  }, cases);
  expect(results).toEqual(cases.map(([, , , result]) => result));
  // The oldest of 101 steps goes, and a new one takes the place of those that were undone.
  expect(
    await page.evaluate(() => {
      const {ScratchPaintReducer: reduce} = window.bench;
      let state = reduce(undefined, {type: 'start'});
      const step = (name: string, snapshot?: unknown) =>
        (state = reduce(state, {type: `scratch-paint/undo/${name}`, snapshot} as never));
      // Plain numbers serve as snapshots, since only their order matters. Of 0 to 100 the first is
      // dropped, which leaves 1 to 100 with the pointer at 99. Two undos move it to 97, and the
      // new step cuts off the two after that: 98 + 1 = 99 entries, pointer 98.
      for (let i = 0; i <= 100; i++) step('SNAPSHOT', i);
      step('UNDO');
      step('UNDO');
      step('SNAPSHOT', 'new');
      const {stack, pointer} = state.undo as unknown as {stack: unknown[]; pointer: number};
      return [stack[0], stack.length, pointer, stack.at(-1)];
    })
  ).toEqual([1, 99, 98, 'new']);
});

test('the store has the slice from the first look at the costumes on', async () => {
  expect(
    await page.evaluate(async () => {
      const {ScratchPaintReducer: reduce, PaintEditor} = window.bench.loader;
      const tab = (activeTabIndex: number) => ({type: 'scratch-gui/navigation/ACTIVATE_TAB', activeTabIndex});
      const keys = (state: object) => Object.keys(state).length > 0;
      // Without the loaded code the slice stays as it is even when the tab is opened, and the last
      // two results would be false.
      await PaintEditor.preload();
      // The order counts, because the loader remembers that the tab was opened. The first two run
      // before that and return the record unchanged; the last one chooses another tab and is still
      // filled. For the same reason nothing on this page may have sent tab 1 through this reducer
      // earlier.
      const states = [
        reduce(undefined, tab(0)),
        reduce({}, {type: 'scratch-paint/modes/CHANGE_MODE'}),
        reduce({}, tab(1)),
        reduce({}, tab(0))
      ];
      return states.map(keys);
    })
  ).toEqual([false, false, true, true]);
});

test('colours of a selection are read together and written back', async () => {
  await open(
    svg(
      '<rect width="9" height="9" fill="#f00"/><rect x="20" width="9" height="9" fill="#00f" stroke="#000" stroke-width="2"/>'
    )
  );
  expect(
    await page.evaluate(() => {
      const {items, style, selection, editor} = window.bench;
      const [first, second] = items.getDrawnItems();
      // The fills differ, as do the strokes, since only one square has one. Either is then
      // reported as mixed and not as the colour of the first item.
      const before = style.readSelectionColors([first, second], false);
      selection.selectEverything();
      // Selecting in the drawing does not tell the state, so the selection has to be published as
      // well.
      editor().setSelectedItems();
      const changed = style.setSelectionColor('#00ff00', 0, true, false);
      // The same colour once more. The result tells whether anything changed, so this time it is
      // false.
      const again = style.setSelectionColor('#00ff00', 0, true, false);
      first.fillColor = style.buildGradientColor('#ff0000', null, 'VERTICAL', first.bounds);
      return {
        before,
        changed,
        again,
        after: style.readSelectionColors([first], false).fillGradientType,
        second: style.deriveSecondaryColor('#ff0000'),
        black: style.deriveSecondaryColor('#000000')
      };
    })
  ).toEqual({
    before: {
      fillColor: 'scratch-paint/style-path/mixed',
      fillColor2: null,
      fillGradientType: 'SOLID',
      strokeColor: 'scratch-paint/style-path/mixed',
      strokeColor2: null,
      strokeGradientType: 'SOLID',
      strokeWidth: null
    },
    changed: true,
    again: false,
    after: 'VERTICAL',
    second: '#cc00ff',
    black: '#ffffff'
  });
});

test('pixels: dabs, masks, fills and what floats above them', async () => {
  // Opening pixels prepares the raster that is painted on below. Its content does not matter, as
  // it is cleared first.
  await open({imageFormat: 'png', image: await page.evaluate(() => window.bench.drawPicture(4, 4))});
  const results = await page.evaluate(() => {
    const {canvas, stamps, flood, floating, layers, pixels, paper, lift} = window.bench;
    const raster = layers.getRaster();
    // Looks at the 960 x 720 pixels of the board and nothing beyond it, which the last case relies
    // on.
    const count = (test: (r: number, g: number, b: number, a: number) => boolean) => {
      const {data} = raster.getImageData(new paper.Rectangle(0, 0, 960, 720));
      let found = 0;
      for (let i = 0; i < data.length; i += 4) if (test(data[i], data[i + 1], data[i + 2], data[i + 3])) found++;
      return found;
    };
    const clear = () => {
      // What lies beyond the stage is kept apart from the raster, so both have to be emptied
      // between the cases.
      raster.clear();
      pixels.setOutside(null);
    };
    // Collects numbers and strings only: objects of the graphics library would not come through
    // `evaluate` intact, hence the `toString` calls.
    const out: Record<string, unknown> = {};
    clear();
    // A see-through line that crosses itself has one alpha everywhere.
    const {context, unmask} = stamps.beginColorMask(canvas.paintOn(raster), '#ff000080');
    const dab = stamps.makeBrushStamp(10, 'black');
    stamps.stampLine(context, dab, {x: 100, y: 100}, {x: 200, y: 200});
    stamps.stampLine(context, dab, {x: 200, y: 100}, {x: 100, y: 200});
    unmask();
    out.alphas = count((r, g, b, a) => a > 0 && a !== 128);
    // A fill ends at other colours and reaches corners of its own.
    clear();
    const target = canvas.paintOn(raster);
    target.fillStyle = 'blue';
    target.fillRect(10, 10, 20, 20);
    // Leaves a blue frame two pixels wide around an empty square of 16 x 16. A fill that starts
    // inside has to stop there, at 16 x 16 = 256 pixels.
    target.clearRect(12, 12, 16, 16);
    const image = target.getImageData(0, 0, 960, 720);
    const stack: [number, number][] = [[15, 15]];
    // Each call fills one stretch and adds the starting points that it finds next to it, until
    // none are left.
    while (stack.length) flood.fillSpan(...stack.pop()!, image, image, [255, 0, 0, 255], [0, 0, 0, 0], stack);
    // The fill worked on a copy of the pixels. Without putting that back, the count would find
    // nothing red.
    target.putImageData(image, 0, 0);
    out.filled = count(r => r === 255);
    // Shapes have hard edges; an outline is as wide as the brush at every zoom.
    clear();
    const shape = (style: object) =>
      Object.assign(new paper.Shape.Rectangle({from: [100, 100], to: [140, 120]} as never), style) as paper.Shape;
    floating.settleFloating([shape({fillColor: 'red', strokeWidth: 0})]);
    // 40 x 20 = 800 fully opaque pixels. Soft edges would make some of them see-through and lower
    // the count.
    out.rectangle = count((r, g, b, a) => a === 255);
    clear();
    // At zoom level 2 a width of 8 is 4 in the drawing. Half of that lies outside the shape, 2 on
    // every side, so 40 x 20 grows to 44 x 24.
    floating.settleFloating([shape({strokeColor: 'red', fillColor: null, strokeWidth: 8, data: {zoomLevel: 2}})]);
    out.outline = [
      count((r, g, b, a) => a === 255),
      count((r, g, b, a) => a > 0 && a < 255),
      pixels.getOpaqueBounds(raster).size.toString()
    ];
    // What floats across the edge of the stage is kept whole.
    clear();
    const item = new paper.Raster(Object.assign(document.createElement('canvas'), {width: 20, height: 20}));
    item.canvas.getContext('2d')!.fillRect(0, 0, 20, 20);
    // The position is the middle of the item, so it reaches from -10 to 10 and half of it is off
    // the stage. The board shows 10 x 20 = 200 pixels, while lifting the picture again returns the
    // full 20 x 20.
    item.position = new paper.Point(0, 50);
    floating.settleFloating([item]);
    out.beyond = [count((r, g, b, a) => a > 0), lift.extractBitmapItem()!.bounds.toString()];
    return out;
  });
  expect(results).toEqual({
    alphas: 0,
    filled: 256,
    rectangle: 800,
    outline: [expect.any(Number), 0, '{ width: 44, height: 24 }'],
    beyond: [200, '{ x: -10, y: 40, width: 20, height: 20 }']
  });
});

test('each sprite keeps its own view, however quickly they change', async () => {
  // The whole matrix as a string: zoom and scroll position are compared exactly and at once.
  const view = () => page.evaluate(() => window.bench.paper.view.matrix.toString());
  const shape = svg('<rect width="10" height="10"/>');
  await open({...shape, zoomLevelId: 'first'});
  const fitted = await view();
  // Makes the view differ from the one fitted on opening. Otherwise a restored view could not be
  // told from a newly fitted one.
  await press('Zoom out');
  const left = await view();
  expect(left).not.toBe(fitted);
  // Another costume of the same sprite, as `zoomLevelId` is unchanged. The view stays as the user
  // left it.
  await open({...shape, zoomLevelId: 'first'});
  expect(await view()).toBe(left);
  // Not waited for, so the canvas still shows the view of `first` while `second` is already
  // current. Were that saved on the way to the next costume, `second` would open zoomed out and
  // not fitted.
  await page.evaluate(costume => window.bench.show({...costume, imageId: 'passing', zoomLevelId: 'second'}), shape);
  await open({...shape, zoomLevelId: 'second'});
  expect(await view()).toBe(fitted);
  await open({...shape, zoomLevelId: 'first'});
  expect(await view()).toBe(left);
  // Another stage size forgets them all, and keeps new ones from then on.
  const small = {...shape, width: 400, height: 300};
  await open({...small, zoomLevelId: 'first'});
  await press('Zoom out');
  const onSmall = await view();
  // Going to another sprite is what saves the view, and coming back is what restores it.
  await open({...small, zoomLevelId: 'second'});
  await open({...small, zoomLevelId: 'first'});
  expect(await view()).toBe(onSmall);

  // The matrix cannot be compared once the canvas has another size, since its shift depends on
  // that. The point in the middle has to stay the same instead.
  const seen = () =>
    page.evaluate(() => {
      const {center, viewSize} = window.bench.paper.view;
      return {middle: [Math.round(center.x), Math.round(center.y)], width: viewSize.width};
    });
  const before = await seen();
  const size = page.viewportSize()!;
  await open({...small, zoomLevelId: 'second'});
  // The window shrinks while another sprite is shown, so the view of `first` is saved at one
  // canvas size and restored at another.
  await page.setViewportSize({width: size.width - 200, height: size.height - 100});
  // The canvas follows the window a little later. Opening the costume before that would test the
  // old size.
  await expect.poll(async () => (await seen()).width).toBeLessThan(before.width);
  await open({...small, zoomLevelId: 'first'});
  expect((await seen()).middle).toEqual(before.middle);
  // Gives the shared page its size back.
  await page.setViewportSize(size);
});
