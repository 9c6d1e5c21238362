/*
 * Tests the stage, its monitors and the sprite pane in the built page, with a real browser. One
 * page is opened for all tests, and each loads a small project into it before acting. Input mostly
 * goes through mouse and keyboard, while results are read from the screen, the virtual machine or
 * the store. As the page is shared, tests that change the layout put it back at their end. Changes
 * that reach the page a moment later are polled for instead of read once.
 */
import {buffer, text} from 'node:stream/consumers';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import type {Locator, Page} from 'playwright-core';
import {startBuiltPage, type BuiltPage} from '../testing/built-page';
import {drag as dragScript, findBlock} from '../testing/code-area';
import {block, forever, listMonitor, loadSmallProject, variableMonitor} from '../testing/small-project';

let built: BuiltPage;
/** Every test shows a project of its own in it. */
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open({acceptDownloads: true});
});
afterAll(() => built.close());

type Point = [x: number, y: number];

/** A point of the stage, in its own units, on the page. */
async function onStage([x, y]: Point): Promise<Point> {
  // Measured anew for each point, because full screen and the stage sizes move and scale the
  // canvas.
  const canvas = (await page.locator('[class*="stage_stage_"] canvas').first().boundingBox())!;
  // The stage is 480 by 360 units with its origin in the middle and y pointing up, while the
  // page's y points down. So [0, 0] gives the centre of the canvas, and [-60, 80] a point at 0.375
  // of its width and about 0.28 of its height.
  return [canvas.x + canvas.width * (x / 480 + 0.5), canvas.y + canvas.height * (0.5 - y / 360)];
}

async function drag(from: Point, to: Point): Promise<void> {
  await page.mouse.move(...from);
  await page.mouse.down();
  // Several moves in between, as a hand makes them, rather than a single jump to the end.
  await page.mouse.move(...to, {steps: 4});
  await page.mouse.up();
}

async function middle(element: Locator): Promise<Point> {
  const {x, y, width, height} = (await element.boundingBox())!;
  return [x + width / 2, y + height / 2];
}

/**
 * Position in whole units, as a pixel of the page need not fall on a whole unit of the stage.
 */
const sprite = (name: string) =>
  page.evaluate(wanted => {
    const {x, y, visible} = window.vm!.runtime.getSpriteTargetByName(wanted)!;
    return [Math.round(x), Math.round(y), visible];
  }, name);
/**
 * Takes the variable's id, not its name. Lists are kept the same way, so for them it gives the
 * array of items.
 */
const value = (id: string) =>
  page.evaluate(variable => window.vm!.runtime.getTargetForStage()!.variables[variable].value, id);
/**
 * The exact name keeps a short one from matching longer names that contain it.
 */
const press = (name: string) => page.getByRole('button', {name, exact: true}).click();

describe('stage', () => {
  it('lets sprites be dragged: any in the editor, in full screen those that the project allows', async () => {
    // Runs has a script that sets its x to 0 without end and is not marked as draggable. Free has
    // no script and is marked.
    await loadSmallProject(page, {
      sprites: [
        {name: 'Runs', blocks: forever(['motion_setx', {X: [1, [4, '0']]}])},
        {name: 'Free', x: 100, draggable: true}
      ]
    });
    await press('Go');
    await drag(await onStage([0, 0]), await onStage([-60, 80]));
    // Its script goes on, and only the height is the user's.
    await expect.poll(() => sprite('Runs')).toEqual([0, 80, true]);
    // The target is a point of the page here, not of the stage. Free is expected back where it
    // began.
    await drag(await onStage([100, 0]), [300, 300]);
    expect(await sprite('Free')).toEqual([100, 0, true]);
    expect(await page.evaluate(() => window.ReduxStore!.getState().scratchGui.projectChanged)).toBe(true);

    // With the script still running, an x of 0 would prove nothing about the drag of Runs below.
    await press('Stop');
    await press('Full screen');
    await drag(await onStage([0, 80]), await onStage([50, 0]));
    await drag(await onStage([100, 0]), await onStage([150, -100]));
    expect([await sprite('Runs'), await sprite('Free')]).toEqual([
      [0, 80, true],
      [150, -100, true]
    ]);
    // Back to the normal view, which the next test expects.
    await page.keyboard.press('Escape');
    await page.getByRole('button', {name: 'Full screen'}).waitFor();
  });

  it("is the project's mouse, wherever on the page the button is let go", async () => {
    await loadSmallProject(page, {});
    await page.evaluate(() => {
      const posts: unknown[] = ((window as any).posts = []);
      // The original function is still called, so the project gets its input as usual while the
      // test takes notes.
      const post = window.vm!.postIOData;
      window.vm!.postIOData = function (device, data) {
        const {isDown, button, wasDragged, deltaY} = data;
        // Plain moves carry neither a button state nor a wheel distance and are left out, or their
        // number would make the list unpredictable.
        if (isDown !== undefined || deltaY) posts.push({isDown, button, wasDragged, deltaY});
        post.call(this, device, data);
      };
    });
    await page.mouse.move(...(await onStage([0, 0])));
    await page.mouse.down({button: 'right'});
    await page.mouse.up({button: 'right'});
    await page.mouse.wheel(0, 40);
    await page.mouse.down();
    // The button is pressed over the middle of the stage and let go near the corner of the page.
    // The release has to be posted all the same.
    await page.mouse.move(20, 20);
    await page.mouse.up();
    // toEqual treats a property that is undefined like a missing one, so each expected entry names
    // only what was set.
    expect(await page.evaluate('window.posts')).toEqual([
      {isDown: true, button: 2},
      // The browser's menu may keep the release to itself.
      {isDown: false, button: 2, wasDragged: true},
      {isDown: false, button: 2, wasDragged: false},
      {deltaY: 40},
      {isDown: true, button: 0},
      {isDown: false, button: 0, wasDragged: false}
    ]);
  });

  it('asks what scripts ask, also when it was hidden meanwhile', async () => {
    // Builds the input that holds the question of an ask block.
    const ask = (text: string) => ({QUESTION: [1, [10, text]]});
    // The two questions follow one another, and only then is the answer stored. The variable
    // therefore ends with the reply to the second one.
    await loadSmallProject(page, {
      variables: {a: ['answer', '']},
      blocks: {
        flag: block('event_whenflagclicked', null, 'first'),
        first: block('sensing_askandwait', 'flag', 'second', ask('Name?')),
        second: block('sensing_askandwait', 'first', 'keep', ask('Age?')),
        keep: block(
          'data_setvariableto',
          'second',
          null,
          {VALUE: [3, 'answer', [10, '']]},
          {VARIABLE: ['answer', 'a']}
        ),
        answer: block('sensing_answer', 'keep', null)
      }
    });
    await press('Go');
    await page.getByRole('textbox', {name: 'Name?'}).waitFor();
    // Typed without a click on the field, so this works only if the question takes the focus by
    // itself.
    await page.keyboard.type('Ann');
    await page.keyboard.press('Enter');
    await page.getByRole('textbox', {name: 'Age?'}).waitFor();
    // The second question is open while the stage disappears and returns in another size. It must
    // still be there to be answered.
    await press('Hide the stage');
    await press('Small stage');
    await page.getByRole('textbox', {name: 'Age?'}).fill('12');
    await press('Answer');
    // Answers are text, hence '12' and not a number.
    await expect.poll(() => value('a')).toBe('12');
    await press('Full stage');
  });

  it('gives its colours to whoever asks for one', async () => {
    await loadSmallProject(page, {sprites: [{name: 'Disc'}]});
    // Starts picking through the store. The promise settles when the picker calls back with a
    // colour.
    const ask = () =>
      page.evaluate(
        () =>
          new Promise<string>(resolve =>
            window.ReduxStore!.dispatch({type: 'scratch-gui/color-picker/ACTIVATE_COLOR_PICKER', callback: resolve})
          )
      );
    // Not awaited yet: the colour comes only with the click below, so waiting here would never
    // end.
    const answer = ask();
    await page.mouse.click(...(await onStage([0, 10])));
    expect(await answer).toBe('#f08030');
  });

  it('stands still when it is paused, and goes on where it was', async () => {
    // Each pass adds 1 and then waits for 0 seconds, which makes one pass per frame. The single
    // step further down counts on that.
    await loadSmallProject(page, {
      variables: {n: ['n', 0]},
      blocks: forever(
        ['data_changevariableby', {VALUE: [1, [4, '1']]}, {VARIABLE: ['n', 'n']}],
        ['control_wait', {DURATION: [1, [5, '0']]}]
      )
    });
    await press('Go');
    // Makes sure that the script is running, since a script that never started would look paused
    // as well.
    await expect.poll(() => value('n')).toBeGreaterThan(3);
    await press('Pause');
    const paused = await value('n');
    await page.waitForTimeout(200);
    await press('Step one frame');
    // Exactly one more than at the pause: had the 200 milliseconds let any frame through, the
    // number would be higher.
    expect(await value('n')).toBe(paused + 1);
    await page.keyboard.press('Alt+x');
    // More than the single step can explain, so the script itself must be running again.
    await expect.poll(() => value('n')).toBeGreaterThan(paused + 3);
  });
});

describe('monitors', () => {
  it('change their mode, place and variable while the value changes', async () => {
    // The script changes score all the time, so its monitor is redrawn while the mouse works on
    // it. The other variable, speed, stays still and is shown as a slider.
    await loadSmallProject(page, {
      variables: {n: ['score', 0], s: ['speed', 3]},
      monitors: [variableMonitor('n', 'score'), variableMonitor('s', 'speed', {mode: 'slider', sliderMax: 10, y: 60})],
      blocks: forever(
        ['data_changevariableby', {VALUE: [1, [4, '1']]}, {VARIABLE: ['score', 'n']}],
        ['control_wait', {DURATION: [1, [5, '0']]}]
      )
    });
    // What the virtual machine has stored for a monitor, as opposed to what the page draws.
    const record = (id: string) =>
      page.evaluate(monitor => {
        const {mode, x, y, sliderMin, sliderMax, isDiscrete} = window.vm!.runtime.getMonitorState().get(monitor)!;
        return {mode, x, y, range: [sliderMin, sliderMax, isDiscrete]};
      }, id);
    const frame = (id: string) => page.locator(`.monitor-overlay [data-id="${id}"]`);
    const score = frame('n');
    await press('Go');
    // Double clicks lead round in a circle from the normal look: large, slider, default and large
    // again.
    for (const mode of ['large', 'slider', 'default', 'large']) {
      await score.dblclick({position: {x: 6, y: 6}});
      await expect.poll(async () => (await record('n')).mode).toBe(mode);
    }
    // After all the changes of look the text must still follow the variable.
    const before = await score.innerText();
    await expect.poll(() => score.innerText()).not.toBe(before);
    // 15 units in from the left edge and 15 down from the top, which lies on the score monitor.
    const at = await onStage([-225, 165]);
    // 1000 pixels down is far beyond a stage of 360 units. The expected y of 334 shows that the
    // monitor is stopped at the lower edge, while x moves freely.
    await drag(at, [at[0] + 100, at[1] + 1000]);
    expect(await record('n')).toMatchObject({mode: 'large', x: 105, y: 334});

    // Which look it has is saved with the project.
    const isChanged = () => page.evaluate(() => window.ReduxStore!.getState().scratchGui.projectChanged);
    // The flag is cleared by hand, so that only the double click after it can set it again.
    await page.evaluate(() =>
      window.ReduxStore!.dispatch({type: 'scratch-gui/project-changed/SET_PROJECT_CHANGED', changed: false})
    );
    await score.dblclick({position: {x: 6, y: 6}});
    await expect.poll(isChanged).toBe(true);

    await page.getByRole('slider', {name: 'speed'}).press('ArrowRight');
    // One step of the slider takes speed from 3 to 4.
    expect(await value('s')).toBe(4);
    await frame('s').click({button: 'right', position: {x: 6, y: 6}});
    await page.getByRole('menuitem', {name: 'change slider range'}).click();
    // Keys go to whatever has the focus, so typing has to wait for the dialog's first field.
    await page.locator('input:focus').waitFor();
    await page.keyboard.type('5.5');
    await page.getByLabel('Maximum value').fill('-5');
    await page.keyboard.press('Enter');
    // 5.5 was given as the minimum and -5 as the maximum. The two are put in order, and because
    // 5.5 is no whole number the slider is no longer discrete.
    await expect.poll(async () => (await record('s')).range).toEqual([-5, 5.5, false]);
  });

  it('open their menu for a finger that rests on them, and it stays', async () => {
    await loadSmallProject(page, {variables: {t: ['time', 0]}, monitors: [variableMonitor('t', 'time')]});
    const time = page.locator('.monitor-overlay [data-id="t"]');
    await time.waitFor();
    const [x, y] = await middle(time);
    // The browser's own protocol can send the start and the end of a touch separately, which lets
    // the finger rest for as long as the test likes.
    const session = await page.context().newCDPSession(page);
    await session.send('Input.dispatchTouchEvent', {type: 'touchStart', touchPoints: [{x, y}]});
    const entry = page.getByRole('menuitem', {name: 'hide'});
    // The menu has to open while the finger is still down.
    await entry.waitFor();
    await session.send('Input.dispatchTouchEvent', {type: 'touchEnd', touchPoints: []});
    // Time for the release to close the menu or press an entry, if it wrongly did so.
    await page.waitForTimeout(100);
    await entry.click();
    await time.waitFor({state: 'detached'});
  });

  it('of lists are edited by keyboard, and drop what was typed into a row that is gone', async () => {
    await loadSmallProject(page, {lists: {l: ['things', ['a', 'b', 'c']]}, monitors: [listMonitor('l', 'things')]});
    // Names of keys such as Tab are longer than one character and are pressed, single characters
    // are typed. The list is read back after the last key.
    const type = async (...keys: string[]) => {
      for (const key of keys) await (key.length > 1 ? page.keyboard.press(key) : page.keyboard.type(key));
      return value('l');
    };
    await page.getByLabel('Edit list item 3').click();
    // z replaces c in row 3. Tab goes on from the last row to the first, where x replaces a, and
    // ArrowUp leads from there to the last row again.
    expect(await type('z', 'Tab', 'x', 'ArrowUp')).toEqual(['x', 'b', 'z']);
    // Enter adds a row below z, which takes the n. Shift+Enter then adds an empty one above it.
    expect(await type('Enter', 'n', 'Shift+Enter')).toEqual(['x', 'b', 'z', '', 'n']);
    // m fills the empty fourth row, and ArrowDown moves to the n.
    expect(await type('m', 'ArrowDown')).toEqual(['x', 'b', 'z', 'm', 'n']);
    await page.getByLabel('Delete list item').click();
    // Deleting n leaves the focus on the row that is now last, so q replaces m. Tab then leads to
    // the first row.
    expect(await type('q', 'Tab')).toEqual(['x', 'b', 'z', 'q']);
    // From the first row up to the fourth, where w is typed but not yet confirmed.
    await type('ArrowUp', 'w');
    await page.evaluate(() => {
      // A script could do this as well: the list now has one row, and the one being edited is
      // gone. The w must not turn up anywhere.
      window.vm!.runtime.getTargetForStage()!.variables.l.value = ['only'];
    });
    await page.getByLabel('Add list item').click();
    expect(await value('l')).toEqual(['only', '']);
    // Escape gives up the typed n and keeps the empty item.
    expect(await type('n', 'Escape')).toEqual(['only', '']);
    await page.getByLabel('Edit list item').nth(1).waitFor();
    // Read again once the row is drawn as usual, in case closing the field wrote something late.
    expect(await value('l')).toEqual(['only', '']);
  });

  it('of lists show each item that scripts add, also while others change all the time', async () => {
    // The time monitor changes without pause, and the list gets one item per press of the space
    // key. A list update that was lost among the others would show here.
    await loadSmallProject(page, {
      variables: {n: ['time', 0]},
      lists: {l: ['scores', []]},
      monitors: [variableMonitor('n', 'time'), listMonitor('l', 'scores')],
      blocks: {
        ...forever(['data_changevariableby', {VALUE: [1, [4, '1']]}, {VARIABLE: ['time', 'n']}]),
        key: block('event_whenkeypressed', null, 'add', {}, {KEY_OPTION: ['space', null]}),
        add: block('data_addtolist', 'key', null, {ITEM: [3, [12, 'time', 'n'], [10, '']]}, {LIST: ['scores', 'l']})
      }
    });
    await press('Go');
    const list = page.locator('.monitor-overlay [data-id="l"]');
    for (let length = 1; length <= 8; length++) {
      // A click on the stage comes first, so that the key goes to the project.
      await page.mouse.click(...(await onStage([0, -150])));
      await page.keyboard.press('Space');
      // Each length is waited for by itself, so no missed update can be hidden by the next one.
      await list.getByText(`length ${length}`).waitFor();
    }
  });

  it('of long lists build only the rows in view, and exchange their items with files', async () => {
    // Far too many rows to build them all. The items count from 1, so the last is item 200000.
    const items = Array.from({length: 200_000}, (_, i) => `item ${i + 1}`);
    await loadSmallProject(page, {lists: {l: ['a/b', items]}, monitors: [listMonitor('l', 'a/b')]});
    await page.getByText('item 1', {exact: true}).waitFor();
    await page.locator('[class*="monitor_list-body"]').evaluate(body => body.scrollTo(0, body.scrollHeight));
    await page.getByText('item 200000').waitFor();
    // Counted at the end of the list, where rows that were built on the way down and kept would
    // show up too.
    expect(await page.getByLabel('Edit list item').count()).toBeLessThan(40);

    const choose = async (entry: string) => {
      await page.locator('[class*="monitor_list-header"]').click({button: 'right'});
      await page.getByRole('menuitem', {name: entry}).click();
    };
    // Listening begins together with the choice, as a download that starts before anyone listens
    // would be missed.
    const [download] = await Promise.all([page.waitForEvent('download'), choose('export')]);
    // A slash cannot stand in a file name and becomes an underscore.
    expect(download.suggestedFilename()).toBe('a_b.txt');
    // Items are joined with CR and LF and nothing follows the last, or the split would give one
    // empty item more.
    expect((await text(await download.createReadStream())).split('\r\n')).toEqual(items);

    const load = async (text: string) => {
      const [chooser] = await Promise.all([page.waitForEvent('filechooser'), choose('import')]);
      await chooser.setFiles({name: 'list.csv', mimeType: 'text/csv', buffer: Buffer.from(text)});
    };
    await load('a\nb\n');
    // The text after the last line break counts as an item too, hence the empty third one.
    await expect.poll(() => value('l')).toEqual(['a', 'b', '']);
    // The first line has two columns, as the comma between the quotes belongs to the text. The
    // second column is asked for below: it gives "x, y" and z, and the middle line, which has no
    // such column, gives nothing.
    await load('1,"x, y"\n2\n3,z');
    const column = page.getByRole('textbox', {name: 'Which column should be used (1-2)?'}).last();
    await column.fill('2');
    await column.press('Enter');
    await expect.poll(() => value('l')).toEqual(['x, y', 'z']);
    await load('1,2');
    // Within 1 and 2 but no whole number, so the import has to be refused with a message.
    await column.fill('1.5');
    await column.press('Enter');
    await page.getByText('The list could not be imported.').waitFor();
  });
});

describe('sprite pane', () => {
  /** As the list shows them, which follows the project a moment later. */
  const names = () =>
    page
      .locator('[class*="sprite-selector_"] [data-hover-id]')
      .evaluateAll(tiles => tiles.map(({ariaLabel, ariaPressed}) => ariaLabel! + (ariaPressed === 'true' ? '*' : '')));
  // The exact name tells the tile A from A2 and from the button that deletes A.
  const tile = (name: string) => page.getByRole('button', {name, exact: true});

  it('duplicates, deletes, brings back, sorts and exports sprites', async () => {
    await loadSmallProject(page, {sprites: ['A', 'B', 'C'].map(name => ({name}))});
    const choose = async (name: string, entry: string) => {
      await tile(name).click({button: 'right'});
      await page.getByRole('menuitem', {name: entry}).click();
    };
    // Selecting B first brings up its delete button.
    await tile('B').click();
    // After a key, the next one has the focus.
    await page.getByRole('button', {name: 'delete B'}).press('Enter');
    await expect.poll(() => page.evaluate(() => document.activeElement!.ariaLabel)).toBe('C');
    await page.getByText('Edit', {exact: true}).click();
    await page.getByText('Restore Sprite').click();
    // B returns to its old place between the others and is selected again.
    await expect.poll(() => names()).toEqual(['A', 'B*', 'C']);
    await choose('A', 'duplicate');
    // The copy gets the next free name, goes to the end and is selected.
    await expect.poll(() => names()).toEqual(['A', 'B', 'C', 'A2*']);
    await choose('A', 'delete');
    await expect.poll(() => names()).toEqual(['B', 'C', 'A2*']);
    await page.getByText('Edit', {exact: true}).click();
    await page.getByText('Restore Sprite').click();
    // Restoring also works for a sprite that was not selected when it was deleted, and puts it
    // back in front.
    await expect.poll(() => names()).toEqual(['A*', 'B', 'C', 'A2']);
    // Dropped on B, the copy takes its place, and B and C move back by one. The selection stays
    // with A.
    await drag(await middle(tile('A2')), await middle(tile('B')));
    // The end of a drag is no click.
    await expect.poll(() => names()).toEqual(['A*', 'A2', 'B', 'C']);
    const [download] = await Promise.all([page.waitForEvent('download'), choose('C', 'export')]);
    expect(download.suggestedFilename()).toBe('C.sprite3');

    const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path d="M0 0h9v9z"/></svg>';
    // Three files at once: the sprite exported above, a text that is no sprite, and a picture.
    await page.locator('[class*="sprite-selector_sprite-selector_"] input[type=file]').setInputFiles([
      {name: 'C.sprite3', mimeType: 'application/zip', buffer: await buffer(await download.createReadStream())},
      {name: 'note.txt', mimeType: 'text/plain', buffer: Buffer.from('no sprite')},
      {name: 'new.one.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(svg)}
    ]);
    // Skips the four sprites from before. Which new one ends up first or selected depends on which
    // file is done first, so the star is removed and the names are sorted.
    const added = async () =>
      (await names())
        .slice(4)
        .map(name => name.replace('*', ''))
        .sort();
    // The name C is taken and becomes C2. The picture's name is cut at its first dot, and the text
    // file adds nothing.
    await expect.poll(added).toEqual(['C2', 'new']);
    // The notice has to go away for the file that failed as well.
    await expect.poll(() => page.getByText('Importing…').count()).toBe(0);
  });

  it('shows and changes the selected sprite, and takes costumes and scripts for the others', async () => {
    const blocks = {bounce: {...block('motion_ifonedgebounce', null, null), x: 90, y: 110}};
    await loadSmallProject(page, {sprites: [{name: 'A', blocks}, {name: 'B'}]});
    const x = page.getByLabel('x', {exact: true});
    // As an input method for Chinese writes it.
    await x.fill('\uff11\uff12\u30027');
    // The field was filled with full-width digits and an ideographic full stop, which have to be
    // read as 12.7.
    await x.press('Enter');
    await expect.poll(() => x.inputValue()).toBe('13');
    // The field shows 13, rounded, while the sprite keeps the exact 12.7.
    expect(await page.evaluate(() => window.vm!.editingTarget!.x)).toBe(12.7);
    await page.getByLabel('Direction').click();
    await press('Left/Right');
    expect(await page.evaluate(() => window.vm!.editingTarget!.rotationStyle)).toBe('left-right');
    // To keys, the panel stands between the field and the first sprite.
    for (const key of ['Tab', 'Tab', 'Tab', 'Enter', 'Tab']) await page.keyboard.press(key);
    // Three steps with Tab reach the choice, Enter takes it, and the last Tab leaves the panel. It
    // then closes, and the focus is on the first sprite, A.
    expect(await page.evaluate(() => window.vm!.editingTarget!.rotationStyle)).toBe("don't rotate");
    await page.getByLabel('Do not rotate').waitFor({state: 'detached'});
    expect(await page.evaluate(() => document.activeElement!.getAttribute('aria-label'))).toBe('A');

    // Sets the state of an asset drag straight in the store, which stands for dragging a costume
    // out of its list.
    const update = (state: object) =>
      page.evaluate(
        drag => window.ReduxStore!.dispatch({type: 'scratch-gui/asset-drag/DRAG_UPDATE', state: drag}),
        state
      );
    const [left, top] = await middle(tile('B'));
    await page.mouse.move(left, top);
    await update({dragging: true, dragType: 'COSTUME', index: 0, currentOffset: {x: left, y: top}});
    // The end of dragging is the drop. Where it lands comes from the position before, over the
    // tile of B.
    await update({dragging: false, dragType: null, index: null, currentOffset: null});
    await expect
      .poll(() => page.evaluate(() => window.vm!.runtime.targets.map(target => target.getCostumes().length)))
      .toEqual([1, 1, 2]);
    // This time a real drag of a script from the code area onto the tile of B. A keeps its script
    // here too.
    await dragScript(page, await findBlock(page, 'motion_ifonedgebounce'), {x: left, y: top});
    await expect
      .poll(() => page.evaluate(() => window.vm!.runtime.targets.map(({blocks}) => blocks.getScripts().length)))
      .toEqual([0, 1, 1]);

    await page.locator('[class*="stage-selector_header"]').click();
    // The stage has no position, so the field is empty and cannot be used.
    await expect.poll(() => x.isDisabled()).toBe(true);
    expect(await x.inputValue()).toBe('');
  });

  it('gives what is typed for a sprite to no other one when somebody deletes that', async () => {
    await loadSmallProject(page, {sprites: [{name: 'A'}, {name: 'B'}]});
    const name = page.getByRole('textbox', {name: 'Sprite', exact: true});
    await name.fill('Long name');
    // Deletes A from outside while its new name is typed but not confirmed. The void drops the
    // result, which the test does not need.
    await page.evaluate(() => void window.vm!.deleteSprite(window.vm!.editingTarget!.id));
    await expect.poll(() => name.inputValue()).toBe('B');
    // Enter would confirm a leftover text. The name of B must survive it.
    await name.press('Enter');
    expect(await page.evaluate(() => window.vm!.runtime.targets.map(target => target.getName()))).toEqual([
      'Stage',
      'B'
    ]);
  });

  it('shows the chosen sprite before anything else can be pressed, also right after another change', async () => {
    await loadSmallProject(page, {sprites: [{name: 'A'}, {name: 'B'}]});
    // All of it runs in one go inside the page, so no render or timer can come between choosing a
    // sprite and reading the store.
    const isShown = await page.evaluate(() => {
      const vm = window.vm!;
      // Target 0 is the stage, so this chooses B and then A.
      return [2, 1].map(index => {
        vm.editingTarget!.setXY(index, 0);
        // The other change: an update for a move goes out right before the choice and must not
        // delay or swallow it.
        vm.emitTargetsUpdate(false);
        const {id} = vm.runtime.targets[index];
        vm.setEditingTarget(id);
        return window.ReduxStore!.getState().scratchGui.targets.editingTarget === id;
      });
    });
    expect(isShown).toEqual([true, true]);
  });

  it('surprises with sprites and backdrops of the library', async () => {
    // An empty project has just the stage with one backdrop.
    await loadSmallProject(page, {});
    for (const pane of ['sprite-selector_sprite-selector_', 'stage-selector_stage-selector_']) {
      const menu = page.locator(`[class*="${pane}"]`);
      // Hovering opens the menu that holds the surprise button.
      await menu.getByRole('button', {name: 'Choose a'}).last().hover();
      await menu.getByRole('button', {name: 'Surprise'}).click();
    }
    // The choice is random, so only what holds for each outcome is compared: a second backdrop on
    // the stage, and one new sprite without a broken costume.
    await expect
      .poll(() =>
        page.evaluate(() =>
          window.vm!.runtime.targets.map(({isStage, sprite: {costumes}}) =>
            isStage ? costumes.length : costumes.some(({broken}) => broken)
          )
        )
      )
      .toEqual([2, false]);
  });
});
