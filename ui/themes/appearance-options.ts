import {getStoredMenuBarLayout, setMenuBarLayout} from '../preferences/menu-bar-layout';
import {applyFrostedGlass, getStoredFrostedGlass} from './looks/frosted-glass';
import {applyStyleSettings, getStoredStyleSettings} from './looks/tab-and-window-looks';
import type {Appearance} from './theme';

/** A choice about the page's looks that travels with a theme. */
export interface AppearanceOption {
  id: string;
  /** What the page has stored, or null. */
  read(): unknown;
  /** Stores the value and shows it; null returns to the default. */
  apply(value: any): void;
}

export const APPEARANCE_OPTIONS: AppearanceOption[] = [
  {id: 'menuBarLayout', read: getStoredMenuBarLayout, apply: setMenuBarLayout},
  {id: 'styles', read: getStoredStyleSettings, apply: applyStyleSettings},
  {id: 'frostedGlass', read: getStoredFrostedGlass, apply: applyFrostedGlass}
];

/** Not constants: what the page has stored at this moment. */
export function getAppearanceDefaults(): Appearance {
  return Object.fromEntries(APPEARANCE_OPTIONS.map(({id, read}) => [id, read()]).filter(([, value]) => value !== null));
}

export const normalizeAppearance = (appearance?: Appearance | null): Appearance => ({
  ...getAppearanceDefaults(),
  ...appearance
});
