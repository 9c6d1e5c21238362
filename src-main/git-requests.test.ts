/*
 * Runs serveGitRequest against a real HTTP server on the loopback address and checks both ends:
 * what reaches the server, and what the page is told. The server notes each request in `asked` and
 * picks its answer by the start of the path: a redirect of one of three kinds, or a body of
 * 3,000,000 bytes. ask() plays the page on one end of a port pair and boils the answers down to
 * one value to compare. `asked` is shared by the tests and emptied before each, so its indexes
 * count the requests of the running test alone.
 */
import {createServer, type IncomingMessage, type Server} from 'node:http';
import type {AddressInfo} from 'node:net';
import {buffer} from 'node:stream/consumers';
import {afterAll, afterEach, beforeAll, beforeEach, expect, it, vi} from 'vitest';
import type {GitAnswer, GitRequest} from '../common/desktop-bridge';
import {serveGitRequest} from './git-requests';
import {createPortPair} from './testing/fake-desktop';

let server: Server;
/**
 * Set in beforeAll, so it has no value yet while the tests are being collected. That is why the
 * it.each table below holds bare paths and the test itself puts the site in front.
 */
let site: string;
/**
 * In the order in which the bodies were fully received, redirected requests included.
 */
const asked: Array<{method?: string; url?: string; headers: IncomingMessage['headers']; length: number}> = [];

beforeAll(async () => {
  server = createServer((request, response) => {
    // The request is noted only after its body has been read to the end, and answered after that.
    // So `length` covers the whole body, and the entry is there by the time the caller sees an
    // answer.
    void buffer(request).then(({length}) => {
      const {method, url, headers} = request;
      asked.push({method, url, headers, length});
      // A location without a host, which follow() has to resolve against the current address.
      // '/moved.git/info/refs' leads to '/new.git/info/refs', and that gets the plain answer at
      // the bottom.
      if (url!.startsWith('/moved')) response.writeHead(301, {location: url!.replace('moved', 'new')}).end();
      else if (url!.startsWith('/other')) {
        // The same server under its other name: '/other/game.git/info/refs' on localhost leads to
        // '/game.git/info/refs' on 127.0.0.1. The host differs, as the login test needs, yet the
        // second request still lands in `asked`.
        response
          .writeHead(301, {location: `${site.replace('localhost', '127.0.0.1')}${url!.slice('/other'.length)}`})
          .end();
      } else if (url!.startsWith('/away')) response.writeHead(301, {location: `${site}/private`}).end();
      else response.end(Buffer.alloc(3_000_000, 7));
    });
  });
  // Port 0 lets the system pick a free port. It is known only once the server listens, so `site`
  // has to be put together after this wait.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  site = `http://localhost:${(server.address() as AddressInfo).port}`;
});
afterAll(() => void server.close());
beforeEach(() => {
  // Emptied in place, because the server's handler keeps adding to this same array.
  asked.length = 0;
  // serveGitRequest logs every failure that it reports to the page, and several tests provoke
  // failures on purpose.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

/** What a page gets: the head, the length of the body, or the error. */
async function ask(request: GitRequest, body: Uint8Array[] = []) {
  // `page` stands for the asking page, `main` is the end that serveGitRequest reads from and
  // replies on.
  const [page, main] = createPortPair();
  const answers: GitAnswer[] = [];
  const ended = new Promise<void>(resolve => {
    page.onMessage((answer: GitAnswer) => {
      answers.push(answer);
      // An exchange closes with either of these two, so waiting for only one would hang the tests
      // of the other outcome.
      if ('end' in answer || 'error' in answer) resolve();
    });
  });
  // For a POST the listener on the other end is attached during the serveGitRequest call below, so
  // the pair must not drop what is sent before that. For a GET the body is never read, and the end
  // mark simply stays unused.
  for (const chunk of body) void page.send({chunk});
  void page.send({end: true});
  serveGitRequest(main, request);
  await ended;
  const error = answers.find(answer => 'error' in answer)?.error;
  // Bodies arrive in pieces of at most 2 ** 20 bytes, so 3,000,000 bytes take at least three
  // answers. The head and the end mark count as 0.
  const length = answers.reduce((sum, answer) => sum + ('chunk' in answer ? answer.chunk.length : 0), 0);
  // A failure comes back as its bare text, which is why some tests compare with toBe. Otherwise
  // the first answer is the head, since it is sent before any piece of the body.
  return error ?? {...answers[0], length};
}
/**
 * In lower case, because Node hands over the names of received headers that way and the tests
 * compare them directly.
 */
const headers = {authorization: 'Basic x', accept: 'y'};

it('carries questions to a Git server and answers back', async () => {
  const info = `${site}/game.git/info/refs?service=git-upload-pack`;
  expect(await ask({url: info, method: 'GET', headers})).toMatchObject({status: 200, url: info, length: 3_000_000});
  // The caller's headers arrive unchanged, while the user agent is set by serveGitRequest itself.
  expect(asked[0].headers).toMatchObject({...headers, 'user-agent': expect.stringMatching(/^git\//)});

  const pack = `${site}/game.git/git-receive-pack`;
  // 3 + 4 = 7 bytes end before the limit of 2 ** 20, so the body is joined and sent whole, with
  // its length in the head.
  await ask({url: pack, method: 'POST', headers}, [new Uint8Array(3), new Uint8Array(4)]);
  expect(asked[1]).toMatchObject({length: 7, headers: {'content-length': '7'}});
  // After the first 900,000 bytes the limit of 1,048,576 is not yet passed, so reading goes on.
  // The second piece makes 1,800,000, and the body becomes a stream of unknown length. The total
  // proves that the pieces read before the switch are not lost.
  await ask({url: pack, method: 'POST', headers}, [new Uint8Array(900_000), new Uint8Array(900_000)]);
  expect(asked[2]).toMatchObject({length: 1_800_000, headers: {'transfer-encoding': 'chunked'}});

  const moved = info.replace('game', 'moved');
  // The page is told the address that answered in the end, not the one it asked for.
  expect(await ask({url: moved, method: 'GET', headers})).toMatchObject({url: info.replace('game', 'new')});
});

it('keeps the login from a server that it is sent on to', async () => {
  const url = `${site}/other/game.git/info/refs?service=git-upload-pack`;
  expect(await ask({url, method: 'GET', headers})).toMatchObject({status: 200});
  expect(asked.map(request => request.headers.authorization)).toEqual([headers.authorization, undefined]);
});

// Each row breaks another part of the check: a path that is no endpoint, both endpoints with the
// wrong method, an endpoint that appears only inside a query, and a method that has no pattern at
// all. The last row starts out as a proper question and is redirected to '/private', so it shows
// that the check is repeated for every redirect.
it.each<[method: string, path: string]>([
  ['GET', '/game.git/config'],
  ['GET', '/game.git/git-upload-pack'],
  ['POST', '/game.git/info/refs?service=git-upload-pack'],
  ['GET', '/?x=/info/refs?service=git-upload-pack'],
  ['DELETE', '/game.git/git-upload-pack'],
  ['GET', '/away/info/refs?service=git-upload-pack']
])('refuses to %s %s', async (method, path) => {
  // The cast gets 'DELETE' past the type, as a page's message could hold any method at run time.
  expect(await ask({url: site + path, method: method as 'GET', headers})).toBe('Failed to fetch');
  // The '/away' address is itself a valid question and does reach the server, so it is left out of
  // the count. A request for '/private' would remain in the list and fail the test.
  expect(asked.filter(({url}) => !url!.startsWith('/away'))).toEqual([]);
});

it('says of every server that cannot be reached the same', async () => {
  // Port 1 is expected to have no listener, so here fetch itself fails. The file address below is
  // turned down before any fetch. The page gets the same words for both, and the cause goes only
  // to the log.
  const url = 'http://localhost:1/game.git/info/refs?service=git-upload-pack';
  expect(await ask({url, method: 'GET', headers: {}})).toBe('Failed to fetch');
  expect(await ask({url: 'file:///etc/info/refs?service=git-upload-pack', method: 'GET', headers: {}})).toBe(
    'Failed to fetch'
  );
});
