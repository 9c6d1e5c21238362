// What the editor page and the main process say to each other. Both sides, and the bridge between them, import this.
import type {AddressName, Addresses} from './addresses';

/** A file that the window has opened for its page. The page never learns the path. */
export interface OpenedFileHandle {
  id: string;
  name: string;
}

export type OpenedFileType = 'file' | 'url' | 'scratch' | 'sample';

export interface OpenedFileData {
  name: string;
  type: OpenedFileType;
  data: Uint8Array<ArrayBuffer>;
}

/** The settings that pages may change. */
export interface ChangeableDesktopSettings {
  updateChecker: 'never' | 'security' | 'stable' | 'unstable';
  /** Device ids; null is the system's own choice. */
  microphone: string | null;
  camera: string | null;
  backgroundThrottling: boolean;
  bypassCORS: boolean;
  spellchecker: boolean;
  exitFullscreenOnEscape: boolean;
  cloudExtensions: boolean;
}

export interface DesktopSettings extends ChangeableDesktopSettings {
  updateCheckerAllowed: boolean;
  isOnline: boolean;
}

/** Goes to the about page as its query, under the same names. */
export interface AboutInfo {
  appName: string;
  version: string;
  dist: string;
  /** Name and version of the browser that draws the windows. */
  runtime: string;
  platform: string;
  arch: string;
}

export type ExportForPackager = () => Promise<{
  data: ArrayBuffer | Uint8Array;
  name: string;
  /** Addresses of the extensions that the user does not let run. */
  refused: string[];
}>;

export type MayLoadInSandbox = (url: string) => Promise<boolean>;

/** Global `EditorPreload` of the editor page. A page without it does not run in the desktop application. */
export interface EditorPreload {
  /** Names this window for as long as it is open: a reload and a crash keep it. */
  readonly windowId: string;
  /** Service addresses by name that stand in for the page's own settings; empty outside of tests. */
  readonly addresses: Partial<Addresses>;
  /** While on, the window's own keys (Ctrl+N, F11 …) reach the page only: it records a shortcut or shows a terminal. */
  takeAllKeys(on: boolean): void;
  isInitiallyFullscreen(): boolean;
  getInitialFile(): Promise<string | null>;
  getFile(id: string): Promise<OpenedFileData>;
  /** One that the user has dropped onto the page or chosen in it. Null when projects cannot be saved there. */
  openGivenFile(file: File): Promise<OpenedFileHandle | null>;
  openedFile(id: string): Promise<void>;
  closedFile(): Promise<void>;
  /** Ids are new each time that a file is opened. Its mark stays the same, also after a restart. */
  markFile(id: string): Promise<string>;
  isMarkedFileThere(mark: string): Promise<boolean>;
  showSaveFilePicker(suggestedName: string): Promise<OpenedFileHandle | null>;
  showOpenFilePicker(): Promise<OpenedFileHandle | null>;
  /** Gives the main process's texts in that language. */
  setLocale(locale: string): {strings: Record<string, string>};
  setChanged(changed: boolean): Promise<void>;
  openNewWindow(): Promise<void>;
  openPackager(): Promise<void>;
  getDesktopSettings(): DesktopSettings;
  setDesktopSetting<K extends keyof ChangeableDesktopSettings>(
    key: K,
    value: ChangeableDesktopSettings[K]
  ): Promise<void>;
  openUserData(): Promise<void>;
  getAboutInfo(): AboutInfo;
  exportAddonSettings(text: string): Promise<void>;
  getPreferredMediaDevices(): Promise<{microphone: string | null; camera: string | null}>;
  getAdvancedCustomizations(): Promise<{userscript: string; userstyle: string}>;
  /** Called whenever a packager window takes over this window's project. */
  setExportForPackager(callback: ExportForPackager): void;
  /** Called before the program ends without a question. What is not saved has two seconds to get to a safe place. */
  setKeepWork(callback: () => Promise<void>): void;
  /** Asked for each script, font and worker that a sandboxed extension loads from the web. */
  setMayLoadInSandbox(callback: MayLoadInSandbox): void;
  /** What a server has answered to a marked request, see platform/desktop-runtime/marked-request.ts. */
  answerTo(mark: string): Promise<{status: number; location?: string}>;
  setIsFullScreen(isFullScreen: boolean): Promise<void>;
  /** Answers once for each name while the page is there: whoever comes later must not learn it. Null when there is none. */
  takeSecret(name: SecretName): Promise<string | null>;
  /** False when the system has no key store: the secret then lasts only as long as the page keeps it. */
  keepSecret(name: SecretName, secret: string): Promise<boolean>;
  /**
   * Answers once while the page is there, as above. The key store, which may ask the user for a password, is opened only
   * when somebody `isSignedIn`. `onChange` hears what other pages change.
   */
  connectAccount(isSignedIn: boolean, onChange: OnAccountChange): Promise<AccountLink | null>;
}

/** `isKept` as in `AccountLink`. */
export type OnAccountChange = (tokens: AccountTokens, isKept: boolean) => void;

/** What signs the user in; empty texts when nobody is. */
export interface AccountTokens {
  /** Of the account itself. */
  account: string;
  /** Of the session with the accounts host, which the other one can renew. */
  session: string;
}
export interface AccountLink {
  tokens: AccountTokens;
  /** What `keep` has answered last, in whichever page. */
  isKept: boolean;
  /** For all pages. False when the system has no key store: then they last until the application ends. */
  keep(tokens: AccountTokens): Promise<boolean>;
}

/** Global `PromptsPreload`: the page waits until the box is closed. */
export interface PromptsPreload {
  alert(message: string): void;
  confirm(message: string): boolean;
}

/**
 * To save into an opened file the page posts this to its own window (and its own origin), with one end of a
 * `MessageChannel`, and then sends `SaveStreamRequest`s on the other end.
 */
export interface StartSaveStreamMessage {
  ipcStartWriteStream: string;
}

/** Numbered by the page from 1 upwards. Each is answered before the page sends the next one. */
export type SaveStreamRequest =
  | {id: number; write: Uint8Array}
  | {id: number; finish: true}
  | {id: number; abort: true};

/** The answer to `finish` means that the file is whole and in its place. After an error the stream is dead. */
export type SaveStreamReply = {response: {id: number; result?: undefined}} | {error: Error};

/**
 * What the main process asks a Git server for the page: the page posts this to its own window (and its own origin),
 * with one end of a `MessageChannel`. On the other end it sends the body as `GitRequestPart`s and gets `GitAnswer`s.
 */
export interface StartGitRequestMessage {
  ipcGitRequest: GitRequest;
}
export interface GitRequest {
  url: string;
  method: 'GET' | 'POST';
  headers: Record<string, string>;
}
export type GitRequestPart = {chunk: Uint8Array} | {end: true};
/** First the head, then the body in pieces, then the end; or an error in place of what is missing. */
export type GitAnswer = GitAnswerHead | GitRequestPart | {error: string};
export interface GitAnswerHead {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  /** Where it came from in the end. */
  url: string;
}

/** What the system's key store keeps for the pages. */
export type SecretName = 'vn:git-token';

/** Window messages that the editor page acts on. The first comes from the bridge and from pages in its frames. */
export interface OpenViewMessage {
  vnOpenWindow: 'settings' | 'about' | 'addons' | 'privacy' | 'restorePoints';
  /** Of the settings. */
  page?: string;
}
export interface ExportAddonSettingsMessage {
  vnExportAddonSettings: string;
}

/** Globals of the packager page. */
export type GlobalPackagerImporter = () => Promise<{
  name: string;
  data: Uint8Array<ArrayBuffer>;
  refused: string[];
}>;
export interface PackagerPreload {
  addresses: Partial<Addresses>;
  /**
   * Downloads what a setting of the addresses names: pages may not read such files from other websites. Gets the share
   * that has arrived. Rejects with a message for the user.
   */
  download(setting: AddressName, onProgress: (share: number) => void, signal: AbortSignal): Promise<ArrayBuffer>;
  /** As in `EditorPreload`. */
  answerTo: EditorPreload['answerTo'];
}

// ---- The small pages, each with one global of its own ----

interface PageTexts {
  locale: string;
  strings: Record<string, string>;
}

export interface SecurityPromptInfo extends PageTexts {
  type: 'read-clipboard' | 'notifications' | 'microphone' | 'camera';
  APP_NAME: string;
}
export interface SecurityPromptPreload {
  init(): SecurityPromptInfo;
  /** The page is filled in and this high. */
  ready(size: {height: number}): Promise<void>;
  allow(): Promise<void>;
  deny(): Promise<void>;
}

export interface FileAccessInfo extends PageTexts {
  APP_NAME: string;
  FLATPAK_ID: string;
  initialPaths: string[];
}
export interface FileAccessPreload {
  init(): FileAccessInfo;
  /** Hears of paths that come after `init`. */
  onNewPath(callback: (path: string) => void): void;
}

export interface UpdatePreload {
  getStrings(): PageTexts & {appName: string};
  getInfo(): {currentVersion: string; latestVersion: string; security: boolean; site: string};
  download(): Promise<void>;
  ignore(permanently: boolean): Promise<void>;
}

export interface MigratePreload {
  getInfo(): PageTexts & {oldDataVersion: number; supportEmail: string};
  /** Fails when the new data version cannot be stored. */
  done(): Promise<void>;
  continueAnyways(): Promise<void>;
}
