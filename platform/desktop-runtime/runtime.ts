/*
 * Runs the windows of the desktop program on top of one browser process, over the browser's
 * debugging protocol. Openings go through a queue: openNative announces which window expects a
 * page, asks the browser for one, and the attach event hands that page over. From then on two
 * maps, from session and from frame to window, route the browser's events to the right window and
 * tell Requests whose rules apply. Listeners are registered in the constructor, before start sends
 * its first command, so no early event is missed. When a window closes, its entries leave the
 * maps, and the last one that is no dialog reports allClosed.
 */
import {mkdirSync} from 'node:fs';
import {networkInterfaces} from 'node:os';
import {join} from 'node:path';
import {setTimeout as wait} from 'node:timers/promises';
import {EventEmitter} from '../../common/event-emitter';
import type {Box, FileQuestion, Question, Runtime, RuntimeOptions, ShellWindow, WindowOptions} from './api';
import {toWebUrl} from './addresses';
import {startBrowser, type BrowserProcess} from './browser-process';
import {pickFile} from './dialogs/pick-file';
import {ask} from './dialogs/question';
import {EMPTY_DIALOG, EMPTY_WINDOW} from './empty-window';
import {startDownloads} from './downloads';
import {paintGround} from './page';
import {MarkedAnswers} from './marked-answers';
import type {MarkedAnswer} from './marked-request';
import {Permissions} from './permissions';
import type {SharedFolders} from './profile-folder';
import {listProcesses, watchGraphicsProcess, type ProcessFact} from './processes';
import {Requests} from './requests';
import {centredOn, mostOf} from './screen-places';
import {openOutside, revealFolder, showPlainMessage} from './system';
import {DesktopWindow, type WindowHost} from './window';

/**
 * The result of emitting lost matters: if it is falsy, #lost shows a message and ends the process
 * itself.
 */
type Events = {allClosed: []; helperGone: [kind: string, reason: string, code: number]; lost: [why: string]};
/**
 * What #attached goes by: openerId and canAccessOpener separate a window that a page opened for
 * itself from a dialog that its parent opened on our behalf.
 */
interface Target {
  targetId: string;
  type: string;
  url: string;
  openerId?: string;
  canAccessOpener?: boolean;
}
interface FrameTree {
  frame: {id: string; name?: string};
  childFrames?: FrameTree[];
}
/**
 * The targetId of a page is also the id of its main frame, which is why #own can enter it in
 * #frames.
 */
interface PageTarget {
  targetId: string;
  session: string;
  /** It waits for leave to begin. */
  isHeld: boolean;
}
interface Screen {
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
  isPrimary: boolean;
}

export class DesktopRuntime extends EventEmitter<Events> implements Runtime, WindowHost {
  readonly options: RuntimeOptions;
  readonly protocol;
  readonly permissions: Permissions;
  readonly #markedAnswers: MarkedAnswers;
  readonly folders: SharedFolders;
  readonly headless: boolean;
  browserVersion = '';
  focused?: DesktopWindow;
  /**
   * Quit waits until these have settled, whether they succeed or fail.
   */
  readonly saving = new Set<Promise<void>>();

  readonly #browser: BrowserProcess;
  readonly #requests: Requests;
  /** Dialogs included. */
  readonly #windows = new Set<DesktopWindow>();
  /**
   * One window can have several sessions: its page's own, and those of its workers and of frames
   * that run in another process.
   */
  readonly #sessions = new Map<string, DesktopWindow>();
  /**
   * Holds main frames and subframes alike. Where the main frame is meant, compare with
   * page.targetId, as #windowOf does.
   */
  readonly #frames = new Map<string, DesktopWindow>();
  /** A window that has come up with the browser, until somebody needs it. */
  #empty?: PageTarget;
  /**
   * The end of the queue that #inTurn appends to. Its failures are swallowed, so it does not
   * reject.
   */
  #opening: Promise<void> = Promise.resolve();
  /**
   * One slot is enough because #inTurn lets one opening run at a time. Without a window it stands
   * for the spare one that #openEmpty asks for.
   */
  #awaited?: {window?: DesktopWindow; arrived(page: PageTarget): void};
  /**
   * Set before windows are torn down, so that their closing does not emit allClosed and the
   * browser's end is not reported as lost.
   */
  #quitting = false;
  #count = 0;

  constructor(options: RuntimeOptions & {browser: string}) {
    super();
    this.options = options;
    this.#browser = startBrowser(options);
    this.protocol = this.#browser.protocol;
    this.folders = this.#browser.folders;
    this.headless = this.#browser.headless;
    this.permissions = new Permissions(this.protocol);
    this.#markedAnswers = new MarkedAnswers(this.protocol);
    this.#requests = new Requests(
      this.protocol,
      options,
      frameId => this.#frames.get(frameId),
      frameId => this.#nameOfFrame(frameId)
    );
    this.#listen();
  }

  /** Everything that must stand before the first page. */
  async start(): Promise<void> {
    // The calls go out while the array is built, in this order and without waiting for each
    // other's answers. They are awaited together below, where one failure makes start reject with
    // the text from giveUp.
    const commands = [
      // First, because pages that are there before are not held until they are ready.
      this.protocol.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{type: 'browser_ui', exclude: true}, {type: 'tab', exclude: true}, {}]
      }),
      this.protocol.send('Target.setDiscoverTargets', {discover: true}),
      this.protocol.send('Browser.getVersion').then(({product}) => {
        // A version that is not empty also means that the browser has answered: #openEmpty stops
        // polling on it, and #lost stays silent without it.
        this.browserVersion = product;
      }),
      this.#requests.start(),
      this.permissions.start(),
      startDownloads(this, join(this.#browser.profile, 'downloads'), frameId => this.#frames.get(frameId))
    ];
    // This enters the queue before the answers are awaited, so an openNative called later waits
    // for the spare window and then takes it over.
    if (this.options.firstWindow && !this.headless) this.#openEmpty();
    await Promise.all(commands).catch(async () => {
      throw new Error(await this.#browser.giveUp());
    });
    // Its presence tells later starts that this is not the first one.
    mkdirSync(join(this.options.userData, 'Cache'), {recursive: true});
    // Without unref this timer alone would keep the process running.
    setInterval(() => {
      for (const window of this.#windows) void window.page.lookAfter();
    }, 5000).unref();
    watchGraphicsProcess(this.protocol, () => this.emit('helperGone', 'GPU', 'crashed', 0));
  }

  // ---- windows ----

  openWindow(options: WindowOptions, isDialog = false): DesktopWindow {
    // Numbers start at 1 and are not reused. The window has no page yet; sessions and frames are
    // entered in #own, once openNative or #adopt has one.
    const window = new DesktopWindow(this, ++this.#count, options, isDialog);
    this.#windows.add(window);
    window.on('closed', () => this.#forget(window));
    return window;
  }

  /**
   * Because dialogs are left out, #forget can report allClosed while a dialog is still open.
   */
  windows(): ShellWindow[] {
    return [...this.#windows].filter(w => !w.isDialog);
  }

  /**
   * In the order of opening, since a Set keeps it; focusChanged relies on the last one being the
   * newest.
   */
  #modalChildren(parent: DesktopWindow): DesktopWindow[] {
    return [...this.#windows].filter(w => w.options.modal && w.options.parent === parent);
  }

  /**
   * The window leaves the set first, so that windows() no longer counts it when allClosed is
   * decided. Modal children are destroyed with it and come through here on their own closed
   * events; children that are not modal stay open.
   */
  #forget(window: DesktopWindow): void {
    this.#windows.delete(window);
    for (const child of this.#modalChildren(window)) void child.destroy();
    if (this.focused === window) this.focused = undefined;
    // Removing entries from a Map during its iteration is well defined, so the loop skips nothing.
    for (const map of [this.#sessions, this.#frames]) for (const [key, w] of map) if (w === window) map.delete(key);
    this.#requests.forgetFrame(window.page.targetId);
    if (!window.isDialog && !this.windows().length && !this.#quitting) this.emit('allClosed');
  }

  /**
   * Gets the window its page in one of four ways: the spare window, a page opened by the dialog's
   * parent, a new target when headless, or a further browser process that brings up an empty
   * window. The first and the last start empty and are filled with the address; the other two are
   * opened at it directly. The window may be closed during any of the waits, hence the repeated
   * isClosed checks, which close a page that came too late.
   */
  openNative(window: DesktopWindow, url: string): Promise<void> {
    const opened = this.#inTurn(async () => {
      if (window.isClosed()) return;
      // Granted before the page gets its address, so its first script already runs with the
      // permissions.
      await this.permissions.grant(url, window.options.rules.granted);
      const webUrl = toWebUrl(url);
      let empty = window.isDialog ? undefined : this.#empty;
      if (empty) {
        // Cleared before the next wait, so that the spare window is not given out twice.
        this.#empty = undefined;
        this.#own(window, empty);
      } else {
        // Must come before the browser is asked for anything: #next fills #awaited synchronously,
        // and a page that attaches while the slot is empty is closed by #attached.
        const arrived = this.#next(window);
        const isFromParent = !this.headless && (await this.#openFromParent(window, webUrl));
        // With a screen this command would give a whole browser window; without one there are no others.
        const {content} = window.options;
        if (this.headless) this.protocol.tell('Target.createTarget', {url: webUrl, newWindow: true, ...content});
        else if (!isFromParent) void this.#browser.openApp(window.isDialog ? EMPTY_DIALOG : EMPTY_WINDOW);
        const page = await arrived;
        // Here the target already carries its real address, so nothing is filled in. A window from
        // openApp goes on below with its empty page.
        if (this.headless || isFromParent) {
          window.page.moved(webUrl, true);
          if (window.isClosed()) return this.#close(page);
          const prepared = window.page.prepare();
          // Its parent has given it its size and place.
          if (isFromParent) window.page.release();
          return window.attach(isFromParent ? undefined : prepared);
        }
        empty = page;
      }
      // Closed while its page was on the way: without this the browser's window would stay on the
      // screen with no owner.
      if (window.isClosed()) return this.#close(empty);
      void window.page.fill(webUrl, empty.isHeld);
      await window.attach();
    });
    // As if it had been closed: whoever wants it again gets a new one.
    opened.catch(() => void window.destroy());
    // The caller still sees the failure, because the catch above is a separate branch of the same
    // promise.
    return opened;
  }

  #close({targetId}: {targetId: string}): void {
    this.protocol.tell('Target.closeTarget', {targetId});
  }

  /** While the browser starts, so does the process that asks it for a window. */
  #openEmpty(): void {
    void this.#inTurn(async () => {
      // Polls every 5 ms until the browser has answered or is found. If the protocol has ended,
      // the next line leaves before #next can start its 30 seconds of waiting.
      while (!this.browserVersion && !this.#browser.isFound() && !this.protocol.ended) await wait(5);
      if (this.protocol.ended) return;
      const arrived = this.#next();
      void this.#browser.openApp(EMPTY_WINDOW);
      const page = await arrived;
      // Its page is white, and may be painted before anybody wants the window.
      const color = this.options.firstWindow?.color;
      // Not awaited, so that painting does not hold back the queue.
      if (color) void paintGround(this.protocol, page.session, color);
      // If an earlier step fails, this stays unset and the next openNative asks for a window of
      // its own.
      this.#empty = page;
    }).catch(() => {});
  }

  /** Windows come up one at a time, so that a new page is known to be the awaited one. */
  #inTurn(open: () => Promise<void>): Promise<void> {
    // The caller gets the result with its error, while the queue continues from a copy that
    // swallows it. If the first of two openings times out, its caller sees the rejection and the
    // second still runs.
    const opened = this.#opening.then(open);
    this.#opening = opened.catch(() => {});
    return opened;
  }

  /** The next page that the browser opens, for this window or for none yet. */
  async #next(window?: DesktopWindow): Promise<PageTarget> {
    let timer: NodeJS.Timeout | undefined;
    try {
      return await new Promise((resolve, reject) => {
        // After 30 seconds the slot is emptied and the queue moves on. A page without an opener
        // that arrives later, with nobody waiting, is closed by #attached.
        timer = setTimeout(() => reject(new Error('The window did not come up')), 30_000);
        this.#awaited = {window, arrived: resolve};
      });
    } finally {
      clearTimeout(timer);
      this.#awaited = undefined;
    }
  }

  /** A dialog comes up in half the time when the page that it belongs to opens it, not a further browser process. */
  async #openFromParent({options, isDialog}: DesktopWindow, url: string): Promise<boolean> {
    // A parent that is no longer among the windows, or cannot tell its bounds, gives false, and
    // openNative falls back to openApp.
    const parent = isDialog && [...this.#windows].find(w => w === options.parent);
    const area = parent && (await parent.bounds().catch(() => undefined));
    if (!area) return false;
    return parent.page.openDetached(url, centredOn(area, options.content, await this.workArea(parent)));
  }

  /** At once: the page's first request may come in the same breath. */
  #own(window: DesktopWindow, {session, targetId}: Omit<PageTarget, 'isHeld'>): void {
    this.#sessions.set(session, window);
    this.#frames.set(targetId, window);
    window.page.targetId = targetId;
    window.page.session = session;
    // From here on Requests also sees this page's XHR, Fetch and EventSource requests. For a
    // window without a bridge they are not watched through its session.
    if (window.options.bridge !== undefined) this.#requests.trust(session);
  }

  async workArea(window = this.focused): Promise<Box> {
    // With no window given or focused, another window may lend its session. The original argument
    // is passed on, not the lender, so the lender's position does not decide which screen is
    // chosen.
    const near = window ?? [...this.#windows].find(w => w.page.session);
    // That window may close before it has answered.
    if (near) return this.#workAreaSeenFrom(near.page.session, window).catch(() => this.#workAreaSeenFrom(''));
    return this.#workAreaSeenFrom('');
  }

  /** The screen that shows most of the window. Without a page's session a hidden page looks. */
  async #workAreaSeenFrom(session: string, window?: DesktopWindow): Promise<Box> {
    let hidden = '';
    if (!session) {
      hidden = (await this.protocol.send('Target.createTarget', {url: 'about:blank', hidden: true})).targetId;
      session = (await this.protocol.send('Target.attachToTarget', {targetId: hidden, flatten: true})).sessionId;
    }
    try {
      const screens = await this.#screens(session);
      const at = await window?.bounds().catch(() => undefined);
      // Puts the primary screen first: with a secondary a and a primary b the comparison gives 1 -
      // 0, so b moves ahead. When the window's bounds are unknown, areas[0] is then the primary
      // screen.
      const areas = screens
        .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
        .map(s => ({x: s.availLeft, y: s.availTop, width: s.availWidth, height: s.availHeight}));
      return at ? mostOf(at, areas) : areas[0];
    } finally {
      // In finally, so that the hidden page goes away even if the screens could not be read.
      if (hidden) this.protocol.tell('Target.closeTarget', {targetId: hidden});
    }
  }

  async #screens(session: string): Promise<Screen[]> {
    try {
      return (await this.protocol.send('Emulation.getScreenInfos', {}, session)).screenInfos;
    } catch {
      // Older browsers tell only the page's own screen.
      const names = ['availLeft', 'availTop', 'availWidth', 'availHeight'];
      // The array turns into text joined by commas, giving "availLeft: screen.availLeft,availTop:
      // screen.availTop" and so on. The outer parentheses make it an object expression, not a
      // block.
      const expression = `({isPrimary: true, ${names.map(name => `${name}: screen.${name}`)}})`;
      return [(await this.protocol.send('Runtime.evaluate', {expression, returnByValue: true}, session)).result.value];
    }
  }

  // ---- what the browser reports ----

  #listen(): void {
    const {protocol} = this;
    /** Events of a page, its frames or its workers. */
    const onPage = (event: string, f: (window: DesktopWindow, params: any, session: string) => void): void =>
      protocol.on(event, (params, session) => {
        // Events of a session that is unknown or already forgotten are dropped here, so handlers
        // need not check for that.
        const window = session && this.#sessions.get(session);
        if (window) f(window, params, session);
      });

    protocol.on('end', () => this.#lost());
    protocol.on('Target.attachedToTarget', (e, parent) =>
      this.#attached(e.targetInfo, e.sessionId, e.waitingForDebugger, parent)
    );
    protocol.on('Target.targetDestroyed', e => {
      // The spare window can be closed before it is used; openNative must not hand out a dead
      // page.
      if (e.targetId === this.#empty?.targetId) this.#empty = undefined;
      this.#windowOf(e.targetId)?.gone();
    });
    protocol.on('Target.targetCrashed', e => this.#crashed(this.#windowOf(e.targetId), e.status, e.errorCode));
    onPage('Runtime.executionContextCreated', (w, e, session) => w.page.contextCreated(session, e.context));
    onPage('Runtime.executionContextDestroyed', (w, e, session) => w.page.contextsGone(session, e.executionContextId));
    onPage('Runtime.executionContextsCleared', (w, _, session) => {
      w.page.contextsGone(session);
      // A frame or worker with its own session can lose its contexts while the main document lives
      // on.
      if (session === w.page.session) w.page.documentGone();
    });
    onPage('Runtime.bindingCalled', (w, e, session) => w.page.take(session, e.executionContextId, e.payload));
    onPage('Page.frameAttached', (w, {frameId}) => this.#frames.set(frameId, w));
    onPage('Page.frameDetached', (_, {frameId, reason}) => {
      // The other reason is a frame that moves to a process of its own.
      if (reason !== 'remove') return;
      this.#frames.delete(frameId);
      this.#requests.forgetFrame(frameId);
    });
    onPage('Page.frameNavigated', (w, {frame}) => {
      // A data: document leaves isEmpty as it is, so the load event of a page that is still empty
      // is not passed on as loaded.
      if (frame.id !== w.page.targetId || frame.url.startsWith('data:')) return;
      w.page.isEmpty = false;
      w.page.moved(frame.url + (frame.urlFragment ?? ''));
      if (w.page.leaving === 'page') w.page.leaving = undefined;
    });
    onPage('Page.navigatedWithinDocument', (w, e) => {
      if (e.frameId === w.page.targetId) w.page.moved(e.url, true);
    });
    onPage('Page.loadEventFired', (w, _, session) => {
      if (session === w.page.session && !w.page.isEmpty) w.page.emit('loaded');
    });
    onPage('Page.frameRequestedNavigation', (w, e) => {
      // An earlier 'load' must survive: it lets the main frame through Requests without asking the
      // navigate rule, and 'page' in its place would bring that rule back in.
      if (e.frameId === w.page.targetId) w.page.leaving ??= 'page';
    });
    onPage('Page.javascriptDialogOpening', (w, {type}, session) => {
      // A count, not a flag, because Requests raises it too while a held call runs: a dialog
      // during such a call makes it 2.
      w.page.waiting++;
      this.#dialogOpening(w, type, session);
    });
    onPage('Page.javascriptDialogClosed', w => {
      w.page.waiting--;
    });
  }

  /** As its element has it. A frame may have a process, and so a session, of its own. */
  async #nameOfFrame(frameId: string): Promise<string | undefined> {
    const window = this.#frames.get(frameId);
    for (const [session, owner] of this.#sessions) {
      if (owner !== window) continue;
      // Workers have sessions, but no frames.
      const tree = await this.protocol.send('Page.getFrameTree', {}, session).catch(() => undefined);
      const waiting: FrameTree[] = tree ? [tree.frameTree] : [];
      // The loop also visits what is pushed during it, so this one list walks the whole tree,
      // level by level. A session without a tree starts with an empty list.
      for (const {frame, childFrames = []} of waiting) {
        if (frame.id === frameId) return frame.name;
        waiting.push(...childFrames);
      }
    }
    return undefined;
  }

  #windowOf(targetId: string): DesktopWindow | undefined {
    const window = this.#frames.get(targetId);
    return window?.page.targetId === targetId ? window : undefined;
  }

  /**
   * Sorts a new target into one of three cases. A frame or worker below a known page joins that
   * page's window. A new page is adopted if a page opened it, handed to whoever waits in #awaited
   * if it has no opener or is the expected dialog, and closed otherwise, also when its opener is
   * unknown. Whatever remains is just let run, since auto-attach may hold it at its start.
   */
  #attached(target: Target, session: string, isHeld: boolean, parent?: string): void {
    const owner = parent ? this.#sessions.get(parent) : undefined;
    if (owner && target.type !== 'page') {
      this.#sessions.set(session, owner);
      if (target.type === 'iframe') this.#frames.set(target.targetId, owner);
      void owner.page.prepare(session, target.type);
    } else if (target.type === 'page' && !target.url.startsWith('devtools://') && !this.#frames.has(target.targetId)) {
      const opener = target.openerId ? this.#frames.get(target.openerId) : undefined;
      // What pages open for themselves stays connected with them.
      const isDialog =
        opener !== undefined &&
        !target.canAccessOpener &&
        this.#awaited?.window?.isDialog &&
        this.#awaited.window.options.parent === opener;
      if (opener && !isDialog) this.#adopt(opener, target, session);
      else if (this.#awaited && (isDialog || !target.openerId)) {
        const {window, arrived} = this.#awaited;
        // Emptied here already, because the finally in #next runs later and a second page could
        // attach before that.
        this.#awaited = undefined;
        const page = {targetId: target.targetId, session, isHeld};
        if (window) this.#own(window, page);
        arrived(page);
      }
      // Any program of the user can ask the browser for a window; this one is nobody's.
      else this.#close(target);
    } else {
      this.protocol.tell('Runtime.runIfWaitingForDebugger', {}, session);
    }
  }

  /** A page has opened a window. What was not allowed beforehand closes while it is still held. */
  #adopt(opener: DesktopWindow, target: Target, session: string): void {
    // Uses up the oldest permission of this opener that has not expired. Requests stores one for 5
    // seconds when the openPage rule agrees to a page's open call.
    const options = this.#requests.takeAllowed(opener, target.targetId);
    if (!options) return this.#close(target);
    const window = this.#openChild(opener, options);
    this.#own(window, {session, targetId: target.targetId});
    window.page.adopted(target.url);
    // Its first document is on its way. Until that has come, the browser may take no more commands for the page.
    window.page.release();
    void window.page.prepare();
    // Nobody awaits an adopted window, so a failure is just logged.
    window.attach().catch(console.error);
    opener.options.rules.childOpened?.(window);
  }

  #openChild(opener: DesktopWindow, options: Partial<WindowOptions>): DesktopWindow {
    // The given options come last and win over these defaults. With the empty rules a child may
    // load its first document, but its later navigations are refused, unless leaving is 'load' for
    // its main frame, and it may open no windows.
    return this.openWindow({
      content: {width: 480, height: 360},
      background: '#ffffff',
      title: '',
      titleFromPage: true,
      visible: true,
      throttled: opener.options.throttled,
      rules: {},
      ...options
    });
  }

  /**
   * Asks the same rule as a page's own open call, but opens the window from here, so no permission
   * is stored and the new page has no opener.
   */
  async openUnconnected(opener: DesktopWindow, url: string, features: string): Promise<void> {
    const {rules} = opener.options;
    const options = (await rules.openPage?.(url, features)) ?? 'deny';
    if (options === 'deny') return;
    const window = this.#openChild(opener, options);
    rules.childOpened?.(window);
    await window.page.load(url);
  }

  /**
   * Frames in a process of their own have no window here, because #windowOf finds main pages;
   * their crash is ignored.
   */
  #crashed(window: DesktopWindow | undefined, status: string, code: number): void {
    if (!window) return;
    window.page.died();
    window.page.emit('gone', window.page.heapWasFull ? 'oom' : status, code);
  }

  #dialogOpening(window: DesktopWindow, type: string, session: string): void {
    // Headless, an alert is accepted, while confirm and prompt are dismissed, so that the page
    // does not stay blocked.
    if (type !== 'beforeunload') {
      // With a screen the user answers.
      if (this.headless) this.protocol.tell('Page.handleJavaScriptDialog', {accept: type === 'alert'}, session);
      return;
    }
    const {page} = window;
    page.answerLeaving(session);
    // Both values of leaving are reported as 'load'; if it is unset, the window was about to
    // close.
    if (!page.forced) window.emit('leaveRefused', page.leaving ? 'load' : 'close');
    if (page.leaving === 'page') page.leaving = undefined;
  }

  #lost(): void {
    // Before its first answer the browser has not started, which `start` reports.
    if (this.#quitting || !this.browserVersion) return;
    // Set before gone() is called, or the closing windows would emit allClosed on top of lost.
    this.#quitting = true;
    for (const window of this.#windows) window.gone();
    const ended = this.#browser.end();
    const why = 'The browser that shows the windows has ended.';
    if (this.emit('lost', why)) return;
    void Promise.all([showPlainMessage('Ovelt Desktop', why), ended]).finally(() => process.exit(1));
  }

  focusChanged(window: DesktopWindow, on: boolean): void {
    // The loss of focus may be reported after another window has gained it. The comparison keeps
    // the newer one in place.
    if (!on) {
      if (this.focused === window) this.focused = undefined;
      return;
    }
    if (this.focused === window) return;
    this.focused = window;
    window.emit('focused');
    // A modal child takes the focus from its parent. The newest is chosen, and its own report then
    // comes through here and makes it the focused window.
    void this.#modalChildren(window)
      .at(-1)
      ?.focus()
      .catch(() => {});
  }

  // ---- the rest of the system ----

  ask(question: Question): Promise<number> {
    return ask(this, question);
  }

  pickFile(question: FileQuestion): Promise<string | null> {
    return pickFile(this, question);
  }

  openOutside = openOutside;
  revealFolder = revealFolder;

  async watchResponses(on: boolean): Promise<void> {
    await this.#requests.watchResponses(on);
  }

  answerTo(mark: string): Promise<MarkedAnswer> {
    return this.#markedAnswers.get(mark);
  }

  async graphics(): Promise<{features: Record<string, string>; devices: object[]; driver: object}> {
    const {gpu} = await this.protocol.send('SystemInfo.getInfo');
    return {features: gpu.featureStatus ?? {}, devices: gpu.devices, driver: gpu.auxAttributes ?? {}};
  }

  processes(): Promise<ProcessFact[]> {
    return listProcesses(this.protocol);
  }

  isOnline(): boolean {
    // True as soon as one interface has an address beyond loopback; whether a server can be
    // reached is not tested.
    return Object.values(networkInterfaces()).some(addresses => addresses?.some(a => !a.internal));
  }

  /**
   * Saving files are waited for before the browser ends, since their data may still be on its way.
   * The process exits here, so the promise does not resolve.
   */
  async quit(code = 0): Promise<never> {
    this.#quitting = true;
    // To another disk a large file takes a while.
    await Promise.allSettled(this.saving);
    await this.#browser.end();
    process.exit(code);
  }
}
