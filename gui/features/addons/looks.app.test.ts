/*
 * Checks in a real editor page how addons change the look of blocks: stripes, badges, shapes,
 * colours and menus. The addons are switched on a second page, so their effect on the editor is
 * mostly polled for. Pages and project are set up once and shared by all tests, which therefore
 * run in order and inherit what the earlier ones leave behind. A second `turn` with the same name
 * switches that addon off again.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startAddonPages, type AddonPages} from '../../testing/addon-pages';
import {editSprite, findBlock, settle} from '../../testing/code-area';
import {block, loadSmallProject} from '../../testing/small-project';

let pages: AddonPages;
beforeAll(async () => {
  pages = await startAddonPages();
  // Cat nests three control blocks in one another, enough to tell striped from plain levels. Bee
  // has a flag script of its own, so that the order between sprites can be seen.
  await loadSmallProject(pages.editor, {
    sprites: [
      {name: 'Bee', blocks: {start: {...block('event_whenflagclicked', null, null), x: 500, y: 60}}},
      {
        name: 'Cat',
        blocks: {
          flag: {...block('event_whenflagclicked', null, 'outer'), x: 40, y: 60},
          outer: block('control_forever', 'flag', null, {SUBSTACK: [2, 'middle']}),
          middle: block('control_if', 'outer', null, {SUBSTACK: [2, 'inner']}),
          inner: block('control_wait', 'middle', 'show'),
          show: block('looks_show', 'inner', null)
        }
      }
    ]
  });
  await editSprite(pages.editor, 'Cat');
  await settle(pages.editor);
});
afterAll(() => pages.built.close());

/** How the blocks of the code area look: outline and colours. */
const look = (): Promise<string[]> =>
  pages.editor.evaluate(() =>
    (window as any).ScratchBlocks.getMainWorkspace()
      .getAllBlocks(true)
      .map(({svgPath_: path}: {svgPath_: SVGElement}) =>
        ['d', 'fill', 'stroke'].map(name => path.getAttribute(name)).join()
      )
  );

it('shades nested blocks in turn and numbers the scripts that the flag starts', async () => {
  const {editor, turn} = pages;
  await turn('Alternating nested block colors');
  await turn('Green flag execution order');
  // Answers an element's text, or the id of the block around it if it has none. Badges so give
  // their number and stripes the name of their block.
  const read = (selector: string): Promise<string[]> =>
    editor.evaluate(
      wanted =>
        Array.from(
          document.querySelectorAll(`.blocklyWorkspace ${wanted}`),
          element => element.textContent || element.closest<HTMLElement>('[data-id]')!.dataset.id!
        ),
      selector
    );
  // Of outer, middle and inner only the second level is striped; the third has its usual colour
  // again.
  await expect.poll(() => read('.kq-zebra-stripe')).toEqual(['middle']);
  // Cat comes after Bee in the project, yet its script is number 1: the sprite listed last starts
  // first.
  await expect.poll(() => read('.kq-green-flag-order-badge')).toEqual(['1']);
  await editSprite(editor, 'Bee');
  await expect.poll(() => read('.kq-green-flag-order-badge')).toEqual(['2']);
  await editSprite(editor, 'Cat');
  await turn('Green flag execution order');
  await expect.poll(() => read('.kq-green-flag-order-badge')).toEqual([]);
  await turn('Alternating nested block colors');
});

it('gives blocks another shape and other colours, and in the end their old ones', async () => {
  const {editor, addons, turn} = pages;
  // Read after the test before has switched its addons off, so this is the look without any.
  const usual = await look();
  await turn('Customizable block shape');
  await addons.getByRole('button', {name: '2.0 Flat'}).click();
  await expect.poll(look).not.toEqual(usual);
  await turn('Customizable block shape');
  await expect.poll(look).toEqual(usual);

  // The user's own choice of colours waits below those of the addon, also when something else is chosen meanwhile.
  const stored = (): Promise<any> => editor.evaluate(() => JSON.parse(localStorage['zp:theme'] ?? '{}'));
  await editor.evaluate(() => {
    const {theme} = window.ReduxStore!.getState().scratchGui.theme;
    window.ReduxStore!.dispatch({type: 'scratch-gui/theme/SET_THEME', theme: theme.set('blocks', 'high-contrast')});
  });
  // Only once the choice has been stored is the look read that must come back at the end.
  await expect.poll(async () => (await stored()).blocks).toBe('high-contrast');
  const chosen = await look();
  await turn('Customizable block colors');
  await addons.getByRole('button', {name: 'Scratch 2.0 colors'}).click();
  // The first block is the flag hat, so its outline and colours are enough to see the addon's
  // palette arrive.
  await expect.poll(async () => (await look())[0]).toContain('#c88330');
  await editor.evaluate(() => {
    const {theme} = window.ReduxStore!.getState().scratchGui.theme;
    window.ReduxStore!.dispatch({type: 'scratch-gui/theme/SET_THEME', theme: theme.set('accent', 'green')});
  });
  // The accent changes while the addon colours the blocks. What is stored must still name the
  // user's blocks, not those of the addon.
  await expect.poll(stored).toMatchObject({blocks: 'high-contrast', accent: 'green'});
  await turn('Customizable block colors');
  await expect.poll(look).toEqual(chosen);
});

it('opens a block menu in the colours of its block', async () => {
  const {editor, turn} = pages;
  await turn('Colored context menus');
  // Reads the colour while the menu is open, then closes it, so that every try of a poll opens a
  // new one.
  const color = async (type: string): Promise<string> => {
    const {x, y} = await findBlock(editor, type);
    await editor.mouse.click(x, y, {button: 'right'});
    const shown = await editor.locator('.blocklyContextMenu').evaluate(menu => getComputedStyle(menu).backgroundColor);
    await editor.keyboard.press('Escape');
    return shown;
  };
  // These are colours of the high-contrast blocks that the test before leaves chosen, so this test
  // depends on running after it.
  await expect.poll(() => color('looks_show')).toBe('rgb(204, 179, 255)');
  expect(await color('control_wait')).toBe('rgb(255, 190, 76)');
});
