/*
 * Checks how the application's schemes answer: from an address, through its row of the table, to
 * the status, headers and bytes that a page gets. Data previews, the memory cache, redirects to
 * the offline copies, Brotli limits and the privileged fetch are tested beside it. The tests work
 * on files installed in a sandbox folder and on a server on this computer, whose answer each test
 * sets before it asks. Settings are shared by the whole file: cloudExtensions is off for the first
 * group and on for the gallery test, which needs the site to be asked.
 */
import {createServer, type IncomingMessage, type Server, type ServerResponse} from 'node:http';
import type {AddressInfo} from 'node:net';
import {existsSync, readFileSync} from 'node:fs';
import {join} from 'node:path';
import {brotliCompressSync, brotliDecompressSync} from 'node:zlib';
import {afterAll, beforeAll, beforeEach, describe, expect, test, vi} from 'vitest';
import {application, install, userData} from '../testing/sandbox';
import {useFakeDesktop} from '../testing/fake-desktop';
import {Settings} from '../settings';
import {compress, decompress} from './brotli';
import {addDataPreview, dataPreviewService} from './data-previews';
import {cacheBudget, clearMemoryCache, MemoryCache} from './file-cache';
import {getAssetRedirect} from './offline-library';
import {privilegedFetch} from './privileged-fetch';
import {answerRequest} from './register-schemes';
import {toRemoteFallbackURL} from './remote-fallback';
import {getExtensionLibraryRedirect} from './request-redirects';
import {FILE_SCHEMES, INTERCEPTED_URL_PATTERNS, type Metadata} from './scheme-table';

const desktop = useFakeDesktop();
beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

/**
 * The record defaults to the row named by the text before the first colon. A scheme that is not in
 * the table, such as the gallery test's own, has to bring its record along.
 */
async function get(url: string, record = FILE_SCHEMES.get(url.split(':')[0])!) {
  const {status, headers, body} = await answerRequest(record, new URL(url));
  return {status, headers, type: headers['content-type'], text: Buffer.from(body).toString()};
}

describe("the application's own addresses", () => {
  // The places matter. The helper page lies under src-renderer/editor alone, so reading it takes
  // the moreFiles folder. The file secret.html lies just outside the editor folder, so a path that
  // climbed out would find a real file and not fail merely because nothing is there.
  beforeAll(() => {
    install('editor/gui/gui.html', '<p>editor');
    install('editor/a b.png', 'picture');
    install('secret.html', 'secret');
    install('src-renderer/about/about.html', 'address:has <a href="address:website"> page:locale');
    install('src-renderer/editor/gui/migrate-helper.html', 'helper');
    install('src-renderer/update/update.html', 'update');
    install('dist-extensions/index.html.br', brotliCompressSync('gallery'));
    install('dist-extensions/tools/clock.html.br', brotliCompressSync('clock'));
    install('dist-library-files/0123456789abcdef0123456789abcdef.png.br', brotliCompressSync('RIFF....WEBPVP8 '));
    install('dist-library-files/0123456789abcdef0123456789abcdef.wav.br', brotliCompressSync('RIFF....WAVEfmt '));
    Settings.cloudExtensions = false;
  });

  // The gallery rows go through each added part of a name: "./" becomes index.html and then
  // index.html.br, "tools/clock" becomes tools/clock.html.br. The library's .png holds WebP data
  // and is typed by its bytes. The .wav begins with the same RIFF, so those four letters alone
  // must not decide. In the about page "address:has" names no known address and stays as it is.
  test.each([
    ['zp-editor://./gui/gui.html?a=b#c', 'text/html', '<p>editor'],
    ['zp-editor://./a%20b.png', 'image/png', 'picture'],
    ['zp-editor://./gui/migrate-helper.html', 'text/html', 'helper'],
    ['zp-about://./about.html?version=1', 'text/html', 'address:has <a href="https://ovelt.test"> en'],
    ['zp-extensions://./', 'text/html', 'gallery'],
    ['zp-extensions://./tools/clock', 'text/html', 'clock'],
    ['zp-library://./0123456789abcdef0123456789abcdef.png', 'image/webp', 'RIFF....WEBPVP8 '],
    ['zp-library://./0123456789abcdef0123456789abcdef.wav', 'audio/wav', 'RIFF....WAVEfmt ']
  ])('%s', async (url, type, text) => expect(await get(url)).toMatchObject({status: 200, type, text}));

  // Escaped slashes and backslashes survive the parsing of a URL, so a climb such as "..%2f" shows
  // only after decoding, and the check has to come after that. The "<" that ends two of the
  // messages is the markup right behind them: it proves that the extension is empty in the first
  // row, and that the query with its token is left out in the last.
  test.each([
    ['zp-editor://./gui/', 'Invalid file extension: <'],
    ['zp-editor://./gui/gui.HTML', 'Invalid file extension: .HTML'],
    ['zp-extensions://./samples/x.sb3', 'Invalid file extension: .sb3'],
    ['zp-editor://./..%2fsecret.html', 'Path traversal blocked'],
    ['zp-extensions://./..%2f..%2fsecret', 'Path traversal blocked'],
    ['zp-editor://./..%5csecret.html', 'Path traversal blocked'],
    ['zp-extensions://./tools%5c..%5c..%5csecret', 'Path traversal blocked'],
    ['zp-editor://./%ff.html', 'URI malformed'],
    ['zp-library://./missing.png', 'Failed to read file: missing.png'],
    ['zp-editor://./%3Cimg%3E.html?token=1', 'URL: zp-editor://./%3Cimg%3E.html<']
  ])('%s is refused', async (url, message) => {
    const {status, text, headers} = await get(url);
    expect(status).toBe(400);
    expect(text).toContain(message);
    // A refusal carries this policy whatever the scheme's own one is: zp-editor has none in the
    // table, the galleries have one that admits scripts.
    expect(headers['content-security-policy']).toBe("default-src 'none'");
  });

  test('policies and framing', async () => {
    // These are the web forms of the editor's and the migration page's origins. For an embeddable
    // row this part is joined to the row's own policy, and it stands alone where the row has none,
    // as for zp-editor below.
    const framing = 'frame-ancestors https://zp-editor.ovelt.invalid https://zp-legacy.ovelt.invalid';
    const about = (await get('zp-about://./about.html')).headers;
    expect(about['content-security-policy']).toBe(
      `default-src 'none'; style-src 'unsafe-inline'; script-src 'unsafe-inline'; ${framing}`
    );
    expect(about).not.toHaveProperty('x-frame-options');
    const update = (await get('zp-update://./update.html')).headers;
    // The pattern is anchored at its end, so nothing about framing may follow the row's own
    // policy. A row that is not embeddable gets x-frame-options instead.
    expect(update['content-security-policy']).toMatch(/; connect-src https:\/\/desktop\.ovelt\.test$/);
    expect(update['x-frame-options']).toBe('DENY');
    expect((await get('zp-editor://./gui/gui.html')).headers['content-security-policy']).toBe(framing);
  });
});

test('data addresses are pages of their own while they are shown', async () => {
  // The first comma ends the header, %2C is decoded to a comma of the text, and "#d" is a
  // fragment, which is no part of the data.
  const preview = addDataPreview('data:text/html;charset=utf-8,<p>a%2Cb,c#d');
  const answer = () => dataPreviewService.answer(new URL(preview.url));
  expect(await answer()).toMatchObject({status: 200, body: Buffer.from('<p>a,b,c')});
  // With that word a sandboxed page would keep the origin of its address and share its storage
  // with other pages there.
  expect((await answer()).headers['content-security-policy']).not.toContain('allow-same-origin');
  preview.remove();
  expect((await answer()).status).toBe(404);
  // A percent sign without two hex digits behind it stays as it is, and %E9 becomes one byte that
  // is not valid UTF-8. decodeURIComponent would throw on both, so the bytes are compared as
  // Latin-1.
  const odd = await dataPreviewService.answer(new URL(addDataPreview('data:,100%25 50% caf%E9').url));
  expect(Buffer.from(odd.body).toString('latin1')).toBe('100% 50% café');
  const picture = await dataPreviewService.answer(new URL(addDataPreview('data:image/png;base64,iVBO').url));
  expect(picture).toMatchObject({headers: {'content-type': 'image/png'}, body: Buffer.from('iVBO', 'base64')});
});

// The cache holds 10 bytes in all and 6 for one entry. Reading "a" leaves "b" as the oldest, so
// "c" would make 12 bytes and pushes "b" out. "large" has 7 bytes and is not taken in, nor does it
// displace anything. The new "c" replaces the old one's 4 bytes with 5, which gives 4 + 5 = 9.
test('the memory cache keeps what was used last', () => {
  const cache = new MemoryCache(10, 6);
  cache.set('a', Buffer.alloc(4));
  cache.set('b', Buffer.alloc(4));
  cache.get('a');
  cache.set('c', Buffer.alloc(4));
  cache.set('large', Buffer.alloc(7));
  cache.set('c', Buffer.alloc(5));
  expect(['a', 'b', 'c', 'large'].filter(key => cache.has(key))).toEqual(['a', 'c']);
  expect(cache.bytes).toBe(9);
  // One hundredth of the memory, held between 24 and 128 megabytes: for 2 GB that would be about
  // 20 MB and is raised to 24, for 8 GB it is 85899345 bytes, for 32 GB it is cut to 128 MB.
  expect([2, 8, 32].map(gigabytes => cacheBudget(gigabytes * 2 ** 30))).toEqual([25165824, 85899345, 134217728]);
});

test('requests to galleries and asset servers go to the offline copies', async () => {
  const file = '0123456789abcdef0123456789abcdef.svg';
  const library = async (): Promise<ReadonlySet<string>> => new Set([file]);
  const asset = (path: string) => getAssetRedirect(`https://assets.scratch.test/${path}`, undefined, library);
  // Three results are told apart: the library's address for a file it has, "pass" for a name of an
  // asset's form that it lacks, and undefined for a path that is no asset. Names are compared
  // exactly, so capitals do not match.
  expect(await asset(`get/${file}/`)).toBe(`zp-library://./${file}`);
  expect(await asset('0123456789ABCDEF0123456789ABCDEF.svg')).toBe('pass');
  expect(await asset('0123456789abcdef0123456789abcdef.jpeg')).toBe('pass');
  expect(await asset('about')).toBeUndefined();

  // The origin must agree in protocol, host and port. Query and fragment are dropped, while
  // escapes such as %20 stay escaped. Text that is no address gives undefined and does not throw.
  const cases = {
    'https://extensions.zepharion.test/a%20b.js?x=1#y': 'zp-extensions://./a%20b.js',
    'https://quenby.test/extensions/x.json': 'xq-extensions://./x.json',
    'https://quenby.test/extensions': 'xq-extensions://./',
    'https://quenby.test/extensionsx': 'xq-extensions://./x',
    'https://quenby.test/other': 'xq-extensions://./other',
    'http://quenby.test/extensions/x.json': undefined,
    'https://quenby.test:444/x.json': undefined,
    'https://www.quenby.test/x.json': undefined,
    'about:blank': undefined,
    nothing: undefined
  };
  expect(Object.fromEntries(Object.keys(cases).map(url => [url, getExtensionLibraryRedirect(url)]))).toEqual(cases);
  // The pattern is made from the origin without stripPrefix, so it covers the whole site and not
  // just its gallery.
  expect(INTERCEPTED_URL_PATTERNS).toContain('https://quenby.test/*');
  expect(INTERCEPTED_URL_PATTERNS).toContain('https://assets.scratch.test/*');
});

test('Brotli data is bounded', async () => {
  expect((await decompress(await compress(Buffer.from('text')))).toString()).toBe('text');
  await expect(decompress(Buffer.alloc(65 * 2 ** 20))).rejects.toThrow(
    'Brotli 输入体积 65MB 超过上限 64MB，已拒绝处理'
  );
  await expect(decompress('text' as never)).rejects.toThrow('Brotli 输入必须是 Buffer');
  await expect(compress(null as never)).rejects.toThrow('待压缩数据必须是 Buffer');
  // Zeros shrink to very little, so this input passes the limit of 64 MB and has to be stopped by
  // the size of what comes out.
  const bomb = brotliCompressSync(Buffer.alloc(257 * 2 ** 20), {params: {1: 1}});
  await expect(decompress(bomb)).rejects.toThrow();
});

describe('with a server', () => {
  let server: Server;
  let base: string;
  // Looked up at each request, so a test changes the server's behaviour by assigning it, without a
  // new server.
  let answer: (request: IncomingMessage, response: ServerResponse) => void;
  const requests: string[] = [];
  beforeAll(async () => {
    server = createServer((request, response) => {
      requests.push(request.url!);
      answer(request, response);
    });
    // Port 0 lets the system pick a free one, which is known only once the server listens.
    await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
    base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  afterAll(() => {
    // One answer below is never ended, and close() alone would wait for its connection.
    server.closeAllConnections();
    server.close();
  });

  test('the privileged fetch takes whole answers only', async () => {
    answer = (request, response) => response.end(`{"agent": "${request.headers['user-agent']}"}`);
    expect(await privilegedFetch.json(`${base}/x`)).toEqual({agent: 'ovelt-desktop/2.1.0'});
    // A redirect counts as a failure and is not followed. The message names the address without
    // its query, since that may hold a token.
    answer = (_, response) => response.writeHead(302, {location: '/'}).end();
    await expect(privilegedFetch(`${base}/x?token=secret`)).rejects.toThrow(`HTTP error 302 while fetching ${base}/x`);
    await expect(privilegedFetch(`${base}/x?token=secret`)).rejects.not.toThrow('secret');
    // The limit is inclusive: 5 bytes pass a limit of 5 and fail one of 4.
    answer = (_, response) => response.end('12345');
    expect((await privilegedFetch(base, {maxBytes: 5})).length).toBe(5);
    await expect(privilegedFetch(base, {maxBytes: 4})).rejects.toThrow('Response too large (> 4 bytes)');
    // The headers and a first piece do arrive, so what runs out is the time without data, not the
    // wait for an answer.
    answer = (_, response) => void response.write('never ends');
    await expect(privilegedFetch(base, {idleMs: 50})).rejects.toThrow('Timed out after 50ms without data');
    answer = (_, response) => {
      // Promises 9 bytes and sends 3. The short delay lets them leave before the connection is
      // cut, so the fetch fails in the middle of a body.
      response.writeHead(200, {'content-length': 9}).write('cut');
      setTimeout(() => response.destroy(), 10);
    };
    await expect(privilegedFetch(base)).rejects.toThrow('Response aborted');
    await expect(privilegedFetch('file:///etc/passwd')).rejects.toThrow();
  });

  test('gallery files come from the disk at once, and fresher the next time', async () => {
    install('dist-test/page.html.br', brotliCompressSync('installed'));
    Settings.cloudExtensions = true;
    const root = join(application, 'dist-test');
    const record: Metadata = {scheme: 'test-gallery', root, brotli: true, remoteFallback: base};
    const read = async (name: string): Promise<string> => (await get(`test-gallery://./${name}`, record)).text;
    const stored = join(userData, 'test-gallery/page.html.br');
    answer = (_, response) => response.end('fresh');
    requests.length = 0;
    // The installed copy is returned although the site already has a newer one; that one is
    // fetched meanwhile and stored, compressed, under the user's data.
    expect(await read('page.html')).toBe('installed');
    await expect.poll(() => existsSync(stored)).toBe(true);
    expect(brotliDecompressSync(readFileSync(stored)).toString()).toBe('fresh');
    await expect.poll(() => read('page.html')).toBe('fresh');
    // With the memory emptied, "fresh" can only come from the stored file, which therefore goes
    // before the installed one.
    clearMemoryCache();
    expect(await read('page.html')).toBe('fresh');
    // No folder has this file, so the read has to wait for the site. Its address keeps the escaped
    // space.
    expect(await read('only%20there.txt')).toBe('fresh');
    expect(requests).toContain('/only%20there.txt');

    // A site that fails is left alone for a while.
    answer = (_, response) => response.writeHead(500).end();
    // Emptied in place, because the server's handler adds to this same array. Two reads then lead
    // to one request: the second finds the site marked as failing.
    requests.length = 0;
    expect(await read('missing.txt')).toContain('Failed to read file: missing.txt');
    expect(await read('missing.txt')).toContain('Failed to read file: missing.txt');
    expect(requests).toEqual(['/missing.txt']);
    desktop.online = false;
  });

  // A backslash counts as a slash and a space is escaped. A ".." makes the whole address undefined
  // even where it would stay inside the site, and so does a path that names no file.
  test('remote addresses never climb', () => {
    expect(toRemoteFallbackURL('https://x.test/extensions', '/a b\\c.js')).toBe('https://x.test/extensions/a%20b/c.js');
    expect(toRemoteFallbackURL('https://x.test', 'a/../b')).toBeUndefined();
    expect(toRemoteFallbackURL('https://x.test', '/')).toBeUndefined();
  });
});
