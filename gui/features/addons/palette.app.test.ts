/*
 * Checks in a real editor page how addons change the palette and its categories: where they lie,
 * when they open, what they list and in which order. `layout` and `categories` read the present
 * state, and the tests poll them because switches are made on another page. Each test gets a newly
 * loaded project, but the pages and the addons' switches are shared. That is why each test
 * switches off what it has switched on.
 */
import {afterAll, beforeAll, beforeEach, expect, it} from 'vitest';
import {startAddonPages, type AddonPages} from '../../testing/addon-pages';
import {drag, findBlock, settle} from '../../testing/code-area';
import {loadSmallProject} from '../../testing/small-project';

let pages: AddonPages;
beforeAll(async () => {
  pages = await startAddonPages();
});
beforeEach(async () => {
  // One variable for all sprites, one of the sprite's own and one list, so that each heading of
  // the data categories has something below it.
  await loadSmallProject(pages.editor, {
    variables: {v: ['score', 3]},
    lists: {l: ['names', []]},
    sprites: [{name: 'Bee', variables: {own: ['speed', 1]}}]
  });
  await settle(pages.editor);
});
afterAll(() => pages.built.close());

/** Where the code begins, where the palette lies, and whether it is open. */
const layout = (): Promise<{code: number; palette: number[]; isOpen: boolean}> =>
  pages.editor.evaluate(() => {
    const workspace = (window as any).ScratchBlocks.getMainWorkspace();
    const area = workspace.getInjectionDiv().getBoundingClientRect();
    // Both boxes are measured in the page, so the corner of the code area is taken off: [60, 0] is
    // a palette right beside a column 60 pixels wide.
    const {x, y} = workspace.getFlyout().svgGroup_.getBoundingClientRect();
    return {
      code: workspace.getMetrics().absoluteLeft,
      palette: [x - area.x, y - area.y].map(Math.round),
      isOpen: workspace.getToolbox().isOpen
    };
  });
const categories = (): Promise<string[]> => pages.editor.locator('.blocklyTreeLabel').allTextContents();

it('hides the palette while nobody needs it', async () => {
  const {editor, addons, turn} = pages;
  const usual = await layout();
  // The pointer leaves for the code, where it does not hold the palette open.
  await editor.mouse.move(600, 300);
  await turn('Auto-hiding block palette');
  // Only the column of categories still takes room, so the code begins at 60.
  await expect.poll(layout).toMatchObject({code: 60, isOpen: false});
  expect(await editor.getByRole('separator').count()).toBe(1);
  // At 30 the pointer is over the categories, which opens the palette. The code still begins at
  // 60: the palette lies over it and does not push it.
  await editor.mouse.move(30, 200);
  await expect.poll(layout).toEqual({code: 60, palette: [60, 0], isOpen: true});
  // A block is put down where the palette has been.
  await drag(editor, await findBlock(editor, 'motion_turnright', 'palette'), {x: 200, y: 300});
  const count = (): Promise<number> =>
    editor.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().getTopBlocks(false).length);
  await expect.poll(count).toBe(1);
  await editor.mouse.move(30, 200);
  await editor.getByRole('button', {name: 'Keep the palette open'}).click();
  // Once the palette is kept open, it stays so without the pointer, and the code makes room for it
  // as usual.
  await editor.mouse.move(600, 300);
  await expect.poll(layout).toEqual(usual);

  await addons.getByRole('button', {name: 'Category click'}).click();
  await expect.poll(layout).toMatchObject({code: 60, isOpen: true});
  // The first click on a category leaves the palette open, the second on the same one closes it.
  for (const isOpen of [true, false]) {
    await editor.getByText('Looks', {exact: true}).first().click();
    await expect.poll(layout).toMatchObject({code: 60, isOpen});
  }
  // A pressed block takes the focus, visibly if that was moved by a key.
  await editor.getByRole('button', {name: 'Small stage'}).focus();
  await editor.keyboard.press('Tab');
  await editor.getByText('Looks', {exact: true}).first().click();
  await expect.poll(layout).toMatchObject({palette: [60, 0], isOpen: true});
  // Put down well below the first block, so that the two do not join and both count as top blocks.
  await drag(editor, await findBlock(editor, 'looks_nextcostume', 'palette'), {x: 200, y: 500});
  await expect.poll(count).toBe(2);
  await turn('Auto-hiding block palette');
  await expect.poll(layout).toEqual(usual);
});

it('puts the categories above the palette, and lists into one of their own', async () => {
  const {editor, turn, addons} = pages;
  const usual = await layout();
  await turn('Two-column category menu');
  const {code} = usual;
  // The palette moves to the left edge below the categories, more than 100 pixels down, while the
  // code begins where it did.
  await expect.poll(layout).toMatchObject({code, palette: [0, expect.toSatisfy((top: number) => top > 100)]});
  await turn('Auto-hiding block palette');
  // With the categories above, no column is left at the side, so a hidden palette gives the code
  // the whole width.
  await expect.poll(layout).toMatchObject({code: 0, isOpen: false});
  await turn('Auto-hiding block palette');
  await expect.poll(layout).toMatchObject({code, isOpen: true});
  await turn('Two-column category menu');
  await expect.poll(layout).toEqual(usual);

  await turn('Data category tweaks');
  await addons.getByLabel('Separate Sprite-only Variables').click();
  await expect.poll(categories).toContain('Lists');
  const listed = (): Promise<string[]> =>
    editor.evaluate(() => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      // Buttons and headings carry a `text` attribute, entries have their name as content. Five
      // elements of the variables and three of the lists reach just to the last name; the blocks
      // after them are cut off.
      return ['VARIABLE', 'LIST'].map(name =>
        workspace
          .getToolboxCategoryCallback(name)(workspace)
          .map((element: Element) => element.getAttribute('text') ?? element.textContent)
          .slice(0, name === 'LIST' ? 3 : 5)
          .join()
      );
    });
  await expect
    .poll(listed)
    .toEqual(['Make a Variable,For all sprites,score,For this sprite only,speed', 'Make a List,For all sprites,names']);
  await turn('Data category tweaks');
  await expect.poll(categories).not.toContain('Lists');
});

it('keeps the order of dragged categories in the project', async () => {
  const {editor} = pages;
  const place = async (name: string): Promise<{x: number; y: number}> => {
    const {x, y, width} = (await editor.locator('.blocklyTreeRow', {hasText: name}).boundingBox())!;
    return {x: x + width / 2, y: y + 10};
  };
  // Drags one category onto the place of another. Both places are measured first, since rows may
  // shift during the drag, and the pointer moves only once the page shows that the drag has begun.
  const hold = async (name: string, before: string): Promise<void> => {
    const [from, to] = [await place(name), await place(before)];
    await editor.mouse.move(from.x, from.y);
    await editor.mouse.down();
    await editor.waitForSelector('[data-dragger]');
    await editor.mouse.move(to.x, to.y, {steps: 4});
    await editor.mouse.up();
  };
  // The order is kept as text in a comment of the stage, which is how it travels with the project.
  const comments = (): Promise<string[]> =>
    editor.evaluate(() => Object.values(window.vm!.runtime.getTargetForStage()!.comments).map(({text}) => text));
  expect(await comments()).toEqual([]);
  await hold('Sensing', 'Looks');
  await expect.poll(async () => (await categories()).slice(0, 3)).toEqual(['Motion', 'Sensing', 'Looks']);
  await hold('Looks', 'Motion');
  await expect.poll(async () => (await categories()).slice(0, 3)).toEqual(['Looks', 'Motion', 'Sensing']);
  // After two drags there is still one comment: the second has rewritten it. The order is its last
  // line, of which 27 characters hold the first three names.
  const [text, ...others] = await comments();
  expect([text.split('\n').at(-1)!.slice(0, 27), others]).toEqual(['["looks","motion","sensing"', []]);
  // The order comes back with its project.
  const saved = await editor.evaluate(() => window.vm!.toJSON());
  // Changes the order after saving, so that finding the old one again proves it came from the
  // loaded project.
  await hold('Motion', 'Looks');
  await editor.evaluate(json => window.vm!.loadProject(json), saved);
  await expect.poll(async () => (await categories()).slice(0, 2)).toEqual(['Looks', 'Motion']);

  // What it does not name comes last. Only the lists stay with the variables.
  await pages.turn('Data category tweaks');
  const project = JSON.parse(saved);
  for (const comment of Object.values<{text: string}>(project.targets[0].comments)) {
    comment.text = comment.text.replace(/\[.*]/, '["sensing","variables","motion"]');
  }
  await editor.evaluate(json => window.vm!.loadProject(json), JSON.stringify(project));
  // Lists is not named but follows Variables; Looks, not named either, comes after Motion, the
  // last one named.
  await expect
    .poll(async () => (await categories()).slice(0, 5))
    .toEqual(['Sensing', 'Variables', 'Lists', 'Motion', 'Looks']);
  await pages.turn('Data category tweaks');
});
