import type {GitAnswer, GitRequest, GitRequestPart} from '../common/desktop-bridge';
import {mayShareLogin} from '../common/login-origin';
import type {Port} from '../platform/desktop-runtime';
import {build} from './product';
import {shownAddress} from './shown-address';

/** Servers tell by this that the caller speaks git. */
const USER_AGENT = `git/2 (${build.name}/${build.version})`;
const SERVICE = 'git-(upload|receive)-pack';
const endpoints = {
  GET: new RegExp(`^https?://[^?#]+/info/refs\\?service=${SERVICE}$`, 'i'),
  POST: new RegExp(`^https?://[^?#]+/${SERVICE}$`, 'i')
};
const MOST_REDIRECTS = 5;
/** In bytes. Shorter bodies are sent whole: small servers want to know their length. */
const LONGEST_WHOLE = 2 ** 20;
/** In bytes, of a piece that goes to the page. */
const PIECE = 2 ** 20;

/**
 * Asks a Git server for a page, which servers refuse to answer. Only what git itself would ask: a page must not reach
 * anything else this way.
 */
export function serveGitRequest(port: Port, request: GitRequest): void {
  const reply = (answer: GitAnswer): Promise<void> => port.send(answer);
  const gone = new AbortController();
  port.onEnd(() => gone.abort());
  ask(request, receiveBody(port), gone.signal, reply)
    .catch(error => {
      if (gone.signal.aborted) return;
      const cause = (error as Error).cause ?? error;
      console.error(`Git request to ${shownAddress(String(request.url))} failed:`, cause);
      // These words tell the page that it is the network's fault.
      return reply({error: 'Failed to fetch'});
    })
    .catch(() => {})
    .finally(() => port.end());
}

async function ask(
  request: GitRequest,
  body: AsyncIterable<Uint8Array>,
  signal: AbortSignal,
  reply: (answer: GitAnswer) => Promise<void>
): Promise<void> {
  const response = await follow(request, {
    signal,
    redirect: 'manual',
    ...(request.method === 'POST' && {body: await shorten(body), duplex: 'half'})
  } as RequestInit);
  await reply({
    status: response.status,
    statusText: response.statusText,
    headers: Object.fromEntries(response.headers),
    url: response.url
  });
  for await (const chunk of response.body ?? []) {
    for (let at = 0; at < chunk.length; at += PIECE) await reply({chunk: chunk.subarray(at, at + PIECE)});
  }
  await reply({end: true});
}

/** Wherever the server sends us, it has to be a question of git's again. The login stays with the server it is for. */
async function follow({url, method, headers}: GitRequest, options: RequestInit): Promise<Response> {
  const login = new Headers(headers);
  login.set('user-agent', USER_AGENT);
  for (let at = url, redirects = 0; ; redirects++) {
    if (!Object.hasOwn(endpoints, method) || !endpoints[method].test(at)) throw new Error('Not a request of git');
    const response = await fetch(at, {...options, method, headers: login});
    const target = response.headers.get('location');
    if (method !== 'GET' || !target || response.status < 300 || response.status > 399) return response;
    if (redirects === MOST_REDIRECTS) throw new Error('Too many redirects');
    const next = new URL(target, at);
    if (!mayShareLogin(at, next)) login.delete('authorization');
    at = next.href;
  }
}

/** What the page sends until it says that this was all. */
async function* receiveBody(port: Port): AsyncGenerator<Uint8Array> {
  const parts: GitRequestPart[] = [];
  let wake = (): void => {};
  port.onMessage((part: GitRequestPart) => {
    parts.push(part);
    wake();
  });
  port.onEnd(() => wake());
  for (;;) {
    const part = parts.shift();
    if (part && 'end' in part) return;
    if (part) yield part.chunk;
    else
      await new Promise<void>(resolve => {
        wake = resolve;
      });
  }
}

/** Whole if it is short. */
async function shorten(body: AsyncIterable<Uint8Array>): Promise<Uint8Array | ReadableStream> {
  const rest = body[Symbol.asyncIterator]();
  const first: Uint8Array[] = [];
  let length = 0;
  while (length <= LONGEST_WHOLE) {
    const {done, value} = await rest.next();
    if (done) return Buffer.concat(first);
    first.push(value);
    length += value.length;
  }
  return new ReadableStream({
    async pull(controller) {
      const chunk = first.shift();
      if (chunk) return controller.enqueue(chunk);
      const {done, value} = await rest.next();
      if (done) controller.close();
      else controller.enqueue(value);
    }
  });
}
