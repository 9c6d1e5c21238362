/*
 * Opens projects with unusual content in the built page and checks that the editor copes with them
 * or tells the user. The tests share one browser page, so each starts from what the former left
 * there. Projects are built in memory and loaded, or come through a file picker that the test has
 * replaced. The last group compares the page's working time for huge projects with that for a
 * small one.
 */
import type {CDPSession, Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../testing/built-page';
import {difference, settle} from '../testing/code-area';
import {block, loadSmallProject, smallProjectFile, variableMonitor, type SmallProject} from '../testing/small-project';

let built: BuiltPage;
let page: Page;
let inspector: CDPSession;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
  inspector = await page.context().newCDPSession(page);
  await inspector.send('Performance.enable');
});
afterAll(() => built.close());

it('characters that XML cannot hold keep no project from opening', async () => {
  // A control character, a noncharacter and half of a surrogate pair: XML 1.0 allows none of them,
  // not even escaped.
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
    // The stage is target 0, so 1 is the only sprite.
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
  // The three added characters are gone from what the workspace shows, while the text before them
  // is kept.
  expect(shown).toEqual(['a note', expect.arrayContaining(['score'])]);
});

it('thousands of variables are all there', async () => {
  const names = Array.from({length: 2000}, (_, i) => `value ${i}`);
  // Each name is also the id of its variable, so the block gives 'value 7' twice.
  await loadSmallProject(page, {
    variables: Object.fromEntries(names.map(name => [name, [name, 0]])),
    sprites: [{name: 'Cat', blocks: {say: block('looks_say', null, null, {MESSAGE: [1, [12, 'value 7', 'value 7']]})}}]
  });
  await page.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.targets[1].id));
  await settle(page);
  expect(await difference(page)).toBe('');
});

it('says so when the chosen file cannot be read', async () => {
  await page.evaluate(() => {
    // pickWith calls this right after the choice. The error's name is not AbortError, so it is
    // shown instead of being taken for a cancelled choice.
    const getFile = () => Promise.reject(new DOMException('It has gone', 'NotReadableError'));
    // The page looks its picker up on the window at each opening, so replacing it there is enough.
    Object.assign(window, {showOpenFilePicker: async () => [{getFile}]});
  });
  await page.keyboard.press('Control+o');
  await page.getByText('It has gone').waitFor();
  // Closes the message, as the next test goes on with the same page.
  await page.keyboard.press('Escape');
});

it('opens what is left of a damaged file, and never writes into that', async () => {
  // A zip file ends with a record of at least 22 bytes that leads to its directory. Cutting off
  // the last 20 breaks that record but leaves the stored files before it.
  const whole = await smallProjectFile({sprites: [{name: 'Survivor'}]});
  await page.evaluate(
    bytes => {
      // The bytes travel into the page as a plain array of numbers and become a file again here.
      const getFile = async () => new File([Uint8Array.from(bytes)], 'Drive.sb3');
      Object.assign(window, {showOpenFilePicker: async () => [{getFile, name: 'Drive.sb3'}]});
    },
    [...whole.subarray(0, -20)]
  );
  await page.keyboard.press('Control+o');
  await page.getByRole('button', {name: 'OK', exact: true}).click();
  await page.getByText('The file is damaged').waitFor();
  const state = await page.evaluate(() => {
    const {projectChanged, projectTitle, zp} = window.ReduxStore!.getState().scratchGui;
    return [projectTitle, projectChanged, zp.fileHandle, window.vm!.runtime.targets.at(-1)!.getName()];
  });
  // recoveredOrigin adds to the title 'Drive' and drops the handle, so a later save has no way to
  // Drive.sb3. The project counts as changed because no file holds it as it is.
  expect(state).toEqual(['Drive (recovered)', true, null, 'Survivor']);
});

it('says which shared custom blocks a sprite from elsewhere lacks', async () => {
  const mutation = {tagName: 'mutation', children: [], proccode: 'jump %s high', argumentids: '["a"]'};
  // No definition goes with this call, neither in the project nor in the exported sprite.
  const call = {...block('procedures_call', null, null), mutation};
  await loadSmallProject(page, {sprites: [{name: 'Frog', blocks: {call}}]});
  await page.evaluate(async () => {
    const vm = window.vm!;
    // The name Frog is taken, so the copy arrives as Frog2. In the message the placeholder %s
    // reads as ().
    await vm.addSprite(await vm.exportSprite(vm.runtime.targets[1].id, 'arraybuffer'));
  });
  await page
    .getByText('“Frog2” calls custom blocks that this project does not have, so they do nothing: jump () high')
    .waitFor();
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
  // Saving must give back the original asset id, format and rotation centre, not those of the
  // picture shown instead.
  expect(saved).toMatchObject([costume]);
});

it('odd types in the file stop no window', async () => {
  const odd = {a: 1};
  await page.evaluate(
    ([meta, monitor]) => {
      // The odd values are laid over the project that is open, so that the rest of the file stays
      // ordinary.
      const project = JSON.parse(window.vm!.toJSON());
      return window.vm!.loadProject({...project, meta: {...project.meta, ...meta}, monitors: [monitor]} as never);
    },
    [
      {author: {username: odd, id: odd}, created: odd, edited: 5, agent: odd, platform: 'x'},
      variableMonitor('v', 'seen', {mode: odd, width: odd, params: {VARIABLE: odd}, sliderMin: 'x', spriteName: odd})
    ] as const
  );
  await page.locator('.monitor-overlay [data-id=v]').waitFor();
  await page.evaluate(() =>
    window.ReduxStore!.dispatch({
      type: 'scratch-gui/modals/OPEN_MODAL',
      modal: 'projectMetadataModal',
      view: 'technical'
    })
  );
  const details = page.getByRole('dialog', {name: 'Project details'});
  // Both views are visited, the technical one last, because the author's id is looked for there.
  for (const name of ['Overview', 'Technical']) await details.getByText(name, {exact: false}).first().click();
  await details.getByText('Author ID').waitFor();
  await page.keyboard.press('Escape');
});

const range = (length: number): number[] => Array.from({length}, (_, i) => i);
const ids = (count: number): string[] => range(count).map(i => `v${i}`);
const variables = (count: number): SmallProject['variables'] => Object.fromEntries(ids(count).map(id => [id, [id, 0]]));
const costume = {
  assetId: 'cd21514d0531fdffb22204e0ec5ed84a',
  dataFormat: 'svg',
  rotationCenterX: 0,
  rotationCenterY: 0
};
const shown = block('event_whenflagclicked', null, null);
/**
 * One script, 3000 levels deep: b0 holds b1, b1 holds b2, and so on to b2999, which holds nothing.
 * Only b0 has no parent.
 */
const nested = Object.fromEntries(
  range(3000).map(i => {
    const inputs = i < 2999 ? {OPERAND: [2, `b${i + 1}`]} : {};
    return [`b${i}`, block('operator_not', i ? `b${i - 1}` : null, null, inputs)];
  })
);
const manyInputs = () => {
  // One text of 200,000 names serves as ids, names and defaults alike. The proccode has as many
  // %s, so that each argument has its place.
  const names = JSON.stringify(ids(200_000));
  const list = {argumentids: names, argumentnames: names, argumentdefaults: names};
  const mutation = {tagName: 'mutation', children: [], proccode: `x${' %s'.repeat(200_000)}`, warp: 'false', ...list};
  return {
    definition: block('procedures_definition', null, null, {custom_block: [1, 'prototype']}),
    prototype: {...block('procedures_prototype', 'definition', null), shadow: true, mutation}
  };
};
const tooLarge = 'Some scripts of this sprite are too large to be shown';

/** Seconds that the page has worked. On a busy machine it takes longer, but has no more to do. */
async function work(): Promise<number> {
  const {metrics} = await inspector.send('Performance.getMetrics');
  // The value adds up over the life of the page, so only the difference between two readings tells
  // what a step cost.
  return metrics.find(({name}) => name === 'ThreadTime')!.value;
}

// Each took half a minute or more.
it.each<[name: string, project: () => SmallProject, seen: string]>([
  [
    'monitors',
    () => ({variables: variables(5000), monitors: ids(5000).map(id => variableMonitor(id, id, {x: null, y: null}))}),
    'v4999'
  ],
  ['variables', () => ({variables: variables(100_000)}), '99700 more are in the menus of the blocks'],
  [
    'equal costumes',
    () => ({sprites: [{name: 'A', costumes: range(20_000).map(() => ({name: 'c', ...costume}))}]}),
    'A'
  ],
  ['nested blocks', () => ({sprites: [{name: 'A', blocks: {shown, ...nested}}]}), tooLarge],
  ['inputs of one block', () => ({sprites: [{name: 'A', blocks: {shown, ...manyInputs()}}]}), tooLarge]
])('thousands of %s are shown, or said to be too many', async (_, makeProject, seen) => {
  // An earlier test went to the costumes, and the waits below need the blocks on show.
  await page.getByText('Code', {exact: true}).click();
  let start = await work();
  await loadSmallProject(page, {sprites: [{name: 'Small'}]});
  await page.getByText('Small').first().waitFor();
  // The small project sets the measure for this machine. The floor of half a second keeps the
  // limit from getting too tight: after 0.1 seconds of work the limit is 25 times 0.5, or 12.5
  // seconds, and after 1 second it is 25.
  const usual = Math.max(0.5, (await work()) - start);
  start = await work();
  await loadSmallProject(page, makeProject());
  // Being in the document is enough, as the text may lie out of view. 'v4999' is the last of 5000
  // monitors; '99700 more' leaves 300 of the 100,000 variables listed.
  await page.getByText(seen, {exact: false}).first().waitFor({state: 'attached'});
  // The palette must be there too before the time is read, so that its building is counted.
  await page.locator('.blocklyFlyout').getByText('wait until').first().waitFor({state: 'attached'});
  expect((await work()) - start).toBeLessThan(25 * usual);
});
