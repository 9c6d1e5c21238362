import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../testing/built-page';
import {block, loadSmallProject} from '../testing/small-project';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
});
afterAll(() => built.close());

it('characters that XML cannot hold keep no project from opening', async () => {
  const odd = (text: string): string => `${text}\u0001\uffff\ud800`;
  await loadSmallProject(page, {
    variables: {score: [odd('score'), 0]},
    sprites: [
      {
        name: odd('Cat'),
        blocks: {say: block('looks_say', null, null, {MESSAGE: [1, [10, odd('odd words')]]})},
        comments: {note: {blockId: null, x: 0, y: 0, width: 200, height: 200, minimized: false, text: odd('a note')}}
      }
    ]
  });
  await page.evaluate(() => {
    const {vm} = window as Required<typeof window>;
    vm.setEditingTarget(vm.runtime.targets[1].id);
  });
  await page.locator('.blocklyWorkspace').getByText('odd words').first().waitFor();
  const shown = await page.evaluate(() => {
    const workspace = (window as any).ScratchBlocks.getMainWorkspace();
    return [
      workspace.getTopComments()[0].getText(),
      workspace
        .getVariableMap()
        .getAllVariables()
        .map((v: any) => v.name)
    ];
  });
  expect(shown).toEqual(['a note', expect.arrayContaining(['score'])]);
});

it('a costume that cannot be read keeps its file: nobody draws on what stands in for it', async () => {
  const assetId = 'a'.repeat(32);
  const costume = {
    name: 'old',
    assetId,
    md5ext: `${assetId}.svg`,
    dataFormat: 'svg',
    rotationCenterX: 1,
    rotationCenterY: 2
  };
  await loadSmallProject(page, {sprites: [{name: 'Cat', costumes: [costume]}]});
  await page.getByText('Costumes', {exact: true}).click();
  await page.getByText('This costume cannot be read').waitFor();
  const saved = await page.evaluate(() => JSON.parse(window.vm!.toJSON()).targets[1].costumes);
  expect(saved).toMatchObject([costume]);
});
