import {getLocalStorageItem, setLocalStorageItem} from '../preferences/local-storage';

const KEY = 'vn:vanilla-palette';
/** Sent to the window after every change. */
export const VANILLA_PALETTE_CHANGED = 'vn:vanilla-palette-changed';

/** Whether the palette offers only what plain Scratch can run. */
export const isVanillaPaletteEnabled = (): boolean => getLocalStorageItem(KEY) === 'true';

export function setVanillaPaletteEnabled(enabled: boolean): void {
  setLocalStorageItem(KEY, enabled);
  window.dispatchEvent(new Event(VANILLA_PALETTE_CHANGED));
}
