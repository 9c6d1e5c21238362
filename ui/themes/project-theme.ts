import {jsonSetting} from '../preferences/setting';
import {CustomTheme} from './custom-theme';
import {Theme} from './theme';
import {isRecord} from './theme-form';
import {adoptForeignUrl, portableUrl, type Ask, type Load} from './wallpaper-pictures';

/** A theme as a project carries it. */
export interface ProjectThemeRecord {
  version: number;
  kind: string;
  data?: Record<string, any>;
}

/** With a small copy of an uploaded wallpaper, because the record stands in a comment. */
export async function recordOfTheme(theme: Theme): Promise<ProjectThemeRecord> {
  const wallpaper = {...theme.wallpaper, url: await portableUrl(theme.wallpaper.url, true).catch(() => '')};
  if (theme instanceof CustomTheme) return {version: 1, kind: 'custom', data: {...theme.export(), wallpaper}};
  const {accent, gui, blocks, menuBarAlign, fonts, appearance} = theme;
  return {version: 1, kind: 'standard', data: {accent, gui, blocks, menuBarAlign, wallpaper, fonts, appearance}};
}

/** Null for a kind of theme that is not known here, and for a damaged one. */
export function themeFromRecord({kind, data}: ProjectThemeRecord): Theme | null {
  if (!data || typeof data !== 'object') return null;
  if (kind === 'custom') {
    try {
      // It is none of the user's own, even if it once was.
      return CustomTheme.import({...data, uuid: undefined});
    } catch {
      return null;
    }
  }
  if (kind !== 'standard') return null;
  const {accent, gui, blocks, menuBarAlign, wallpaper, fonts, appearance} = data;
  return new Theme(accent, gui, blocks, menuBarAlign, wallpaper, fonts, null, appearance);
}

/** With a wallpaper that is kept here. */
export async function withKeptWallpaper(theme: Theme, ask: Ask, load?: Load): Promise<Theme> {
  const {wallpaper} = theme;
  return theme.set('wallpaper', {...wallpaper, url: await adoptForeignUrl(wallpaper.url, ask, load)});
}

/** The themes that the user does not want to be asked about again, by their hash. */
export const ignoredThemes = jsonSetting<Record<string, boolean>>('vn:ignore-project-theme-prompts', {}, stored =>
  isRecord(stored) ? stored : {}
);

/** Under this name the user's wish not to be asked again about a theme is kept. */
export function projectThemeHash(text: string): string {
  let hash = 5381;
  for (let i = 0; i < text.length; i++) hash = ((Math.imul(hash, 33) >>> 0) ^ text.charCodeAt(i)) >>> 0;
  return hash.toString(16);
}
