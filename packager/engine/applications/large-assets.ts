import type {AddressName} from '../../../common/addresses';
import {errorText} from '../../../common/error-text';
import {addresses} from '../../../ui/desktop/brand';
import type {PackagerTarget} from '../../options';
import type {PackagerAdapter} from '../adapter';

export interface AssetSource {
  src: string;
  sha256: string;
}

/** A download that later runs use again. */
export interface LargeAsset {
  /** As progress events name it. */
  name: string;
  /** For the user. */
  title: string;
  setting: AddressName;
  /** Null while it is not known where it is, or which digest it must have. */
  source: AssetSource | null;
}

function asset(name: string, title: string, setting: AddressName): LargeAsset {
  const [src, sha256] = addresses[setting].split(' ');
  return {name, title, setting, source: src && sha256 ? {src, sha256: sha256.toLowerCase()} : null};
}

/** The programs around the page. On macOS, there is one for each kind of processor. */
export const runtimes: Partial<Record<PackagerTarget, readonly LargeAsset[]>> = {
  'electron-win32': [asset('electron-win32', 'Electron (Windows, 32-bit)', 'electronWin32')],
  'electron-win64': [asset('electron-win64', 'Electron (Windows, 64-bit)', 'electronWin64')],
  'electron-win-arm': [asset('electron-win-arm', 'Electron (Windows, ARM)', 'electronWinArm')],
  'electron-mac': [
    asset('electron-mac-intel', 'Electron (macOS, Intel)', 'electronMacIntel'),
    asset('electron-mac-arm', 'Electron (macOS, Apple silicon)', 'electronMacArm')
  ],
  'electron-linux64': [asset('electron-linux64', 'Electron (Linux, 64-bit)', 'electronLinux64')],
  'electron-linux-arm32': [asset('electron-linux-arm32', 'Electron (Linux, ARM 32-bit)', 'electronLinuxArm32')],
  'electron-linux-arm64': [asset('electron-linux-arm64', 'Electron (Linux, ARM 64-bit)', 'electronLinuxArm64')],
  'nwjs-win32': [asset('nwjs-win32', 'NW.js (Windows, 32-bit)', 'nwjsWin32')],
  'nwjs-win64': [asset('nwjs-win64', 'NW.js (Windows, 64-bit)', 'nwjsWin64')],
  'nwjs-mac': [asset('nwjs-mac', 'NW.js (macOS)', 'nwjsMac')],
  'nwjs-linux-x64': [asset('nwjs-linux-x64', 'NW.js (Linux, 64-bit)', 'nwjsLinux64')],
  'webview-mac': [asset('webview-mac', 'WKWebView (macOS)', 'webviewMac')]
};
export const STEAMWORKS = asset('steamworks.js', 'Steamworks.js', 'steamworks');
/** Those whose runtimes can speak to Steam. */
export const STEAMWORKS_TARGETS: readonly PackagerTarget[] = ['electron-win64', 'electron-mac', 'electron-linux64'];

export const knownSources = (): AssetSource[] =>
  [...Object.values(runtimes).flat(), STEAMWORKS].flatMap(({source}) => source ?? []);

/** Whether the target can be made now. */
export const isAvailable = (target: PackagerTarget): boolean =>
  (runtimes[target] ?? []).every(({source}) => source !== null);

interface Download {
  adapter: PackagerAdapter;
  signal: AbortSignal;
  onProgress(asset: string, progress: number): void;
}

/** What has changed on its way, or since it was stored, never becomes part of an application. */
export async function fetchLargeAsset(
  wanted: LargeAsset,
  {adapter, signal, onProgress}: Download
): Promise<Uint8Array<ArrayBuffer>> {
  const {name, title, source} = wanted;
  if (!source) throw new Error(`${title} is not available for download.`);
  const cached = await adapter
    .getCachedAsset(source)
    .then(stored => stored && adapter.digest(stored))
    .catch(() => null);
  if (cached) {
    if (cached.sha256 === source.sha256) return new Uint8Array(cached.content);
    await adapter.forgetAsset(source);
    throw new Error(`The stored copy of ${title} was damaged and has been removed. Please try again.`);
  }
  onProgress(name, 0);
  let downloaded: ArrayBuffer;
  try {
    downloaded = await adapter.downloadAsset(wanted, progress => onProgress(name, progress), signal);
  } catch (error) {
    throw new Error(`${title} could not be downloaded: ${errorText(error)}`, {cause: error});
  }
  const {content, sha256} = await adapter.digest(downloaded);
  if (sha256 !== source.sha256) throw new Error(`${title} has arrived damaged or changed. Please try again.`);
  // Without room for it, the next run downloads it again.
  await adapter.cacheAsset(source, content).catch(error => console.warn(`${title} could not be stored:`, error));
  onProgress(name, 1);
  return new Uint8Array(content);
}
