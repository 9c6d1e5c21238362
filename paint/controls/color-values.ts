import tinycolor from 'tinycolor2';
import {MIXED, type ColorValue, type GradientType} from '../state/types';

/** What the picker's sliders show. All go from 0 to 100, but alpha to 1. */
export interface ColorValues {
  readonly hue: number;
  readonly saturation: number;
  readonly brightness: number;
  readonly alpha: number;
}

export type Channel = keyof ColorValues;

export function readColor(color: ColorValue): ColorValues {
  if (color === null || color === MIXED) {
    return {hue: 50, saturation: 100, brightness: 100, alpha: color === null ? 0 : 1};
  }
  const {h, s, v, a} = tinycolor(color).toHsv();
  const alpha = /^#.{8}$/.test(color) ? parseInt(color.slice(7), 16) / 255 : a;
  // Black that is made brighter turns into a colour, not into grey.
  return {hue: h / 3.6, saturation: !s && !v ? 100 : 100 * s, brightness: 100 * v, alpha};
}

const alphaToHex = (alpha: number): string =>
  Math.round(255 * alpha)
    .toString(16)
    .padStart(2, '0');
const opaqueText = ({hue, saturation, brightness}: ColorValues): string =>
  tinycolor({h: 3.6 * hue, s: saturation / 100, v: brightness / 100}).toHexString();

/** null for no colour. */
export const writeColor = (values: ColorValues): string | null =>
  values.alpha === 0 ? null : opaqueText(values) + (values.alpha < 1 ? alphaToHex(values.alpha) : '');

/** Six lower-case digits, or eight for what shines through. What is no colour becomes invisible black. */
export function normalizeHexColor(text: string | null): string {
  const digits = text?.match(/^#([\da-f]{3,8})$/i)?.[1].toLowerCase();
  const full = digits && digits.length < 5 ? digits.replace(/./g, '$&$&') : digits;
  const parsed = tinycolor(full ? `#${full}` : (text ?? ''));
  if (!full && !parsed.isValid()) return '#00000000';
  const base = full ? `#${full.slice(0, 6)}` : parsed.toHexString();
  const alpha = !full ? parsed.getAlpha() : full.length === 8 ? parseInt(full.slice(6), 16) / 255 : 1;
  return alpha === 1 ? base : base + alphaToHex(alpha);
}

/** Each value lies where the middle of the handle stands for it. */
export function sliderBackground(channel: Channel, values: ColorValues): string {
  const colors = Array.from({length: 11}, (_, i) => {
    const value = 100 - 10 * i;
    return channel === 'alpha'
      ? opaqueText(values) + alphaToHex(value / 100)
      : opaqueText({...values, [channel]: value});
  });
  colors[0] += ' 0 13px';
  colors[10] += ' 137px 100%';
  return `linear-gradient(to left, ${colors.join(',')})`;
}

/** Two kinds of swatch show an icon on white. */
export function swatchIcon(color: ColorValue, second: ColorValue, type: GradientType): 'none' | 'mixed' | null {
  if (color === null && (type === 'SOLID' || second === null)) return 'none';
  return color === MIXED || (type !== 'SOLID' && second === MIXED) ? 'mixed' : null;
}

export function swatchBackground(color: ColorValue, second: ColorValue, type: GradientType): string {
  if (swatchIcon(color, second, type) === 'mixed') return 'white';
  const [from, to] = [color ?? 'white', second ?? 'white'];
  switch (type) {
    case 'SOLID':
      return from;
    case 'HORIZONTAL':
      return `linear-gradient(to right, ${from}, ${to})`;
    case 'VERTICAL':
      return `linear-gradient(${from}, ${to})`;
    case 'RADIAL':
      return `radial-gradient(${from}, ${to})`;
  }
}
