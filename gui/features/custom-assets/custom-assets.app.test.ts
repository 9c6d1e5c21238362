/*
 * Drives the assets window of the built page through one long scenario: paste, new folder, file
 * chooser, renaming, deletion by a script, drop, deletion by hand, then saving and loading the
 * project. The steps share one page and one project, so each builds on what the earlier ones left
 * behind. Names are checked in the asset manager inside the page, and the dialog is checked for
 * what it shows. Files are read asynchronously, so their arrival is polled or waited for.
 */
import {expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBuiltPage} from '../../testing/built-page';
import {findBlock, settle} from '../../testing/code-area';
import {block, loadSmallProject} from '../../testing/small-project';

const names = (page: Page) => page.evaluate(() => window.vm!.runtime.assetManager.assets.map(({name}) => name).sort());

/** Pastes or drops files, and the folder that cannot be read among them. */
const give = (page: Page, type: 'paste' | 'drop', files: string[], on = 'body') =>
  page
    .locator(on)
    .first()
    .evaluate(
      (element, [kind, given]) => {
        const data = new DataTransfer();
        for (const name of given) data.items.add(new File([name === 'empty.bin' ? '' : name], name));
        // The own arrayBuffer hides the one that File inherits, so reading this entry rejects.
        const folder = Object.assign(new File([], 'folder'), {
          arrayBuffer: () => Promise.reject(new Error('a folder'))
        });
        if (kind === 'drop') data.items.add(folder);
        const options = {bubbles: true, cancelable: true};
        element.dispatchEvent(
          kind === 'paste'
            ? new ClipboardEvent('paste', {...options, clipboardData: data})
            : new DragEvent('drop', {...options, dataTransfer: data})
        );
      },
      [type, files] as const
    );

it('keeps files of any kind in the project', async () => {
  const built = await startBuiltPage();
  const page = await built.open({acceptDownloads: true});
  await loadSmallProject(page, {sprites: [{name: 'Disc', blocks: {hide: block('looks_hide', null, null)}}]});
  await settle(page);
  // With a block copied, a paste that reached the editor could add a second one; the count of 1
  // further down rules that out.
  const {x, y} = await findBlock(page, 'looks_hide');
  await page.mouse.click(x, y);
  await page.keyboard.press('Control+c');
  await page.evaluate(() => {
    window.ReduxStore!.dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'assetsModal'} as any);
    // Cleared here so that a later true can come from the pasted file, and not from loading the
    // project or opening the window.
    window.ReduxStore!.dispatch({type: 'scratch-gui/project-changed/SET_PROJECT_CHANGED', changed: false} as any);
  });
  const dialog = page.getByRole('dialog', {name: 'Assets'});
  await dialog.getByText('Select a file').waitFor();
  const isChanged = () => page.evaluate(() => window.ReduxStore!.getState().scratchGui.projectChanged);
  expect(await isChanged()).toBe(false);

  // The blocks that were copied before stay where they are.
  await give(page, 'paste', ['logo.PNG']);
  await expect.poll(() => names(page)).toEqual(['logo.PNG']);
  expect(await page.evaluate(() => Object.keys(window.vm!.editingTarget!.blocks._blocks).length)).toBe(1);
  expect(await isChanged()).toBe(true);

  await dialog.getByRole('button', {name: 'New folder'}).click();
  // The typed name is cleaned before use: " ../a:b " becomes "ab", which the toolbar shows as
  // "/ab".
  await page.keyboard.type(' ../a:b ');
  await page.keyboard.press('Enter');
  await dialog.getByText('/ab').waitFor();
  const many = Array.from({length: 200}, (_, i) => `${i}.txt`);
  await dialog
    .locator('input[type="file"]')
    .setInputFiles(
      [...many, 'empty.bin'].map(name => ({name, mimeType: '', buffer: Buffer.from(name === 'empty.bin' ? '' : name)}))
    );
  // 202 is the pasted logo.PNG, the 200 numbered files and empty.bin.
  await dialog.getByText('202 files').waitFor();
  const shown = await dialog.locator('[draggable] input').evaluateAll(rows => rows.map(row => (row as any).value));
  // Numeric order gives 0, 1, 2 up to 11; sorting as plain text would put 10.txt right after
  // 1.txt.
  expect(shown.slice(0, 12)).toEqual(many.slice(0, 12));

  // A name counts when the field is left.
  const field = dialog.getByLabel('logo.PNG');
  await field.click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('my picture .png');
  await page.keyboard.press('Escape');
  expect(await names(page)).toContain('logo.PNG');
  // The text is joined to the file's own folder, here the root, so this asks for a name that one
  // of the 200 files already has.
  await field.fill('ab/1.txt');
  await page.keyboard.press('Enter');
  await dialog.getByLabel('ab/12.txt').first().waitFor();
  expect(await names(page)).not.toContain('logo.PNG');

  // Scripts delete the file that is being dragged, and the one that is shown.
  await dialog.getByLabel('ab/7.txt').click();
  await dialog.locator('pre', {hasText: '7.txt'}).waitFor();
  await page.evaluate(() => window.vm!.runtime.assetManager.deleteAssetByName('ab/7.txt'));
  await dialog.getByText('Select a file').waitFor();
  await give(page, 'drop', ['new.txt'], '[class*="assets-modal_tree"]');
  await expect.poll(() => names(page)).toContain('new.txt');
  // No polling is needed: addFiles waits for all reads to settle before it adds the first file, so
  // the folder was dealt with in the same run as new.txt.
  expect(await names(page)).not.toContain('folder');

  // No Enter here: clicking Delete takes the focus away, which ends the editing. The filter below
  // covers both the old and the new name.
  await dialog.getByLabel('new.txt').fill('newer.txt');
  await dialog.getByRole('button', {name: 'Delete'}).click();
  await page.getByRole('button', {name: 'Delete', exact: true}).last().click();
  await expect.poll(async () => (await names(page)).filter(name => name.startsWith('new'))).toEqual([]);

  const before = await names(page);
  await page.evaluate(async () => {
    const file: Blob = await window.vm!.saveProjectSb3();
    await window.vm!.loadProject(await file.arrayBuffer());
  });
  expect(await names(page)).toEqual(before);
  // A file without any bytes has to survive saving and loading too.
  expect(before).toContain('ab/empty.bin');
  await built.close();
});
