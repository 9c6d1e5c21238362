/*
 * A font is identified by its CSS family value, while its displayed name is looked up separately
 * and falls back to that value.
 */
import type {CustomFont} from '../state/types';

/** The fonts of every project, by their value: what texts are stored with. */
export const Fonts = {
  SANS_SERIF: 'Sans Serif',
  SERIF: 'Serif',
  HANDWRITING: 'Handwriting',
  MARKER: 'Marker',
  CURLY: 'Curly',
  PIXEL: 'Pixel',
  PLAYFUL: 'Playful',
  BUBBLY: 'Bubbly',
  ARCADE: 'Arcade',
  BITSANDBYTES: 'Bits and Bytes',
  TECHNOLOGICAL: 'Technological',
  SCRATCH: 'Scratch',
  ARCHIVO: 'Archivo',
  ARCHIVOBLACK: 'Archivo Black',
  CHINESE: '"Microsoft YaHei", "微软雅黑", STXihei, "华文细黑"',
  JAPANESE:
    '"ヒラギノ角ゴ Pro W3", "Hiragino Kaku Gothic Pro", Osaka, "メイリオ", Meiryo, "ＭＳ Ｐゴシック", ' +
    '"MS PGothic"',
  KOREAN: 'Malgun Gothic'
} as const;

/**
 * Holds only the fonts whose value is not what users should read: 'Scratch' appears as 'Branches'.
 * These names are looked up first, so they win over a custom font of the same family.
 */
const names: Readonly<Record<string, string>> = {
  [Fonts.SCRATCH]: 'Branches',
  [Fonts.CHINESE]: '中文',
  [Fonts.JAPANESE]: '日本語',
  [Fonts.KOREAN]: '한국어'
};

/** As menus show the font. */
export const getFontName = (font: string, customFonts: readonly CustomFont[]): string =>
  names[font] ?? customFonts.find(({family}) => family === font)?.name ?? font;
