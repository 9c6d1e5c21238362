import {textSetting} from '../preferences/setting';
import {APPEARANCE_OPTIONS, getAppearanceDefaults, normalizeAppearance} from './appearance-options';
import {CUSTOM_BLOCK_THEME} from './block-themes';
import {applyGuiColors} from './gui-helpers';
import {emptyFonts, emptyWallpaper, Theme} from './theme';

/** A theme's id, or the JSON of what differs from the system's theme. */
const storedTheme = textSetting('zp:theme', {isCarried: true});
const moreContrast = globalThis.matchMedia?.('(prefers-contrast: more)');
const darkScheme = globalThis.matchMedia?.('(prefers-color-scheme: dark)');

export function systemDefaultTheme(): Theme {
  return darkScheme?.matches && !moreContrast?.matches ? Theme.defaults.dark : Theme.defaults.light;
}

/** The theme to show now: the stored one, else the system's. */
export function detectTheme(): Theme {
  const base = systemDefaultTheme();
  const stored = storedTheme.get();
  if (!stored) return completed(base);
  if (stored === 'dark' || stored === 'light') return completed(Theme.defaults[stored]);
  try {
    const record = JSON.parse(stored);
    return record && typeof record === 'object' ? fromRecord(record, base) : completed(base);
  } catch {
    return completed(base);
  }
}

/** Only what differs from the system's theme is stored; `menuBarLayout` and `styleSettings` come from older records. */
function fromRecord(record: Record<string, any>, base: Theme): Theme {
  const {accent = base.accent, gui = base.gui, blocks = base.blocks, menuBarAlign = base.menuBarAlign} = record;
  return new Theme(accent, gui, blocks, menuBarAlign,
    record.wallpaper ? {...record.wallpaper, gridVisible: record.wallpaper.gridVisible ?? true} : emptyWallpaper(),
    record.fonts ?? emptyFonts(), null, {
      ...getAppearanceDefaults(),
      ...(record.menuBarLayout && {menuBarLayout: record.menuBarLayout}),
      ...(record.styleSettings && {styles: record.styleSettings}),
      ...record.appearance
    });
}

function completed(theme: Theme): Theme {
  const isComplete = Object.keys(getAppearanceDefaults()).every(id => Object.hasOwn(theme.appearance, id));
  return isComplete ? theme : theme.set('appearance', normalizeAppearance(theme.appearance));
}

export function applyTheme(theme: Theme): void {
  try {
    applyGuiColors(theme);
  } catch (error) {
    console.error('Failed to apply GUI colors for theme:', error);
  }
  for (const {id, apply} of APPEARANCE_OPTIONS) apply(theme.appearance[id] || null);
}

/** Shows the theme and makes it the user's own. */
export function persistTheme(theme: Theme): void {
  applyTheme(theme);
  const record = differences(theme, systemDefaultTheme());
  const text = Object.keys(record).length > 0 ? JSON.stringify(record) : null;
  if (text === storedTheme.get()) return;
  if (text === null) storedTheme.reset();
  else storedTheme.set(text);
}

function differences(theme: Theme, base: Theme): Record<string, unknown> {
  const {accent, gui, blocks, menuBarAlign, appearance, wallpaper, fonts} = theme;
  return {
    ...(accent !== base.accent && {accent}),
    ...(gui !== base.gui && {gui}),
    ...(blocks !== base.blocks && blocks !== CUSTOM_BLOCK_THEME && {blocks}),
    ...(menuBarAlign !== base.menuBarAlign && {menuBarAlign}),
    ...(Object.keys(appearance).length > 0 && {appearance}),
    ...((wallpaper.url || wallpaper.history?.length) && {wallpaper}),
    ...((fonts.system?.length || fonts.google?.length || fonts.history?.length) && {fonts})
  };
}

/**
 * Calls the listener when the theme to show may be another one: when the system's preference for dark colours or
 * contrast changes, and when another page of the application stores a theme.
 */
export function onDetectedThemeChange(listener: () => void): () => void {
  const queries = [moreContrast, darkScheme].filter(Boolean);
  for (const query of queries) query.addEventListener('change', listener);
  const end = storedTheme.subscribe((_, isOwn) => {
    if (!isOwn) listener();
  });
  return () => {
    for (const query of queries) query.removeEventListener('change', listener);
    end();
  };
}

export function showDetectedTheme(): void {
  try {
    applyTheme(detectTheme());
  } catch (error) {
    console.error('Failed to apply theme:', error);
  }
}
