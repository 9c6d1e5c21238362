/*
 * Drives the built page in a browser to check that bookmarks survive saving, reopening and
 * renaming, and that unreadable ones are dropped. Both tests share one page and one project, and
 * the second needs the stage comment that the first leaves behind, so they must run in this order.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {difference} from '../../testing/code-area';
import {block, loadSmallProject} from '../../testing/small-project';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
  // The block at 900, 2000 widens the area that can be scrolled, so that a view at 300, 900 can be
  // reached.
  const hat = {
    hat: block('event_whenflagclicked', null, null),
    far: {...block('looks_show', null, null), x: 900, y: 2000}
  };
  await loadSmallProject(page, {blocks: hat, sprites: [{name: 'Cat', blocks: hat}]});
  await page.waitForFunction(() => (window as any).ScratchBlocks?.getMainWorkspace());
});
afterAll(() => built.close());

const menu = () => page.getByRole('button', {name: 'Bookmarks'});
const view = () =>
  page.evaluate(() => {
    const workspace = (window as any).ScratchBlocks.getMainWorkspace();
    const {viewLeft, viewTop} = workspace.getMetrics();
    return [window.vm!.editingTarget!.getName(), Math.round(viewLeft), Math.round(viewTop), workspace.scale];
  });

async function add(target: string, [left, top, scale]: number[], name: string): Promise<void> {
  await page.evaluate(
    ([title, x, y, size]) => {
      const vm = window.vm!;
      vm.setEditingTarget(vm.runtime.targets.find(one => one.getName() === title)!.id);
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      workspace.setScale(size);
      // Scroll offsets run against the view: a left edge of 300 needs an offset of -300.
      workspace.scroll(-(x as number), -(y as number));
    },
    [target, left, top, scale] as const
  );
  await page.keyboard.press('Control+Alt+t');
  const answer = page.locator('.addon-window input');
  // The locator fits the input of either question, so the text awaited before each answer tells
  // which one is open.
  await page.getByText('Bookmark name:').waitFor();
  await answer.fill(name);
  await page.keyboard.press('Enter');
  await page.getByText('Category (existing').waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(() => answer.count()).toBe(0);
}

it('keeps places with the project and leads back to them from another tab', async () => {
  await add('Cat', [300, 900, 1], 'far away');
  await add('Stage', [20, 10, 0.5], 'stage');
  expect(await difference(page)).toBe('');
  // Each time it is opened, its sprites have other ids.
  for (const name of ['Lion', 'Tiger']) {
    // The first round stores Lion and then gives the sprite a new id, so in the second the stored
    // id fits nothing and the bookmark is found by the name Lion before it becomes Tiger.
    await page.evaluate(async newName => {
      const vm = window.vm!;
      vm.renameSprite(vm.runtime.targets[1].id, newName);
      await vm.loadProject(await (await vm.saveProjectSb3()).arrayBuffer());
    }, name);
  }
  await page.getByRole('tab', {name: 'Costumes'}).click();
  await menu().click();
  await page.getByRole('menuitem', {name: /^far away/}).click();
  await expect.poll(view).toEqual(['Tiger', 300, 900, 1]);
  // Key 2 reads index 1, the bookmark added second.
  await page.keyboard.press('Control+Alt+2');
  await expect.poll(view).toEqual(['Stage', 20, 10, 0.5]);
});

it('drops what it cannot read, from a project and from a file', async () => {
  await page.evaluate(() => {
    const [comment] = Object.values(window.vm!.runtime.getTargetForStage()!.comments);
    comment.text = `WORKSPACE_BOOKMARKS:${JSON.stringify({
      bookmarks: [null, {name: 5}, {name: 'no place'}, {name: 'whole', state: {scrollX: 1, scrollY: 2, scale: 1}}],
      categories: [7]
    })}`;
  });
  await menu().click();
  // The pattern would also match "no place" if it were kept: null has no name, 5 is not text and
  // "no place" lacks a state, so one entry remains.
  await expect
    .poll(() => page.getByRole('menuitem', {name: /whole|place/}).allTextContents())
    .toEqual([expect.stringContaining('whole')]);
  await page.getByRole('menuitem', {name: /whole/}).press('Delete');
  await page.getByText('No bookmarks yet').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => page.getByText('No bookmarks yet').count()).toBe(0);
  await menu().click();
  // Waiting starts before the click, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('menuitem', {name: 'Import'}).click();
  await (
    await chooser
  ).setFiles({name: 'a.json', mimeType: 'application/json', buffer: Buffer.from('{"bookmarks": 3}')});
  await page.getByText('Failed to import bookmarks.').waitFor();
});
