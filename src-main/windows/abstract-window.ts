import type {
  AskedPermission,
  Box,
  KeyCommand,
  Later,
  PageRules,
  PermissionName,
  ShellWindow,
  Size,
  WebRequest,
  WindowOptions
} from '../../platform/desktop-runtime';
import {addresses} from '../addresses';
import {desktop} from '../desktop';
import {recordStartupProfile, scheduleRendererHeapSample} from '../files/diagnostics-log';
import {getContextMenu} from '../native-ui/context-menu';
import {handlePageGone, handleSilentPage} from '../native-ui/crash-dialogs';
import {safelyOpenExternal} from '../native-ui/safely-open-external';
import {Settings} from '../settings';
import {readBridge} from './bridge-script';
import {chooseDownloadPath} from './downloads';

const RENDERER_HEAP_SAMPLE_DELAY_MS = 15_000;
const RENDERER_CRASH_WINDOW_MS = 60_000;
const MAX_AUTO_RELOADS = 2;
const SMALLEST: Size = {width: 200, height: 200};
const anyHeld = {ctrl: 'any', alt: 'any', shift: 'any'} as const;

/** What a page asks `window.open` for. */
export interface OpenRequest {
  url: string;
  features: string;
}

/** A window that a page may open, connected to it. Without `wrap` it may do nothing, and closes with its opener. */
export interface ChildWindow {
  options: Partial<WindowOptions>;
  wrap?(window: ShellWindow): AbstractWindow;
}

/** "reloaded": the page comes back. "handled": the window has told the user itself. */
export type CrashOutcome = 'reloaded' | 'handled' | false;

export interface PageDeath {
  reason: string;
  exitCode: number;
}

export type Headers = Array<[name: string, value: string]>;

type WindowClass<T extends AbstractWindow = AbstractWindow> = abstract new (...args: any[]) => T;

const windowsByClass = new Map<unknown, AbstractWindow[]>();

/** Kinds that the base class opens although they derive from it; each enters itself. */
export const openers: {
  newEditor?(): void;
  /** One of the editor's own windows, in the editor that has the focus. */
  view?(name: 'settings'): void;
  accountsLogin?(): ChildWindow;
} = {};

/**
 * A window of the application and the page in it. Kinds override what they need; what they leave is the least
 * privilege: no permission, no other address, no further window.
 */
export abstract class AbstractWindow {
  readonly window: ShellWindow;
  /** The address that the window was made for; null in one that a page opened. */
  initialURL: string | null = null;
  #crashTimes: number[] = [];

  constructor(
    readonly parentWindow: ShellWindow | null = null,
    existingWindow?: ShellWindow
  ) {
    this.window = existingWindow ?? desktop().openWindow(this.getWindowOptions());
    const {window} = this;
    const siblings = windowsByClass.get(this.constructor) ?? [];
    windowsByClass.set(this.constructor, siblings);
    siblings.push(this);
    window.on('closed', () => siblings.splice(siblings.indexOf(this), 1));
    parentWindow?.on('closed', () => void window.destroy());
    window.on('fullChanged', () => this.updateKeys());
    window.page.on('loaded', () => {
      this.#applySpellchecker();
      void recordStartupProfile(window);
      scheduleRendererHeapSample(window, RENDERER_HEAP_SAMPLE_DELAY_MS);
    });
    window.page.on('silent', again => void handleSilentPage(this, again));
    window.page.on('gone', (reason, exitCode) => void handlePageGone(this, reason, exitCode));
    this.applySettings();
    this.updateKeys();
  }

  /** Kind by kind, in the order in which the kinds first appeared. */
  static getAllWindows(): AbstractWindow[] {
    return [...windowsByClass.values()].flat();
  }

  static getWindowsByClass<T extends AbstractWindow>(kind: WindowClass<T>): T[] {
    return [...(windowsByClass.get(kind) ?? [])] as T[];
  }

  static singleton<T extends AbstractWindow>(kind: new () => T): T {
    return AbstractWindow.getWindowsByClass(kind)[0] ?? new kind();
  }

  static settingsChanged(): void {
    for (const window of AbstractWindow.getAllWindows()) {
      window.#applySpellchecker();
      window.applySettings();
      window.updateKeys();
    }
  }

  /** Centred in the area and never larger. */
  static calculateWindowBounds(area: Box, preferred: Size): Box {
    const width = Math.min(area.width, preferred.width);
    const height = Math.min(area.height, preferred.height);
    return {
      x: Math.round(area.x + (area.width - width) / 2),
      y: Math.round(area.y + (area.height - height) / 2),
      width: Math.round(width),
      height: Math.round(height)
    };
  }

  // ---- what kinds override ----

  /** Name of the bridge script. */
  getPreload(): string | null {
    return null;
  }

  /** Of the page's area. */
  getDimensions(): Size {
    return {width: 200, height: 200};
  }

  /** Closed by Escape. */
  isPopup(): boolean {
    return false;
  }

  /** For pages with menus and dialogs: the key closes those first. */
  sharesEscape(): boolean {
    return false;
  }

  getBackgroundColor(): string {
    return '#ffffff';
  }

  /** Without one the window shows what the page calls itself. */
  getTitle(): Pick<WindowOptions, 'title' | 'titleFromPage'> {
    return {title: ''};
  }

  handleWindowOpen({url}: OpenRequest): ChildWindow | 'deny' {
    if (isAccountsLogin(url) && openers.accountsLogin) return openers.accountsLogin();
    void safelyOpenExternal(url);
    return 'deny';
  }

  /** The main frame wants another address. */
  handleWillNavigate(url: string): boolean {
    if (this.#isOwnPage(url)) return true;
    void safelyOpenExternal(url);
    return false;
  }

  /** So does a frame in the page. */
  handleWillFrameNavigate(_url: string, _afterPress: boolean): boolean {
    return true;
  }

  /** What the page may do without a question. */
  getGrantedPermissions(): PermissionName[] {
    return [];
  }

  handlePermissionRequest(_permission: AskedPermission): Later<boolean> {
    return false;
  }

  /** Another address, "cancel", or nothing to let it pass. */
  onBeforeRequest(_request: WebRequest): Later<string | undefined> {
    return undefined;
  }

  /** Whether what runs in a sandbox of the page may load this. */
  handleSandboxRequest(_url: string): Later<boolean> {
    return false;
  }

  /** Sent with every web request in place of the page's own. */
  getRequestHeaders(): Record<string, string> {
    return {};
  }

  onHeadersReceived(_request: WebRequest, _headers: Headers): Headers | undefined {
    return undefined;
  }

  handleRendererProcessGone(_details: PageDeath): Later<CrashOutcome> {
    return false;
  }

  applySettings(): void {}

  canExitFullscreenByPressingEscape(): boolean {
    return true;
  }

  // ---- what every window does ----

  getWindowOptions(): WindowOptions {
    const bridge = this.getPreload();
    const dimensions = this.getDimensions();
    return {
      content: dimensions,
      smallest: SMALLEST,
      place: area => AbstractWindow.calculateWindowBounds(area, dimensions),
      background: this.getBackgroundColor(),
      ...this.getTitle(),
      ...(this.parentWindow && {parent: this.parentWindow}),
      ...(bridge && {bridge: readBridge(bridge)}),
      rules: rulesOf(() => this),
      visible: false,
      throttled: Settings.backgroundThrottling
    };
  }

  async loadURL(url: string): Promise<void> {
    this.initialURL = url;
    await this.window.page.load(url);
  }

  show(): void {
    void this.window.show();
  }

  /**
   * Loads the window's own page again, whatever the page has made of its address meanwhile. Query and fragment stay:
   * pages keep their state there.
   */
  async reload(force = false): Promise<void> {
    if (this.initialURL === null) return;
    const {url} = this.window.page;
    await this.window.page.load(this.#isOwnPage(url) ? url : this.initialURL, force);
  }

  #isOwnPage(url: string): boolean {
    const withoutState = (address: string): string => address.split(/[?#]/, 1)[0];
    return this.initialURL !== null && withoutState(url) === withoutState(this.initialURL);
  }

  /** Puts what is not saved in a safe place, without a question. */
  keepWork(): Promise<void> {
    return Promise.resolve();
  }

  /** Whether the page opens a project again when it is reloaded. */
  reopensFile(): boolean {
    return false;
  }

  /** Kinds whose page keeps earlier states of its work lead there after a crash. */
  showRestorePoints?(): void;

  /** For kinds whose page comes back by itself, unless it dies too often. */
  async handleRendererProcessGoneWithReload(): Promise<CrashOutcome> {
    if (this.initialURL === null) return false;
    const now = Date.now();
    this.#crashTimes = [...this.#crashTimes.filter(time => now - time < RENDERER_CRASH_WINDOW_MS), now];
    if (this.#crashTimes.length > MAX_AUTO_RELOADS) return false;
    setImmediate(() => {
      if (!this.window.isClosed()) void this.reload(true);
    });
    return 'reloaded';
  }

  /** Text fields that say nothing themselves follow the page. */
  #applySpellchecker(): void {
    this.window.page.run(`document.documentElement.spellcheck = ${Settings.spellchecker}`).catch(() => {});
  }

  /** To be called when something has changed that a key depends on. */
  updateKeys(): void {
    this.window.setKeys(this.#getKeys());
  }

  #getKeys(): KeyCommand[] {
    const {window} = this;
    const {page} = window;
    const toggleFull = (): void => void window.setFull(!window.isFull());
    const zoom = (change: number) => (): void => void page.setZoomLevel(page.zoomLevel + change);
    const escape = this.#getEscapeCommand();
    return [
      ...(escape ? [{key: 'Escape', ...anyHeld, afterPage: this.sharesEscape(), run: escape}] : []),
      {key: 'i', ctrl: true, shift: true, run: () => void page.toggleInspector()},
      {key: 'n', ctrl: true, alt: 'any', shift: 'any', run: () => openers.newEditor?.()},
      {key: '=', ctrl: true, shift: 'any', run: zoom(1)},
      {key: '+', ctrl: true, shift: 'any', run: zoom(1)},
      {key: '-', ctrl: true, shift: 'any', run: zoom(-1)},
      {key: '0', ctrl: true, shift: 'any', run: () => void page.setZoomLevel(0)},
      {key: 'F11', run: toggleFull},
      // The page has to see that Alt is released.
      {key: 'Enter', alt: true, passOn: true, run: toggleFull},
      {key: 'r', ctrl: true, shift: 'any', run: () => void this.reload()},
      ...(process.platform === 'darwin' ? [{key: ',', ctrl: true, run: () => openers.view?.('settings')}] : [])
    ];
  }

  #getEscapeCommand(): (() => void) | undefined {
    const {window} = this;
    if (window.isFull() && Settings.exitFullscreenOnEscape && this.canExitFullscreenByPressingEscape()) {
      return () => void window.setFull(false);
    }
    return this.isPopup() ? () => window.close() : undefined;
  }
}

export function isAccountsLogin(url: string): boolean {
  return addresses.accountsLogin !== '' && URL.canParse(url) && new URL(url).origin === addresses.accountsLogin;
}

/** A window's hooks as the desktop runtime asks for them. While there is no window, everything is refused. */
function rulesOf(getOwner: () => AbstractWindow | undefined): PageRules {
  const children: Array<{wrap: ChildWindow['wrap']; window?: AbstractWindow}> = [];
  return {
    navigate: (url, mainFrame, afterPress) =>
      (mainFrame ? getOwner()?.handleWillNavigate(url) : getOwner()?.handleWillFrameNavigate(url, afterPress)) ?? false,
    openPage(url, features) {
      const answer = getOwner()?.handleWindowOpen({url, features}) ?? 'deny';
      if (answer === 'deny') return 'deny';
      const child: (typeof children)[0] = {wrap: answer.wrap};
      children.push(child);
      return {background: '#ffffff', ...answer.options, ...(answer.wrap && {rules: rulesOf(() => child.window)})};
    },
    childOpened(window) {
      const child = children.shift();
      if (child?.wrap) child.window = child.wrap(window);
      else getOwner()?.window.on('closed', () => void window.destroy());
    },
    get granted() {
      return getOwner()?.getGrantedPermissions();
    },
    permission: name => getOwner()?.handlePermissionRequest(name) ?? false,
    async request(request) {
      const to = await getOwner()?.onBeforeRequest(request);
      return to === undefined || to === 'cancel' ? to : {to};
    },
    sandboxRequest: url => getOwner()?.handleSandboxRequest(url) ?? false,
    get headers() {
      return getOwner()?.getRequestHeaders();
    },
    gotHeaders: (request, headers) => getOwner()?.onHeadersReceived(request, headers),
    download: name => chooseDownloadPath(name, getOwner()?.window),
    menu: at => {
      const page = getOwner()?.window.page;
      return page ? getContextMenu(page, at) : [];
    }
  };
}
