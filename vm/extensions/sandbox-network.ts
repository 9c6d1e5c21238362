import {MARK, type MarkedAnswer} from '../../platform/desktop-runtime/marked-request';
import {isOwnAddress} from '../../platform/desktop-runtime/addresses';
import {shownAddress} from './shown-address';

/** What a sandbox asks the page to fetch. Its own policy lets nothing out. */
export interface SandboxRequest {
  url: string;
  method: string;
  headers: Array<[string, string]>;
  body: Blob | null;
  mode: RequestMode;
  cache: RequestCache;
  redirect: RequestRedirect;
}

type ResponseFacts = Pick<Response, 'url' | 'status' | 'statusText' | 'type' | 'redirected' | 'ok'>;
export interface SandboxResponse extends ResponseFacts {
  headers: Array<[string, string]>;
}

const REDIRECTS = [301, 302, 303, 307, 308];
const MOST_REDIRECTS = 20;
/** Of an answer that nobody may read. */
const UNREAD = {url: '', status: 0, statusText: '', type: 'opaque', ok: false, body: null, redirected: false} as const;

/** The request that follows, as browsers make it. */
function redirect(request: SandboxRequest, status: number, target: URL): SandboxRequest {
  const {method} = request;
  const dropsBody = status === 303 ? !['GET', 'HEAD'].includes(method) : status < 307 && method === 'POST';
  const isForeign = target.origin !== new URL(request.url).origin;
  const headers = request.headers.filter(
    ([name]) => !(dropsBody && /^content-/i.test(name)) && !(isForeign && /^authorization$/i.test(name))
  );
  return {...request, url: target.href, headers, ...(dropsBody && {method: 'GET', body: null})};
}

/** What the two ends of a socket's port say to each other. */
export type SocketOrder = {send: string | ArrayBuffer | Blob} | {close: [code?: number, reason?: string]};
export type SocketNews =
  | {open: {protocol: string; extensions: string}}
  | {message: string | ArrayBuffer | Blob}
  | {error: true}
  | {close: {code: number; reason: string; wasClean: boolean}};

/**
 * The way out of the sandboxes: the page makes their requests, once `canFetch` has allowed the address. Sockets close
 * with the sandbox that asked for them, when `callerEnd` aborts.
 */
export function createSandboxNetwork(
  canFetch: (url: string) => Promise<boolean>,
  callerEnd: () => AbortSignal | null,
  getAnswerTo: () => ((mark: string) => Promise<MarkedAnswer>) | undefined
) {
  const demand = async (url: string): Promise<void> => {
    if (isOwnAddress(url) || !(await canFetch(url)))
      throw new Error(`Permission to fetch ${shownAddress(url)} rejected.`);
  };

  /** Asks about each address before the request goes there. */
  async function fetchInSteps(
    request: SandboxRequest,
    signal: AbortSignal,
    answerTo: (mark: string) => Promise<MarkedAnswer>
  ): Promise<ResponseFacts & Pick<Response, 'body' | 'headers'>> {
    let next = request;
    for (let steps = 0; steps <= MOST_REDIRECTS; steps++) {
      const {url, mode, ...options} = next;
      const mark = MARK + crypto.randomUUID();
      const isUnread = mode === 'no-cors';
      // In that mode a browser follows every redirect.
      const response = await fetch(`${url.split('#')[0]}#${mark}`, {
        ...options,
        mode: isUnread ? 'cors' : mode,
        redirect: 'manual',
        credentials: 'omit',
        signal
      }).catch(error => {
        if (!isUnread || signal.aborted) throw error;
        return null;
      });
      if (response && response.type !== 'opaqueredirect') {
        const {status, statusText, type, ok, body, headers} = response;
        return {url: response.url, status, statusText, type, ok, body, headers, redirected: steps > 0};
      }
      const {status, location} = await answerTo(mark);
      if (!location || !REDIRECTS.includes(status)) return {...UNREAD, headers: new Headers()};
      next = redirect(next, status, new URL(location, url));
      if (!/^https?:/.test(next.url)) throw new TypeError('The site leads out of the web');
      await demand(next.url);
    }
    throw new TypeError('Too many redirects');
  }

  return {
    demand,

    /** The answer's body comes on the port as a stream; whatever the sandbox posts there ends the request. */
    async fetch(request: SandboxRequest, port: MessagePort): Promise<SandboxResponse> {
      const {url, ...options} = request;
      await demand(url);
      const abort = new AbortController();
      port.onmessage = () => abort.abort();
      // The editor's cookies are not the extension's.
      const answerTo = options.redirect === 'follow' && getAnswerTo();
      const response = answerTo
        ? await fetchInSteps(request, abort.signal, answerTo)
        : await fetch(url, {...options, credentials: 'omit', signal: abort.signal});
      // Without the desktop application the browser has gone there already.
      if (!answerTo && response.redirected) await demand(response.url);
      const {status, statusText, type, redirected, ok, body} = response;
      port.postMessage(body, body ? [body] : []);
      return {url: response.url, status, statusText, type, redirected, ok, headers: [...response.headers]};
    },

    async connect(url: string, protocols: string[], port: MessagePort): Promise<void> {
      const end = callerEnd();
      await demand(url);
      if (end?.aborted) return;
      const socket = new WebSocket(url, protocols);
      const tell = (news: SocketNews): void => port.postMessage(news);
      socket.onopen = () => tell({open: {protocol: socket.protocol, extensions: socket.extensions}});
      socket.onmessage = ({data}) => tell({message: data});
      socket.onerror = () => tell({error: true});
      socket.onclose = ({code, reason, wasClean}) => tell({close: {code, reason, wasClean}});
      port.onmessage = ({data}: MessageEvent<SocketOrder>) => {
        if ('send' in data) socket.send(data.send);
        else socket.close(...data.close);
      };
      end?.addEventListener('abort', () => socket.close());
    }
  };
}
