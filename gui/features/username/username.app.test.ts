/*
 * Drives the username window in the built editor and checks that a chosen name arrives everywhere
 * it is kept. Both tests use the same page, and the second opens the window by dispatching to the
 * store, where it can also mark the name as refused.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
});
afterAll(() => built.close());

/**
 * The name as the store, the running VM and the browser's storage know it. The tests expect all
 * three to agree.
 */
const names = () =>
  page.evaluate(() => [
    window.ReduxStore!.getState().scratchGui.zp.username,
    window.vm!.runtime.ioDevices.userData.getUsername(),
    localStorage.getItem('zp:username')
  ]);
/**
 * Takes the last match in the document, should there be more than one.
 */
const field = () => page.getByLabel('New username:').last();
const ok = () => page.getByRole('button', {name: 'OK', exact: true}).last();

it('takes a new name, but no blank and no 21st letter', async () => {
  await page.getByRole('button', {name: 'Edit'}).click();
  await page.getByText('Change Username').click();
  await expect.poll(() => field().evaluate(element => element === document.activeElement)).toBe(true);
  await page.keyboard.type('Mia Maus');
  expect(await ok().isDisabled()).toBe(true);
  // The space makes the name invalid, so Enter must do nothing: the next line needs the window to
  // be still open.
  await page.keyboard.press('Enter');
  await field().fill('');
  // Typed key by key, because maxLength limits what a user types and not what a script sets. Of
  // the 21 letters the last, u, is dropped.
  await page.keyboard.type('abcdefghijklmnopqrstu');
  await page.keyboard.press('Enter');
  await expect.poll(names).toEqual(Array(3).fill('abcdefghijklmnopqrst'));
});

it('a name that the cloud server has refused must be changed, or reset', async () => {
  await page.evaluate(() => {
    const {dispatch} = window.ReduxStore!;
    dispatch({type: 'zp/SET_USERNAME_INVALID', usernameInvalid: true});
    dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'usernameModal'});
  });
  await page.getByText('may be unsafe').waitFor();
  expect(await ok().isDisabled()).toBe(true);
  // A valid change is enough to enable OK, though the store still holds the refusal. This text is
  // never submitted; reset wins over it.
  await field().fill('other');
  expect(await ok().isDisabled()).toBe(false);
  await page.getByRole('button', {name: 'reset it (recommended)'}).click();
  await expect.poll(names).toEqual(Array(3).fill('player'));
  expect(await page.evaluate(() => window.ReduxStore!.getState().scratchGui.zp.usernameInvalid)).toBe(false);
});
