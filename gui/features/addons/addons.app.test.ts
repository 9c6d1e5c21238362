/*
 * Drives the addon settings page and an editor together, and checks in the editor what was
 * switched, set or imported on the settings page. One pair of pages serves the whole run, so the
 * tests depend on what earlier ones leave behind: the plugin tests end by deleting their plugin.
 * Plugins are imported as source text through the file chooser, and they make themselves visible
 * through the title of the document. The effects reach the editor some time after the click, so
 * the checks wait or poll for them.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startAddonPages, type AddonPages} from '../../testing/addon-pages';
import {findBlock, settle} from '../../testing/code-area';
import {block, loadSmallProject} from '../../testing/small-project';

let pages: AddonPages;
/**
 * Typed from the empty object so that the tests can use the names directly; they are undefined
 * until `beforeAll` has run.
 */
let {editor, addons, turn, openEditor} = {} as AddonPages;
/** How the user answers questions. */
let answer = true;

beforeAll(async () => {
  pages = await startAddonPages();
  // The parentheses are needed, as a statement that begins with a brace would be read as a block.
  ({editor, addons, turn, openEditor} = pages);
  // `answer` is read when a dialog opens, so a test sets it before the import. An alert is
  // accepted whatever it says, since it asks nothing.
  addons.on('dialog', dialog => void (dialog.type() === 'alert' || answer ? dialog.accept() : dialog.dismiss()));
});
afterAll(() => pages.built.close());

it('switches the pictures of the categories in every open editor', async () => {
  const other = await openEditor();
  // The function runs inside the page and can't see variables of the test, so `wanted` is handed
  // over as its argument.
  const hasPictures = (page: Page, wanted: boolean) =>
    page.waitForFunction(
      isWanted =>
        [...document.querySelectorAll('.scratchCategoryItemBubble')].every(
          circle => (getComputedStyle(circle).backgroundImage !== 'none') === isWanted
        ),
      wanted
    );
  await turn('Block palette category icons');
  await Promise.all([editor, other].map(page => hasPictures(page, true)));
  await turn('Block palette category icons');
  await Promise.all([editor, other].map(page => hasPictures(page, false)));
  await other.close();
});

/** Imports a plugin through the page, and answers the questions that come with it. */
async function add(source: string): Promise<void> {
  // The wait begins before the click; otherwise the chooser could open before anybody listens.
  const [chooser] = await Promise.all([
    addons.waitForEvent('filechooser'),
    addons.getByRole('button', {name: 'Import from a file'}).click()
  ]);
  await chooser.setFiles({name: 'plugin.js', mimeType: 'text/javascript', buffer: Buffer.from(source)});
}

it('runs a plugin once the user trusts it, with its settings, until it is deleted', async () => {
  // The two marks show two things: the title that the script has run, and `--greeted` that the
  // styles of the manifest apply.
  const source = `export const manifest = {name: 'Greeter', dynamicDisable: true, css: 'body { --greeted: 1 }',
    settings: [{id: 'word', name: 'Word', type: 'string', default: 'hello', dynamic: true}]};
  export default ({addon}) => {
    const greet = () => { document.body.title = addon.settings.get('word'); };
    greet();
    addon.settings.addEventListener('change', greet);
    addon.self.addEventListener('disabled', () => { document.body.title = ''; });
  }`;
  answer = false;
  // Waits for the dialog to have come before `answer` changes, or the refused import would be
  // accepted too.
  await Promise.all([addons.waitForEvent('dialog'), add(source)]);
  answer = true;
  await add(source);
  await turn('Greeter');
  // Script and styles must agree in the same moment. For 'hello' the property has to be '1'; for
  // '' the expression `wanted && '1'` gives '', which is also what an unset property reads as.
  const says = (text: string) =>
    editor.waitForFunction(
      wanted =>
        document.body.title === wanted &&
        getComputedStyle(document.body).getPropertyValue('--greeted') === (wanted && '1'),
      text
    );
  await says('hello');
  await addons.getByLabel('Word').fill('good day');
  await addons.getByLabel('Word').press('Enter');
  await says('good day');
  await addons.getByRole('button', {name: 'Delete plugin'}).click();
  // Deleting a running plugin has to send it `disabled`, whose listener empties the title, and to
  // take its styles away.
  await says('');
  expect(await addons.getByRole('switch', {name: 'Greeter'}).count()).toBe(0);
});

it('ends what an addon began when it is switched off, and begins it again', async () => {
  await add(`export const manifest = {name: 'Waver', enabledByDefault: true, dynamicDisable: true};
  export default async ({addon: {tab, self}}) => {
    tab.createBlockContextMenu(items => [...items, {text: 'Wave', enabled: true, callback() {}}], {workspace: true});
    const {points} = await tab.traps.getBlockly();
    self.whileOn(() => points.workspaceMenu.after(() => { document.body.title += 'wave '; }));
  }`);
  // The plugin is on by default, so the first round expects it without a switch. The fifth `turn`
  // leaves it off before it is deleted.
  for (const isOn of [true, false, true, false, true]) {
    // Emptying the title first makes it count the hooks of one opening: a hook left over from an
    // earlier round would give 'wave wave ', and a leftover entry would give a count of 2.
    const openMenu = async (): Promise<unknown> => {
      await editor.evaluate(() => void (document.body.title = ''));
      await editor.mouse.click(600, 500, {button: 'right'});
      // An entry of the editor itself shows that the menu is drawn, so that a count of 0 for the
      // plugin means absence and not haste.
      await editor.getByRole('menuitem', {name: 'Add Comment'}).waitFor();
      const entries = await editor.getByRole('menuitem', {name: 'Wave'}).count();
      await editor.keyboard.press('Escape');
      return [entries, await editor.evaluate(() => document.body.title)];
    };
    await expect.poll(openMenu).toEqual(isOn ? [1, 'wave '] : [0, '']);
    await turn('Waver');
  }
  await addons.getByRole('button', {name: 'Delete plugin'}).click();
});

it('tells of a plugin that fails, and works on', async () => {
  // The plugin fails in two ways: its menu entries throw whenever they are asked for, and its
  // script ends with an error from the condition. The title is set before both, so it still tells
  // whether the message was translated.
  await add(`export const manifest = {name: 'Clumsy', enabledByDefault: true};
  export default async ({addon: {tab}}) => {
    document.body.title = tab.scratchMessage('gui.gui.addExtension');
    tab.createBlockContextMenu(() => { throw new Error('no menu'); }, {workspace: true});
    await tab.waitForElement('body', {condition: () => { throw new Error('no luck'); }});
  }`);
  await editor.getByText('The plugin “Clumsy” has failed: no luck').waitFor();
  expect(await editor.evaluate(() => document.body.title)).toBe('Add Extension');
  // The menu has to open in spite of the contribution that throws, as `guarded` answers with the
  // entries it was given.
  await editor.mouse.click(600, 500, {button: 'right'});
  await editor.getByRole('menuitem', {name: 'Add Comment'}).waitFor();
  await editor.keyboard.press('Escape');
  await addons.getByRole('button', {name: 'Delete plugin'}).click();
});

it('pins blocks, and saves scripts as pictures', async () => {
  await turn('Block Pinning');
  await turn('Save blocks as image');
  await loadSmallProject(editor, {
    sprites: [
      {
        name: 'Bee',
        blocks: {
          flag: {...block('event_whenflagclicked', null, 'show'), x: 50, y: 50},
          show: block('looks_show', 'flag', 'hide'),
          hide: block('looks_hide', 'show', null)
        }
      }
    ]
  });
  await settle(editor);
  const choose = async (type: string, where: 'palette' | number, entry: string): Promise<void> => {
    const {x, y} = await findBlock(editor, type, where);
    await editor.mouse.click(x, y, {button: 'right'});
    await editor.getByRole('menuitem', {name: entry, exact: true}).click();
  };
  await choose('looks_show', 'palette', 'Pin block');
  // Pinned blocks stand above the first block of the motion category. Sorted from the top, a
  // palette of looks_show, motion_movesteps and so on gives ['looks_show'].
  const readPins = (page: Page) =>
    page.evaluate(() => {
      const palette = (window as any).ScratchBlocks.getMainWorkspace().getFlyout().getWorkspace();
      const blocks: any[] = palette.getTopBlocks(true);
      return blocks
        .slice(
          0,
          blocks.findIndex(({type}) => type === 'motion_movesteps')
        )
        .map(({type}) => type);
    });
  await expect.poll(() => readPins(editor)).toEqual(['looks_show']);

  const [download] = await Promise.all([
    editor.waitForEvent('download'),
    choose('looks_show', 0, 'Save these blocks as SVG')
  ]);
  expect(download.suggestedFilename()).toMatch(/^block_[^/:]+\.svg$/);
  const picture = Buffer.concat(await (await download.createReadStream()).toArray()).toString();
  // The picture begins at the block that was clicked: the hat above it has words of its own, and
  // they must not appear.
  expect([...picture.matchAll(/<text[^>]*>([^<]+)</g)].map(([, text]) => text)).toEqual(['show', 'hide']);

  // An editor opened afterwards has to read the pin from storage, as it shares no memory with the
  // first.
  const restarted = await openEditor();
  await expect.poll(() => readPins(restarted)).toEqual(['looks_show']);
});
