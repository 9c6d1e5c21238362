import {getLocalStorageItem, setLocalStorageItem} from '../preferences/local-storage';

const KEY = 'vn:window-animation';

/** The user's choice for windows and menus, also for the other pages. */
export const getAnimationsEnabled = (): boolean => getLocalStorageItem(KEY) !== 'false';

export function setAnimationsEnabled(enabled: boolean): void {
  setLocalStorageItem(KEY, enabled);
  window.dispatchEvent(new CustomEvent('vn:window-animation-change', {detail: {enabled}}));
}

/** Calls the listener with every change, made here or in another window of the application. */
export function onAnimationsChange(listener: (enabled: boolean) => void): () => void {
  const here = (event: Event): void => listener((event as CustomEvent<{enabled: boolean}>).detail.enabled);
  const elsewhere = (event: StorageEvent): void => {
    if (event.key === KEY) listener(event.newValue !== 'false');
  };
  window.addEventListener('vn:window-animation-change', here);
  window.addEventListener('storage', elsewhere);
  return () => {
    window.removeEventListener('vn:window-animation-change', here);
    window.removeEventListener('storage', elsewhere);
  };
}
