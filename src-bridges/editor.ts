/*
 * Connects the editor page with the main process. The page gets one frozen object, EditorPreload,
 * whose methods mostly pass their arguments on by name. In the other direction the main process
 * asks questions that the page answers through callbacks it registers; until then harmless
 * defaults or an error stand in. Separate relays carry saves and Git requests over message ports,
 * and the end of the script reports the page's theme and first colour for use by other windows.
 */
import type {
  AccountLink,
  AccountTokens,
  EditorPreload,
  ExportForPackager,
  MayLoadInSandbox,
  OnAccountChange,
  OpenedFileData
} from '../common/desktop-bridge';
import {relayGitRequests} from './git-requests';
import {watchGivenFiles} from './given-files';
import {publishPrompts} from './prompts';
import {call, callHeld, publish} from './publish';
import {relaySaveStreams} from './save-streams';
import {reportDrops} from './report-drops';
import {readStoredTheme} from './stored-theme';

/**
 * Until the page has set its exporter, a request fails and the main process is told so through the
 * port.
 */
let exportForPackager: ExportForPackager = async () => {
  throw new Error('exportForPackager missing');
};

/**
 * Refuses until the page has set its own check. The listener below looks the variable up at each
 * call, so a later replacement takes effect without listening anew.
 */
let mayLoadInSandbox: MayLoadInSandbox = async () => false;
shell.on('mayLoadInSandbox', (url: string) => mayLoadInSandbox(url));

/**
 * Does nothing at first, so a request that comes before the page is ready still gets an answer.
 */
let keepWork = async (): Promise<void> => {};
shell.on('keepWork', () => keepWork());

/** Users read these errors. Where the page asked for the file tells them nothing. */
function withoutStack(error: Error): never {
  error.stack = undefined;
  throw error;
}

/** The file that the window was opened for comes while the page starts: a large one takes seconds. */
let initialFile: Promise<{id: string; file: OpenedFileData} | null> | null = shell.call('readInitialFile');
// Keeps a failure from being reported as an unhandled rejection while no one has asked for the
// file yet. getFile deals with it later.
initialFile!.catch(() => {});

/** Once: later calls get the file as it is then. */
async function getFile(id: string): Promise<OpenedFileData> {
  // Taken and cleared before the first await, so that two calls at once cannot both use the early
  // file.
  const early = initialFile;
  initialFile = null;
  const known = await early?.catch(() => null);
  // If the early file is 'a', a first getFile('a') returns it, while a first getFile('b') drops it
  // and asks the main process. A failed early read ends up there too, so the caller sees the error
  // of the second attempt.
  return known?.id === id ? known.file : shell.call<OpenedFileData>('getFile', id).catch(withoutStack);
}

/**
 * Set up while the script starts, so that the listeners are there before the user can drop or
 * choose a file.
 */
const isGiven = watchGivenFiles();
const takenSecrets = new Set<string>();

let isAccountTaken = false;
let onAccountChange: OnAccountChange = () => {};
shell.on('accountChanged', (tokens: AccountTokens, isKept: boolean) => onAccountChange(tokens, isKept));

publish('EditorPreload', {
  windowId: shell.windowId,
  addresses: Object.freeze(addressOverrides),
  takeAllKeys: on => shell.takeAllKeys(on),
  isInitiallyFullscreen: callHeld('isInitiallyFullscreen'),
  getInitialFile: call('getInitialFile'),
  getFile,
  // The path is looked up only for a file that the user dropped or chose here; for others the page
  // gets null.
  openGivenFile: async file => (isGiven(file) ? shell.call('openGivenFile', await shell.pathOf(file)) : null),
  openedFile: call('openedFile'),
  closedFile: call('closedFile'),
  markFile: call('markFile'),
  isMarkedFileThere: call('isMarkedFileThere'),
  showSaveFilePicker: call('showSaveFilePicker'),
  showOpenFilePicker: call('showOpenFilePicker'),
  setLocale: callHeld('setLocale'),
  setChanged: call('setChanged'),
  openNewWindow: call('openNewWindow'),
  openPackager: call('openPackager'),
  getDesktopSettings: callHeld('getDesktopSettings'),
  setDesktopSetting: call('setDesktopSetting'),
  openUserData: call('openUserData'),
  getAboutInfo: callHeld('getAboutInfo'),
  exportAddonSettings: call('exportAddonSettings'),
  getPreferredMediaDevices: call('getPreferredMediaDevices'),
  getAdvancedCustomizations: call('getAdvancedCustomizations'),
  setExportForPackager: callback => {
    exportForPackager = callback;
  },
  setKeepWork: callback => {
    keepWork = callback;
  },
  answerTo: call('answerTo'),
  setMayLoadInSandbox: callback => {
    mayLoadInSandbox = callback;
  },
  setIsFullScreen: call('setIsFullScreen'),
  async takeSecret(name) {
    if (takenSecrets.has(name)) return null;
    // Noted before the read begins: a second call gets null even while the first is still waiting,
    // or if it fails.
    takenSecrets.add(name);
    return shell.call('readSecret', name);
  },
  keepSecret: call('keepSecret'),
  // Answers the first caller only; later ones get null until the page loads again. The callback is
  // set before the read, so a change that arrives meanwhile is not lost.
  async connectAccount(isSignedIn, onChange) {
    if (isAccountTaken) return null;
    isAccountTaken = true;
    onAccountChange = onChange;
    const known = await shell.call<Omit<AccountLink, 'keep'>>('readAccount', isSignedIn);
    return {...known, keep: call('keepAccount')};
  }
} satisfies EditorPreload);
publishPrompts();
relaySaveStreams();
relayGitRequests();
reportDrops();

shell.on('openView', (view: string) => window.postMessage({vnOpenWindow: view}, '*'));

shell.on('enumerateMediaDevices', async () => {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices();
    // Copies the three fields into plain objects, since the browser's device objects are not plain
    // data.
    return {devices: devices.map(({deviceId, kind, label}) => ({deviceId, kind, label}))};
  } catch (error) {
    console.error(error);
    return {error: String(error)};
  }
});

shell.onPort('exportForPackager', async port => {
  try {
    const {data, ...more} = await exportForPackager();
    await port.send({data: new Uint8Array(data), ...more});
  } catch (error) {
    console.error(error);
    await port.send({error: true});
  } finally {
    // Runs after success and failure alike, so the other side is not left waiting on an open port.
    port.end();
  }
});

/** The small windows and the dialogs look as this page does. */
function reportTheme(): void {
  const system = matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
  void shell.call('theme', readStoredTheme() ?? system);
}
reportTheme();

/** The next window begins in the colour that its page will show first. */
function reportFirstColor(): void {
  const splash = document.getElementById('splash');
  if (splash) void shell.call('firstColor', getComputedStyle(splash).backgroundColor);
}
// The splash element can be found only once the document has been parsed; the theme above needs no
// element and is reported at once.
addEventListener('DOMContentLoaded', reportFirstColor);

let later = 0;
addEventListener('vn:theme-applied', () => {
  // The page stores its theme right after it has shown it.
  queueMicrotask(reportTheme);
  // Several changes in a row give one report, 300 ms after the last: events at 0 and 200 ms lead
  // to a single run at 500 ms.
  clearTimeout(later);
  later = window.setTimeout(() => {
    (window as {colorSplash?(): void}).colorSplash?.();
    reportFirstColor();
  }, 300);
});
