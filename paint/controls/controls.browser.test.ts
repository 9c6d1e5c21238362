/*
 * Drives the paint controls in a real browser and compares the drawing, the reported edits and the
 * editor's state with what is expected. Playwright presses keys and buttons from outside, while
 * functions given to page.evaluate run inside the page, where window.bench offers the editor, its
 * items and the edits reported so far. One page serves all tests, so the tool and the clipboard
 * can carry over from one step to the next, and a test starts by opening or showing a costume. The
 * helpers convert between stage units, workspace units and places on the screen.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';
import type * as PaintPage from '../testing/paint-page';

/**
 * Types only; nothing is created here. Functions run by page.evaluate see this bench, not the
 * constant of the same name below, which lives on the Node side.
 */
declare global {
  interface Window {
    bench: typeof PaintPage;
  }
}

let bench: BrowserBench;
let page: Page;
/**
 * Gives each opened costume an id of its own. The image id raises the number before the zoom level
 * id reads it, so both are '1' on the first call, and a test can read it later to know which
 * costume is shown.
 */
let opened = 0;

beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('paint/testing/paint-page.tsx', {width: 1000, height: 760});
});
afterAll(() => bench.close());

/** Opens a drawing of 100 × 80 stage units, or a bitmap, and forgets what was reported before. */
async function open(content: string, isBitmap = false): Promise<void> {
  // The size fits the numbers used below: the middle, (50, 40), is the rotation centre and lies at
  // (480, 360) in the workspace.
  const image = isBitmap ? content : `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="80">${content}</svg>`;
  await page.evaluate(
    async costume => {
      await window.bench.open(costume);
      // Emptied only after the opening has finished, so that nothing reported meanwhile is
      // counted. splice keeps the same array, into which the page goes on reporting.
      window.bench.edits.splice(0);
    },
    {
      image,
      imageFormat: isBitmap ? 'png' : 'svg',
      rotationCenterX: 50,
      rotationCenterY: 40,
      imageId: `${++opened}`,
      // A view of its own, which fits the drawing.
      zoomLevelId: `${opened}`
    }
  );
}

/**
 * All rectangles reach from 10 to 30 downwards and from x to x + 20 across, so (15, 36) is just
 * below one that starts at 10.
 */
const rect = (x: number, fill: string, more = ''): string =>
  `<rect x="${x}" y="10" width="20" height="20" fill="${fill}" ${more}/>`;
/**
 * Without exact, Playwright matches parts of names in any case, and 'Group' would find 'Ungroup'
 * too.
 */
const click = (name: string) => page.getByRole('button', {name, exact: true}).click();
/** The colour, not the tool of the same name. */
const openColor = (name: string) => page.getByRole('button', {name, exact: true, expanded: false}).click();
const edits = () => page.evaluate(() => window.bench.edits.length);
/** Fill and outline of the drawn items. */
const colors = () =>
  page.evaluate(() =>
    window.bench.items.getDrawnItems().map(item => {
      // A gradient becomes its stops in order, '#ff0000 #cc00ff'; a missing colour becomes 'none'.
      const text = (color: paper.Color | null) =>
        color?.gradient
          ? color.gradient.stops.map(stop => stop.color.toCSS(true)).join(' ')
          : (color?.toCSS(true) ?? 'none');
      return `${text(item.fillColor)}, ${item.strokeColor ? `${text(item.strokeColor)} ${item.strokeWidth}` : 'none'}`;
    })
  );
/** Left edges in stage units, bottom item first. */
const places = () =>
  page.evaluate(() =>
    window.bench.items.getDrawnItems().map(item => Math.round((10 * (item.bounds.x - 480)) / 2) / 10 + 50)
  );
/**
 * Indexes count from the bottom item. The items are selected directly, so setSelectedItems has to
 * follow: buttons are enabled by the editor's state, not by the items.
 */
const select = (...indexes: number[]) =>
  page.evaluate(chosen => {
    const {selection, items, editor} = window.bench;
    selection.deselectEverything();
    for (const index of chosen) selection.selectWithContainers(items.getDrawnItems()[index], true);
    editor().setSelectedItems();
  }, indexes);
/** The point, in units of the costume, on the screen. */
const onScreen = (x: number, y: number) =>
  page.evaluate(
    ([px, py]) => {
      const {paper} = window.bench;
      // One stage unit is two workspace units: (15, 36) becomes 480 + 2 × (15 − 50) = 410 and 360
      // + 2 × (36 − 40) = 352. The canvas corner is added afterwards because the mouse moves in
      // coordinates of the browser window.
      const place = paper.view.projectToView(new paper.Point(480 + 2 * (px - 50), 360 + 2 * (py - 40)));
      const {left, top} = document.querySelector('canvas')!.getBoundingClientRect();
      return [left + place.x, top + place.y] as const;
    },
    [x, y] as const
  );

test('all changes in the open colour picker are one edit of the costume they were made on', async () => {
  await open(rect(10, '#ff0000'));
  await select(0);
  await openColor('Fill');
  // Opening the picker and leaving it without a change reports nothing.
  await page.keyboard.press('Escape');
  expect(await edits()).toBe(0);

  await openColor('Fill');
  const hue = page.getByRole('slider', {name: 'Color'});
  const box = (await hue.boundingBox())!;
  await page.mouse.move(box.x + 13, box.y + 9);
  await page.mouse.down();
  for (const x of [30, 60, 75]) await page.mouse.move(box.x + x, box.y + 9);
  await page.mouse.up();
  // The drag ends at hue 180, cyan. The drawing follows at once, but no edit is reported while the
  // picker is open.
  expect(await colors()).toEqual(['#00ffff, none']);
  expect(await edits()).toBe(0);
  // The hue outlives grey.
  const saturation = page.getByRole('spinbutton', {name: 'Saturation'});
  await saturation.fill('0');
  await saturation.press('Enter');
  expect(await colors()).toEqual(['#ffffff, none']);
  // 150 is beyond the scale and counts as 100, which gives the same cyan as before.
  await saturation.fill('150');
  await saturation.press('Enter');
  expect(await colors()).toEqual(['#00ffff, none']);
  // No number counts as nothing typed, and leaving a field by the next press as Enter.
  const opacity = page.getByRole('spinbutton', {name: 'Opacity'});
  await opacity.click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('e');
  await page.getByRole('textbox', {name: 'Color code'}).fill('#c0ffee');
  expect(await colors()).toEqual(['#00ffff, none']);
  // Filling the field alone changed nothing. This press on an empty place submits the code and
  // closes the picker, and only now is everything since its opening reported, as one edit.
  await page.mouse.click(...(await onScreen(15, 36)));
  expect(await colors()).toEqual(['#c0ffee, none']);
  expect(await edits()).toBe(1);

  await select(0);
  await openColor('Outline');
  // '#0a0' is short for '#00aa00'. An item without an outline gets a width of 1 along with the
  // colour.
  await page.getByRole('textbox', {name: 'Color code'}).fill('#0a0');
  await page.keyboard.press('Enter');
  expect(await colors()).toEqual(['#c0ffee, #00aa00 1']);
  const left = String(opened);
  // The picker is still open when the next costume arrives, so its change has to be reported under
  // the id of the costume left behind.
  await page.evaluate(() => window.bench.show({imageId: 'next'}));
  expect(await page.evaluate(() => window.bench.edits.map(edit => edit.imageId))).toEqual([left, left]);
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
});

test('gradients: types, both colours, swapping', async () => {
  await open(rect(10, '#ff0000') + rect(50, 'none'));
  await select(0, 1);
  await openColor('Fill');
  await click('From left to right');
  // Each item starts from its own fill: red stays the first colour, while the item without a fill
  // gets black and white.
  expect(await colors()).toEqual(['#ff0000 #cc00ff, none', '#000000 #ffffff, none']);
  await click('Swap');
  // Swapping has left #cc00ff #ff0000 and #ffffff #000000. Lime replaces the first colour in both
  // items, and the second ones stay different.
  await page.getByRole('button', {name: 'First color'}).click();
  await page.getByRole('textbox', {name: 'Color code'}).fill('lime');
  await page.keyboard.press('Enter');
  expect(await colors()).toEqual(['#00ff00 #ff0000, none', '#00ff00 #000000, none']);
  // Going back to one colour keeps the first of the two.
  await click('One color');
  expect(await colors()).toEqual(['#00ff00, none', '#00ff00, none']);
  await page.keyboard.press('Escape');
  expect(await edits()).toBe(1);
  // One step back undoes all that was done while the picker was open.
  await page.keyboard.press('Control+z');
  expect(await colors()).toEqual(['#ff0000, none', 'none, none']);
});

test('an outline width counts while it is typed, and brings a colour', async () => {
  await open(rect(10, '#ff0000'));
  await select(0);
  const width = page.getByRole('spinbutton', {name: 'Outline width'});
  await width.fill('500');
  // The drawing gets the limit of 100 at once, but the field keeps what is typed until Enter puts
  // the number in force there.
  expect(await colors()).toEqual(['#ff0000, #000000 100']);
  expect(await width.inputValue()).toBe('500');
  await width.press('Enter');
  expect(await width.inputValue()).toBe('100');
  // An empty field counts as 0; the colour of the outline stays.
  await width.fill('');
  expect(await colors()).toEqual(['#ff0000, #000000 0']);
});

test('layers and groups', async () => {
  const all = [0, 10, 20, 30, 40];
  // Button, chosen indexes, left edges afterwards, number of edits. Chosen items move together:
  // with 10 and 30 chosen, Forward puts both above 40, the neighbour of the upper one. Backward
  // does nothing and reports nothing when the bottom item is among them. A group takes the place
  // of its topmost member, so 0 and 20 end up between 10 and 30.
  const cases: [string, number[], number[], number][] = [
    ['Forward', [1, 3], [0, 20, 40, 10, 30], 1],
    ['Backward', [1, 3], [10, 30, 0, 20, 40], 1],
    ['Backward', [0, 3], all, 0],
    ['To front', [0, 2], [10, 30, 40, 0, 20], 1],
    ['To back', [2, 4], [20, 40, 0, 10, 30], 1],
    ['Group', [0, 2], [10, 0, 30, 40], 1]
  ];
  for (const [name, chosen, result, reports] of cases) {
    await open(all.map(x => rect(x, 'red')).join(''));
    await select(...chosen);
    await click(name);
    expect(await places(), name).toEqual(result);
    expect(await edits(), name).toBe(reports);
  }
  // Ungroups what the last case left selected, so Group has to stay at the end of the list.
  await page.keyboard.press('Control+Shift+G');
  expect(await places()).toEqual([10, 0, 20, 30, 40]);
});

test('copies land further away each time, and where they were in another costume', async () => {
  await open(rect(10, 'red') + rect(50, 'blue'));
  await select(0);
  await page.keyboard.press('Control+c');
  // Each paste lands 5 units further: 10, then 15, then 20. The newest copy is the selected one,
  // so cutting takes the one at 20, and the other costume gets it at 20 again.
  for (let i = 0; i < 2; i++) await page.keyboard.press('Control+v');
  expect(await places()).toEqual([10, 50, 15, 20]);
  await page.keyboard.press('Control+x');
  expect(await places()).toEqual([10, 50, 15]);
  await open('');
  await page.keyboard.press('Control+v');
  expect(await places()).toEqual([20]);
  expect(await edits()).toBe(1);
  // A vector item pasted into a bitmap costume has to arrive as pixels, with the selection tool
  // for bitmaps chosen.
  await open(await page.evaluate(() => window.bench.drawPicture(4, 4)), true);
  await page.keyboard.press('Control+v');
  expect(await page.evaluate(() => window.bench.state().selectedItems.map(item => item.className))).toEqual(['Raster']);
  expect(await page.evaluate(() => window.bench.state().mode)).toBe('BIT_SELECT');
  // A new shape of a bitmap costume keeps its hard edges.
  await page.keyboard.press('c');
  await page.mouse.move(300, 300);
  await page.mouse.down();
  await page.mouse.move(500, 500, {steps: 3});
  await page.mouse.up();
  await page.keyboard.press('Control+c');
  await page.keyboard.press('Control+v');
  expect(
    await page.evaluate(() => {
      const {canvas} = window.bench.state().selectedItems[0] as paper.Raster;
      const {data} = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      // Every fourth byte, from index 3 on, is alpha. A smoothed edge would add values between 0
      // and 255.
      return [...new Set(data.filter((_, i) => i % 4 === 3))].sort();
    })
  ).toEqual([0, 255]);
  // In a vector costume its outline is as wide as it was in pixels, whatever the zoom.
  await page.keyboard.press('r');
  await page.evaluate(() => {
    const {actions, editor} = window.bench;
    for (const action of [actions.setShapesFilled(false), actions.changeBitBrushSize(6)]) editor().dispatch(action);
  });
  await page.mouse.move(300, 300);
  await page.mouse.down();
  await page.mouse.move(500, 500, {steps: 3});
  await page.mouse.up();
  await page.keyboard.press('Control+c');
  await open('');
  await page.keyboard.press('Control+v');
  expect(await colors()).toEqual([expect.stringMatching(/^none, #\w+ 6$/)]);
});

test('keys choose tools and commands, but not while a field has the focus', async () => {
  const mode = () => page.evaluate(() => window.bench.state().mode);
  const selected = () => page.evaluate(() => window.bench.state().selectedItems.length);
  await open(rect(10, 'red') + rect(50, 'blue'));
  await page.keyboard.press('r');
  expect(await mode()).toBe('RECT');
  // With Alt a letter chooses no tool; with Shift it still does.
  await page.keyboard.press('Alt+l');
  expect(await mode()).toBe('RECT');
  await page.keyboard.press('Shift+L');
  expect(await mode()).toBe('LINE');
  // On a Russian keyboard
  const russian = {key: 'к', keyCode: 82, bubbles: true};
  await page.evaluate(press => document.body.dispatchEvent(new KeyboardEvent('keydown', press)), russian);
  expect(await mode()).toBe('RECT');
  await page.keyboard.press('Control+a');
  expect([await mode(), await selected()]).toEqual(['SELECT', 2]);
  await page.getByRole('textbox', {name: 'Costume'}).focus();
  // Both keys belong to the field now; otherwise the two items would be gone and the tool changed.
  await page.keyboard.press('Delete');
  await page.keyboard.press('r');
  expect([await mode(), await selected()]).toEqual(['SELECT', 2]);
  // The first press leaves the field and clears the selection, the second hits the red rectangle
  // alone, so that Backspace spares the blue one.
  await page.mouse.click(...(await onScreen(15, 36)));
  await page.mouse.click(...(await onScreen(15, 15)));
  await page.keyboard.press('Backspace');
  expect(await places()).toEqual([50]);
  // Undo brings the deleted rectangle back, and each of the two keys for redo removes it again.
  for (const [key, count] of [
    ['Control+z', 2],
    ['Control+Shift+Z', 1],
    ['Control+z', 2],
    ['Control+y', 1]
  ] as const) {
    await page.keyboard.press(key);
    expect((await places()).length, key).toBe(count);
  }
  await page.keyboard.press('Escape');
  expect(await selected()).toBe(0);
  await page.keyboard.press('Delete');
  expect(await places()).toEqual([50]);
});

test('shapes combine, texts by their letters', async () => {
  const text = (font: string) => `<text x="10" y="40" font-size="40" font-family="${font}">II</text>`;
  // Without Shift the result joins its sources; with Shift it replaces them.
  const combine = async (name: string, modifiers: 'Shift'[] = []) => {
    await page.keyboard.press('Control+a');
    await click('Combine shapes');
    await page.getByRole('menuitem', {name}).click({modifiers});
  };
  const areas = () =>
    page.evaluate(() => {
      // Divided by 4, since a stage unit is two workspace units each way. The sign only tells in
      // which direction a path runs. Items that are not paths show up by their class.
      const {items, paper} = window.bench;
      return items
        .getDrawnItems()
        .map(item =>
          item instanceof paper.PathItem ? Math.round(Math.abs((item as paper.Path).area) / 4) : item.className
        );
    });
  await open(rect(0, 'red') + rect(10, 'blue') + rect(15, 'lime'));
  await combine('Subtract');
  // Of the red square, the others leave 0 to 10 uncovered: 10 × 20 = 200. The result lies directly
  // above its red source and takes its colour.
  expect(await areas()).toEqual([400, 200, 400, 400]);
  expect((await colors())[1]).toBe('#ff0000, none');
  await open(rect(0, 'red') + rect(10, 'blue'));
  await combine('Merge', ['Shift']);
  // The squares overlap by 10, so together they cover 30 × 20 = 600, not 800.
  expect(await areas()).toEqual([600]);
  for (const font of ['Sans Serif', 'Playful']) {
    await open(`<rect width="100" height="80"/>${text(font)}`);
    await combine('Mask', ['Shift']);
    // Awaited, because letters need the file of their font. The bounds are wide, but they rule out
    // both an empty result and the whole rectangle of 8000.
    await expect.poll(async () => (await areas()).length, {message: font}).toBe(1);
    expect((await areas())[0]).toBeGreaterThan(50);
    expect((await areas())[0]).toBeLessThan(1500);
  }
  // replace changes only the first space, right after the tag's name. The text lies at the bottom,
  // and the result takes its red.
  await open(`${text('Sans Serif').replace(' ', ' fill="red" ')}${rect(10, 'blue')}`);
  await combine('Merge', ['Shift']);
  await expect.poll(colors).toEqual(['#ff0000, none']);
  // Without a file for its font, a text takes no part and stays.
  await open(`${rect(0, 'red')}${rect(10, 'blue')}${text('Nowhere')}`);
  await combine('Merge', ['Shift']);
  await expect.poll(areas).toEqual([600, 'PointText']);
});

test('points become round and pointed', async () => {
  await open('<path d="M0 0L20 0L20 20" fill="none" stroke="red"/>');
  await page.keyboard.press('a');
  await page.evaluate(() => {
    // Selects the corner alone, not the path, since the buttons and Delete are to act on this one
    // point.
    (window.bench.items.getDrawnItems()[0] as paper.Path).segments[1].selected = true;
    window.bench.editor().setSelectedItems();
  });
  const handles = () =>
    page.evaluate(() => {
      const {handleIn, handleOut} = (window.bench.items.getDrawnItems()[0] as paper.Path).segments[1];
      return [handleIn.x, handleIn.y, handleOut.x, handleOut.y].map(value => Math.round(100 * value) / 100);
    });
  await click('Curved');
  // The edges are 20 units long, 40 in the workspace. The handles lie on the diagonal between
  // right and down, hence √½ for x and y alike: 0.3902628565 × 40 × 0.7071 ≈ 11.04.
  const length = Math.round(100 * 0.3902628565 * 40 * Math.SQRT1_2) / 100;
  expect(await handles()).toEqual([-length, -length, length, length]);
  await expect.poll(() => page.getByRole('button', {name: 'Curved'}).isDisabled()).toBe(true);
  await click('Pointed');
  expect(await handles()).toEqual([0, 0, 0, 0]);
  await page.keyboard.press('Delete');
  expect(await page.evaluate(() => (window.bench.items.getDrawnItems()[0] as paper.Path).segments.length)).toBe(2);
  expect(await edits()).toBe(3);
});

test('flipping and centring take the selection, or everything', async () => {
  await open(rect(10, 'red') + rect(60, 'blue') + rect(70, 'lime'));
  await click('Flip horizontally');
  // Nothing is selected, so all items are mirrored within their common bounds, 10 to 90: the one
  // from 10 to 30 now covers 70 to 90.
  expect(await places()).toEqual([70, 20, 10]);
  await select(0);
  await click('Move to center');
  expect(await places()).toEqual([40, 20, 10]);
  // A picture wider than the stage is mirrored as a whole.
  await open(await page.evaluate(() => window.bench.drawPicture(1200, 10)), true);
  const ends = () =>
    page.evaluate(() => {
      const {canvas} = window.bench.lift.extractBitmapItem()!;
      // The first and the last pixel of row 5; mirroring has to exchange them.
      return [0, canvas.width - 1].map(x => canvas.getContext('2d')!.getImageData(x, 5, 1, 1).data.join());
    });
  const before = await ends();
  await click('Flip horizontally');
  expect(await ends()).toEqual(before.toReversed());
});

test('the eye dropper picks from the drawing alone', async () => {
  await open(rect(10, '#ff0000') + rect(50, '#0000ff'));
  await select(0);
  const pick = async (x: number, y: number) => {
    await page.getByRole('button', {name: 'Pick a color from the drawing'}).click();
    await page.mouse.move(...(await onScreen(x, y)));
    // The loupe must have appeared before the press, or the press would come too early for the
    // dropper.
    await expect.poll(() => page.locator('[class*="loupe"]').count()).toBe(1);
    await page.mouse.down();
    await page.mouse.up();
  };
  await openColor('Fill');
  await pick(60, 20);
  expect((await colors())[0]).toBe('#0000ff, none');
  // 40 is in the gap between the rectangles, which end at 30 and begin at 50.
  await pick(40, 20);
  expect((await colors())[0]).toBe('none, none');
  // Neither leaves the picker, nor selects what was pressed.
  expect(await page.getByRole('dialog').count()).toBe(1);
  expect(await page.evaluate(() => window.bench.state().selectedItems.length)).toBe(1);
  const dropper = page.getByRole('button', {name: 'Pick a color from the drawing'});
  for (const isActive of ['true', 'false', 'true']) {
    await dropper.click();
    expect(await dropper.getAttribute('aria-pressed')).toBe(isActive);
  }
  // The loop has left the dropper active. The first Escape ends picking only, the second closes
  // the picker, and both picks together are one edit.
  await page.keyboard.press('Escape');
  expect(await page.evaluate(() => window.bench.state().color.eyeDropper.active)).toBe(false);
  await page.keyboard.press('Escape');
  expect(await edits()).toBe(1);
  // A key may lead away from the costumes meanwhile.
  await openColor('Fill');
  await dropper.click();
  // Hidden with the picker open and the dropper active; neither may be there when a costume is
  // opened again.
  await page.evaluate(() => window.bench.hide());
  await open(rect(10, '#ff0000'));
  expect(await page.evaluate(() => window.bench.editor().status)).toBe('ready');
  expect(await page.locator('[class*="loupe"], [role="dialog"]').count()).toBe(0);
});

test('fonts show while they are pointed at, and only a choice stays', async () => {
  await open('');
  await page.keyboard.press('t');
  await page.mouse.click(300, 300);
  await page.keyboard.type('Hi');
  const font = () =>
    page.evaluate(() => [
      window.bench.state().font,
      ...window.bench.items.getDrawnItems().map(item => (item as paper.PointText).fontFamily)
    ]);
  const menu = page.getByRole('button', {name: /^Font/});
  await menu.click();
  // Opening the menu reports the text typed so far. Fonts that are merely shown add nothing to
  // this count.
  expect(await edits()).toBe(1);
  await page.getByRole('menuitemradio', {name: 'Pixel'}).hover();
  expect(await font()).toEqual(['Pixel', 'Pixel']);
  // The press that leaves the menu writes no text.
  await page.mouse.click(500, 700);
  await expect.poll(font).toEqual(['Sans Serif', 'Sans Serif']);
  await menu.click();
  await page.keyboard.press('ArrowDown');
  expect(await font()).toEqual(['Serif', 'Serif']);
  await page.keyboard.press('Escape');
  await expect.poll(font).toEqual(['Sans Serif', 'Sans Serif']);
  expect(await edits()).toBe(1);
  await menu.click();
  // This letter goes to the menu, not into the text, which later reads 'Hib!' with just the b
  // typed afterwards.
  await page.keyboard.press('b');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  expect(await font()).toEqual(['Arcade', 'Arcade']);
  expect(await edits()).toBe(2);
  await click('Right');
  expect(await edits()).toBe(3);
  await openColor('Fill');
  await page.getByRole('textbox', {name: 'Color code'}).fill('red');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  expect(await edits()).toBe(4);
  // All the while the text is being typed.
  await page.keyboard.type('b!');
  const looks = () =>
    page.evaluate(() =>
      window.bench.items.getDrawnItems().map(item => {
        const {content, justification, fillColor} = item as paper.PointText;
        return `${content} ${justification} ${fillColor!.toCSS(true)}`;
      })
    );
  expect(await looks()).toEqual(['Hib! right #ff0000']);
  // One that has no letters yet waits for them, too.
  await page.keyboard.press('Escape');
  await page.mouse.click(300, 500);
  await click('Left');
  await page.keyboard.type('b');
  expect(await looks()).toEqual(['Hib! right #ff0000', 'b left #ff0000']);
  // Just one more than before, although letters were added, a second text was begun and its
  // alignment chosen.
  expect(await edits()).toBe(5);
});

test('a name that is being typed belongs to its costume', async () => {
  const show = (imageId: string) =>
    page.evaluate(id => {
      // Kept on window, so that later calls add to the same list. It is returned after show, and
      // so contains a name handed over during the change.
      const names = ((window as unknown as {names: string[]}).names ??= []);
      window.bench.show({imageId: id, name: id, onUpdateName: name => void names.push(`${id}: ${name}`)});
      return names;
    }, imageId);
  await show('first');
  const field = page.getByRole('textbox', {name: 'Costume'});
  await field.fill('cat');
  await field.press('Enter');
  await field.fill('dog');
  expect(await show('second')).toEqual(['first: cat', 'first: dog']);
  expect(await field.inputValue()).toBe('second');
  // Entering and leaving the field without typing must not report a name.
  await field.focus();
  await field.blur();
  expect(await show('third')).toEqual(['first: cat', 'first: dog']);
});

test('who types the name or chooses a colour goes on when others draw on the costume', async () => {
  // A new image id with the same costume id: the same costume after somebody else's change. The
  // field and the picker must survive that.
  const follow = (imageId: string): Promise<void> =>
    page.evaluate(id => window.bench.show({imageId: id, costumeId: 'ours'}), imageId);
  await follow('ours');
  await page.getByRole('textbox', {name: 'Costume'}).fill('ca');
  await follow('ours 1');
  // Typed without focusing again: 'cat' results only if the field has kept its focus, its text and
  // the caret.
  await page.keyboard.type('t');
  expect(await page.getByRole('textbox', {name: 'Costume'}).inputValue()).toBe('cat');
  await openColor('Fill');
  await follow('ours 2');
  expect(await page.getByRole('dialog').count()).toBe(1);
  await page.keyboard.press('Escape');
});
