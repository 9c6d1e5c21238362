export type Later<T> = T | Promise<T>;
export interface Box { x: number; y: number; width: number; height: number }
export interface Size { width: number; height: number }

/** False when another instance holds the user-data folder; that instance has then received argv and cwd. */
export declare function claimInstance(userData: string, onSecondStart: (argv: string[], cwd: string) => void): Promise<boolean>;
export declare function startRuntime(o: RuntimeOptions): Promise<Runtime>;

export interface RuntimeOptions {
  userData: string;                       // the browser profile lives in its subfolder "web"
  browser?: string;                       // setting or environment; else findBrowser()
  switches: Array<[name: string, value?: string]>;   // table of Part 1.101, merged by name
  schemes: SchemeService[];
  headless?: boolean;
  testPort?: boolean;                     // tests only, section 8
}
export interface SchemeService {
  name: string;                           // "zp-editor"
  answer(url: URL): Promise<{ status: number; headers: Record<string, string>; body: Uint8Array }>;
}

export interface Runtime {
  readonly browserVersion: string;
  openWindow(o: WindowOptions): Promise<ShellWindow>;
  windows(): ShellWindow[];
  workArea(): Promise<Box>;               // of the screen where the next window appears
  openOutside(url: string): Promise<void>;         // system browser or mail program
  revealFolder(path: string): Promise<void>;
  ask(q: Question): Promise<number>;               // index of the chosen button
  pickFile(q: FileQuestion): Promise<string | null>;
  graphics(): Promise<{ features: Record<string, string>; devices: object[]; driver: object }>;
  processes(): Promise<Array<{ kind: string; pid: number; residentKiB?: number }>>;
  isOnline(): boolean;
  quit(code?: number): Promise<never>;
  on(e: 'allClosed', f: () => void): this;
  on(e: 'helperGone', f: (kind: string, reason: string, code: number) => void): this;
}
export interface Question { over?: ShellWindow; kind: 'info' | 'warning' | 'error'; title: string;
  message: string; detail?: string; buttons: string[]; preferred: number; dismissed: number }
export interface FileQuestion { over?: ShellWindow; purpose: 'open' | 'save'; title?: string;
  folder: string; name?: string; filter?: { label: string; endings: string[] } }

export interface WindowOptions {
  content: Size; smallest?: Size; at?: Box; background: string; title: string;
  parent?: ShellWindow; bridge?: string;           // source text of a bridge script (section 5)
  rules: PageRules;                                // the window object's hooks (Part 1.103)
  visible: boolean;                                // false: starts minimised
  throttled: boolean;
}
export interface ShellWindow {
  readonly id: number; readonly page: PageLink;
  show(): Promise<void>; focus(): Promise<void>;
  bounds(): Promise<Box>; setBounds(b: Partial<Box>): Promise<void>; setContent(s: Size): Promise<void>;
  isFull(): boolean; setFull(on: boolean): Promise<void>;
  retitle(rule: (pageTitle: string) => string): void;
  close(): void;                                   // asks the page first
  destroy(): Promise<void>;                        // asks nobody
  on(e: 'closed' | 'focused', f: () => void): this;
  on(e: 'leaveRefused', f: () => void): this;      // page holds unsaved changes
}
export interface PageLink {
  load(url: string): Promise<void>;
  run<T>(expression: string): Promise<T>;
  tell(name: string, ...values: unknown[]): void;                        // main to page
  answer(name: string, f: (...values: any[]) => Later<unknown>): void;   // asynchronous calls
  answerHeld(name: string, f: (...values: any[]) => Later<unknown>): void; // page waits, blocked
  answerPort(name: string, f: (port: Port, ...values: any[]) => void): void;
  openPort(name: string, ...values: unknown[]): Port;                    // main opens one to the page
  setThrottled(on: boolean): Promise<void>; zoomBy(steps: number): Promise<void>; toggleInspector(): Promise<void>;
  on(e: 'loaded', f: () => void): this;
  on(e: 'gone', f: (reason: string, code: number) => void): this;
}
export interface Port { send(v: unknown): Promise<void>; onMessage(f: (v: any) => void): void; end(): void }
/** Values are JSON plus Uint8Array at any depth. */

export interface PageRules {
  key(k: KeyPress): 'page' | 'taken' | 'both';     // sees a press before the page
  navigate(url: string, mainFrame: boolean): boolean;
  openPage(url: string, features: string): Later<'deny' | Partial<WindowOptions>>;
  childOpened?(w: ShellWindow): void;
  permission(name: string, media?: Array<'audio' | 'video'>): Later<boolean>;
  request?(r: WebRequest): Later<undefined | 'cancel' | { to: string }>;
  sendHeaders?(r: WebRequest): Record<string, string> | undefined;
  gotHeaders?(r: WebRequest, h: Array<[string, string]>): Array<[string, string]> | undefined;
  download?(suggested: string): Later<string | null>;      // full target path
  menu?(at: { link?: string; selected: string; editable: boolean }): MenuEntry[];
}
export interface WebRequest { url: string; method: string; kind: string; mainFrame: boolean; headers: Record<string, string> }
export interface KeyPress { key: string; ctrl: boolean; alt: boolean; shift: boolean; meta: boolean; repeat: boolean; composing: boolean }
export interface MenuEntry { label: string; enabled: boolean; pick(): void }
