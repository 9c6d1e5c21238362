/*
 * Drives the paint editor in a real browser, with mouse, keyboard and touch, and compares what it
 * then shows, reports and keeps for undo. The tests share one page, so each brings the costume it
 * needs, and an option chosen in one can last into the next. Places are stage units from the
 * middle; paper's own coordinates are twice as large, with the middle at 480, 360. Drawn items are
 * compared as text: kind, left, top, width, height, for a path its number of points and perhaps
 * "open", then fill and stroke.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';
import {isBitmapMode, modes} from '../state/modes';
import {drivePaint, type Place} from '../testing/driver';

let bench: BrowserBench;
let page: Page;
let paint: ReturnType<typeof drivePaint>;

beforeAll(async () => {
  // The order matters: the bench opens the page, and the driver is bound to that page. The size of
  // 1100 by 860 also holds the fixed screen places of the touch test, which go up to 760, 600.
  bench = await startBrowserBench();
  page = await bench.open('paint/testing/paint-page.tsx', {width: 1100, height: 860});
  paint = drivePaint(page);
});
afterAll(() => bench.close());

const square = '<rect x="40" y="40" width="80" height="80" fill="#f00"/>'; // -200 -140 to -120 -60
/**
 * Null is no colour at all, and a dash stands for it at the end of a drawn item.
 */
const plain = {changeFillColor: '#0000ff', changeStrokeColor: null};
const outlined = {changeStrokeColor: '#000000', changeStrokeWidth: 4};

test('shapes fill the drag', async () => {
  // A row ends with where a drag from the middle goes, the keys held, and the item without its
  // colours. With Alt a drag to 40, 20 keeps its size but is centred on the press, so it begins at
  // -20, -10. With Shift the square takes the longer side: -40, 20 gives 40 by 40, still to the
  // left. Five sides make a star of 10 points. The parallelogram keeps 5 to 3, so a drag of 50 by
  // 50 gives 50 by 30.
  const cases: [string, string, Record<string, unknown>, Place, string | undefined, string][] = [
    ['to any side', 'RECT', {}, [-40, -20], undefined, 'Path -40 -20 40 20 4'],
    ['around the press', 'RECT', {}, [40, 20], 'Alt', 'Path -20 -10 40 20 4'],
    ['a square', 'ROUNDED_RECT', {}, [-40, 20], 'Shift', 'Path -40 0 40 40 4'],
    ['a circle around the press', 'OVAL', {}, [40, 20], 'Shift+Alt', 'Path -20 -20 40 40 4'],
    ['a triangle', 'TRIANGLE', {}, [40, 20], undefined, 'Path 0 0 40 20 3'],
    [
      'a star',
      'TRIANGLE',
      {changeTriangleSideCount: 5, changeTrianglePointCount: 0.5},
      [40, 40],
      undefined,
      'Path 0 0 40 40 10'
    ],
    ['an arrow', 'ARROW', {}, [50, 0], undefined, 'Path -15 -30 80 60 7'],
    [
      'a figure in proportion',
      'SUSSY',
      {changeShape: 'parallelogram'},
      [-50, -50],
      'Shift',
      'CompoundPath -50 -30 50 30'
    ]
  ];
  for (const [name, mode, options, to, key, result] of cases) {
    await paint.open();
    await paint.choose(mode, {...plain, ...options});
    // A press without movement must leave no edit behind, and must not disturb the drag that
    // follows.
    await paint.click([0, 0]);
    expect(await paint.edits(), name).toBe(0);
    await paint.drag([[0, 0], to], key);
    expect(await paint.drawn(), name).toEqual([`${result} #0000ff -`]);
    expect(await paint.edits(), name).toBe(1);
  }
  // A shape stays selected: its options and its frame work on it.
  await paint.open();
  await paint.choose('RECT', plain);
  await paint.drag([
    [0, 0],
    [40, 20]
  ]);
  // Choosing the tool again with another option changes the selected rectangle, and rounding takes
  // it from 4 points to 8. The next drag starts inside its frame and so moves it by 40 instead of
  // drawing a second one. With the first drag that makes 3 edits.
  await paint.choose('RECT', {changeRoundedCornerSize: 10});
  await paint.drag([
    [20, 10],
    [60, 10]
  ]);
  expect(await paint.drawn()).toEqual(['Path 40 0 40 20 8 #0000ff -']);
  expect(await paint.edits()).toBe(3);
  // The page is shared, and later tests count 4 points for a rectangle, so the rounding must not
  // stay behind.
  await paint.choose('RECT', {changeRoundedCornerSize: 0});
});

test('the editor opens again with the tool that it was left with', async () => {
  // A bitmap mode needs a bitmap costume, so the format follows the mode both times. Nothing is
  // chosen after the second opening: the mode has to come from the editor itself.
  for (const mode of modes) {
    await paint.open('', isBitmapMode(mode));
    await paint.choose(mode);
    await page.evaluate(() => window.bench.hide());
    await paint.open('', isBitmapMode(mode));
    expect(await page.evaluate(() => window.bench.state().mode)).toBe(mode);
  }
}, 30_000);

test('lines go on at free ends, join and close, and leave others alone when dropped', async () => {
  await paint.open('<path d="M40 180H80" fill="none" stroke="#f00" stroke-width="2"/>'); // -200 0 to -160 0
  await paint.choose('LINE', outlined);
  // A click on a free end without a drag is dropped. The line keeps its 2 points and its red,
  // although black is chosen.
  await paint.click([-160, 0]);
  expect(await paint.drawn()).toEqual(['Path -200 0 40 0 2 open - #ff0000']);
  expect(await paint.edits()).toBe(0);
  // The press is 1 unit beside the end and still catches it, so the line gets a third point
  // instead of a second line beginning. The whole line takes the chosen black.
  await paint.drag([
    [-200, 1],
    [-200, 40]
  ]);
  expect(await paint.drawn()).toEqual(['Path -200 0 40 40 3 open - #000000']);
  // A separate line from -100 to -60, whose near end the next drag has to meet.
  await paint.drag(
    [
      [-100, 0],
      [-60, 5]
    ],
    'Shift'
  );
  // Both ends are met: the drag starts on the free end at -160, 0 and is dropped 1 unit from the
  // end of the other line. Their 3 and 2 points become one open path of 5, from -200 to -60, which
  // is 140 wide.
  await paint.drag([
    [-160, 0],
    [-101, 1]
  ]);
  expect(await paint.drawn()).toEqual([expect.stringMatching(/^Path -200 0 140 40 5 open/)]);
  // The pen leads from one remaining end to the other, which closes the path. The four edits are
  // the longer line, the separate one, the join and the closing.
  await paint.choose('PEN');
  await paint.drag([
    [-200, 40],
    [-100, 80],
    [-60, 1]
  ]);
  expect(await paint.drawn()).toEqual([expect.not.stringContaining('open')]);
  expect(await paint.edits()).toBe(4);
});

test('the brush merges with its own colour, the eraser cuts areas and lines', async () => {
  await paint.open(`${square}<rect x="40" y="200" width="80" height="80" fill="#00f"/>`);
  await paint.choose('BRUSH', {changeFillColor: '#ff0000', changeBrushSize: 20});
  // The stroke runs into both squares but merges with the red one alone; the blue one keeps its 4
  // points. A size of 20 is 10 stage units, so the stroke ends 5 below 40. The merged shape
  // reaches from -140 to 45, which is 185.
  await paint.drag([
    [-160, -100],
    [-160, 40]
  ]);
  expect(await paint.drawn()).toEqual([
    expect.stringMatching(/^Path -200 -140 80 185 \d+ #ff0000/),
    'Path -200 20 80 80 4 #0000ff -'
  ]);
  await paint.open(`${square}<path d="M40 180H120" fill="none" stroke="#000"/>`);
  await paint.choose('ERASER', {changeEraserSize: 20});
  // The eraser clears a band from -165 to -155. From 80 units that leaves 35 on either side, for
  // the square as for the line. All of it is one edit, so one undo brings back the 2 items.
  await paint.drag([
    [-160, -160],
    [-160, 40]
  ]);
  const pieces = await paint.drawn();
  // The first five words are the kind and the frame; points and colours stay out of the
  // comparison.
  expect(pieces.map(piece => piece.split(' ').slice(0, 5).join(' '))).toEqual([
    'Path -155 -140 35 80',
    'Path -200 -140 35 80',
    'Path -200 0 35 0',
    'Path -155 0 35 0'
  ]);
  expect(await paint.edits()).toBe(1);
  await paint.undo();
  expect(await paint.drawn()).toHaveLength(2);
});

test('a colour chosen after undo is for the brush, not for what was selected in that step', async () => {
  // The prefix turns the same steps into those for the bitmap tools.
  for (const kind of ['', 'BIT_']) {
    await paint.open('', kind !== '');
    await paint.choose(`${kind}RECT`, {changeFillColor: '#ff0000', setShapesFilled: true});
    await paint.drag([
      [-20, -20],
      [20, 20]
    ]);
    await paint.choose(`${kind}BRUSH`);
    await paint.click([60, 60]);
    // This goes back to a step in which the rectangle was still selected. If that selection came
    // back while the brush is chosen, the next colour would go to the rectangle.
    await paint.undo();
    // In a bitmap it became pixels.
    expect(await paint.drawn()).toHaveLength(kind ? 0 : 1);
    expect(await page.evaluate(() => window.bench.state().selectedItems)).toEqual([]);
  }
  // Looks at the bitmap, which was the last round: the red of the rectangle is there as pixels,
  // and the dot of the brush is gone.
  expect(await paint.pixels([0, 0], [60, 60])).toEqual(['255 0 0 255', '0 0 0 0']);
});

test('after undo the eraser takes from all that it touches, or keeps to what the user had selected', async () => {
  // The fourth word is the width. Sorting makes the comparison independent of the order in which
  // the pieces are listed.
  const widths = async () => (await paint.drawn()).map(item => item.split(' ')[3]).toSorted();
  const erase = (): Promise<void> =>
    paint.drag([
      [-10, -120],
      [-10, 120]
    ]);
  await paint.open('<rect x="190" y="80" width="80" height="40" fill="#f00"/>');
  await paint.choose('RECT', plain);
  await paint.drag([
    [-50, 50],
    [30, 90]
  ]);
  await paint.choose('SELECT');
  await paint.choose('ERASER', {changeEraserSize: 20});
  // From here on nothing is selected, and undo must not bring back the selection of the rectangle
  // just drawn. Both rectangles reach from -50 to 30 and lose -15 to -5, so each round has to give
  // four pieces 35 wide.
  await page.evaluate(() => window.bench.editor().clearSelectedItems());
  await erase();
  const all = await widths();
  await paint.undo();
  await erase();
  expect(all).toHaveLength(4);
  expect(await widths()).toEqual(all);

  await paint.undo();
  await paint.choose('SELECT');
  // This click selects the lower rectangle. The eraser then cuts that one and leaves the other
  // whole, which makes 3 items, and erasing again after undo must keep to the same choice.
  await paint.click([0, 70]);
  await paint.choose('ERASER');
  await erase();
  await paint.undo();
  await erase();
  expect(await widths()).toHaveLength(3);
});

test('filling shows its colour first and closes holes', async () => {
  const ring = '<path fill="#f00" d="M40 40h80v80h-80zM60 60v40h40v-40z"/>';
  // Counted from the end, because the number of words before the colours differs between kinds of
  // items.
  const fillOf = async () => (await paint.drawn()).map(item => item.split(' ').at(-2));
  await paint.open(ring);
  await paint.choose('FILL', {changeFillColor: '#00ff00'});
  // In the picture's own coordinates this is 45, 80, on the rim of the ring, which is 20 wide.
  await paint.moveTo([-195, -100]);
  expect(await fillOf()).toEqual(['#00ff00']);
  // Other edits do not take along what is only shown.
  await page.evaluate(() => window.bench.report());
  expect(await page.evaluate(() => window.bench.edits.at(-1)!.image)).not.toContain('#00ff00');
  await paint.moveTo([0, 0]);
  expect(await fillOf()).toEqual(['#ff0000']);
  // In the picture this is 80, 80, inside the hole. With a colour of its own the hole becomes a
  // second shape. With the ring's colour, further down, it merges with the ring, and a plain
  // square of 4 points is left.
  await paint.click([-160, -100]);
  expect(await fillOf()).toEqual(['#ff0000', '#00ff00']);
  await paint.open(ring);
  await paint.choose('FILL', {changeFillColor: '#ff0000'});
  await paint.click([-160, -100]);
  expect(await paint.drawn()).toEqual(['Path -200 -140 80 80 4 #ff0000 -']);
});

test('reshaping adds, moves and deletes points', async () => {
  await paint.open(square);
  await paint.choose('RESHAPE');
  // Selects the square, so that its outline can be worked on. The pauses keep each press apart
  // from the one before, since a double click on a point deletes it.
  await paint.click([-160, -100]);
  await page.waitForTimeout(300);
  // Halfway along the top edge there is no corner yet, so the click adds a fifth point and the
  // frame stays as it is.
  await paint.click([-160, -140]);
  expect(await paint.drawn()).toEqual(['Path -200 -140 80 80 5 #ff0000 -']);
  await page.waitForTimeout(300);
  // Pulling the new point up by 40 makes the frame 120 high instead of 80. The double click then
  // deletes the point, and the 4 corners are left. Adding, moving and deleting are one edit each.
  await paint.drag([
    [-160, -140],
    [-160, -180]
  ]);
  expect(await paint.drawn()).toEqual(['Path -200 -180 80 120 5 #ff0000 -']);
  await page.waitForTimeout(300);
  await paint.doubleClick([-160, -180]);
  expect(await paint.drawn()).toEqual(['Path -200 -140 80 80 4 #ff0000 -']);
  expect(await paint.edits()).toBe(3);
});

test('pictures are moved among paths, and undo brings them back whole', async () => {
  const href = await page.evaluate(() => window.bench.drawPicture(30, 30));
  // The second time, the browser has the picture at once.
  for (let i = 0; i < 2; i++) {
    // The image element without a picture must neither become an item nor keep the other one from
    // loading. The place 240, 180 is the middle of the stage, hence 0, 0.
    await paint.open(`${square}<image/><image x="240" y="180" width="60" height="60" href="${href}"/>`);
    const before = await paint.drawn();
    expect(before).toEqual(['Path -200 -140 80 80 4 #ff0000 -', 'Raster 0 0 60 60 #000000 -']);
    await paint.choose('RESHAPE');
    // A picture has no points to reshape, but this tool still selects it and moves it, here by 20,
    // 10, while the square stays.
    await paint.click([30, 30]);
    await page.waitForTimeout(300);
    await paint.drag([
      [30, 30],
      [50, 40]
    ]);
    expect(await paint.drawn()).toEqual([before[0], 'Raster 20 10 60 60 #000000 -']);
    await page.evaluate(() => window.bench.editor().undo());
    expect(await paint.drawn()).toEqual(before);
  }
});

test('the outline of a round stroke has no corners', async () => {
  await paint.open();
  await paint.choose('BRUSH', {...plain, changeBrushSize: 10});
  const sharpest = await page.evaluate(() => {
    const {items, paper} = window.bench;
    const tool = paper.tool as any;
    // Builds what the tool reads from an event: a point on a circle of 80 around the middle of the
    // canvas, and the way to it from the point some degrees before. A difference of 0, for press
    // and release, gives a way of no length.
    const event = (angle: number, delta: number) => {
      const [point, before] = [angle, angle - delta].map(at =>
        new paper.Point({length: 80, angle: at}).add(new paper.Point(480, 360))
      );
      return {point, delta: point.subtract(before), tool, modifiers: {}, event: {button: 0}};
    };
    tool.onMouseDown(event(0, 0));
    // Ending at 348 leaves 12 degrees open, about 17 units on this circle. That is more than the
    // brush of 10 covers, so the ends do not grow together into a ring.
    for (let angle = 3; angle <= 348; angle += 3) tool.onMouseDrag(event(angle, 3));
    tool.onMouseUp(event(348, 0));
    const [stroke] = items.getDrawnItems() as paper.Path[];
    // Compares the direction in which a curve ends with the one in which the next begins; a corner
    // shows as a large angle. This relies on a closed outline, where the last curve is followed by
    // the first.
    const turns = stroke.curves.map(curve =>
      Math.abs(curve.getTangentAtTime(1).getDirectedAngle(curve.next.getTangentAtTime(0)))
    );
    return Math.max(...turns);
  });
  expect(sharpest).toBeLessThan(5);
});

test('typing reaches its costume, in steps', async () => {
  // One string for each edit: the id of its picture without the number, and the bare letters, as
  // the tags are stripped from the SVG.
  const texts = () =>
    page.evaluate(() =>
      window.bench.edits.map(
        ({image, imageId}) => `${imageId.replace(/\d+/, '')}${String(image).replace(/<[^>]*>/g, '')}`
      )
    );
  await paint.open();
  await paint.choose('TEXT', plain);
  await paint.click([-100, 0]);
  await page.keyboard.type('ab');
  // Saving takes along what was typed so far, and typing goes on.
  await page.evaluate(() => window.bench.editor().finish());
  await page.keyboard.type('c');
  await paint.click([100, 100]);
  expect(await texts()).toEqual(['drawn ab', 'drawn abc']);
  // The first press beside a text selects it; the next one starts another, which stays out while it is empty.
  await paint.click([100, 100]);
  await paint.click([100, 120]);
  expect(await paint.drawn()).toHaveLength(1);
  expect(await texts()).toHaveLength(2);
  await paint.click([-90, -5]);
  // Marking all letters and leaving with Escape must not delete them, nor keep them marked. The d
  // typed after the next click comes behind them and makes abcd.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Escape');
  await paint.click([-90, -5]);
  await page.keyboard.type('d');
  const left = await page.evaluate(() => {
    const reported: string[] = [];
    // Another costume takes over while the d is not yet reported. That edit has to go out under
    // the id of the costume that is left.
    window.bench.show({imageId: 'other', onUpdateImage: () => void reported.push('wrong')});
    return window.bench.edits.at(-1)!.imageId;
  });
  expect(left).toContain('drawn');
  expect((await texts()).at(-1)).toBe('drawn abcd');
  expect(await page.evaluate(() => getComputedStyle(document.querySelector('textarea')!).display)).toBe('none');
  // The keyboard reaches the button for undo while a text is typed.
  await paint.open();
  await paint.choose('TEXT', plain);
  await paint.click([0, 0]);
  await page.keyboard.type('a');
  await paint.undo();
  expect(await paint.drawn()).toEqual([]);
  // Undo took away the whole text, yet the next click must start a new one as usual.
  await paint.click([0, 40]);
  await page.keyboard.type('b');
  expect(await paint.drawn()).toHaveLength(1);
});

test('undo and redo lead through a costume that was converted while its text was selected', async () => {
  await paint.open('', true);
  await paint.choose('BIT_TEXT', plain);
  await paint.click([0, 0]);
  await page.keyboard.type('a');
  await paint.click([100, 100]);
  // The text is still a selected item when the format changes. Text and conversion are two steps,
  // so the pointer stands at 2 and has to move by one with each key, down to 0 and up again.
  await page.evaluate(() => window.bench.editor().dispatch(window.bench.actions.changeFormat('VECTOR')));
  const steps: number[] = [];
  for (const key of ['z', 'z', 'y', 'y']) {
    await page.keyboard.press(`Control+${key}`);
    steps.push(await page.evaluate(() => window.bench.state().undo.pointer));
  }
  expect(steps).toEqual([1, 0, 1, 2]);
});

test('in a bitmap only the last text can still be moved, also where Escape ended the others', async () => {
  await paint.open('', true);
  await paint.choose('BIT_TEXT', plain);
  for (const y of [-60, 0, 60]) {
    await paint.click([0, y]);
    await page.keyboard.type('word');
    await page.keyboard.press('Escape');
  }
  // Takes back the third word. Of the other two the first has to be pixels by now, so that one
  // item is left, selected and ready to be moved.
  await page.keyboard.press('Control+z');
  expect(await paint.drawn()).toHaveLength(1);
  expect(await page.evaluate(() => window.bench.state().selectedItems.length)).toBe(1);
});

test('undo and redo while typing bring back nothing of another text', async () => {
  await paint.open();
  await paint.choose('TEXT', plain);
  for (const [place, word] of [
    [[-100, -50], 'first'],
    [[-100, 50], 'second']
  ] as const) {
    await paint.click(place);
    await page.keyboard.type(word);
    // Ends the first text, so that the next click starts another. No such click follows the second
    // word, so the keys below arrive while it is being typed.
    if (word === 'first') await paint.click([100, 50]);
  }
  // There are more undos than redos, and still the field must end with the whole second word and
  // without a letter of the first.
  for (const key of ['z', 'z', 'z', 'y', 'y']) await page.keyboard.press(`Control+${key}`);
  expect(await page.locator('textarea').inputValue()).toBe('second');
});

test('all that letters paint is in the costume, though it reaches beyond their lines', async () => {
  /** Of the picture that was reported last, within its frame and without that. */
  const measure = async (): Promise<number[][]> => {
    // Reports first, so that the last edit holds the letters just typed.
    await page.evaluate(() => window.bench.editor().finish());
    return page.evaluate(() => {
      const {image} = window.bench.edits.at(-1)!;
      // An SVG gives two sizes, that of its frame and that of its paint; a bitmap has its own size
      // alone.
      return typeof image === 'string' ? window.bench.measurePainted(image) : [[image.width, image.height]];
    });
  };
  for (const changeFont of ['Sans Serif', 'Curly', 'Bubbly']) {
    const sizes: number[][] = [];
    for (const isBitmap of [false, true]) {
      await paint.open('', isBitmap);
      await paint.choose(isBitmap ? 'BIT_TEXT' : 'TEXT', {...plain, changeFont});
      await paint.click([-10, 5]);
      // The tails of j, g, y and p and the dots on the capital below are what can reach out of a
      // line.
      await page.keyboard.type('jgypsy');
      await page.keyboard.press('Enter');
      await page.keyboard.type('Äpfjg');
      await paint.choose(isBitmap ? 'BIT_SELECT' : 'SELECT');
      sizes.push(...(await measure()));
    }
    // Three sizes came together: the vector frame, its paint and the bitmap. The paint is the
    // measure, since a smaller frame would cut letters off and a larger one would leave an empty
    // margin.
    const [, painted] = sizes;
    expect(sizes, changeFont).toEqual([painted, painted, painted]);
  }
  await paint.open();
  // Half of the stroke, 15, lies outside the outlines of the letters, and the frame has to take
  // that in as well.
  const broad = {changeFillColor: null, changeStrokeColor: '#000000', changeStrokeWidth: 30};
  await paint.choose('TEXT', {...broad, changeFont: 'Curly'});
  await paint.click([0, 0]);
  await page.keyboard.type('MWgvyÄ');
  const [framed, painted] = await measure();
  expect(framed).toEqual(painted);
});

test('bitmap tools change the pixels that they show', async () => {
  await paint.open('', true);
  // The stroke crosses itself at -50, -100. The alpha there must be 128 as elsewhere, so a half
  // transparent stroke does not add up where it covers itself.
  await paint.choose('BIT_BRUSH', {changeFillColor: '#ff000080', changeBitBrushSize: 20});
  await paint.drag([
    [-100, -100],
    [0, -100],
    [-50, -150],
    [-50, -50]
  ]);
  expect(await paint.pixels([-50, -100], [-90, -100], [-90, -80])).toEqual(['255 0 0 128', '255 0 0 128', '0 0 0 0']);
  await paint.choose('BIT_ERASER', {changeBitEraserSize: 20});
  await paint.drag([
    [-100, -100],
    [-80, -100]
  ]);
  expect(await paint.pixels([-90, -100])).toEqual(['0 0 0 0']);
  // An outline stays a shape until the next press, which turns it into pixels.
  await paint.choose('BIT_RECT', {changeFillColor: '#0000ff', setShapesFilled: false, changeBitBrushSize: 4});
  await paint.drag([
    [50, -100],
    [150, -50]
  ]);
  await paint.choose('BIT_RECT', {setShapesFilled: true});
  // Switching to filled and back must leave the floating shape an outline. Its left edge, at 50,
  // is then blue and its inside empty.
  await paint.choose('BIT_RECT', {setShapesFilled: false});
  await paint.click([0, 100]);
  expect(await paint.drawn()).toEqual([]);
  expect(await paint.pixels([50, -75], [100, -75])).toEqual(['0 0 255 255', '0 0 0 0']);
  // A hand that trembles does not fill the colours of the new gradient.
  const before = await paint.edits();
  // Both colours are the same green, so the expected pixels do not depend on where in the gradient
  // they lie.
  await paint.choose('BIT_FILL', {
    changeFillGradientType: 'HORIZONTAL',
    changeFillColor: '#00ff00',
    changeFillColor2: '#00ff00'
  });
  await paint.drag([
    [100, -75],
    [103, -74]
  ]);
  // This is left of the stage, which ends at -240, and fills nothing. The drag of 3 units before
  // it must count as a single fill, so one edit is added in all.
  await paint.click([-300, 0]);
  expect(await paint.edits()).toBe(before + 1);
  expect(await paint.pixels([55, -75], [145, -55], [160, -75])).toEqual(['0 255 0 255', '0 255 0 255', '0 0 0 0']);
  await paint.choose('BIT_SELECT');
  // The band goes around the outline and picks up its pixels. The next drag starts inside it and
  // moves them down by 100, which leaves their old place empty.
  await paint.drag([
    [40, -110],
    [160, -40]
  ]);
  await paint.drag([
    [100, -75],
    [100, 25]
  ]);
  expect(await paint.pixels([100, -75], [100, 25])).toEqual(['0 0 0 0', '0 255 0 255']);
  await paint.undo();
  expect(await paint.pixels([100, -75], [100, 25])).toEqual(['0 255 0 255', '0 0 0 0']);
});

/** How many pixels of the last reported bitmap are. */
const visible = (): Promise<number> =>
  page.evaluate(() => {
    const {image} = window.bench.edits.at(-1)!;
    // A pixel has four bytes, red, green, blue and alpha, so the alpha values are at 3, 7, 11 and
    // so on. A vector picture counts as 0.
    return typeof image === 'string' ? 0 : image.data.filter((value, i) => i % 4 === 3 && value > 0).length;
  });

test('undo and redo leave floating shapes as they are, in the costume too', async () => {
  await paint.open('', true);
  // At such a zoom the shape does not fit the pixels of the screen. The number of pixels in the
  // costume must still be the same when redo brings the shape back.
  await page.evaluate(() => window.bench.paper.view.scale(1.23));
  await paint.choose('BIT_RECT', {changeFillColor: '#0000ff', setShapesFilled: false, changeBitBrushSize: 10});
  await paint.drag([
    [-50, -50],
    [50, 50]
  ]);
  const drawn = await visible();
  await paint.undo();
  // An emptied bitmap is reported with one visible pixel, so 1 and not 0 means that nothing is
  // drawn.
  expect(await visible()).toBe(1);
  await page.evaluate(() => window.bench.editor().redo());
  expect(await visible()).toBe(drawn);
  await page.getByRole('button', {name: 'Vector'}).click();
  await paint.undo();
  // A vector picture would count as 0, so this also shows that undo has made the costume a bitmap
  // again.
  expect(await visible()).toBe(drawn);
});

test('undo and redo pass a text whose colour was chosen while it was typed', async () => {
  await paint.open('', true);
  await paint.choose('BIT_TEXT', plain);
  await paint.click([-100, 0]);
  await page.keyboard.type('a');
  // The colour is chosen by the controls on the page, so the focus leaves the text while it is
  // still being typed.
  await page.getByRole('button', {name: 'Fill', exact: true}).click();
  await page.getByRole('textbox', {name: 'Color code'}).fill('#00aa00');
  await paint.click([100, 0]);
  await paint.choose('BIT_SELECT');
  const pointer = (): Promise<number> => page.evaluate(() => window.bench.state().undo.pointer);
  const last = await pointer();
  // There are just as many presses as steps. If one of them got stuck at the text, the pointer
  // would not arrive at 0, or at the last step on the way back.
  for (let i = 0; i < last; i++) await page.keyboard.press('Control+z');
  expect(await pointer()).toBe(0);
  for (let i = 0; i < last; i++) await page.keyboard.press('Control+y');
  expect(await pointer()).toBe(last);
});

test('a second finger ends the stroke of the first, and takes back what that has hardly begun', async () => {
  const touch = await page.context().newCDPSession(page);
  /** The fingers that are on the screen, by their places on it. */
  const tell = (type: 'Start' | 'Move' | 'End', ...fingers: Place[]): Promise<unknown> =>
    touch.send('Input.dispatchTouchEvent', {
      type: `touch${type}`,
      touchPoints: fingers.map(([x, y], id) => ({x, y, id}))
    });
  // The first finger goes down and moves, and the second comes down while the first stays. Then
  // both move 60 apart and are lifted.
  const pinch = async (from: Place, to: Place): Promise<void> => {
    await tell('Start', from);
    await tell('Move', to);
    await tell('Start', to, [700, 600]);
    await tell('Move', [to[0] - 60, to[1]], [760, 600]);
    await tell('End');
  };
  // The pointer counts from 0, so "1 of 3" is the middle of three states, with one step to undo
  // and one to redo.
  const steps = (): Promise<string> =>
    page.evaluate(() => {
      const {undo, selectedItems} = window.bench.state();
      return `${undo.pointer} of ${undo.stack.length}, ${selectedItems.length} selected`;
    });
  const look = (): Promise<unknown[]> => Promise.all([paint.drawn(), visible(), steps()]);
  for (const mode of modes) {
    const isBitmap = isBitmapMode(mode);
    await paint.open(square, isBitmap);
    await paint.choose(isBitmap ? 'BIT_RECT' : 'RECT', {...plain, setShapesFilled: true});
    for (const x of [0, 80]) {
      await paint.drag([
        [x, 0],
        [x + 60, 60]
      ]);
    }
    // Leaves a step to redo. A gesture that is taken back must not drop it, as a new edit would.
    await paint.undo();
    await paint.choose(mode);
    const before = await look();
    const [x, y] = await paint.onScreen([30, 30]);
    // Moving by 6 pixels is still hardly begun, so shapes, pixels, steps and selection must all be
    // as before.
    await pinch([x, y], [x + 6, y + 6]);
    expect(await look(), mode).toEqual(before);
    expect(before[2], mode).toContain('1 of 3');
  }
  // What was being typed stays, wherever the first finger is.
  for (const place of [
    [5, -5],
    [-100, -100]
  ] as const) {
    await paint.open('', true);
    await paint.choose('BIT_TEXT', plain);
    await paint.click([0, 0]);
    await page.keyboard.type('ab');
    const from = await paint.onScreen(place);
    // The finger does not move before the second comes, once at the letters and once away from
    // them. The text has to stay as a step of its own, on top of the opened costume.
    await pinch(from, from);
    expect(await steps()).toContain('1 of 2');
    expect(await visible()).toBeGreaterThan(100);
  }
  await paint.open('', true);
  await paint.choose('BIT_BRUSH', {changeFillColor: '#ff0000', changeBitBrushSize: 10});
  // A stroke of 20 pixels counts and is kept as a step. The upper limit shows that the 60 pixels
  // which the finger moves after the second one came are not painted.
  await pinch([300, 300], [320, 300]);
  expect(await steps()).toContain('1 of 2');
  expect(await visible()).toBeGreaterThan(200);
  expect(await visible()).toBeLessThan(400);
});

test('a gesture that another costume interrupts stays with its own', async () => {
  // Hides the imported list of modes within this test.
  const modes = [
    'BRUSH',
    'ERASER',
    'LINE',
    'PEN',
    'OVAL',
    'SUSSY',
    'SELECT',
    'RESHAPE',
    'BIT_BRUSH',
    'BIT_LINE',
    'BIT_ERASER',
    'BIT_RECT',
    'BIT_SELECT'
  ];
  for (const mode of modes) {
    const isBitmap = mode.startsWith('BIT_');
    await paint.open(square, isBitmap);
    await paint.choose(mode, {changeFillColor: '#ff0000', ...outlined});
    await paint.press([-160, -100]);
    await paint.moveTo([-60, -60]);
    const left = await page.evaluate(() => {
      // Read before the switch, since afterwards the editor has the id of the next costume.
      const id = window.bench.editor().props.imageId;
      window.bench.show({imageId: 'next'});
      return id;
    });
    // The pointer goes on and is released over the new costume, where nothing may be drawn. What
    // was begun goes out as one edit under the id of the old one.
    await paint.moveTo([0, 0]);
    await page.mouse.up();
    await expect.poll(() => page.evaluate(() => window.bench.editor().status), {message: mode}).toBe('ready');
    const owners = await page.evaluate(() => window.bench.edits.map(edit => edit.imageId));
    // A band over nothing is no edit.
    expect(owners, mode).toEqual(mode === 'BIT_SELECT' ? [] : [left]);
    expect(await paint.drawn(), mode).toEqual([]);
  }
  // Undo takes back the gesture under way, not the one before it.
  await paint.open(square);
  await paint.choose('SELECT');
  await paint.drag([
    [-160, -100],
    [-100, -60]
  ]);
  // The first drag has moved the square by 60, 40, to -140, -100. Undo comes in the middle of the
  // second one, and the movement after it must not take that up again.
  await paint.press([-100, -60]);
  await paint.moveTo([100, 60]);
  await paint.undo();
  await paint.moveTo([50, 50]);
  await page.mouse.up();
  expect(await paint.drawn()).toEqual(['Path -140 -100 80 80 4 #ff0000 -']);
});

/** Others have given the costume this picture. */
const show = (imageId: string, picture: object): Promise<void> =>
  page.evaluate(props => window.bench.open(props), {imageId, costumeId: 'ours', ...picture});
/**
 * The centre is the middle of the picture, so a place on the stage is x less 240 and y less 180.
 */
const vector = (shapes: string): object => ({
  imageFormat: 'svg',
  image: `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="360">${shapes}</svg>`,
  rotationCenterX: 240,
  rotationCenterY: 180
});
const theirs = '<rect x="300" y="300" width="20" height="10" fill="#0f0"/>'; // 60 120
/** A bitmap as large as the stage, with black squares of 20 by 20 that begin so far right of the middle. */
const pixels = (...places: number[]): Promise<object> =>
  page.evaluate(all => {
    const canvas = document.createElement('canvas');
    Object.assign(canvas, {width: 960, height: 720});
    // A stage unit is two pixels here: for 100 the square begins at pixel 680, which is 200 right
    // of the middle, and is 40 pixels wide.
    for (const x of all) canvas.getContext('2d')!.fillRect(480 + 2 * x, 360, 40, 40);
    return {imageFormat: 'png', image: canvas.toDataURL(), rotationCenterX: 480, rotationCenterY: 360};
  }, places);

test('what somebody else draws on the costume comes below what is being drawn, and neither is lost', async () => {
  const cases: [name: string, mode: string, from: Place, result: string[]][] = [
    [
      'a new shape',
      'RECT',
      [0, 0],
      ['Path -200 -140 80 80 4 #ff0000 -', 'Path 60 120 20 10 4 #00ff00 -', 'Path 0 0 60 20 4 #0000ff -']
    ],
    ['a moved one', 'SELECT', [-160, -100], ['Path -140 -120 80 80 4 #ff0000 -', 'Path 60 120 20 10 4 #00ff00 -']]
  ];
  for (const [name, mode, from, result] of cases) {
    await paint.open();
    await show('before', vector(square));
    await paint.choose(mode, plain);
    const edits = await paint.edits();
    await paint.press(from);
    await paint.moveTo([from[0] + 30, from[1] + 10]);
    // The same costumeId with another imageId is a new picture of the costume being drawn on. It
    // comes with the button down, after 30, 10. The drag must still reach its full 60, 20, and no
    // edit may go out before the release.
    await page.evaluate(props => window.bench.show(props), {
      imageId: 'after',
      costumeId: 'ours',
      ...vector(square + theirs)
    });
    await paint.moveTo([from[0] + 60, from[1] + 20]);
    expect(await paint.edits(), name).toBe(edits);
    await page.mouse.up();
    await expect.poll(paint.drawn, {message: name}).toEqual(result);
    // The edit goes out under the id of the newer picture, the one that already has the green
    // shape.
    expect(await page.evaluate(() => window.bench.edits.at(-1)!.imageId), name).toBe('after');
  }

  // What is selected stays so: a shape, or one of its corners.
  for (const [mode, left] of [
    ['SELECT', []],
    ['RESHAPE', ['Path -200 -140 80 80 3 #ff0000 -']]
  ] as const) {
    await show('before', vector(square));
    await paint.choose(mode);
    // The band lies around the corner at -200, -140. One tool selects the whole square by it, the
    // other that corner alone, so Delete removes the square or leaves it 3 points.
    await paint.drag([
      [-210, -150],
      [-190, -130]
    ]);
    // The new shape comes first in this picture, so the square is no longer at its old position in
    // the list and has to be found again in another way.
    await page.evaluate(props => window.bench.open(props), {
      imageId: 'after',
      costumeId: 'ours',
      ...vector(theirs + square)
    });
    await page.keyboard.press('Delete');
    expect(await paint.drawn(), mode).toEqual(['Path 60 120 20 10 4 #00ff00 -', ...left]);
  }

  // A sign whose key is released after Shift has another name by then, and is no work on the drawing.
  await show('before', vector(square));
  // With Shift held the key goes down as an exclamation mark, and it comes up as 1.
  for (const key of ['Shift', 'Digit1']) await page.keyboard.down(key);
  for (const key of ['Shift', 'Digit1']) await page.keyboard.up(key);
  const both = {costumeId: 'ours', ...vector(square + theirs)};
  await page.evaluate(props => window.bench.show(props), {imageId: 'after', ...both});
  await expect.poll(async () => (await paint.drawn()).length).toBe(2);
  // Who leaves the costume before the new picture is shown has not drawn in vain.
  const left = await page.evaluate(props => {
    const {bench} = window;
    // All this runs without a pause in the page, so "later" has been handed over but is not shown
    // yet when a shape is removed. The edit still belongs to "after" and has one of its two paths.
    bench.show({imageId: 'later', ...props});
    bench.items.getDrawnItems()[0].remove();
    bench.report();
    bench.show({imageId: 'other', costumeId: 'other'});
    return bench.edits.at(-1)!;
  }, both);
  expect([left.imageId, String(left.image).match(/<path/g)]).toEqual(['after', ['<path']]);

  await paint.open('', true);
  await show('before', await pixels(0));
  await paint.choose('BIT_BRUSH', {changeBitBrushSize: 10, changeFillColor: '#0000ff'});
  await paint.press([-100, 0]);
  await paint.moveTo([-80, 0]);
  // The new picture has its black square at 100 and none at 0. The stroke must be on it both from
  // before the change, at -90, and from after it, at -55, while the old square must not be carried
  // over.
  const after = {imageId: 'after', costumeId: 'ours', ...(await pixels(100))};
  await page.evaluate(props => window.bench.show(props), after);
  await paint.moveTo([-50, 0]);
  await page.mouse.up();
  await expect
    .poll(() => paint.pixels([-90, 0], [-55, 0], [5, 5], [105, 5]))
    .toEqual(['0 0 255 255', '0 0 255 255', '0 0 0 0', '0 0 0 255']);
});

test('who draws together with others takes back the own strokes, and nothing of theirs', async () => {
  /** Others add squares to what was reported last. */
  const add = async (...added: number[]): Promise<void> => {
    const picture = await page.evaluate(places => {
      const {image, x: centreX, y: centreY} = window.bench.edits.at(-1)!;
      if (typeof image === 'string') {
        const squares = places.map(x => `<path d="M${240 + x},180h20v20h-20z" fill="#000000"/>`).join('');
        // Puts the squares inside the two groups that close at the end of the reported SVG, after
        // all that is in them.
        const svg = image.replace('</g></g></svg>', `${squares}</g></g></svg>`);
        return {imageFormat: 'svg', image: svg, rotationCenterX: centreX, rotationCenterY: centreY};
      }
      const canvas = window.bench.canvas.makeCanvas();
      const context = canvas.getContext('2d')!;
      // The reported bitmap can be smaller than the stage, so it is placed by its centre. With a
      // centre at 100 its left edge goes to 380, and the centre to 480.
      context.putImageData(image, 480 - centreX, 360 - centreY);
      for (const x of places) context.fillRect(480 + 2 * x, 360, 40, 40);
      return {imageFormat: 'png', image: canvas.toDataURL(), rotationCenterX: 480, rotationCenterY: 360};
    }, added);
    await page.evaluate(props => window.bench.open(props), {...picture, imageId: `with ${added}`, costumeId: 'ours'});
  };
  const drag = (x: number): Promise<void> =>
    paint.drag([
      [x, 0],
      [x + 20, 20]
    ]);
  /** Where something is. */
  const places = (): Promise<number[]> =>
    page.evaluate(() => {
      const {paper, items, layers} = window.bench;
      return [-150, -100, -50, 0, 50, 100].filter(x => {
        // The middle of a square of 20 by 20: for -150 that is the pixel 200, 380. The diagonal
        // strokes of the bitmap line pass through it too.
        const point = new paper.Point(480 + 2 * x + 20, 380);
        const isInItem = items.getDrawnItems().some(({bounds}) => bounds.contains(point));
        return isInItem || layers.getRaster().getPixel(point).alpha > 0;
      });
    });
  for (const [mode, picture] of [
    ['RECT', vector('')],
    ['BIT_LINE', await pixels()]
  ] as const) {
    await show(mode, picture);
    await paint.choose(mode, {...plain, changeBitBrushSize: 10});
    await drag(-150);
    await drag(-100);
    await add(0);
    // Starts from the same report as the call before, because squares of others are no edit of
    // this editor. That is why 0 is named again.
    await add(0, 50);
    expect(await places(), mode).toEqual([-150, -100, 0, 50]);
    // Takes away the stroke at -100, though two pictures of others came after it. The next undo,
    // after the square at 100, goes on with the stroke at -150.
    await paint.undo();
    expect(await places(), mode).toEqual([-150, 0, 50]);
    await add(100);
    await paint.undo();
    expect(await places(), mode).toEqual([0, 50, 100]);
    // Both strokes return into the picture as it is now, with the three squares that others have
    // added meanwhile.
    for (let i = 0; i < 2; i++) await page.evaluate(() => window.bench.editor().redo());
    expect(await places(), mode).toEqual([-150, -100, 0, 50, 100]);
    // A costume that others convert meanwhile takes the stroke in its new format.
    const other = mode === 'RECT' ? await pixels(0) : vector('<rect x="240" y="180" width="20" height="20"/>');
    await paint.press([-50, 0]);
    await page.evaluate(props => window.bench.show(props), {imageId: `other ${mode}`, costumeId: 'ours', ...other});
    await paint.moveTo([-30, 20]);
    await page.mouse.up();
    await expect.poll(places, {message: mode}).toEqual([-50, 0]);
    // The format is that of the new picture and not that of the tool: the rectangle ends in a
    // bitmap, the bitmap line in a vector costume.
    await expect.poll(() => page.evaluate(() => window.bench.edits.at(-1)!.isVector)).toBe(mode !== 'RECT');
  }
});
