import type {AllowedFetch, FullRequest} from './allowed-fetch';

type ResponseFacts = Pick<Response, 'url' | 'status' | 'statusText' | 'type' | 'redirected' | 'ok'>;
export interface SandboxResponse extends ResponseFacts {
  headers: Array<[string, string]>;
}

/** What the two ends of a socket's port say to each other. */
export type SocketOrder = {send: string | ArrayBuffer | Blob} | {close: [code?: number, reason?: string]};
export type SocketNews =
  | {open: {protocol: string; extensions: string}}
  | {message: string | ArrayBuffer | Blob}
  | {error: true}
  | {close: {code: number; reason: string; wasClean: boolean}};

/**
 * The way out of the sandboxes, whose own policy lets nothing out: the page makes their requests. Sockets close with the
 * sandbox that asked for them, when `callerEnd` aborts.
 */
export function createSandboxNetwork({demand, follow}: AllowedFetch, callerEnd: () => AbortSignal | null) {
  return {
    demand,

    /** The answer's body comes on the port as a stream; whatever the sandbox posts there ends the request. */
    async fetch(request: FullRequest, port: MessagePort): Promise<SandboxResponse> {
      await demand(request.url);
      const abort = new AbortController();
      port.onmessage = () => abort.abort();
      // The editor's cookies are not the extension's.
      const response = await follow({...request, credentials: 'omit', signal: abort.signal});
      const {url, status, statusText, type, redirected, ok, body} = response;
      port.postMessage(body, body ? [body] : []);
      return {url, status, statusText, type, redirected, ok, headers: [...response.headers]};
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
