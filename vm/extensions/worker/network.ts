/*
 * Gives scripts a `fetch` and a `WebSocket` that look like the browser's but hand the work to the
 * page's `network` service. Each request or socket makes a message channel and transfers one end
 * with the call. For a request the kept end receives the body and sends an abort; for a socket it
 * carries orders out and news in. The promise of the call itself reports the answer or the
 * failure.
 */
import type {SharedDispatch} from '../dispatch/shared-dispatch';
import type {FullRequest} from '../allowed-fetch';
import type {SandboxResponse, SocketNews, SocketOrder} from '../sandbox-network';

/** The sandbox's `fetch` and `WebSocket`: the page goes to the network for them. */
export function createNetwork(dispatch: SharedDispatch) {
  // Has to be taken before the worker puts the returned `fetch` in its place, otherwise data and
  // blob addresses would lead back into this function.
  const ownFetch = globalThis.fetch;

  async function fetchThroughPage(target: RequestInfo | URL, options?: RequestInit): Promise<Response> {
    // Lets the browser resolve the address and fill in the defaults. The body from the options is
    // held back until the page has agreed.
    const asked = new Request(target, {...options, body: undefined});
    // These two hold or name what the sandbox has already.
    if (/^(data|blob):/.test(asked.url)) return ownFetch(asked);
    const {url, method, mode, cache, redirect, signal} = asked;
    signal.throwIfAborted();
    const {port1, port2} = new MessageChannel();
    // The first message on the channel is the body, or null for an answer without one. The handler
    // is set before the request leaves.
    const body = new Promise<ReadableStream | null>(resolve => {
      port1.onmessage = ({data}) => resolve(data);
    });
    const aborted = new Promise<never>((_, reject) => {
      signal.addEventListener(
        'abort',
        () => {
          // Tells the page to stop, while the rejection below frees the caller without waiting for
          // its reply.
          port1.postMessage('abort');
          reject(signal.reason);
        },
        {once: true}
      );
    });
    // An abort may come when nobody waits for this promise any more; without a handler it would be
    // reported as an unhandled rejection.
    aborted.catch(() => {});
    const ask = async (): Promise<SandboxResponse> => {
      // A refusal comes before anything copies the body, however large that is.
      await dispatch.call('network', 'demand', url);
      // Adding the body here also sets a fitting content type where the caller gave none, so the
      // headers are read from `full` afterwards.
      const full = options?.body == null ? asked : new Request(asked, {method, body: options.body});
      // A blob's bytes do not pass through the page either.
      const content = method === 'GET' || method === 'HEAD' ? null : await full.blob();
      const headers = [...full.headers];
      const request: FullRequest = {url, method, headers, body: content, mode, cache, redirect};
      return dispatch.transferCall('network', 'fetch', [port2], request, port2);
    };
    const asking = ask().catch(failure => {
      // Callers expect a `TypeError` from `fetch` when the network fails.
      throw new TypeError(textOf(failure));
    });
    const answer = await Promise.race([asking, aborted]);
    // The constructor takes no status of an answer that may not be read, and no address.
    const {status, statusText, headers: given, ...facts} = answer;
    // Status 0 would make the constructor throw, so 200 stands in until the real value is put over
    // it below.
    const response = new Response(await body, {status: status || 200, statusText, headers: given});
    const shown = Object.entries({...facts, status}).map(([name, value]) => [name, {value}]);
    // Own properties hide the getters of `Response`, which are read-only and cannot be assigned.
    return Object.defineProperties(response, Object.fromEntries(shown));
  }

  // `readyState` goes from 0 to 1 on the page's `open`, to 2 on `close()` here and to 3 on the
  // page's `close` or a failed connect.
  class PageSocket extends EventTarget {
    static readonly CONNECTING = 0;
    static readonly OPEN = 1;
    static readonly CLOSING = 2;
    static readonly CLOSED = 3;
    readonly CONNECTING = 0;
    readonly OPEN = 1;
    readonly CLOSING = 2;
    readonly CLOSED = 3;
    readonly url: string;
    readonly bufferedAmount = 0;
    protocol = '';
    extensions = '';
    readyState = 0;
    binaryType: BinaryType = 'blob';
    onopen: ((event: Event) => void) | null = null;
    onmessage: ((event: MessageEvent) => void) | null = null;
    onerror: ((event: Event) => void) | null = null;
    onclose: ((event: CloseEvent) => void) | null = null;
    readonly #port: MessagePort;
    /** Messages come in order, also those that have to be read first. */
    #last: Promise<void> = Promise.resolve();

    constructor(url: string | URL, protocols: string | string[] = []) {
      super();
      for (const type of ['open', 'message', 'error', 'close'] as const) {
        // Looks the handler up when the event fires, so a script may set or replace `onmessage`
        // and the others at any time.
        this.addEventListener(type, event => (this[`on${type}`] as ((event: Event) => void) | null)?.(event));
      }
      // "http:" becomes "ws:" and "https:" becomes "wss:", as only the first four letters are
      // replaced.
      this.url = new URL(url).href.replace(/^http/, 'ws');
      const {port1, port2} = new MessageChannel();
      this.#port = port1;
      port1.onmessage = ({data}: MessageEvent<SocketNews>) => {
        // A binary message may need an asynchronous read; without this chain a text that follows
        // it could overtake it.
        this.#last = this.#last.then(() => this.#take(data));
      };
      dispatch.transferCall('network', 'connect', [port2], this.url, [protocols].flat(), port2).catch(failure => {
        console.error(textOf(failure));
        this.dispatchEvent(new Event('error'));
        // A refused connection ends as a browser's would: an error event, then an unclean close
        // with code 1006.
        return this.#take({close: {code: 1006, reason: '', wasClean: false}});
      });
    }

    send(data: string | ArrayBuffer | ArrayBufferView<ArrayBuffer> | Blob): void {
      if (this.readyState === 0) throw new DOMException('The socket is not open yet', 'InvalidStateError');
      // A view goes as a blob of just its own bytes, since posting it would copy the whole buffer
      // behind it. While closing or closed, data is dropped silently.
      if (this.readyState === 1) this.#order({send: ArrayBuffer.isView(data) ? new Blob([data]) : data});
    }

    close(code?: number, reason?: string): void {
      if (this.readyState > 1) return;
      this.readyState = 2;
      this.#order({close: [code, reason]});
    }

    #order(order: SocketOrder): void {
      this.#port.postMessage(order);
    }

    async #take(news: SocketNews): Promise<void> {
      if ('open' in news) {
        // The state changes before the event, so that a handler of `open` can send at once.
        Object.assign(this, news.open, {readyState: 1});
        this.dispatchEvent(new Event('open'));
      } else if ('message' in news) {
        const {message} = news;
        // Decided for each message on its turn, so a change of `binaryType` applies to those not
        // yet handled.
        const isBuffer = message instanceof Blob && this.binaryType === 'arraybuffer';
        const data = isBuffer ? await message.arrayBuffer() : message;
        this.dispatchEvent(new MessageEvent('message', {data, origin: new URL(this.url).origin}));
      } else if ('close' in news) {
        this.readyState = 3;
        this.dispatchEvent(new CloseEvent('close', news.close));
        // Nothing more is expected after the close, so the channel ends here.
        this.#port.close();
      } else {
        this.dispatchEvent(new Event('error'));
      }
    }
  }

  return {fetch: fetchThroughPage, WebSocket: PageSocket};
}

/** Failures arrive as their text. */
const textOf = (failure: unknown): string => String(failure).replace(/^\w*Error: /, '');
