import {Theme} from './theme';

/** A theme as a project carries it. */
export interface ProjectThemeRecord { version: number; kind: string; data?: Record<string, any> }

/** Null for a kind of theme that is not known here. */
export function themeFromRecord({kind, data}: ProjectThemeRecord): Theme | null {
  if (kind !== 'standard' || !data) return null;
  const {accent, gui, blocks, menuBarAlign, wallpaper, fonts, appearance} = data;
  return new Theme(accent, gui, blocks, menuBarAlign, wallpaper, fonts, null, appearance);
}

/** Under this name the user's wish not to be asked again about a theme is kept. */
export function projectThemeHash(text: string): string {
  let hash = 5381;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 33) >>> 0 ^ text.charCodeAt(i)) >>> 0;
  return hash.toString(16);
}
