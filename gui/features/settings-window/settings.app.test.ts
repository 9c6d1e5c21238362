/*
 * Drives the built editor through the settings window and checks what reaches the project, the
 * store, the storage and the screen. The tests of the suite share one browser context with two
 * pages: they act in `page`, and several read the result in `other` to see that a change gets to
 * every window. They run in order on the same page, so one may find the dialog as the test before
 * left it. The last test starts the desktop application instead, because it needs a settings
 * window that can be ended on its own.
 */
import type {BrowserContext, Page} from 'playwright-core';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import {startApplication} from '../../../src-main/testing/application';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';

/**
 * Kept in memory, so the upload needs no file on the disk.
 */
const picture = {
  name: 'hills.svg',
  mimeType: 'image/svg+xml',
  buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path d="M0 0h9v9"/></svg>')
};
/**
 * Takes the page as an argument, so a test can record in one window and read what arrived in the
 * other.
 */
const customKeys = (page: Page): Promise<object> =>
  page.evaluate(() => window.ReduxStore!.getState().scratchGui.shortcuts.customShortcuts);
/**
 * The optional chaining lets the wait begin before the page has made its store.
 */
const isLoaded = (page: Page): Promise<unknown> =>
  page.waitForFunction(() => window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING'));

async function openSettings(page: Page, name: string): Promise<void> {
  const sidebar = page.getByRole('navigation', {name: 'Settings sections'});
  // Only pressed when the dialog is closed, since an earlier test may have left it open.
  if (!(await sidebar.isVisible())) await page.keyboard.press('Control+,');
  // A group's header stands before its pages, so the last button of that name is the page if both
  // are called the same.
  await sidebar.getByRole('button', {name, exact: true}).last().click();
}

describe('the settings of the editor', () => {
  let built: BuiltPage;
  let context: BrowserContext;
  let page: Page;
  let other: Page;
  const open = async (): Promise<Page> => {
    const opened = await context.newPage();
    await opened.goto(built.url);
    await isLoaded(opened);
    return opened;
  };
  beforeAll(async () => {
    built = await startBuiltPage();
    context = await built.browser.newContext({viewport: {width: 1280, height: 800}});
    // The second page opens after the first has loaded. Both belong to one context and therefore
    // share their local storage.
    [page, other] = [await open(), await open()];
    // The page opened last is in front, but the tests type into the first.
    await page.bringToFront();
  });
  afterAll(() => built.close());

  it('change how the project runs, and go into it', async () => {
    await openSettings(page, 'General');
    await page.getByLabel('60 FPS').click();
    await page.getByText('Click to use a framerate').click();
    // The words after the number are dropped: `45 frames` must end up as a framerate of 45.
    await page.locator('.page-prompt input').fill('45 frames');
    await page.keyboard.press('Enter');
    await page.getByLabel('Infinite Clones').click();
    // Has to be on before the settings are stored, or `storeSettingsInProject` leaves the theme
    // out.
    await page.getByLabel('Store theme in project').click();
    await page.getByRole('button', {name: 'Store settings in project'}).click();
    // Beyond the largest width, so the project is expected to get 4096.
    await page.getByLabel('Stage width').fill('5000');
    await page.keyboard.press('Enter');
    // What is not as usual tells what it does.
    await page.getByText('Changes the size of the Scratch stage').waitFor();
    const options = (): Promise<any> => page.evaluate(() => window.vm!.runtime.getStoredProjectOptions());
    // Polled, because the theme is written only after its record has been awaited.
    await expect.poll(options).toMatchObject({
      framerate: 45,
      width: 4096,
      runtimeOptions: {maxClones: Infinity},
      oveltTheme: {kind: 'standard'}
    });
  });

  it('switch frosted glass off for good, also while its sliders still rest', async () => {
    await openSettings(page, 'Frosted Glass');
    await page.getByLabel('Enable Frosted Glass').click();
    await page.getByRole('slider', {name: 'Opacity'}).focus();
    await page.keyboard.press('ArrowRight');
    await page.getByLabel('Enable Frosted Glass').click();
    // Long enough for a delayed write of the slider to happen. If it still carried the old state,
    // it would switch the glass on again.
    await page.waitForTimeout(600);
    expect(await page.evaluate(() => JSON.parse(localStorage.getItem('ov:frosted-glass')!).enabled)).toBe(false);
  });

  it('arrange the menus of every window, and travel with the theme', async () => {
    await openSettings(page, 'Menu Bar');
    const item = (name: string) => page.getByRole('listitem').filter({hasText: name});
    await item('File').dragTo(item('Tools'));
    // Goes by the position on the screen and not by the order in the document. Items without width
    // count as hidden, and all but the four named ones are left out, so other items cannot disturb
    // the comparison.
    const shown = (): Promise<string[]> =>
      other.evaluate(() =>
        [...document.querySelectorAll<HTMLElement>('[data-vn-item]')]
          .filter(one => one.offsetWidth > 0)
          .sort((a, b) => a.offsetLeft - b.offsetLeft)
          .map(one => one.dataset.vnItem!)
          .filter(id => ['tools', 'edit', 'file', 'project-title'].includes(id))
      );
    await item('Project Title').getByRole('checkbox').click();
    // File was dropped on Tools and now follows it, and Project Title is gone because its box was
    // cleared.
    await expect.poll(shown).toEqual(['edit', 'tools', 'file']);
    await item('Edit').getByRole('button').focus();
    // One step down moves Edit past Tools: edit, tools, file becomes tools, edit, file.
    await page.keyboard.press('ArrowDown');
    await expect.poll(shown).toEqual(['tools', 'edit', 'file']);
  });

  it('record a shortcut that nothing else has', async () => {
    await openSettings(page, 'Keyboard Shortcuts');
    // Outer elements come before inner ones in the document, so the last `div` with the label is
    // the closest one around it that matches, which is the row.
    const button = (label: string, name: string) =>
      page
        .locator('div')
        .filter({has: page.getByText(label, {exact: true})})
        .last()
        .getByRole('button', {name});
    await button('Save', 'Change shortcut').click();
    // Shift alone is no shortcut and must leave the row recording; Control+O is then refused. Each
    // key up to Alt+x meets another kind of holder, and the same recording goes on throughout.
    for (const key of ['Shift', 'Control+O']) await page.keyboard.press(key);
    await page.getByText('In use by Load from Computer').waitFor();
    await page.keyboard.press('Control+F');
    await page.getByText('In use by Find').waitFor();
    await page.keyboard.press('Delete');
    await page.getByText('In use by the code area').waitFor();
    await page.keyboard.press('Alt+x');
    await page.getByText('In use by Pause').waitFor();
    // The first free key. It ends the recording and is saved, as the other window shows.
    await page.keyboard.press('Control+Shift+L');
    await expect.poll(() => customKeys(other)).toEqual({save: 'Ctrl+Shift+L'});
    // Its default key may have gone to another command meanwhile.
    await button('Load from Computer', 'Change shortcut').click();
    // Free by now, since Save has moved to Ctrl+Shift+L.
    await page.keyboard.press('Control+S');
    // Resetting Save would give two commands Ctrl+S, so the row starts to record and names the
    // holder instead.
    await button('Save', 'Reset to default').click();
    await page.getByText('In use by Load from Computer').waitFor();
    await page.keyboard.press('Escape');
    // Escape has left both custom keys as they were.
    expect(await customKeys(other)).toEqual({save: 'Ctrl+Shift+L', loadFromComputer: 'Ctrl+S'});
    await page.getByRole('button', {name: 'Reset all to defaults'}).click();
    await expect.poll(() => customKeys(other)).toEqual({});
  });

  it('put a picture behind the scripts, and refuse what is none', async () => {
    await openSettings(page, 'Wallpaper');
    const file = page.getByRole('dialog', {name: 'Settings'}).locator('input[type=file]');
    // The name and the type say PNG but the bytes are plain text, so the refusal has to come from
    // reading the content.
    await file.setInputFiles({name: 'notes.png', mimeType: 'image/png', buffer: Buffer.from('notes')});
    await page.getByText('notes.png could not be read as a picture.').waitFor();
    await file.setInputFiles(picture);
    // The computed style shows what is really drawn, in whichever window is asked.
    const ground = (of: Page): Promise<string> =>
      of.evaluate(() => getComputedStyle(document.querySelector('[class*=gui_blocks-wrapper]')!).backgroundImage);
    await expect.poll(() => ground(other)).toContain('url("blob:');
    await page.getByRole('button', {name: 'Remove wallpaper'}).click();
    await expect.poll(() => ground(other)).toBe('none');
  });

  it('survive a project whose theme is nothing but nonsense', async () => {
    // Wrong types in nearly every field, and texts whose quotes and braces would end a CSS rule if
    // they were written into one unchanged.
    const data = {
      name: [],
      gui: {},
      blocks: 5,
      accent: {colors: 'x'},
      menuBarAlign: null,
      wallpaper: {url: '")}body{', opacity: '}', darkness: {}},
      fonts: {google: {}, system: ['"}body{display:none}', 7]},
      appearance: {menuBarLayout: 5, styles: 'x', frostedGlass: {enabled: true, blurRadius: '9px}', opacity: []}}
    };
    await page.evaluate(theme => {
      const {runtime} = window.vm!;
      // Puts the theme where a loaded project has it; the event then lets the editor react as
      // after opening one.
      runtime._storedProjectOptions = {oveltTheme: {version: 1, kind: 'standard', data: theme}};
      runtime.emit('PROJECT_LOADED');
    }, data);
    await page.getByRole('button', {name: 'Apply theme'}).click();
    // The editor must also be able to start from what it has kept of this theme.
    await page.reload();
    await page.getByText('Motion').first().waitFor();
    // From `9px}` the number 9 remains. The list given as opacity and the absent boost end as 0.25
    // and 0.15.
    expect(await page.evaluate(() => JSON.parse(localStorage.getItem('ov:frosted-glass')!))).toEqual({
      enabled: true,
      blurRadius: 9,
      opacity: 0.25,
      themeBoost: 0.15
    });
    // Would be `none` if the font's name had got into a style sheet as a rule.
    expect(await page.evaluate(() => getComputedStyle(document.body).display)).toBe('block');
  });
});

it('the theme from before a preview comes back, also when the application is ended by force', async () => {
  const application = await startApplication();
  try {
    const editor = await application.page('gui.html');
    await isLoaded(editor);
    await openSettings(editor, 'Theme');
    await editor.getByRole('button', {name: 'Edit my Ovelt settings'}).click();
    const settings = await application.page('settings.html');
    await settings.getByRole('button', {name: 'Purple', exact: true}).click();
    await settings.getByRole('button', {name: 'Custom themes'}).click();
    await settings.getByRole('tab', {name: 'Create'}).click();
    // Read in the editor's window, while the buttons are pressed in the settings window.
    const accent = (): Promise<string> =>
      editor.evaluate(() => document.documentElement.style.getPropertyValue('--looks-secondary'));

    // A kept theme that is shown can go without a change of the look.
    await settings.getByLabel('Name').fill('Mine');
    await settings.getByRole('button', {name: 'Save to library'}).click();
    await settings.getByRole('button', {name: 'Delete theme'}).click();
    await settings.getByRole('button', {name: 'Delete', exact: true}).click();
    await settings.getByText('“Mine” deleted.').waitFor();
    // Still the purple chosen above, although the kept theme has been deleted.
    await expect.poll(accent).toBe('hsla(260, 60%, 60%, 1)');

    await settings.getByRole('tab', {name: 'Create'}).click();
    await settings.getByRole('button', {name: 'Gradient'}).click();
    await settings.keyboard.press('Control+Enter');
    await settings.getByText('Theme name is required', {exact: true}).waitFor();
    await settings.keyboard.press('Enter');
    await settings.getByLabel('Name').fill('Glow');
    await settings.getByRole('button', {name: 'Preview'}).click();
    // The preview is seen in the editor before anything is saved.
    await expect.poll(accent).toBe('#ff6b6b');
    // Without any of the page's own steps at its end.
    const session = await settings.context().newCDPSession(settings);
    // Not awaited, because a crashed page may never answer; the rejection is swallowed for the
    // same reason.
    void session.send('Page.crash').catch(() => {});
    // Back to purple, although the settings window had no chance to undo its preview.
    await expect.poll(accent).toBe('hsla(260, 60%, 60%, 1)');
  } finally {
    await application.stop();
  }
});
