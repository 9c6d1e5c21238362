/*
 * Drives the built page in a real browser to check what happens when one project replaces another:
 * the address, restore points, warnings and permissions. The tests share one built page server and
 * open pages of their own. Most replace the project by dropping a changed copy of the shown one,
 * then wait for the document's title, since that tells when the new project has arrived.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {defaultProject} from '../../storage/default-project';
import {startBuiltPage, type BuiltPage} from '../testing/built-page';

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

/** Drops the shown project on the page, with other facts in it. */
const openChanged = (page: Page, change: object) =>
  page.evaluate(facts => {
    const dataTransfer = new DataTransfer();
    // The shown project's JSON is the base, and a given fact replaces the top-level one of the
    // same name as a whole. The file name makes the title "Other", which the tests wait for.
    dataTransfer.items.add(new File([JSON.stringify({...JSON.parse(window.vm!.toJSON()), ...facts})], 'Other.sb3'));
    document.body.dispatchEvent(new DragEvent('drop', {dataTransfer, bubbles: true, cancelable: true}));
  }, change);

it("the page's address may name a project, until another one is opened", async () => {
  // Texts made from message ids mark this project, so a costume name with "text of" proves that it
  // came from the address and is not the usual default.
  const project = defaultProject(({id}) => `text of ${id}`);
  const address = `data:application/json,${encodeURIComponent(JSON.stringify(project))}`;
  const page = await built.open({query: `?locale=en&project_url=${encodeURIComponent(address)}`});
  expect(await page.evaluate(() => window.vm!.runtime.getTargetForStage()!.getCostumes()[0].name)).toContain('text of');
  expect(page.url()).toContain('project_url');
  await openChanged(page, {});
  await page.waitForFunction(() => document.title === 'Other');
  // The parameter that named the project is gone, while the language stays.
  expect(page.url()).toMatch(/\?locale=en$/);
  await page.close();
});

it('restore points follow changes, one for many', async () => {
  const page = await built.open({before: () => localStorage.setItem('zp:restore-point-interval', '4000')});
  const edit = (times: number) =>
    page.evaluate(count => {
      // Ten changes in a row have to end up in a single restore point.
      for (let i = 0; i < count; i++) window.vm!.runtime.emitProjectChanged();
    }, times);
  await edit(10);
  await page.getByText('Access restore points in').waitFor();
  await page.keyboard.press('Control+Shift+p');
  await page.getByText('1 restore point').waitFor();
  await edit(1);
  await page.getByText('2 restore points').waitFor();
  await page.getByRole('button', {name: 'Automatic restore points'}).click();
  await page.getByRole('menuitemradio', {name: 'Never'}).click();
  await edit(1);
  // That no point is made cannot be waited for, so this outlasts the interval of 4000 set above;
  // the count must still be 2 afterwards.
  await page.waitForTimeout(5000);
  await page.getByText('2 restore points').waitFor();
  await page.getByText('Automatic restore points are off.').waitFor();
  await page.close();
});

it('a project comes back under its own name, not under that of its restore point', async () => {
  const page = await built.open();
  await openChanged(page, {});
  await page.waitForFunction(() => document.title === 'Other');
  await page.evaluate(() => {
    const data = new TextEncoder().encode(window.vm!.toJSON());
    // The page posts to itself, which takes the same way as a request from another window.
    postMessage({type: 'LOAD_SB3', data, title: 'Guest'}, '*');
  });
  await page.waitForFunction(() => document.title === 'Guest');
  await page.keyboard.press('Control+Shift+p');
  // The row bears the label that the loader gave to the point, but restoring has to bring back the
  // project's title.
  await page.getByRole('row', {name: 'Before external load'}).getByRole('button', {name: 'Restore'}).click();
  await page.waitForFunction(() => document.title === 'Other');
  await page.close();
});

it('the point that a window shows stays until somebody deletes it, and then counts as work', async () => {
  // Both pages belong to one context and so share their storage; that is how the second can delete
  // the points of the first.
  const context = await built.browser.newContext({viewport: {width: 1280, height: 800}});
  const open = async (): Promise<Page> => {
    const page = await context.newPage();
    await page.goto(built.url);
    await page.getByRole('button', {name: 'Sprite1', exact: true}).waitFor();
    return page;
  };
  const [page, other] = [await open(), await open()];
  // Target 0 is the stage, so 1 is the first sprite.
  const rename = (name: string) =>
    page.evaluate(given => window.vm!.renameSprite(window.vm!.runtime.targets[1].id, given), name);
  const points = page.getByRole('row', {name: 'Other'});
  const isShown = (name: string) => page.getByRole('button', {name, exact: true}).waitFor();
  await openChanged(page, {});
  await page.waitForFunction(() => document.title === 'Other');
  // Each round changes the project and replaces it, which leaves a restore point of the replaced
  // one: four rounds, four points, from "First" to "Fourth".
  for (const name of ['First', 'Second', 'Third', 'Fourth']) {
    await rename(name);
    await openChanged(page, {});
    await page.getByRole('button', {name: 'OK', exact: true}).press('Enter');
    // The next rename must fall on the new project and count as a fresh change, so the flag has to
    // be down first.
    await page.waitForFunction(() => !window.ReduxStore!.getState().scratchGui.projectChanged);
  }
  await rename('Fifth');
  await page.keyboard.press('Control+Shift+p');
  await expect.poll(() => points.count()).toBe(4);
  // The newest point stands first, so the last row is the one with "First".
  await points.last().getByRole('button', {name: 'Restore'}).click();
  await page.getByRole('button', {name: 'OK', exact: true}).press('Enter');
  await isShown('First');
  await page.keyboard.press('Control+Shift+p');
  // Restoring replaced the unsaved "Fifth", which became a point too: 4 + 1, with the oldest still
  // among them.
  await expect.poll(() => points.count()).toBe(5);
  await page.keyboard.press('Escape');

  await other.keyboard.press('Control+Shift+p');
  await other.getByRole('button', {name: 'Delete all'}).click();
  await other.getByRole('button', {name: 'Delete', exact: true}).last().click();
  await other.getByText('No restore points yet').waitFor();
  // Nothing was edited since the restore, but the point that held this project is deleted, so
  // replacing it has to ask.
  await openChanged(page, {});
  await page.getByText('Replace contents of the current project?').waitFor();
  await page.getByRole('button', {name: 'Cancel', exact: true}).press('Enter');
  await isShown('First');
  await context.close();
});

it('a project of another program waits until the user has read that', async () => {
  const page = await built.open();
  await openChanged(page, {meta: {semver: '3.0.0', platform: {name: 'Elsewhere', url: 'https://elsewhere.test'}}});
  await page.getByText('Elsewhere (https://elsewhere.test)').waitFor();
  // Escape must not get past the warning; the button stays and the title is still that of the
  // first project.
  await page.keyboard.press('Escape');
  const agree = page.getByRole('button', {name: 'I understand'});
  expect(await agree.isDisabled()).toBe(true);
  expect(await page.title()).toBe('Project');
  // Playwright waits until the button is enabled before it clicks.
  await agree.click();
  await page.waitForFunction(() => document.title === 'Other');
  await page.close();
});

it('a project of another program also opens when its warning cannot be fetched', async () => {
  const page = await built.open();
  // Makes the import of the warning's code fail, as a lost connection would.
  await page.route(/platform-warning.*\.js/, route => route.abort());
  await openChanged(page, {meta: {semver: '3.0.0', platform: {name: 'Elsewhere', url: 'https://elsewhere.test'}}});
  await page.waitForFunction(() => document.title === 'Other');
  await page.close();
});

it('says which extensions a project has to do without, and why a file does not open', async () => {
  const page = await built.open();
  // The part of the opcode before the underscore names the extension that cannot be found.
  const monitor = {
    id: 'm',
    mode: 'default',
    opcode: 'nowhere_fact',
    params: {},
    spriteName: null,
    value: 0,
    width: 0,
    height: 0,
    x: 0,
    y: 0,
    visible: true
  };
  await openChanged(page, {extensions: ['nowhere'], monitors: [monitor]});
  await page.getByText('could not be loaded: nowhere (Unknown extension: nowhere).').waitFor();
  // A number where the list of targets belongs makes the file impossible to open.
  await openChanged(page, {targets: 5});
  expect(await page.getByRole('textbox', {name: 'Could not load project:'}).inputValue()).toContain('User-Agent: ');
  await page.close();
});

it("a stranger's blocks run no code in the page, however they name the extension or come here", async () => {
  const page = await built.open();
  // If this block ever runs, it leaves a mark on window that the checks below look for.
  const block = {
    opcode: 'patching_jscommand',
    next: null,
    parent: 'h',
    inputs: {ARG1: [1, [10, 'window.isHacked = true']]},
    fields: {},
    mutation: {tagName: 'mutation', children: [], itemcount: '1'}
  };
  const hat = {
    opcode: 'event_whenflagclicked',
    next: 'b',
    parent: null,
    inputs: {},
    fields: {},
    topLevel: true,
    x: 0,
    y: 0
  };
  const targets = await page.evaluate(() => JSON.parse(window.vm!.toJSON()).targets);
  // The hat leads to the block, and a second hat belongs to extension "x", whose address is also
  // "patching", so the same extension is asked for under two names.
  targets[1].blocks = {h: hat, b: block, x: {...hat, opcode: 'x_y', next: null}};
  const refuse = () => page.getByRole('button', {name: "Don't run"}).click();
  await openChanged(page, {
    targets,
    extensions: ['x', 'patching'],
    extensionURLs: {x: 'patching', patching: 'patching'}
  });
  await refuse();
  await page.getByText('not allowed to run: patching').waitFor();
  // Starts the project and gives its scripts 200 ms to leave the mark, then also counts the
  // scripts of the edited target.
  const run = () =>
    page.evaluate(async () => {
      window.vm!.greenFlag();
      await new Promise(resolve => setTimeout(resolve, 200));
      return {isHacked: 'isHacked' in window, scripts: window.vm!.editingTarget!.blocks.getScripts().length};
    });
  // Both hats are still there after the refusal, but the code has not run.
  expect(await run()).toEqual({isHacked: false, scripts: 2});

  // The user's own choice of the extension asks again after the refusal, and lets no others in.
  const choice = page.evaluate(async () => {
    const {vm} = window as Required<typeof window>;
    // Removes the stranger's blocks before the extension gets full access, as they could run with
    // it.
    vm.deleteSprite(vm.runtime.targets[1].id);
    await vm.extensionManager.loadExtensionURL('patching', {isChosen: true});
  });
  await page.getByRole('button', {name: 'Run with full access'}).click();
  await choice;
  const paste = (text: string) =>
    page.evaluate(async copied => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/plain', copied);
      document.dispatchEvent(new ClipboardEvent('paste', {clipboardData, bubbles: true, cancelable: true}));
      await new Promise(resolve => setTimeout(resolve, 300));
    }, text);
  const script = (inner: string): string =>
    `<!--ovelt--><block type="event_whenflagclicked"><next>${inner}</next></block>`;
  await paste(
    script(
      '<block type="patching_jscommand"><mutation itemcount="1"/><value name="ARG1"><shadow type="text">' +
        '<field name="TEXT">window.isHacked = true</field></shadow></value></block>'
    )
  );
  // Access granted to the user's own choice does not extend to pasted blocks, so these ask anew.
  await refuse();
  // The catch turns a rejection into text, which lets the test read the reason outside the page.
  const add = page.evaluate(sprite => window.vm!.addSprite(JSON.stringify(sprite)).catch(String), targets[1]);
  await refuse();
  expect(await add).toContain('Permission');
  expect(await run()).toEqual({isHacked: false, scripts: 0});
  // An ordinary block does get in, which shows that pasting works and that the count of 0 came
  // from the refusals.
  await paste(script('<block type="motion_ifonedgebounce"/>'));
  expect(await run()).toEqual({isHacked: false, scripts: 1});
  await page.close();
});
