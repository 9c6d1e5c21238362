/*
 * Drives the built editor in a real browser to check the tutorial card and the help window. One
 * page, opened in English, is shared by the tests, so they run in order and each begins with what
 * the one before left on screen. The drag test opens no card itself: it moves the one that the
 * keyboard test opened.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open({query: '?locale=en'});
});
afterAll(() => built.close());

/**
 * Without exact, Playwright would also match a button whose name merely contains the text, in any
 * case.
 */
const press = (name: string) => page.getByRole('button', {name, exact: true}).click();
const card = () => page.locator('article');

it('a tutorial leads from the library through its steps to other tutorials', async () => {
  await press('Edit');
  await page.getByRole('menuitem', {name: 'Tutorials'}).click();
  await page.getByText('Make a bird fly').click();
  await page.getByRole('heading', {name: 'Begin with the green flag'}).waitFor();
  expect(await page.getByRole('button', {name: 'Previous step'}).count()).toBe(0);
  // Six presses lead from the first step to the seventh, where the button for going on is gone.
  // The picture is checked before each press; naturalWidth is 0 until an image has loaded, hence
  // the polling.
  for (let i = 0; i < 6; i++) {
    await expect
      .poll(() =>
        card()
          .locator('img')
          .evaluate((image: HTMLImageElement) => image.naturalWidth)
      )
      .toBe(768);
    await press('Next step');
  }
  expect(await page.getByRole('button', {name: 'Next step'}).count()).toBe(0);
  await press('Catch the bird');
  await page.getByRole('heading', {name: 'Make a variable that counts'}).waitFor();
});

it('the card has the focus when it is chosen by keyboard', async () => {
  await page.getByRole('button', {name: 'Edit', exact: true}).focus();
  // Enter opens the menu, End goes to its last entry and Enter takes that one, so this needs the
  // tutorials to stay last in the menu.
  for (const key of ['Enter', 'End', 'Enter']) await page.keyboard.press(key);
  await page.getByPlaceholder('Search').waitFor();
  await page.getByRole('button', {name: 'Make a bird fly'}).press('Enter');
  await expect.poll(() => card().evaluate(element => element === document.activeElement)).toBe(true);
});

it('the card goes where it is dragged, and comes along when the window shrinks', async () => {
  const box = (await card().boundingBox())!;
  // The card is grabbed 150 px from its left edge and 20 px below its top, and keeps that distance
  // from the pointer.
  await page.mouse.move(box.x + 150, box.y + 20);
  await page.mouse.down();
  await page.mouse.move(1275, 790, {steps: 5});
  await page.mouse.up();
  // Across, 1275 - 150 = 1125 is where the pointer left it. Down, 790 - 20 would be 770, but the
  // card is held at 742 so that it stays within reach.
  await expect.poll(() => card().boundingBox()).toMatchObject({x: 1125, y: 742});
  await page.setViewportSize({width: 900, height: 600});
  // The smaller window pulls it in on both axes: 900 - 160 = 740 and 600 - 58 = 542.
  await expect.poll(() => card().boundingBox()).toMatchObject({x: 740, y: 542});
});

it('help that is asked for while its window is open is shown, whatever was searched', async () => {
  // The function given to evaluate runs in the page and can't see variables of the test, so the
  // topic is handed over as an argument.
  const ask = (topic: string | null) =>
    page.evaluate(entryId => {
      window.ReduxStore!.dispatch({type: 'scratch-gui/modals/SET_HELP_MODAL', entryId});
    }, topic);
  await ask(null);
  await page.getByPlaceholder('Search help').fill('dragon');
  await page.getByText('Nothing found for “dragon”').waitFor();
  // The search for “dragon” is still in the field here; the topic has to appear in spite of it.
  await ask('blocks-palette');
  await page.getByRole('heading', {name: 'Blocks palette'}).waitFor();
});
