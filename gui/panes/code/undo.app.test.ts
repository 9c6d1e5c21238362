/*
 * Drives the built page in a browser and checks what undo and redo leave in the code area. The
 * tests share one started page server, but each opens a page of its own, adds sprites, edits by
 * mouse, keyboard or script, and closes it again. Scripts are compared by their text from top to
 * bottom, and the difference helper has to answer an empty string after the edits and after each
 * undo or redo key.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {addSprite, difference, drag, editSprite, findBlock, settle} from '../../testing/code-area';
import {block} from '../../testing/small-project';

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

/**
 * The parent must be the key of the block whose input names this menu, since the two refer to each
 * other by id.
 */
const menu = (opcode: string, parent: string, field: string, value: string) => ({
  ...block(opcode, parent, null, {}, {[field]: [value, null]}),
  shadow: true
});
/** What each script says, from the top. */
const scripts = (page: Page): Promise<string[]> =>
  page.evaluate(() =>
    (window as any).ScratchBlocks.getMainWorkspace()
      .getTopBlocks(true)
      .map((top: any) => top.toString())
  );

/**
 * Waits until the page has settled before it reads anything. The check inside makes a long run of
 * undos fail at the first step that goes wrong, not at its end. Redo uses it too, with another
 * key.
 */
async function undo(page: Page, key = 'Control+z'): Promise<string[]> {
  await page.keyboard.press(key);
  await settle(page);
  expect(await difference(page)).toBe('');
  return scripts(page);
}

it('goes on past a sprite chosen in a menu, and a variable renamed that another block reads', async () => {
  const page = await built.open();
  await addSprite(page, 'Diver');
  await addSprite(page, 'Crab', {
    of: block('sensing_of', null, null, {OBJECT: [1, 'menu']}, {PROPERTY: ['backdrop #', null]}),
    menu: menu('sensing_of_object_menu', 'of', 'OBJECT', '_stage_'),
    hide: {...block('looks_hide', null, null), y: 200}
  });
  // Taken before the first edit, as this is where the last undo has to arrive.
  const before = await scripts(page);
  // This finished drag gives undo something to take back, so the key pressed during the next drag
  // would have an effect if it were obeyed.
  await drag(page, await findBlock(page, 'looks_hide'), {x: 700, y: 500});
  const hide = await findBlock(page, 'looks_hide');
  await page.mouse.move(hide.x, hide.y);
  await page.mouse.down();
  await page.mouse.move(hide.x + 40, hide.y, {steps: 4});
  // The mouse button is still down here. The block must end 40 to the right of where this drag
  // began; a precision of -1 allows a deviation of less than 5.
  await page.keyboard.press('Control+z');
  await page.mouse.up();
  await settle(page);
  expect((await findBlock(page, 'looks_hide')).x).toBeCloseTo(hide.x + 40, -1);
  const {x, y} = await findBlock(page, 'sensing_of_object_menu');
  await page.mouse.click(x + 10, y - 4);
  await page.locator('.blocklyDropdownMenu').getByText('Diver').click();
  await settle(page);
  // Choosing a sprite has also replaced the property, as "backdrop #" belongs to the stage.
  expect(await scripts(page)).toEqual(['x position of Diver', 'hide']);
  expect(await difference(page)).toBe('');

  await page.evaluate(() => {
    const {runtime} = window.vm!;
    const workspace = (window as any).ScratchBlocks.getMainWorkspace();
    const {id} = workspace.createVariable('air');
    workspace.getBlockById('of')?.setFieldValue('air', 'PROPERTY');
    workspace.getBlockById('menu')?.setFieldValue('_stage_', 'OBJECT');
    // Set once more because a change of the object can replace the property, as the choice of
    // Diver did above.
    workspace.getBlockById('of')?.setFieldValue('air', 'PROPERTY');
    // The delay keeps the rename apart from the edits before it, so that one undo takes back the
    // name alone. The call returns before the timer fires, which is why the result is polled for.
    setTimeout(() => workspace.renameVariableById(id, 'oxygen'), 200);
    return runtime.targets.length;
  });
  await expect.poll(() => scripts(page)).toEqual(['oxygen of Stage', 'hide']);
  await settle(page);
  let now = await undo(page);
  expect(now).toEqual(['air of Stage', 'hide']);
  // Goes on until nothing is left to undo, through the rename, the menu and the drag.
  while (await page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().hasUndoStack())) {
    now = await undo(page);
  }
  expect(now).toEqual(before);
  await page.close();
});

// A longer name widens the block and pushes its menu over a neighbour, and whatever moves in
// response must not count as a step of its own.
it('knows a new name of a variable as one step, though blocks that read it grow with it', async () => {
  const page = await built.open();
  const place = (x: number): object => ({...block('motion_xposition', null, null), x, y: 0});
  await addSprite(page, 'Crab', {
    of: block('sensing_of', null, null, {OBJECT: [1, 'menu']}, {PROPERTY: ['air', null]}),
    menu: menu('sensing_of_object_menu', 'of', 'OBJECT', '_stage_'),
    // The menu comes to lie on one of them.
    ...Object.fromEntries([200, 280, 360, 440].map(x => [`x${x}`, place(x)]))
  });
  const steps = await page.evaluate(async () => {
    const workspace = (window as any).ScratchBlocks.getMainWorkspace();
    const wait = () => new Promise(done => setTimeout(done, 300));
    const {id} = workspace.createVariable('air');
    await wait();
    // The wait before this lets the events of the new variable arrive, so that they are cleared
    // too and only the rename is counted.
    workspace.clearUndo();
    workspace.renameVariableById(id, 'air that is left in the bottle');
    await wait();
    const counts = [workspace.getUndoStack().length];
    workspace.undo(false);
    await wait();
    return [...counts, workspace.getUndoStack().length, workspace.getRedoStack().length];
  });
  // One step after the rename, none after undo, and one to redo.
  expect(steps).toEqual([1, 0, 1]);
  await page.close();
});

// Two edits follow each other here, a deletion by key and a script that arrives through the VM,
// and each has to be a step of its own.
it('takes back a script from the backpack alone, and brings blocks back with the names in use', async () => {
  const page = await built.open();
  await addSprite(page, 'Diver', {
    wear: block('looks_switchcostumeto', null, null, {COSTUME: [1, 'menu']}),
    menu: menu('looks_costume', 'wear', 'COSTUME', 'backdrop1'),
    hide: {...block('looks_hide', null, null), y: 200}
  });
  const {x, y} = await findBlock(page, 'looks_switchcostumeto');
  await page.mouse.click(x, y);
  await page.keyboard.press('Delete');
  await settle(page);
  expect(await scripts(page)).toEqual(['hide']);
  await page.evaluate(async () => {
    const vm = window.vm!;
    // The costume is renamed while the block that names it is deleted, so undo has to bring the
    // block back with "flippers", not with "backdrop1".
    vm.renameCostume(0, 'flippers');
    const {id} = vm.editingTarget!;
    const field = {name: 'VARIABLE', id: 'air-id', value: 'air', variableType: ''};
    const show = {opcode: 'data_showvariable', inputs: {}, fields: {VARIABLE: field}, next: null, parent: null};
    // The frame spans 300 to 500 across and 200 to 350 down, so the block at 320, 260 lies in it,
    // and the frame lists it by id.
    const frame = {title: 'Air', x: 300, y: 200, width: 200, height: 150, collapsed: false, blocks: ['show']};
    const blocks = [{...show, id: 'show', shadow: false, topLevel: true, x: 320, y: 260}];
    await vm.shareBlocksToTarget({blocks, frames: [frame]} as any, id);
  });
  await settle(page);
  expect(await difference(page)).toBe('');
  expect(await scripts(page)).toEqual(['hide', 'show variable air']);
  expect(await page.locator('.blocklyFrame').count()).toBe(1);
  // One undo removes the script together with its frame, and leaves the earlier deletion in place.
  expect(await undo(page)).toEqual(['hide']);
  expect(await page.locator('.blocklyFrame').count()).toBe(0);
  expect(await undo(page)).toEqual(['switch costume to flippers', 'hide']);
  expect(await undo(page, 'Control+Shift+z')).toEqual(['hide']);
  expect(await undo(page, 'Control+Shift+z')).toEqual(['hide', 'show variable air']);
  await editSprite(page, 'Diver');
  await page.close();
});
