/*
 * Holds the stored choices for the menu bar's colour, its text and the save control, and mirrors
 * the last of them in a class of the root element.
 */
import {setting, switchSetting} from '../preferences/setting';

export const accentMenuBar = switchSetting('vn:accent-menu-bar', true, {isCarried: true});

export const MENU_BAR_TEXT_MODES = ['auto', 'light', 'dark'] as const;
export type MenuBarText = (typeof MENU_BAR_TEXT_MODES)[number];
export const MENU_BAR_TEXT_LIGHT = '#ffffff';
export const MENU_BAR_TEXT_DARK = '#000000';

export const menuBarText = setting<MenuBarText>({
  key: 'vn:menu-bar-text',
  default: 'auto',
  // Stored text that is none of the modes reads as 'auto'.
  read: text => MENU_BAR_TEXT_MODES.find(mode => mode === text) ?? 'auto',
  isCarried: true
});

/** The save control's short form. */
export const compactSave = switchSetting('vn:compact-save', false, {isCarried: true});

/**
 * Sets the class at once and again after each change.
 */
export function showCompactSave(): () => void {
  const show = (isCompact: boolean): unknown => document.documentElement.classList.toggle('vn-compact-save', isCompact);
  show(compactSave.get());
  return compactSave.subscribe(show);
}
