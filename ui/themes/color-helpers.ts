/*
 * Reads colour texts into red, green and blue numbers, and weighs or rewrites colours for style
 * sheets. parseColor tells hex digits from rgb and hsl calls and hands hex to fromHex and hsl to
 * fromHsl; relativeLuminance builds on its result. Alpha is dropped on the way, and a text in none
 * of these forms gives null instead of an exception.
 */
import {clamp} from '../../common/numbers';

/** Block categories whose colours become style variables. */
export const BLOCK_CATEGORY_IDS = [
  'motion',
  'looks',
  'sounds',
  'control',
  'event',
  'sensing',
  'pen',
  'operators',
  'strings',
  'data',
  'data_lists',
  'more',
  'addons'
] as const;

/** On the scale 0 to 255, not rounded. */
export interface Rgb {
  r: number;
  g: number;
  b: number;
}

export function parseColor(color: unknown): Rgb | null {
  if (typeof color !== 'string') return null;
  const text = color.trim();
  const hex = /^#([\da-f]{3,8})$/i.exec(text);
  if (hex) return fromHex(hex[1]);
  const call = /^(rgb|hsl)a?\(([^)]*)\)$/i.exec(text);
  // Commas, blanks and the slash before an alpha all separate, so rgb(0 0 0 / 50%) has four parts,
  // of which the first three are used.
  const parts = call?.[2].split(/[\s,/]+/).filter(Boolean) ?? [];
  if (parts.length < 3) return null;
  const numbers = parts.map(parseFloat);
  if (call![1].toLowerCase() === 'hsl') return fromHsl(numbers[0], numbers[1] / 100, numbers[2] / 100);
  const [r, g, b] = numbers.map((value, i) => (parts[i].endsWith('%') ? (value / 100) * 255 : value));
  return {r, g, b};
}

/** Between 0, black, and 1, white. What is no colour counts as black. */
export function relativeLuminance(color: string): number {
  const rgb = parseColor(color);
  if (!rgb) return 0;
  const [r, g, b] = [rgb.r, rgb.g, rgb.b].map(channel => {
    const c = clamp(channel, 0, 255) / 255;
    // Undoes the sRGB transfer curve, since the weights below hold for linear light; they add up
    // to 1, so white gives 1.
    return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/** The value behind a reference such as var(--looks-secondary), as the page's root element has it. */
export function resolveCssVariable(color: string): string {
  const name = /^var\(([\w-]+)\)$/.exec(color)?.[1];
  return name ? document.documentElement.style.getPropertyValue(name) : color;
}

/**
 * Needs six digits: unlike parseColor it does not widen the short form. The alpha is written as
 * given.
 */
export function rgbaFromHex(hex: string, alpha: number | string): string {
  const digits = hex.replace('#', '');
  const channels = [0, 2, 4].map(at => parseInt(digits.slice(at, at + 2), 16));
  return `rgba(${[...channels, alpha].join(', ')})`;
}

function fromHex(digits: string): Rgb | null {
  // Doubles the digits of the short forms: f0a becomes ff00aa. Five digits stay five and give
  // null.
  const full = digits.length <= 4 ? digits.replace(/./g, '$&$&') : digits;
  if (full.length < 6) return null;
  const [r, g, b] = [0, 2, 4].map(at => parseInt(full.slice(at, at + 2), 16));
  return {r, g, b};
}

function fromHsl(hue: number, saturation: number, lightness: number): Rgb {
  const reach = saturation * Math.min(lightness, 1 - lightness);
  const channel = (n: number): number => {
    // The second remainder brings negative hues into range: -30 gives -1 for red, then 11.
    const k = (((n + hue / 30) % 12) + 12) % 12;
    return 255 * (lightness - reach * Math.max(-1, Math.min(k - 3, 9 - k, 1)));
  };
  return {r: channel(0), g: channel(8), b: channel(4)};
}
