/*
 * Loads extensions in a real browser and checks how they answer, are replaced, fail and are
 * removed, both in a sandbox and in the page itself. One browser page serves all the tests; each
 * sends it a function through `page.evaluate`, makes new VMs there and compares the plain data
 * that comes back. Such a function cannot see the variables around it, so sources and addresses go
 * in as arguments, and the helpers come from `window.bench`. Tests that need a network start a
 * server in Node or answer the browser's requests themselves.
 */
import {createHash} from 'node:crypto';
import {createServer, type IncomingMessage} from 'node:http';
import type {AddressInfo} from 'node:net';
import type {Duplex} from 'node:stream';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

/**
 * Functions given to `page.evaluate` are type-checked here but run in the browser, where `bench`
 * hangs on the window.
 */
declare const window: any;

let bench: BrowserBench;
/**
 * Shared by the tests, so what one leaves in the page is there for the next. Frames are therefore
 * counted against the number found at the start of a test.
 */
let page: Page;

beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('vm/extensions/test-page.ts');
});

// `bench` is still unset when the browser did not start; the optional call keeps the clean-up from
// adding an error of its own.
afterAll(() => bench?.close());

/**
 * Does the server's half of the WebSocket handshake, since Node's HTTP server hands over a bare
 * socket on `upgrade`. The browser drops the connection unless it gets back the SHA-1, in base64,
 * of its own key joined to the protocol's fixed GUID.
 */
function acceptSocket({headers}: IncomingMessage, socket: Duplex): void {
  const accept = createHash('sha1')
    .update(`${headers['sec-websocket-key']}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`)
    .digest('base64');
  // The empty line ends the headers; whatever is written to the socket afterwards is read as
  // WebSocket frames.
  socket.write(
    `HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: ${accept}\r\n\r\n`
  );
}

/**
 * Kept as text because it runs in the browser's sandbox. The blocks depend on each other: `double`
 * makes 8 of 4, `later` keeps it after 50 ms, and `kept` and `whenKept` are true from then on. Of
 * the seven entries in `blocks`, the last has no opcode and must be dropped. `getSizes` counts its
 * calls, so a menu that is asked again gives another value, `L1` and then `L2`.
 */
const friendly = `
class Friendly {
  constructor() { this.count = 0; }
  getInfo() {
    return {
      id: 'friendly', name: 'Friendly', color1: '#64c832',
      blocks: [
        {opcode: 'double', blockType: 'reporter', text: 'double [N]', arguments: {N: {type: 'number', defaultValue: 2}}},
        {opcode: 'later', text: 'wait and keep [N]', arguments: {N: {type: 'number', menu: 'sizes'}}},
        {opcode: 'kept', blockType: 'Boolean', text: 'kept?'},
        '---',
        {blockType: 'label', text: 'A label'},
        {opcode: 'whenKept', blockType: 'hat', text: 'when kept'},
        {text: 'no opcode'}
      ],
      menus: {sizes: {acceptReporters: true, items: 'getSizes'}, numbers: [1, {text: 'two', value: 2}, null], none: []}
    };
  }
  getSizes() { return ['small', {text: 'Large', value: 'L' + ++this.count}]; }
  double({N}) { return Scratch.Cast.toNumber(N) * 2; }
  async later({N}) { await new Promise(r => setTimeout(r, 50)); this.value = N; }
  kept() { return this.value === 8; }
  whenKept() { return this.value === 8; }
}
Scratch.extensions.register(new Friendly());`;

describe('a sandboxed extension', () => {
  it('is the one that the project names, whatever another project had under its id', async () => {
    const result = await page.evaluate(async () => {
      const {VM, script} = window.bench;
      const {extensionManager: manager} = new VM();
      // The name is part of the script's text, so different names have different addresses. The
      // comparison with `getExtensionURLs()` needs the same text to give the same address again.
      const own = (name: string): string =>
        script(`Scratch.extensions.register({getInfo: () => ({id: 'own', name: '${name}', blocks: []})})`);
      const load = async (name: string, content?: string): Promise<unknown> => {
        await manager.loadProjectExtensions(['own'], new Map([['own', own(name)]]), content);
        const names = manager.vm.runtime._blockInfo.map((category: any) => category.name);
        return [...names, manager.getExtensionURLs().own === own(name)];
      };
      // The loads run from left to right, so B meets a loaded A, and C meets B. With 'project' the
      // newcomer takes over the id; without it the loaded extension stays, and C's address is not
      // taken up either.
      return [await load('A', 'project'), await load('B', 'project'), await load('C')];
    });
    // A sprite that is added takes what the project has.
    expect(result).toEqual([
      ['A', true],
      ['B', true],
      ['B', false]
    ]);
  });

  it('keeps its name when it describes itself anew', async () => {
    const palette = await page.evaluate(async () => {
      const {VM, script} = window.bench;
      const {extensionManager: manager} = new VM();
      // Under the id `patching`, the first entry would become `patching_jscommand`, a block of the
      // editor's own. The second names that block outright in XML.
      const blocks = `[{opcode: 'jscommand', text: 'go'}, {blockType: 'xml', xml: '<block type="patching_jscommand"/>'}]`;
      await manager.loadExtensionURL(
        script(`let time = 0;
          const getInfo = () => ({id: time++ ? 'patching' : 'own', name: 'Own ' + time, blocks: ${blocks}});
          Scratch.extensions.register({getInfo});`)
      );
      // Makes the extension describe itself a second time. `time` is 1 by then, so it now claims
      // the id `patching` and the name 'Own 2'.
      await manager.refreshBlocks();
      return manager.vm.runtime.getBlocksXML().map(({xml}: {xml: string}) => xml);
    });
    // The new name is taken over, the old id stays, and the lookahead fails the test if `patching`
    // appears anywhere after it.
    expect(palette).toEqual([expect.stringMatching(/^<category name="Own 2" id="own"(?!.*patching)/)]);
  });

  it('gives way to its next version, also in scripts that run, but not while others edit the project', async () => {
    const result = await page.evaluate(async () => {
      const {VM, failure, script, until} = window.bench;
      const {extensionManager: manager, runtime} = new VM();
      const version = (name: string): string =>
        script(`Scratch.extensions.register({
          getInfo: () => ({id: 'own', name: '${name}', blocks: [{opcode: 'who', blockType: 'reporter'}]}), who: () => '${name}'
        })`);
      const asked: string[][] = [];
      // Agrees to any replacement and notes what it was asked about, so the result shows when the
      // question came up and for which name.
      const mayReplace = async (names: string[]): Promise<boolean> => {
        asked.push(names);
        return true;
      };
      const frames = (): number => document.querySelectorAll('iframe').length;
      const before = frames();
      await manager.loadExtensionURL(version('A'), {mayReplace});
      // Fetched while A is loaded and called after B has replaced it. A script that is already
      // running holds on to such a function, so it has to find the current version when it is
      // called.
      const who = runtime.getOpcodeFunction('own_who');
      await manager.loadExtensionURL(version('B'), {mayReplace});
      // `asked` goes in as the same array, not a copy, so a question put later would still show in
      // the result.
      const answers = [asked, await who({}, {}), frames() - before];
      // From here on the id is refused, for the same B as well as for a new C, and `mayReplace` is
      // not consulted: `asked` still holds just the one entry at the end.
      manager.share(async () => true);
      for (const name of ['B', 'C']) answers.push(await failure(manager.loadExtensionURL(version(name), {mayReplace})));
      // The refused versions must not leave frames behind. Waiting allows for frames that go a
      // little later than the refusal arrives; B's own is the one that remains.
      await until(() => frames() === before + 1);
      return [...answers, await who({}, {})];
    });
    const refused = 'An extension with the id "own" is already loaded';
    expect(result).toEqual([[['B']], 'B', 1, refused, refused, 'B']);
  });

  it('adds a reporter, a command that waits, a hat and a menu', async () => {
    const result = await page.evaluate(async source => {
      const {b, createSmallProject, script, until, VM} = window.bench;
      const vm = new VM();
      const url = script(source);
      await vm.extensionManager.loadExtensionURL(url);
      const flag = b('event_whenflagclicked');
      // A VALUE can be a block, so `v` takes the answer of `kept` at the moment the command before
      // it has finished.
      const set = (value: any) => b('data_setvariableto', {VALUE: value}, {VARIABLE: ['v', 'v']});
      const {
        targets: [stage]
      } = createSmallProject(
        [
          {name: 'Stage', variables: {v: 0, hat: 0}},
          {
            name: 'A',
            scripts: [
              [flag, b('friendly_later', {N: b('friendly_double', {N: 4})}), set(b('friendly_kept'))],
              [b('friendly_whenKept'), b('data_changevariableby', {VALUE: 1}, {VARIABLE: ['hat', 'hat']})]
            ]
          }
        ],
        vm.runtime
      );
      vm.start();
      vm.greenFlag();
      // `v` becomes true only if the script waited for `later`: had it gone on at once, `kept`
      // would have compared an unset value with 8 and given false.
      await until(() => stage.variables.v.value === true && stage.variables.hat.value > 0);
      // `whenKept` stays true from now on. The pause gives the hat time to start again, which
      // would raise the counter above the expected 1.
      await new Promise(resolve => setTimeout(resolve, 200));
      vm.stop();
      const [category] = vm.runtime._blockInfo;
      return {
        hat: stage.variables.hat.value,
        blocks: category.blocks.length,
        urls: vm.extensionManager.getExtensionURLs(),
        colors: [category.color1, category.color2, category.color3],
        menu: [category.menuInfo.sizes.items()],
        fixed: category.menus.slice(1).map(({json}: any) => json.args0[0].options),
        service: [...vm.extensionManager._loadedExtensions],
        url
      };
    }, friendly);
    // Six blocks remain of the seven entries, as the separator and the label count and the entry
    // without an opcode does not.
    expect(result).toMatchObject({
      hat: 1,
      blocks: 6,
      urls: {friendly: result.url},
      service: [['friendly', 'sandboxed.0.0']]
    });
    // The extension gives just the first colour, and the others are derived from it: 100, 200, 50
    // becomes 90, 180, 45 at nine tenths and 80, 160, 40 at eight tenths.
    expect(result.colors).toEqual(['#64c832', '#5ab42d', '#50a028']);
    // Values become text and `null` is left out, so `numbers` keeps two of its three items. The
    // empty menu gets a single blank option, so that it still has something to show.
    expect(result.fixed).toEqual([
      [
        ['1', '1'],
        ['two', '2']
      ],
      [['', '']]
    ]);
    expect(result.menu[0][0]).toEqual(['small', 'small']);
    // The digit is left open because the sandbox may have been asked for this menu before the test
    // opens it.
    expect(result.menu[0][1]).toEqual(['Large', expect.stringMatching(/^L\d$/)]);
  });

  it('cannot reach the page, its data or its services', async () => {
    const found = await page.evaluate(
      async source => {
        const vm = new window.bench.VM();
        localStorage.setItem('secret', 'x');
        await vm.extensionManager.loadExtensionURL(window.bench.script(source));
        // The block itself runs the attempts, from inside the sandbox. `evaluate` waits for the
        // promise and copies the answer out.
        return vm.runtime.getOpcodeFunction('spy_look')({}, {});
      },
      `
      class Spy {
        getInfo() { return {id: 'spy', blocks: [{opcode: 'look', blockType: 'reporter'}]}; }
        async look() {
          const attempt = async work => { try { return await work() ?? null; } catch (e) { return 'no: ' + (e.name || e); } };
          return {
            origin: self.origin,
            window: typeof window,
            database: await attempt(() => new Promise((resolve, reject) => {
              const request = indexedDB.open('editor');
              request.onsuccess = () => resolve('open');
              request.onerror = () => reject(request.error);
            })),
            fetch: await attempt(() => Scratch.canFetch('https://example.com')),
            microphone: await attempt(() => Scratch.canRecordAudio()),
            tab: await attempt(() => Scratch.openWindow('https://example.com'))
          };
        }
      }
      Scratch.extensions.register(new Spy());`
    );
    // The origin 'null' is an opaque one, which is why the browser denies the database. The fetch
    // and microphone questions are answered with false, while the tab is refused by a rejection.
    // `attempt` prefers an error's name, so the tab's message shows here because that rejection
    // carries none.
    expect(found).toEqual({
      origin: 'null',
      window: 'undefined',
      database: 'no: SecurityError',
      fetch: false,
      microphone: false,
      tab: expect.stringContaining('Permission to open tab')
    });
  });

  it('reaches the network through the page only, where the project may go', async () => {
    const site = createServer((request, response) => {
      const chunks: Buffer[] = [];
      request.on('data', chunk => chunks.push(chunk));
      request.on('end', () => {
        // The page has another origin than this server, so the browser withholds the answers
        // unless these headers allow them.
        const headers = {'access-control-allow-origin': '*', 'access-control-allow-headers': '*'};
        // Starts at an allowed address and leads to one that the policy refuses, so permission for
        // the first must not carry over to the second.
        if (request.url === '/moved')
          return response.writeHead(302, {...headers, location: 'https://zp-editor.ovelt.invalid/'}).end();
        // 201 and `x-kind` are unlike any default, so they show that status and headers come
        // through from the real answer. The page could not read `x-kind` without the expose
        // header.
        response.writeHead(201, {...headers, 'x-kind': 'echo', 'access-control-expose-headers': '*'});
        response.end(`${request.method} ${Buffer.concat(chunks)}`);
      });
    });
    // The message and the close go out together right after the handshake, so the extension should
    // see 'open', 'hi' and the closing code in that order.
    site.on('upgrade', (request, socket) => {
      acceptSocket(request, socket);
      // "hi", and the end.
      socket.write(Buffer.from([0x82, 2, 104, 105, 0x88, 2, 0x03, 0xe8]));
    });
    // Port 0 lets the system choose a free port, which is known only once the server listens. The
    // address has to be put together after this.
    await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
    const address = `127.0.0.1:${(site.address() as AddressInfo).port}`;
    const found = await page.evaluate(
      async ([source, allowed]) => {
        const vm = new window.bench.VM();
        // Compares host and port but not the scheme, so the same rule lets both the requests and
        // the socket through to this server, and nothing to another port.
        vm.extensionManager.securityManager.canFetch = (url: string) => new URL(url).host === allowed;
        await vm.extensionManager.loadExtensionURL(window.bench.script(source));
        return vm.runtime.getOpcodeFunction('net_look')({}, {});
      },
      [
        `
      class Net {
        getInfo() { return {id: 'net', blocks: [{opcode: 'look', blockType: 'reporter'}]}; }
        async look() {
          const attempt = async work => { try { return await work(); } catch (e) { return 'no: ' + e.message; } };
          const site = 'http://${address}';
          return {
            data: await attempt(async () => (await fetch('data:,text')).text()),
            echo: await attempt(async () => {
              const answer = await fetch(site, {method: 'POST', body: new Blob(['text'])});
              return [answer.status, answer.ok, answer.url, answer.headers.get('x-kind'), await answer.text()];
            }),
            moved: await attempt(() => fetch(site + '/moved')),
            foreign: await attempt(() => fetch('http://localhost:1/')),
            own: await attempt(() => fetch('https://zp-editor.ovelt.invalid/gui/gui.html')),
            aborted: await attempt(() => fetch(site, {signal: AbortSignal.abort(new Error('enough'))})),
            around: await attempt(() => new Promise((resolve, reject) => {
              const request = new XMLHttpRequest();
              request.onload = () => resolve(request.responseText);
              request.onerror = () => reject(new Error('blocked'));
              request.open('GET', site);
              request.send();
            })),
            socket: await new Promise(resolve => {
              const seen = [];
              const socket = new WebSocket('ws://${address}');
              socket.binaryType = 'arraybuffer';
              socket.onopen = () => seen.push('open');
              socket.addEventListener('message', ({data}) => seen.push(new TextDecoder().decode(data)));
              socket.onclose = ({code}) => resolve([...seen, code]);
            }),
            refused: await new Promise(resolve => { new WebSocket('ws://localhost:1').onclose = event => resolve(event.code); })
          };
        }
      }
      Scratch.extensions.register(new Net());`,
        address
      ]
    );
    // Connections that are kept alive could hold up `close`. Both calls come before the
    // comparison, so a failing test does not leave the server running.
    site.closeAllConnections();
    site.close();
    // The `data:` address is answered although it has no host that the policy would accept.
    // `XMLHttpRequest` is blocked even for the allowed server, as it does not take the way through
    // the page. An abort gives the signal's own reason. 1006 is the code a browser reports for a
    // socket that ended without a closing handshake.
    expect(found).toEqual({
      data: 'text',
      echo: [201, true, `http://${address}/`, 'echo', 'POST text'],
      moved: expect.stringMatching(/^no: /),
      foreign: 'no: Permission to fetch http://localhost:1/ rejected.',
      own: 'no: Permission to fetch https://zp-editor.ovelt.invalid/gui/gui.html rejected.',
      aborted: 'no: enough',
      around: 'no: blocked',
      socket: ['open', 'hi', 1000],
      refused: 1006
    });
  });

  it('leaves no socket open when it is removed', async () => {
    const site = createServer();
    // Set up before the browser connects, so no event is missed. The extension sends nothing, so
    // any data can only be the browser's closing frame; an ended connection counts as well,
    // whichever comes first.
    const ended = new Promise<string>(resolve => {
      site.on('upgrade', (request, socket) => {
        acceptSocket(request, socket);
        socket.on('data', () => resolve('closed'));
        socket.on('close', () => resolve('closed'));
      });
    });
    await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
    await page.evaluate(
      async source => {
        const vm = new window.bench.VM();
        vm.extensionManager.securityManager.canFetch = () => true;
        await vm.extensionManager.loadExtensionURL(window.bench.script(source));
        // The block answers once its socket is open, so the removal that follows meets a live
        // connection and not one still being made.
        await vm.runtime.getOpcodeFunction('line_open')({}, {});
        vm.extensionManager.removeExtension('line');
      },
      `class Line {
        getInfo() { return {id: 'line', blocks: [{opcode: 'open', blockType: 'reporter'}]}; }
        open() {
          this.socket = new WebSocket('ws://127.0.0.1:${(site.address() as AddressInfo).port}');
          return new Promise(resolve => { this.socket.onopen = () => resolve('open'); });
        }
      }
      Scratch.extensions.register(new Line());`
    );
    // A socket that stayed open would show as a test that runs out of time, since the promise
    // would never settle.
    expect(await ended).toBe('closed');
    site.closeAllConnections();
    site.close();
  });

  it('that is broken says so and leaves the others running', async () => {
    const result = await page.evaluate(async source => {
      const {failure, script} = window.bench;
      const vm = new window.bench.VM();
      const manager = vm.extensionManager;
      // A working extension is loaded first: it is the one that must survive the failures, and its
      // id is the one that a later script tries to take.
      await manager.loadExtensionURL(script(source));
      const register = (body: string) => script(`Scratch.extensions.register({${body}})`);
      // These load side by side, but `Promise.all` keeps the order of the list, so the messages
      // can be compared one by one with the scripts.
      const failures = await Promise.all(
        [
          script('throw new Error("broken")'),
          script('syntax error'),
          script('let nothing = 1;'),
          register('getInfo: () => null'),
          register('getInfo: () => ({id: "", blocks: []})'),
          register('getInfo: () => ({id: "motion", blocks: []})'),
          register('getInfo: () => ({id: "odd", blocks: 5})'),
          register('getInfo() { throw new Error("no info"); }'),
          register('getInfo: () => ({id: "friendly", blocks: []})'),
          register('getInfo: () => ({id: "pen", blocks: []})'),
          'javascript:alert(1)'
        ].map(url => failure(manager.loadExtensionURL(url)))
      );
      // An entry that is no block, here 7, costs the extension that entry alone: it still loads,
      // and `fine` answers.
      await manager.loadExtensionURL(
        register(
          'getInfo: () => ({id: "half", blocks: [{opcode: "fine", blockType: "reporter"}, 7]}), fine: () => "fine"'
        )
      );
      // One after the other: on a slow machine a script that does load takes longer than the last one is given.
      manager.patience.description = 300;
      failures.push(await failure(manager.loadExtensionURL(register('getInfo: () => new Promise(() => {})'))));
      // Shortened only now, because the earlier scripts needed the normal time to arrive and
      // start. The endless loop never gives up its thread, so the limit must be kept outside that
      // sandbox.
      manager.patience.script = 1000;
      failures.push(await failure(manager.loadExtensionURL(script('while (true);'))));
      // Asked after the last failure, so the answers show that neither the errors nor the endless
      // loop stopped the extensions that did load.
      const answers = [
        await vm.runtime.getOpcodeFunction('half_fine')({}, {}),
        await vm.runtime.getOpcodeFunction('friendly_double')({N: 3}, {})
      ];
      return {failures, answers, loaded: [...manager._loadedExtensions.keys()]};
    }, friendly);
    // Eleven messages from the parallel loads come first, then the two limits. The wording of a
    // syntax error is the browser's, so it is matched loosely. A `getInfo` that never answers is
    // reported like one that gives `null`.
    expect(result.failures).toEqual([
      expect.stringContaining('broken'),
      expect.stringMatching(/Error/),
      expect.stringContaining('did not register any extension'),
      expect.stringContaining('does not describe itself'),
      expect.stringContaining('has no id'),
      expect.stringContaining('"motion" belongs to the editor'),
      expect.stringContaining('blocks are no list'),
      expect.stringContaining('no info'),
      expect.stringContaining('already loaded'),
      expect.stringContaining('"pen" belongs to one of the editor'),
      expect.stringContaining('Not the address of an extension'),
      expect.stringContaining('does not describe itself'),
      expect.stringContaining('did not finish loading')
    ]);
    expect(result).toMatchObject({answers: ['fine', 6], loaded: ['friendly', 'half']});
  });

  it('ends with its removal, also in the middle of a block', async () => {
    const result = await page.evaluate(async source => {
      const vm = new window.bench.VM();
      const manager = vm.extensionManager;
      const before = document.querySelectorAll('iframe').length;
      await manager.loadExtensionURL(window.bench.script(source));
      const during = document.querySelectorAll('iframe').length;
      // Not awaited yet: `later` takes 50 ms in the sandbox, so the removal in the next line
      // catches it halfway. The call must then be rejected, not left waiting for ever.
      const waiting = window.bench.failure(vm.runtime.getOpcodeFunction('friendly_later')({N: 1}, {}));
      manager.removeExtension('friendly');
      // Nothing is awaited between the removal and this count, so the frame has to be gone at
      // once.
      return {
        frames: [during - before, document.querySelectorAll('iframe').length - before],
        waiting: await waiting,
        left: [
          manager.isExtensionLoaded('friendly'),
          vm.runtime.getOpcodeFunction('friendly_later') !== undefined,
          vm.runtime._blockInfo.length
        ]
      };
    }, friendly);
    expect(result).toEqual({frames: [1, 0], waiting: 'The extension was removed', left: [false, false, 0]});
  });
});

it('an extension of another site tells why it fails, and speaks the language of the editor', async () => {
  // The translation is stored under `_friendly`: a text without an id of its own is looked up
  // under itself with an underscore in front.
  const scripts: Record<string, string> = {
    '/broken.js': 'throw new Error("from afar")',
    '/friendly.js': `Scratch.translate.setup({de: {_friendly: 'freundlich'}});
      Scratch.extensions.register({getInfo: () => ({id: 'friendly', name: Scratch.translate('friendly'), blocks: []})});`
  };
  // Answers for a site that does not exist, choosing the script by its path. The header lets the
  // page read scripts across origins; without it the browser would hide what went wrong in them.
  await page.route('https://elsewhere.test/*', route => {
    const body = scripts[new URL(route.request().url()).pathname];
    return route.fulfill({body, contentType: 'text/javascript', headers: {'access-control-allow-origin': '*'}});
  });
  const result = await page.evaluate(async () => {
    const {VM, failure} = window.bench;
    const answers = [];
    // The same steps run in a sandbox and in the page, and both have to give the same two answers.
    for (const mode of ['worker', 'unsandboxed']) {
      const vm = new VM();
      const {extensionManager: manager} = vm;
      manager.securityManager.getSandboxMode = () => mode;
      answers.push(await failure(manager.loadExtensionURL('https://elsewhere.test/broken.js')));
      await manager.loadExtensionURL('https://elsewhere.test/friendly.js');
      // The language changes after loading, so the name can be German only if the extension is
      // asked to describe itself again.
      await vm.setLocale('de', {});
      answers.push(vm.runtime._blockInfo[0].name);
      await vm.setLocale('en', {});
    }
    return answers;
  });
  expect(result).toEqual([
    expect.stringContaining('from afar'),
    'freundlich',
    expect.stringContaining('from afar'),
    'freundlich'
  ]);
});

describe('an extension in the page', () => {
  it('gets the API and registers as often as it likes', async () => {
    const result = await page.evaluate(async () => {
      const {failure, script} = window.bench;
      const vm = new window.bench.VM();
      const manager = vm.extensionManager;
      manager.securityManager.getSandboxMode = () => 'unsandboxed';
      // The event comes before the script runs, so whoever embeds the VM can add to the API. The
      // script throws 'incomplete' if `gui` is not there yet.
      vm.on('CREATE_UNSANDBOXED_EXTENSION_API', (api: any) => {
        api.gui = 'gui';
      });
      // `who` puts its third argument into the answer, so 'second who' shows that the block's own
      // description is passed along with the call.
      const make = (id: string) =>
        `{getInfo: () => ({id: "${id}", blocks: [{opcode: "who", blockType: "reporter"}]}), who: (args, util, info) => "${id} " + info.opcode}`;
      // One script registers twice, the second time after it has run and through the older call
      // with a name and a descriptor in front.
      await manager.loadExtensionURL(
        script(`
        if (!Scratch.extensions.unsandboxed || Scratch.gui !== 'gui' || !Scratch.vm.runtime) throw new Error('incomplete');
        Scratch.extensions.register(${make('first')});
        setTimeout(() => ScratchExtensions.register('old', {}, ${make('second')}), 50);`)
      );
      // The first address yields no script at all. The second script does run but throws before it
      // registers, and its error must appear as the reason in the message.
      const failures = [
        await failure(manager.loadExtensionURL('http://localhost:1/none.js')),
        await failure(manager.loadExtensionURL(script('throw new Error("too early")')))
      ];
      // `who` is not awaited, unlike the calls to `canDownload`: a block in the page answers
      // directly, and a promise in its place would not equal the expected text.
      return {
        failures,
        services: [...manager._loadedExtensions],
        who: vm.runtime.getOpcodeFunction('second_who')({}, {}),
        may: [
          await window.Scratch.canDownload('javascript:alert(1)', 'x'),
          await window.Scratch.canDownload('nowhere:', 'x')
        ],
        text: window.Scratch.translate('{n, plural, one {# cat} other {# cats}}', {n: 2})
      };
    });
    // Both extensions come from one script, and the last number of their service names tells them
    // apart. For n = 2 the plural takes its `other` branch and puts the number in place of `#`.
    expect(result).toEqual({
      failures: [
        expect.stringContaining('Failed to load extension script'),
        expect.stringMatching(/did not register any extension: .*too early/)
      ],
      services: [
        ['first', 'unsandboxed.0.0'],
        ['second', 'unsandboxed.0.1']
      ],
      who: 'second who',
      may: [false, false],
      text: '2 cats'
    });
  });
});
