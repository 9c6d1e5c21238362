/*
 * Runs the whole application against a plain editor page and real files in a temporary folder. The
 * tests form one story and must run in order: they share the program, the editor window and the
 * folder, and each starts from the file and window that the one before left. The last test ends
 * the program itself and then reads the settings it wrote.
 */
import {mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {closeBy} from '../testing/close-page';
import {startApplication, type Application} from './testing/application';

const editorPage = readFileSync(new URL('testing/plain-page.html', import.meta.url), 'utf8');
const DIALOG = 'ovelt-dialog';
const projects = mkdtempSync(join(tmpdir(), 'ovelt-projects-'));
const project = (name: string): string => join(projects, name);
let app: Application;
let editor: Page;

beforeAll(async () => {
  mkdirSync(project('school'));
  writeFileSync(project('school/maze.sb3'), 'a maze');
  writeFileSync(project('pong.sb3'), 'a pong');
  // The file is given relative to cwd, so opening it also shows that the path is resolved from
  // there. The old desktopVersion is what the last test expects to see replaced.
  app = await startApplication({
    editorPage,
    args: ['school/maze.sb3', '--fullscreen'],
    cwd: projects,
    settings: {lastDirectory: projects, desktopVersion: '1.0.0', dataVersion: 3}
  });
  editor = await app.page('gui.html');
  await editor.waitForSelector('.ready');
});
afterAll(async () => {
  await app.stop();
  rmSync(projects, {recursive: true});
});

const editors = (): Page[] => app.pages().filter(page => page.url().includes('gui.html'));
const textOf = (page: Page): Promise<string> => page.locator('textarea').inputValue();

/** Presses a button of the dialog that is open, or about to be. */
async function answer(button: string): Promise<string> {
  // Waits for the dialog, so callers may start the action that opens it just before.
  const dialog = await app.page(DIALOG);
  const text = await dialog.locator('body').innerText();
  // With exact, the whole label must match; otherwise Playwright would accept a part of it in any
  // case.
  await closeBy(dialog, () => dialog.getByRole('button', {name: button, exact: true}).click());
  return text;
}

test('opens the file of the command line', async () => {
  expect(await textOf(editor)).toBe('a maze');
  expect(await editor.title()).toContain('maze.sb3');
  expect(
    await editor.evaluate(() => [EditorPreload.isInitiallyFullscreen(), EditorPreload.getAboutInfo().appName])
  ).toEqual([true, 'Ovelt Desktop']);
});

test('a second start opens its files in the running program, from where it was typed', async () => {
  // Taken before the second start, so that the new editor window can be told from the one already
  // open.
  const before = editors();
  expect(await app.startAgain(['pong.sb3'], projects)).toBe(0);
  const second = await app.page('gui.html', before);
  await second.waitForSelector('.ready');
  expect(await textOf(second)).toBe('a pong');
  await second.close();
});

test('saves where the picker says, and from then on there', async () => {
  await editor.fill('textarea', 'a better maze');
  // Not awaited here: the promise settles only after the picker is answered, so waiting now would
  // hang the test.
  const saved = editor.evaluate(() => saveAs('Better.sb3'));
  const picker = await app.page(DIALOG);
  expect(await picker.locator('input').last().inputValue()).toBe('Better.sb3');
  await answer('Save');
  expect(await saved).toBe('Better.sb3');
  expect(readFileSync(project('Better.sb3'), 'utf8')).toBe('a better maze');
  // The complete list shows that no temporary file stays behind. Sorting is by character code,
  // which puts the capital B first.
  expect(readdirSync(projects).toSorted()).toEqual(['Better.sb3', 'pong.sb3', 'school']);
  // After a reload the page must find the new file, not maze.sb3 from the command line.
  await editor.reload();
  await editor.waitForSelector('.ready');
  expect(await textOf(editor)).toBe('a better maze');
});

test('what others have written into the file goes only when the user says so', async () => {
  // Turns a rejection into the error's name, so that both outcomes can be compared as plain
  // strings.
  const save = (): Promise<string> =>
    editor.evaluate(async () => {
      const id = await EditorPreload.getInitialFile();
      return write(id!, [new TextEncoder().encode('a better maze')]).then(
        () => 'saved',
        error => error.name
      );
    });
  writeFileSync(project('Better.sb3'), 'from another program');
  // The order matters. Cancel leaves the foreign text in place, so the second round meets the same
  // conflict; after Overwrite the file holds the page's text.
  for (const [button, outcome, content] of [
    ['Cancel', 'AbortError', 'from another program'],
    ['Overwrite', 'saved', 'a better maze']
  ]) {
    const saved = save();
    expect(await answer(button)).toContain('Better.sb3 has been changed');
    expect(await saved).toBe(outcome);
    expect(readFileSync(project('Better.sb3'), 'utf8')).toBe(content);
  }
  // The file is now as the program last wrote it, so no dialog comes and nothing needs an answer.
  expect(await save()).toBe('saved');
});

test('a save that its page does not finish leaves the old file', async () => {
  await editor.evaluate(async () => {
    const {port1, port2} = new MessageChannel();
    postMessage({ipcStartWriteStream: await EditorPreload.getInitialFile()}, location.origin, [port2]);
    // Sends one chunk of 100 bytes and no finish, then waits for the first reply, so that the
    // temporary file is there when the folder is read.
    port1.postMessage({id: 1, write: new Uint8Array(100)});
    await new Promise(resolve => {
      port1.onmessage = resolve;
    });
  });
  // Matches a name such as Better.sb3.zp0421, with exactly four digits at the end.
  expect(readdirSync(projects)).toContainEqual(expect.stringMatching(/^Better\.sb3\.zp\d{4}$/));
  // The reload drops the page's port, which gives up the save. Removal takes a moment, hence the
  // polling.
  await editor.reload();
  await expect.poll(() => readdirSync(projects).toSorted()).toEqual(['Better.sb3', 'pong.sb3', 'school']);
  expect(readFileSync(project('Better.sb3'), 'utf8')).toBe('a better maze');
});

test('a page that dies comes back with its project', async () => {
  const address = 'gui.html?keep=this#too';
  // Adds a query and a hash, so that the test can tell whether the full address returns and not
  // just the page.
  await editor.evaluate(url => history.replaceState(null, '', url), address);
  // The navigation may reject, as the page dies during it; that is expected here.
  await editor.goto('chrome://crash').catch(() => {});
  expect(await answer('OK')).toContain('Editor reloaded');
  await app.reconnect();
  editor = await app.page(address);
  await editor.waitForSelector('.ready');
  expect(await textOf(editor)).toBe('a better maze');
});

test('unsaved changes stay until the user lets them go', async () => {
  // With runBeforeUnload Playwright runs the page's handlers and does not wait for the page to
  // close, which leaves time to answer the dialog.
  const close = (): Promise<void> => editor.close({runBeforeUnload: true});
  // Real input is needed: browsers ask about leaving only after the user has interacted with the
  // page.
  await editor.click('textarea');
  await editor.keyboard.type('!');
  await editor.keyboard.press('Control+r');
  expect(await answer('Stay')).toContain('Any unsaved changes will be lost.');
  expect(await textOf(editor)).toContain('!');

  await editor.keyboard.press('Control+r');
  await answer('Leave');
  // The added '!' is gone because the page was loaded anew from the file.
  await expect.poll(() => textOf(editor)).toBe('a better maze');

  await editor.click('textarea');
  await editor.keyboard.type('!');
  await close();
  await answer('Stay');
  expect(editors()).toHaveLength(1);
  await close();
  await answer('Leave');
  // Closing the last window ends the program, with the code for success.
  expect(await app.exited).toBe(0);
  const settings = JSON.parse(readFileSync(join(app.userData, 'zp_config.json'), 'utf8')).v2;
  expect(settings).toMatchObject({dataVersion: 3, desktopVersion: '2.1.0'});
});

/**
 * Globals of the page, used only in functions that evaluate runs there. These lines give types and
 * create nothing.
 */
declare const EditorPreload: import('../common/desktop-bridge').EditorPreload;
declare const saveAs: (name: string) => Promise<string | null>;
declare const write: (id: string, chunks: Uint8Array[]) => Promise<void>;
