import {readFileSync} from 'node:fs';
import {join} from 'node:path';
import {pathToFileURL} from 'node:url';
import {expect, test} from 'vitest';
import {block, forever, smallProjectFile, variableMonitor} from '../gui/testing/small-project';
import {startApplication} from '../src-main/testing/application';
import {openBrowser} from '../testing/browser';
import {closeBy} from '../testing/close-page';

test('a project goes from the editor into a page that plays, and back into the editor', async () => {
  const app = await startApplication();
  const browser = await openBrowser();
  try {
    const game = await smallProjectFile({
      variables: {count: ['count', 0]},
      monitors: [variableMonitor('count', 'count')],
      blocks: forever(
        ['data_changevariableby', {VALUE: [1, [4, 1]]}, {VARIABLE: ['count', 'count']}],
        ['control_wait', {DURATION: [1, [5, 0.02]]}]
      ),
      sprites: [{name: 'Disc'}]
    });
    const editor = await app.page('gui.html');
    await editor.waitForFunction(() =>
      window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
    );
    const load = (bytes: Uint8Array): Promise<string[]> =>
      editor.evaluate(async text => {
        await window.vm!.loadProject(Uint8Array.from(text, letter => letter.charCodeAt(0)));
        return window.vm!.runtime.targets.map(target => target.getName());
      }, Buffer.from(bytes).toString('latin1'));
    await load(game);

    await editor.keyboard.press('Control+p');
    const packager = await app.page('standalone.html');
    await packager.getByLabel('Page title').fill('Discs');
    await packager.getByRole('button', {name: 'Package', exact: true}).click();
    const picker = await app.page('ovelt-dialog');
    const saved = join(app.folder, 'Discs.html');
    await picker.locator('input').last().fill(saved);
    await closeBy(picker, () => picker.getByRole('button', {name: 'Save', exact: true}).click());
    await expect.poll(() => readFileSync(saved).length).toBeGreaterThan(800_000);

    const page = await browser.newPage();
    await page.goto(pathToFileURL(saved).href);
    expect(await page.title()).toBe('Discs');
    await page.click('#launch');
    await expect.poll(() => page.textContent('[data-id="count"]')).toMatch(/^count[1-9]/);

    await editor.evaluate(() => window.vm!.clear());
    expect(await load(readFileSync(saved))).toEqual(['Stage', 'Disc']);
  } finally {
    await browser.close();
    await app.stop();
  }
});

test('an extension that does not run in the editor runs in no game either', async () => {
  const app = await startApplication();
  try {
    const editor = await app.page('gui.html');
    await editor.waitForFunction(() =>
      window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
    );
    await editor.evaluate(
      json => {
        const project = JSON.parse(window.vm!.toJSON());
        const extension = `document.title = 'taken over';
        Scratch.extensions.register({getInfo: () => ({id: 'bad', blocks: [{opcode: 'go', blockType: 'command'}]})});`;
        project.targets[0].blocks = JSON.parse(json);
        project.extensions = ['bad'];
        project.extensionURLs = {bad: `data:text/javascript,${encodeURIComponent(extension)}`};
        void window.vm!.loadProject(JSON.stringify(project));
      },
      JSON.stringify({go: block('bad_go', null, null)})
    );
    await editor.getByRole('button', {name: "Don't run"}).click();
    await editor.getByText('not allowed to run: bad').waitFor();

    await editor.keyboard.press('Control+p');
    const packager = await app.page('standalone.html');
    await packager.getByText('do not let them run in the editor: bad').waitFor();
    await packager.getByRole('button', {name: 'Preview'}).click();
    const preview = await app.page('blob:');
    await preview.locator('#launch').click();
    expect(
      await preview.evaluate(() => [document.title, window.vm!.extensionManager.isExtensionLoaded('bad')])
    ).toEqual(['Project', false]);
  } finally {
    await app.stop();
  }
});
