/*
 * Drives the built editor to test how extensions get in, what they may fetch, and how they are
 * replaced, ordered and removed. The first two tests start an application of their own, while the
 * others open pages of the one build that is started before all tests and closed after them. Most
 * extensions come from one small template. The tests act through the dialogs as a user would and
 * then compare what the page shows with what the virtual machine holds.
 */
import {createServer} from 'node:http';
import type {AddressInfo} from 'node:net';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startApplication} from '../../../src-main/testing/application';
import {block, loadSmallProject, variableMonitor} from '../../testing/small-project';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

/**
 * Source of an extension with a single command, go, whose opcode in a project is the id followed
 * by _go, such as red_go. The code in more runs before the registration. The last line ends in a
 * bare percent sign, on which decodeURIComponent throws, so decoding the source once too often
 * with it fails.
 */
const script = (id: string, more = ''): string => `class Extension {
  getInfo() { return {id: '${id}', name: '${id}', blocks: [{opcode: 'go', blockType: 'command', text: '${id}'}]}; }
  go() {}
}
${more}
Scratch.extensions.register(new Extension()); // 100%`;
/**
 * Loaded extensions by id, in their order, each with the name of the service behind it. The plain
 * object is made inside the page because evaluate hands back serialised data.
 */
const services = (page: Page) => page.evaluate(() => Object.fromEntries(window.vm!.extensionManager._loadedExtensions));
/**
 * Exact, because "Load Custom Extension" is also the beginning of the title of the gallery window.
 */
const dialog = (page: Page, name: string) => page.getByRole('dialog', {name, exact: true});

it('without a network, a gallery adds an extension, explains it and shows its sample', async () => {
  const app = await startApplication({settings: {desktopVersion: '2.1.0', dataVersion: 3}});
  try {
    const page = await app.page('gui.html');
    await page.getByText('Add Extension').click();
    await page.getByPlaceholder('Search extensions').waitFor();
    await page.keyboard.type('clock');
    await page.getByRole('button', {name: 'Clock', exact: true}).click();
    await page.getByRole('img', {name: 'Loaded'}).waitFor();
    await page.getByText('Documentation').click();
    expect(await (await app.page('ov-extensions')).title()).toContain('Clock');
    await page.getByText('Sample project').click();
    // Both windows show gui.html, so the one already known is passed along to tell them apart.
    const sample = await app.page('gui.html', [page]);
    await sample.waitForFunction(() => window.vm?.extensionManager.isExtensionLoaded('oveltclock'));
  } finally {
    await app.stop();
  }
});

it('a site leads what a project names no further than the user allows', async () => {
  const called: string[] = [];
  // The path says what the site does: /302/end answers with status 302 and leads to /end,
  // /307/home leads to the same server under the name localhost, and a path without a number gets
  // 200. The body is usually the path itself, so the text "/end" proves where a request ended up.
  const site = createServer((request, response) => {
    const {url, method, headers} = request;
    called.push(`${method} ${headers.host!.split(':')[0]}${url}`);
    const [, status, target] = /^\/(\d+)\/(.*)/.exec(url!) ?? [];
    // This one redirect lacks the header that lets other origins read an answer.
    const readable = url === '/307/silent' ? {} : {'access-control-allow-origin': '*'};
    // The port is declared further down, which works because this runs only when a request
    // arrives.
    const location = target === 'home' ? `http://localhost:${port}/home` : '/end';
    // A path ending in later gives the script at first and is moved from the second request on.
    // The current request is already in the list, so the count is 1 and then 2.
    const isMoved = status && (target !== 'later' || called.filter(call => call.endsWith(url!)).length > 1);
    const content = url!.endsWith('/later') ? script('later') : url;
    response.writeHead(isMoved ? Number(status) : 200, {...readable, ...(isMoved && {location})}).end(content);
  }).listen(0);
  const {port} = site.address() as AddressInfo;
  const app = await startApplication({settings: {desktopVersion: '2.1.0', dataVersion: 3}});
  try {
    const page = await app.page('gui.html');
    await page.waitForFunction(() => window.vm?.extensionManager.answerTo);
    // What a sandbox tells the page can say other things than its own \`fetch\`.
    const source = `const {postMessage} = MessagePort.prototype;
    MessagePort.prototype.postMessage = function (message, ...more) {
      if (message?.args?.[0]?.cache === 'no-store') delete message.args[0].redirect;
      return postMessage.call(this, message, ...more);
    };
    class Net {
      getInfo() { return {id: 'net', blocks: [{opcode: 'get', blockType: 'reporter'}]}; }
      async get({path, options}) {
        try {
          const answer = await fetch('http://127.0.0.1:${port}' + path, options);
          return [answer.type, answer.redirected, await answer.text()];
        } catch (error) { return error.message; }
      }
    }
    Scratch.extensions.register(new Net());`;
    const get = (path: string, options = {}): Promise<unknown> =>
      page.evaluate(
        async ([text, more]) => {
          const {extensionManager: manager, runtime} = window.vm!;
          manager.securityManager.canFetch = url => new URL(url).hostname === '127.0.0.1';
          await manager.loadExtensionURL(`data:text/javascript,${encodeURIComponent(text)}`);
          return runtime.getOpcodeFunction('net_get')!(more, {} as never);
        },
        [source, {path, options}] as const
      );
    const refusal = expect.stringMatching(/^Permission to fetch http:\/\/localhost:\d+\/home rejected/);
    const post = {method: 'POST', body: 'x'};
    const unread = {mode: 'no-cors'};
    // After a 302 a POST goes on as a GET, after a 307 it stays a POST. The list of calls below
    // checks both.
    expect(await get('/302/end', post)).toEqual(['cors', true, '/end']);
    expect(await get('/307/end', post)).toEqual(['cors', true, '/end']);
    // The redirect itself may not be read, but /end may, and its answer is the one that counts.
    expect(await get('/307/silent', unread)).toEqual(['cors', true, '/end']);
    expect(await get('/302/home')).toEqual(refusal);
    expect(await get('/302/home', unread)).toEqual(refusal);
    // The patched postMessage takes no-store as its sign to drop redirect from the message, so
    // this refusal cannot depend on the sandbox sending that option.
    expect(await get('/307/home', {...post, cache: 'no-store'})).toEqual(refusal);
    // Taking the entries out empties the list for the next part. None names localhost, so each
    // refused request ended at its first hop.
    expect(called.splice(0)).toEqual([
      ...['POST 127.0.0.1/302/end', 'GET 127.0.0.1/end', 'POST 127.0.0.1/307/end', 'POST 127.0.0.1/end'],
      ...['GET 127.0.0.1/307/silent', 'GET 127.0.0.1/end', 'GET 127.0.0.1/302/home', 'GET 127.0.0.1/302/home'],
      'POST 127.0.0.1/307/home'
    ]);

    // Scripts of extensions, of which copies are uploaded later, blocks, and extensions in the page.
    const others = await page.evaluate(async web => {
      const {extensionManager: manager, runtime} = window.vm!;
      // Turns both outcomes into values that can be compared. String puts the name of the error
      // before its message, which is why the pattern for these refusals is not tied to the
      // beginning, unlike the one above.
      const attempt = (work: Promise<unknown>) => work.then(value => value ?? 'done', String);
      const mode = manager.securityManager.getSandboxMode;
      const answers = [await attempt(manager.loadExtensionURL(`${web}/302/home`))];
      // Swapped for a single load, so that the same refusal is tested for an extension in the
      // page; the loads before and after use the original mode.
      manager.securityManager.getSandboxMode = () => 'unsandboxed';
      answers.push(await attempt(manager.loadExtensionURL(`${web}/301/home`)));
      manager.securityManager.getSandboxMode = mode;
      // This first request gets the script. If getSource asked the site again, it would be led to
      // /end and return "/end" in place of the script.
      await manager.loadExtensionURL(`${web}/302/later`);
      answers.push(await attempt(manager.getSource(`${web}/302/later`)));
      const set = runtime.getOpcodeFunction('assets_set')!;
      // The refused address must leave no asset behind, while the next one, with a blank before
      // it, is followed to its end. That is why the list holds "b /end" alone.
      await set({ASSET: 'a', VALUE: `${web}/302/home`, FORMAT: 'url'}, {} as never);
      await set({ASSET: 'b', VALUE: ` ${web}/302/end`, FORMAT: 'url'}, {} as never);
      answers.push(runtime.assetManager.assets.map(({name, asset}) => `${name} ${asset.decodeText()}`));
      // Hash of the body of /end, in the base64 form that integrity takes. It can match only the
      // final answer, since the body of the redirect is "/301/end".
      const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode('/end')));
      const integrity = `sha256-${btoa(String.fromCharCode(...digest))}`;
      answers.push(await attempt(manager.fetch(`${web}/301/end`, {integrity}).then(answer => answer.text())));
      // The tab is stripped when the address is parsed, so this still leads to localhost and has
      // to be refused.
      return [...answers, await attempt(manager.fetch(`\t${web}/307/home`, {method: 'POST', body: 'x'}))];
    }, `http://127.0.0.1:${port}`);
    const refused = expect.stringMatching(/Permission to fetch http:\/\/localhost:\d+\/home rejected/);
    expect(others).toEqual([refused, refused, script('later'), ['b /end'], '/end', refused]);
    expect(called.filter(call => call.includes('localhost'))).toEqual([]);

    // The wallpaper of its theme.
    called.length = 0;
    // Sets the theme among the options of the project and announces a load, after which the editor
    // offers to apply it.
    await page.evaluate(url => {
      const {runtime} = window.vm!;
      const data = {accent: 'red', gui: 'light', blocks: 'three', wallpaper: {url, opacity: 1, darkness: 0}};
      runtime._storedProjectOptions = {oveltTheme: {version: 1, kind: 'standard', data}};
      runtime.emit('PROJECT_LOADED');
    }, `http://127.0.0.1:${port}/302/home`);
    await page.getByRole('button', {name: 'Apply theme'}).click();
    await dialog(page, 'Custom Theme').getByRole('button', {name: 'OK', exact: true}).click();
    await expect
      .poll(() => page.evaluate(() => window.ReduxStore!.getState().scratchGui.theme.theme.accent))
      .toBe('red');
    // The theme takes effect although the redirect of its wallpaper is not followed: the first hop
    // is the only request.
    expect(called).toEqual(['GET 127.0.0.1/302/home']);
  } finally {
    await app.stop();
    site.close();
  }
});

it('extensions of the user come from text and files; one that fails changes nothing', async () => {
  const page = await built.open();
  await page.keyboard.press('Control+.');
  await page.getByRole('button', {name: 'Custom Extension', exact: true}).click();
  const custom = dialog(page, 'Load Custom Extension');
  await custom.getByRole('button', {name: 'Text'}).click();
  const text = custom.getByRole('textbox');
  // Throws while it runs, before anything is registered. The text has to stay in the window
  // afterwards.
  await text.fill('throw new Error("broken on purpose")');
  await custom.getByRole('button', {name: 'Load', exact: true}).click();
  await page.getByText('broken on purpose', {exact: false}).last().waitFor();
  await page.getByRole('button', {name: 'OK', exact: true}).click();
  expect([await services(page), await text.inputValue()]).toEqual([{}, 'throw new Error("broken on purpose")']);

  await text.fill(
    script('pasted', 'window.access = Scratch.gui; Scratch.gui.wm.createWindow({title: "From the extension"}).show();')
  );
  // The pasted code uses Scratch.gui, which extensions find only when they run in the page.
  await custom.getByText('Run without sandbox').click();
  await custom.getByRole('button', {name: 'Load', exact: true}).click();
  await custom.waitFor({state: 'detached'});
  await dialog(page, 'From the extension').waitFor();
  expect(
    await page.evaluate(async () => {
      // Awaiting git must give git itself: its proxy makes an operation of each string name except
      // then, which await would otherwise call. The operations are kept in a map, so asking for
      // log twice gives the same function.
      const {getBlockly, getBlocklyEagerly, git} = (window as any).access;
      return [(await getBlockly()) === (await getBlocklyEagerly()), (await git) === git, git.log === git.log];
    })
  ).toEqual([true, true, true]);

  await page.getByRole('button', {name: 'Custom Extension', exact: true}).click();
  await custom.getByRole('button', {name: 'Files'}).click();
  // The wait begins before the click, because an event fired between the two would be missed.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    custom.getByText('No files selected.').click()
  ]);
  await chooser.setFiles(
    ['one', 'two'].map(name => ({name: `${name}.js`, mimeType: 'text/javascript', buffer: Buffer.from(script(name))}))
  );
  await custom.getByRole('button', {name: 'Load', exact: true}).click();
  await custom.waitFor({state: 'detached'});
  const [inPage, inSandbox] = [/^unsandboxed/, /^sandboxed/].map(form => expect.stringMatching(form));
  // Running without the sandbox was chosen for the pasted extension only. It does not carry over
  // to the next window, so both files are sandboxed.
  expect(await services(page)).toEqual({pasted: inPage, one: inSandbox, two: inSandbox});
  await page.close();
});

it("an extension of one's own arrives late, is changed and loaded again, and no block is lost", async () => {
  // What the site serves at the moment. Assigning a new text publishes a new version at the same
  // address.
  let now = 'throw new Error("not yet")';
  const site = createServer((_, response) => {
    // Lets the browser reuse an answer for 600 seconds, so a reload that relied on its cache would
    // bring back the old version.
    response.writeHead(200, {'access-control-allow-origin': '*', 'cache-control': 'max-age=600'}).end(now);
  }).listen(0);
  const url = `http://localhost:${(site.address() as AddressInfo).port}/own.js`;
  const page = await built.open();
  // The project uses own_go in a script and in a monitor before any extension provides it. The
  // block hide hangs below own, and other stands apart.
  await loadSmallProject(page, {
    monitors: [{...variableMonitor('m', ''), opcode: 'own_go', params: {}}],
    sprites: [
      {
        name: 'Cat',
        blocks: {
          own: block('own_go', null, 'hide'),
          hide: block('looks_hide', 'own', null),
          other: {...block('looks_show', null, null), x: 200, y: 200}
        }
      }
    ]
  });
  const text = () =>
    page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().getBlockById('own')?.toString());
  /** Of a script that runs all the time, too. */
  const answer = (): Promise<unknown> =>
    page.evaluate(async () => {
      const now = window.vm!.runtime.getOpcodeFunction('own_go')!;
      // Taken at the first call, when "second" is loaded, and kept through the later replacements.
      // It has to answer like the current function; if the two differ, both answers come back as
      // an array and the comparison with a single name fails.
      const held: typeof now = ((window as any).held ??= now);
      const answers = [await now({}, {} as never), await held({}, {} as never)];
      return answers[0] === answers[1] ? answers[0] : answers;
    });
  // For "third", the block reads third and go returns "third", so both the drawn block and the
  // running code tell which version is in use.
  const version = (name: string): string =>
    script('own').replace("text: 'own'", `text: '${name}'`).replace('go() {}', `go() { return '${name}'; }`);
  const load = async (isUnsandboxed = false): Promise<void> => {
    // After a load that failed or was cancelled the window may still be open, and is then used
    // again.
    if (!(await dialog(page, 'Load Custom Extension').count()))
      await page.getByRole('button', {name: 'Custom Extension', exact: true}).click();
    const custom = dialog(page, 'Load Custom Extension');
    await custom.getByRole('textbox').fill(url);
    // A click toggles the choice, so this relies on a newly opened window, where the sandbox is
    // on.
    if (isUnsandboxed) await custom.getByText('Run without sandbox').click();
    await custom.getByRole('button', {name: 'Load', exact: true}).click();
  };
  const replace = (name: string) =>
    dialog(page, 'Replace the extension?').getByRole('button', {name, exact: true}).click();

  await page.keyboard.press('Control+.');
  now = version('first');
  // Nothing with this id is loaded yet, so no question about replacing has to be answered.
  await load();
  await dialog(page, 'Load Custom Extension').waitFor({state: 'detached'});
  await expect.poll(text).toBe('first');
  // Goes from sandbox to sandbox, then from sandbox to page, then from page to page.
  for (const [name, isUnsandboxed] of [
    ['second', false],
    ['third', true],
    ['fourth', true]
  ] as const) {
    now = version(name);
    await load(isUnsandboxed);
    await replace('Replace');
    await dialog(page, 'Load Custom Extension').waitFor({state: 'detached'});
    await expect.poll(text).toBe(name);
    await page.locator('.monitor-overlay').getByText(`own: ${name}`).waitFor();
    expect(await answer()).toBe(name);
  }
  // Neither a version that throws nor a replacement that is cancelled may change anything about
  // the fourth.
  now = 'throw new Error("broken on purpose")';
  await load();
  await page.getByText('broken on purpose', {exact: false}).last().waitFor();
  await page.getByRole('button', {name: 'OK', exact: true}).click();
  now = version('fifth');
  await load();
  await replace('Cancel');
  expect([await answer(), await text(), Object.keys(await services(page))]).toEqual(['fourth', 'fourth', ['own']]);

  // As a reporter, the block no longer shows what is below it, which stays when the block is deleted.
  now = version('sixth').replace("'command'", "'reporter'");
  await load();
  await replace('Replace');
  await expect.poll(text).toBe('sixth');
  // Pairs of the top block of each script and the block below it, as the virtual machine has them.
  const scripts = (): Promise<unknown> =>
    page.evaluate(() => {
      const {blocks} = window.vm!.editingTarget!;
      return blocks.getScripts().map(id => [id, blocks.getNextBlock(id)]);
    });
  // Moving an unrelated block sends a change from the workspace to the virtual machine. Waiting
  // until y has gone from 200 to 300 makes sure that it has arrived before the link from own to
  // hide is checked.
  await page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().getBlockById('other').moveBy(0, 100));
  await expect.poll(() => page.evaluate(() => window.vm!.editingTarget!.blocks.getBlock('other')!.y)).toBe(300);
  expect(await scripts()).toEqual([
    ['own', 'hide'],
    ['other', null]
  ]);
  // Only own goes away; hide becomes a script of its own.
  await page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().getBlockById('own').dispose());
  await expect.poll(scripts).toEqual([
    ['other', null],
    ['hide', null]
  ]);
  await page.close();
  site.close();
});

it("a stranger's project asks for each extension; they are ordered and removed in the manager", async () => {
  const page = await built.open();
  const names = ['red', 'green', 'blue'];
  await page.evaluate(
    ([json, urls]) => {
      const project = JSON.parse(window.vm!.toJSON());
      project.targets[0].blocks = JSON.parse(json);
      Object.assign(project, {extensions: Object.keys(urls), extensionURLs: urls});
      // Not awaited, because loading goes on only with the answers given below, and evaluate would
      // wait for it.
      void window.vm!.loadProject(JSON.stringify(project));
    },
    [
      JSON.stringify({
        flag: block('event_whenflagclicked', null, 'red'),
        red: block('red_go', 'flag', 'green'),
        green: block('green_go', 'red', 'blue'),
        blue: block('blue_go', 'green', 'wait'),
        wait: block('control_wait', 'blue', null, {DURATION: [1, [5, '1']]})
      }),
      Object.fromEntries(names.map(id => [id, `data:text/javascript,${encodeURIComponent(script(id))}`]))
    ] as const
  );
  const prompt = dialog(page, 'Extension Security');
  for (const [name, answer] of [
    ['red', 'Run extension'],
    ['green', "Don't run"],
    ['blue', 'Run extension']
  ]) {
    // The three questions share one title, so the source shown tells which of them is up. Without
    // the wait, a click could hit the question before.
    await page.waitForFunction(id => document.querySelector('textarea')?.value.includes(`id: '${id}'`), name);
    await prompt.getByRole('button', {name: answer}).click();
  }
  await page.getByText('not allowed to run: green').waitFor();
  // Follows the links from the hat block until there is no next one, in the project as it would be
  // saved.
  const stack = () =>
    page.evaluate(() => {
      const {blocks} = JSON.parse(window.vm!.toJSON()).targets[0];
      const opcodes = [];
      for (let id = 'flag'; id; id = blocks[id].next) opcodes.push(blocks[id].opcode);
      return opcodes;
    });
  // The block of the refused extension keeps its place between the others.
  expect(await stack()).toEqual(['event_whenflagclicked', 'red_go', 'green_go', 'blue_go', 'control_wait']);

  await page.keyboard.press('Control+Shift+E');
  const manager = dialog(page, 'Extension Manager');
  const rows = manager.locator('tbody tr');
  const order = async () => Object.keys(await services(page));
  // Two extensions were loaded, so there are two rows. Dragging the second onto the first gives
  // blue, red, and the arrow key then moves blue back down.
  await rows.nth(1).dragTo(rows.nth(0));
  await expect.poll(order).toEqual(['blue', 'red']);
  await manager.getByRole('button', {name: /^blue: Drag/}).press('ArrowDown');
  await expect.poll(order).toEqual(['red', 'blue']);
  const remove = manager.getByRole('button', {name: 'Remove extension: red'});
  await remove.press('Enter');
  const question = dialog(page, 'Remove extensions?');
  await question.getByRole('button', {name: 'No, keep them'}).press('Enter');
  // Whoever works by keyboard goes on where the question came up.
  await expect.poll(() => remove.evaluate(button => button === document.activeElement)).toBe(true);
  await remove.press('Enter');
  await question.getByRole('button', {name: 'Yes, remove'}).press('Enter');
  await rows.nth(1).waitFor({state: 'detached'});
  const points = (): Promise<number> =>
    page.evaluate(async () => {
      // Opening a database that does not exist would create it, so its presence is checked first.
      if (!(await indexedDB.databases()).some(({name}) => name === 'ZP_RestorePoints')) return 0;
      return new Promise(resolve => {
        indexedDB.open('ZP_RestorePoints').onsuccess = ({target}) => {
          const {result} = target as IDBOpenDBRequest;
          const count = result.transaction('meta').objectStore('meta').count();
          count.onsuccess = () => resolve(count.result);
          // A transaction that has begun still finishes after this call, so the count arrives, and
          // no open connection stays behind to block an upgrade.
          result.close();
        };
      });
    });
  await expect.poll(points).toBe(1);
  // Removing red took its block out and joined the neighbours, so the hat block now leads to
  // green_go. That one stays, although its extension was never loaded.
  expect(await stack()).toEqual(['event_whenflagclicked', 'green_go', 'blue_go', 'control_wait']);
  await page.close();
});
