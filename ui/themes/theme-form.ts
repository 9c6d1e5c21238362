import type {Appearance, Fonts, Wallpaper} from './theme';

// Themes come from projects, files, other machines and older versions, and their texts and numbers enter style sheets.

const textOr = (value: unknown, missing: string): string => (typeof value === 'string' ? value : missing);
const numberOr = (value: unknown, missing: number): number => {
  const number = typeof value === 'string' ? parseFloat(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : missing;
};
const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter(item => typeof item === 'string' && item.trim() !== '') : [];
const isRecord = (value: unknown): value is Record<string, any> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export {isRecord, numberOr, textOr, textsOf};

/** The lists of what was used before are settings of their own; a theme only keeps their place. */
export function readWallpaper(given: unknown): Wallpaper {
  const {url, opacity, darkness, gridVisible} = isRecord(given) ? given : {};
  return {
    url: textOr(url, ''),
    opacity: numberOr(opacity, 0.3),
    darkness: numberOr(darkness, 0),
    gridVisible: gridVisible !== false,
    history: []
  };
}

export function readFonts(given: unknown): Fonts {
  const {system, google} = isRecord(given) ? given : {};
  return {system: textsOf(system), google: textsOf(google), history: []};
}

export const readAppearance = (given: unknown): Appearance => (isRecord(given) ? given : {});
