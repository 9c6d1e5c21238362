import {notifyLocalChange} from '../preferences/settings-cloud-sync';
import {getLocalStorageItem, setLocalStorageItem} from '../preferences/local-storage';

export const ACCENT_MENU_BAR_KEY = 'vn:accent-menu-bar';
export const MENU_BAR_TEXT_KEY = 'vn:menu-bar-text';
const COMPACT_SAVE_KEY = 'vn:compact-save';

export const MENU_BAR_TEXT_MODES = ['auto', 'light', 'dark'] as const;
export type MenuBarText = typeof MENU_BAR_TEXT_MODES[number];
export const MENU_BAR_TEXT_LIGHT = '#ffffff';
export const MENU_BAR_TEXT_DARK = '#000000';

export const getAccentMenuBar = (): boolean => getLocalStorageItem(ACCENT_MENU_BAR_KEY) !== 'false';

export function getMenuBarText(): MenuBarText {
  const stored = getLocalStorageItem(MENU_BAR_TEXT_KEY) as MenuBarText;
  return MENU_BAR_TEXT_MODES.includes(stored) ? stored : 'auto';
}

/** The save control's short form. */
export const getCompactSave = (): boolean => getLocalStorageItem(COMPACT_SAVE_KEY) === 'true';

export function setCompactSave(isCompact: boolean): void {
  setLocalStorageItem(COMPACT_SAVE_KEY, isCompact);
  showCompactSave();
  notifyLocalChange();
}

export function showCompactSave(): void {
  document.documentElement.classList.toggle('vn-compact-save', getCompactSave());
}
