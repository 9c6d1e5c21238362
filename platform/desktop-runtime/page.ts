import {randomUUID} from 'node:crypto';
import {EventEmitter} from '../../common/event-emitter';
import {fromWebUrl, toWebUrl} from './addresses';
import type {Box, PageLink, Port, Size} from './api';
import type {FrameEntry, FrameMessage, FrameState} from './page/frame';
import {pageScript} from './page/page-script';
import {callFrame, PageLine, type Context} from './page-line';
import type {SharedFolders} from './profile-folder';
import type {Protocol} from './protocol';
import {takePulse} from './pulse';

const BINDING = `__${randomUUID().slice(0, 8)}`;
const ENTRY = `__${randomUUID()}`;
/** A page that has not answered by then is working, or caught in a loop. */
const BUSY_MS = 2500;
/** What a frame does so soon after a press may be done for it. Browsers allow as much. */
const PRESS_MS = 5000;
export const HELD_URL = 'https://held-call.ovelt.invalid/';

type Events = {
  loaded: [];
  gone: [reason: string, code: number];
  silent: [again: Promise<void>];
  /** From the scripts of any frame. */
  message: [message: FrameMessage, context: Context, isMain: boolean];
};

export interface PageOptions {
  /** Brings up the window with its first page. */
  open(url: string): Promise<void>;
  bridge?: string;
  background: string;
  throttled: boolean;
  folders: SharedFolders;
  headers?: Record<string, string>;
  state: FrameState;
}

/** The page in a window: its frames, and the line to the bridge in its main frame. It outlives reloads and crashes. */
export class Page extends EventEmitter<Events> implements PageLink {
  /** The browser's name for the page, and for its main frame. "" until there is one. */
  targetId = '';
  session = '';
  /** The first document waits for this, so that ours are the first scripts and the first layout fits the window. */
  readonly released: Promise<void>;
  release!: () => void;
  readonly heldKey: string = randomUUID();
  readonly heldCalls = new Map<string, (...values: any[]) => unknown>();
  /** Who replaces the document at this moment, if anybody. */
  leaving?: 'load' | 'page';
  /** Whether it may go without being asked. */
  forced = false;
  url = '';
  /** Its window still shows the empty page with which it has come up. */
  isEmpty = false;
  zoomLevel = 0;
  /** How many held calls and browser dialogs it waits for. */
  waiting = 0;
  /** At the last look nearly all of the page's memory for scripts was taken. */
  heapWasFull = false;

  readonly #protocol: Protocol;
  readonly #options: PageOptions;
  readonly #windowId = randomUUID();
  readonly #contexts = new Map<string, Context>();
  readonly #line: PageLine;
  readonly #running = new Set<(error: Error) => void>();
  #opening?: Promise<void>;
  #begun = (): void => {};
  #throttled: boolean;
  #heapLimit = 0;
  #isLookedAfter = false;
  #isAlive = false;
  /** Frame to the time of the last press in it. */
  readonly #presses = new Map<string, number>();
  /** The page knows that it stays. */
  #stayed: Promise<unknown> = Promise.resolve();
  /** What the window's frame takes of its size. */
  #frameSize = {width: 0, height: 0};

  constructor(protocol: Protocol, options: PageOptions) {
    super();
    this.#protocol = protocol;
    this.#options = options;
    this.#throttled = options.throttled;
    this.released = new Promise(resolve => {
      this.release = resolve;
    });
    this.#line = new PageLine(protocol, ENTRY, options.folders);
    this.answer('path of file', (index: number) => this.#pathOfFile(index));
  }

  // ---- for the window and the runtime ----

  /** Loads the first page into an empty window, in place of its own if that is still held at its start. */
  async fill(webUrl: string, isHeld: boolean): Promise<void> {
    this.isEmpty = true;
    this.moved(webUrl, true);
    await this.prepare(this.session, 'page', isHeld ? webUrl : undefined);
    if (!isHeld) this.#protocol.tell('Page.navigate', {url: webUrl}, this.session);
  }

  /** Makes a frame's session ready while the frame is still held at its start, and may lead it elsewhere. */
  async prepare(session = this.session, type = 'page', webUrl?: string): Promise<void> {
    const done: Array<Promise<unknown>> = [];
    const tell = (method: string, params: object = {}): void =>
      void done.push(this.#protocol.send(method, params, session).catch(() => {}));
    if (type === 'page') {
      done.push(paintGround(this.#protocol, session, this.#options.background));
      if (!this.#throttled) tell('Emulation.setFocusEmulationEnabled', {enabled: true});
    }
    if (type === 'page' || type === 'iframe') {
      const facts = {
        binding: BINDING,
        entry: ENTRY,
        windowId: this.#windowId,
        heldKey: this.heldKey,
        title: this.#options.state.title,
        ...(type === 'page' && this.#options.bridge !== undefined && {heldUrl: HELD_URL}),
        mac: process.platform === 'darwin'
      };
      tell('Page.enable');
      // Without it the binding never appears.
      tell('Runtime.enable');
      // Pages create errors while they load, and for each one the engine would read the whole script again.
      tell('Runtime.setMaxCallStackSizeToCapture', {size: 0});
      tell('Runtime.addBinding', {name: BINDING});
      tell('Page.addScriptToEvaluateOnNewDocument', {
        source: pageScript(facts, this.#options.bridge),
        runImmediately: true
      });
    }
    if (this.#options.headers) {
      tell('Network.enable', {maxTotalBufferSize: 0, maxResourceBufferSize: 0, maxPostDataSize: 1});
      tell('Network.setExtraHTTPHeaders', {headers: this.#options.headers});
    }
    tell('Target.setAutoAttach', {autoAttach: true, waitForDebuggerOnStart: true, flatten: true});
    if (webUrl) tell('Page.navigate', {url: webUrl});
    tell('Runtime.runIfWaitingForDebugger');
    // A page that another one follows hands on only what it has taken in.
    await Promise.all(done);
  }

  contextCreated(session: string, context: {id: number; auxData: {isDefault: boolean; frameId: string}}): void {
    const {isDefault, frameId} = context.auxData;
    if (isDefault) this.#contexts.set(`${session} ${context.id}`, {session, id: context.id, frameId});
  }

  contextsGone(session: string, id?: number): void {
    for (const [key, context] of this.#contexts) {
      if (context.session === session && (id === undefined || context.id === id)) this.#contexts.delete(key);
    }
  }

  /** Texts from the page's scripts: "u" and a small message of any frame, all others from the bridge. */
  take(session: string, contextId: number, text: string): void {
    const context = this.#contexts.get(`${session} ${contextId}`);
    if (!context) return;
    if (text[0] !== 'u') {
      if (context === this.#line.context) this.#line.receive(text);
      return;
    }
    const message = JSON.parse(text.slice(1)) as FrameMessage;
    const isMain = context.frameId === this.targetId;
    if (message.do === 'begin' && isMain) {
      this.#options.state.takeAllKeys = false;
      this.#isAlive = true;
      this.#line.begin(context);
    } else if (message.do === 'hello') {
      this.callFrame(context, 'state', this.#options.state);
      if (context !== this.#line.context) return;
      this.#heapLimit = message.heapLimit;
      this.#line.ready();
    } else {
      this.emit('message', message, context, isMain);
    }
  }

  documentGone(): void {
    this.#line.end();
  }

  /** The page's process has died, or its window has closed. The browser leaves commands to it unanswered. */
  died(): void {
    this.#isAlive = false;
    this.#line.end();
    for (const reject of this.#running) reject(new Error('The page has gone'));
    this.#begun();
    this.release();
  }

  callFrame(context: Context, name: keyof FrameEntry, ...values: unknown[]): void {
    callFrame(
      this.#protocol,
      ENTRY,
      context,
      name,
      values.map(value => ({value}))
    ).catch(() => {});
  }

  /** For a moment the browser lets the frame do what it may only right after the user has pressed something. */
  press({id, session}: Context): void {
    this.#protocol.tell('Runtime.evaluate', {contextId: id, expression: '0', userGesture: true}, session);
  }

  notePress(frameId: string): void {
    this.#presses.set(frameId, Date.now());
  }

  /** Whether a frame in the page acts for its user. Each press counts once. */
  takePress(frameId: string): boolean {
    const last = this.#presses.get(frameId) ?? 0;
    this.#presses.delete(frameId);
    return Date.now() - last < PRESS_MS;
  }

  setState(change: Partial<FrameState>): void {
    Object.assign(this.#options.state, change);
    for (const context of this.#contexts.values()) this.callFrame(context, 'state', this.#options.state);
  }

  async #pathOfFile(index: number): Promise<string> {
    const context = this.#line.context!;
    const {result} = await callFrame(this.#protocol, ENTRY, context, 'file', [{value: index}]);
    if (!result.objectId) return '';
    return (await this.#protocol.send('DOM.getFileInfo', {objectId: result.objectId}, context.session)).path;
  }

  moved(webUrl: string, sameDocument = false): void {
    this.url = fromWebUrl(webUrl);
    if (!sameDocument) this.#begun();
  }

  /** Opened by another page: there is nothing to bring up. */
  adopted(webUrl: string): void {
    this.moved(webUrl, true);
    this.#opening = Promise.resolve();
  }

  /** The page has asked whether it may be left. */
  answerLeaving(session: string): void {
    this.#protocol.tell('Page.handleJavaScriptDialog', {accept: this.forced}, session);
    if (!this.forced) this.#stayed = this.#command('Runtime.evaluate', {expression: '0'}).catch(() => {});
  }

  // ---- for callers ----

  async load(url: string, force = false): Promise<void> {
    if (!this.#opening) {
      const begun = this.#nextDocument();
      return (this.#opening = this.#options.open(url).then(() => begun));
    }
    await this.#opening;
    // The browser would take a load for a part of the refused attempt, and never answer.
    await this.#stayed;
    this.leaving = 'load';
    this.forced = force;
    const begun = this.#nextDocument();
    try {
      const {loaderId, errorText} = await this.#command('Page.navigate', {url: toWebUrl(url)});
      // Refused by the page itself, or overtaken by another load.
      if (errorText === 'net::ERR_ABORTED') return;
      if (errorText) throw new Error(`${url}: ${errorText}`);
      // Only the fragment has changed: the page is still the old one.
      if (!loaderId) await this.#command('Page.reload');
      await begun;
    } finally {
      this.leaving = undefined;
      this.forced = false;
    }
  }

  #nextDocument(): Promise<void> {
    return new Promise(resolve => {
      this.#begun = resolve;
    });
  }

  async run<T>(expression: string): Promise<T> {
    const {result, exceptionDetails: failure} = await this.#command('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true
    });
    if (failure) throw new Error(failure.exception?.description ?? failure.text);
    return result.value;
  }

  tell(name: string, ...values: unknown[]): void {
    this.#line.current.tell(name, values);
  }

  ask<T>(name: string, ...values: unknown[]): Promise<T> {
    return this.#line.current.call(name, values);
  }

  answer(name: string, f: (...values: any[]) => unknown): void {
    this.#line.answers.calls.set(name, f);
  }

  answerHeld(name: string, f: (...values: any[]) => unknown): void {
    this.heldCalls.set(name, f);
  }

  answerPort(name: string, f: (port: Port, ...values: any[]) => void): void {
    this.#line.answers.ports.set(name, f);
  }

  openPort(name: string, ...values: unknown[]): Port {
    return this.#line.current.openPort(name, values);
  }

  async setThrottled(on: boolean): Promise<void> {
    this.#throttled = on;
    if (this.session) await this.#command('Emulation.setFocusEmulationEnabled', {enabled: !on});
  }

  /** The page sees a smaller or larger screen whose picture fills the window. */
  async setZoomLevel(level: number): Promise<void> {
    this.zoomLevel = Math.max(-8, Math.min(8, level));
    // A pinch on a touchpad enlarges the page, too.
    await this.#command('Emulation.setPageScaleFactor', {pageScaleFactor: 1});
    await this.#command('Emulation.clearDeviceMetricsOverride');
    this.setState({zoomed: this.zoomLevel !== 0});
    if (!this.zoomLevel) return;
    const [inner, outer] = await this.run<Size[]>(
      '[{width: innerWidth, height: innerHeight}, {width: outerWidth, height: outerHeight}]'
    );
    this.#frameSize = {width: outer.width - inner.width, height: outer.height - inner.height};
    await this.resized(outer.width, outer.height);
  }

  /** A zoomed page does not follow its window by itself. */
  async resized(width: number, height: number): Promise<void> {
    if (!this.zoomLevel) return;
    const scale = 1.2 ** this.zoomLevel;
    await this.#command('Emulation.setDeviceMetricsOverride', {
      width: Math.round((width - this.#frameSize.width) / scale),
      height: Math.round((height - this.#frameSize.height) / scale),
      // 0 stands for the screen's own.
      deviceScaleFactor: 0,
      scale,
      mobile: false,
      dontSetVisibleSize: true
    });
  }

  /** Opens a window that has nothing to do with the page. False when the page is too busy for that. */
  async openDetached(url: string, {x, y, width, height}: Box): Promise<boolean> {
    if (this.waiting || !this.session) return false;
    const open = async (): Promise<boolean> => {
      // Out of reach of what the page has made of its own functions.
      const {executionContextId: contextId} = await this.#command('Page.createIsolatedWorld', {frameId: this.targetId});
      const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`;
      await this.#command('Runtime.evaluate', {
        contextId,
        expression: `void open(${JSON.stringify(url)}, '', '${features}')`,
        userGesture: true
      });
      return true;
    };
    const tooLate = new Promise<boolean>(resolve => {
      setTimeout(resolve, BUSY_MS, false).unref();
    });
    return Promise.race([open().catch(() => false), tooLate]);
  }

  /** To be called again and again. */
  async lookAfter(): Promise<void> {
    if (this.#isLookedAfter || !this.#isAlive) return;
    this.#isLookedAfter = true;
    await takePulse({
      ask: () => this.#sampleHeap(),
      isExcused: () => this.waiting > 0,
      silent: again => this.emit('silent', again)
    });
    this.#isLookedAfter = false;
  }

  async interrupt(): Promise<void> {
    await this.#command('Runtime.terminateExecution');
  }

  /** How full the memory was tells afterwards why a page died. */
  async #sampleHeap(): Promise<void> {
    // Objects that the page has logged would be kept for us for ever.
    await this.#command('Runtime.releaseObjectGroup', {objectGroup: 'console'});
    const {usedSize} = await this.#command('Runtime.getHeapUsage');
    this.heapWasFull = this.#heapLimit > 0 && usedSize > 0.85 * this.#heapLimit;
  }

  /** Windows get their size some time after they were given it, but pages measure themselves as soon as they can. */
  async anticipateSize({width, height}: Size): Promise<void> {
    await this.#command('Emulation.setDeviceMetricsOverride', {width, height, deviceScaleFactor: 0, mobile: false});
    setTimeout(() => {
      if (!this.zoomLevel) this.#command('Emulation.clearDeviceMetricsOverride').catch(() => {});
    }, 500);
  }

  async toggleInspector(): Promise<void> {
    const open = await this.#protocol.send('Target.getDevToolsTarget', {targetId: this.targetId});
    if (open.targetId) await this.#protocol.send('Target.closeTarget', {targetId: open.targetId});
    else await this.#protocol.send('Target.openDevTools', {targetId: this.targetId});
  }

  async edit(command: 'cut' | 'copy' | 'paste'): Promise<void> {
    await this.#command('Input.dispatchKeyEvent', {type: 'rawKeyDown', commands: [command]});
  }

  #command(method: string, params: object = {}): Promise<any> {
    if (!this.session) return Promise.reject(new Error('The page has not been loaded'));
    return new Promise((resolve, reject) => {
      this.#running.add(reject);
      this.#protocol
        .send(method, params, this.session)
        .then(resolve, reject)
        .finally(() => this.#running.delete(reject));
    });
  }
}

/** What a page shows where it paints nothing. */
export async function paintGround(protocol: Protocol, session: string, color: string): Promise<void> {
  const value = parseInt(color.slice(1), 16);
  const rgb = {r: value >> 16, g: (value >> 8) & 255, b: value & 255};
  await protocol.send('Emulation.setDefaultBackgroundColorOverride', {color: rgb}, session).catch(() => {});
}
