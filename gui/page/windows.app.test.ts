/*
 * Checks the windows, dialogs and separately fetched parts of the built page: where they appear,
 * which one is in front, what has the focus, and what happens when their code does not arrive. The
 * built page is started once, while each test opens a page of its own, so that blocked requests
 * and open windows do not reach the next test. Failed fetches are made by aborting requests whose
 * address matches a pattern, and lifting that block lets the same action be tried again.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../testing/built-page';

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

/**
 * Gives undefined while no window is open, so a poll goes on instead of failing.
 */
const front = (page: Page) =>
  page.evaluate(() => (window as any).wm.getTopWindow()?.element.querySelector('.addon-window-title').textContent);
const choose = async (page: Page, name: string) => {
  await page.getByRole('button', {name: 'Tools'}).click();
  await page.getByRole('menuitem', {name}).click();
};

it('shows all of a window in a small page, and brings one that is asked for again to the front', async () => {
  const page = await built.open({viewport: {width: 1024, height: 640}});
  await choose(page, 'Variable Manager');
  await expect.poll(() => front(page)).toBe('Variable Manager');
  await choose(page, 'Debugger');
  await expect.poll(() => front(page)).toBe('Debugger');
  await choose(page, 'Variable Manager');
  await expect.poll(() => front(page)).toBe('Variable Manager');
  // Being on top is not enough: the focus must also have moved into the window, or keys would
  // still go to what had it before.
  await page.getByRole('dialog', {name: 'Variable Manager'}).and(page.locator(':focus-within')).waitFor();
  const {x, y, width, height} = (await page.getByRole('dialog', {name: 'Variable Manager'}).boundingBox())!;
  expect([x >= 0, y >= 0, x + width <= 1024, y + height <= 640]).toEqual([true, true, true, true]);
  // At this size a sprite can still be hidden, resized and turned.
  await page.keyboard.press('Escape');
  await page.getByRole('button', {name: 'Hide sprite'}).click();
  await expect.poll(() => page.evaluate(() => window.vm!.editingTarget!.visible)).toBe(false);
  await page.close();
});

it('goes on when the code of a window cannot be fetched, and fetches it when it is next asked for', async () => {
  const page = await built.open();
  const code = /variable-manager.*\.js/;
  // The code is requested only when the window is first chosen, so blocking it after the page has
  // opened is early enough.
  await page.route(code, route => route.abort());
  await choose(page, 'Variable Manager');
  await page.getByText('This part of the editor could not be loaded.').waitFor();
  await page.unroute(code);
  // This succeeds only if the failed attempt was not remembered as the final result.
  await choose(page, 'Variable Manager');
  await page.getByRole('dialog', {name: 'Variable Manager'}).waitFor();
  // With the window open, these keys lead to its own search box; in the last test, without a
  // window, they lead to the search in the sprite.
  await page.keyboard.press('Control+f');
  await page.getByRole('searchbox', {name: 'Search names and values'}).and(page.locator(':focus')).waitFor();
  await page.close();
});

it('goes back to the blocks when the code of a tab, or of the text editor, cannot be fetched', async () => {
  // A bare page, because the block has to be in place before the editor starts to load.
  const page = await built.browser.newPage({viewport: {width: 1280, height: 800}});
  const code = /\/(costume-tab|source-editor)-.*\.js/;
  const notice = page.getByText('This part of the editor could not be loaded.');
  const isCode = () => page.getByRole('tab', {name: 'Code', selected: true}).waitFor();
  // The page fetches the tabs ahead of their first use.
  await page.route(code, route => route.abort());
  await page.goto(built.url);
  await page.getByRole('tab', {name: 'Costumes'}).click();
  await notice.first().waitFor();
  await isCode();
  await choose(page, 'Edit as text');
  // The notice from the costume tab is still there, so the one for the text editor makes two.
  await expect.poll(() => notice.count()).toBe(2);
  await page.getByRole('button', {name: 'Find Blocks'}).waitFor();
  await page.unroute(code);
  await page.getByRole('tab', {name: 'Costumes'}).click();
  // The brush belongs to the costume editor, so seeing it proves that its code was fetched this
  // time.
  await page.getByRole('button', {name: 'Brush'}).waitFor();
  await page.close();
});

it('refuses what a project asks for while its question cannot be shown', async () => {
  const page = await built.open();
  const code = /security-modal.*\.js/;
  const ask = () => page.evaluate(() => window.vm!.extensionManager.securityManager.canFetch('https://robot.test/'));
  await page.route(code, route => route.abort());
  // The request is answered with a refusal; it neither throws nor stays open for want of a dialog.
  expect(await ask()).toBe(false);
  await page.unroute(code);
  // Not awaited yet: the answer comes only after the click on Allow, so waiting here would never
  // end.
  const answer = ask();
  await page.getByRole('dialog', {name: 'Extension Security'}).getByRole('button', {name: 'Allow'}).click();
  expect(await answer).toBe(true);
  await page.close();
});

it('hears its keys in the settings of addons, and gives the focus back after a search and a full screen', async () => {
  const page = await built.open();
  const name = () => page.evaluate(() => document.activeElement!.getAttribute('aria-label'));
  await page.getByRole('button', {name: 'Small stage'}).focus();
  await page.keyboard.press('Control+f');
  expect(await name()).toBe('Find in this sprite');
  await page.keyboard.press('Escape');
  expect(await name()).toBe('Small stage');
  await page.getByRole('button', {name: 'Full screen'}).press('Enter');
  await page.getByRole('button', {name: 'Leave full screen'}).waitFor();
  // Full screen is left once by this key and once by its button, and both must return the focus to
  // the button that opened it.
  await page.keyboard.press('Escape');
  await expect.poll(name).toBe('Full screen');
  // Sent to whatever has the focus, so it opens full screen again only if the focus really came
  // back.
  await page.keyboard.press('Enter');
  await page.getByRole('button', {name: 'Leave full screen'}).press('Enter');
  await expect.poll(name).toBe('Full screen');

  // A game that was started by a key hears the next ones.
  await page.getByRole('button', {name: 'Go', exact: true}).press('Enter');
  // The key goes to the page as a whole, right after Go was pressed by key, and must reach the
  // project's keyboard.
  await page.keyboard.down('Space');
  await expect.poll(() => page.evaluate(() => window.vm!.runtime.ioDevices.keyboard.getKeyIsDown('space'))).toBe(true);
  // Released again, or the key would count as held during the steps below.
  await page.keyboard.up('Space');

  await page.evaluate(() =>
    window.ReduxStore!.dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'settingsModal'})
  );
  await page.getByRole('dialog', {name: 'Settings'}).getByRole('button', {name: 'Theme'}).click();
  await page.getByRole('button', {name: 'Customize in Addon Settings'}).click();
  const addons = page.frameLocator('iframe[title="Addon Settings"]');
  // The click moves the focus into the frame, whose key events do not reach the surrounding page
  // by themselves. The two shortcuts below must work from there all the same.
  await addons.getByText('Addons', {exact: false}).first().click();
  await page.keyboard.press('Control+2');
  await page.getByRole('tab', {name: 'Costumes', selected: true}).waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog', {name: 'Addon Settings'}).waitFor({state: 'detached'});
  await page.close();
});
