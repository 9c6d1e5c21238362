/*
 * Makes accents out of one colour or several, and reads gradients back out of style text. A
 * primary colour is lightened and darkened through HSL into a set of style variables; a gradient
 * accent is that same set with an image for the menu bar added. readLinearGradient goes the other
 * way and recovers stops and direction from such an image, also where its colours are written as
 * rgb or oklab.
 */
import type {MessageDescriptor} from 'react-intl';
import {clamp} from '../../common/numbers';
import {pageText} from '../locales/page-text';
import {parseColor, type Rgb} from './color-helpers';

/** `position` is in percent of the gradient's length. */
export interface ColorStop {
  color: string;
  position: number;
}

/** Colours of a theme's own, in place of an accent's: style variables, and colours of the block editor. */
export interface OwnAccent {
  guiColors: Record<string, string>;
  blockColors?: Record<string, string>;
}

export const DEFAULT_PRIMARY = '#ff6b6b';
const fewStops = {id: 'vn.customThemes.fewColors', defaultMessage: 'At least 2 color stops are required'};

/** Stops may come in any order. */
export function createLinearGradient(stops: readonly ColorStop[], direction: number | string = 90): string {
  // One stop makes no valid CSS gradient. Callers that build an accent from stored stops get this
  // error too.
  if (stops.length < 2) throw new Error(pageText(fewStops));
  const sorted = stops.toSorted((a, b) => a.position - b.position);
  return `linear-gradient(${direction}deg, ${sorted.map(({color, position}) => `${color} ${position}%`).join(', ')})`;
}

/** The colour mixed with transparency. */
const hexToRgba = (color: string, alpha = 1): string =>
  `color-mix(in srgb, ${color} ${Math.round(alpha * 100)}%, transparent)`;

interface Hsl {
  h: number;
  s: number;
  l: number;
}

/** Whole degrees and percents. */
function hexToHsl(color: string): Hsl {
  // An unreadable colour is treated as black.
  const {r, g, b} = parseColor(color) ?? {r: 0, g: 0, b: 0};
  const [red, green, blue] = [r / 255, g / 255, b / 255];
  const most = Math.max(red, green, blue);
  const reach = most - Math.min(red, green, blue);
  const l = most - reach / 2;
  // The leading `reach &&` spares greys the division, which for black and white would be 0 / 0.
  const s = reach && reach / (1 - Math.abs(2 * l - 1));
  const sector =
    reach === 0
      ? 0
      : most === red
        ? ((green - blue) / reach + 6) % 6
        : most === green
          ? (blue - red) / reach + 2
          : (red - green) / reach + 4;
  // Rounding loses a little, so a colour sent there and back may be a shade off. A hue may round
  // up to 360, which parseColor takes as 0.
  return {h: Math.round(sector * 60), s: Math.round(s * 100), l: Math.round(l * 100)};
}

/**
 * The text has three numeric parts, so parseColor cannot return null here.
 */
const hslToHex = (h: number, s: number, l: number): string => toHex(parseColor(`hsl(${h}, ${s}%, ${l}%)`)!);

/**
 * Channels must lie between 0 and 255; they are rounded but not limited, and a larger one would
 * give three digits.
 */
export const toHex = ({r, g, b}: Rgb): string =>
  `#${[r, g, b].map(channel => Math.round(channel).toString(16).padStart(2, '0')).join('')}`;

/**
 * The amount is in percentage points and stops at black or white: 71 + 30 ends at 100.
 */
function changeLightness(color: string, amount: number): string {
  const {h, s, l} = hexToHsl(color);
  return hslToHex(h, s, clamp(l + amount, 0, 100));
}

/** The style variables that an accent sets. */
function generateAccentColors(primary: string): Record<string, string> {
  // For #ff6b6b, with lightness 71, these are 86, 100 and 56: #ffb8b8, #ffffff and #ff1f1f.
  const [light, lighter, dark] = [15, 30, -15].map(amount => changeLightness(primary, amount));
  const transparent = hexToRgba(primary, 0.35);
  return {
    'motion-primary': primary,
    'motion-primary-transparent': hexToRgba(primary, 0.75),
    'motion-tertiary': dark,
    'looks-secondary': primary,
    'looks-tertiary': dark,
    'looks-transparent': transparent,
    'looks-light-transparent': hexToRgba(primary, 0.15),
    'looks-secondary-dark': dark,
    'extensions-primary': light,
    'extensions-tertiary': lighter,
    'extensions-transparent': transparent,
    'extensions-light': lighter,
    'drop-highlight': light
  };
}

/**
 * The border is ten points darker than the fill, so it stays visible unless the primary is black
 * already.
 */
export const createPlainAccent = (primary: string): OwnAccent => ({
  guiColors: generateAccentColors(primary),
  blockColors: {checkboxActiveBackground: primary, checkboxActiveBorder: changeLightness(primary, -10)}
});

/** An accent whose stops colour the menu bar. */
export function createGradientAccent(
  stops: readonly ColorStop[],
  primary: string,
  {direction = 90}: {direction?: number | string} = {}
): OwnAccent {
  // The other variables come from the primary alone; the stops affect nothing but the image.
  const {guiColors, blockColors} = createPlainAccent(primary);
  // At 80% what lies behind the menu bar shows through. Reading back ignores this share, so the
  // stops return in their plain colours.
  const mixed = stops.map(stop => ({...stop, color: hexToRgba(stop.color, 0.8)}));
  return {guiColors: {...guiColors, 'menu-bar-background-image': createLinearGradient(mixed, direction)}, blockColors};
}

export interface GradientPreset {
  name: MessageDescriptor;
  colors: string[];
  direction: number;
}

/**
 * The colours have no positions here; evenStops gives such a list its stops.
 */
export const gradientPresets: readonly GradientPreset[] = [
  {
    name: {id: 'vn.customThemes.preset.sunset', defaultMessage: 'Sunset'},
    colors: ['#ff6b6b', '#feca57', '#ff9ff3'],
    direction: 90
  },
  {
    name: {id: 'vn.customThemes.preset.ocean', defaultMessage: 'Ocean'},
    colors: ['#667eea', '#764ba2', '#6dd5ed'],
    direction: 45
  },
  {
    name: {id: 'vn.customThemes.preset.forest', defaultMessage: 'Forest'},
    colors: ['#134e5e', '#71b280', '#a8e6cf'],
    direction: 135
  },
  {
    name: {id: 'vn.customThemes.preset.purpleRain', defaultMessage: 'Purple Rain'},
    colors: ['#667eea', '#764ba2', '#f093fb'],
    direction: 90
  },
  {
    name: {id: 'vn.customThemes.preset.fire', defaultMessage: 'Fire'},
    colors: ['#ff416c', '#ff4b2b', '#ffb347'],
    direction: 45
  },
  {
    name: {id: 'vn.customThemes.preset.aurora', defaultMessage: 'Aurora'},
    colors: ['#00c9ff', '#92fe9d', '#a8e6cf'],
    direction: 90
  },
  {
    name: {id: 'vn.customThemes.preset.space', defaultMessage: 'Space'},
    colors: ['#2c3e50', '#4ca1af', '#c0392b'],
    direction: 180
  },
  {
    name: {id: 'vn.customThemes.preset.cherry', defaultMessage: 'Cherry'},
    colors: ['#eb3349', '#f45c43', '#ff8a80'],
    direction: 90
  }
];

/**
 * Three colours land at 0, 50 and 100. The lower limit of 1 lets a single colour stand at 0
 * instead of dividing 0 by 0.
 */
export const evenStops = (colors: readonly string[]): ColorStop[] =>
  colors.map((color, i) => ({color, position: (i / Math.max(colors.length - 1, 1)) * 100}));

/**
 * Colour names and hsl are not among the forms, so stops written that way are not found.
 */
const COLOR = String.raw`#[\da-f]{3,8}|rgba?\([^)]*\)|oklab\([^)]*\)`;
/**
 * The first group catches a colour inside a mixture, the second one that stands alone. The mixture
 * is consumed up to its closing bracket, so its own percentage is not read as the position that
 * may follow.
 */
const STOP = new RegExp(String.raw`(?:color-mix\([^#(]*?(${COLOR})[^)]*\)|(${COLOR}))(?:\s+(-?[\d.]+)%)?`, 'gi');

/** The stops and the direction of a gradient that a style sheet holds; null when there are none. */
export function readLinearGradient(text: string): {stops: ColorStop[]; direction: string} | null {
  const found = [...text.matchAll(STOP)];
  if (found.length === 0) return null;
  // A stop without a position gets one from its place among those found: the second of three gets
  // 50. A written 0% is kept, which is why the test is for undefined.
  const stops = found.map(([, mixed, plain, position], i) => ({
    color: hexOf(mixed ?? plain),
    position: position === undefined ? (i / Math.max(found.length - 1, 1)) * 100 : Number(position)
  }));
  // The list is the function's own, so it may be sorted in place. The angle stays text; without
  // one in degrees the direction is '90'.
  return {stops: stops.sort((a, b) => a.position - b.position), direction: /(-?[\d.]+)deg/i.exec(text)?.[1] ?? '90'};
}

function hexOf(color: string): string {
  // Hex passes as it is, also short or with alpha; readStops brings it to six digits where that
  // matters.
  if (color.startsWith('#')) return color;
  // Exponents have to be matched whole, or 1e-7 would be split into 1 and -7 and shift the
  // channels after it. A fourth number, the alpha, is ignored.
  const numbers = color.match(/-?[\d.]+(e-?\d+)?/gi)!.map(Number);
  return toHex(/^oklab/i.test(color) ? oklabToRgb(numbers[0], numbers[1], numbers[2]) : parseColor(color)!);
}

function oklabToRgb(L: number, a: number, b: number): Rgb {
  // Oklab holds cube roots of cone responses, hence the third power. With a and b at 0 the three
  // are equal, and since each row of the next matrix adds up to 1, the result is a grey.
  const [l, m, s] = [
    L + 0.3963377774 * a + 0.2158037573 * b,
    L - 0.1055613458 * a - 0.0638541728 * b,
    L - 0.0894841775 * a - 1.291485548 * b
  ].map(root => root ** 3);
  const [red, green, blue] = [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s
  ].map(light => {
    // Applies the sRGB curve to linear light. Oklab reaches beyond sRGB, so channels can leave the
    // range and are cut: oklab(0.6279 0.2249 0.1258) ends as pure red.
    const channel = light <= 0.0031308 ? 12.92 * light : 1.055 * light ** (1 / 2.4) - 0.055;
    return clamp(Math.round(channel * 255), 0, 255);
  });
  return {r: red, g: green, b: blue};
}
