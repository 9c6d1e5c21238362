import type {Port} from './bridge-link';
import type {MarkedAnswer} from './marked-request';

export type {BridgeLink, Port} from './bridge-link';

export type Later<T> = T | Promise<T>;
export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}
export interface Size {
  width: number;
  height: number;
}

/**
 * The application's own pages come from schemes ("zp-editor://./gui/gui.html"). Every address that this layer takes
 * or gives has that form; what the browser sees instead is the layer's affair (addresses.ts converts, for pages).
 */
export interface SchemeService {
  /** "zp-editor" */
  name: string;
  answer(url: URL): Promise<{status: number; headers: Record<string, string>; body: Uint8Array}>;
}

export interface RuntimeOptions {
  /** The browser's profile lives in its subfolder "web". */
  userData: string;
  /** Program file; else the first of findBrowsers() that starts. */
  browser?: string;
  /** Without the leading hyphens. Values of "disable-features" and "enable-features" given twice are joined. */
  switches: ReadonlyArray<readonly [name: string, value?: string]>;
  schemes: SchemeService[];
  /** Web addresses, with * for any text, that the page rule `request` is asked about. All others pass untouched. */
  watched?: string[];
  /** Language of the layer's own dialogs, read each time one opens: "en" (the default) or "zh-cn". */
  locale?(): string;
  /** Look of the layer's own dialogs; the system's when absent or undefined. */
  theme?(): 'light' | 'dark' | undefined;
  /**
   * Brings up a window together with the browser, which saves the first one a good part of its time. It is empty until
   * somebody opens a window. The color, "#rrggbb", is the ground of all windows until they have a page.
   */
  firstWindow?: {content: Size; color?: string};
  /** A PNG file, shown where the system lets a window have an icon. */
  icon?: string;
  /** Without a screen. The default is true on Linux when there is no display. */
  headless?: boolean;
  /** Tests only: opens a debugging port, written to <userData>/web/DevToolsActivePort. */
  testPort?: boolean;
}

export interface Runtime {
  readonly browserVersion: string;
  /** Returns at once; the window itself comes up with the first `page.load`, so register answers before that. */
  openWindow(o: WindowOptions): ShellWindow;
  /** In the order in which they were made. The layer's own dialogs are not among them. */
  windows(): ShellWindow[];
  /** Of the screen where the next window appears. */
  workArea(): Promise<Box>;
  /** System browser or mail program. Checks nothing: the caller decides what may leave the application. */
  openOutside(url: string): Promise<void>;
  revealFolder(path: string): Promise<void>;
  /** Index of the chosen button. Other windows go on meanwhile. */
  ask(q: Question): Promise<number>;
  pickFile(q: FileQuestion): Promise<string | null>;
  /** While on, the page rule `gotHeaders` sees every web response. Off at first, because it costs time. */
  watchResponses(on: boolean): Promise<void>;
  /** To a request that a page has marked, see marked-request.ts. Once for each. */
  answerTo(mark: string): Promise<MarkedAnswer>;
  graphics(): Promise<{features: Record<string, string>; devices: object[]; driver: object}>;
  processes(): Promise<Array<{kind: string; pid: number; residentKiB?: number}>>;
  isOnline(): boolean;
  /** Closes the browser, then ends this process. */
  quit(code?: number): Promise<never>;
  on(event: 'allClosed', f: () => void): void;
  /** A process other than a page's has died: "GPU", "Utility" … */
  on(event: 'helperGone', f: (kind: string, reason: string, code: number) => void): void;
  /** The browser itself has gone, with all windows. Without a listener this process ends with code 1. */
  on(event: 'lost', f: (why: string) => void): void;
}

export interface Question {
  over?: ShellWindow;
  kind: 'info' | 'warning' | 'error';
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  /** Index of the button that Enter chooses. */
  preferred: number;
  /** Index that Escape and closing the dialog stand for. */
  dismissed: number;
  /** Then the question is pointless, and dismissed. */
  until?: Promise<void>;
}

export interface FileQuestion {
  over?: ShellWindow;
  purpose: 'open' | 'save';
  title?: string;
  folder: string;
  /** Proposed file name. */
  name?: string;
  /** Endings without their dot. */
  filter?: {label: string; endings: string[]};
}

export interface WindowOptions {
  /** Size of the page's area. */
  content: Size;
  /** Of the whole window. */
  smallest?: Size;
  /** Where the window goes, given its parent's bounds or the screen's work area. Centred there when absent. */
  place?(area: Box): Pick<Box, 'x' | 'y'> & Partial<Size>;
  resizable?: boolean;
  /** "#rrggbb", shown before and behind the page. */
  background: string;
  title: string;
  /** True: the page's own title stands before `title`, as in "Maze - Ovelt Desktop". */
  titleFromPage?: boolean;
  parent?: ShellWindow;
  /** The parent hands its focus on to this window, and takes it along when it closes. */
  modal?: boolean;
  /** Text of a classic script that runs in the main frame before the page's own. It finds `shell`, a BridgeLink. */
  bridge?: string;
  rules: PageRules;
  keys?: KeyCommand[];
  /** False: stays out of sight until `show`. */
  visible: boolean;
  /** Whether the page rests while it is covered or minimised. */
  throttled: boolean;
}

export interface ShellWindow {
  readonly id: number;
  readonly page: PageLink;
  /** Brings it up and gives it the focus. */
  show(): Promise<void>;
  focus(): Promise<void>;
  isFocused(): boolean;
  isClosed(): boolean;
  bounds(): Promise<Box>;
  setBounds(b: Partial<Box>): Promise<void>;
  setContent(s: Size): Promise<void>;
  setSmallest(s: Size): void;
  isFull(): boolean;
  setFull(on: boolean): Promise<void>;
  /** Changes `WindowOptions.title`. */
  retitle(title: string): void;
  /** Replaces the whole key table. */
  setKeys(keys: KeyCommand[]): void;
  /** Asks the page first. */
  close(): void;
  /** Asks nobody. */
  destroy(): Promise<void>;
  on(event: 'closed' | 'focused' | 'fullChanged', f: () => void): void;
  /** The page holds unsaved changes and did not let itself be closed, or replaced by `page.load`. */
  on(event: 'leaveRefused', f: (attempt: 'close' | 'load') => void): void;
}

/** Values that travel are JSON plus Uint8Array at any depth; held calls take and give JSON only. */
export interface PageLink {
  /** With query and fragment as they are now, after the page's own changes through its history. "" before `load`. */
  readonly url: string;
  /**
   * Resolves when the new document has begun, or the page refuses to go. `force` does not ask it. Revives a dead page.
   */
  load(url: string, force?: boolean): Promise<void>;
  /** Value of an expression in the page, awaited. Never await it while answering a held call of the same page. */
  run<T>(expression: string): Promise<T>;
  /** To the bridge's `shell.on`. Kept until the bridge is there. */
  tell(name: string, ...values: unknown[]): void;
  /** As `tell`, with what the bridge's function returns. Rejects when the page reloads, dies or closes first. */
  ask<T>(name: string, ...values: unknown[]): Promise<T>;
  /** For `shell.call`. An error's message reaches the page. */
  answer(name: string, f: (...values: any[]) => Later<unknown>): void;
  /** For `shell.callHeld`: the page waits, blocked; other windows go on. */
  answerHeld(name: string, f: (...values: any[]) => Later<unknown>): void;
  /** For `shell.openPort`. */
  answerPort(name: string, f: (port: Port, ...values: any[]) => void): void;
  /** To the bridge's `shell.onPort`. */
  openPort(name: string, ...values: unknown[]): Port;
  setThrottled(on: boolean): Promise<void>;
  readonly zoomLevel: number;
  /** 0 is the normal size; each level is 20 per cent more than the one below. */
  setZoomLevel(level: number): Promise<void>;
  toggleInspector(): Promise<void>;
  /** Ends the script that runs at this moment; what the page holds stays. */
  interrupt(): Promise<void>;
  /** Acts on the focused field with the system's clipboard. */
  edit(command: 'cut' | 'copy' | 'paste'): Promise<void>;
  on(event: 'loaded', f: () => void): void;
  /** The page's process has died; `load` brings the page back. */
  on(event: 'gone', f: (reason: string, code: number) => void): void;
  /** A script keeps the page from answering. `again` resolves when it does, or has gone. */
  on(event: 'silent', f: (again: Promise<void>) => void): void;
}

/** Permissions that pages ask for one by one. */
export type AskedPermission = 'camera' | 'microphone' | 'clipboard-read' | 'clipboard-write' | 'notifications';
/** Names as the browser knows them. */
export type PermissionName =
  | AskedPermission
  | 'geolocation'
  | 'midi'
  | 'local-fonts'
  | 'window-management'
  | 'local-network-access'
  | 'loopback-network'
  | 'persistent-storage';

/** What a window's page may do. A rule that is absent refuses. */
export interface PageRules {
  /**
   * Another address for the main frame, or a later one for a frame in it. Not asked about `page.load`. `afterPress`:
   * the user has just clicked or pressed a key there; always true for the main frame.
   */
  navigate?(url: string, mainFrame: boolean, afterPress: boolean): boolean;
  /** A page wants a new window. Anything but "deny" opens one that is connected to its opener. */
  openPage?(url: string, features: string): Later<'deny' | Partial<WindowOptions>>;
  /** The new window, not yet shown when its options say `visible: false`. */
  childOpened?(w: ShellWindow): void;
  /** Permissions that the page has without asking. Frames of another origin never get any. */
  granted?: PermissionName[];
  /** Asked each time the main frame wants one of these. "microphone" and "camera" come one after the other. */
  permission?(name: AskedPermission): Later<boolean>;
  /** Only for `RuntimeOptions.watched`. The new address may be one of the application's own. */
  request?(r: WebRequest): Later<undefined | 'cancel' | {to: string}>;
  /** A frame named `SANDBOX_FRAME`, or a worker of it, wants a script, a font or the like from the web. */
  sandboxRequest?(url: string): Later<boolean>;
  /** Sent with every web request of the page in place of its own, as {referer: "https://…"}. */
  headers?: Record<string, string>;
  /** Only while `watchResponses` is on. */
  gotHeaders?(r: WebRequest, headers: Array<[string, string]>): Array<[string, string]> | undefined;
  /** Full path of the file to write, or null. Without the rule, a picker in the user's download folder asks. */
  download?(suggested: string): Later<string | null>;
  menu?(at: {link?: string; selected: string; editable: boolean}): MenuEntry[];
}

export interface WebRequest {
  url: string;
  method: string;
  /** The browser's resource type: "Document", "Image", "Fetch", "Ping", "CSPViolationReport" … */
  kind: string;
  mainFrame: boolean;
  /** From a sandboxed frame or its workers: needs an allow-origin header of "*" to read anything. */
  opaqueOrigin: boolean;
  /** Names in lower case. */
  headers: Record<string, string>;
}

/** One row of a window's key table. Modifiers that are absent must be up; "any" does not matter. */
export interface KeyCommand {
  /** As KeyboardEvent.key; letters without regard to case. */
  key: string;
  /** On macOS the Command key. */
  ctrl?: boolean | 'any';
  alt?: boolean | 'any';
  shift?: boolean | 'any';
  /** The page sees the press too. */
  passOn?: boolean;
  /** The page sees it first, and may keep it: an open menu closes before its window. */
  afterPage?: boolean;
  run(): void;
}

export interface MenuEntry {
  label: string;
  enabled: boolean;
  /** A line parts it from what follows. */
  endsGroup?: boolean;
  pick(): void;
}
