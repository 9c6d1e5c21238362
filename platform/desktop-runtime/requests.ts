import {readFile} from 'node:fs/promises';
import {fromWebUrl, toWebUrl} from './addresses';
import type {RuntimeOptions, SchemeService, WebRequest, WindowOptions} from './api';
import {allowSource} from './content-policy';
import {dialogPages} from './dialogs/dialog';
import {HELD_URL} from './page';
import type {Protocol} from './protocol';
import {SANDBOX_FRAME} from './sandbox-frame';
import type {DesktopWindow, WindowOf} from './window';

interface Header {
  name: string;
  value: string;
}
interface AllowedWindow {
  url: string;
  options: Partial<WindowOptions>;
  until: number;
}

/** A request that the browser holds until it is told what to do. */
interface Held {
  requestId: string;
  /** Of the page that has reported it; absent when the browser has. */
  session?: string;
  request: {url: string; urlFragment?: string; method: string; headers: Record<string, string>; postData?: string};
  frameId: string;
  resourceType: string;
  /** The request whose answer has led to this one. */
  redirectedRequestId?: string;
  responseStatusCode?: number;
  responseErrorReason?: string;
  responseHeaders?: Header[];
}

type Reply = 'continueRequest' | 'continueResponse' | 'failRequest' | 'fulfillRequest';

/** A larger body would end the protocol's pipe, and the browser with it. */
const BODY_LIMIT = 70e6;

/**
 * The browser puts a request's whole body into its message, and may end when that is too long. These kinds have no
 * body, or a small one; all others are seen only when they come from the application's own pages.
 */
const LIGHT_KINDS = ['Stylesheet', 'Image', 'Media', 'Font', 'Script', 'Ping', 'CSPViolationReport', 'Other'];
const HEAVY_KINDS = ['XHR', 'Fetch', 'EventSource'];
/** What a sandbox can load although its policy lets it connect to nothing. */
const SANDBOX_KINDS = ['Script', 'Font', 'Other'];

const WEB = ['http://*', 'https://*'];
const FRAMING_HEADERS = /^(x-frame-options|content-security-policy)$/i;

/** Answers the application's own addresses and puts the windows' rules into effect. */
export class Requests {
  readonly #protocol: Protocol;
  readonly #watched: string[];
  readonly #watchedForm: RegExp;
  readonly #schemes: Map<string, SchemeService>;
  readonly #icon: Promise<Uint8Array | undefined>;
  readonly #windowOf: WindowOf;
  /** Sessions of the application's own pages. Their workers' requests are reported there too. */
  readonly #trusted = new Set<string>();
  #watching = false;
  /** Sessions of pages that upload something, until they are watched again. */
  readonly #away = new Map<string, NodeJS.Timeout>();
  /** Frames that have had their first document; later ones are navigations. */
  readonly #begun = new Set<string>();
  /** Frame to whether it holds a sandbox. */
  readonly #sandboxes = new Map<string, Promise<boolean>>();
  readonly #nameOfFrame: (frameId: string) => Promise<string | undefined>;
  /** Windows that a page was allowed to open and that have not appeared yet. */
  readonly #allowed = new WeakMap<DesktopWindow, AllowedWindow[]>();

  constructor(
    protocol: Protocol,
    options: RuntimeOptions,
    windowOf: WindowOf,
    nameOfFrame: (frameId: string) => Promise<string | undefined>
  ) {
    this.#protocol = protocol;
    this.#windowOf = windowOf;
    this.#nameOfFrame = nameOfFrame;
    this.#watched = options.watched ?? [];
    const escape = (text: string): string => text.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*');
    this.#watchedForm = new RegExp(`^(${this.#watched.map(escape).join('|') || '(?!)'})$`);
    this.#schemes = new Map([...options.schemes, dialogPages].map(s => [s.name, s]));
    this.#icon = options.icon ? readFile(options.icon).catch(() => undefined) : Promise.resolve(undefined);
    protocol.on('Target.detachedFromTarget', ({sessionId}) => this.#trusted.delete(sessionId));
    protocol.on('Fetch.requestPaused', (paused: Held, session) => {
      const held = {...paused, session};
      if (!held.request) return this.#passUpload(held);
      this.#decide(held).catch(error => {
        console.error(`Request failed: ${held.request.url.slice(0, 200)}`, error);
        this.#reply('failRequest', held, {errorReason: 'Failed'});
      });
    });
  }

  start(): Promise<void> {
    return this.watchResponses(false);
  }

  async watchResponses(on: boolean): Promise<void> {
    this.#watching = on;
    const patterns = [
      {urlPattern: '*', resourceType: 'Document'},
      ...this.#patterns(LIGHT_KINDS),
      ...SANDBOX_KINDS.flatMap(resourceType => WEB.map(urlPattern => ({urlPattern, resourceType}))),
      ...(on ? [{urlPattern: '*', resourceType: 'Document', requestStage: 'Response'}] : [])
    ];
    await Promise.all([
      this.#protocol.send('Fetch.enable', {patterns}),
      ...Array.from(this.#trusted, session => this.#watchPage(session).catch(() => {}))
    ]);
  }

  /** To be called while the page is held at its start. */
  trust(session: string): void {
    this.#trusted.add(session);
    this.#watchPage(session).catch(() => {});
  }

  #watchPage(session: string, isUploading = false): Promise<void> {
    return this.#protocol.send('Fetch.enable', {patterns: this.#patterns(HEAVY_KINDS, isUploading)}, session);
  }

  /** Only what needs an answer is listed, and during an upload only the application's own addresses. */
  #patterns(kinds: string[], isUploading = false): object[] {
    const urls = [
      'https://*.ovelt.invalid/*',
      'https://*.ovelt-dialog.invalid/*',
      ...Array.from(this.#schemes.keys(), name => `${name}://*`),
      ...(isUploading ? [] : this.#watched)
    ];
    const responses = this.#watching && !isUploading ? WEB : [];
    return kinds.flatMap(resourceType => [
      ...urls.map(urlPattern => ({urlPattern, resourceType})),
      ...responses.map(urlPattern => ({urlPattern, resourceType, requestStage: 'Response'}))
    ]);
  }

  /** The browser decides at a request's start whether it will be shown here. */
  async #lookAway(session: string, size: number): Promise<void> {
    await this.#watchPage(session, true);
    // The body travels to the browser's process first: 100 MB a second are slow.
    clearTimeout(this.#away.get(session));
    this.#away.set(
      session,
      setTimeout(
        () => {
          this.#away.delete(session);
          this.#watchPage(session).catch(() => {});
        },
        200 + size / 1e5
      )
    );
  }

  forgetFrame(frameId: string): void {
    this.#begun.delete(frameId);
    this.#sandboxes.delete(frameId);
  }

  /** The options of a window that has just been opened by a page, if that was allowed. */
  takeAllowed(opener: DesktopWindow, targetId: string): Partial<WindowOptions> | undefined {
    const open = (this.#allowed.get(opener) ?? []).filter(a => a.until > Date.now());
    const allowed = open.shift();
    this.#allowed.set(opener, open);
    // An empty page was allowed, but not where it goes next.
    if (allowed?.url === 'about:blank') this.#begun.add(targetId);
    return allowed?.options;
  }

  /** A request whose page has gone cannot be answered any more, and need not be. */
  #reply(how: Reply, held: Held, params: object = {}): void {
    this.#protocol.tell(`Fetch.${how}`, {requestId: held.requestId, ...params}, held.session);
  }

  /** One too large to be looked at. Its response goes on; what has not left yet has no business here. */
  #passUpload(held: Held): void {
    this.#protocol
      .send('Fetch.continueResponse', {requestId: held.requestId}, held.session)
      .catch(() => this.#reply('failRequest', held, {errorReason: 'BlockedByClient'}));
  }

  async #decide(held: Held): Promise<void> {
    const {request, frameId, resourceType} = held;
    const window = this.#windowOf(frameId);
    if (held.responseStatusCode !== undefined || held.responseErrorReason) return this.#responded(held, window);
    if (request.url.startsWith(HELD_URL)) return this.#answerHeld(held, window);
    const isMain = window?.page.targetId === frameId;
    // A new frame's first document may come before the frame itself is reported.
    const isFirst = resourceType === 'Document' && !this.#begun.has(frameId);
    if (isFirst) this.#begun.add(frameId);
    // A site that leads on to another address does not ask again.
    const isNavigation = resourceType === 'Document' && !isFirst && !held.redirectedRequestId;
    if (isNavigation && window && !this.#mayNavigate(window, held, isMain)) {
      return this.#reply('failRequest', held, {errorReason: 'Aborted'});
    }
    if (isMain) await window.page.released;
    const own = fromWebUrl(request.url);
    if (this.#schemeOf(own)) return this.#serve(held, own, window, isMain);
    const rule = this.#watchedForm.test(request.url) ? window?.options.rules.request : undefined;
    const change = await rule?.(this.#describe(held, window!));
    if (change === 'cancel') this.#reply('failRequest', held, {errorReason: 'Aborted'});
    else if (!change) {
      const isGuarded = !isMain && SANDBOX_KINDS.includes(resourceType) && (await this.#isSandbox(frameId));
      const isAllowed = !isGuarded || (await window?.options.rules.sandboxRequest?.(request.url));
      if (isAllowed) this.#reply('continueRequest', held);
      else this.#reply('failRequest', held, {errorReason: 'BlockedByClient'});
    }
    // The page sees the answer under the address that it asked for.
    else if (this.#schemeOf(change.to)) await this.#serve(held, change.to, window, false);
    else this.#reply('continueRequest', held, {url: toWebUrl(change.to)});
  }

  #isSandbox(frameId: string): Promise<boolean> {
    const known = this.#sandboxes.get(frameId) ?? this.#nameOfFrame(frameId).then(name => name === SANDBOX_FRAME);
    this.#sandboxes.set(frameId, known);
    return known;
  }

  #schemeOf(url: string): SchemeService | undefined {
    return this.#schemes.get(url.slice(0, url.indexOf(':')));
  }

  #describe({request, resourceType, frameId}: Held, window: DesktopWindow): WebRequest {
    const headers = lowerCased(request.headers);
    return {
      url: fromWebUrl(request.url),
      method: request.method,
      kind: resourceType,
      headers,
      mainFrame: window.page.targetId === frameId,
      opaqueOrigin: headers.origin === 'null'
    };
  }

  #mayNavigate(window: DesktopWindow, {request, frameId}: Held, isMain: boolean): boolean {
    if (isMain && window.page.leaving === 'load') return true;
    const url = fromWebUrl(request.url + (request.urlFragment ?? ''));
    const allowed = window.options.rules.navigate?.(url, isMain, isMain || window.page.takePress(frameId)) ?? false;
    if (isMain && !allowed) window.page.leaving = undefined;
    return allowed;
  }

  async #serve(held: Held, url: string, window: DesktopWindow | undefined, isMain: boolean): Promise<void> {
    const address = new URL(url);
    const icon = address.pathname === '/favicon.ico' ? await this.#icon : undefined;
    const answer = icon
      ? {status: 200, headers: {'content-type': 'image/png'}, body: icon}
      : await this.#schemeOf(url)!.answer(address);
    const headers: Record<string, string> = {'access-control-allow-origin': '*', ...lowerCased(answer.headers)};
    const policy = headers['content-security-policy'];
    if (policy && isMain) {
      // What a window needs beside its page: held calls are web requests, and the icon is an image.
      const withIcon = allowSource(policy, 'img-src', new URL('/favicon.ico', toWebUrl(url)).href);
      headers['content-security-policy'] =
        window?.options.bridge === undefined ? withIcon : allowSource(withIcon, 'connect-src', HELD_URL);
    }
    const {body} = answer;
    const tooLarge = body.length > BODY_LIMIT;
    if (tooLarge) console.error(`Too large for a page: ${url} (${body.length} bytes)`);
    this.#reply('fulfillRequest', held, {
      responseCode: tooLarge ? 413 : answer.status,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({name, value})),
      body: tooLarge ? '' : Buffer.from(body.buffer, body.byteOffset, body.length).toString('base64')
    });
  }

  async #responded(held: Held, window: DesktopWindow | undefined): Promise<void> {
    const before = held.responseHeaders ?? [];
    const fromWeb = held.responseStatusCode !== undefined && !this.#schemeOf(fromWebUrl(held.request.url));
    const rule = fromWeb ? window?.options.rules.gotHeaders : undefined;
    const after = rule?.(
      this.#describe(held, window!),
      before.map(h => [h.name, h.value])
    );
    const changed = after && {
      responseCode: held.responseStatusCode,
      responseHeaders: after.map(([name, value]) => ({name, value}))
    };
    // By now the browser has read who may frame the page. It reads that again only in an answer of our own.
    const isGuarded = held.resourceType === 'Document' && before.some(h => FRAMING_HEADERS.test(h.name));
    const full =
      changed &&
      isGuarded &&
      (await this.#protocol
        .send('Fetch.getResponseBody', {requestId: held.requestId}, held.session)
        .catch(() => undefined));
    if (full) this.#reply('fulfillRequest', held, {...changed, body: full.body});
    else this.#reply('continueResponse', held, changed);
  }

  /** The page waits, blocked, until this request is answered. */
  async #answerHeld(held: Held, window: DesktopWindow | undefined): Promise<void> {
    const answer = await this.#callHeld(held, window).then(
      value => ({value}),
      error => ({error: String(error?.message ?? error)})
    );
    this.#reply('fulfillRequest', held, {
      responseCode: 200,
      responseHeaders: [{name: 'access-control-allow-origin', value: held.request.headers.Origin ?? '*'}],
      body: Buffer.from(JSON.stringify(answer)).toString('base64')
    });
  }

  async #callHeld({request, frameId, session}: Held, window: DesktopWindow | undefined): Promise<unknown> {
    const {key, name, values} = JSON.parse(request.postData ?? '{}') as {key?: string; name: string; values: unknown[]};
    if (!window || key !== window.page.heldKey) throw new Error('This page may not call');
    if (name === 'upload') return this.#lookAway(session!, values[0] as number);
    if (name === 'open') {
      const mayOpen = frameId === window.page.targetId || window.page.takePress(frameId);
      return mayOpen && this.#allowOpening(window, values as [string, string]);
    }
    const {origin} = new URL(toWebUrl(window.page.url));
    const isPage = frameId === window.page.targetId && request.headers.Origin === origin;
    const f = window.page.heldCalls.get(name.replace(/^call /, ''));
    if (!isPage || !f) throw new Error(isPage ? `Nothing answers "${name}"` : 'This frame may not call');
    window.page.waiting++;
    try {
      return await f(...values);
    } finally {
      window.page.waiting--;
    }
  }

  async #allowOpening(window: DesktopWindow, [url, features]: [string, string]): Promise<boolean> {
    const options = (await window.options.rules.openPage?.(fromWebUrl(url), features)) ?? 'deny';
    if (options === 'deny') return false;
    this.#allowed.set(window, [...(this.#allowed.get(window) ?? []), {url, options, until: Date.now() + 5000}]);
    return true;
  }
}

const lowerCased = (headers: Record<string, string>): Record<string, string> =>
  Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]));
