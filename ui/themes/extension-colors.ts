/*
 * Derives the colours of an extension's blocks from its own one, for block themes that do not show
 * it as it is. Each derived shade is a function from one hex colour to another; those built with
 * `changed` go through hue, saturation and value and back, and the two tables at the end collect
 * them.
 */
import {clamp} from '../../common/numbers';

/** Turn an extension's own colour into those of a block theme. */
export type ExtensionColors = Partial<
  Record<
    'primary' | 'secondary' | 'tertiary' | 'quaternary' | 'categoryIconBackground' | 'categoryIconBorder',
    (color: string) => string
  >
>;

interface Hsv {
  hue: number;
  saturation: number;
  value: number;
}

/** Hue in degrees, the others in percent, unrounded. */
export function hexToHsv(hex: string): Hsv {
  // Expects # and six digits; what is no number counts as black.
  const bits = parseInt(hex.slice(1), 16) || 0;
  const [r, g, b] = [bits >> 16, bits >> 8, bits].map(channel => (channel & 255) / 255);
  const value = Math.max(r, g, b);
  const chroma = value - Math.min(r, g, b);
  // Greys have no hue, and for black the division by value below would be 0 / 0.
  if (chroma === 0) return {hue: 0, saturation: 0, value: value * 100};
  // Counts sixths of the circle from red. For #ff00ff this is -1, which the next line turns into 5
  // and so 300 degrees.
  const turns = value === r ? (g - b) / chroma : value === g ? (b - r) / chroma + 2 : (r - g) / chroma + 4;
  return {hue: ((turns + 6) % 6) * 60, saturation: (chroma / value) * 100, value: value * 100};
}

export function hsvToHex({hue, saturation, value}: Hsv): string {
  const channel = (n: number): string => {
    // The offsets 5, 3 and 1 stand for red, green and blue. At hue 0 red has k = 5, clamped to 0,
    // and keeps the full value; green has k = 3, clamped to 1, and loses the saturation's share.
    const k = (n + hue / 60) % 6;
    const level = (value / 100) * (1 - (saturation / 100) * clamp(Math.min(k, 4 - k), 0, 1));
    // A hair more than truncation, so that a level that is whole but for the arithmetic stays whole.
    return Math.floor(255 * level + 1e-9)
      .toString(16)
      .padStart(2, '0');
  };
  return `#${channel(5)}${channel(3)}${channel(1)}`;
}

/**
 * `change` returns just the parts to replace; the rest, such as the hue, stays.
 */
const changed =
  (change: (hsv: Hsv) => Partial<Hsv>) =>
  (color: string): string => {
    const hsv = hexToHsv(color);
    return hsvToHex({...hsv, ...change(hsv)});
  };
const withIcon = (colors: ExtensionColors): ExtensionColors => ({
  ...colors,
  categoryIconBackground: colors.primary,
  categoryIconBorder: colors.tertiary
});

/**
 * #0fbd8c has saturation 92 and value 74: primary gets 50 and 94, as 72 is over the limit, and
 * quaternary 32 and 94.
 */
export const HIGH_CONTRAST_EXTENSION_COLORS = withIcon({
  primary: changed(({saturation, value}) => ({
    saturation: clamp(saturation - 20, 0, 50),
    value: clamp(value + 20, 80, 100)
  })),
  secondary: changed(({saturation, value}) => ({
    saturation: clamp(saturation - 40, 0, 50),
    value: clamp(value + 20, 80, 100)
  })),
  tertiary: changed(({value}) => ({value: clamp(value - 20, 0, 100)})),
  quaternary: changed(({saturation, value}) => ({
    saturation: clamp(saturation - 60, 0, 100),
    value: clamp(value + 20, 90, 100)
  }))
});

/**
 * The floor of 20 keeps dark colours from turning black: a value of 74 would fall to 4 and becomes
 * 20.
 */
export const DARK_EXTENSION_COLORS = withIcon({
  primary: changed(({value}) => ({value: Math.max(value - 70, 20)})),
  secondary: () => '#4C4C4C',
  tertiary: color => color,
  quaternary: color => color
});
