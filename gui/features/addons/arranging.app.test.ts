/*
 * Uses addons in a real editor as somebody at the screen would, with mouse, keyboard, dropped
 * files and a made-up gamepad, and compares what is shown with what the virtual machine holds. The
 * tests share one editor page, and most load a small project first to have a known state. Addons
 * that a test turns on mostly stay on for those after it, and some tests go back to the code tab
 * for the same reason. Where a change takes effect later, the checks poll; where repeating an
 * action would alter the result, they don't.
 */
import type {Locator, Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startAddonPages, type AddonPages} from '../../testing/addon-pages';
import {listMonitor, loadSmallProject} from '../../testing/small-project';

let pages: AddonPages;
let editor: Page;
beforeAll(async () => {
  pages = await startAddonPages();
  ({editor} = pages);
});
afterAll(() => pages.built.close());

/**
 * The names come in the order of the targets and with their folder, as in 'pets//Dog'. That makes
 * order and folder visible in one comparison.
 */
const spriteNames = (): Promise<string[]> =>
  editor.evaluate(() => window.vm!.runtime.targets.filter(target => !target.isStage).map(target => target.getName()));
/**
 * Exact, because otherwise 'S4' would also find 'S40'.
 */
const tile = (name: string): Locator => editor.getByRole('button', {name, exact: true});

/**
 * Drags by single mouse steps. With `holdAt` the pointer first rests there until `to` has
 * appeared, as for a tile inside a closed folder.
 */
async function drag(from: Locator, to: Locator, holdAt?: Locator): Promise<void> {
  // Measured right before the move that uses it, since tiles shift when a folder opens during the
  // drag.
  const middle = async (element: Locator): Promise<[number, number]> => {
    const {x, y, width, height} = (await element.boundingBox())!;
    return [x + width / 2, y + height / 2];
  };
  const [x, y] = await middle(from);
  await editor.mouse.move(x, y);
  await editor.mouse.down();
  // A short way first, so that the press is taken for a drag and not for a click.
  await editor.mouse.move(x - 10, y - 10, {steps: 3});
  if (holdAt) {
    await editor.mouse.move(...(await middle(holdAt)), {steps: 5});
    await to.waitFor();
  }
  await editor.mouse.move(...(await middle(to)), {steps: 5});
  await editor.mouse.up();
}

it('keeps sprites in folders, which open under what is dragged, and finds them', async () => {
  await pages.turn('Search box in sprite pane');
  await loadSmallProject(editor, {sprites: ['Bee', 'Cat', 'pets//Dog', 'Ant'].map(name => ({name}))});
  // It moves the tiles when it comes.
  await editor.getByPlaceholder('Search sprites').waitFor();
  // Dog can't be seen while its folder is closed. The drag waits over the folder until it opens,
  // and the drop beside Dog then puts Ant into the same folder.
  await drag(tile('Ant'), tile('Dog'), editor.getByRole('button', {name: 'pets'}));
  await expect.poll(spriteNames).toEqual(['Bee', 'Cat', 'pets//Dog', 'pets//Ant']);

  // The folder is still open after the drop, so this click closes it and hides Ant.
  await editor.getByRole('button', {name: 'pets'}).click();
  await tile('Ant').waitFor({state: 'hidden'});
  // The search has to reach into the closed folder: 'an' finds Ant there, while Bee, which doesn't
  // match, goes away.
  await editor.getByPlaceholder('Search sprites').fill('an');
  await tile('Ant').waitFor();
  await tile('Bee').waitFor({state: 'hidden'});
  await editor.getByPlaceholder('Search sprites').fill('');
  await tile('Bee').waitFor();
});

it('renames what is in a folder, and it stays there', async () => {
  await loadSmallProject(editor, {sprites: [{name: 'pets//Dog'}]});
  const rename = async (field: Locator, shown: string, name: string): Promise<void> => {
    // The field shows the name without its folder. Waiting for that also keeps the new name from
    // being typed before the field has caught up with the last change.
    await expect.poll(() => field.inputValue()).toBe(shown);
    await field.fill(name);
    await field.press('Enter');
  };
  // 'Wolf' is typed without a folder, and 'pets//' has to be put before it again.
  await rename(editor.getByLabel('Sprite', {exact: true}), 'Dog', 'Wolf');
  await expect.poll(spriteNames).toEqual(['pets//Wolf']);

  const costumeName = (): Promise<string> => editor.evaluate(() => window.vm!.editingTarget!.getCostumes()[0].name);
  await editor.getByRole('tab', {name: 'Costumes'}).click();
  const field = editor.getByLabel('Costume', {exact: true});
  // A folder typed as part of the name is taken as one: 'Suns//disc' is stored, and the field goes
  // back to showing 'disc'. The next rename to 'sun' therefore gives 'Suns//sun'.
  await rename(field, 'disc', 'Suns//disc');
  await expect.poll(costumeName).toBe('Suns//disc');
  await rename(field, 'disc', 'sun');
  await expect.poll(costumeName).toBe('Suns//sun');
  // The following tests expect the code tab.
  await editor.getByRole('tab', {name: 'Code'}).click();
});

it('scrolls a long list to where something is dragged', async () => {
  const names = Array.from({length: 40}, (_, i) => `S${i + 1}`);
  await loadSmallProject(editor, {sprites: names.map(name => ({name}))});
  // Starts from the far end, so that the first tiles are out of view above the list.
  await tile('S40').scrollIntoViewIfNeeded();
  const list = (await editor.locator('[class*="sprite-selector_scroll-wrapper"]').boundingBox())!;
  const {x, y} = (await tile('S40').boundingBox())!;
  await editor.mouse.move(x + 10, y + 10);
  await editor.mouse.down();
  // The pointer comes to rest 8 pixels below the upper edge of the list and isn't moved again; the
  // list has to go on scrolling by itself. `drag` won't do here, as it doesn't wait while holding.
  await editor.mouse.move(list.x + 20, list.y + 8, {steps: 5});
  await expect.poll(async () => (await tile('S2').boundingBox())!.y).toBeGreaterThan(list.y);
  // Measured after the scrolling, because S1 had another place before it.
  const first = (await tile('S1').boundingBox())!;
  await editor.mouse.move(first.x + 40, first.y + 40, {steps: 3});
  await editor.mouse.up();
  // Dropped on S1, the tile lands just before or just after it, which is index 0 or 1.
  await expect.poll(async () => (await spriteNames()).indexOf('S40')).toBeLessThan(2);
});

it('asks before a sprite is deleted, and a restored one has its place', async () => {
  await pages.turn('Sprite deletion confirmation');
  // This addon gives new sprites a place of its choosing. It is on to show that a restored sprite
  // keeps 70 and -30 all the same.
  await pages.turn('Customizable new sprite position');
  await loadSmallProject(editor, {sprites: [{name: 'Bee', x: 70, y: -30}, {name: 'Cat'}]});
  const deleteBee = async (answer: string): Promise<void> => {
    await tile('Bee').click({button: 'right'});
    await editor.getByRole('menuitem', {name: 'delete'}).click();
    // The question must be there before it is answered. `last()` takes the latest match where the
    // page holds several.
    await editor.getByText('delete the sprite “Bee”').last().waitFor();
    await editor.getByRole('button', {name: answer, exact: true}).last().click();
  };
  await deleteBee('Cancel');
  expect(await spriteNames()).toEqual(['Bee', 'Cat']);
  await deleteBee('Delete');
  await expect.poll(spriteNames).toEqual(['Cat']);
  await editor.getByRole('button', {name: 'Edit'}).click();
  await editor.getByRole('menuitem', {name: /Restore/}).click();
  // Bee returns to its old position before Cat, not to the end of the list.
  await expect.poll(spriteNames).toEqual(['Bee', 'Cat']);
  await expect
    .poll(() => editor.evaluate(() => window.vm!.runtime.getSpriteTargetByName('Bee')!))
    .toMatchObject({x: 70, y: -30});
});

it('fills a list from a text that is dropped on it, and leaves it alone when a sound is', async () => {
  await loadSmallProject(editor, {
    lists: {l: ['names', ['Ann']]},
    monitors: [listMonitor('l', 'names', {width: 100, height: 120})]
  });
  // A file can't be dragged in from outside the browser, so the drop event is built within the
  // page. Name and text travel as a pair because `evaluate` hands over one argument.
  const drop = (name: string, text: string): Promise<void> =>
    editor.locator('.monitor-overlay [data-id]').evaluate(
      (monitor, [file, content]) => {
        const dataTransfer = new DataTransfer();
        dataTransfer.items.add(new File([content], file));
        monitor.dispatchEvent(new DragEvent('drop', {dataTransfer, bubbles: true, cancelable: true}));
      },
      [name, text]
    );
  const items = (): Promise<unknown> =>
    editor.evaluate(() => window.vm!.runtime.getTargetForStage()!.variables.l.value);
  // The refusal is awaited first; looking at the list at once would prove nothing, as the file
  // might not have been read yet.
  await drop('splash.wav', 'RIFF\0\0');
  await editor.getByText('“splash.wav” could not be added.').waitFor();
  expect(await items()).toEqual(['Ann']);
  // One line becomes one item, and the old item is replaced. The Chinese character shows that the
  // text is decoded properly.
  await drop('names.txt', 'Ben\n陈');
  await expect.poll(items).toEqual(['Ben', '陈']);
});

it('plays with a gamepad, which lets go of its keys when it is unplugged', async () => {
  // The pad is kept on `window`, and `getGamepads` answers with that same object, so a later
  // change to it is seen at the next reading. This has to be in place before the addon is turned
  // on.
  await editor.evaluate(() => {
    const pad = {id: 'Pad', connected: true, axes: [0, 0], buttons: [{pressed: true, value: 1}]};
    Object.assign(window, {pad});
    navigator.getGamepads = () => [pad as unknown as Gamepad];
  });
  await pages.turn('Gamepad support');
  const isDown = (): Promise<boolean> =>
    editor.evaluate(() => window.vm!.runtime.ioDevices.keyboard.getKeyIsDown('space'));
  // The first button is held down from the start, and without any settings it stands for the space
  // key.
  await expect.poll(isDown).toBe(true);

  // Its few buttons and its one stick get other keys, and those of larger gamepads stay.
  await editor.getByRole('button', {name: 'Gamepad', exact: true}).click();
  for (const [part, keys] of [
    ['Button 1', 'a'],
    ['Left', 'W, A, S, D']
  ]) {
    await editor.getByLabel(part, {exact: true}).click();
    await editor.getByRole('menuitemradio', {name: keys, exact: true}).click();
  }
  const stored = (): Promise<number[]> =>
    editor.evaluate(() => {
      const [{text}] = Object.values(window.vm!.runtime.getTargetForStage()!.comments);
      // Splitting a text at a key gives one part more than the key occurs, hence the minus one.
      return ['"a"', '"w"', '"ArrowRight"', '"virtual_cursor"'].map(key => text.split(key).length - 1);
    });
  // "a" is there twice, for Button 1 and as the left key of W, A, S, D, while "w" is there once.
  // The other two counts belong to controls this pad doesn't have, whose entries must be kept.
  await expect.poll(stored).toEqual([2, 1, 1, 2]);
  await editor.keyboard.press('Escape');
  // The button still says it is pressed. The key has to be let go because the pad is gone, not
  // because the button was released.
  await editor.evaluate(() => Object.assign((window as unknown as {pad: object}).pad, {connected: false}));
  await expect.poll(isDown).toBe(false);
});

it('counts the place of a sprite up for as long as an arrow key is held', async () => {
  await pages.turn('Arrow key incrementation in editor');
  await loadSmallProject(editor, {sprites: [{name: 'Bee', x: 10}]});
  const field = editor.getByLabel('x', {exact: true});
  const press = async (): Promise<string> => {
    await field.press('ArrowUp');
    return field.inputValue();
  };
  // Repeats the press until the addon has started; before that, a press leaves the 10 as it is.
  await expect.poll(press).toBe('11');
  // Fourteen presses without polling, since a repeated press would count once more. The field must
  // show the new number immediately after the key.
  for (let x = 12; x <= 25; x++) expect(await press()).toBe(String(x));
  await expect.poll(() => editor.evaluate(() => window.vm!.editingTarget!.x)).toBe(25);
  await pages.turn('Arrow key incrementation in editor');
});

it('calculates by keyboard, and keeps what is to be done in the project', async () => {
  await pages.turn('Calculator');
  await editor.getByRole('button', {name: 'Calculator'}).waitFor();
  await editor.keyboard.press('Control+Shift+C');
  // Typed keys go to whatever has the focus, so the calculator must have it first.
  await editor.locator('.calc:focus').waitFor();
  await editor.keyboard.type('12.5*3=');
  expect(await editor.locator('.calc-display').textContent()).toBe('37.5');
  await editor.keyboard.press('Control+Shift+C');

  await editor.getByRole('button', {name: 'Tools'}).click();
  await editor.getByRole('menuitem', {name: 'ToDo'}).click();
  await editor.getByPlaceholder('Add something to do').fill('给鱼配音');
  await editor.keyboard.press('Enter');
  // Saves the project and loads it again in the same editor. An entry that was kept just in the
  // panel would not come back from that.
  const reopened = (): Promise<unknown> =>
    editor.evaluate(async () => {
      await window.vm!.loadProject(window.vm!.toJSON());
      return document.querySelector('.kq-todo li span')?.textContent;
    });
  await expect.poll(reopened).toBe('给鱼配音');

  const entry = editor.getByPlaceholder('Add something to do');
  // Not confirmed with Enter: text that is half typed has to survive while the panel is hidden in
  // full screen.
  await entry.fill('half');
  await editor.getByRole('button', {name: 'Full screen'}).click();
  await entry.waitFor({state: 'hidden'});
  await editor.getByRole('button', {name: 'Leave full screen'}).click();
  await entry.waitFor();
  expect(await entry.inputValue()).toBe('half');

  await editor.getByRole('button', {name: 'Full screen'}).click();
  await entry.waitFor({state: 'hidden'});
  // The project changes while the panel is hidden. When it returns, it must show the empty list of
  // the new project and not the entry from before.
  await loadSmallProject(editor, {});
  await editor.getByRole('button', {name: 'Leave full screen'}).click();
  await entry.waitFor();
  await editor.getByText('Nothing to do').waitFor();
});

it('puts what is typed into the entry for which it was meant, whatever else happens to the list', async () => {
  // The list is stored as the text of a comment on the stage, the first one there.
  const list = (): Promise<string> =>
    editor.evaluate(() => Object.values(window.vm!.runtime.getTargetForStage()!.comments)[0].text);
  const write = (...items: string[]): string =>
    `TODO_LIST:${JSON.stringify(items.map(text => ({text, isDone: false})))}`;
  /** As somebody else in the room does it. */
  const change = (text: string): Promise<void> =>
    editor.evaluate(newText => {
      const stage = window.vm!.runtime.getTargetForStage()!;
      const [{id, text: oldText}] = Object.values(stage.comments);
      const contents = {oldContents_: {text: oldText}, newContents_: {text: newText}};
      window.vm!.blockListener({type: 'comment_change', commentId: id, ...contents}, stage.id);
    }, text);
  await loadSmallProject(editor, {});
  const field = editor.getByPlaceholder('Add something to do');
  // The panel may still be open from an earlier test, and the menu entry is used just when it
  // isn't.
  if (!(await field.isVisible())) {
    await editor.getByRole('button', {name: 'Tools'}).click();
    await editor.getByRole('menuitem', {name: 'ToDo'}).click();
  }
  for (const text of ['one', 'two', 'three']) {
    await field.fill(text);
    await editor.keyboard.press('Enter');
  }
  await editor.getByText('two', {exact: true}).dblclick();
  await editor.getByRole('textbox', {name: 'two'}).fill('zwei');
  // 'one' is removed while 'two' is being edited, so the edited entry moves from index 1 to index
  // 0.
  await change(write('two', 'three'));
  // The panel must have taken in the change before Enter confirms the edit.
  await editor.getByText('one', {exact: true}).waitFor({state: 'detached'});
  await editor.keyboard.press('Enter');
  // An edit remembered by its index would have overwritten 'three' and left 'two' standing.
  await expect.poll(list).toBe(write('zwei', 'three'));

  await editor.getByText('three', {exact: true}).dblclick();
  await editor.getByRole('textbox', {name: 'three'}).fill('drei');
  // Loading the project in the middle of an edit ends the edit: 'drei' is dropped, and the stored
  // list stays as it was.
  await editor.evaluate(() => window.vm!.loadProject(window.vm!.toJSON()));
  await editor.getByText('three', {exact: true}).waitFor();
  expect(await list()).toBe(write('zwei', 'three'));
});

it('opens, uses and leaves a panel of the paint editor by keyboard', async () => {
  await loadSmallProject(editor, {sprites: [{name: 'Bee'}]});
  await editor.getByRole('tab', {name: 'Costumes'}).click();
  const button = editor.getByRole('button', {name: 'Onion skinning'});
  await button.press('Enter');
  await editor.getByRole('dialog', {name: 'Onion skinning'}).waitFor();
  // Opening the panel has to move the focus into it, so that one Tab reaches the checkbox and the
  // space bar ticks it.
  await editor.keyboard.press('Tab');
  await editor.keyboard.press('Space');
  await expect.poll(() => editor.getByLabel('Show other costumes').isChecked()).toBe(true);
  await editor.keyboard.press('Escape');
  // After Escape the focus must be back on the button, or somebody working by keyboard would lose
  // their place.
  await expect.poll(() => button.evaluate(element => element === document.activeElement)).toBe(true);
  await editor.getByRole('tab', {name: 'Code'}).click();
});

it('keeps scripts and buttons in view in a small window', async () => {
  await pages.turn('Customizable code area zoom');
  // An editor of its own, so that the shared page keeps its size.
  const small = await pages.openEditor();
  await small.setViewportSize({width: 900, height: 600});
  const view = (): Promise<string> =>
    small.evaluate(() => {
      const {scale, scrollX, scrollY} = (window as any).ScratchBlocks.getMainWorkspace();
      // Rounded to two places, so a scale of 0.675 reads as 0.68. The two zeros say that the code
      // area has not been scrolled.
      return [scale, scrollX, scrollY].map(value => Math.round(value * 100) / 100).join();
    });
  await expect.poll(view).toBe('0.68,0,0');
  await small.getByRole('button', {name: 'More', exact: true}).waitFor();
  const right = async (element: Locator): Promise<number> => {
    const {x, width} = (await element.boundingBox())!;
    return x + width;
  };
  const stage = await right(small.locator('canvas').first());
  // The button may not stick out beyond the stage; one pixel is allowed for rounding.
  await expect.poll(() => right(small.getByRole('button', {name: 'Full screen'}))).toBeLessThanOrEqual(stage + 1);

  await pages.turn('Costume editor snapping');
  await small.setViewportSize({width: 800, height: 600});
  await small.getByRole('tab', {name: 'Costumes'}).click();
  await small.getByRole('button', {name: 'Select (S)'}).click();
  // The buttons for size and place belong to a selection, so something must be selected for the
  // toolbar to be at its fullest.
  await small.keyboard.press('Control+a');
  await small.getByRole('button', {name: 'Size and place of the selection'}).waitFor();
  const drawing = await right(small.getByRole('tabpanel'));
  expect(await right(small.getByRole('button', {name: 'Snapping'}))).toBeLessThan(drawing);
  await small.getByRole('button', {name: 'Brush (B)'}).click();
  // The brush brings different buttons into the toolbar, so the right edge is checked again with
  // them.
  expect(await right(small.getByRole('button', {name: 'Square Brush'}))).toBeLessThan(drawing);
  await small.close();
});
