/*
 * Fetches and sends files over HTTP, with a web worker for downloads where one runs and the page's
 * own fetch otherwise. `ProxyTool` is the entry: it picks the tools that support a request at that
 * moment and tries them in order. All worker tools share one connection, which matches answers to
 * requests by id. Failed requests throw the bare status number, while a missing file is the answer
 * null.
 */
import {isNullResponse, saferFetch} from './safer-fetch';
import {applyMetadata, scratchFetch} from './scratch-fetch';
import type {WorkerAnswer, WorkerJob} from './fetch-worker';

/**
 * What goes beyond `url` and `withCredentials` is handed on as fetch options.
 */
export interface RequestConfig extends RequestInit {
  url: string;
  withCredentials?: boolean;
}

/** One way to reach a server. A `get` that answers null says that the server has nothing there. */
export interface Tool {
  readonly isGetSupported: boolean;
  readonly isSendSupported: boolean;
  get(config: RequestConfig): Promise<Uint8Array | null>;
  send(config: RequestConfig): Promise<string>;
}

export class FetchTool implements Tool {
  readonly isGetSupported = true;
  readonly isSendSupported = true;

  async get({url, withCredentials, ...options}: RequestConfig): Promise<Uint8Array | null> {
    const response = await saferFetch(url, {method: 'GET', ...options});
    if (response.ok) return new Uint8Array(await response.arrayBuffer());
    if (isNullResponse(response)) return null;
    // Callers catch a number such as 500 here, not an Error.
    throw response.status;
  }

  /**
   * Cookies are left out unless `withCredentials` is set; a `credentials` option from the caller
   * comes later in the object and overrides both.
   */
  async send({url, withCredentials = false, ...options}: RequestConfig): Promise<string> {
    const response = await scratchFetch(url, {credentials: withCredentials ? 'include' : 'omit', ...options});
    if (response.ok) return response.text();
    throw response.status;
  }
}

interface PendingJob {
  resolve: (bytes: Uint8Array | null) => void;
  reject: (error: unknown) => void;
}

/** One worker for the page, started with the first tool. */
class WorkerConnection {
  /**
   * Null until the import in `start` has finished. Meanwhile `isGetSupported` is false, so early
   * downloads go to the next tool and do not wait.
   */
  private worker: Worker | null = null;
  private readonly jobs = new Map<string, PendingJob>();
  /**
   * A first guess from the page; the worker's own report replaces it in `receive`.
   */
  private supported = typeof fetch === 'function' && typeof Worker === 'function';

  constructor() {
    if (this.supported) void this.start();
  }

  get isGetSupported(): boolean {
    return this.supported && this.worker !== null;
  }

  /**
   * Call it only while `isGetSupported` is true, because the worker is used without a check.
   */
  get({url, withCredentials, ...options}: RequestConfig): Promise<Uint8Array | null> {
    return new Promise((resolve, reject) => {
      const id = Math.random().toString(16).slice(2);
      this.jobs.set(id, {resolve, reject});
      const {headers, ...rest} = applyMetadata({method: 'GET', ...options}) ?? {};
      // A Headers object cannot be cloned into a message, so it is flattened to pairs, such as
      // [['accept', 'text/plain']].
      const job: WorkerJob = {id, url, options: headers ? {...rest, headers: [...new Headers(headers)]} : rest};
      this.worker!.postMessage(job);
    });
  }

  private async start(): Promise<void> {
    try {
      const {default: FetchWorker} = await import('./fetch-worker?worker&inline');
      const worker = new FetchWorker();
      worker.onmessage = ({data}: MessageEvent<WorkerAnswer>) => this.receive(data);
      worker.onerror = () => this.fail();
      this.worker = worker;
    } catch {
      this.fail();
    }
  }

  private receive(answer: WorkerAnswer): void {
    // Two kinds of message arrive: an object that reports what the worker supports, and arrays
    // that answer several jobs at once.
    if (!Array.isArray(answer)) {
      this.supported = answer.support.fetch;
      return;
    }
    for (const {id, buffer, error} of answer) {
      // The job is taken out before it is settled, and an answer for an unknown id is ignored.
      // Without an error, a missing buffer means that the server has nothing there.
      const job = this.jobs.get(id);
      this.jobs.delete(id);
      if (error !== undefined) job?.reject(error);
      else job?.resolve(buffer ? new Uint8Array(buffer) : null);
    }
  }

  /** What waits for the worker fails, and so goes to the next tool. */
  private fail(): void {
    // Switched off before the jobs are rejected, so that later requests pass the worker by.
    this.supported = false;
    for (const job of this.jobs.values()) job.reject(new Error('The download worker could not run.'));
    this.jobs.clear();
  }
}

let connection: WorkerConnection | undefined;

export class FetchWorkerTool implements Tool {
  readonly isSendSupported = false;
  /**
   * The first tool creates the connection and later ones reuse it, so further tools start no
   * further workers.
   */
  private readonly connection = (connection ??= new WorkerConnection());

  get isGetSupported(): boolean {
    return this.connection.isGetSupported;
  }

  get(config: RequestConfig): Promise<Uint8Array | null> {
    return this.connection.get(config);
  }

  /**
   * Throws at once and returns no promise; `ProxyTool` never gets here, as it filters by
   * `isSendSupported`.
   */
  send(): Promise<string> {
    throw new Error('Not implemented.');
  }
}

export const TOOL_FILTER = {ALL: 'all', READY: 'ready'} as const;

/** Asks its tools in turn until one does not fail. */
export class ProxyTool implements Tool {
  private readonly tools: Tool[];

  constructor(filter: 'all' | 'ready' = TOOL_FILTER.ALL) {
    // The order is the preference: the worker first, the page's fetch as the fallback. 'ready'
    // leaves out the worker, which needs time to start.
    this.tools = filter === TOOL_FILTER.READY ? [new FetchTool()] : [new FetchWorkerTool(), new FetchTool()];
  }

  get isGetSupported(): boolean {
    return this.tools.some(tool => tool.isGetSupported);
  }

  get isSendSupported(): boolean {
    return this.tools.some(tool => tool.isSendSupported);
  }

  /**
   * Support is asked anew for each request, so the worker joins in once it is running. Its null
   * counts as an answer and ends the search.
   */
  get(config: RequestConfig): Promise<Uint8Array | null> {
    return firstSuccess(
      this.tools.filter(tool => tool.isGetSupported),
      tool => tool.get(config)
    );
  }

  send(config: RequestConfig): Promise<string> {
    return firstSuccess(
      this.tools.filter(tool => tool.isSendSupported),
      tool => tool.send(config)
    );
  }
}

async function firstSuccess<T>(tools: readonly Tool[], ask: (tool: Tool) => Promise<T>): Promise<T> {
  let failure: unknown;
  for (const tool of tools) {
    try {
      // The `await` is needed: without it a rejected promise would leave the function past the
      // catch, and no further tool would be tried.
      return await ask(tool);
    } catch (error) {
      failure = error;
    }
  }
  // The error of the last tool is the one thrown: if the worker could not run and the page's fetch
  // then got a 500, the caller sees 500. With no tool at all, undefined is thrown.
  throw failure;
}
