import {getLocalStorageItem, setLocalStorageItem} from '../preferences/local-storage';

const KEY = 'vn:is-scratch-desktop';
let recorded: boolean | undefined;

/** The editor tells its own page, and through the storage the application's other pages. */
export function setDesktopApp(isDesktop: boolean): void {
  recorded = isDesktop;
  setLocalStorageItem(KEY, isDesktop ? '1' : '0');
}

export function isDesktopApp(): boolean {
  if (recorded !== undefined) return recorded;
  if (typeof window === 'undefined') return false;
  if ((window as {DesktopApp?: unknown}).DesktopApp) return true;
  if (/\bOvelt-Desktop\//.test(navigator.userAgent)) return true;
  return getLocalStorageItem(KEY) === '1';
}

export const isWebApp = (): boolean => !isDesktopApp();
