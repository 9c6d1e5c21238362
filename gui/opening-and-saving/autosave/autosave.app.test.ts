/*
 * Runs autosave in the real application on a project file in a temporary folder. The page's clock
 * is faked, so a minute passes at once. The tests share one window and run in order: the first
 * saves successfully, the second takes the folder away and expects a failure.
 */
import {existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startApplication, type Application} from '../../../src-main/testing/application';
import {defaultProject} from '../../../storage/default-project';

/**
 * An inner folder, so that the second test can delete it while the outer one remains for the
 * cleanup.
 */
const folder = join(mkdtempSync(join(tmpdir(), 'ovelt-autosave-')), 'projects');
const file = join(folder, 'Maze.sb3');
let app: Application;
let page: Page;

beforeAll(async () => {
  mkdirSync(folder);
  // The file starts as plain JSON, so a zip in its place later proves that autosave wrote it.
  writeFileSync(file, JSON.stringify(defaultProject()));
  app = await startApplication({args: [file]});
  page = await app.page('gui.html');
  await page.waitForFunction(() => document.title === 'Maze');
  // Faked before autosave is turned on, so the countdown's timer runs on this clock.
  await page.clock.install();
  await page.evaluate(() => {
    localStorage.setItem('vn:menu-bar:autosave_enabled', 'true');
    localStorage.setItem('vn:menu-bar:autosave_interval', '1');
    window.dispatchEvent(new Event('vn-menu-bar-settings-changed'));
  });
});
afterAll(async () => {
  await app.stop();
  rmSync(join(folder, '..'), {recursive: true, force: true});
});

const change = () => page.evaluate(() => window.vm!.runtime.emitProjectChanged());
const isChanged = () => page.evaluate(() => window.ReduxStore!.getState().scratchGui.projectChanged);

it("writes changes into the project's file, and says so once", async () => {
  await change();
  await expect.poll(isChanged).toBe(true);
  await page.clock.runFor(61_000);
  await page.getByText('Project autosaved successfully!').waitFor();
  // Zip files begin with the letters PK.
  expect(readFileSync(file, 'latin1').slice(0, 2)).toBe('PK');
  // The usual notice of a save must stay away, as autosave shows its own.
  expect([await isChanged(), await page.getByText('Saved to your computer.').count()]).toEqual([false, 0]);
});

it('does not claim a save that has failed', async () => {
  await page.clock.runFor(5000);
  await change();
  // The path to the file is gone, so writing has to fail.
  rmSync(folder, {recursive: true});
  await page.clock.runFor(61_000);
  await page.getByText('Project could not save.').waitFor();
  // The project must still count as changed, or the user's work would seem saved.
  expect([await isChanged(), existsSync(file)]).toEqual([true, false]);
  expect(await page.getByText('Project autosaved successfully!').count()).toBe(0);
});
