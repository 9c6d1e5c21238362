/*
 * Tests the fetching through the surrounding page without a browser: location, document and window
 * are stubs, the stubbed parent records what is posted to it, and the listener that the module
 * registers is kept so that replies can be fed to it by hand. Each test calls openIn first, which
 * gives it a fresh module.
 */
import {beforeEach, expect, it, vi} from 'vitest';

type Message = {type: string; id: number; url: string};
const posted: Array<[Message, string]> = [];
const parent = {postMessage: (message: Message, origin: string) => posted.push([message, origin])};
let receive: (event: object) => void;

async function openIn(parentOrigin: string, query = '?vn_bridge=1'): Promise<typeof import('./parent-fetch')> {
  // The module counts its requests and holds the pending ones itself; without a reset the ids
  // would not start at 1 in each test.
  vi.resetModules();
  vi.stubGlobal('location', {origin: 'https://editor.test', search: query, ancestorOrigins: [parentOrigin]});
  vi.stubGlobal('document', {referrer: ''});
  vi.stubGlobal('window', {
    parent,
    addEventListener: (_: string, listener: typeof receive) => {
      receive = listener;
    }
  });
  return import('./parent-fetch');
}
const reply = (id: number, buffer?: ArrayBuffer, more = {}) =>
  receive({source: parent, origin: 'http://localhost:3000', data: {type: 'vn:fetch-result', id, buffer}, ...more});

beforeEach(() => {
  posted.length = 0;
});

it.each([
  ['?vn_bridge=1', true],
  ['?vn_bridge=true', false],
  ['', false]
])('helps with %s: %s', async (query, helps) => {
  expect((await openIn('http://localhost:3000', query)).isParentBridge()).toBe(helps);
});

it('each request gets its own answer, and only from the page around this one', async () => {
  const {fetchViaParent} = await openIn('http://localhost:3000');
  const [one, two, none] = ['one', 'two', 'none'].map(name => fetchViaParent(`https://p.test/${name}?k=1`));
  expect(posted.map(([{id, url}, origin]) => [id, url.slice(15, 18), origin])).toEqual([
    [1, 'one', 'http://localhost:3000'],
    [2, 'two', 'http://localhost:3000'],
    [3, 'non', 'http://localhost:3000']
  ]);
  // Neither a wrong source nor a wrong origin may settle request 1; if one did, its length would
  // be 9 instead of 1.
  reply(1, new ArrayBuffer(9), {source: {}});
  reply(1, new ArrayBuffer(9), {origin: 'https://evil.test'});
  reply(2, new ArrayBuffer(2));
  reply(1, new ArrayBuffer(1));
  // Request 1 is settled and forgotten by now, so this second answer finds nothing.
  reply(1, new ArrayBuffer(9));
  reply(3);
  expect([(await one).byteLength, (await two).byteLength]).toEqual([1, 2]);
  await expect(none).rejects.toThrow('Parent page could not fetch the resource');
});

it('tells a stranger nothing', async () => {
  const {fetchViaParent} = await openIn('https://evil.test');
  await expect(fetchViaParent('https://p.test/?k=secret')).rejects.toThrow('not trusted');
  expect(posted).toEqual([]);
});

it('gives up after a minute', async () => {
  const {fetchViaParent} = await openIn('http://localhost:3000');
  vi.useFakeTimers();
  // The expectation is attached before the clock moves, so the rejection never goes unhandled.
  const late = expect(fetchViaParent('https://p.test')).rejects.toThrow('Parent page fetch timed out');
  await vi.advanceTimersByTimeAsync(60_000);
  await late;
});
