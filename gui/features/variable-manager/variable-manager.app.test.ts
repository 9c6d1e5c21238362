/*
 * Drives the built editor in a browser while a small project keeps changing its data, and checks
 * the outcome both in the window and in the stage's variables. All tests share one page and build
 * on each other in order: the first renames 'score' to 'score now', which a later one needs for
 * its clash of names, and the variable 'lives' made there is looked for again after that. Running
 * one alone therefore may not work.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {block, forever, loadSmallProject} from '../../testing/small-project';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
  // Each round adds an item, raises the score by 1 and waits 0.1 seconds, so values change under
  // the user's hands throughout.
  const growing = forever(
    ['data_addtolist', {ITEM: [1, [10, 'more']]}, {LIST: ['log', 'l1']}],
    ['data_changevariableby', {VALUE: [1, [4, '1']]}, {VARIABLE: ['score', 'v1']}],
    ['control_wait', {DURATION: [1, [5, '0.1']]}]
  );
  // 60 items are enough for a second page. In 'Dog', one block names 'speed' by its id and another
  // reads it from the stage by name, which makes two uses of different kinds.
  await loadSmallProject(page, {
    variables: {v1: ['score', 0], v2: ['speed', 'fast']},
    lists: {l1: ['log', Array.from({length: 60}, (_, i) => `item ${i}`)]},
    blocks: growing,
    sprites: [
      {name: 'Cat'},
      {
        name: 'Dog',
        blocks: {
          set: block('data_setvariableto', null, null, {VALUE: [3, 'of', [10, '1']]}, {VARIABLE: ['speed', 'v2']}),
          of: block('sensing_of', 'set', null, {OBJECT: [1, 'menu']}, {PROPERTY: ['speed', null]}),
          menu: {...block('sensing_of_object_menu', 'of', null, {}, {OBJECT: ['_stage_', null]}), shadow: true}
        }
      }
    ]
  });
  // With 'Cat' being edited, the uses of 'speed' are all in a sprite that is not open.
  await page.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName('Cat')!.id));
  await page.waitForFunction(() => (window as any).ScratchBlocks?.getMainWorkspace());
  await page.keyboard.press('Control+Shift+V');
  await page.evaluate(() => window.vm!.greenFlag());
});
afterAll(() => built.close());

const row = (name: string) => page.locator('.addon-window').getByRole('option', {name});
/**
 * Read from the running project by name, so that a test sees what was stored and not just what the
 * window shows.
 */
const stage = () =>
  page.evaluate(() =>
    Object.fromEntries(
      Object.values(window.vm!.runtime.getTargetForStage()!.variables).map(({name, value}) => [name, value])
    )
  );

it('lets a running project go on while a name and an item are typed', async () => {
  await row('score').click();
  const name = page.getByLabel('Name', {exact: true});
  await name.click();
  await page.keyboard.press('End');
  // Four characters at 120 ms each take longer than the refresh interval of 100 ms, so new values
  // arrive in the middle of typing.
  await page.keyboard.type(' now', {delay: 120});
  expect(await name.inputValue()).toBe('score now');
  await page.keyboard.press('Enter');
  await expect.poll(async () => Object.keys(await stage())).toContain('score now');
  const before = (await stage())['score now'] as number;

  await row('log').click();
  await page.getByRole('button', {name: 'Next list page'}).click();
  const number = page.getByLabel('List page', {exact: true});
  // A number past the end goes to the last page, where the button for the next page is disabled.
  await number.fill('999');
  await number.press('Enter');
  await page.getByRole('button', {name: 'Next list page', disabled: true}).waitFor();
  // Page 2 begins with item 51. Item 53 has index 52 and so holds 'item 52' before it is
  // overwritten.
  await number.fill('2');
  await number.press('Enter');
  const item = page.getByLabel('Item 53', {exact: true});
  await item.click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('mine', {delay: 120});
  const {log} = (await stage()) as {log: string[]};
  expect(log.slice(51, 54)).toEqual(['item 51', 'mine', 'item 53']);
  // Shows that the project went on adding while the item was typed, and that the edit did not put
  // back an older copy of the list.
  expect(log.length).toBeGreaterThan(60);
  expect(await item.inputValue()).toBe('mine');
  expect((await stage())['score now']).toBeGreaterThan(before);

  await page.getByRole('button', {name: 'Add item'}).click();
  // Typed without a click first: the new item must have taken the focus by itself.
  await page.keyboard.type('last', {delay: 120});
  await expect.poll(async () => (await stage()).log).toContain('last');

  await number.fill('1');
  await number.press('Enter');
  // The next item moves under the pointer.
  await page.getByRole('button', {name: 'Delete item 2', exact: true}).dblclick();
  await expect.poll(async () => (await stage()).log).not.toContain('item 1');
  // The second click of the double click must not remove 'item 2', which has taken the place of
  // the deleted one.
  expect(((await stage()).log as string[]).slice(0, 2)).toEqual(['item 0', 'item 2']);
});

it('asks before it deletes what only another sprite uses', async () => {
  await row('speed').click();
  // Counts the use by id and the one by name. With only the first, the window would miss the block
  // that reads the variable from another sprite.
  await page.getByText('2 block uses').waitFor();
  const remove = page.locator('.addon-window').getByRole('button', {name: 'Delete', exact: true});
  await remove.click();
  await page.getByRole('button', {name: 'Cancel', exact: true}).click();
  expect(Object.keys(await stage())).toContain('speed');
  await remove.click();
  // Who presses Enter without reading keeps everything.
  await page.getByRole('button', {name: 'Cancel', exact: true}).and(page.locator(':focus')).waitFor();
  // The window has a button of the same name, so the last one is taken, which is that of the
  // question.
  await page.getByRole('button', {name: 'Delete', exact: true}).last().click();
  await expect.poll(async () => Object.keys(await stage())).not.toContain('speed');
});

it('refuses a name that is taken and makes the next one', async () => {
  await row('log').click();
  const name = page.getByLabel('Name', {exact: true});
  // A blank name is refused when the field loses the focus, yet what was typed stays until Escape
  // brings the old name back.
  await name.fill(' ');
  await page.keyboard.press('Tab');
  await page.getByText('Enter a name.').waitFor();
  expect(await name.inputValue()).toBe(' ');
  await name.press('Escape');
  expect(await name.inputValue()).toBe('log');
  // The search is left standing on purpose for what follows: the row of the new variable has to
  // appear although 'lives' does not match 'score'.
  await page.getByPlaceholder('Search names and values').fill('score');
  await page.getByRole('button', {name: 'New data'}).click();
  await page.getByRole('button', {name: 'Available to'}).click();
  await page.getByRole('menuitemradio', {name: 'For all sprites'}).click();
  // Differs from the existing 'score now' only in case, and still counts as taken.
  await name.fill('Score Now');
  await page.keyboard.press('Enter');
  await page.getByText('That name is already in use.').waitFor();
  await name.fill('lives');
  await page.keyboard.press('Enter');
  await row('lives').waitFor();
  expect(await stage()).toHaveProperty('lives', 0);
  await page.getByLabel('Show monitor on stage').check();
});

it('has its page among the settings, which keeps to the limits', async () => {
  // The window is still open from before, so this closes it. The default view applies when it
  // opens, which happens further down.
  await page.keyboard.press('Control+Shift+V');
  await page.keyboard.press('Control+,');
  await page
    .getByRole('navigation', {name: 'Settings sections'})
    .getByRole('button', {name: 'Variable Manager'})
    .click();
  const interval = page.getByRole('spinbutton', {name: 'Update interval (ms)'});
  await interval.fill('5');
  await page.keyboard.press('Enter');
  // 5 is below the minimum and comes back as 16.
  expect(await interval.inputValue()).toBe('16');
  await page.getByRole('button', {name: 'Default view'}).click();
  await page.getByRole('menuitemradio', {name: 'Lists'}).click();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+Shift+V');
  await row('log').waitFor();
  expect(await row('lives').count()).toBe(0);
});

it('shows whatever an extension has left in a list', async () => {
  await page.evaluate(() => {
    window.vm!.stopAll();
    // The `groups` object of a match has no prototype and so no `toString`; plain conversion to a
    // string would throw. The row must show a text all the same.
    window.vm!.runtime.getTargetForStage()!.variables.l1.value = [/(?<digits>\d+)/.exec('12')!.groups];
  });
  await expect.poll(() => row('log').innerText()).toContain('[object Object]');
});
