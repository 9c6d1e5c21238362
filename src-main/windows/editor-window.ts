/*
 * Runs the editor's windows: opens them for projects, answers the requests of their pages and
 * decides which links, popups and permissions those pages get. Files are handed to a page as ids
 * that `#enter` makes and `#get` and `#getFile` resolve; an unknown id is an error. `activeFileId`
 * names the file in use, and pruning spares it. `#awaitEditor` has to run before the page is
 * served, because the answer to `getInitialFile` resolves the promise it sets up. Importing the
 * module also registers `openers.newEditor` and `openers.view`.
 */
import {randomUUID} from 'node:crypto';
import {readFile, stat} from 'node:fs/promises';
import {basename, dirname, extname, join} from 'node:path';
import type {
  AskedPermission,
  Later,
  PageLink,
  PermissionName,
  Size,
  WindowOptions
} from '../../platform/desktop-runtime';
import type {AboutInfo, OpenedFileHandle, OpenedFileType} from '../../common/desktop-bridge';
import {messageForPage} from '../../common/message-for-page';
import {isProjectFileName, projectEndings} from '../../common/project-endings';
import {serveAccount} from '../account';
import {addresses} from '../addresses';
import type {CommandLineOptions} from '../command-line';
import {desktop, runtimeVersion} from '../desktop';
import {serveDesktopSettings} from '../desktop-settings';
import {scheduleRendererHeapSample} from '../files/diagnostics-log';
import {isMarkedFileThere, markFile} from '../files/marked-files';
import {serveSaveStream} from '../files/save-stream';
import {writeFileAtomic} from '../files/write-file-atomic';
import {getStrings, translate, updateLocale} from '../l10n/translate';
import {alert, askUser, confirm, tellUser} from '../native-ui/prompts';
import {safelyOpenExternal} from '../native-ui/safely-open-external';
import {downloadsFolder, getDist, getPlatform} from '../platform-facts';
import {APP_NAME, build} from '../product';
import {serveGitRequest} from '../git-requests';
import {serveSecrets} from '../secrets';
import {Settings} from '../settings';
import {userDataFolder} from '../user-data';
import {AbstractWindow, openers, type ChildWindow, type OpenRequest} from './abstract-window';
import {ExtensionDocumentationWindow} from './extension-documentation-window';
import {FileAccessWindow} from './file-access-window';
import {OpenedFile, parseOpenedFile, type OpenedContent} from './opened-files';
import {PackagerWindow} from './packager-window';
import {ProjectRunningWindow} from './project-running-window';
import {saveTargetOf} from './save-target';
import {SettingsWindow} from './settings-window';
import {findUnsafePath} from './unsafe-paths';

/**
 * Bounds what a window remembers however many files are chosen in it. A page that still uses a
 * dropped id gets the error "Invalid file ID".
 */
const MAX_OPENED_FILE_IDS = 8;
/**
 * Twenty seconds, counted from the end of reading the file, not from the moment the page has
 * finished loading the project.
 */
const PROJECT_LOADED_HEAP_SAMPLE_DELAY_MS = 20_000;
const BACKGROUND = '#333333';
export const EDITOR_SIZE: Size = {width: 1280, height: 800};

/** The page asks about these by itself, and names the devices in its settings. */
const RECORDING: AskedPermission[] = ['microphone', 'camera'];

interface MediaDevice {
  deviceId: string;
  kind: string;
  label: string;
}

/** One open project. Its page knows files by random ids only, never by their paths. */
export class EditorWindow extends ProjectRunningWindow {
  /** The oldest first. */
  readonly openedFiles = new Map<string, OpenedFile>();
  /** The file that the page saves into. */
  activeFileId: string | null = null;
  /** The stage fills the editor, whatever the window does. */
  isInEditorFullScreen = false;
  /**
   * Keeps a second refusal from putting another question over the one still open.
   */
  #isAskingToLeave = false;
  /** Resolves when the editor in the page has begun its work. */
  #editor!: Promise<void>;
  /**
   * The resolver of `#editor`, replaced together with it.
   */
  #editorBegan!: () => void;

  /** One window for each project, or one with the default project. */
  static openFiles({files, live, fullscreen}: CommandLineOptions, workingDirectory: string | null): void {
    if (live !== undefined) {
      new EditorWindow(null, fullscreen, `?${new URLSearchParams({project_url: live, plinken_live: '1'})}`);
    } else if (!files.length) {
      EditorWindow.newWindow(fullscreen);
    }
    // Runs after either branch above, so files given along with a live project still get their own
    // windows. With an empty list it does nothing.
    for (const file of files) new EditorWindow(parseOpenedFile(file, workingDirectory), fullscreen);
  }

  static newWindow(fullscreen = false): void {
    new EditorWindow(null, fullscreen);
  }

  /** Opens one of the editor's own windows, in the window that has the focus, else in the first. */
  static openInEditor(view: 'about' | 'settings' | 'addons'): void {
    const editors = AbstractWindow.getWindowsByClass(EditorWindow);
    // Without an open editor the two calls below do nothing; no window is made for the view.
    const editor = editors.find(e => e.window.isFocused()) ?? editors[0];
    editor?.show();
    editor?.window.page.tell('openView', view);
  }

  constructor(file: OpenedFile | null, isInitiallyFullscreen: boolean, query = '') {
    super();
    // Entered before the page loads, so that its first question for the initial file already finds
    // the id.
    if (file) this.activeFileId = this.#enter(file);
    this.#awaitEditor();
    this.window.on('leaveRefused', attempt => void this.#askToLeave(attempt));
    // The answers are in place before the load below, since the page may ask as soon as its
    // scripts run.
    this.#serve(this.window.page, isInitiallyFullscreen);
    void this.loadURL(`zp-editor://./gui/gui.html${query}`);
  }

  override getPreload(): string {
    return 'editor';
  }

  override getDimensions() {
    return EDITOR_SIZE;
  }

  override getBackgroundColor(): string {
    return Settings.firstColor;
  }

  override getTitle() {
    return {title: APP_NAME, titleFromPage: true};
  }

  override getGrantedPermissions(): PermissionName[] {
    return [
      ...super.getGrantedPermissions(),
      ...RECORDING,
      // On a full disk the browser would make room by dropping the restore points.
      'persistent-storage'
    ];
  }

  override handlePermissionRequest(permission: AskedPermission): Later<boolean> {
    return RECORDING.includes(permission) || super.handlePermissionRequest(permission);
  }

  override getWindowOptions(): WindowOptions {
    return {...super.getWindowOptions(), visible: true};
  }

  override applySettings(): void {
    if (!this.window.isClosed()) void this.window.page.setThrottled(Settings.backgroundThrottling);
  }

  override canExitFullscreenByPressingEscape(): boolean {
    return !this.isInEditorFullScreen;
  }

  override handleSandboxRequest(url: string): Promise<boolean> {
    return this.window.page.ask('mayLoadInSandbox', url);
  }

  override handleWillFrameNavigate(url: string, afterPress: boolean): boolean {
    // Addresses of other schemes may load in the frame. A web address may not: it goes to
    // `safelyOpenExternal` after a press, and without one it is dropped, so a script cannot open
    // pages outside by itself.
    if (!/^https?:/i.test(url)) return true;
    if (afterPress) void safelyOpenExternal(url);
    return false;
  }

  override handleWindowOpen(request: OpenRequest): ChildWindow | 'deny' {
    const {url, features} = request;
    // Has to come before the other rules, which know nothing of addon windows. The child gets
    // options only and is not wrapped in a window class here.
    if (url === 'about:blank' && features.includes('vantelleAddonWindow')) return {options: popupOptions(features)};
    // Denied as a child because the call has already opened or shown a window for the link.
    if (this.#openOwnPage(url)) return 'deny';
    return super.handleWindowOpen(request);
  }

  override keepWork(): Promise<void> {
    return this.window.page.ask('keepWork');
  }

  override reopensFile(): boolean {
    return this.activeFileId !== null;
  }

  override showRestorePoints(): void {
    // The page that has just been reloaded may not listen yet.
    void this.#editor.then(() => this.window.page.tell('openView', 'restorePoints'));
  }

  /** Links to what has a window of its own. */
  #openOwnPage(url: string): boolean {
    // The `URL` constructor throws on text that is not an address; such a link is left to the
    // inherited rules.
    if (!URL.canParse(url)) return false;
    const {protocol, host, pathname, searchParams, hash} = new URL(url);
    if (protocol === 'zp-editor:' && host === '.') {
      if (pathname === '/settings') {
        SettingsWindow.show();
        return true;
      }
      const sample = parseSample(searchParams.get('project_url'));
      // Projects of the platform, and new ones, are fetched by the page itself.
      const isEditor = pathname === '/editor';
      // A sample opens from any other path of this host too. Without one, `/editor` opens an
      // editor that gets just the hash: `/editor#123` leads to a window with `#123`. The
      // constructor appends its third argument to the address as it stands, so a hash serves as
      // well as a query.
      if (sample) new EditorWindow(sample, false);
      else if (isEditor) new EditorWindow(null, false, hash);
      return isEditor || sample !== undefined;
    }
    const documented = [
      [addresses.zepharionGallery, 'zp-extensions'],
      [addresses.oveltGallery, 'ov-extensions'],
      // Without a site the copy stands for the gallery.
      ['zp-extensions://.', 'zp-extensions'],
      ['ov-extensions://.', 'ov-extensions']
    ];
    for (const [origin, scheme] of documented) {
      const path = origin && url.startsWith(`${origin}/`) && url.slice(origin.length + 1);
      // An address with a query, a hash or percent escapes fails this pattern and counts as no
      // documentation link.
      if (path && /^[\w\-./]+$/.test(path)) {
        ExtensionDocumentationWindow.open(path, scheme);
        return true;
      }
    }
    return false;
  }

  /** What the page may ask for, by the names of its bridge. */
  #serve(page: PageLink, isInitiallyFullscreen: boolean): void {
    const {window} = this;
    serveDesktopSettings(page);
    page.answerHeld('isInitiallyFullscreen', () => isInitiallyFullscreen);
    page.answerHeld('setLocale', (locale: string) => {
      if (locale !== Settings.locale) {
        Settings.locale = locale;
        updateLocale(locale);
        void Settings.save();
      }
      // Read after `updateLocale`, so the page receives the texts of the language it has just set.
      // They are returned for an unchanged language as well.
      return {strings: getStrings()};
    });
    page.answer('firstColor', keepFirstColor);
    page.answerHeld('getAboutInfo', (): AboutInfo => ({
      appName: APP_NAME,
      version: build.version,
      dist: getDist(),
      runtime: `Chromium ${runtimeVersion()}`,
      platform: getPlatform(),
      arch: process.arch
    }));
    page.answerHeld('alert', (message: unknown) => alert(window, message));
    page.answerHeld('confirm', (message: unknown) => confirm(window, message));

    page.on('gone', () => {
      // A fresh promise makes `showRestorePoints` wait for the next page; the old one may be
      // resolved already and would let the message go out too early.
      this.#awaitEditor();
    });
    page.answer('getInitialFile', () => {
      // This request is the sign that the editor has begun. Asking again does no harm, because
      // resolving a settled promise has no effect.
      this.#editorBegan();
      return this.activeFileId;
    });
    page.answer('answerTo', (mark: string) => desktop().answerTo(mark));
    page.answer('getFile', (id: string) => this.#read(id));
    page.answer('readInitialFile', async () => {
      // Taken once before the read, so the content is returned with its own id even if the active
      // file changes meanwhile.
      const id = this.activeFileId;
      return id === null ? null : {id, file: await this.#read(id)};
    });
    page.answer('openGivenFile', (path: string) => this.#enterGiven(path));
    page.answer('openedFile', (id: string) => {
      // Called for its checks: an unknown id or something other than a file throws here, before
      // `activeFileId` has changed.
      this.#getFile(id);
      this.activeFileId = id;
      // After the assignment, because pruning spares the id that is active at that moment.
      this.#pruneOpenedFiles();
    });
    page.answer('closedFile', () => {
      // The file's id stays in `openedFiles` until pruning drops it, so the page can still use it.
      this.activeFileId = null;
    });
    page.answer('markFile', (id: string) => markFile(this.#getFile(id).path));
    page.answer('isMarkedFileThere', isMarkedFileThere);
    page.answer('showOpenFilePicker', () => this.#pick('open'));
    page.answer('showSaveFilePicker', (suggestedName: string) => this.#pick('save', suggestedName));
    page.answer('setIsFullScreen', (isFullScreen: unknown) => {
      // Set before `updateKeys`, because `canExitFullscreenByPressingEscape` depends on it.
      this.isInEditorFullScreen = Boolean(isFullScreen);
      this.updateKeys();
    });
    // No system that we draw windows on can mark one as edited.
    page.answer('setChanged', () => {});
    page.answer('openNewWindow', () => EditorWindow.newWindow());
    page.answer('openPackager', () => {
      PackagerWindow.forEditor(this);
    });
    page.answer('openUserData', () => desktop().revealFolder(userDataFolder));
    page.answer('exportAddonSettings', (text: string) => this.#exportAddonSettings(text));
    page.answer('getPreferredMediaDevices', () => ({microphone: Settings.microphone, camera: Settings.camera}));
    page.answer('getAdvancedCustomizations', async () => {
      // A file that is missing or cannot be read counts as empty, so either one can be used
      // without the other.
      const [userscript, userstyle] = await Promise.all(
        ['userscript.js', 'userstyle.css'].map(name => readFile(join(userDataFolder, name), 'utf8').catch(() => ''))
      );
      return {userscript, userstyle};
    });
    page.answer('checkDroppedPath', (path: string) => {
      void FileAccessWindow.check(path);
    });
    serveSecrets(page);
    serveAccount(window);
    page.answerPort('gitRequest', serveGitRequest);
    page.answerPort('startWriteStream', (port, id: string) =>
      serveSaveStream(port, () => {
        // Throws for an unknown id and for what is not a file. The ending is then compared in
        // lower case: `A.SB3` can be written, `a.sb2` is refused.
        const file = this.#getFile(id);
        // The user has given older projects and pages for reading only.
        if (extname(file.path).toLowerCase() !== '.sb3') throw new Error('Not a project file');
        return saveTargetOf(file, window);
      })
    );
  }

  #awaitEditor(): void {
    // The function given to a promise runs at once, so `#editorBegan` belongs to the new promise
    // as soon as this method returns.
    this.#editor = new Promise(resolve => {
      this.#editorBegan = resolve;
    });
  }

  #enter(file: OpenedFile): string {
    const id = `desktop_file_id{${randomUUID()}}`;
    // A map keeps the order of insertion, and a new id goes to the end. Pruning relies on this to
    // find the oldest.
    this.openedFiles.set(id, file);
    return id;
  }

  #get(id: string): OpenedFile {
    const file = this.openedFiles.get(id);
    if (!file) throw new Error('Invalid file ID');
    return file;
  }

  #getFile(id: string): OpenedFile {
    const file = this.#get(id);
    if (file.type !== 'file') throw new Error('Not a file');
    return file;
  }

  #pruneOpenedFiles(): void {
    // Deleting from a map while walking its keys is allowed. With nine entries of which the oldest
    // is active, the first is passed over, the second is deleted, and the third round stops at
    // eight.
    for (const id of this.openedFiles.keys()) {
      if (this.openedFiles.size <= MAX_OPENED_FILE_IDS) break;
      if (id !== this.activeFileId) this.openedFiles.delete(id);
    }
  }

  async #read(id: string): Promise<OpenedContent & {type: OpenedFileType}> {
    const file = this.#get(id);
    const {name, data} = await file.read().catch(error => {
      // For a file on disk the base name goes in front, so the user can tell which one failed. The
      // original error stays attached as the cause.
      const which = file.type === 'file' ? `${basename(file.path)}: ` : '';
      throw new Error(which + messageForPage(error), {cause: error});
    });
    // Reached only after a successful read.
    scheduleRendererHeapSample(this.window, PROJECT_LOADED_HEAP_SAMPLE_DELAY_MS);
    return {name, type: file.type, data};
  }

  async #pick(purpose: 'open' | 'save', name?: string): Promise<OpenedFileHandle | null> {
    const filter =
      purpose === 'open'
        ? {label: translate('project-files'), endings: projectEndings}
        : {label: translate('files.sb3'), endings: ['sb3']};
    const path = await desktop().pickFile({over: this.window, purpose, folder: Settings.lastDirectory, name, filter});
    if (path === null) return null;
    // Only a place to save into is tested here; opening from such a place with the picker is
    // allowed.
    const unsafe = purpose === 'save' && findUnsafePath(path);
    if (unsafe) {
      const detail = translate('unsafe-path.details', {APP_NAME: unsafe.app, file: path});
      // Not waited for: the page gets its null, the same answer as for a cancelled picker, while
      // the message is still showing.
      void tellUser('error', translate('unsafe-path.title'), {detail, over: this.window});
      return null;
    }
    // Comes after the test above, so a refused folder does not become the start of the next
    // picker. If the settings cannot be saved, the choice still counts and the failure is only
    // logged.
    Settings.lastDirectory = dirname(path);
    await Settings.save().catch(error => console.error('Could not save the settings:', error));
    return this.#enterChosen(path);
  }

  #enterChosen(path: string): OpenedFileHandle {
    const id = this.#enter(new OpenedFile('file', path));
    // The id just entered is the last in line, so at most an older one makes room for it.
    this.#pruneOpenedFiles();
    return {id, name: basename(path)};
  }

  /** What the user has dropped onto the page or chosen in it, if that can be a project. */
  async #enterGiven(path: string): Promise<OpenedFileHandle | null> {
    // Refuses without a message, unlike `#pick`: a wrong ending, an unsafe path, a missing file
    // and a folder all give null.
    if (!isProjectFileName(path) || findUnsafePath(path)) return null;
    // A sandbox may hide it from this process.
    const isThere = await stat(path).then(
      found => found.isFile(),
      () => false
    );
    return isThere ? this.#enterChosen(path) : null;
  }

  async #exportAddonSettings(text: string): Promise<void> {
    const path = await desktop().pickFile({
      over: this.window,
      purpose: 'save',
      folder: downloadsFolder(),
      name: 'vantelle-addon-settings.json',
      filter: {label: 'JSON', endings: ['json']}
    });
    if (path === null) return;
    // A failed write is shown to the user here and not passed on to the page.
    await writeFileAtomic(path, text).catch((error: Error) =>
      tellUser('error', translate('write-failed'), {detail: error.message, over: this.window})
    );
  }

  /** The page holds unsaved changes and has refused to go. */
  async #askToLeave(attempt: 'close' | 'load'): Promise<void> {
    if (this.#isAskingToLeave) return;
    this.#isAskingToLeave = true;
    const answer = await askUser({
      kind: 'info',
      over: this.window,
      message: translate(attempt === 'load' ? 'unload.reload' : 'unload.message'),
      detail: translate('unload.detail'),
      buttons: [translate('unload.stay'), translate('unload.leave')]
    }).finally(() => {
      // Cleared even if the question itself fails; otherwise this window could not ask again.
      this.#isAskingToLeave = false;
    });
    // The answer is an index into `buttons`: 1 is leaving, and anything else keeps the page and
    // its changes.
    if (answer !== 1) return;
    await (attempt === 'load' ? this.reload(true) : this.window.destroy());
  }

  /** The microphones and cameras that the page can use. */
  async enumerateMediaDevices(): Promise<MediaDevice[]> {
    const answer = await this.window.page.ask<{devices: MediaDevice[]} | {error: string}>('enumerateMediaDevices');
    // The page reports a failure as a value; here it becomes an exception again for the caller.
    if ('error' in answer) throw new Error(answer.error);
    return answer.devices;
  }
}
openers.newEditor = () => EditorWindow.newWindow();
// Works unbound because `openInEditor` names its classes and does not use `this`.
openers.view = EditorWindow.openInEditor;

/** As style sheets write it: "rgb(1, 2, 3)". */
async function keepFirstColor(color: unknown): Promise<void> {
  const parts = /^rgb\((\d+), (\d+), (\d+)\)$/.exec(String(color))?.slice(1);
  // Each part becomes two digits, padded where needed: `rgb(10, 2, 255)` gives `#0a02ff`. Text of
  // another form, such as a colour with transparency, leaves `parts` undefined and is ignored
  // below.
  const hex = parts && `#${parts.map(part => Number(part).toString(16).padStart(2, '0')).join('')}`;
  // A colour that is already stored does not cause another write of the settings.
  if (!hex || hex === Settings.firstColor) return;
  Settings.firstColor = hex;
  await Settings.save();
}

/** Only samples open from a link; anything else could name a file of the user. */
function parseSample(projectURL: string | null): OpenedFile | undefined {
  if (!projectURL) return undefined;
  // Text that cannot be parsed counts the same as a project that is not a sample, so a bad link
  // does not throw into the handling of the window request.
  try {
    const file = parseOpenedFile(projectURL);
    return file.type === 'sample' ? file : undefined;
  } catch {
    return undefined;
  }
}

/** A window of an addon, as the editor describes it to `window.open`. */
export function popupOptions(features: string): Partial<WindowOptions> {
  // `width=400, left` becomes the pairs `width`, `400` and a lone `left`, whose value is undefined
  // although `has` finds it.
  const items = features.split(',').map(item => item.split('=', 2).map(part => part.trim()));
  const wanted = new Map(items as Array<[string, string]>);
  // A name that is missing or has no number gives NaN, which fails the comparisons with 0 below.
  const [width, height, left, top] = ['width', 'height', 'left', 'top'].map(name => Number(wanted.get(name)));
  // A size needs both numbers above 0, so `width=400` alone sets none. A place needs both numbers
  // too but may be 0 or negative: `left=-200,top=0` is kept, and the sum is NaN if either one is.
  // A least size of 0 or NaN falls back to 200 by 150.
  return {
    ...(width > 0 && height > 0 && {content: {width, height}}),
    ...(wanted.has('left') && wanted.has('top') && !Number.isNaN(left + top) && {place: () => ({x: left, y: top})}),
    smallest: {width: Number(wanted.get('minWidth')) || 200, height: Number(wanted.get('minHeight')) || 150},
    resizable: wanted.get('resizable') !== '0',
    background: BACKGROUND
  };
}
