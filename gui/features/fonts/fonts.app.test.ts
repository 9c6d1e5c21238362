/*
 * Drives the built page through adding a font from a file. A damaged file has to raise the alert;
 * the whole one has to appear in the project's list and among the page's loaded fonts, and mark
 * the project as changed. The steps build on one another: the renaming part needs the font that
 * was added before it.
 */
import {readFileSync} from 'node:fs';
import {expect, it} from 'vitest';
import {startBuiltPage} from '../../testing/built-page';

const font = readFileSync(new URL('../../../static/default-assets/fonts/marker.ttf', import.meta.url));

it('a font file joins the project and the page, and a damaged one says so', async () => {
  const built = await startBuiltPage();
  try {
    const page = await built.open();
    await page.evaluate(() =>
      window.ReduxStore!.dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'fontsModal'})
    );
    const fonts = page.getByRole('dialog', {name: 'Fonts'});
    await fonts.getByText('Add font from a file').click();
    const choose = (buffer: Buffer): Promise<void> =>
      fonts.locator('input[type=file]').setInputFiles({name: '我的字体.ttf', mimeType: 'font/ttf', buffer});
    // Cut off after 999 bytes, the font can no longer be loaded by the browser.
    await choose(font.subarray(0, 999));
    await fonts.getByRole('alert').waitFor();
    await choose(font);
    await fonts.getByRole('button', {name: 'Add', exact: true}).click();
    // Nothing in the file's Chinese name is usable for the project, so the font is added as plain
    // 'Font'.
    await fonts.getByText('Font', {exact: true}).waitFor();
    const families = (): Promise<string[]> =>
      page.evaluate(() => [...document.fonts].filter(({status}) => status === 'loaded').map(({family}) => family));
    // Polled, since the face may still be loading when the list already shows the font.
    await expect.poll(families).toContain('Font');
    expect(await page.evaluate(() => window.ReduxStore!.getState().scratchGui.projectChanged)).toBe(true);

    await fonts.getByText('Add font from a file').click();
    await choose(font);
    const name = fonts.getByLabel('Give the font a name:');
    await name.fill('font!');
    await name.press('Enter');
    // The exclamation mark is dropped, and what remains clashes with the added 'Font' despite the
    // small letter, so a number is appended.
    expect(await name.inputValue()).toBe('font2');
    await fonts.getByRole('button', {name: 'Cancel'}).click();
    await page.evaluate(() => window.vm!.runtime.fontManager.clear());
    expect(await families()).not.toContain('Font');
  } finally {
    await built.close();
  }
});
