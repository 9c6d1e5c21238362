/*
 * Works the block editor in a real browser and checks what becomes of its scripts, fields,
 * comments, frames and palette, and of the project that follows them. A test usually loads XML,
 * acts with mouse and keys through `Hands`, and compares the short texts that `hands.scripts()`
 * makes of the scripts, or reads the project's model. Functions given to `page.evaluate` run in
 * the browser: they reach the editor through `window.bench` and see nothing of this module but the
 * argument passed along. One page serves the tests, apart from the one for touch, and
 * `bench.open()` starts each of them. Wherever drawing matters, `settle()` must be awaited before
 * anything is read.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, describe, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../../testing/browser';
import type {CodeBlock} from '..';
import {Hands} from './hands';

/**
 * Describes the browser's global to the type checker, for the functions that run there. The import
 * is one of types, so the page's module is not loaded into the test process, where no such
 * `window` exists.
 */
declare const window: {bench: typeof import('./page')};

/**
 * Filled in by `beforeAll`. The helpers below read these when they are called, not when they are
 * defined, so they can be declared before the page exists.
 */
let browser: BrowserBench;
let page: Page;
let hands: Hands;
beforeAll(async () => {
  browser = await startBrowserBench();
  // Many tests use fixed points that hang on this window size: a drop at (150, 400) lands on the
  // palette, one at (500, 100) in the code area and one at (1200, 400) beside it. Another size
  // would change what these drops mean.
  page = await browser.open('platform/block-editor/tests/page.ts', {width: 1300, height: 800});
  hands = new Hands(page);
});
afterAll(() => browser.close());
// The page is not loaded again between tests, so opening the bench is what gives each one its
// start. What a test changes on `window` or in the library's modules can outlive it, which is why
// several tests put things back themselves.
beforeEach(() => page.evaluate(() => window.bench.open()));

/**
 * Adds scripts to the open workspace and waits until they are drawn. The text goes along as an
 * argument because the inner function is sent to the browser and cannot see variables of this
 * process. The root element is added here, so callers pass blocks, comments, frames and variables
 * side by side.
 */
const load = (xml: string): Promise<unknown> =>
  page.evaluate(async text => {
    const {library, workspace, settle} = window.bench;
    library.Xml.domToWorkspace(library.Xml.textToDom(`<xml>${text}</xml>`), workspace as any);
    await settle();
  }, xml);
/** An input with its shadow. */
const value = (input: string, type: string, field: string, text: string, id = ''): string =>
  `<value name="${input}"><shadow type="${type}"${id && ` id="${id}"`}><field name="${field}">${text}</field></shadow>
  </value>`;
/**
 * A "move steps" block whose number has an id derived from its own: the field of `move('a')` is
 * reached as 'a-steps'. `more` stands inside the block, after its input, and usually holds the
 * next block. A block inside another one gets an empty `place`, since only the top of a script has
 * coordinates.
 */
const move = (id: string, more = '', place = 'x="40" y="40"'): string => {
  const steps = value('STEPS', 'math_number', 'NUM', '10', `${id}-steps`);
  return `<block type="motion_movesteps" id="${id}" ${place}>${steps}${more}</block>`;
};

describe('mouse', () => {
  test('builds a script from the palette: stack, branch, reporter, condition', async () => {
    await hands.drag('event_whenflagclicked', [500, 100]);
    // New blocks get ids of their own making, so the test has to ask for them. The hat is the sole
    // script at this point, and the first entry is surely it.
    const [hat] = await page.evaluate(() => window.bench.workspace.getTopBlocks(false).map(({id}) => id));
    await hands.dragInto('control_if_else', hat);
    // Takes the first block of a type. That is the one just dropped, because each type asked for
    // here stands in the workspace once.
    const last = (type: string): Promise<string> =>
      page.evaluate(name => window.bench.workspace.getBlocksByType(name)[0].id, type);
    const branch = await last('control_if_else');
    await hands.dragInto('motion_movesteps', branch, 'SUBSTACK');
    // Without the name of an input, `dragInto` joins the block below the given one. With a name,
    // as in the next line, it goes into that input and covers the number there.
    await hands.dragInto('motion_turnright', await last('motion_movesteps'));
    await hands.dragInto('motion_xposition', await last('motion_movesteps'), 'STEPS');
    await hands.dragInto('sensing_mousedown', branch, 'CONDITION');
    // The notation of `scripts()`: a type without its category, then in brackets its values and
    // the blocks it holds, and after a space the block below. So the condition, the first mouth
    // and its two blocks read as `if_else(mousedown, movesteps(xposition) turnright(15))`.
    expect(await hands.scripts()).toEqual(['whenflagclicked if_else(mousedown, movesteps(xposition) turnright(15))']);

    // The number comes back when the reporter leaves, and the script closes up when a block leaves it.
    await hands.drag(await last('motion_xposition'), [900, 500]);
    // With Control held, a block leaves its script alone and the ones below close the gap: "turn
    // right" stays in the branch. Dragged without the key, a block takes along what is below it,
    // as the hat does further down.
    await page.keyboard.down('Control');
    await hands.drag(await last('motion_movesteps'), [900, 300]);
    await page.keyboard.up('Control');
    expect(await hands.scripts()).toEqual([
      'whenflagclicked if_else(mousedown, turnright(15))',
      'movesteps(10)',
      'xposition'
    ]);

    // The drop on the palette deletes the hat with its whole script. The two undos that follow
    // take back this deletion and then the pulling out of "move steps", which thus has to be one
    // step each, whatever number of moves and joins it consists of.
    await hands.drag(hat, [150, 400]);
    expect(await hands.scripts()).toEqual(['movesteps(10)', 'xposition']);
    await hands.press('Control+z', 'Control+z');
    expect(await hands.scripts()).toEqual([
      'whenflagclicked if_else(mousedown, movesteps(10) turnright(15))',
      'xposition'
    ]);
    // Both usual keys for redo are tried, one for each of the two steps.
    await hands.press('Control+Shift+z', 'Control+y');
    expect(await hands.scripts()).toEqual(['movesteps(10)', 'xposition']);
  });

  test('a C-block closes around what is below it; other blocks keep their place', async () => {
    await load(
      `<block type="event_whenflagclicked" id="hat" x="40" y="60"><next>${move(
        'a',
        `<next>${move('b', '', '')}</next>`,
        ''
      )}</next></block>`
    );
    // Joined directly below the hat, the empty loop takes both "move steps" blocks into its mouth.
    // A single undo must bring back the plain stack, so the closing around them and the insertion
    // belong to one step.
    await hands.dragInto('control_forever', 'hat');
    const script = 'whenflagclicked forever(movesteps(10) movesteps(10))';
    expect(await hands.scripts()).toEqual([script]);
    await hands.press('Control+z');
    expect(await hands.scripts()).toEqual(['whenflagclicked movesteps(10) movesteps(10)']);
    await hands.press('Control+Shift+z');
    expect(await hands.scripts()).toEqual([script]);
    // The preview gives back what it closed around when the block moves on.
    const [x, y] = await hands.place('control_repeat');
    // The place is read before the drag starts. The path then goes to block "b", far below it,
    // near it again and away to the side, so the preview has to close around blocks and release
    // them more than once.
    const [left, top] = await hands.place('b');
    await page.mouse.move(x, y);
    await page.mouse.down();
    for (const step of [
      [left, top],
      [left, top + 300],
      [left + 4, top + 4],
      [left + 300, top + 300]
    ]) {
      await page.mouse.move(step[0], step[1], {steps: 6});
      // Lets the preview of this place be drawn before the pointer moves on. Without the pause the
      // moves could run together and the test would not see a preview being taken back.
      await page.evaluate(() => window.bench.settle());
    }
    await page.mouse.up();
    expect(await hands.scripts()).toEqual([script, 'repeat(10)']);
    // One that holds something does not.
    const [loop] = await page.evaluate(() =>
      window.bench.workspace.getBlocksByType('control_repeat').map(({id}) => id)
    );
    // Once "show" is in its mouth, the loop no longer closes around what follows. Dropped below
    // "a", it is put between the two blocks, and the second "move steps" stays below it rather
    // than inside.
    await hands.dragInto('looks_show', loop, 'SUBSTACK');
    await hands.dragInto(loop, 'a');
    expect(await hands.scripts()).toEqual(['whenflagclicked forever(movesteps(10) repeat(10, show) movesteps(10))']);
  });

  test('a block goes where it was aimed at, though its preview pushes that place away', async () => {
    await load(
      '<block type="control_forever" x="40" y="60"><statement name="SUBSTACK">' +
        '<block type="control_if" id="if"/></statement></block>'
    );
    const [x, y] = await hands.place('looks_show');
    // Measured once, before anything moves. The offsets below count from this corner: (300, 0) is
    // off to the side, (4, 4) aims above the "if" and (14, 34) into its mouth.
    const [left, top] = await hands.place('if');
    await page.mouse.move(x, y);
    await page.mouse.down();
    // Above the "if", and then into its mouth, where that was at first.
    for (const [right, down] of [
      [300, 0],
      [4, 4],
      [14, 34]
    ]) {
      await page.mouse.move(left + right, top + down, {steps: 6});
      await page.evaluate(() => window.bench.settle());
    }
    await page.mouse.up();
    // The preview above the "if" has pushed it down by the time the pointer reaches the last
    // point. The drop still has to go by the places of the beginning: "show" ends inside the "if"
    // and not above it.
    expect(await hands.scripts()).toEqual(['forever(if(show))']);
  });

  test('menus duplicate, delete, copy and comment', async () => {
    await load(move('a', `<next>${move('b', '', '')}</next>`));
    const place = await hands.place('a');
    await hands.menu('a', 'Duplicate');
    // The copy hangs on the pointer until it is put down, and the script stays where it is.
    await page.mouse.move(800, 500, {steps: 4});
    // This press puts the copy down. It hangs on the pointer without a button being held, so no
    // drag is under way that a release alone could end.
    await page.mouse.down();
    await page.mouse.up();
    expect(await hands.place('a')).toEqual(place);
    // Asks the browser what is drawn at the point of the click, which shows that the copy lies
    // where it was put and not just somewhere in the workspace.
    expect(await page.evaluate(() => !!document.elementFromPoint(800, 500)!.closest('.blocklyDraggable'))).toBe(true);
    expect(await hands.scripts()).toEqual(['movesteps(10) movesteps(10)', 'movesteps(10) movesteps(10)']);
    // One undo removes the copy altogether: making it and putting it down are a single step.
    await hands.press('Control+z');
    expect(await hands.scripts()).toEqual(['movesteps(10) movesteps(10)']);
    await hands.press('Control+Shift+z');
    // Deleting "a" from its menu leaves "b" standing. The script of the original is first in the
    // list, and it has shrunk from two blocks to one.
    await hands.menu('a', 'Delete Block');
    expect((await hands.scripts())[0]).toBe('movesteps(10)');
    await hands.menu('b', 'Add Comment');
    // At once: each pause in typing ends a step of undo.
    await page.keyboard.insertText('why this?');
    // A click on an empty spot ends the typing, so that the text reaches the project. The comment
    // belongs to "b", which the stored `blockId` shows.
    await page.mouse.click(700, 700);
    await page.evaluate(() => window.bench.settle());
    expect(
      await page.evaluate(() =>
        Object.values<any>(window.bench.model.target.comments).map(({text, blockId}) => [text, blockId])
      )
    ).toEqual([['why this?', 'b']]);
    // Two steps go back here, the typed text and the comment's creation. Had the typing been split
    // by a pause, two undos would not be enough to empty the list.
    await hands.press('Control+z', 'Control+z');
    expect(await page.evaluate(() => Object.keys(window.bench.model.target.comments))).toEqual([]);
  });

  test('a click runs the script, a drop beside the code area hands it over and leaves it', async () => {
    await load(move('a', `<next>${move('b', '', '')}</next>`));
    // The click falls on the second block, but the project is told of "a": a script is run by the
    // id of its top block.
    await hands.click('b');
    // A block in the palette runs as well. It has an id of its own making, hence the loose
    // comparison below.
    await hands.click('motion_turnright');
    await hands.drag('a', [1200, 400]);
    const calls = await page.evaluate(() => window.bench.model.runtime.calls);
    // The order counts. The project hears that the drag has left the code area, then that it is no
    // longer outside, and at last that it has ended with the script of "a". The script itself goes
    // back to its place.
    expect(calls).toEqual([
      ['toggleScript', 'a'],
      ['toggleScript', expect.any(String)],
      ['dragUpdate', true],
      ['dragUpdate', false],
      ['endDrag', 'a', 4]
    ]);
    expect(await hands.scripts()).toEqual(['movesteps(10) movesteps(10)']);
  });
});

test('the page changes which block is dragged, every menu, and shows values', async () => {
  await load(`${move('a')}<block type="looks_seteffectto" id="effect" x="40" y="140"/>`);
  // Keeps the returned function in the page and gives this process a handle to it, since a
  // function cannot be passed out as a value. It is called at the end of the test to remove both
  // changes, which would otherwise go on in the shared page.
  const restore = await page.evaluateHandle(() => {
    const {library} = window.bench;
    const {fieldMenu, dragged} = library.points;
    // `instead` puts a function in the place of the usual one and hands it that one as `goOn`. The
    // first lengthens a menu by an entry. The second drags a copy when Alt is held and otherwise
    // leaves the choice to `goOn`. Each call returns the function that ends its change.
    const ends = [
      fieldMenu.instead((goOn, field, options) => [...goOn(field, options), ['glow', 'GLOW']]),
      dragged.instead((goOn, block, event) =>
        event?.altKey
          ? library.Xml.domToBlock(library.Xml.blockToDomWithXY(block, true), block.workspace as any)
          : goOn(block, event)
      )
    ];
    return () => {
      for (const end of ends) end();
    };
  });
  await hands.choose('effect', 'EFFECT', 'glow');
  // With Alt held the copy is what moves, so "a" stays at the top. From top to bottom the list
  // then has the original, the effect block and the copy.
  await page.keyboard.down('Alt');
  await hands.drag('a', [600, 300]);
  await page.keyboard.up('Alt');
  expect(await hands.scripts()).toEqual(['movesteps(10)', 'seteffectto(GLOW)', 'movesteps(10)']);
  // The value looks like markup on purpose. The box has to show these characters as text, and
  // `textContent` would be just 42 if they had been taken for an element.
  await page.evaluate(() => window.bench.workspace.reportValue('a', '<b>42</b>'));
  expect(await page.locator('.valueReportBox').textContent()).toBe('<b>42</b>');
  // The box follows its block when the window changes, also after a field's menu was open.
  const [left, errors] = await page.evaluate(async () => {
    // An error thrown in a listener of the window does not make `evaluate` fail. It is caught here
    // by the window's own error event, so that the test can require that there was none.
    const errors: string[] = [];
    const note = ({message}: ErrorEvent): unknown => errors.push(message);
    addEventListener('error', note);
    // Moves the block by 100 units, which at the usual scale of 0.675 are 67.5 pixels. Once the
    // resize event has been answered, the box must have followed, so its offset is expected to
    // grow by more than 50.
    window.bench.workspace.getBlockById('a')!.moveBy(100, 0);
    const place = (): number =>
      document.querySelector('.valueReportBox')!.closest<HTMLElement>('.blocklyDropDownDiv')!.offsetLeft;
    const before = place();
    dispatchEvent(new Event('resize'));
    await window.bench.settle();
    removeEventListener('error', note);
    return [place() - before, errors] as const;
  });
  expect(errors).toEqual([]);
  expect(left).toBeGreaterThan(50);
  await restore.evaluate(undo => undo());
});

test('after a deletion nothing is selected that the next key or drag would take', async () => {
  await load(move('a') + move('b', '', 'x="40" y="140"') + move('c', '', 'x="40" y="240"'));
  await hands.click('b');
  // One block is selected and Delete is pressed twice. The first press takes "b". If the selection
  // passed to a neighbour, the second would take that one too and leave one script instead of two.
  for (const _ of [1, 2]) {
    await page.keyboard.press('Delete');
    await page.evaluate(() => window.bench.settle());
  }
  expect(await hands.scripts()).toHaveLength(2);

  const isKept = await page.evaluate(async () => {
    const {library, workspace, settle} = window.bench;
    const [block] = workspace.getFlyout()!.getWorkspace().getTopBlocks(true);
    // Selects "a", deletes it and at once selects a block of the palette. Whatever clears the
    // selection after a deletion may only touch the deleted block, so the newer choice has to
    // survive `settle()`.
    library.common.setSelected(workspace.getBlockById('a') as any);
    workspace.getBlockById('a')!.dispose();
    library.common.setSelected(block as any);
    await settle();
    return library.common.getSelected() === (block as any);
  });
  expect(isKept).toBe(true);
});

describe('fields', () => {
  // Labels are fields too, but are not saved. The first field that can be serialized is the one
  // that holds the block's value, and for the blocks used here that is what the test wants.
  const fieldValue = (id: string): Promise<string> =>
    page.evaluate(
      block =>
        [...window.bench.workspace.getBlockById(block)!.getFields()].find(field => field.isSerializable())!.getValue(),
      id
    );

  test('numbers and texts are typed, and keep what was typed', async () => {
    await load(`${move('a')}
      <block type="looks_say" x="40" y="140">${value('MESSAGE', 'text', 'TEXT', 'hi', 'text')}</block>
      <block type="control_repeat" x="40" y="240">${value('TIMES', 'math_whole_number', 'NUM', '3', 'whole')}</block>`);
    await hands.click('a-steps', 'NUM');
    // Signs that no number has are dropped while typing: the x goes, and "1.5e2" stays as it was
    // written and is not turned into 150. The old 10 is gone, since the first key replaces the
    // whole text.
    await page.keyboard.type('1x.5e2');
    await hands.click('whole', 'NUM');
    // A whole number takes neither a minus nor a point, so "15" is what remains of "-1.5".
    await page.keyboard.type('-1.5');
    await hands.click('text', 'TEXT');
    await page.keyboard.type('a < b & "c"');
    // The two numbers are closed by the click on the next field, the text by this key. Its undo
    // restores "hi" in one step, not letter by letter.
    await hands.press('Enter');
    expect([await fieldValue('a-steps'), await fieldValue('whole'), await fieldValue('text')]).toEqual([
      '1.5e2',
      '15',
      'a < b & "c"'
    ]);
    await hands.press('Control+z');
    expect(await fieldValue('text')).toBe('hi');
    await hands.scripts();
  });

  test('numbers are also typed with an input method', async () => {
    await load(move('a'));
    // Playwright's keyboard sends no compositions, so the texts go through the browser's debugging
    // protocol. `insert` is finished text; `compose` is text that an input method still holds
    // open.
    const keyboard = await page.context().newCDPSession(page);
    const insert = (text: string): Promise<unknown> => keyboard.send('Input.insertText', {text});
    const compose = (text: string): Promise<unknown> =>
      keyboard.send('Input.imeSetComposition', {text, selectionStart: text.length, selectionEnd: text.length});
    const shown = (): Promise<string> => page.locator('.blocklyHtmlInput').inputValue();
    await hands.click('a-steps', 'NUM');
    // A full-width minus, zero and five and the ideographic full stop become their plain forms,
    // giving "-0.5". The Chinese numeral for five is refused, and so is "1" with that numeral
    // behind it: not even the 1 gets in.
    for (const typed of ['\uff0d', '\uff10', '\u3002', '\uff15', '\u4e94', '1\u4e94']) await insert(typed);
    expect(await shown()).toBe('-0.5');
    // An open composition may show letters that no number has, here "wu". What it ends with is
    // sorted sign by sign: the Chinese numeral falls out and the full-width seven stays, which
    // makes "-0.57".
    await compose('wu');
    await insert('\u4e94\uff17');
    expect(await shown()).toBe('-0.57');
    await page.keyboard.press('Control+a');
    // This composition is never finished by the input method. The click elsewhere closes the
    // field, and the two full-width digits must still arrive as 34.
    await compose('\uff13\uff14');
    await page.mouse.click(700, 600);
    await page.evaluate(() => window.bench.settle());
    expect(await fieldValue('a-steps')).toBe('34');
    // The typing, both compositions and the replacement belong to one edit, so a single undo goes
    // back to 10.
    await hands.press('Control+z');
    expect(await fieldValue('a-steps')).toBe('10');
    await keyboard.detach();
  });

  test('a script that is edited close below another one never comes to lie over it', async () => {
    await load(`${move('a')}
      <block type="looks_say" id="low" x="40" y="120">${value('MESSAGE', 'text', 'TEXT', 'hi', 'text')}</block>`);
    await hands.click('text', 'TEXT');
    await page.keyboard.type('hello');
    await hands.press('Enter');
    // The script starts at 120, close below the one at 40. After the edit it must have been moved
    // down, so its new height is compared with the old one.
    const top = await page.evaluate(() => window.bench.workspace.getBlockById('low')!.getRelativeToSurfaceXY().y);
    expect(top).toBeGreaterThan(120);
  });

  /** It slides there. */
  const panelInPlace = () =>
    page.locator('.blocklyDropDownDiv').evaluate(box => Promise.all(box.getAnimations().map(({finished}) => finished)));

  test('a direction is set on the dial, a colour with sliders and the eyedropper', async () => {
    const direction = value('DIRECTION', 'math_angle', 'NUM', '90', 'angle');
    const colour = value('COLOR', 'colour_picker', 'COLOUR', '#3377dd', 'colour');
    await load(`<block type="motion_pointindirection" x="40" y="40">${direction}</block>
      <block type="sensing_touchingcolor" x="40" y="140">${colour}</block>`);
    await hands.click('angle', 'NUM');
    // The panel's box is measured next. Taken while the panel still slides, it would give a point
    // beside the dial.
    await panelInPlace();
    const dial = (await page.locator('.blocklyAngleDial').boundingBox())!;
    // The point is 40 pixels to the left of the dial's centre. Directions count from straight up
    // and to the right as 90, so left is -90.
    await page.mouse.click(dial.x + dial.width / 2 - 40, dial.y + dial.height / 2);
    expect(await fieldValue('angle')).toBe('-90');
    // Escape gives up the choice and restores 90. Further down the same point is pressed again and
    // the panel is closed by a click elsewhere, which keeps -90.
    await hands.press('Escape');
    expect(await fieldValue('angle')).toBe('90');
    await hands.scripts();
    await hands.click('angle', 'NUM');
    // The measured box of the first opening is used again, so the panel must have arrived at the
    // same place before the click.
    await panelInPlace();
    await page.mouse.click(dial.x + dial.width / 2 - 40, dial.y + dial.height / 2);
    await page.mouse.click(900, 700);
    expect(await fieldValue('angle')).toBe('-90');
    await hands.scripts();
    // Stands in for picking a colour from the screen: it answers at once with a fixed one. The
    // field only has to take what the callback hands it.
    await page.evaluate(() => {
      window.bench.library.FieldColourSlider.activateEyedropper_ = done => done('#abcdef');
    });
    await hands.click('colour', 'COLOUR');
    // The first slider is the hue. At 0 the colour #3377dd turns red but keeps its strongest share
    // dd and its weakest 33, so about #dd3333 is expected. The pattern allows 32 as well, for
    // rounding on the way.
    await page.locator('.blocklyColourSlider').first().fill('0');
    expect(await fieldValue('colour')).toMatch(/^#dd3[23]3[23]$/);
    await page.locator('.blocklyEyedropper').click();
    expect(await fieldValue('colour')).toBe('#abcdef');
    // The slider and the eyedropper were used in one opening of the panel. One undo takes back
    // both and returns to the first colour.
    await hands.press('Control+z');
    expect(await fieldValue('colour')).toBe('#3377dd');
  });

  test('notes are played on keys, pictures drawn light by light', async () => {
    // Defines a block just for this test, with one input for a note and one for a picture, so that
    // both kinds of fields can be opened from one script.
    await page.evaluate(() =>
      window.bench.library.defineBlocksWithJsonArray([
        {
          type: 'test_show',
          message0: '%1 %2',
          args0: [
            {type: 'input_value', name: 'NOTE'},
            {type: 'input_value', name: 'PICTURE'}
          ],
          previousStatement: null
        }
      ])
    );
    await load(
      `<block type="test_show" x="240" y="40">${value('NOTE', 'note', 'NOTE', '60', 'note')}${value(
        'PICTURE',
        'matrix',
        'MATRIX',
        '0'.repeat(25),
        'picture'
      )}</block>`
    );
    await hands.click('note', 'NOTE');
    // Presses a key, turns the keyboard up and presses the first key there. The field started at
    // 60, and an octave has 12 semitones, so the first key of the next one gives 72. The last
    // press counts.
    await page.locator('.blocklyNoteKey').nth(4).click();
    await page.locator('.blocklyNoteTurn').last().click();
    await page.locator('.blocklyNoteKey').first().click();
    expect(await fieldValue('note')).toBe('72');
    await page.mouse.click(900, 700);
    await hands.scripts();
    await hands.click('picture', 'MATRIX');
    await panelInPlace();
    // The picture is a text of 25 signs, five rows of five, with 1 for a light that is on. The
    // drag runs 48 pixels along the top row and passes over three lights, so the text begins with
    // 111 and the other 22 stay 0.
    const board = (await page.locator('.blocklyMatrixBoard').boundingBox())!;
    await page.mouse.move(board.x + 12, board.y + 12);
    await page.mouse.down();
    // The six steps make the pointer stop every 8 pixels, which gives each light on the way a move
    // of its own.
    await page.mouse.move(board.x + 60, board.y + 12, {steps: 6});
    await page.mouse.up();
    expect(await fieldValue('picture')).toBe(`111${'0'.repeat(22)}`);
  });

  test('recording is a command of the sound menu, which keeps its sound', async () => {
    // Replaces the recorder by a mark on `window`, which shows later that the command was called.
    await page.evaluate(() => {
      window.bench.library.recordSoundCallback = () => {
        (window as any).isRecording = true;
      };
    });
    await load(
      `<block type="sound_play" x="40" y="40">${value(
        'SOUND_MENU',
        'sound_sounds_menu',
        'SOUND_MENU',
        'meow',
        'sound'
      )}</block>`
    );
    await hands.choose('sound', 'SOUND_MENU', 'record...');
    // The entry is a command and not a value: it calls the callback, and the field keeps "meow".
    // Otherwise the block would hold the command's name as its sound.
    expect([await fieldValue('sound'), await page.evaluate('window.isRecording')]).toEqual(['meow', true]);
  });

  test('menus follow the project, and what they choose changes the rest of the block', async () => {
    // The project has no backdrop of this name. The field has to keep it nevertheless, since a
    // script must not change just because it is shown.
    const backdrop = value('BACKDROP', 'looks_backdrops', 'BACKDROP', 'gone', 'menu');
    await load(`<block type="looks_switchbackdropto" x="40" y="40">${backdrop}</block>
      <block type="control_stop" id="stop" x="40" y="140"><field name="STOP_OPTION">all</field></block>`);
    expect(await fieldValue('menu')).toBe('gone');
    await hands.click('menu', 'BACKDROP');
    // The menu lists what the project has now, followed by the fixed choices. The kept name "gone"
    // is not offered.
    expect(await page.locator('.blocklyDropdownMenu').getByRole('option').allTextContents()).toEqual([
      'backdrop1',
      'backdrop2',
      'next backdrop',
      'previous backdrop',
      'random backdrop'
    ]);
    await page.getByRole('option', {name: 'backdrop2'}).click();
    expect(await fieldValue('menu')).toBe('backdrop2');
    // The entry's label and its value differ: "other scripts" is stored as "other scripts in
    // stage", as the later text shows. With this choice the block lets others follow it, so "turn
    // right" can be joined below.
    await hands.choose('stop', 'STOP_OPTION', 'other scripts');
    await hands.dragInto('motion_turnright', 'stop');
    expect((await hands.scripts())[1]).toBe('stop(other scripts in stage) turnright(15)');
    // "this script" ends a script, so the block below has to leave, which makes three scripts of
    // two. One undo must bring back the choice and the joint together. Restoring the choice alone
    // would leave the blocks apart.
    await hands.choose('stop', 'STOP_OPTION', 'this script');
    expect(await hands.scripts()).toHaveLength(3);
    await hands.press('Control+z');
    expect((await hands.scripts())[1]).toBe('stop(other scripts in stage) turnright(15)');
  });

  test('a menu names its value in the language in use, also when what decides on its entries comes later', async () => {
    await page.evaluate(() => window.bench.open({}, 'zh-cn'));
    // In the XML the property stands before the object. When "direction" is read, the menu cannot
    // yet know that its entries are those of a sprite, so the label has to be found again once the
    // object has arrived.
    const object = value('OBJECT', 'sensing_of_object_menu', 'OBJECT', 'Crab');
    await load(
      `<block type="sensing_of" id="of" x="40" y="40"><field name="PROPERTY">direction</field>${object}</block>`
    );
    expect(await page.evaluate(() => window.bench.workspace.getBlockById('of')!.getField('PROPERTY')!.getText())).toBe(
      '\u65b9\u5411'
    );
  });

  test('a new message goes with the choice for which it was made', async () => {
    const field = '<field name="BROADCAST_OPTION" id="one" variabletype="broadcast_msg">one</field>';
    await load(`<variables><variable type="broadcast_msg" id="one">one</variable></variables>
      <block type="event_broadcast" x="40" y="40"><value name="BROADCAST_INPUT">
        <shadow type="event_broadcast_menu" id="menu">${field}</shadow></value></block>`);
    // Answers the question for the message's name at once, so that no dialog waits for a hand.
    await page.evaluate(() => {
      window.bench.library.prompt = (_, __, done) => done('two');
    });
    await hands.choose('menu', 'BROADCAST_OPTION', 'New message');
    expect(await hands.scripts()).toEqual(['broadcast(two)']);
    // The new message and the choice of it are one step. Were they two, this undo would restore
    // the field but leave "two" among the variables, which the last check looks for.
    await hands.press('Control+z');
    expect(await hands.scripts()).toEqual(['broadcast(one)']);
    const names = await page.evaluate(() =>
      window.bench.workspace
        .getVariableMap()
        .getAllVariables()
        .map(variable => variable.getName())
    );
    expect(names).toEqual(['one']);
  });
});

describe('custom blocks', () => {
  // The signature of a custom block with a text and a condition as arguments. Ids, names and
  // defaults are JSON lists in the same order, with their quotes escaped for the attribute. An
  // input of the block is named by its argument's id, here "n" and "f".
  const signature =
    '<mutation proccode="jump %s times %b" argumentids="[&quot;n&quot;,&quot;f&quot;]" ' +
    'argumentnames="[&quot;height&quot;,&quot;fast&quot;]" argumentdefaults="[&quot;1&quot;,&quot;false&quot;]" ' +
    'warp="false"/>';
  // Reuses the signature with one more attribute in front. `slice(10)` cuts off the ten characters
  // that open its element, up to and including the space, so `signature` has to go on beginning
  // with them.
  const definition = `<block type="procedures_definition" id="define" x="40" y="240"><value name="custom_block">
    <shadow type="procedures_prototype" id="prototype">
      <mutation generateshadows="true" ${signature.slice(10)}</shadow></value></block>`;

  test('are written in the dialog and called from the palette', async () => {
    // The answer must be in place before the definition is asked for, because that call opens the
    // dialog. The last editor is focused, so the keys that follow reach the name's label.
    await page.evaluate(() => {
      window.bench.answerWithDialog();
      window.bench.library.Procedures.createProcedureDefCallback_(window.bench.workspace);
      window.bench.declaration.focusLastEditor_();
    });
    await page.keyboard.press('Control+a');
    // The percent sign is part of the name here. In the code it is written with a backslash,
    // because a bare one would begin the mark of an argument such as %s.
    await page.keyboard.type('jump 100%');
    // Each part is added by the declaration itself and takes the focus, so the typed text becomes
    // its name. `settle()` comes before typing, as the editor has to be drawn first.
    for (const [add, text] of [
      ['addStringNumberExternal', 'height'],
      ['addBooleanExternal', 'fast'],
      ['addLabelExternal', 'now'],
      ['addLabelExternal', 'oops']
    ]) {
      await page.evaluate(async name => {
        (window.bench.declaration as any)[name]();
        await window.bench.settle();
      }, add);
      await page.keyboard.type(text);
    }
    // The icon belongs to the part being edited, which is the last one, "oops". The code that
    // follows has no trace of it.
    await page.locator('.blocklyTextRemoveIcon').click();
    expect(await page.evaluate(() => window.bench.declaration.getProcCode())).toBe('jump 100\\% %s %b now');
    const moved = await page.evaluate(() => {
      const {declaration, library} = window.bench;
      // A page may decide where new parts go. Here place 1 is given, directly after the first
      // label, and the change is ended as soon as one part has been added.
      const end = library.points.newPartPlace.instead(() => 1);
      declaration.addLabelExternal();
      end();
      const codes = [declaration.getProcCode()];
      // Takes out the label that was just added, so that the height argument is at place 1 again.
      declaration.removeFieldCallback(declaration.inputList[1].fieldRow[0]);
      const name = declaration.inputList[1].connection!.targetBlock()!.getField('TEXT')!;
      // The parts are now the name, height, fast and "now", at places 0 to 3. Moving height from 1
      // to 2 puts the condition before it, which turns "%s %b" into "%b %s". The next move takes
      // it back, and the finished definition has the arguments in their first order.
      declaration.movePart(declaration.partOf(name), 2);
      codes.push(declaration.getProcCode());
      declaration.movePart(2, 1);
      return codes;
    });
    expect(moved).toEqual(['jump 100\\% label text %s %b now', 'jump 100\\% %b %s now']);
    await page.evaluate(async () => {
      window.bench.closeDialog(true);
      await window.bench.settle();
    });
    expect(await hands.scripts()).toEqual(['definition(height, fast)']);
    await hands.drag('procedures_call', [700, 500]);
    expect((await hands.scripts())[1]).toBe('call');
    const hidden = await page.evaluate(async () => {
      const {library, workspace, settle} = window.bench;
      // Makes a second definition from the signature of the first under another name. It is placed
      // without being told where, and its rectangle must not meet that of the first.
      const mutation = workspace.getBlocksByType('procedures_prototype', false)[0].mutationToDom!() as Element;
      mutation.setAttribute('proccode', 'run %s %b');
      library.Procedures.externalProcedureDefCallback = (_, done) => done(mutation);
      library.Procedures.createProcedureDefCallback_(workspace);
      await settle();
      const [first, second] = workspace.getBlocksByType('procedures_definition', false) as any[];
      return first.getBoundingRectangle().intersects(second.getBoundingRectangle());
    });
    expect(hidden).toBe(false);
  });

  test('change with their calls in one step; arguments follow their name', async () => {
    await load(`${definition}<block type="procedures_call" id="call" x="40" y="40">${signature}
      ${value('n', 'text', 'TEXT', '5')}</block>`);
    // The sample of the argument in the signature is found by the argument's id, which is the
    // input's name.
    const height = await page.evaluate(
      () => window.bench.workspace.getBlockById('prototype')!.getInputTargetBlock('n')!.id
    );
    await hands.dragInto('looks_say', 'define');
    const say = await page.evaluate(() => window.bench.workspace.getBlocksByType('looks_say')[0].id);
    // A copy leaves the signature.
    await hands.dragInto(height, say, 'MESSAGE');
    expect(await hands.scripts()).toEqual(['call(5)', 'definition(height, fast) say(reporter_string_number(height))']);

    // Answers the next edit with a changed signature: the argument "n" gets the name "far", and
    // "f" is dropped. The id is kept on purpose, as it is what ties the values of calls to their
    // arguments.
    await page.evaluate(() => {
      window.bench.library.Procedures.externalProcedureDefCallback = (old, done) => {
        old.setAttribute('proccode', 'leap %s');
        old.setAttribute('argumentids', '["n"]');
        old.setAttribute('argumentnames', '["far"]');
        done(old);
      };
    });
    await hands.menu('call', 'Edit');
    // The call keeps its 5 because "n" is still there under its new name, and the reporter in the
    // body is renamed with it. One undo takes back the signature, the call and the reporter
    // together.
    expect(await hands.scripts()).toEqual(['call(5)', 'definition(far) say(reporter_string_number(far))']);
    await hands.press('Control+z');
    expect(await hands.scripts()).toEqual(['call(5)', 'definition(height, fast) say(reporter_string_number(height))']);

    // Silences the message. The drop on the palette would delete a script, but this definition
    // still has a call, so both scripts have to be there afterwards.
    await page.evaluate(() => window.bench.library.dialog.setAlert(() => {}));
    await hands.drag('define', [150, 400]);
    expect(await hands.scripts()).toHaveLength(2);
    // As a reporter the call can stand in an input. It is dropped where the argument's reporter
    // is, and that one moves into the call's first input instead of being thrown out.
    await hands.menu('call', 'Change To Reporter');
    await hands.dragInto('call', say, 'MESSAGE');
    // What stood there moves into the new block's first input.
    const script = 'definition(height, fast) say(call(reporter_string_number(height)))';
    expect(await hands.scripts()).toEqual([script]);
    // As when another sprite was shown: the project knows the arguments by their ids.
    await page.evaluate(() => {
      // Writes the scripts as the project holds them and loads them again, which shows that the
      // project has followed the edits and that names and inputs can be found again from the ids
      // alone.
      const {library, model, workspace} = window.bench;
      const scripts = library.Xml.textToDom(`<xml>${model.blocks.toXML()}</xml>`);
      library.Xml.clearWorkspaceAndLoadFromXml(scripts, workspace as any);
    });
    expect(await hands.scripts()).toEqual([script]);
  });

  /** A custom block without arguments, and what it does. */
  const define = (code: string, id: string, y: number, body = ''): string =>
    `<block type="procedures_definition" id="${id}" x="40" y="${y}"><value name="custom_block">
      <shadow type="procedures_prototype"><mutation proccode="${code}" argumentids="[]" argumentnames="[]"
      argumentdefaults="[]" warp="false" global="false"/></shadow></value>${body && `<next>${body}</next>`}</block>`;
  // A call of a block without arguments, with an optional block below it. Call and definition are
  // matched by `code`, so both must be given the same text.
  const call = (code: string, next = ''): string =>
    `<block type="procedures_call"><mutation proccode="${code}" argumentids="[]"/>${next && `<next>${next}</next>`}</block>`;
  // Answers the dialog at once by changing one attribute of the signature. Name and text are
  // passed as one pair, since `evaluate` hands over a single argument.
  const answerWith = (name: string, text: string): Promise<void> =>
    page.evaluate(
      change => {
        window.bench.library.Procedures.externalProcedureDefCallback = (old, done) => {
          old.setAttribute(...change);
          done(old);
        };
      },
      [name, text] as [string, string]
    );
  // Names of the definitions or calls, in the order in which they stand in the workspace. The
  // tests compare lists, so the order has to be settled by place and not by age.
  const codes = (type: string): Promise<string[]> =>
    page.evaluate(
      kind => (window.bench.workspace.getBlocksByType(kind, true) as CodeBlock[]).map(one => one.getProcCode!()),
      type
    );

  test('are deleted with their body and its comments, and other hats alone', async () => {
    const note = '<comment x="400" y="60" w="200" h="100">why</comment>';
    const body = (id: string): string => `<block type="looks_show" id="${id}">${note}</block>`;
    // Three comments in all: on the hat, on the block below it and inside the definition. The
    // counts further down follow from this.
    const hat = `<block type="event_whenflagclicked" id="hat" x="40" y="40">${note}<next>${body('below')}</next></block>`;
    await load(hat + define('jump', 'define', 240, body('inside')));
    const place = await hands.place('below');
    const comments = () => page.evaluate(() => Object.keys(window.bench.model.target.comments).length);
    // The hat goes alone and takes its own comment along, which leaves two. "show" must stay
    // exactly where it was and becomes a script of its own.
    await hands.menu('hat', 'Delete Block');
    expect([await hands.scripts(), await comments()]).toEqual([['show', 'definition show'], 2]);
    expect(await hands.place('below')).toEqual(place);
    // A definition goes with its body, and the menu says so by its number: the definition and
    // "show". The comment inside goes too, so one is left.
    await hands.menu('define', 'Delete 2 Blocks');
    expect([await hands.scripts(), await comments()]).toEqual([['show'], 1]);
    // Runs undo and redo twice, because blocks that have been restored once must also be fit to be
    // deleted and restored again. Two presses are needed each time, one for each deletion.
    for (let i = 0; i < 2; i++) {
      await hands.press('Control+z', 'Control+z');
      expect([await hands.scripts(), await comments()]).toEqual([['whenflagclicked show', 'definition show'], 3]);
      await hands.press('Control+y', 'Control+y');
      expect([await hands.scripts(), await comments()]).toEqual([['show'], 1]);
    }
  });

  test('of one name are edited one by one, and the calls stay with the one that keeps it', async () => {
    // Both definitions and the call have the same name. While the first still has it, renaming the
    // second must leave the call alone. Once the first is renamed, nothing else is called "jump",
    // and the call goes along to "leap".
    await load(define('jump', 'first', 40) + define('jump', 'second', 140) + call('jump'));
    await answerWith('proccode', 'hop');
    await hands.menu('second', 'Edit');
    expect([await codes('procedures_prototype'), await codes('procedures_call')]).toEqual([['jump', 'hop'], ['jump']]);
    await answerWith('proccode', 'leap');
    await hands.menu('first', 'Edit');
    expect([await codes('procedures_prototype'), await codes('procedures_call')]).toEqual([['leap', 'hop'], ['leap']]);
  });

  test('stay with their sprite when they use what the stage does not have', async () => {
    // "plain" uses a variable for all sprites and calls itself. "bound" calls a block of the
    // sprite, moves the sprite, uses the sprite's own variable and clones it: four things that the
    // stage lacks.
    await load(
      '<variables><variable type="" id="own" islocal="true">speed</variable>' +
        '<variable type="" id="all" islocal="false">score</variable></variables>' +
        define('other', 'other', 340) +
        define(
          'plain',
          'plain',
          40,
          call('plain', '<block type="data_showvariable"><field name="VARIABLE" id="all">score</field></block>')
        ) +
        define(
          'bound',
          'bound',
          140,
          call(
            'other',
            `<block type="motion_changeyby">${value('DY', 'math_number', 'NUM', '7')}<next>
              <block type="data_showvariable"><field name="VARIABLE" id="own">speed</field><next>
              <block type="control_create_clone_of">${value('CLONE_OPTION', 'control_create_clone_of_menu', 'CLONE_OPTION', '_myself_')}</block>
              </next></block></next></block>`
          )
        )
    );
    await page.evaluate(() => {
      const {library, model} = window.bench;
      // Lets the target pass for a sprite, since the question only arises there. Messages go into
      // the page's title, from which this process can read them.
      model.target.isStage = false;
      library.dialog.setAlert(message => void (document.title = message));
    });
    await answerWith('global', 'true');
    await hands.menu('plain', 'Edit');
    await hands.menu('bound', 'Edit');
    // The refusal names each obstacle in the order of the script. The fitting block "plain" is
    // shared without such a message, so its call of itself is no hindrance.
    expect(await page.title()).toContain('other, change y by 7, speed, create clone of _myself_');
    const shared = await page.evaluate(() =>
      (window.bench.workspace.getBlocksByType('procedures_prototype', false) as CodeBlock[]).flatMap(one =>
        (one.mutationToDom!() as Element).getAttribute('global') === 'true' ? one.getProcCode!() : []
      )
    );
    expect(shared).toEqual(['plain']);
    await page.evaluate(() => void (window.bench.model.target.isStage = true));
  });

  test('that are pasted beside one of the same name give it their values', async () => {
    await load(definition);
    // The same signature, but the first argument has the id "other". That is how a call comes from
    // a project in which the block was made separately.
    const pasted = signature.replaceAll('&quot;n&quot;', '&quot;other&quot;');
    await page.evaluate(
      text => {
        const {library, workspace} = window.bench;
        workspace.paste(library.Xml.textToDom(text));
      },
      `<block type="procedures_call" x="40" y="40">${pasted}${value('other', 'text', 'TEXT', '5')}</block>`
    );
    // The value was stored under "other". To show it, the call has to take over the ids of the
    // definition that is already here, so its input is named "n" now and still holds the 5.
    expect((await hands.scripts())[0]).toBe('call(5)');
    const inputs = await page.evaluate(() =>
      window.bench.workspace.getBlocksByType('procedures_call', false)[0].inputList.map(({name}) => name)
    );
    expect(inputs).toContain('n');
  });

  test('keep their values when another definition of the name takes the place of theirs', async () => {
    await load(`${definition}<block type="procedures_call" id="call" x="40" y="40">${signature}
      ${value('n', 'text', 'TEXT', '5')}</block>`);
    await page.evaluate(
      async text => {
        const {library, workspace, settle} = window.bench;
        workspace.paste(library.Xml.textToDom(text));
        // The id of the outer block is removed so that the pasted definition does not ask for the
        // one in use. Its first argument has another id than the call's.
        await settle();
      },
      definition.replaceAll('&quot;n&quot;', '&quot;other&quot;').replace('id="define"', '')
    );
    await hands.menu('define', 'Delete Block');
    expect(await hands.scripts()).toEqual(['call(5)', 'definition(height, fast)']);
    const ids = await page.evaluate(() => {
      const prototype = window.bench.workspace.getBlocksByType('procedures_prototype', false)[0] as CodeBlock;
      return [prototype.mutation!.getAttribute('argumentids'), ...prototype.inputList.flatMap(({name}) => name || [])];
    });
    // The definition that remains has the ids of the one it replaces, in its mutation as well as
    // in its inputs. The call's 5 is stored under "n" and would have no place if the ids had
    // stayed different.
    expect(ids).toEqual(['["n","f"]', 'n', 'f']);
    // So does one that is written anew while they call a shared one.
    const own = await page.evaluate(async () => {
      const {library, workspace, settle} = window.bench;
      const [shared] = workspace.getBlocksByType('procedures_prototype', false) as CodeBlock[];
      const mutation = shared.mutation!.cloneNode() as Element;
      // Makes the signature known as a shared one, so that the call still has something to refer
      // to when its definition in this workspace is deleted.
      library.Procedures.setGlobalProcedureMutations([mutation]);
      shared.getRootBlock().dispose();
      library.Procedures.externalProcedureDefCallback = (_, done) => {
        const made = mutation.cloneNode() as Element;
        // The new definition has the same name but two other ids. It must give them up for "n" and
        // "f", those of the shared one that the calls have been using.
        made.setAttribute('argumentids', '["new","other"]');
        done(made);
      };
      library.Procedures.createProcedureDefCallback_(workspace);
      await settle();
      // The list of shared signatures lies in the library and not in the workspace. Emptying it
      // keeps "jump" from counting as shared in what follows.
      library.Procedures.setGlobalProcedureMutations([]);
      return (workspace.getBlocksByType('procedures_prototype', false) as CodeBlock[]).map(({mutation}) =>
        mutation!.getAttribute('argumentids')
      );
    });
    expect(own).toEqual(['["n","f"]']);
  });

  test('go on with another definition of their name that has other ids, as in older projects', async () => {
    // A second definition of the same name with the ids "a" and "b", and without the block ids of
    // the first, so that both can be loaded together.
    const other = definition
      .replaceAll('&quot;n&quot;,&quot;f&quot;', '&quot;a&quot;,&quot;b&quot;')
      .replaceAll('id="define"', 'id="second"')
      .replace('id="prototype"', '')
      .replace('y="240"', 'y="400"');
    await load(`${definition}${other}<block type="procedures_call" id="call" x="40" y="40">${signature}
      ${value('n', 'text', 'TEXT', '5')}<value name="f"><block type="sensing_mousedown"/></value></block>`);
    // The ids of the definitions come first and those of the call last, which is why `at(-1)`
    // further down is the call's.
    const ids = () =>
      page.evaluate(() =>
        ['procedures_prototype', 'procedures_call'].flatMap(type =>
          (window.bench.workspace.getBlocksByType(type, true) as CodeBlock[]).map(({mutation}) =>
            mutation!.getAttribute('argumentids')
          )
        )
      );
    const before = await hands.scripts();
    expect(before).toContain('call(5, mousedown)');
    // A definition with calls may go here, since another of its name remains. Both ways of
    // deleting it are tried, and the undo at the end of each round restores the start for the
    // next.
    for (const remove of [() => hands.menu('define', 'Delete Block'), () => hands.drag('define', [150, 400])]) {
      await remove();
      expect(await hands.scripts()).toEqual(['call(5, mousedown)', 'definition(height, fast)']);
      // Here the call changes over: it takes "a" and "b" from the definition that is left, and its
      // two values move to these inputs. Undo must give it back its old ids, or the values would
      // not fit the restored definition.
      expect(await ids()).toEqual(['["a","b"]', '["a","b"]']);
      await hands.press('Control+z');
      expect([await hands.scripts(), (await ids()).at(-1)]).toEqual([before, '["n","f"]']);
    }
  });

  test('that are pasted beside calls of them go again by undo', async () => {
    // The call is there first, without a definition. Fitting the pasted one to it must not add a
    // further step, so one undo is enough to remove it.
    await load(call('jump'));
    await page.evaluate(
      text => {
        const {library, workspace} = window.bench;
        workspace.paste(library.Xml.textToDom(text));
      },
      define('jump', 'define', 240)
    );
    expect(await hands.scripts()).toEqual(['call', 'definition']);
    await hands.press('Control+z');
    expect(await hands.scripts()).toEqual(['call']);
  });
});

describe('workspace', () => {
  // For functions that need nothing from this process. They take no argument, so a variable of the
  // test must not be used in them.
  const state = <T>(read: () => T | Promise<T>): Promise<T> => page.evaluate(read);

  test('comments and frames are moved, resized, folded and written, and undone', async () => {
    await load(`${move('a')}<comment id="note" x="300" y="40" w="200" h="120">free</comment>
      <frame id="frame" x="20" y="20" w="260" h="160">parts</frame>`);
    // A point inside the resize handle, at four fifths of its width and height, so near its outer
    // corner.
    const corner = async (selector: string): Promise<[number, number]> => {
      const {x, y, width, height} = (await page.locator(selector).boundingBox())!;
      return [x + width * 0.8, y + height * 0.8];
    };
    const bar = async (selector: string): Promise<[number, number]> => {
      const {x, y, width} = (await page.locator(selector).boundingBox())!;
      return [x + width / 2, y + 8];
    };
    // What the project has stored, not what the workspace shows. An edit that was drawn but never
    // reported would be missing here.
    const kept = (): Promise<unknown> =>
      state(async () => {
        await window.bench.settle();
        const {comments, frames} = window.bench.model.target;
        const round = ({x, y, width, height}: any): number[] => [x, y, width, height].map(Math.round);
        return {
          note: [...round(comments.note), comments.note.minimized, comments.note.text],
          frame: [...round(frames.frame), frames.frame.collapsed]
        };
      });
    const before = await kept();
    // The frame reaches farthest down, and can be scrolled to.
    expect(await state(() => window.bench.workspace.getBlocksBoundingBox().bottom)).toBe(180);

    const [x, y] = await bar('.scratchCommentTopBar');
    // At a scale of 0.675, these 67.5 and 135 pixels are 100 and 200 units, which take the comment
    // from (300, 40) to (400, 240). The resize by 27 and 54 pixels adds 40 and 80 units to 200 by
    // 120.
    await hands.drag([x, y], [x + 67.5, y + 135]);
    const [right, bottom] = await corner('.scratchCommentResize');
    await hands.drag([right, bottom], [right + 27, bottom + 54]);
    await page.locator('.scratchCommentTextarea').fill('changed');
    await page.locator('.scratchCommentMinimize').click();
    const [left, top] = await bar('.blocklyFrameBar');
    // Moves the frame by 27 pixels, or 40 units, each way: from (20, 20) to (60, 60). Its size is
    // unchanged by folding, which is stored as a mark beside it.
    await hands.drag([left, top], [left + 27, top + 27]);
    await page.locator('.blocklyFrameFold').click();
    expect(await kept()).toEqual({note: [400, 240, 240, 200, true, 'changed'], frame: [60, 60, 260, 160, true]});
    // The frame took its script along and hides it now.
    expect(
      await state(() => {
        const block = window.bench.workspace.getBlockById('a')!;
        // The block was at 40 and has gone along by 40. An element that is not displayed has no
        // client rectangles, so 0 means that it is hidden.
        return [block.getRelativeToSurfaceXY().x, block.getSvgRoot().getClientRects().length];
      })
    ).toEqual([80, 0]);
    await hands.scripts();
    await page.mouse.click(900, 700);
    // Six edits were made: the comment was moved, resized, written and folded, the frame moved and
    // folded. Each must be one step, so six undos lead exactly to the start.
    await hands.press(...Array.from({length: 6}, () => 'Control+z'));
    expect(await kept()).toEqual(before);

    // The line ends of a file are no edit.
    const text = await state(() => {
      // A text area turns each pair of carriage return and line feed into a single line feed.
      // Compared as it is, the text would look edited when nobody has typed. So reporting the
      // typing must leave the stored text with its own line ends.
      const comment = window.bench.workspace.addComment(null, null, 'one\r\ntwo', {x: 0, y: 0})!;
      comment.reportTyping();
      return comment.getText();
    });
    expect(text).toBe('one\r\ntwo');
  });

  test('a new comment beside a wide script is in sight, and its corner is easily caught', async () => {
    // Zoomed out to 0.4, a comment's corner is small on the screen, which makes it hard to catch.
    // The script starts at 1500 and its text has 240 signs, so its right end is far out of view.
    await state(() => window.bench.open({zoom: {startScale: 0.4}}));
    await load(
      `<block type="looks_say" id="say" x="1500" y="40">${value('MESSAGE', 'text', 'TEXT', 'far '.repeat(60))}</block>`
    );
    await hands.menu('say', 'Add Comment');
    const box = async (selector: string): Promise<Record<'x' | 'y' | 'width' | 'height', number>> =>
      (await page.locator(selector).boundingBox())!;
    // The browser would push the whole code area aside.
    expect((await box('.blocklyToolboxDiv')).x).toBe(0);
    const {x, y, width, height} = await box('.scratchCommentRect');
    expect(x + width).toBeLessThan((await box('.injectionDiv')).width);
    expect(await page.evaluate(() => document.activeElement!.className)).toContain('scratchCommentText');
    // Seven pixels inside the corner still have to start a resize. Moving by 40 pixels at a scale
    // of 0.4 adds 100 units, and the expected width of 300 follows from 200 at the start.
    const corner: [number, number] = [x + width - 7, y + height - 7];
    await hands.drag(corner, [corner[0] + 40, corner[1] + 40]);
    expect(await state(() => Object.values<any>(window.bench.model.target.comments)[0].width)).toBe(300);
  });

  test('an edit is taken back as a whole, also before it is drawn', async () => {
    await load(`${move('a')}<block type="motion_movesteps" id="b" x="400" y="300"/>`);
    const [before, after] = await state(async () => {
      const {library, workspace, settle} = window.bench;
      const [a, b] = ['a', 'b'].map(id => workspace.getBlockById(id) as CodeBlock);
      const now = (): unknown => [[a, b].map(block => block.getRelativeToSurfaceXY()), workspace.getUndoStack().length];
      const start = now();
      // As a drop does it: the other block will have to make room.
      library.Events.setGroup(true);
      a.moveBy(370, 270);
      void a.queueRender();
      library.Events.setGroup(false);
      // Undone before the drawing has happened. Making room for the block would come later, so
      // after `settle()` neither block may have moved, and the undo stack has its old length.
      workspace.undo(false);
      await settle();
      return [start, now()];
    });
    expect(after).toEqual(before);
  });

  /** Puts blocks, new ones or those with this id, below one or into its input. */
  type Put = [block: string, above: string, input?: string];
  test.each<[place: string, own: Put[], others: Put[], undone: string]>([
    ['above', [['nextcostume', 'hide']], [['nextbackdrop', 'hide']], 'hide nextbackdrop show'],
    ['below', [['nextcostume', 'hide']], [['nextbackdrop', 'nextcostume']], 'hide nextbackdrop show'],
    ['below the last one', [['nextcostume', 'show']], [['nextbackdrop', 'nextcostume']], 'hide show nextbackdrop'],
    ['around', [['nextcostume', 'hide']], [['repeat', 'hide']], 'hide repeat(show)'],
    [
      'around it alone',
      [['nextcostume', 'hide']],
      [
        ['repeat', 'hide'],
        ['show', 'repeat']
      ],
      'hide repeat show'
    ],
    [
      'inside',
      [['repeat', 'hide']],
      [
        ['nextbackdrop', 'repeat', 'SUBSTACK'],
        ['cleargraphiceffects', 'repeat']
      ],
      'hide nextbackdrop show cleargraphiceffects'
    ]
  ])('undo leaves together what others have built %s', async (_, own, others, undone) => {
    // The start is "hide" with "show" below it. For "inside", the user's loop closes around
    // "show"; others put a block into it and one below it. When the loop is undone, its contents
    // move up to its place: hide, nextbackdrop, show, cleargraphiceffects. Removing the loop with
    // its contents would lose what others have built.
    await load(
      '<block type="looks_hide" id="hide" x="40" y="40"><next><block type="looks_show" id="show"/></next></block>'
    );
    const put = (blocks: Put[], isOwn: boolean): Promise<void> =>
      page.evaluate(
        async ([list, isOwn]) => {
          const {library, workspace, settle} = window.bench;
          // Changes that are not recorded stand for those of others: they reach the script but not
          // the user's undo stack. The recording is switched on again at the end, after drawing,
          // so that its follow-ups are not recorded either.
          library.Events.setRecordUndo(isOwn);
          library.Events.setGroup(true);
          for (const [id, above, input] of list) {
            // Of the blocks named in the table, only the loop belongs to another category.
            const category = id === 'repeat' ? 'control' : 'looks';
            // An id that exists already means that this block is moved, as "show" in "around it
            // alone". Otherwise a new one is made under that id, so later rows can name it.
            const block =
              workspace.getBlockById(id) ??
              library.Xml.domToBlock(
                library.Xml.textToDom(`<block type="${category}_${id}" id="${id}" x="400" y="300"/>`),
                workspace as any
              );
            const holder = workspace.getBlockById(above)!;
            const end = input ? holder.getInput(input)!.connection! : holder.nextConnection!;
            // A block that is moved has to leave its old parent first. It takes along what is
            // below it.
            if (block.getParent()) (block as any).unplug(false);
            end.connect(block.previousConnection!);
          }
          library.Events.setGroup(false);
          await settle();
          library.Events.setRecordUndo(true);
        },
        [blocks, isOwn] as const
      );
    await put(own, true);
    await put(others, false);
    const before = await hands.scripts();
    // One undo removes the user's own block, though others have joined theirs to it since. Redo
    // then has to rebuild the script exactly, with the blocks of others around the restored one.
    await hands.press('Control+z');
    expect(await hands.scripts()).toEqual([undone]);
    await hands.press('Control+Shift+z');
    expect(await hands.scripts()).toEqual(before);
  });

  test('a block that goes back to the palette is no step', async () => {
    await load(move('a'));
    const place = (): Promise<unknown> =>
      page.evaluate(() => window.bench.workspace.getBlockById('a')!.getRelativeToSurfaceXY());
    const before = await place();
    await hands.drag('a', [800, 500]);
    // The palette's block is let go over the palette and so never comes to stay. Making and
    // deleting it must leave no trace on the undo stack, or the undo would be spent on it and "a"
    // would stay where it was dragged.
    await hands.drag('motion_turnright', [200, 600]);
    await hands.press('Control+z');
    expect(await place()).toEqual(before);
  });

  test('comments of blocks that go with a variable come back to their places', async () => {
    const show = (id: string, more: string): string =>
      `<block type="data_showvariable" id="${id}" x="40" y="40"><field name="VARIABLE" id="air">air</field>${more}</block>`;
    const note = '<comment id="note" x="400" y="40" w="200" h="100">why</comment>';
    // Three blocks that use the variable stand one below the other, and the comment belongs to the
    // middle one. Deleting the variable takes all three, so the comment has to find its block
    // again among several that come back.
    const inside = show('first', `<next>${show('second', `${note}<next>${show('third', '')}</next>`)}</next>`);
    await load(
      `<variables><variable type="" id="air">air</variable></variables>${move('top', `<next>${inside}</next>`)}`
    );
    const places = await state(async () => {
      const {workspace, settle} = window.bench;
      const place = (): unknown => workspace.getCommentById('note')?.getRelativeToSurfaceXY().y;
      const seen = [place()];
      workspace.deleteVariableInternal_(workspace.getVariableById('air')!);
      // Each round notes the state before it takes the next step. The list thus shows the comment
      // before the deletion, gone after it, back by undo, gone by redo and back again.
      for (const redo of [false, true, false]) {
        await settle();
        seen.push(place());
        workspace.undo(redo);
      }
      await settle();
      return [...seen, place()];
    });
    expect(places).toEqual([40, undefined, 40, undefined, 40]);
  });

  test('a step of undo that changes the palette can be done again whole', async () => {
    await load(`<variables><variable type="" id="air">air</variable></variables>${move('a')}${move('b')}`);
    const steps = await state(async () => {
      const {workspace, library, settle} = window.bench;
      await settle();
      workspace.clearUndo();
      library.Events.setGroup(true);
      // Three changes in one group. The first alters what the palette shows, so undoing it refills
      // the palette in the middle of the step. Events from that must neither empty the redo stack
      // nor be added to a stack: the three changes have to move across whole each time.
      workspace.changeVariableScope('air', {name: 'air', isLocal: true, isCloud: false});
      for (const id of ['a', 'b']) workspace.getBlockById(id)!.moveBy(200, 300);
      library.Events.setGroup(false);
      await settle();
      const counts = [];
      for (const redo of [false, true, false]) {
        workspace.undo(redo);
        await settle();
        counts.push([workspace.getUndoStack().length, workspace.getRedoStack().length]);
      }
      return counts;
    });
    expect(steps).toEqual([
      [0, 3],
      [3, 0],
      [0, 3]
    ]);
  });

  test('a frame on its way has its own scripts, whatever it lies over', async () => {
    await load(`${move('own')}<block type="motion_movesteps" id="other" x="420" y="60"/>
      <frame id="frame" x="10" y="10" w="260" h="160">parts</frame>`);
    const {x, y, width} = (await page.locator('.blocklyFrameBar').boundingBox())!;
    // The pointer moves 260 pixels, about 385 units, which lays the frame over the other block at
    // 420. While the button is down, only the script that it carries belongs to it. The other one
    // joins when it is put down.
    await page.mouse.move(x + width / 2, y + 8);
    await page.mouse.down();
    await page.mouse.move(x + width / 2 + 260, y + 8, {steps: 4});
    const members = (): Promise<string[]> =>
      state(() => [...window.bench.workspace.frames_.values()][0].getMembers().map(({id}: {id: string}) => id));
    expect(await members()).toEqual(['own']);
    await page.mouse.up();
    expect(await members()).toContain('other');
  });

  test('a folded frame keeps its scripts out of reach, shows them again, and is deleted without them', async () => {
    await load(`<block type="motion_movesteps" id="a,1%2C" x="40" y="70"><comment x="300" y="70" w="200" h="100">why</comment></block>
      ${move('free')}<frame id="frame" x="20" y="20" w="260" h="160">parts</frame>`);
    // Takes "free" from inside the frame to (500, 300), well outside its 260 by 160 units, so that
    // folding does not hide it.
    await state(() => window.bench.workspace.getBlockById('free')!.moveBy(460, 260));
    const fold = (): Promise<void> => page.locator('.blocklyFrameFold').click();
    // Whether the comment and the block are displayed. An element that is missing altogether would
    // count as seen, so two times false means that they are there and hidden. The block's id has a
    // comma and a percent sign, which must survive wherever ids are written into one text.
    const seen = (): Promise<unknown> =>
      state(async () => {
        await window.bench.settle();
        return ['.blocklyComment', '[data-id="a,1%2C"]'].map(
          shown => document.querySelector(`.blocklyWorkspace ${shown}`)?.getClientRects().length !== 0
        );
      });
    await fold();
    expect(await seen()).toEqual([false, false]);
    // As it is written and read.
    await state(() => {
      // Writes the workspace and loads it again. The fold and the knowledge of what it hides have
      // to come through the XML.
      const {library, workspace} = window.bench;
      library.Xml.clearWorkspaceAndLoadFromXml(library.Xml.workspaceToDom(workspace as any), workspace);
    });
    expect(await seen()).toEqual([false, false]);

    const bar = (await page.locator('.blocklyFrameBar').boundingBox())!;
    const [left, top] = [bar.x + bar.width / 2, bar.y + 8];
    // Drags the folded frame a little and back to its start. Its contents must stay hidden on the
    // way as well as after a drop that changes nothing.
    await page.mouse.move(left, top);
    await page.mouse.down();
    await page.mouse.move(left + 60, top + 20, {steps: 4});
    expect(await seen()).toEqual([false, false]);
    await page.mouse.move(left, top, {steps: 4});
    await page.mouse.up();
    expect(await seen()).toEqual([false, false]);

    const [hidden, free] = await state(() =>
      ['a,1%2C', 'free'].map(id => window.bench.workspace.getBlockById(id)!.getRelativeToSurfaceXY())
    );
    const start = await hands.place('free');
    const {scale} = await state(() => ({scale: window.bench.workspace.scale}));
    // Drops the free block just below the spot of the hidden one, with units turned into pixels by
    // the scale. In an open frame the two could join. Here it has to stay without a parent, since
    // nobody should join to what they cannot see.
    await hands.drag(start, [start[0] + (hidden.x - free.x) * scale, start[1] + (hidden.y + 50 - free.y) * scale]);
    expect(await state(() => window.bench.workspace.getBlockById('free')!.getParent())).toBe(null);
    await page.keyboard.press('Control+z');

    // Going to a hidden block opens its frame, as the view would otherwise rest on nothing.
    await state(() => window.bench.workspace.centerOnBlock('a,1%2C'));
    expect(await seen()).toEqual([true, true]);
    const places = (): Promise<unknown> =>
      state(() => {
        const {workspace} = window.bench;
        return workspace.getTopBlocks(true).map(block => [block.id, Math.round(block.getRelativeToSurfaceXY().y)]);
      });
    const before = await places();
    const {x, y, width} = (await page.locator('.blocklyFrameBar').boundingBox())!;
    // The bar is dropped on the palette, which deletes the frame. Its scripts must remain, and at
    // their places from before the drag, not where the frame carried them.
    await hands.drag([x + width / 2, y + 8], [100, 300]);
    expect(await page.locator('.blocklyFrame').count()).toBe(0);
    expect(await places()).toEqual(before);
  });

  test('zooms around the pointer, scrolls with wheel and hand, and stays usable at every size', async () => {
    await load(move('a'));
    const view = (): Promise<number[]> =>
      state(() => {
        const {scale, scrollX, scrollY} = window.bench.workspace;
        return [scale, scrollX, scrollY].map(one => Math.round(one * 1000) / 1000);
      });
    const pointer = {x: 400, y: 100};
    // The spot of the workspace that lies under the pointer, in its own units. Zooming around the
    // pointer means that this hardly changes, so it is read before and after.
    const under = (): Promise<{x: number; y: number}> =>
      page.evaluate(({x, y}) => {
        const {
          library: {utils},
          workspace
        } = window.bench;
        return utils.svgMath.screenToWsCoordinates(workspace as any, new utils.Coordinate(x, y));
      }, pointer);
    const before = await under();
    await page.mouse.move(pointer.x, pointer.y);
    await page.keyboard.down('Control');
    await page.mouse.wheel(0, -100);
    await page.keyboard.up('Control');
    expect((await view())[0]).toBeGreaterThan(0.9);
    const after = await under();
    expect(Math.hypot(after.x - before.x, after.y - before.y)).toBeLessThan(10);
    const [x, y] = await hands.place('a');
    await page.mouse.wheel(-50, -30);
    // The wheel's effect comes with a delay, so the place is asked for until it fits. Scrolling by
    // -50 and -30 moves the content right and down by as much.
    await expect.poll(() => hands.place('a')).toEqual([x + 50, y + 30]);
    await hands.drag([900, 600], [850, 620]);
    const [left, top] = await hands.place('a');
    // After the wheel the block was at (x + 50, y + 30). Dragging the empty area by -50 and +20
    // brings it to (x, y + 50), within a tolerance of two pixels.
    expect(Math.hypot(left - x, top - y - 50)).toBeLessThan(2);
    for (const button of ['Out', 'Reset']) {
      const {x: left, y: top} = (await page.locator(`.blocklyZoom${button} > rect`).boundingBox())!;
      await page.mouse.click(left + 20, top + 20);
    }
    // The reset button leads back to the usual scale of 0.675, whatever the wheel and the other
    // button have done before.
    await expect.poll(async () => (await view())[0]).toBe(0.675);
    await hands.drag('a', [600, 400]);
    expect(await hands.scripts()).toEqual(['movesteps(10)']);
  });

  test('the view of all scripts is never empty, however far apart they stand', async () => {
    await load(`${move('a')}${move('b', '', 'x="6000" y="5000"')}`);
    const {x, y} = (await page.locator('.blocklyZoomReset > rect').boundingBox())!;
    await page.mouse.click(x + 20, y + 20);
    // The view glides to its new place, and the blocks' places mean nothing before the class that
    // marks the movement is gone.
    await page.waitForFunction(() => !document.querySelector('.blocklyCanvasTransitioning'));
    const places = await Promise.all(['a', 'b'].map(id => hands.place(id)));
    // The scripts are thousands of units apart and do not fit into one view. An average of both
    // would show the empty middle, so exactly one of them is expected within the code area to the
    // right of the palette.
    expect(places.filter(([left, top]) => left > 310 && left < 1100 && top > 0 && top < 800)).toHaveLength(1);
  });

  test('a new script hides no block where there is room between wide ones', async () => {
    const say = `<block type="looks_say">${value('MESSAGE', 'text', 'TEXT', 'wide '.repeat(12))}</block>`;
    // Builds a script from the inside out: one wide block at the bottom and 26 narrow ones above
    // it. Seen as rectangles, the three columns fill the space, but beside the narrow blocks there
    // is room. `replace` changes just the first match, so the outermost block gets the place.
    const column = (x: number): string => {
      let rest = say;
      for (let i = 0; i < 26; i++) rest = `<block type="looks_show"><next>${rest}</next></block>`;
      return rest.replace('>', ` x="${x}" y="10">`);
    };
    await load([20, 420, 820].map(column).join(''));
    const hidden = await state(async () => {
      const {library, workspace, settle} = window.bench;
      library.Procedures.externalProcedureDefCallback = (old, done) => {
        old.setAttribute('proccode', 'run');
        done(old);
      };
      library.Procedures.createProcedureDefCallback_(workspace);
      await settle();
      const [made] = workspace.getBlocksByType('procedures_definition', false) as CodeBlock[];
      // The new definition is compared with the other blocks one by one, each without those below
      // it. Comparing whole scripts would count the free space beside narrow blocks as taken.
      const own = made.getBoundingRectangle();
      const others = (workspace.getAllBlocks(false) as CodeBlock[]).filter(one => one.getRootBlock() !== made);
      return others.filter(one => (one as any).getBoundingRectangleWithoutChildren().intersects(own)).length;
    });
    expect(hidden).toBe(0);
  });

  test('the palette switches monitors, makes variables, scrolls by category and keeps unchanged blocks', async () => {
    await state(() => {
      const {library, workspace} = window.bench;
      // Answers the question for a name according to what is being made. The name has a sign
      // beyond plain letters, which must come through the palette, the project and the script
      // unchanged.
      library.prompt = (_, __, done, ___, type) => done(type === 'list' ? 'things' : '☺ points');
      workspace.registerButtonCallback('MAKE_A_VARIABLE', () => library.Variables.createVariable(workspace, null, ''));
    });
    const first = await state(() => {
      const block = window.bench.workspace.getFlyout()!.getWorkspace().getBlocksByType('motion_movesteps')[0];
      // Keeps a palette block itself, not just its id. The palette is filled again when a variable
      // is made, and the later check shows that this block was left alone and not replaced by an
      // equal one.
      (window as any).kept = block;
      return block.id;
    });
    await page.locator('.blocklyTreeLabel', {hasText: 'Variables'}).click();
    // The palette moves there over several frames. An offset of 0 means that the category's start
    // has reached the top.
    await expect.poll(() => state(() => window.bench.workspace.getToolbox()!.getCategoryScrollOffset())).toBe(0);
    expect(await state(() => window.bench.workspace.getToolbox()!.getSelectedCategoryId())).toBe('variables');
    await page.locator('.blocklyFlyoutButton', {hasText: 'Make a Variable'}).click();
    await state(() => window.bench.settle());
    const [variable] = await state(() =>
      Object.values<any>(window.bench.model.target.variables).map(({id, name}) => ({id, name}))
    );
    expect(variable.name).toBe('☺ points');
    // The last box is ticked, and the project must have exactly one monitored block afterwards.
    await page.locator('.blocklyFlyoutCheckboxGroup').last().click();
    await state(() => window.bench.settle());
    expect(
      await state(() =>
        Object.values<any>(window.bench.model.runtime.flyoutBlocks._blocks)
          .filter(block => block.isMonitored)
          .map(({opcode}) => opcode)
      )
    ).toHaveLength(1);
    expect(await state(() => (window as any).kept.isDeadOrDying())).toBe(false);
    expect(first).toBeTruthy();
    await hands.drag('data_setvariableto', [600, 300]);
    expect(await hands.scripts()).toEqual(['setvariableto(☺ points, 0)']);
  });

  test('the palette stays at its category while others above it grow and shrink', async () => {
    const places = await state(async () => {
      const {workspace, settle} = window.bench;
      const toolbox = workspace.getToolbox()!;
      // This category comes after the variables. A new variable adds blocks above it, which shifts
      // its start, and the palette has to scroll along so that the offset is 0 both times. Keeping
      // the plain scroll position would show another part.
      toolbox.setSelectedCategoryById('myBlocks');
      const seen = [];
      const variables = workspace.getVariableMap();
      for (const step of [
        () => variables.createVariable('air', '', 'air'),
        () => variables.deleteVariable(variables.getVariableById('air')!)
      ]) {
        step();
        await settle();
        seen.push([toolbox.getSelectedCategoryId(), Math.round(toolbox.getCategoryScrollOffset())]);
      }
      return seen;
    });
    expect(places).toEqual([
      ['myBlocks', 0],
      ['myBlocks', 0]
    ]);
  });

  test('the palette reaches a category as fast with few frames a second', async () => {
    const offset = await state(() => {
      const toolbox = window.bench.workspace.getToolbox()!;
      const {requestAnimationFrame} = globalThis;
      const frames: FrameRequestCallback[] = [];
      // Collects the frames instead of letting the browser run them, so that the test sets the
      // time. Six frames, 100 milliseconds apart, must be enough: the movement has to go by
      // elapsed time and not by a share for each frame.
      globalThis.requestAnimationFrame = frame => frames.push(frame);
      toolbox.scrollToCategoryById('myBlocks');
      for (let time = 0; time < 600; time += 100) frames.shift()?.(time);
      // Put back before leaving, because the page goes on to serve other tests and would no longer
      // draw.
      globalThis.requestAnimationFrame = requestAnimationFrame;
      return toolbox.getCategoryScrollOffset();
    });
    expect(Math.round(offset)).toBe(0);
  });

  test('a field that changes in the palette lays out its own block only', async () => {
    const asked = await state(async () => {
      const {workspace, settle} = window.bench;
      const {getBBox} = SVGGraphicsElement.prototype;
      const flyout = workspace.getFlyout()!;
      const block = flyout.getWorkspace().getBlocksByType('motion_gotoxy')[0].getInputTargetBlock('X') as CodeBlock;
      const {position} = flyout as any;
      let count = 0;
      // Counts how often an element is measured and how often the whole palette is laid out, and
      // still does both. A change in one number should need neither, as measuring forces the
      // browser to lay out the page.
      SVGGraphicsElement.prototype.getBBox = function () {
        count++;
        return getBBox.call(this);
      };
      (flyout as any).position = () => {
        count++;
        position.call(flyout);
      };
      const width = block.width;
      for (const x of ['1', '12345678']) {
        block.setFieldValue(x, 'NUM');
        await settle();
      }
      SVGGraphicsElement.prototype.getBBox = getBBox;
      // The counting function lies on the object itself and covers the method of its class.
      // Deleting it uncovers that one again.
      delete (flyout as any).position;
      // The growing width proves that the block did follow its longer number. Without it a count
      // of 0 could also mean that nothing had happened.
      return [count, block.width > width];
    });
    expect(asked).toEqual([0, true]);
  });

  test('reads from right to left, in Chinese, with high-contrast colours', async () => {
    await state(() =>
      window.bench.open(
        {
          rtl: true,
          media: '/static/blocks-media/high-contrast/',
          colours: {
            text: '#000000',
            motion: {primary: '#80B5FF', secondary: '#B3D2FF', tertiary: '#3373CC', quaternary: '#CCE1FF'}
          }
        },
        'zh-cn'
      )
    );
    await hands.drag('motion_movesteps', [500, 200]);
    const id = await state(() => window.bench.workspace.getTopBlocks(false)[0].id);
    const look = await state(() => {
      const block = window.bench.workspace.getTopBlocks(false)[0];
      // Looks for the label among the block's texts by leaving out the one with digits. The mark
      // for the direction of writing is taken off before the comparison, since it is not part of
      // the word.
      const label = [...block.getSvgRoot().querySelectorAll('text')].find(({textContent}) => !/\d/.test(textContent))!;
      return [
        label.textContent.replace('\u200F', ''),
        getComputedStyle(label).fill,
        block.pathObject.svgPath.getAttribute('fill')
      ];
    });
    expect(look).toEqual(['移动', 'rgb(0, 0, 0)', '#80B5FF']);
    await hands.dragInto('motion_turnright', id);
    expect(await hands.scripts()).toEqual(['movesteps(10) turnright(15)']);
    const [x] = await hands.place(id);
    await state(() => {
      const {library, workspace} = window.bench;
      // Places are kept as distances from the origin in both directions of writing. If they were
      // mirrored only on the way in or only on the way out, the script would jump to the other
      // side here.
      const xml = library.Xml.workspaceToDom(workspace as any);
      library.Xml.clearWorkspaceAndLoadFromXml(xml, workspace);
      return window.bench.settle();
    });
    expect(Math.abs((await hands.place(id))[0] - x)).toBeLessThan(2);
    // The colours belong to the module and not to the workspace, so a new workspace would still
    // have the high-contrast ones. The usual ones are set again for later tests.
    await state(() =>
      window.bench.library.overrideColours({
        text: '#FFFFFF',
        motion: {primary: '#4C97FF', secondary: '#4280D7', tertiary: '#3373CC', quaternary: '#3373CC'}
      })
    );
  });

  test('is worked with a finger', async () => {
    // Touch is a property of a whole browser context, so this test opens its own with a page of
    // its own. The shared `page` and `hands` must not be used here.
    const context = await browser.browser.newContext({
      hasTouch: true,
      isMobile: true,
      viewport: {width: 1100, height: 700}
    });
    const tablet = await context.newPage();
    await tablet.goto(`${browser.url}__bench?module=platform/block-editor/tests/page.ts`);
    await tablet.waitForFunction(() => 'bench' in window, undefined, {timeout: 90_000});
    await tablet.evaluate(() => window.bench.open());
    const finger = new Hands(tablet);
    // Playwright's touchscreen can only tap. Drags and long presses are sent as single touch
    // events through the debugging protocol.
    const touch = await context.newCDPSession(tablet);
    const send = (type: string, ...points: Array<{x: number; y: number}>): Promise<unknown> =>
      touch.send('Input.dispatchTouchEvent', {type: type as 'touchStart', touchPoints: points});
    const [x, y] = await finger.place('motion_movesteps');
    const scrolled = (): Promise<number> =>
      tablet.evaluate(() => -window.bench.workspace.getFlyout()!.getWorkspace().scrollY);
    const before = await scrolled();
    await send('touchStart', {x, y: y + 100});
    // The finger goes 60 pixels up and just 18 aside. This mostly upright movement scrolls the
    // palette by the same 60 and takes no block from it.
    for (let i = 1; i <= 6; i++) await send('touchMove', {x: x + i * 3, y: y + 100 - i * 10});
    await send('touchEnd');
    expect([await finger.scripts(), (await scrolled()) - before]).toEqual([[], 60]);
    await send('touchStart', {x, y: y + 60});
    // Scrolls back by the same distance, so that the place measured at the start is right again
    // for the next touch.
    for (let i = 1; i <= 6; i++) await send('touchMove', {x, y: y + 60 + i * 10});
    await send('touchEnd');
    await send('touchStart', {x, y});
    // Now the finger goes sideways twice as far as down, which pulls the block out instead of
    // scrolling.
    for (let i = 1; i <= 6; i++) await send('touchMove', {x: x + i * 60, y: y + i * 30});
    await send('touchEnd');
    expect(await finger.scripts()).toEqual(['movesteps(10)']);
    const id = await tablet.evaluate(
      () => window.bench.workspace.getTopBlocks(false)[0].getInputTargetBlock('STEPS')!.id
    );
    await tablet.touchscreen.tap(...(await finger.place(id, 'NUM')));
    await tablet.evaluate(() => window.bench.settle());
    for (const key of ['4', '2', '.', '5']) await tablet.locator('.blocklyNumPad').getByText(key, {exact: true}).tap();
    await tablet.touchscreen.tap(800, 600);
    expect(await finger.scripts()).toEqual(['movesteps(42.5)']);

    // A copy waits for a tap, and the next touch drags again.
    const [block] = await tablet.evaluate(() => window.bench.workspace.getTopBlocks(false).map(({id}) => id));
    const [left, top] = await finger.place(block);
    // The finger is held down until the menu appears, so this is a long press. It is lifted only
    // once the entry is there.
    await send('touchStart', {x: left, y: top});
    const entry = tablet.getByRole('menuitem', {name: 'Duplicate', exact: true});
    await entry.waitFor();
    await send('touchEnd');
    await entry.tap();
    await tablet.locator('.blocklyDragging').waitFor();
    // The copy follows without a finger on it, and this tap puts it down at its own point, 100 to
    // the right and 200 below the original.
    await tablet.touchscreen.tap(left + 100, top + 200);
    const places = async (): Promise<number[][]> => {
      expect(await finger.scripts()).toEqual(['movesteps(42.5)', 'movesteps(42.5)']);
      const ids = await tablet.evaluate(() => window.bench.workspace.getTopBlocks(false).map(({id}) => id));
      return Promise.all(ids.map(id => finger.place(id)));
    };
    expect(await places()).toEqual([
      [left, top],
      [left + 100, top + 200]
    ]);
    // A new touch on the copy must drag it as usual, so the waiting state has to be over. Six
    // moves of 20 pixels take it from 200 to 320 below the original, which stays where it is.
    await send('touchStart', {x: left + 100, y: top + 200});
    for (let i = 1; i <= 6; i++) await send('touchMove', {x: left + 100, y: top + 200 + i * 20});
    await send('touchEnd');
    expect(await places()).toEqual([
      [left, top],
      [left + 100, top + 320]
    ]);
    await context.close();
  });
});

test('blocks take another shape where they stand, and their old one again', async () => {
  await load(`${move('a')}${move('b', '', 'x="40" y="100"')}<block type="event_whenflagclicked" x="300" y="40"/>`);
  // Sets a shape and returns all that it could disturb: outlines and places of the blocks in
  // workspace and palette, one block's size and the length of the undo stack. The set of square
  // types is built in the page from a list.
  const look = (changes: object, squares: string[] = []): Promise<any> =>
    page.evaluate(
      async ([change, types]) => {
        const {library, workspace, settle} = window.bench;
        library.changeShape(workspace, {...change, squares: new Set(types)});
        await settle();
        const [main, palette] = [workspace, workspace.getFlyout()!.getWorkspace()].map(one =>
          (one.getAllBlocks(true) as CodeBlock[]).map(block => [
            block.svgPath_.getAttribute('d'),
            block.getSvgRoot().getAttribute('transform')
          ])
        );
        const {width, height} = workspace.getBlockById('a')!;
        return {main, palette, width, height, undoes: workspace.getUndoStack().length};
      },
      [changes, squares] as const
    );
  const usual = await look({});
  const other = await look({padding: 1.5, corners: 0, notch: 0, text: 2, hasBoldText: true, hasCats: true}, [
    'math_number'
  ]);
  // Padding of 1.5 and text of double size must show in the block's size. Its place is compared
  // separately, since blocks change their shape where they stand.
  expect(other.width).toBeGreaterThan(usual.width * 1.5);
  expect(other.height).toBeGreaterThan(usual.height * 1.3);
  expect(other.main[0][1]).toBe(usual.main[0][1]);
  expect(other.palette).not.toEqual(usual.palette);
  // Equal in every returned part, so also in places and in the count of undo steps: a change of
  // shape is no edit. The empty list of types makes the numbers round again.
  expect(await look({padding: 1, corners: 1, notch: 1, text: 1, hasBoldText: false, hasCats: false})).toEqual(usual);
});

describe('loading', () => {
  /** Three scripts in view and far from it, as the virtual machine keeps them. */
  const begin = (lazy: boolean, cancels = false): Promise<unknown> =>
    page.evaluate(
      ([isLazy, cancels]) => {
        const {library, workspace} = window.bench;
        const block = (id: string, opcode: string, more: object = {}): object => ({
          id,
          opcode,
          inputs: {},
          fields: {},
          next: null,
          parent: null,
          shadow: false,
          topLevel: true,
          x: 40,
          y: 40,
          ...more
        });
        // One script is at the top, one 9000 units down with a text, a next block and a comment,
        // and one still lower. The loader gets these objects themselves, so that later changes to
        // them can reach scripts that are not drawn yet.
        const records: any = {
          scripts: ['near', 'far', 'gone'],
          comments: {note: {id: 'note', x: 400, y: 9000, width: 200, height: 200, text: 'kept'}},
          blocks: {
            near: block('near', 'looks_show'),
            far: block('far', 'looks_say', {
              y: 9000,
              next: 'end',
              comment: 'note',
              inputs: {MESSAGE: {name: 'MESSAGE', block: 'words', shadow: 'words'}}
            }),
            words: block('words', 'text', {
              shadow: true,
              topLevel: false,
              parent: 'far',
              fields: {TEXT: {name: 'TEXT', value: 'old'}}
            }),
            end: block('end', 'looks_hide', {topLevel: false, parent: 'far'}),
            gone: block('gone', 'looks_hide', {y: 9900})
          }
        };
        const events: string[] = [];
        // Notes the events that report a change, without those that concern just the view. Loading
        // is no edit, so the tests expect this list to stay empty.
        workspace.addChangeListener(event => {
          if (!event.isUiEvent) events.push(event.type);
        });
        // With the flag on, scripts wait until they come into view. With it off, the rest is drawn
        // in idle moments. It belongs to the library, so it is set anew for each load.
        library.Xml.VIRTUAL_CULLING_ENABLED = isLazy;
        Object.assign(window, {
          records,
          events,
          done: 0,
          load: library.Xml.clearWorkspaceAndLoadFromXmlDeferred(
            library.Xml.textToDom('<xml><variables><variable type="" id="v">v</variable></variables></xml>'),
            workspace,
            {
              onDone: () => {
                // Counts rather than sets a mark, so that a second call would be noticed. The
                // load's cancelling must leave the count at 0.
                (window as any).done++;
              }
            },
            records
          )
        });
        // Cancelled in the same turn of the page, before any idle moment. What was drawn at once
        // stays.
        if (cancels) (window as any).load.cancel();
      },
      [lazy, cancels]
    );
  const drawn = (): Promise<string[]> =>
    page.evaluate(() => window.bench.workspace.getTopBlocks(true).map(({id}) => id));
  const own = (name: string): Promise<any> => page.evaluate(key => (window as any)[key], name);

  test('shows what is in view at once and the rest as it is by then, without an event', async () => {
    await begin(true);
    expect(await drawn()).toEqual(['near']);
    await page.evaluate(() => {
      // Changes the records after the load has begun: a text gets a new value and a script goes.
      // Both concern scripts that are not drawn, so the later drawing must use the state of that
      // moment and not a copy from the start.
      const {blocks} = (window as any).records;
      blocks.words.fields.TEXT.value = 'new';
      delete blocks.gone;
    });
    // A waiting script is found by any of its blocks, here by the text inside an input, and its
    // place is known without drawing it.
    expect(await page.evaluate(() => (window.bench.workspace as any).findDeferredScriptByBlockId('words').y)).toBe(
      9000
    );
    await page.evaluate(() => {
      const {library, workspace} = window.bench;
      // Saved before the scroll, so the lower script is not drawn yet. It must be in the text all
      // the same, with its new value, or saving early would lose scripts.
      (window as any).saved = library.Xml.domToText(library.Xml.workspaceToDom(workspace as any));
      workspace.scroll(0, -9000 * workspace.scale);
    });
    expect(await own('saved')).toContain('>new</field>');
    // Only two scripts come, because "gone" was deleted from the records while it waited.
    await expect.poll(drawn).toEqual(['near', 'far']);
    expect(
      await page.evaluate(() => {
        const {workspace} = window.bench;
        const block = workspace.getBlockById('far')!;
        return [
          block.getInputTargetBlock('MESSAGE')!.getFieldValue('TEXT'),
          block.getNextBlock()!.id,
          block.comment!.getText(),
          workspace.getBlockById('near')!.getSvgRoot().getClientRects().length
        ];
      })
    ).toEqual(['new', 'end', 'kept', 0]);
    // The first script is out of sight by now and has no client rectangles, though it is still in
    // the workspace. Scrolling, drawing and hiding have caused no event of change, and the load
    // was reported as done once.
    expect([await own('events'), await own('done')]).toEqual([[], 1]);
  });

  test('draws nothing while the workspace is hidden, and all that is wanted when it is seen again', async () => {
    const setVisible = (isVisible: boolean): Promise<void> =>
      page.evaluate(to => window.bench.workspace.setVisible(to), isVisible);
    await setVisible(false);
    await begin(false);
    // That nothing happens cannot be waited for, so a fixed time has to pass in which idle drawing
    // would have begun.
    await page.waitForTimeout(200);
    expect(await drawn()).toEqual([]);
    // The last block of a waiting script leads to the script itself, whose type is that of its top
    // block.
    expect(await page.evaluate(() => (window.bench.workspace as any).findDeferredScriptByBlockId('end').type)).toBe(
      'looks_say'
    );
    await setVisible(true);
    // What is in view has to be there as soon as the workspace is shown, hence no polling. The far
    // script may follow later.
    expect(await drawn()).toContain('near');
    await expect.poll(drawn).toContain('far');
  });

  test('shows a script whole that was drawn far from the view', async () => {
    await load(
      `<block type="looks_show" id="first" x="100" y="5000"><next><block type="looks_hide" id="last"/></next></block>`
    );
    const width = await page.evaluate(async () => {
      const {workspace, settle} = window.bench;
      workspace.scroll(0, -4900 * workspace.scale);
      await settle();
      // Two frames, one inside the other: the second begins after the first has been painted, by
      // which time blocks that came into view have been shown.
      await new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)));
      return workspace.getBlockById('last')!.getSvgRoot().getBoundingClientRect().width;
    });
    // The lower block must have a real width. Drawn far from the view, it could have been measured
    // while it was hidden.
    expect(width).toBeGreaterThan(20);
  });

  test('opens, changes and deletes a script of 6,000 blocks, and shows what is in view', async () => {
    const counts = await page.evaluate(async () => {
      const {library, workspace, settle, longScript} = window.bench;
      library.Xml.clearWorkspaceAndLoadFromXmlDeferred(
        library.Xml.textToDom('<xml/>'),
        workspace,
        {},
        longScript(6000)
      );
      await settle();
      // Counts the texts that can be seen. There are thousands of blocks, but fewer than 500 texts
      // may be visible, since what is out of view is not to be displayed.
      const shown = (): number =>
        [...document.querySelectorAll('.blocklyBlockCanvas text')].filter(text => text.checkVisibility()).length;
      const counts = [workspace.getAllBlocks(false).length, shown()];
      const first = workspace.getBlockById('b0') as CodeBlock;
      const low = workspace.getBlockById('b5000') as CodeBlock;
      const before = low.getRelativeToSurfaceXY().y;
      // Deletes one block in the middle and closes the gap. The low block must rise by that one
      // block's height, 48 units, and the script has to remain in one piece.
      (workspace.getBlockById('b3000') as CodeBlock).dispose(true);
      await settle();
      counts.push(before - low.getRelativeToSurfaceXY().y, workspace.getTopBlocks(false).length);
      workspace.centerOnBlock('b5000', true);
      await settle();
      counts.push(Number(low.pathObject.svgPath.checkVisibility()), Number(first.pathObject.svgPath.checkVisibility()));
      // Deletes the script with everything below its first block, and then restores it whole by
      // one undo.
      first.dispose(false);
      await settle();
      workspace.undo(false);
      await settle();
      counts.push(workspace.getAllBlocks(false).length);
      // As another window gets it.
      const text = library.Xml.domToText(library.Xml.blockToDomWithXY(workspace.getBlockById('b0') as any, true));
      workspace.paste(library.Xml.textToDom(text));
      await settle();
      return [...counts, workspace.getAllBlocks(false).length];
    });
    const [all, shown, closed, scripts, inView, , restored, pasted] = counts;
    // Each of the 6,000 blocks has a shadow, which makes 12,000. Without the deleted one and its
    // shadow, 11,998 are left. They come back by undo, and the pasted copy doubles them to 23,996.
    // The place left empty in the list above is the first block, which is not checked.
    expect([all, closed, scripts, inView, restored, pasted]).toEqual([12_000, 48, 1, 1, 11_998, 23_996]);
    expect(shown).toBeLessThan(500);
  });

  test('a long script can be pulled apart while its end is not drawn yet', async () => {
    const scripts = () =>
      page.evaluate(() =>
        window.bench.workspace.getTopBlocks(true).map(block => {
          const {x, y} = block.getRelativeToSurfaceXY();
          return [block.id, Math.round(x), Math.round(y), block.getDescendants(false).length];
        })
      );
    const drawn = await page.evaluate(() => {
      const {library, workspace, longScript} = window.bench;
      const root = library.Xml.textToDom('<xml/>');
      library.Xml.clearWorkspaceAndLoadFromXmlDeferred(root, workspace, {}, longScript(3000));
      // Read in the same turn as the load: all blocks exist, but only some have been made ready
      // for drawing. The limit of 1,500 shows that the test really starts with an unfinished
      // script.
      return workspace.getAllBlocks(false).filter(block => (block as CodeBlock).initialized).length;
    });
    expect(drawn).toBeLessThan(1500);
    await new Hands(page).drag('b1', [700, 300]);
    const [head, rest] = await scripts();
    // Pulling at the second block leaves the first with its shadow, two blocks, at its old place.
    // The other 5,998 go along, drawn or not.
    expect([head, rest[0], rest[3]]).toEqual([['b0', 40, 40, 2], 'b1', 5998]);
    await expect
      .poll(() => page.evaluate(() => window.bench.workspace.getAllBlocks(false).every(block => block.initialized)))
      .toBe(true);
    // When the rest has been drawn, both scripts must still be where they were. Late drawing may
    // not shift what the user has moved.
    expect(await scripts()).toEqual([head, rest]);
  });

  test('a view into the middle of a long script is filled at once', async () => {
    const shown = await page.evaluate(() => {
      const {library, workspace, longScript} = window.bench;
      // Scrolls before loading, so the view starts far down in a script that does not exist yet.
      // The count is taken in the same turn without `settle()`, so these blocks have to be drawn
      // by the load itself.
      workspace.scroll(0, -40_000 * workspace.scale);
      const root = library.Xml.textToDom('<xml/>');
      library.Xml.clearWorkspaceAndLoadFromXmlDeferred(root, workspace, {}, longScript(3000));
      const {top, height} = workspace.getMetricsManager().getViewMetrics(true);
      return workspace.getAllBlocks(false).filter(block => {
        // Hidden blocks get a height that lies in no view and are thus not counted, whatever their
        // place is.
        const {y} = (block as CodeBlock).pathObject.svgPath.checkVisibility()
          ? block.getRelativeToSurfaceXY()
          : {y: -Infinity};
        return y >= top && y < top + height;
      }).length;
    });
    expect(shown).toBeGreaterThan(20);
  });

  test('goes on in idle moments, until it is cancelled', async () => {
    await begin(false);
    await expect.poll(drawn).toEqual(['near', 'far', 'gone']);
    await expect.poll(() => own('done')).toBe(1);
    await begin(false, true);
    // Gives idle drawing time to go on wrongly. After the cancelling, the script in view is there,
    // the other two are not, and the end is not reported.
    await page.waitForTimeout(100);
    expect([await drawn(), await own('done'), await own('events')]).toEqual([['near'], 0, []]);
  });

  test('shows the pictures of extensions, and script text with all its inputs', async () => {
    await page.evaluate(() =>
      window.bench.library.defineBlocksWithJsonArray([
        {
          type: 'test_loop',
          message0: 'again',
          message1: '%1',
          args1: [{type: 'input_statement', name: 'SUBSTACK'}],
          message2: '%1',
          args2: [{type: 'field_image', src: 'media://repeat.svg', width: 24, height: 24, alt: '*', flip_rtl: true}],
          lastDummyAlign2: 'RIGHT',
          previousStatement: null,
          nextStatement: null,
          extensions: ['from_extension']
        }
      ])
    );
    const script = (name: string, text: string): string => value(name, 'text', 'TEXT', text);
    // The mutation says how many inputs the block has, and two are given. The last one holds a
    // reporter with a script text of its own, so the expected text shows both levels.
    await load(`<block type="test_loop" id="loop" x="40" y="40"/><block type="patching_jscommand" x="40" y="240">
      <mutation itemcount="2"/>${script('ARG1', 'f()')}<value name="ARG2"><block type="patching_jsreporter">${script(
        'ARG1',
        '1 * 3'
      )}</block></value></block>
      <block type="control_wait_until" x="40" y="440"><value name="CONDITION"><block type="patching_jsboolean">${script(
        'ARG1',
        '1 === 1'
      )}</block></value></block>`);
    expect(await hands.scripts()).toEqual([
      'loop',
      'jscommand(f(), jsreporter(1 * 3))',
      'wait_until(jsboolean(1 === 1))'
    ]);
    expect(
      await page.evaluate(async () => {
        const {workspace} = window.bench;
        const {ok} = await fetch(workspace.getBlockById('loop')!.getSvgRoot().querySelector('image')!.href.baseVal);
        const command = workspace.getBlocksByType('patching_jscommand')[0] as CodeBlock;
        return [ok, command.pathObject.svgPath.getAttribute('fill')];
      })
    ).toEqual([true, '#2DA4A0']);
  });

  test('shows the other blocks when an extension has defined one wrongly', async () => {
    await page.evaluate(() =>
      window.bench.library.defineBlocksWithJsonArray([
        {type: 'test_wrong', message0: '%1', args0: [{type: 'field_image', src: ''}], nextStatement: null}
      ])
    );
    // The block with the faulty definition still keeps its place in the script, and the one below
    // it stays joined. One bad definition must not stop the rest from loading.
    await load('<block type="test_wrong" id="a" x="9" y="9"><next><block type="looks_show" id="b"/></next></block>');
    expect(await hands.scripts()).toEqual(['wrong show']);
  });

  test('keeps blocks of missing extensions and mutations that nobody knows', async () => {
    // No definition exists for the first type, and the second block has a mutation that it does
    // not use. Written again, the text must be the same to the letter: its inputs, fields and
    // unknown attributes are kept as they came.
    const xml =
      '<block type="gone_say" id="a" x="40" y="40"><mutation mode="7"/>' +
      '<value name="WHAT"><shadow type="text" id="b"><field name="TEXT">kept</field></shadow></value>' +
      '<field name="HOW">fast</field><next><block type="looks_show" id="c"><mutation odd="&lt;1&gt;"/></block></next></block>';
    await load(xml);
    expect(
      await page.evaluate(() => {
        const {library, workspace} = window.bench;
        // Removes the root element from the written text, since `load` had added it to the text
        // being compared.
        return library.Xml.domToText(library.Xml.workspaceToDom(workspace as any)).replace(/^<xml>|<\/xml>$/g, '');
      })
    ).toBe(xml);
    // The unknown block also has to bear being moved and put back, with the block below it still
    // attached.
    await hands.drag('a', [700, 400]);
    await hands.press('Control+z');
    expect(await hands.scripts()).toEqual(['say(fast, kept) show']);
  });
});
