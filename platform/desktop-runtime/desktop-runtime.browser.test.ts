/*
 * Runs the runtime with a real browser and looks at its windows from two sides: through the
 * runtime's own page link, and through Playwright, which is connected to the same browser over a
 * debugging port. One runtime, one connection and one web server serve the whole run, and only one
 * test starts a second runtime. Tests get a window from open, which registers handlers, loads a
 * page and then finds that page in Playwright by a unique mark. After each test the windows are
 * destroyed and the page list has to become empty before the next one starts.
 */
import {mkdtemp, mkdir, readFile, readdir, rm, symlink, writeFile} from 'node:fs/promises';
import {createServer, type IncomingHttpHeaders, type Server} from 'node:http';
import type {AddressInfo} from 'node:net';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {chromium, type Browser, type Page} from 'playwright-core';
import {afterAll, afterEach, beforeAll, expect, test, vi} from 'vitest';
import {closeBy} from '../../testing/close-page';
import {
  FileBytes,
  findBrowser,
  type PageLink,
  startRuntime,
  type Port,
  type Question,
  type Runtime,
  type ShellWindow,
  type WindowOptions
} from '.';

const MB = 1 << 20;

/**
 * User data of the shared runtime, and also the place where tests put their own files. It is
 * removed after the last test.
 */
let folder: string;
let runtime: Runtime;
let browser: Browser;
let server: Server;
let web: string;
/** What the web server was asked for last, by path. */
const asked = new Map<string, IncomingHttpHeaders>();

const pages: Record<string, string> = {
  '/plain.html': `<!doctype html><title>Plain</title><body>plain <input value="some text">
    <a href="https://elsewhere.test/" target="_blank">link</a>`,
  '/strict.html': '<!doctype html><title>Strict</title><body>strict',
  '/frame.html': '<!doctype html><body><iframe src="/plain.html?inner"></iframe>',
  '/asset.txt': 'from the application'
};

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ovelt-runtime-'));
  // Any path gets the same text, so tests can use a new path for each request and look up its
  // headers in the map of asked paths.
  server = createServer((request, response) => {
    asked.set(request.url!, request.headers);
    // Names an origin that no test page has, so a page's ordinary fetch from this server fails
    // until a rule rewrites the header.
    response.setHeader('access-control-allow-origin', 'https://nobody.test');
    // Promises 100 bytes, sends 4 and cuts the connection. The cut waits for the callback of the
    // write, so the download has begun before it breaks.
    if (request.url === '/half') {
      response.writeHead(200, {'content-disposition': 'attachment; filename=half.txt', 'content-length': 100});
      response.write('half', () => response.destroy());
      return;
    }
    response.end('from the web');
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose, so the address can only be read once the server listens.
  await new Promise(resolve => server.once('listening', resolve));
  web = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // With testPort the browser opens a debugging port besides the pipe that the runtime itself
  // uses. It picks the number and writes it to a file in its profile, which connectTo reads
  // afterwards.
  runtime = await startRuntime({
    // With OVELT_SCREEN the same tests run in visible windows.
    userData: folder,
    headless: !process.env.OVELT_SCREEN,
    testPort: true,
    switches: [['use-fake-device-for-media-stream']],
    watched: ['https://assets.test/*'],
    schemes: [
      {
        name: 'zp-test',
        // Only the path decides, so a query such as the mark of a window does not matter. The
        // strict page forbids everything by its policy, workers and connections included.
        async answer(url) {
          const text = pages[url.pathname];
          return {
            status: text ? 200 : 404,
            headers: {
              'content-type': url.pathname.endsWith('.txt') ? 'text/plain' : 'text/html',
              ...(url.pathname === '/strict.html' && {'content-security-policy': "default-src 'none'"})
            },
            body: Buffer.from(text ?? 'not found')
          };
        }
      }
    ]
  });
  // The last hook closes the browser without telling the runtime, which then reports it as lost.
  // That is expected here.
  runtime.on('lost', () => {});
  browser = await connectTo(folder);
});

/** On a busy machine the browser tells its port after it has started. */
async function connectTo(userData: string): Promise<Browser> {
  // The first line of the file is the port. startBrowser deletes a file left by an earlier run
  // before it starts the browser, so a number found here is current. While the file is missing
  // readFile rejects, and waitFor tries again for up to 30 seconds.
  const file = join(userData, 'web', 'DevToolsActivePort');
  const [port] = await vi.waitFor(async () => (await readFile(file, 'utf8')).split('\n'), 30_000);
  return chromium.connectOverCDP(`http://127.0.0.1:${port}`);
}

afterEach(async () => {
  // Playwright hears of closed windows a little later than the runtime. Without the wait below,
  // the next test could still meet pages of this one.
  for (const window of runtime.windows()) await window.destroy();
  await expect.poll(() => browser.contexts()[0].pages()).toEqual([]);
});

afterAll(async () => {
  // Closing Playwright's own object would only cut its connection, so the browser is told to close
  // by command. The connection may break before the answer comes, hence the catch. The folder goes
  // last and with retries, since the browser may still be writing into it.
  await (await browser.newBrowserCDPSession()).send('Browser.close').catch(() => {});
  server.close();
  await rm(folder, {recursive: true, force: true, maxRetries: 5});
});

let count = 0;
/** A window, and its page as its user sees it. */
async function open(
  change: Partial<WindowOptions> = {},
  path = 'plain.html',
  before?: (w: ShellWindow) => void
): Promise<[ShellWindow, Page]> {
  // The bridge script publishes shell as a global, which pages do not normally have, so that tests
  // can use it from code they run in the page. What change contains replaces whole fields: rules
  // given by a test are not merged with others.
  const window = runtime.openWindow({
    content: {width: 640, height: 480},
    background: '#ffffff',
    title: 'Test',
    visible: true,
    throttled: false,
    rules: {},
    bridge: 'window.shell = shell; shell.on("note", text => { window.note = text; });',
    ...change
  });
  // Handlers have to be registered before the load, since the page may call as soon as its scripts
  // run.
  before?.(window);
  // The first window gets w=1, the twelfth w=12. The later mark contains the earlier one, which
  // does no harm: the search for w=1 is over before w=12 is opened.
  const mark = `w=${++count}`;
  await window.page.load(`zp-test://./${path}?${mark}`);
  return [window, await findPage(mark)];
}

async function crash(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  // A crashed page cannot answer, so nobody waits for the command, and its failure is ignored.
  session.send('Page.crash').catch(() => {});
}

const closeByKey = (page: Page, key: string): Promise<void> => closeBy(page, () => page.keyboard.press(key));

/**
 * Dialogs share one part of their address, so it cannot tell a new dialog from one that is still
 * closing. Remembering the pages already handed out makes each search give a new one.
 */
const found = new Set<Page>();
/** A page that was not there before. */
async function findPage(part: string): Promise<Page> {
  const find = () =>
    browser
      .contexts()[0]
      .pages()
      .find(p => p.url().includes(part) && !found.has(p));
  await expect.poll(find, {message: `page ${part}`}).toBeDefined();
  const page = find()!;
  found.add(page);
  await page.waitForLoadState();
  // Before its first picture a page drops what is typed.
  await page.evaluate(() => new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve))));
  return page;
}

test('page and main process call each other', async () => {
  const bytes = new Uint8Array([0, 1, 254, 255]);
  // The handler gives the received bytes back together with a copy of them, nested in a list, so
  // both directions carry byte arrays below the top level. The other field is a string that starts
  // with a control character and has to come back unchanged.
  const [window, view] = await open({}, 'plain.html', ({page}) => {
    page.answer('twice', ({data, mark}) => ({mark, data: [data, new Uint8Array(data)]}));
    page.answer('fail', () => {
      throw new Error('Invalid file ID');
    });
    // This is told before the page is loaded, when no function for it exists yet.
    page.tell('note', 'kept until the bridge is there');
  });
  const {page} = window;
  expect(
    await page.run(`(async () => {
    const {data, mark} = await shell.call('twice', {data: new Uint8Array([0, 1, 254, 255]), mark: '\\u0001x'});
    return [data.map(d => [...d]), mark];
  })()`)
  ).toEqual([[[...bytes], [...bytes]], '\u0001x']);
  expect(await page.run('note')).toBe('kept until the bridge is there');
  expect(await page.run('shell.call("fail").catch(String)')).toBe('Error: Invalid file ID');
  expect(await page.run('shell.call("nobody").catch(String)')).toContain('Nothing answers');
  await page.run('void shell.on("length", d => d.length)');
  expect(await page.ask('length', bytes)).toBe(4);

  const path = join(folder, 'picked.txt');
  await writeFile(path, '');
  // The page's only input becomes a file input. Setting its file by protocol gives a File that
  // lies on the disk, as a picker would, while one made by a script has no path and yields an
  // empty string.
  await page.run('document.querySelector("input").type = "file"');
  const session = await view.context().newCDPSession(view);
  const {result} = await session.send('Runtime.evaluate', {expression: 'document.querySelector("input")'});
  await session.send('DOM.setFileInputFiles', {objectId: result.objectId, files: [path]});
  expect(await page.run('shell.pathOf(document.querySelector("input").files[0])')).toBe(path);
  expect(await page.run('shell.pathOf(new File([], "made"))')).toBe('');
});

test('a held call blocks its page and no other, and only the page itself can make one', async () => {
  let release: ((answer: string) => void) | undefined;
  // The answer is held back until the test calls release, which gives it time to look at both
  // pages in between. The page's policy forbids connections, and the held call has to work all the
  // same.
  const [asking] = await open({}, 'strict.html', w =>
    w.page.answerHeld(
      'confirm',
      text =>
        new Promise(resolve => {
          release = answer => resolve(`${text} ${answer}`);
        })
    )
  );
  const [other] = await open();
  // Must not be awaited yet: it settles only after release is called further down.
  const answer = asking.page.run('shell.callHeld("confirm", "Leave?")');
  let moved = false;
  // A second piece of code for the same page. It can run only when the held call has returned, so
  // moved tells whether the page is really blocked.
  const next = asking.page.run('1').then(() => {
    moved = true;
  });
  await expect.poll(() => release).toBeDefined();
  // The other page answers while the first one waits, which shows that neither the main process
  // nor the browser stands still.
  expect(await other.page.run('document.title')).toBe('Plain');
  expect(moved).toBe(false);
  release!('yes');
  expect(await answer).toBe('Leave? yes');
  await next;
  // A frame and a worker of the same origin, with everything but the page's key.
  const attempt = `(() => { const x = new XMLHttpRequest(); x.open('POST', 'https://held-call.ovelt.invalid/', false);
    x.send(JSON.stringify({key: 'x', name: 'call confirm', values: ['stolen']})); return x.responseText; })()`;
  // The frame has the same origin as its page. A handler is registered for the name, so a refusal
  // comes from who is asking and not from a missing answer.
  const [framed, framedPage] = await open({}, 'frame.html', w => w.page.answerHeld('confirm', () => 'taken'));
  const frame = framedPage.frames()[1];
  expect(await frame.evaluate(attempt)).toContain('may not call');
  expect(
    await framed.page.run(`new Promise(resolve => { const w = new Worker(URL.createObjectURL(new Blob([
    ${JSON.stringify(`postMessage(${attempt})`)}])));
    w.onmessage = e => resolve(e.data); })`)
  ).toContain('may not call');
  // The bridge script runs in the page itself, not in its frames.
  expect(await frame.evaluate('typeof shell')).toBe('undefined');
});

test('a page made of a file has no bridge, though it takes the place of one that has', async () => {
  const [{page}] = await open();
  await page.run(`void (location.href = URL.createObjectURL(new Blob(['<title>File</title>'], {type: 'text/html'})))`);
  // While one document takes the place of the other, run may reject. That counts as not yet there.
  await expect.poll(() => page.run('document.title').catch(() => '')).toBe('File');
  expect(await page.run('typeof shell')).toBe('undefined');
});

test('100 MB travel from the page to the main process and back while the page has its turns', async () => {
  const [window] = await open();
  const size = 100 * MB;
  window.page.answer('save', (name: string, data: Uint8Array) => `${name} ${data.length} ${data[0]} ${data.at(-1)}`);
  // The channel posts to itself, and each delivery is a task of its own on the page's main thread.
  // The count therefore grows only while the page is free, and a transfer that blocked it would
  // leave the number near zero.
  const [saved, turns] = await window.page.run<[string, number]>(`(async () => {
    let turns = 0;
    const turn = new MessageChannel();
    turn.port1.onmessage = () => { turns++; turn.port2.postMessage(0); };
    turn.port2.postMessage(0);
    const saved = await shell.call('save', 'big', new Uint8Array(${size}).fill(7));
    turn.port1.close();
    return [saved, turns];
  })()`);
  expect(saved).toBe(`big ${size} 7 7`);
  expect(turns).toBeGreaterThan(20);
  const path = join(folder, 'big');
  await writeFile(path, Buffer.alloc(size, 8));
  // One array comes from memory and the other from a file. Their fillings, 7 and 8, show if they
  // were mixed up, and checking length, first and last byte finds a transfer that was cut short.
  window.page.answer('read', () => ({name: 'big', data: [Buffer.alloc(size, 7), new FileBytes(path, size)]}));
  expect(
    await window.page.run(`shell.call('read').then(({name, data}) =>
      [name, ...data.map(bytes => [bytes.length, bytes[0], bytes.at(-1)])])`)
  ).toEqual(['big', [size, 7, 7], [size, 8, 8]]);
});

test('to and from a page that may have no workers large byte arrays travel all the same, in order', async () => {
  const received: number[] = [];
  const [{page}] = await open({}, 'strict.html', w => {
    w.page.answer('save', (data: Uint8Array) => {
      received.push(data.length, data.at(-1)!);
    });
    w.page.answer('read', () => Buffer.alloc(9 * MB, 5));
  });
  // Large and tiny arrays alternate, all sent without waiting, each filled with its own index. A
  // tiny one that took a quicker way could overtake the large one before it. The list holds length
  // and last byte in turn, so MB, 0, 3, 1 means the first two arrived in order.
  await page.run(`Promise.all([${MB}, 3, ${MB}, 4].map((size, i) =>
    shell.call('save', new Uint8Array(size).fill(i))))`);
  expect(received).toEqual([MB, 0, 3, 1, MB, 2, 4, 3]);
  expect(await page.run(`shell.call('read').then(data => [data.length, data.at(-1)])`)).toEqual([9 * MB, 5]);
});

test('a port carries values both ways, in order, and ends with its page', async () => {
  const [window] = await open();
  const received: unknown[] = [];
  const ended = vi.fn();
  // The handler attaches its listener at once, but values that came earlier would be kept for it
  // anyway. Each one is answered with its double on the same port.
  window.page.answerPort('save', (port: Port, name: string) => {
    port.onEnd(ended);
    port.onMessage(async value => {
      received.push([name, value]);
      await port.send(value * 2);
    });
  });
  expect(
    await window.page.run(`new Promise(resolve => {
    const port = shell.openPort('save', 'abc'), doubled = [];
    port.onMessage(value => { if (doubled.push(value) === 3) resolve(doubled); });
    for (const value of [1, 2, 3]) port.send(value);
  })`)
  ).toEqual([2, 4, 6]);
  expect(received).toEqual([
    ['abc', 1],
    ['abc', 2],
    ['abc', 3]
  ]);
  // Neither side calls end here. Loading the page again takes its end of the port away, and the
  // main process has to hear of that exactly once.
  await window.page.load('zp-test://./plain.html');
  await expect.poll(() => ended).toHaveBeenCalledOnce();
});

test('an address keeps its query and fragment, and the window its identity, over reload and crash', async () => {
  const [window, page] = await open();
  const id = await window.page.run('shell.windowId');
  await window.page.load('zp-test://./plain.html?project=1#part');
  expect(window.page.url).toBe('zp-test://./plain.html?project=1#part');
  // Changes the address without a load. The runtime learns of it from the browser a moment later,
  // so the next line polls.
  await window.page.run('history.replaceState(null, "", "?project=2#other")');
  await expect.poll(() => window.page.url).toBe('zp-test://./plain.html?project=2#other');
  // A mark on the present document. If it is gone after the load, the page was really replaced and
  // not just kept.
  await window.page.run('window.old = true');
  await window.page.load(window.page.url);
  expect(await window.page.run('[location.search, location.hash, typeof old, shell.windowId]')).toEqual([
    '?project=2',
    '#other',
    'undefined',
    id
  ]);

  const gone = new Promise(resolve => window.page.on('gone', (...facts) => resolve(facts)));
  // This call would never settle by itself. The expectation is attached before the crash, so that
  // the rejection finds a handler as soon as it comes.
  const pending = expect(window.page.run('new Promise(() => {})')).rejects.toThrow('The page has gone');
  await crash(page);
  expect(await gone).toEqual(['crashed', expect.any(Number)]);
  await pending;
  // The address from before the crash is still known, including the query and fragment that
  // replaceState has set, and the identity of the window stays the same.
  await window.page.load(window.page.url);
  expect(await window.page.run('[location.search + location.hash, shell.windowId]')).toEqual(['?project=2#other', id]);
});

test('a page with unsaved changes stays until it is forced', async () => {
  const [window, page] = await open();
  const refused: string[] = [];
  // Else the test's own driver answers.
  page.on('dialog', () => {});
  window.on('leaveRefused', attempt => refused.push(attempt));
  // The browser asks only on behalf of pages that somebody has used.
  await page.mouse.click(10, 200);
  // From now on the page objects to being left. The mark beside it shows later whether the same
  // document is still there.
  await window.page.run('void (onbeforeunload = event => event.preventDefault(), window.old = true)');
  // On a slow machine the next attempt comes before the page has taken the answer to this one.
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', {rate: 60});
  window.close();
  // Polling every millisecond lets the load below follow the refusal as closely as possible, while
  // the slowed page is still busy with it.
  await expect.poll(() => refused, {interval: 1}).toEqual(['close']);
  // The load is refused too, yet its promise settles; the refusal is reported only through the
  // event.
  await window.page.load(window.page.url);
  await session.send('Emulation.setCPUThrottlingRate', {rate: 1});
  expect(refused).toEqual(['close', 'load']);
  expect(await window.page.run('old')).toBe(true);
  // Forced, the load ignores the objection. The fresh document has no such handler, so the close
  // further down goes through without a question.
  await window.page.load(window.page.url, true);
  expect(await window.page.run('typeof old')).toBe('undefined');
  const closed = vi.fn();
  window.on('closed', closed);
  window.close();
  await expect.poll(() => closed).toHaveBeenCalled();
});

test('requests get the answers that the window wants', async () => {
  const [window] = await open({
    rules: {
      granted: ['local-network-access', 'loopback-network'],
      headers: {referer: 'https://referer.test/page.html'},
      // Asked only about addresses on the runtime's watched list, here those below assets.test.
      // One is cancelled, and the others are answered with a file of the application's own scheme.
      request: r => (r.url.endsWith('/ping') ? 'cancel' : {to: 'zp-test://./asset.txt'}),
      navigate: () => true,
      gotHeaders: (_, all) => all.map(([name, value]) => [name, name === 'access-control-allow-origin' ? '*' : value])
    }
  });
  const text = (url: string): Promise<string> =>
    window.page.run(`fetch(${JSON.stringify(url)}).then(r => r.text(), () => 'failed')`);
  expect(await text('https://assets.test/cat.svg')).toBe('from the application');
  expect(await text('https://assets.test/ping')).toBe('failed');
  // The rule for response headers is already set, but it has no effect until responses are
  // watched. The server's header names a foreign origin, so the browser keeps the answer from the
  // page.
  expect(await text(`${web}/a`)).toBe('failed');
  await runtime.watchResponses(true);
  // Now the header is rewritten to a star and the same kind of request succeeds. The new path
  // gives the request an entry of its own on the server.
  expect(await text(`${web}/b`)).toBe('from the web');
  await runtime.watchResponses(false);
  expect(asked.get('/b')).toMatchObject({referer: 'https://referer.test/page.html'});
  // The worker does not need to read the answer, so no-cors spares it the origin check. Its
  // message means only that the request was made; the headers are looked up on the server.
  expect(
    await window.page.run(`new Promise(resolve => { const w = new Worker(URL.createObjectURL(new Blob([
    'fetch("${web}/worker", {mode: "no-cors"}).then(() => postMessage(1))'])));
    w.onmessage = () => resolve(1); })`)
  ).toBe(1);
  expect(asked.get('/worker')).toMatchObject({referer: 'https://referer.test/page.html'});
  // What a sandboxed frame sends may be of any size, and the browser would copy all of it: nobody hears of it here.
  expect(
    await window.page.run(`new Promise(resolve => {
    onmessage = event => resolve(event.data);
    document.body.append(Object.assign(document.createElement('iframe'), {sandbox: 'allow-scripts', srcdoc:
      '<script>fetch("https://assets.test/cat.svg").then(r => r.text(), String)' +
        '.then(t => parent.postMessage(origin + " " + t, "*"))<\\/script>'}));
  })`)
  ).toBe('null TypeError: Failed to fetch');
});

test('other addresses and windows are up to the rules', async () => {
  const went: string[] = [];
  const opened: ShellWindow[] = [];
  const [window, page] = await open(
    {
      rules: {
        // Refuses every address and notes it, with a word for whether the page itself or a frame
        // wanted to go there.
        navigate: (url, isMain) => {
          went.push(`${isMain ? 'page' : 'frame'} ${url}`);
          return false;
        },
        openPage(url, features) {
          went.push(`window ${url} ${features}`);
          // A refusal is the word deny; an object instead holds the options of the window that
          // opens.
          return url === 'about:blank' ? {title: 'Child', content: {width: 300, height: 200}} : 'deny';
        },
        childOpened: w => opened.push(w)
      }
    },
    'frame.html'
  );
  await window.page.run('void (location.href = "https://elsewhere.test/a")');
  await expect.poll(() => went).toEqual(['page https://elsewhere.test/a']);
  await window.page.run('void (frames[0].location.href = "https://elsewhere.test/b")');
  await expect.poll(() => went.slice(1)).toEqual(['frame https://elsewhere.test/b']);
  // The link asks for a new window from inside a frame. It passes no features, which is why the
  // expected entry ends with a space.
  await page.frameLocator('iframe').getByText('link').click();
  await expect.poll(() => went.slice(2)).toEqual(['window https://elsewhere.test/ ']);
  // The page with the frame has no title of its own. An answer at all shows that it is still there
  // after three refused attempts.
  expect(await window.page.run('document.title')).toBe('');

  expect(await window.page.run('(window.child = open("about:blank", "", "popup,width=300")) !== null')).toBe(true);
  await expect.poll(() => opened.length).toBe(1);
  // Opener and child have to stay connected: what one writes into the other's document is then
  // read through the runtime's link to the child.
  await window.page.run('child.document.body.append("written by the opener")');
  expect(await opened[0].page.run('document.body.textContent')).toBe('written by the opener');
  expect(runtime.windows()).toContain(opened[0]);
  await opened[0].destroy();
  expect(await window.page.run('open("https://elsewhere.test/c")')).toBe(null);
});

test("a frame of another site has the window's keys and no window of its own", async () => {
  const pressed = vi.fn();
  const went: string[] = [];
  const [window, page] = await open({
    keys: [{key: 'F11', run: pressed}],
    rules: {
      granted: ['local-network-access', 'loopback-network'],
      openPage: url => {
        went.push(url);
        return 'deny';
      }
    }
  });
  // The frame comes from the local web server, a different site than the page. Besides the
  // window's own grant, the allow attribute has to pass the network permissions on to it.
  await window.page.run(`void document.body.append(Object.assign(document.createElement('iframe'),
    {src: '${web}/foreign', allow: 'local-network-access; loopback-network'}))`);
  const frame = page.frameLocator('iframe');
  // The click moves the focus into the frame, so the keys below go there. It also counts as a
  // press of the user, which the first attempt to open windows uses up.
  await frame.getByText('from the web').click();
  // The frame learns of the keys soon after it has loaded.
  await expect
    .poll(async () => {
      await page.keyboard.press('F11');
      return pressed.mock.calls.length;
    })
    .toBeGreaterThan(0);
  // Two windows are asked for in one go. Only the first may reach the rule, because one press is
  // good for one question.
  const openTwice = () =>
    frame.locator('body').evaluate(() => ['d', 'e'].map(path => globalThis.open(`https://elsewhere.test/${path}`)));
  expect(await openTwice()).toEqual([null, null]);
  await expect.poll(() => went).toEqual(['https://elsewhere.test/d']);
  // Not asked about the second, nor about any without a press.
  await openTwice();
  await page.keyboard.press('a');
  // Three rounds make only two entries: d after the click, nothing without a press, and d again
  // after the key.
  await openTwice();
  await expect.poll(() => went).toEqual(['https://elsewhere.test/d', 'https://elsewhere.test/d']);
  const refused = frame.locator('body').evaluate(() => navigator.mediaDevices.getUserMedia({video: true}));
  await expect(refused).rejects.toThrow('NotAllowedError');
});

test('the window shows its title, and the page reads its own', async () => {
  const [window, page] = await open({title: 'Ovelt Desktop', titleFromPage: true});
  // The first value is what the page's own scripts see, the second what Playwright reads, which is
  // the title that the window shows.
  const titles = async (): Promise<string[]> => [await window.page.run('document.title'), await page.title()];
  await expect.poll(() => titles()).toEqual(['Plain', 'Plain - Ovelt Desktop']);
  await window.page.run('document.title = "Maze"');
  // No polling here: once the page has set its title, both readings have to be right at once.
  expect(await titles()).toEqual(['Maze', 'Maze - Ovelt Desktop']);
  await window.page.run('document.querySelector("title").textContent = ""');
  // With an empty page title the window shows its own name alone, without the dash.
  expect(await titles()).toEqual(['', 'Ovelt Desktop']);
  window.retitle('Packager');
  await expect.poll(() => titles()).toEqual(['', 'Packager']);
});

test('the window has its keys, unless the page takes them all', async () => {
  const pressed: string[] = [];
  const [window, page] = await open({
    keys: [
      {key: 'r', ctrl: true, shift: 'any', run: () => pressed.push('reload')},
      {key: 'Enter', alt: true, passOn: true, run: () => pressed.push('full')},
      {key: 'Escape', afterPage: true, run: () => pressed.push('close')}
    ]
  });
  // Only single characters and Enter are noted, so presses of Control, Alt and Escape do not fill
  // the list. The flag beside each key shows whether something had already prevented its default.
  await window.page.run(`void (window.seen = [], onkeydown = e => {
    if (e.key.length === 1 || e.key === 'Enter') seen.push(e.key + ' ' + e.defaultPrevented);
  })`);
  const seen = async (keys: string[]): Promise<string[]> => {
    for (const key of keys) await page.keyboard.press(key);
    // Splice returns what was seen and empties the list for the next round.
    return window.page.run('seen.splice(0)');
  };
  // Control+r is missing because the window keeps it for itself. Alt+Enter acts as well but is
  // passed on, and Control+t is not in the table at all.
  expect(await seen(['Control+r', 'Alt+Enter', 'Control+t', 'a'])).toEqual(['Enter false', 't false', 'a false']);
  // A project's script in a frame could press them too.
  await window.page.run("dispatchEvent(new KeyboardEvent('keydown', {key: 'r', ctrlKey: true}))");
  // The made-up event may have been noted by the page, so the list is cleared before the next
  // round.
  await window.page.run('void seen.splice(0)');
  expect(pressed).toEqual(['reload', 'full']);
  // The page prevents the first Escape only. A key marked afterPage then does nothing, and the
  // second press closes.
  await window.page.run("void document.addEventListener('keydown', e => e.preventDefault(), {once: true})");
  await page.keyboard.press('Escape');
  expect(pressed).toEqual(['reload', 'full']);
  await page.keyboard.press('Escape');
  // Splice takes the new entry off, so the list is back to two for the checks that follow.
  await expect.poll(() => pressed.splice(2)).toEqual(['close']);
  await window.page.run('shell.takeAllKeys(true)');
  expect(await seen(['Control+r'])).toEqual(['r false']);
  // The table is emptied while the page has all keys. Giving them back afterwards must not bring
  // the old table back, so Control+r still reaches the page.
  window.setKeys([]);
  await window.page.run('shell.takeAllKeys(false)');
  expect(await seen(['Control+r'])).toEqual(['r false']);
  expect(pressed).toEqual(['reload', 'full']);
});

test('with Control the wheel is for the page: the browser does not zoom', async () => {
  const [, page] = await open();
  await page.evaluate(() => {
    // The getter of the prototype tells what really happened to the event, whatever the event's
    // own property says. With Control held the two differ: the browser's zoom is prevented, but
    // the page's scripts see an untouched event and can act on it.
    const isPrevented = Object.getOwnPropertyDescriptor(Event.prototype, 'defaultPrevented')!.get!;
    addEventListener('wheel', event => {
      document.body.append(`browser ${!isPrevented.call(event)}, page ${!event.defaultPrevented}; `);
    });
  });
  await page.mouse.move(50, 50);
  await page.mouse.wheel(0, 1);
  await page.getByText('browser true, page true;').waitFor();
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, 1);
  await page.getByText('browser false, page true;').waitFor();
  await page.keyboard.up('Control');
});

test('permissions are asked for one by one', async () => {
  const questions: string[] = [];
  const [window] = await open({
    rules: {
      // Says yes to everything but the camera, and notes each question in order.
      permission: name => {
        questions.push(name);
        return name !== 'camera';
      }
    }
  });
  const {page} = window;
  // Both devices are wanted together, so one refusal fails the whole request, although the
  // microphone was allowed.
  expect(await page.run('navigator.mediaDevices.getUserMedia({audio: true, video: true}).catch(e => e.name)')).toBe(
    'NotAllowedError'
  );
  expect(questions).toEqual(['microphone', 'camera']);
  expect(await page.run('navigator.mediaDevices.getUserMedia({audio: true}).then(s => s.active)')).toBe(true);
  // Recording sound alone has asked for the microphone again. Taking that entry off leaves two, so
  // slice(2) below shows just what came later.
  questions.pop();
  // A query only looks: it says prompt and puts no question to the rule.
  expect(await page.run('navigator.permissions.query({name: "clipboard-read"}).then(s => s.state)')).toBe('prompt');
  expect(await page.run('Notification.requestPermission()')).toBe('granted');
  expect(questions.slice(2)).toEqual(['notifications']);
  expect(await page.run('Notification.permission')).toBe('granted');
});

test('devices have names for a page that may use them, until its window closes', async () => {
  // Devices without a name are dropped, so an empty list means that the page may not see names,
  // not that there are no devices.
  const labels = (page: PageLink) =>
    page.run<string[]>(
      'navigator.mediaDevices.enumerateDevices().then(list => list.map(d => d.label).filter(Boolean))'
    );
  const record = 'navigator.mediaDevices.getUserMedia({audio: true, video: true}).then(s => s.active)';
  const [first] = await open({rules: {permission: () => true}});
  // The rule would say yes, but nobody has asked it yet, so the names are still hidden.
  expect(await labels(first.page)).toEqual([]);
  expect(await first.page.run(record)).toBe(true);
  expect(await labels(first.page)).toContainEqual(expect.stringContaining('fake_device'));
  await first.destroy();
  const [second] = await open();
  // Windows share one browser, and what the first was allowed must not reach the next. Taking it
  // back may need a moment, so this polls.
  await expect.poll(() => labels(second.page)).toEqual([]);
  // Devices granted from the start have names without any request before.
  const [granted] = await open({rules: {granted: ['camera', 'microphone']}});
  expect(await labels(granted.page)).toContainEqual(expect.stringContaining('fake_device'));
});

test('without a press of the user, too, pages copy texts and play instruments where they may', async () => {
  const attempt = async (page: Page, call: string): Promise<string> => {
    // A session of its own is used because Runtime.evaluate does not count as a press of the user
    // unless it is told to, while Playwright's evaluate does.
    const session = await page.context().newCDPSession(page);
    const expression = `(async () => {
      // Making the window counts as a press for a while.
      while (navigator.userActivation.isActive) await new Promise(resolve => setTimeout(resolve, 50));
      return ${call}.then(() => 'done', error => error.name);
    })()`;
    return (await session.send('Runtime.evaluate', {expression, awaitPromise: true})).result.value;
  };
  // The calls stay texts, since attempt puts them into the expression that it runs in the page.
  const [copy, read, play] = [
    'navigator.clipboard.writeText("score")',
    'navigator.clipboard.readText()',
    'navigator.requestMIDIAccess()'
  ];
  const [, refused] = await open();
  // Instruments are granted beforehand, whereas copying is allowed by the rule when asked. Reading
  // the clipboard is neither, so it has to fail in the same window where copying works.
  const [, allowed] = await open({rules: {granted: ['midi'], permission: name => name === 'clipboard-write'}});
  expect(await attempt(refused, copy)).toBe('NotAllowedError');
  expect([await attempt(allowed, copy), await attempt(allowed, read)]).toEqual(['done', 'NotAllowedError']);
  // There may be no instruments.
  expect(await attempt(allowed, play)).not.toBe('NotAllowedError');
  // Copying does not let frames read, which ask nobody.
  await allowed.evaluate(() => {
    const frame = document.body.appendChild(document.createElement('iframe')).contentWindow!;
    (window as any).copyAndRead = async () => {
      // The content of this item never arrives, so the first write stays under way while a second
      // one finishes and the frame tries to read. The frame gets the focus first, because a
      // document without it would be refused for that reason alone.
      const endless = new ClipboardItem({'text/plain': new Promise(() => {})});
      void navigator.clipboard.write([endless]);
      await navigator.clipboard.writeText('score');
      frame.focus();
      return frame.navigator.clipboard.readText();
    };
  });
  expect(await attempt(allowed, 'copyAndRead()')).toBe('NotAllowedError');
});

test('the network around this computer is open by each name that browsers have for it', async () => {
  const [{page}] = await open({rules: {granted: ['local-network-access']}});
  // Browsers differ in which name they know. An unknown one rejects and becomes the word unknown,
  // so only a real denial fails the test.
  const states = `Promise.all(['local-network-access', 'local-network'].map(name =>
    navigator.permissions.query({name}).then(status => status.state, () => 'unknown')))`;
  expect(await page.run(states)).not.toContain('denied');
});

test('notifications are for the window that may show them', async () => {
  const [asking] = await open({rules: {permission: () => true}});
  // Would be allowed just like the first window, but never asks. That alone makes the difference
  // between the two.
  const [other] = await open({rules: {permission: () => true}});
  const notify = `new Promise(resolve => {
    const notification = new Notification('Hello');
    notification.onshow = notification.onerror = ({type}) => resolve(Notification.permission + ' ' + type);
  })`;
  expect(await asking.page.run('Notification.requestPermission()')).toBe('granted');
  expect(await other.page.run(notify)).toBe('default error');
  expect(await asking.page.run(notify)).toBe('granted show');
  // Asked once more after the first window has shown its notification, since that must not have
  // opened the way for this one.
  expect(await other.page.run(notify)).toBe('default error');
});

test("the context menu is the window's own", async () => {
  const pick = vi.fn();
  const [window, page] = await open({
    rules: {
      // The entry can be picked only if the menu was told both the selected text and that the
      // field can be edited. A wrong fact would leave it disabled, and the mock would not be
      // called.
      menu: ({selected, editable}) => [{label: 'Copy', enabled: selected === 'some text' && editable, pick}]
    }
  });
  await page.locator('input').selectText();
  await page.locator('input').click({button: 'right'});
  await page.waitForSelector('[popover]');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(() => pick).toHaveBeenCalledOnce();
  // The menu's entry is a mock and copies nothing itself. The text is still selected, so the first
  // paste replaces it with the same words and the second adds them again.
  await window.page.edit('copy');
  await window.page.edit('paste');
  await window.page.edit('paste');
  expect(await page.inputValue('input')).toBe('some textsome text');
});

test('a browser that ends at once makes room for the next one', async () => {
  const bin = join(folder, 'bin');
  await mkdir(bin);
  // The first browser on the path exits at once with an error. The name after it leads to the real
  // one, which was looked up before the path is changed below.
  await writeFile(join(bin, 'chromium'), '#!/bin/sh\nexit 1', {mode: 0o755});
  await symlink(findBrowser(), join(bin, 'chromium-browser'));
  vi.stubEnv('OVELT_BROWSER', '');
  vi.stubEnv('PATH', `${bin}:${process.env.PATH}`);
  const userData = join(folder, 'second');
  // A folder of its own keeps this runtime apart from the shared one, which is still running.
  const second = await startRuntime({userData, headless: true, testPort: true, switches: [], schemes: []});
  vi.unstubAllEnvs();
  // The listener is attached before the browser is told to close. Waiting for the event also makes
  // sure that no second browser is left when the test ends.
  const lost = new Promise<void>(resolve => second.on('lost', () => resolve()));
  const connected = await connectTo(userData);
  await (await connected.newBrowserCDPSession()).send('Browser.close').catch(() => {});
  await lost;
});

test('a download goes where the user says', async () => {
  const target = join(folder, 'saved.txt');
  // A path means save it there, and null is for names that this test does not expect.
  const [window] = await open({rules: {download: name => (name === 'note.txt' ? target : null)}});
  await window.page.run(`void Object.assign(document.createElement('a'),
    {href: URL.createObjectURL(new Blob(['saved text'])), download: 'note.txt'}).click()`);
  // As long as the file does not exist readFile rejects, and the poll goes on.
  await expect.poll(() => readFile(target, 'utf8')).toBe('saved text');

  // Deliberately the same target as before: a download that breaks off after 4 of 100 bytes must
  // leave the finished file alone.
  const [other] = await open({rules: {download: () => target, navigate: () => true}});
  await other.page.run(`void (location.href = '${web}/half')`);
  const dialog = await findPage('ovelt-dialog');
  await dialog.getByText('could not be written').waitFor();
  await closeByKey(dialog, 'Enter');
  expect(await readFile(target, 'utf8')).toBe('saved text');
});

test('a question is answered in its own window while the page that asks is blocked', async () => {
  const question: Question = {
    kind: 'warning',
    title: 'Ovelt Desktop',
    message: 'Are you sure?',
    buttons: ['Stay', 'Leave'],
    preferred: 0,
    dismissed: 0
  };
  // A question from the main process answers the page's held call. The page is blocked all the
  // while, so the question needs a page of its own to be clicked in.
  const [over] = await open({}, 'plain.html', w =>
    w.page.answerHeld('confirm', message => runtime.ask({...question, over: w, message}))
  );
  const answer = over.page.run('shell.callHeld("confirm", "Really?")');
  const dialog = await findPage('ovelt-dialog');
  await dialog.getByRole('alertdialog', {name: 'Really?'}).waitFor();
  await closeBy(dialog, () => dialog.getByRole('button', {name: 'Leave'}).click());
  // The answer is the index of the button: 0 is Stay, 1 is Leave.
  expect(await answer).toBe(1);
  expect(runtime.windows()).toEqual([over]);
  // Here closing the dialog by Escape counts as button 1, so the result cannot be confused with
  // the preferred button, which is 0.
  const dismissed = runtime.ask({...question, dismissed: 1});
  await closeByKey(await findPage('ovelt-dialog'), 'Escape');
  expect(await dismissed).toBe(1);

  // With 300 lines of text the message has to scroll, or the buttons would lie far below the edge
  // of the window.
  const long = runtime.ask({...question, message: 'Another line\n'.repeat(300)});
  const page = await findPage('ovelt-dialog');
  const button = page.getByRole('button', {name: 'Leave'});
  // On a screen of any size.
  expect((await button.boundingBox())!.y).toBeLessThan(500);
  await closeBy(page, () => button.click());
  expect(await long).toBe(1);
});

test('files are picked in a window of our own', async () => {
  const place = join(folder, 'projects');
  await mkdir(join(place, 'inner'), {recursive: true});
  for (const name of ['a.sb3', 'b.SB3', 'c.txt', '...sb3', '._a.sb3', '.profile'])
    await writeFile(join(place, name), '');
  const filter = {label: 'Scratch Project', endings: ['sb3', 'sb2']};

  const opened = runtime.pickFile({purpose: 'open', folder: place, filter});
  let picker = await findPage('ovelt-dialog');
  // Folders come first. The ending is compared without regard to case, so b.SB3 stays; c.txt does
  // not match, and the two other names with a leading dot are hidden.
  expect(await picker.locator('li span').allTextContents()).toEqual(['inner', '...sb3', 'a.sb3', 'b.SB3']);
  await picker.keyboard.press('ArrowDown');
  const list = picker.getByRole('listbox', {name: place});
  await list.getByRole('option', {name: 'Folder inner', selected: true}).waitFor();
  // The focus stays on the list, and a screen reader follows the id named here. It has to be that
  // of the selected option.
  expect(await list.getAttribute('aria-activedescendant')).toBe(
    await list.getByRole('option').first().getAttribute('id')
  );
  await picker.getByText('inner').dblclick();
  await picker.getByText('nothing here').waitFor();
  await picker.locator('.up').click();
  await closeBy(picker, () => picker.getByText('b.SB3').dblclick());
  expect(await opened).toBe(join(place, 'b.SB3'));

  // The folder does not exist, so the picker opens in the nearest one above it. That is why a.sb3
  // is already there.
  const saved = runtime.pickFile({purpose: 'save', folder: join(place, 'missing'), name: 'a.sb3', filter});
  picker = await findPage('ovelt-dialog');
  await picker.getByText('Scratch Project (*.sb3, *.sb2)').waitFor();
  await picker.keyboard.press('Enter');
  await picker.getByText('“a.sb3” already exists').waitFor();
  await picker.getByRole('button', {name: 'Cancel'}).click();
  const path = picker.locator('.path input');
  // A misspelt name typed into the path field is taken relative to the present folder, and the
  // message names the full path.
  await path.fill('iner');
  await path.press('Enter');
  await picker.getByText(`There is no folder “${join(place, 'iner')}”`).waitFor();
  await path.fill('inner');
  await path.press('Enter');
  await picker.getByText('There is no folder').waitFor({state: 'hidden'});
  await picker.locator('.up').click();
  // A second click in the same place does not replace the file.
  await writeFile(join(place, 'inner', 'a.sb3'), '');
  // The ending is added to the typed name, so inner/a means a.sb3 in that folder, which has just
  // been written.
  await picker.getByLabel('Name').fill('inner/a');
  await picker.getByRole('button', {name: 'Save'}).dblclick();
  await picker.getByText('“a.sb3” already exists').waitFor();
  await picker.getByRole('button', {name: 'Cancel'}).click();
  // Matches only if the field has the focus, so this also checks that cancelling the question
  // leads back to the name.
  await picker.getByLabel('Name').and(picker.locator(':focus')).fill('Cats/Dogs');
  await picker.keyboard.press('Enter');
  await picker.getByText(`There is no folder “${join(place, 'Cats')}”`).waitFor();
  await picker.getByLabel('Name').fill('new');
  await closeBy(picker, () => picker.getByRole('button', {name: 'Save'}).click());
  expect(await saved).toBe(join(place, 'new.sb3'));

  // The name leads to a folder: the file there is meant, not one of the same name here.
  const replaced = runtime.pickFile({purpose: 'save', folder: place, name: 'inner/a', filter});
  picker = await findPage('ovelt-dialog');
  await picker.keyboard.press('Enter');
  await closeBy(picker, () => picker.getByRole('button', {name: 'Replace'}).click());
  expect(await replaced).toBe(join(place, 'inner', 'a.sb3'));

  const typed = runtime.pickFile({purpose: 'open', folder: place, filter});
  picker = await findPage('ovelt-dialog');
  await picker.locator('.path input').fill('inner/b.sb3');
  await picker.keyboard.press('Enter');
  // The message leaves the picker open, and a corrected path can be entered in the same field.
  await picker.getByText('There is no file or folder').waitFor();
  await picker.locator('.path input').fill('inner/a.sb3');
  await closeByKey(picker, 'Enter');
  expect(await typed).toBe(join(place, 'inner', 'a.sb3'));

  const cancelled = runtime.pickFile({purpose: 'open', folder: place});
  await closeByKey(await findPage('ovelt-dialog'), 'Escape');
  expect(await cancelled).toBe(null);
  // Six files and one folder, as at the start: the picker only returns paths, and new.sb3 was
  // never written.
  expect((await readdir(place)).length).toBe(7);
});

test('a project is saved into the folder that is made for it', async () => {
  const place = join(folder, 'games');
  await mkdir(join(place, 'Old'), {recursive: true});
  await writeFile(join(place, 'taken'), '');
  // The promise of the choice is wrapped in a list. Returned bare, it would be awaited together
  // with the function, which could then not end before the file is picked.
  const save = async (): Promise<[picker: Page, chosen: Promise<string | null>]> => {
    const filter = {label: 'Scratch 3 Project', endings: ['sb3']};
    const chosen = runtime.pickFile({purpose: 'save', folder: place, name: 'a.sb3', filter});
    return [await findPage('ovelt-dialog'), chosen];
  };
  const name = async (picker: Page, text: string): Promise<void> => {
    // The name is typed without another click, so the new field has to take the focus and keep it
    // through the double click.
    await picker.getByTitle('New Folder').dblclick();
    await picker.keyboard.type(text);
  };
  let [picker, chosen] = await save();
  // One name belongs to a file. The other has 90 characters of 3 bytes each, 270 in all, and
  // common file systems allow 255.
  for (const problem of ['taken', '作'.repeat(90)]) {
    await name(picker, problem);
    await picker.getByRole('button', {name: 'Save'}).click();
    await picker.getByRole('alert').getByText(problem).waitFor();
    // Escape ends only the naming of the folder here; the picker stays open for the next round.
    await picker.getByLabel('New Folder').press('Escape');
  }
  // 85 characters make exactly 255 bytes, which would fit alone. The ending .sb3 brings it to 259.
  await picker.getByLabel('Name').fill('作'.repeat(85));
  await picker.keyboard.press('Enter');
  await picker.getByText('is too long').waitFor();
  await picker.getByLabel('Name').fill('a');
  // Names two folders, one within the other. Both are made when the project is saved.
  await name(picker, 'New/2');
  await closeBy(picker, () => picker.getByRole('button', {name: 'Save'}).click());
  expect(await chosen).toBe(join(place, 'New', '2', 'a.sb3'));

  [picker, chosen] = await save();
  // The folder exists already, so leaving the field simply goes into it.
  await name(picker, 'Old');
  await picker.getByLabel('Name').click();
  await picker.getByRole('listbox', {name: join(place, 'Old')}).waitFor();
  await picker.locator('.up').click();
  await picker.getByRole('listbox', {name: place, exact: true}).waitFor();
  // Cancelling must not leave a folder behind. The listing below contains New from the first
  // round, but not Never.
  await name(picker, 'Never');
  await closeBy(picker, () => picker.getByRole('button', {name: 'Cancel'}).click());
  expect([await chosen, await readdir(place)]).toEqual([null, ['New', 'Old', 'taken']]);
});
