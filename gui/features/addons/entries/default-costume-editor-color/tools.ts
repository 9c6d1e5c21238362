import type {Mode} from '../../../../../paint/state/modes';

interface ToolColors {
  /** The tool begins with the fill colour that was used last. */
  resetsFill?: boolean;
  /** The same for the colour and width of outlines. */
  resetsStroke?: boolean;
  requiresNonZeroStrokeWidth?: boolean;
  supportsGradient?: boolean;
}

/** Tools that are not here keep the colours of the costume editor. */
export const toolColors: Partial<Record<Mode, ToolColors>> = {
  BRUSH: {resetsFill: true},
  ERASER: {},
  LINE: {resetsStroke: true, requiresNonZeroStrokeWidth: true, supportsGradient: true},
  FILL: {resetsFill: true, supportsGradient: true},
  SELECT: {supportsGradient: true},
  RESHAPE: {supportsGradient: true},
  OVAL: {resetsFill: true, resetsStroke: true, supportsGradient: true},
  RECT: {resetsFill: true, resetsStroke: true, supportsGradient: true},
  TEXT: {resetsFill: true, resetsStroke: true},
  BIT_BRUSH: {resetsFill: true},
  BIT_LINE: {resetsFill: true, requiresNonZeroStrokeWidth: true},
  BIT_OVAL: {resetsFill: true, resetsStroke: true, supportsGradient: true},
  BIT_RECT: {resetsFill: true, resetsStroke: true, supportsGradient: true},
  BIT_TEXT: {resetsFill: true, resetsStroke: true},
  BIT_FILL: {resetsFill: true, supportsGradient: true},
  BIT_ERASER: {},
  BIT_SELECT: {supportsGradient: true}
};

const byte = (value: number): string => Math.round(value).toString(16).padStart(2, '0').toUpperCase();

/** "#RRGGBB", with the alpha behind it where there was one. Null for what is no colour. */
export function normalColor(color: string | null): string | null {
  if (color === null) return null;
  if (color.startsWith('#')) return color.slice(0, 9).toUpperCase();
  const [, ...parts] = /^rgba?\(\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*(?:,\s*([\d.]+)\s*)?\)$/.exec(color) ?? [];
  if (!parts.length) return null;
  const [r, g, b, alpha] = parts;
  return `#${[r, g, b].map(part => byte(Number(part))).join('')}${alpha === undefined ? '' : byte(255 * Number(alpha))}`;
}
