/*
 * Drives the built page in a browser through one long story: download everything, import, reorder,
 * download one file, delete, and load another project. The steps build on each other, since each
 * starts from the costumes that the one before has left. Results are checked in the downloaded
 * bytes and in the VM's costume list, not just in what the window shows.
 */
import {buffer} from 'node:stream/consumers';
import type {Page} from 'playwright-core';
import {expect, it} from 'vitest';
import {ZipArchive} from '../../../storage/zip-archive';
import {startBuiltPage} from '../../testing/built-page';
import {loadSmallProject} from '../../testing/small-project';

async function download(page: Page, name: string): Promise<{name: string; data: Uint8Array<ArrayBuffer>}> {
  // The wait must begin before the click, or a quick download could be over before anybody
  // listens.
  const [file] = await Promise.all([page.waitForEvent('download'), page.getByRole('button', {name}).click()]);
  return {name: file.suggestedFilename(), data: new Uint8Array(await buffer(await file.createReadStream()))};
}

it('takes the files of a project out and in, orders and deletes them', async () => {
  const built = await startBuiltPage();
  const page = await built.open({acceptDownloads: true});
  // Two names that are the same once cleaned, and a sprite named like the stage, so the archive
  // has to tell the folders apart. With the backdrop this makes 4 files.
  await loadSmallProject(page, {sprites: [{name: 'a/b'}, {name: 'a:b'}, {name: 'Stage'}]});
  await page.getByRole('button', {name: 'Tools'}).click();
  await page.getByRole('menuitem', {name: 'Project Assets Manager'}).click();
  const dialog = page.getByRole('dialog', {name: 'Project Assets Manager'});
  await dialog.getByText('4 files', {exact: false}).first().waitFor();

  const all = await download(page, 'Download all');
  const {entries} = await ZipArchive.open(all.data);
  expect(entries.map(({name}) => name)).toEqual([
    'Costumes/Stage/backdrop.svg',
    'Costumes/a_b/disc.svg',
    'Costumes/a_b (2)/disc.svg',
    'Costumes/Stage (2)/disc.svg'
  ]);

  // The same target has a folder under costumes and one under sounds; the first match is the one
  // under costumes.
  const open = (name: string) =>
    dialog
      .getByRole('button', {name: `Expand ${name}`, exact: true})
      .first()
      .click();
  // Set up before the click that opens the chooser, and awaited further down.
  const chooser = page.waitForEvent('filechooser');
  await dialog.getByRole('button', {name: 'Import costumes into a_b', exact: true}).click();
  const svg = (color: string) =>
    Buffer.from(
      `<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><path fill="${color}" d="M0 0h20v20H0z"/></svg>`
    );
  // The broken picture stands between two good ones, to show that the import goes on after a
  // failure.
  await (
    await chooser
  ).setFiles([
    {name: 'walk.cycle.svg', mimeType: 'image/svg+xml', buffer: svg('red')},
    {name: 'broken.png', mimeType: 'image/png', buffer: Buffer.from('no picture')},
    {name: 'last.svg', mimeType: 'image/svg+xml', buffer: svg('blue')}
  ]);
  await dialog.getByRole('alert').getByText('Failed to import assets').waitFor();
  const costumes = () =>
    page.evaluate(() =>
      window
        .vm!.runtime.getSpriteTargetByName('a/b')!
        .getCostumes()
        .map(({name}) => name)
    );
  // Just the last extension is removed from the name, so "walk.cycle.svg" becomes "walk.cycle".
  expect(await costumes()).toEqual(['disc', 'walk.cycle', 'last']);

  await open('a_b');
  const row = (name: string) => dialog.getByRole('treeitem', {name});
  // 4 pixels from the top is the upper half of the row, so the file lands before "disc.svg".
  await row('last.svg').dragTo(row('disc.svg'), {targetPosition: {x: 100, y: 4}});
  await expect.poll(costumes).toEqual(['last', 'disc', 'walk.cycle']);
  // 28 pixels down is meant to hit the lower half, which puts the file behind the target row.
  await row('last.svg').dragTo(row('walk.cycle.svg'), {targetPosition: {x: 100, y: 28}});
  await expect.poll(costumes).toEqual(['disc', 'walk.cycle', 'last']);

  // The row is a label, so clicking it ticks its checkbox.
  await row('disc.svg').click();
  const one = await download(page, 'Download selected');
  // One selected file arrives under its own name and not in an archive.
  expect([one.name, new TextDecoder().decode(one.data)]).toEqual(['disc.svg', expect.stringContaining('<circle')]);

  // Selects all 3 costumes of the sprite. One has to stay, so 2 go and the window reports 1 that
  // could not be deleted.
  await dialog.getByRole('checkbox', {name: 'Select every file in a_b', exact: true}).first().check();
  await dialog.getByRole('button', {name: 'Delete selected'}).click();
  await page.getByText('Delete 3 selected assets?').waitFor();
  await page.getByRole('button', {name: 'Delete', exact: true}).last().click();
  await dialog.getByText('Could not delete 1 asset.').waitFor();
  expect(await costumes()).toEqual(['last']);

  // Another project shows its own files.
  await loadSmallProject(page, {sprites: [{name: 'New'}]});
  // The window was left open, so the new sprite can appear only if loading a project rebuilds the
  // tree.
  await dialog.getByRole('button', {name: 'Expand New'}).first().waitFor();
  await built.close();
});
