import {textSetting, type Setting} from '../preferences/setting';
import {APPEARANCE_OPTIONS, getAppearanceDefaults, normalizeAppearance} from './appearance-options';
import {CUSTOM_BLOCK_THEME} from './block-themes';
import {CustomTheme} from './custom-theme';
import {applyGuiColors} from './gui-helpers';
import {takeOverHistories} from './histories';
import {accentMenuBar, menuBarText} from './menu-bar-appearance';
import {Theme} from './theme';
import {customThemes, getTheme, updateTheme} from './theme-library';

/** A theme's id, the JSON of what differs from the system's theme, or that of a custom theme or its id. */
export const storedTheme = textSetting('zp:theme', {isCarried: true});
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
  const custom = customFromRecord(record);
  if (custom) return completed(custom);
  const {accent = base.accent, gui = base.gui, blocks = base.blocks, menuBarAlign = base.menuBarAlign} = record;
  return completed(
    new Theme(accent, gui, blocks, menuBarAlign, record.wallpaper, record.fonts, null, {
      ...(record.menuBarLayout && {menuBarLayout: record.menuBarLayout}),
      ...(record.styleSettings && {styles: record.styleSettings}),
      ...record.appearance
    })
  );
}

function customFromRecord({isCustom, customThemeUuid, inlineCustomTheme}: Record<string, any>): CustomTheme | null {
  try {
    if (isCustom === true) return getTheme(customThemeUuid);
    return inlineCustomTheme ? CustomTheme.import(inlineCustomTheme) : null;
  } catch (error) {
    console.warn('Failed to import inline custom theme, falling back to system preferences', error);
    return null;
  }
}

/** An option that the theme does not carry stays as it is stored. */
function completed(theme: Theme): Theme {
  const isComplete = Object.keys(getAppearanceDefaults()).every(id => Object.hasOwn(theme.appearance, id));
  if (isComplete) return theme;
  const appearance = normalizeAppearance(theme.appearance);
  // It is the same theme still, so it keeps its id.
  return theme instanceof CustomTheme
    ? new CustomTheme({...theme.export(), appearance})
    : theme.set('appearance', appearance);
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
export function persistTheme(given: Theme): void {
  const shown = completed(given);
  applyTheme(shown);
  const theme = withChosenBlocks(shown);
  if (!theme) return;
  const record = theme instanceof CustomTheme ? recordOfCustom(theme) : differences(theme, systemDefaultTheme());
  const text = Object.keys(record).length > 0 ? JSON.stringify(record) : null;
  if (text === storedTheme.get()) return;
  if (text === null) storedTheme.reset();
  else storedTheme.set(text);
}

/**
 * The block theme "custom" is worn only as long as an addon gives its colours; the user's own choice stays stored
 * beneath it. Null when nothing else has changed.
 */
function withChosenBlocks(theme: Theme): Theme | null {
  if (theme.blocks !== CUSTOM_BLOCK_THEME) return theme;
  const stored = detectTheme();
  const chosen = theme.set('blocks', stored.blocks);
  return JSON.stringify(chosen._getOptions()) === JSON.stringify(stored._getOptions()) ? null : chosen;
}

/** A theme of the library is named; it takes on what the user has arranged while it is shown. */
function recordOfCustom(theme: CustomTheme): Record<string, unknown> {
  const held = getTheme(theme.uuid);
  if (!held) return {inlineCustomTheme: theme.export()};
  const {appearance} = theme;
  if (JSON.stringify(held.appearance) !== JSON.stringify(appearance)) updateTheme(theme.uuid, {appearance});
  return {customThemeUuid: theme.uuid, isCustom: true};
}

function differences(theme: Theme, base: Theme): Record<string, unknown> {
  const {accent, gui, blocks, menuBarAlign, appearance, wallpaper, fonts} = theme;
  return {
    ...(accent !== base.accent && {accent}),
    ...(gui !== base.gui && {gui}),
    ...(blocks !== base.blocks && blocks !== CUSTOM_BLOCK_THEME && {blocks}),
    ...(menuBarAlign !== base.menuBarAlign && {menuBarAlign}),
    ...(Object.keys(appearance).length > 0 && {appearance}),
    ...(JSON.stringify(wallpaper) !== JSON.stringify(base.wallpaper) && {wallpaper}),
    ...((fonts.system.length > 0 || fonts.google.length > 0) && {fonts})
  };
}

/**
 * Calls the listener when the page may have to look different: when the system's preference for dark colours or
 * contrast changes, and when another page of the application changes the theme, or a choice that it depends on.
 */
export function onDetectedThemeChange(listener: () => void): () => void {
  const queries = [moreContrast, darkScheme].filter(Boolean);
  for (const query of queries) query.addEventListener('change', listener);
  const ends = [storedTheme, customThemes, accentMenuBar, menuBarText].map(setting =>
    (setting as Setting<unknown>).subscribe((_, isOwn) => {
      if (!isOwn) listener();
    })
  );
  return () => {
    for (const query of queries) query.removeEventListener('change', listener);
    for (const end of ends) end();
  };
}

export function showDetectedTheme(): void {
  takeOverHistories(storedTheme.get() ?? '').catch(error =>
    console.error('Failed to keep what was used before:', error)
  );
  try {
    applyTheme(detectTheme());
  } catch (error) {
    console.error('Failed to apply theme:', error);
  }
}
