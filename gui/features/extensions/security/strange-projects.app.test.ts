import {createServer} from 'node:http';
import type {AddressInfo} from 'node:net';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startApplication, type Application} from '../../../../src-main/testing/application';
import {block} from '../../../testing/small-project';

let app: Application;
let page: Page;
beforeAll(async () => {
  app = await startApplication({settings: {desktopVersion: '2.1.0', dataVersion: 3}});
  page = await app.page('gui.html');
  await page.waitForFunction(() =>
    window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
  );
});
afterAll(() => app.stop());

const address = (script: string): string => `data:text/javascript,${encodeURIComponent(script)}`;
/** An extension "own" with one block, which does this. */
const extension = (body: string): string =>
  address(`Scratch.extensions.register({
    getInfo: () => ({id: 'own', name: 'Own', blocks: [{opcode: 'go', text: 'go [A]', blockType: 'command',
      arguments: {A: {type: 'string'}}}]}),
    async go({A}) { ${body} }
  });`);

interface StrangeProject {
  blocks: object;
  urls?: Record<string, string>;
  files?: Record<string, string>;
  /** The user may trust it. */
  isOwn?: boolean;
}

/** Opens it as a stranger's, and does not wait for it: it may ask. */
const open = ({blocks, urls = {}, files = {}, isOwn = false}: StrangeProject) =>
  page.evaluate(
    ([json, texts, vnCanTrustProject]) => {
      // That of the first test: clicks and edits of others may have deleted a sprite.
      const project = JSON.parse(((window as any).firstProject ??= window.vm!.toJSON()));
      const given = JSON.parse(json);
      for (const target of project.targets) target.blocks = target.isStage ? given.blocks : {};
      Object.assign(project, {extensions: Object.keys(given.urls), extensionURLs: given.urls});
      project.customAssets = Object.keys(texts).map(md5ext => ({name: md5ext, md5ext}));
      const encode = (text: string): Uint8Array => new TextEncoder().encode(text);
      const files = Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, encode(text)]));
      (window as any).loading = window.vm!.loadProject(JSON.stringify(project), {files, vnCanTrustProject});
    },
    [JSON.stringify({blocks, urls}), files, isOwn] as const
  );
const loaded = () => page.evaluate(() => (window as any).loading);
const question = () => page.getByRole('dialog', {name: 'Extension Security', exact: true});
const answer = (button: string) => question().getByRole('button', {name: button, exact: true}).click();

it("a page among the project's files never takes the editor's place", async () => {
  const name = `${'a'.repeat(32)}.html`;
  await open({
    urls: {own: extension('await Scratch.redirect(A)')},
    files: {[name]: '<title>Taken</title>'},
    blocks: {
      flag: block('event_whenflagclicked', null, 'go'),
      go: block('own_go', 'flag', null, {A: [3, 'url', [10, '']]}),
      url: block('assets_get', 'go', null, {ASSET: [1, [10, name]]}, {PROPERTY: ['url', null]})
    }
  });
  await answer('Run extension');
  await loaded();
  await page.evaluate(() => window.vm!.greenFlag());
  await page.waitForEvent('console', message => message.text().includes('Permission to redirect to blob:'));
});

it('what the user has refused asks again wherever it goes', async () => {
  const code = 'globalThis.ran = (globalThis.ran ?? 0) + 1';
  await open({
    blocks: {
      flag: block('event_whenflagclicked', null, 'js'),
      js: block('patching_jscommand', 'flag', null, {ARG1: [1, [10, code]]})
    }
  });
  await answer("Don't run");
  await loaded();
  const runs = async (): Promise<unknown> => {
    await page.evaluate(() => window.vm!.greenFlag());
    await page.waitForTimeout(300);
    return page.evaluate(() => (globalThis as any).ran);
  };
  expect(await runs()).toBeUndefined();

  // Its script in another sprite.
  const share = () =>
    page.evaluate(() => {
      const {vm} = window as Required<typeof window>;
      const [stage, sprite] = vm.runtime.targets;
      const blocks = structuredClone(Object.values(stage.blocks._blocks));
      (window as any).working = vm.shareBlocksToTarget(blocks as any, sprite.id, stage.id);
    });
  const worked = () => page.evaluate(() => (window as any).working);
  await share();
  await answer("Don't run");
  await worked();
  expect(await runs()).toBeUndefined();

  // The sprite itself, deleted and brought back: here, after a file that does not open, and in the next project.
  const bringBack = () =>
    page.evaluate(() => {
      (window as any).working = (window as any).restore();
    });
  await page.evaluate(() => {
    const {vm} = window as Required<typeof window>;
    (window as any).restore = vm.deleteSprite(vm.runtime.targets[1].id);
  });
  await bringBack();
  await answer("Don't run");
  await worked();
  await page.evaluate(() => window.vm!.loadProject('{"targets":5').catch(() => {}));
  expect(await runs()).toBeUndefined();
  await open({blocks: {}});
  await loaded();
  await bringBack();
  await answer("Don't run");
  await worked();
  expect(await runs()).toBeUndefined();
});

it('a question takes no click that was meant for a game', async () => {
  await open({
    urls: {own: extension("globalThis.allowed = await Scratch.canFetch('https://strange.test/');")},
    blocks: {flag: block('event_whenflagclicked', null, 'go'), go: block('own_go', 'flag', null)}
  });
  // The next question has its button at the same place.
  const run = question().getByRole('button', {name: 'Run extension'});
  await run.click({trial: true});
  const {x, y} = (await run.boundingBox())!;
  const press = () => page.mouse.click(x + 50, y + 10);
  await press();
  await loaded();
  await page.evaluate(() => {
    setTimeout(() => window.vm!.greenFlag(), 500);
  });
  // Each press bears a time soon after the last one's, however late a busy machine sends it.
  const input = await page.context().newCDPSession(page);
  const enter = {key: 'Enter', code: 'Enter', text: '\r', windowsVirtualKeyCode: 13};
  const at = {x: x + 50, y: y + 10, button: 'left', clickCount: 1} as const;
  let timestamp = Date.now() / 1000;
  for (const end = Date.now() + 4000; Date.now() < end;) {
    timestamp = Math.min(Date.now() / 1000, timestamp + 0.2);
    await input.send('Input.dispatchMouseEvent', {...at, type: 'mousePressed', timestamp});
    await input.send('Input.dispatchMouseEvent', {...at, type: 'mouseReleased', timestamp});
    await input.send('Input.dispatchKeyEvent', {...enter, type: 'keyDown', timestamp});
    await input.send('Input.dispatchKeyEvent', {...enter, type: 'keyUp', timestamp});
  }
  await question().waitFor();
  // Nothing behind it hears a key or takes the focus.
  await page.keyboard.press('Control+s');
  for (let i = 0; i < 5; i++) {
    await page.keyboard.press('Tab');
    const hasFocus = (dialog: Element): boolean =>
      document.activeElement === document.body || dialog.contains(document.activeElement);
    expect(await question().evaluate(hasFocus)).toBe(true);
  }
  expect(app.pages()).toHaveLength(1);
  await question().getByRole('button', {name: 'Allow', exact: true}).click({trial: true});
  await press();
  await question().waitFor({state: 'detached'});
});

it('trust in a project is none in the sprites that come later', async () => {
  const own = extension('');
  const blocks = {go: block('own_go', null, null)};
  await open({urls: {own}, blocks, isOwn: true});
  await answer('Trust project, bypass all');
  await loaded();
  const canFetch = () =>
    page.evaluate(() => {
      (window as any).working = window.vm!.extensionManager.securityManager.canFetch('https://strange.test/');
    });
  const worked = () => page.evaluate(() => (window as any).working);
  await canFetch();
  expect(await worked()).toBe(true);
  await page.evaluate(() => {
    const sprite = JSON.parse(window.vm!.toJSON(window.vm!.runtime.targets[1].id));
    const go = {opcode: 'own_go', next: null, parent: null, inputs: {}, fields: {}, topLevel: true, shadow: false};
    return window.vm!.addSprite(JSON.stringify({...sprite, blocks: {go}}));
  });
  await canFetch();
  await answer('Deny');
  expect(await worked()).toBe(false);
});

it('a sandbox loads nothing from the web unasked', async () => {
  const asked: string[] = [];
  const site = createServer(({url}, response) => {
    asked.push(url!);
    response.setHeader('access-control-allow-origin', '*');
    if (url === '/moved.js') response.writeHead(302, {location: `http://localhost:${port}/there.js`});
    else response.setHeader('content-type', url!.endsWith('.js') ? 'text/javascript' : 'image/svg+xml');
    response.end(url === '/own.js' ? source : url === '/library.js' ? 'self.library = 7' : '');
  });
  await new Promise<void>(resolve => site.listen(0, resolve));
  const {port} = site.address() as AddressInfo;
  const web = `http://127.0.0.1:${port}`;
  const source = `
    const tried = {};
    const attempt = async (name, work) => { try { await work(); tried[name] = 'loaded'; } catch { tried[name] = 'refused'; } };
    Scratch.extensions.register({
      getInfo: () => ({id: 'own', name: 'Own', menuIconURI: '${web}/menu.svg', blocks: [
        {opcode: 'go', text: 'go', blockType: 'reporter', blockIconURI: '${web}/block.svg'}]}),
      async go() {
        await attempt('script', () => importScripts('${web}/library.js'));
        await attempt('moved', () => importScripts('${web}/moved.js'));
        await attempt('module', () => import('${web}/module.js'));
        await attempt('font', () => new FontFace('x', 'url(${web}/font.woff)').load());
        await attempt('worker', () => new Promise((resolve, reject) => {
          const text = 'try { importScripts("${web}/nested.js"); postMessage(1); } catch { postMessage(0); }';
          new Worker(URL.createObjectURL(new Blob([text]))).onmessage = ({data}) => data ? resolve() : reject();
        }));
        return JSON.stringify(tried);
      }
    });`;
  await open({urls: {own: `${web}/own.js`}, blocks: {go: block('own_go', null, null)}});
  await answer('Run extension');
  // For the pictures of its palette.
  await answer('Deny');
  await loaded();
  expect(asked).toEqual(['/own.js']);
  await page.evaluate(() => {
    (window as any).working = window.vm!.runtime.getOpcodeFunction('own_go')!({}, {} as any);
  });
  await question().getByText(`${web}/library.js`).waitFor();
  expect(asked).toEqual(['/own.js']);
  await answer('Allow');
  await question().getByText(`http://localhost:${port}/there.js`).waitFor();
  await answer('Deny');
  const tried = await page.evaluate(() => (window as any).working);
  expect(JSON.parse(tried)).toMatchObject({script: 'loaded', moved: 'refused', module: 'loaded', worker: 'loaded'});
  expect(asked).toEqual(['/own.js', '/library.js', '/moved.js', '/module.js', '/font.woff', '/nested.js']);
  site.closeAllConnections();
  site.close();
});

it('a project that opens turns no camera and no microphone on by itself', async () => {
  await page.evaluate(() => {
    const devices = navigator.mediaDevices;
    const capture = devices.getUserMedia.bind(devices);
    (window as any).captures = [];
    devices.getUserMedia = wanted => {
      (window as any).captures.push(Object.keys(wanted!));
      return capture(wanted);
    };
  });
  const captures = () => page.evaluate(() => (window as any).captures);
  await open({
    blocks: {
      loud: block(
        'event_whengreaterthan',
        null,
        null,
        {VALUE: [1, [4, '10']]},
        {WHENGREATERTHANMENU: ['LOUDNESS', null]}
      ),
      moved: block('videoSensing_whenMotionGreaterThan', null, null, {REFERENCE: [1, [4, '10']]})
    }
  });
  const asked: string[] = [];
  for (const button of ['Deny', 'Deny']) {
    asked.push(await question().getByText('The project wants to record').innerText());
    expect(await captures()).toEqual([]);
    await answer(button);
    await page.waitForTimeout(300);
  }
  await loaded();
  expect(asked.toSorted()).toEqual([expect.stringContaining('audio'), expect.stringContaining('video')]);
  await page.waitForTimeout(1000);
  expect([await question().count(), await captures()]).toEqual([0, []]);
});
