/*
 * Runs the application against a community server from the testing folder and follows one account,
 * reefmaker, through several windows. The steps build on each other: sign in from the editor,
 * change a setting in the settings window, open a second editor, sign out there. In between, the
 * test looks at what the windows show and at which calls reached the server.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startApplication, type Application} from '../../../src-main/testing/application';
import {startCommunityServer, type CommunityServer} from '../../../testing/community-server';

let server: CommunityServer;
let app: Application;
beforeAll(async () => {
  // Started first, because the application is given its addresses.
  server = await startCommunityServer();
  app = await startApplication({addresses: server.addresses});
});
afterAll(async () => {
  await app.stop();
  server.close();
});

/**
 * Reads the name from the page's store and not from the screen; null means signed out.
 */
const nameIn = (page: Page): Promise<string | null> =>
  page.evaluate(() => window.ReduxStore!.getState().scratchGui.talvo.username);

test('who signs in in one window is signed in in all, also after a reload, until they sign out', async () => {
  const editor = await app.page('/gui/gui.html');
  await editor.getByRole('button', {name: 'Sign in'}).click();
  await editor.getByRole('button', {name: 'Continue with Ovelt Accounts'}).click();
  await (await app.page(server.url)).getByRole('button', {name: 'reefmaker'}).click();
  const face = editor.getByRole('button', {name: 'Account of reefmaker'});
  await face.waitFor();
  // There is nothing over this user's picture, which is not asked for twice.
  await expect
    .poll(() => face.locator('img').evaluateAll(images => images.map(image => (image as HTMLImageElement).src)))
    .toEqual([`${server.url}/avatars/reefmaker?s=64&radius=32`]);
  // Counted over all calls so far, so a second request for the overlay would fail here.
  expect(server.calls.filter(call => call.includes('overlay'))).toHaveLength(1);
  // Looks through all keys and values of the page's storage at once, as one string.
  expect(await editor.evaluate(() => JSON.stringify(localStorage))).not.toContain('talvo_');
  // Whoever comes later does not learn what signs the user in.
  expect(await editor.evaluate(() => window.EditorPreload!.connectAccount(true, () => {}))).toBeNull();

  await editor.evaluate(() => void window.open('zp-editor://./settings'));
  const settings = await app.page('settings.html');
  await settings.getByRole('button', {name: 'Purple', exact: true}).click();
  // The change may reach the server some time after the click, so it is polled for.
  await expect.poll(() => server.users.reefmaker.settings).toMatchObject({theme: {accent: 'purple'}});
  // The page itself reaches the service.
  expect(await settings.evaluate(async url => (await fetch(`${url}/api/me`)).status, server.url)).toBe(401);

  await editor.evaluate(() => window.EditorPreload!.openNewWindow());
  // Both editors have the same path, so the known one is handed along to tell them apart.
  const other = await app.page('/gui/gui.html', [editor]);
  await expect.poll(() => nameIn(other)).toBe('reefmaker');
  // A reload empties the page's memory, so the name on the button afterwards has to come from
  // outside the page.
  await other.reload();
  await other.getByRole('button', {name: 'Account of reefmaker'}).click();
  await other.getByRole('menuitem', {name: 'Sign out'}).click();
  // The sign-out happened in the other window; this one has to learn of it without a reload.
  await editor.getByRole('button', {name: 'Sign in'}).waitFor();
  expect(await nameIn(editor)).toBeNull();
  await expect.poll(() => server.calls).toContain('POST /logout');
});
