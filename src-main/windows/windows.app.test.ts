/*
 * Runs the whole application against a small local web server and checks its windows from the
 * outside, through their pages and the settings file. The tests share one application and one
 * editor page, which the first test fetches, so they depend on their order and cannot run singly.
 * Settings changed by one test stay for the next. The last test closes the editor and ends the
 * program, so anything that needs either belongs before it.
 */
import {readFileSync} from 'node:fs';
import {createServer, type Server} from 'node:http';
import type {AddressInfo} from 'node:net';
import {join} from 'node:path';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import type {AddressName} from '../../common/addresses';
import costumes from '../../static/library/costumes.json';
import {closeBy} from '../../testing/close-page';
import {startApplication, type Application} from '../testing/application';

const editorPage = readFileSync(new URL('../testing/plain-page.html', import.meta.url), 'utf8');
let site: Server;
let desktopSite: string;
let app: Application;
let editor: Page;

beforeAll(async () => {
  const versions = {latest: '2.2.0', latest_unstable: '2.3.0-beta', oldest_safe: '1.0.0'};
  const releases = [{version: '2.2.0', date: 'today', notes: ['Faster']}];
  // Serves as update site, download source and foreign website at once. The path /moved redirects
  // to /framed, which forbids being framed; both send the version list as their body, as other
  // paths outside /changelog do.
  site = createServer(({url}, response) => {
    response.setHeader('access-control-allow-origin', '*');
    if (url === '/moved') response.writeHead(302, {location: '/framed'});
    if (url === '/framed') response.writeHead(200, {'content-type': 'text/html', 'x-frame-options': 'DENY'});
    response.end(JSON.stringify(url!.startsWith('/changelog') ? releases : versions));
  });
  // Port 0 lets the system choose a free one, so the address can be put together only once the
  // server listens.
  await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
  desktopSite = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
  app = await startApplication({
    editorPage,
    settings: {dataVersion: 1},
    addresses: {
      desktopSite,
      electronLinux64: `${desktopSite}/moved digest`,
      oveltGallery: 'https://extensions.ovelt.test',
      ownAssetMirror: 'https://assets.ovelt.test',
      // Leads to this computer, but the browser does not know that from the name.
      scratchDeviceManager: 'robot.test'
    }
  });
});
afterAll(async () => {
  await app.stop();
  site.close();
});

/**
 * Reads the file afresh at each call, since the running application rewrites it.
 */
const settings = (): any => JSON.parse(readFileSync(join(app.userData, 'zp_config.json'), 'utf8')).v2;

test('old data is moved before the first editor opens', async () => {
  const migration = await app.page('migrate.html');
  expect(await migration.title()).toContain('Finishing update...');
  editor = await app.page('gui.html');
  await editor.waitForSelector('.ready');
  // The application was started with dataVersion 1, so the 3 shows that the migration ran to its
  // end and was saved.
  expect(settings()).toMatchObject({dataVersion: 3, desktopVersion: '2.1.0'});
  expect(app.pages().map(page => page.url())).not.toContain(migration.url());
});

test('an update is offered, and put off by closing its window', async () => {
  const update = await app.page('update.html');
  await update.getByText('Ovelt Desktop v2.2.0 is now available.', {exact: true}).waitFor();
  await update.getByText('Faster').waitFor();
  await closeBy(update, () => update.keyboard.press('Escape'));
  await expect.poll(() => settings().ignoredUpdate).toBe('2.2.0');
  // The time is stored in seconds. Six hours are 21,600 of them, and asking for more than 21,000
  // leaves ten minutes for a slow machine.
  expect(settings().ignoredUpdateUntil).toBeGreaterThan(Date.now() / 1000 + 21_000);
});

test('a project reads the clipboard once the user has allowed it', async () => {
  // A refusal comes back as the error's name, so both outcomes can be compared as plain text.
  const read = () =>
    editor.evaluate(() =>
      navigator.clipboard.readText().then(
        () => 'read',
        error => error.name
      )
    );
  // Deny has to come first: a refusal is not remembered, so the second read asks again. After
  // Allow there would be no second prompt to click.
  for (const [button, outcome] of [
    ['Deny', 'NotAllowedError'],
    ['Allow', 'read']
  ]) {
    // Not awaited yet, because the read settles only after the prompt has been answered.
    const reading = read();
    const prompt = await app.page('security-prompt.html');
    // A press that was meant for the project does not answer. On a busy machine that moment may be over.
    expect(await prompt.evaluate(() => document.querySelector('button')!.disabled || performance.now() > 500)).toBe(
      true
    );
    await closeBy(prompt, () => prompt.getByRole('button', {name: button}).click());
    expect(await reading).toBe(outcome);
  }
  // No prompt is handled here, so this passes only if the earlier yes still counts.
  expect(await read()).toBe('read');
});

test('the packager gets the project that the editor holds, and the programs around it', async () => {
  await editor.evaluate(() => {
    // 20 << 20 is 20,971,520 bytes, enough to show that a large project gets across. Each byte is
    // 7, so length and last byte together reveal a project that was cut short.
    EditorPreload.setExportForPackager(async () => ({
      name: 'Maze',
      data: new Uint8Array(20 << 20).fill(7).buffer,
      refused: ['https://a.test/b.js']
    }));
    void EditorPreload.openPackager();
  });
  const packager = await app.page('standalone.html');
  expect(
    await packager.evaluate(async () => {
      // The name arrives with .sb3 added, though the editor gave only "Maze".
      const {name, data, refused} = await GlobalPackagerImporter();
      return [name, data.length, data.at(-1), refused];
    })
  ).toEqual(['Maze.sb3', 20 << 20, 7, ['https://a.test/b.js']]);

  // Extensions may come from this computer.
  expect(await packager.evaluate(site => fetch(site).then(answer => answer.ok), desktopSite)).toBe(true);

  // A preview can reach neither the page that opened it nor what that page stores.
  const opening = packager.waitForEvent('popup');
  await packager.evaluate(() => {
    const preview = window.open('https://zp-packager-preview.ovelt.invalid/preview.html')!;
    // The packager page posts the document only after a message has come in, since a preview that
    // is still loading would miss it.
    window.onmessage = () =>
      preview.postMessage({blob: new Blob(['<title>Maze</title><p>running'], {type: 'text/html'})}, '*');
  });
  const preview = await opening;
  expect(await preview.locator('p').innerText()).toBe('running');
  // The document written from the blob keeps the preview's origin, while its link to the opener is
  // gone.
  expect(await preview.evaluate(() => [opener, origin])).toEqual([null, 'https://zp-packager-preview.ovelt.invalid']);
  // Nor may it lead clicks into the editor, or record anything unasked.
  await preview.evaluate(
    () =>
      new Promise(resolve => {
        // The load event also fires for the browser's error page, so the promise resolves although
        // the frame was refused.
        const frame = document.createElement('iframe');
        frame.onload = resolve;
        frame.src = 'https://zp-editor.ovelt.invalid/gui/gui.html';
        document.body.append(frame);
      })
  );
  // Frame 0 is the preview itself and frame 1 the one just added.
  expect(preview.frames()[1].url()).toMatch(/^chrome-error:/);
  const recording = preview.evaluate(() =>
    navigator.mediaDevices.getUserMedia({audio: true}).then(
      () => 'recording',
      error => error.name
    )
  );
  const prompt = await app.page('security-prompt.html');
  await prompt.getByText('record audio from your microphone').waitFor();
  await closeBy(prompt, () => prompt.getByRole('button', {name: 'Deny'}).click());
  expect(await recording).toBe('NotAllowedError');
  // The state must be "denied" rather than "prompt": location is missing from the granted
  // permissions, and no question is expected for it.
  expect(await preview.evaluate(async () => (await navigator.permissions.query({name: 'geolocation'})).state)).toBe(
    'denied'
  );

  // An abort signal cannot be handed from the test into the page, so a flag crosses over and the
  // signal is made there.
  const download = (setting: AddressName, isAborted = false) =>
    packager.evaluate(
      ([name, aborted]) =>
        PackagerPreload.download(name, () => {}, aborted ? AbortSignal.abort() : new AbortController().signal).then(
          data => new TextDecoder().decode(data),
          (error: Error) => error.message
        ),
      [setting, isAborted] as const
    );
  // This setting is "/moved digest" on the local server. The right content arrives only if the
  // part after the space is dropped and the redirect to /framed is followed.
  expect(await download('electronLinux64')).toContain('2.2.0');
  expect(await download('electronLinux64', true)).toBe('The download was ended.');
  // No address was given for this name at the start, so the error text from the main process must
  // reach the page.
  expect(await download('nwjsMac')).toBe('There is no address for it');
  await packager.close();
});

test('galleries, their pages and library assets come from the installed copies', async () => {
  // The .test names are reserved and lead to no public server, so any content must come from the
  // application itself.
  const read = (url: string) => editor.evaluate(address => fetch(address).then(answer => answer.text()), url);
  const gallery = await read('https://extensions.ovelt.test/generated-metadata/extensions-v0.json?x=1');
  expect(JSON.parse(gallery).extensions[0].name).toBe('Clock');
  expect(await read(`https://assets.ovelt.test/${costumes[0].md5ext}`)).toContain('<svg');

  await editor.evaluate(() => {
    window.open('https://extensions.ovelt.test/clock');
  });
  const documentation = await app.page('ov-extensions');
  expect(await documentation.title()).toBe('Clock - Ovelt Extension Documentation');
  expect(await documentation.locator('html').getAttribute('class')).toBe('is-desktop');
  await documentation.close();
});

test('a project reaches what has no encryption', async () => {
  // Only the host changes; the port stays, so the request still arrives at the local server.
  const robot = desktopSite.replace('127.0.0.1', 'robot.test');
  expect(await editor.evaluate(url => fetch(url).then(answer => answer.ok), robot)).toBe(true);
});

test('a project shows a website that forbids it, once the user has allowed that', async () => {
  // Resolves on load whether the website or an error page appears, so the difference has to be
  // read from the frames afterwards.
  const show = () =>
    editor.evaluate(
      url =>
        new Promise<void>(resolve => {
          const frame = document.createElement('iframe');
          frame.onload = () => resolve();
          frame.src = url;
          document.body.append(frame);
        }),
      `${desktopSite}/moved`
    );
  await show();
  // Switched on between two otherwise equal attempts, so the setting alone accounts for the
  // different result. It is switched off again for the tests that follow.
  await editor.evaluate(() => EditorPreload.setDesktopSetting('bypassCORS', true));
  await show();
  await editor.evaluate(() => EditorPreload.setDesktopSetting('bypassCORS', false));
  // The editor's own frame comes first, then the two added ones in the order of the attempts.
  const [, refused, shown] = editor.frames();
  expect(refused.url()).toMatch(/^chrome-error:/);
  expect(await shown.innerText('body')).toContain('oldest_safe');
});

test('a project opens data in a window that can reach nothing else', async () => {
  await editor.evaluate(() => {
    window.open('data:text/html,<p>data</p><script>document.title = origin</script>');
  });
  const preview = await app.page('zp-preview');
  expect(await preview.locator('p').innerText()).toBe('data');
  // "null" is how an opaque origin reads as text; such a page shares no storage with another.
  expect(await preview.evaluate('origin')).toBe('null');
  await preview.close();
});

test('the small pages of the editor are served, and look like it', async () => {
  await editor.evaluate(() => {
    // The theme is stored and announced before the frame exists, so the small page has to pick it
    // up while starting.
    localStorage.setItem('zp:theme', 'light');
    window.dispatchEvent(new Event('vn:theme-applied'));
  });
  const frame = await editor.evaluateHandle(() => {
    const about = document.createElement('iframe');
    about.src = 'https://zp-about.ovelt.invalid/about.html?version=2.1.0';
    document.body.append(about);
    return about;
  });
  const about = await frame.asElement()!.contentFrame();
  // Waits instead of comparing at once, because the theme may be applied a moment after the page
  // has loaded.
  await about!.waitForFunction(() => document.documentElement.dataset.theme === 'light');
  expect(await about!.locator('.version').innerText()).toBe('2.1.0');
});

test('windows of addons close with their editor, and a signal ends the program without a question', async () => {
  const before = app.pages();
  await editor.evaluate(() => {
    window.open('about:blank', 'tool', 'vantelleAddonWindow=1,width=300,height=250');
  });
  const tool = await app.page('about:blank', before);
  await tool.waitForFunction(() => innerWidth === 300 && innerHeight === 250);
  await editor.evaluate(() => EditorPreload.openNewWindow());
  const other = await app.page('gui.html', [editor]);
  // Listening starts before the editor closes; afterwards the event might already have passed.
  const closed = tool.waitForEvent('close');
  await editor.close();
  await closed;
  await other.click('textarea');
  // Typing leaves unsaved work in the second editor, which could otherwise hold up the ending with
  // a question. Exit code 0 shows that the program ended in the regular way.
  await other.keyboard.type('unsaved');
  app.process.kill('SIGINT');
  expect(await app.exited).toBe(0);
});

/**
 * These names exist only inside the application's pages. The declarations let the type checker
 * accept the functions passed to evaluate and create nothing in the test process.
 */
declare const EditorPreload: import('../../common/desktop-bridge').EditorPreload;
declare const PackagerPreload: import('../../common/desktop-bridge').PackagerPreload;
declare const GlobalPackagerImporter: import('../../common/desktop-bridge').GlobalPackagerImporter;
