/*
 * Drives the whole application the way its user would, with one application for each test, stopped
 * in `finally` even when a check fails. A test waits until the editor's loading state starts with
 * SHOWING, puts a project into its `vm`, and opens the packager with Control+P. From there the
 * project goes on into a saved page or a preview, which is a `blob:` page of the application. What
 * the tests compare at the end comes from that last page, from the editor that reads the saved
 * page, or from the requests that reached a local server.
 */
import {readFileSync} from 'node:fs';
import {createServer} from 'node:http';
import type {AddressInfo} from 'node:net';
import {join} from 'node:path';
import {pathToFileURL} from 'node:url';
import {expect, test} from 'vitest';
import {block, forever, loadSmallProject, smallProjectFile, variableMonitor} from '../gui/testing/small-project';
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
    // Arguments of `evaluate` travel to the page in serialized form, so the bytes go as latin1
    // text with one letter each, and `charCodeAt` restores them: byte 200 becomes "È" and then 200
    // again. The result is the names of the loaded targets.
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
    // The dialog may close before the file is written. `expect.poll` asks again while reading
    // throws or the file is still too short.
    await expect.poll(() => readFileSync(saved).length).toBeGreaterThan(800_000);

    const page = await browser.newPage();
    await page.goto(pathToFileURL(saved).href);
    expect(await page.title()).toBe('Discs');
    await page.click('#launch');
    // The monitor shows its label followed by the value, and the variable starts at 0. "count0"
    // does not match and "count12" does, so a match proves that the loop has run.
    await expect.poll(() => page.textContent('[data-id="count"]')).toMatch(/^count[1-9]/);

    // Emptied first, so that the names below can only come from the project inside the saved page,
    // not from the one loaded at the start.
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
        // The script leaves a trace wherever it runs: the title of that document. The last check
        // relies on it.
        const extension = `document.title = 'taken over';
        Scratch.extensions.register({getInfo: () => ({id: 'bad', blocks: [{opcode: 'go', blockType: 'command'}]})});`;
        // The block's opcode starts with the extension's id, so the project really uses `bad` and
        // does not merely list it.
        project.targets[0].blocks = JSON.parse(json);
        project.extensions = ['bad'];
        project.extensionURLs = {bad: `data:text/javascript,${encodeURIComponent(extension)}`};
        // Not awaited, because loading raises the question that the test answers next. Waiting
        // here would keep it from ever reaching the button.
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
    // The title is still the project's own, and the player's `vm` does not know the extension
    // either, although the project names it and has a block of it.
    expect(
      await preview.evaluate(() => [document.title, window.vm!.extensionManager.isExtensionLoaded('bad')])
    ).toEqual(['Project', false]);
  } finally {
    await app.stop();
  }
});

test('the site of an extension leads the packager no further than its user allows', async () => {
  const called: string[] = [];
  let home = '';
  // While `home` is empty, every request gets the script itself. Once it is set, `/own.js` answers
  // 302 and leads to `/home`, which still delivers the script.
  const site = createServer(({url, headers}, response) => {
    called.push(headers.host!.split(':')[0] + url);
    response.writeHead(home && url === '/own.js' ? 302 : 200, {'access-control-allow-origin': '*', location: home});
    response.end(
      "Scratch.extensions.register({getInfo: () => ({id: 'own', blocks: [{opcode: 'go', blockType: 'command'}]})});"
    );
  }).listen(0);
  const {port} = site.address() as AddressInfo;
  const app = await startApplication();
  try {
    const editor = await app.page('gui.html');
    await editor.waitForFunction(() =>
      window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
    );
    const url = `http://127.0.0.1:${port}/own.js`;
    await loadSmallProject(editor, {sprites: [{name: 'Disc', blocks: {go: block('own_go', null, null)}}]});
    await editor.evaluate(address => window.vm!.extensionManager.loadExtensionURL(address), url);
    // Set only after the editor has loaded the extension without a detour, so the packager is the
    // first to be led on. The list is emptied as well, to leave out the editor's requests.
    home = `http://localhost:${port}/home`;
    called.length = 0;
    await editor.keyboard.press('Control+p');
    const packager = await app.page('standalone.html');
    // After "Cancel" the second address must not be asked, yet the preview still appears, with a
    // note that the script was not copied. After "OK" both are asked and the note is gone.
    for (const [answer, then] of [
      ['Cancel', ['127.0.0.1/own.js']],
      ['OK', ['127.0.0.1/own.js', 'localhost/home']]
    ] as const) {
      // A click so soon after the answer would count as the second one of a double click.
      await packager.getByRole('button', {name: 'Preview'}).press('Enter');
      const question = await app.page('ovelt-dialog');
      await question.getByText(`leads on to ${home}.`).waitFor();
      await closeBy(question, () => question.getByRole('button', {name: answer, exact: true}).click());
      await packager.getByText('Project.html').waitFor();
      const preview = await app.page('blob:');
      // Closed before the next round, which looks for a `blob:` page again and must not find this
      // one.
      await closeBy(preview, () => preview.close());
      // `splice(0)` hands over the requests and empties the list for the next round.
      expect(called.splice(0)).toEqual(then);
      expect(await packager.getByText('Not copied into the package').count()).toBe(answer === 'OK' ? 0 : 1);
    }
  } finally {
    await app.stop();
    site.close();
  }
});
