import {md5} from 'js-md5';
import {addresses} from '../ui/desktop/brand';

/** The page's accent, and that of players until their makers choose another. */
export const ACCENT_COLOR = '#75c1c4';

/** Stands for "as many as the project likes". */
export const INFINITE_CLONES = 9999999999;

export type PackagerTarget =
  | 'html'
  | 'zip'
  | 'zip-one-asset'
  | 'electron-win32'
  | 'electron-win64'
  | 'electron-win-arm'
  | 'electron-mac'
  | 'electron-linux64'
  | 'electron-linux-arm32'
  | 'electron-linux-arm64'
  | 'nwjs-win32'
  | 'nwjs-win64'
  | 'nwjs-mac'
  | 'nwjs-linux-x64'
  | 'webview-mac';

/** Through a server, in the player's own storage, or like any other variable. */
export type CloudVariableMode = 'ws' | 'local' | '';

/** How a packaged project looks and behaves. Colours are CSS colours. */
export interface PackagerOptions {
  turbo: boolean;
  interpolation: boolean;
  framerate: number;
  highQualityPen: boolean;
  maxClones: number;
  /** Keeps sprites inside the stage. */
  fencing: boolean;
  miscLimits: boolean;
  stageWidth: number;
  stageHeight: number;
  resizeMode: 'preserve-ratio' | 'stretch' | 'dynamic-resize';
  autoplay: boolean;
  /** Each "#" becomes a random digit at every start. */
  username: string;
  closeWhenStopped: boolean;
  /** Under which the player keeps cloud variables. */
  projectId: string;
  /** `csp` is the policy as the user edits it; the player gets the copy in the other `csp`. */
  custom: {css: string; js: string; csp: string};
  appearance: {background: string; foreground: string; accent: string};
  loadingScreen: {progressBar: boolean; text: string; imageMode: 'normal' | 'stretch'; image: File | null};
  controls: {
    greenFlag: {enabled: boolean};
    stopAll: {enabled: boolean};
    fullscreen: {enabled: boolean};
    pause: {enabled: boolean};
  };
  monitors: {editableLists: boolean; variableColor: string; listColor: string};
  compiler: {enabled: boolean; warpTimer: boolean};
  /** Leaves out of Electron what the project does not need. */
  stripElectron: boolean;
  /** The player drops the files of costumes and sounds once they are loaded. */
  packagedRuntime: boolean;
  target: PackagerTarget;
  csp: string;
  app: {
    icon: File | null;
    packageName: string;
    /** Also the title of the page and the name of the file. */
    windowTitle: string;
    windowMode: 'window' | 'maximize' | 'fullscreen';
    version: string;
    escapeBehavior: 'unfullscreen-only' | 'exit-only' | 'unfullscreen-or-exit' | 'nothing';
    windowControls: 'default' | 'frameless';
  };
  chunks: {gamepad: boolean; pointerlock: boolean};
  cloudVariables: {
    mode: CloudVariableMode | 'custom';
    cloudHost: string;
    /** By the variables' names, for the mode "custom". */
    custom: Record<string, CloudVariableMode>;
    specialCloudBehaviors: boolean;
    unsafeCloudBehaviors: boolean;
  };
  cursor: {
    type: 'auto' | 'none' | 'custom';
    custom: File | null;
    /** The pixel of the image that points. */
    center: {x: number; y: number};
  };
  steamworks: {appId: string; onError: 'ignore' | 'warning' | 'error'};
  /** Addresses of the extensions that the player loads. */
  extensions: string[];
  /** Copies their scripts into the page. */
  bakeExtensions: boolean;
  maxTextureDimension: number;
}

export const DEFAULT_CLOUD_MODE: CloudVariableMode = addresses.cloudData ? 'ws' : 'local';

const DEFAULT_POLICY = "default-src * 'self' 'unsafe-inline' 'unsafe-eval' data: blob:";

const UNNAMED = 'packaged-project';

/** Applications keep their data under this name, so projects whose titles are in other scripts get one each. */
export function getDefaultPackageNameFromFileName(name: string): string {
  const [title] = name.split('.');
  const letters = title
    .replace(/[^a-z\- ]/gi, '')
    .trim()
    .replaceAll(' ', '-')
    .toLowerCase();
  const isForeign = /[^\0-\x7f]/.test(title) && !/[a-z]/.test(letters);
  // macOS may write a title's accents as characters of their own.
  return isForeign ? `${UNNAMED}-${md5(title.trim().normalize()).slice(0, 8)}` : letters || UNNAMED;
}

export function getWindowTitleFromFileName(name: string): string {
  const pieces = name.split('.');
  if (pieces.length > 1) pieces.pop();
  return pieces.join('.').trim() || 'Packaged Project';
}

/** A new record at each call, free to be changed. */
export function DEFAULT_OPTIONS(): PackagerOptions {
  return {
    turbo: false,
    interpolation: false,
    framerate: 30,
    highQualityPen: false,
    maxClones: 300,
    fencing: true,
    miscLimits: true,
    stageWidth: 480,
    stageHeight: 360,
    resizeMode: 'preserve-ratio',
    autoplay: false,
    username: 'player####',
    closeWhenStopped: false,
    projectId: '',
    custom: {css: '', js: '', csp: DEFAULT_POLICY},
    appearance: {background: '#000000', foreground: '#ffffff', accent: ACCENT_COLOR},
    loadingScreen: {progressBar: true, text: '', imageMode: 'normal', image: null},
    controls: {
      greenFlag: {enabled: false},
      stopAll: {enabled: false},
      fullscreen: {enabled: false},
      pause: {enabled: false}
    },
    monitors: {editableLists: false, variableColor: '#ff8c1a', listColor: '#fc662c'},
    compiler: {enabled: true, warpTimer: false},
    stripElectron: false,
    packagedRuntime: true,
    target: 'html',
    csp: DEFAULT_POLICY,
    app: {
      icon: null,
      packageName: getDefaultPackageNameFromFileName(''),
      windowTitle: getWindowTitleFromFileName(''),
      windowMode: 'window',
      version: '1.4.0',
      escapeBehavior: 'unfullscreen-only',
      windowControls: 'default'
    },
    chunks: {gamepad: false, pointerlock: false},
    cloudVariables: {
      mode: DEFAULT_CLOUD_MODE,
      cloudHost: addresses.cloudData,
      custom: {},
      specialCloudBehaviors: false,
      unsafeCloudBehaviors: false
    },
    cursor: {type: 'auto', custom: null, center: {x: 0, y: 0}},
    steamworks: {appId: '480', onError: 'warning'},
    extensions: [],
    bakeExtensions: true,
    maxTextureDimension: 2048
  };
}

/** Where no server is named, the player's own storage keeps the cloud variables. */
export function withReachableCloud(options: PackagerOptions): PackagerOptions {
  const {cloudVariables} = options;
  if (cloudVariables.cloudHost) return options;
  const reachable = <Mode extends string>(mode: Mode): Mode | 'local' => (mode === 'ws' ? 'local' : mode);
  const custom = Object.entries(cloudVariables.custom).map(([name, mode]) => [name, reachable(mode)]);
  const mode = reachable(cloudVariables.mode);
  return {...options, cloudVariables: {...cloudVariables, mode, custom: Object.fromEntries(custom)}};
}

/** Nobody can play on a stage of no size, which an empty field stands for. */
export function stageSize(options: Pick<PackagerOptions, 'stageWidth' | 'stageHeight'>) {
  const defaults = DEFAULT_OPTIONS();
  const side = (key: 'stageWidth' | 'stageHeight'): number =>
    Number.isFinite(options[key]) && options[key] >= 1 ? options[key] : defaults[key];
  return {stageWidth: side('stageWidth'), stageHeight: side('stageHeight')};
}

/** Whether players would run code, or load addresses, that somebody other than the project's maker may have written. */
export function usesUnsafeOptions(options: PackagerOptions): boolean {
  const unsafePart = ({custom, extensions, cloudVariables}: PackagerOptions): string =>
    JSON.stringify([custom, extensions, cloudVariables.unsafeCloudBehaviors]);
  return unsafePart(options) !== unsafePart(DEFAULT_OPTIONS());
}
