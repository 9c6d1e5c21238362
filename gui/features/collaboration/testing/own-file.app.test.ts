/*
 * Starts two whole applications against one signalling server and follows what happens to the
 * project file of the one who joins a room. The file on disk must keep its bytes, unsaved changes
 * must survive in a restore point, and saving in the room must ask for a new place. At the end
 * that restore point is opened again, which changes the project for both. The applications, the
 * server and the folder are shared by the whole file and are cleared away in that order.
 */
import {mkdtempSync, readFileSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join as path} from 'node:path';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startApplication, type Application} from '../../../../src-main/testing/application';
import {closeBy} from '../../../../testing/close-page';
import {dragFromPalette} from '../../../testing/code-area';
import {startSignalling, type Signalling} from '../../../../testing/signalling';
import {contentsOf, host, join, setUsername} from '../../../testing/collaboration';
import {smallProjectFile, loadSmallProject} from '../../../testing/small-project';

const ROOM = 'calm-owl-007';
const folder = mkdtempSync(path(tmpdir(), 'ovelt-rooms-'));
const file = path(folder, 'Maze.sb3');
const applications: Application[] = [];
let signalling: Signalling;

async function open(username: string, ...args: string[]): Promise<Page> {
  const app = await startApplication({
    args,
    addresses: {collaborationServer: signalling.address},
    settings: {lastDirectory: folder, desktopVersion: '2.1.0', dataVersion: 3}
  });
  // Noted before the page is awaited, so that the application is stopped at the end even if its
  // page never gets ready. The order of opening matters too, as the test finds ben's application
  // by index 1.
  applications.push(app);
  const page = await app.page('gui.html');
  // The store may not exist yet, in which case the condition is undefined and is tried again.
  await page.waitForFunction(() =>
    window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
  );
  await setUsername(page, username);
  return page;
}

beforeAll(async () => {
  writeFileSync(file, await smallProjectFile({sprites: [{name: 'Own'}]}));
  signalling = await startSignalling();
});
afterAll(async () => {
  await Promise.all(applications.map(app => app.stop()));
  signalling.stop();
  rmSync(folder, {recursive: true});
});

test('whoever joins keeps their own file and what they had changed in it', async () => {
  const before = readFileSync(file);
  const ann = await open('ann');
  const ben = await open('ben', file);
  // This change is never saved to Maze.sb3. The name Changed can therefore come back at the end
  // only from what was kept at joining.
  await ben.evaluate(() => window.vm!.renameSprite(window.vm!.runtime.targets[1].id, 'Changed'));
  await host(ann, ROOM);
  await join(ben, ROOM);
  await ben.getByText('What you had here is in the restore points.').waitFor();
  await ben.keyboard.press('Escape');
  await dragFromPalette(ben, 'motion_movesteps', {x: 450, y: 250});
  const contents = async (page: Page): Promise<string> => JSON.stringify(await contentsOf(page));
  await expect.poll(() => contents(ann)).toContain('motion_movesteps');
  await expect.poll(async () => (await contents(ann)) === (await contents(ben))).toBe(true);

  await ben.keyboard.press('Control+s');
  const picker = await applications[1].page('ovelt-dialog');
  // The dialog offers the name of the room, not Maze.sb3, so that accepting it does not lead back
  // to ben's own file.
  expect(await picker.locator('input').last().inputValue()).toBe(`${ROOM}.sb3`);
  await picker.locator('input').last().fill(path(folder, 'Ours.sb3'));
  await closeBy(picker, () => picker.keyboard.press('Enter'));
  await ben.getByText('Saved to your computer.').waitFor();
  // Compares bytes, so even writing the same project again in another form would fail.
  expect(readFileSync(file).equals(before)).toBe(true);
  // As when the host saves text. The next save asks for a place, under the name that the user gave.
  await ann.evaluate(() => window.vm!.loadProject(window.vm!.toJSON(), {isSameProject: true}));
  const fileOfBen = (): Promise<unknown> =>
    ben.evaluate(() => {
      const {projectTitle, zp, vm} = window.ReduxStore!.getState().scratchGui;
      // Expected are one load beyond the number noted for the project, the title taken from
      // Ours.sb3, and no file handle, without which a save cannot go straight to a file.
      return [vm.lastLoad.number - vm.lastLoad.project, projectTitle, zp.fileHandle];
    });
  await expect.poll(fileOfBen).toEqual([1, 'Ours', null]);

  // However often the host opens something else, what was here before stays among the restore points.
  for (const name of ['One', 'Two', 'Three', 'Four']) {
    await loadSmallProject(ann, {sprites: [{name}]});
    // Waiting for each name makes ben take in all four projects one by one, instead of perhaps
    // only the last.
    await expect.poll(() => contents(ben)).toContain(`"${name}"`);
  }
  await ben.keyboard.press('Control+Shift+p');
  await ben.getByRole('row', {name: 'Before joining collaboration'}).getByRole('button', {name: 'Restore'}).click();
  // What a member opens is for everybody.
  await ben.getByText('for everybody in the room?').waitFor();
  await ben.getByRole('button', {name: 'OK', exact: true}).click();
  for (const page of [ben, ann]) await expect.poll(() => contents(page)).toContain('Changed');
});
