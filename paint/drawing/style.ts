import tinycolor from 'tinycolor2';
import {paper} from '../graphics';
import {paintLog} from '../log';
import {MIXED, type ColorState, type ColorValue, type GradientType} from '../state/types';
import {getStyledItem, isGroupItem, isPointTextItem} from './items';
import {getSelectedDrawnItems} from './selection';

export const DEFAULT_FILL = '#9966FF';
export const DEFAULT_OUTLINE = '#000000';

/** The styles that some items have in common. In a bitmap costume they have one colour and a thickness. */
export interface SelectionColors {
  fillColor?: ColorValue;
  fillColor2?: ColorValue;
  fillGradientType?: GradientType;
  strokeColor?: ColorValue;
  strokeColor2?: ColorValue;
  strokeGradientType?: GradientType;
  /** null when they differ. */
  strokeWidth?: number | null;
  thickness?: number;
}

export function isValidColor(value: unknown): value is ColorValue {
  if (value === null || value === MIXED || (typeof value === 'string' && /^#[0-9a-f]{3,8}$/i.test(value))) return true;
  paintLog.warn(`Invalid hex color code: ${value}`);
  return false;
}

export const colorsEqual = (color: paper.Color | null | undefined, text: string | null): boolean =>
  !color?.gradient && (color && text ? color.toCSS(false) === new paper.Color(text).toCSS(false) : !color && !text);

/** The selected items that have colours, and the text that is being typed. */
export function getStyleTargets(textEditTargetId: number | null | undefined): paper.Item[] {
  const items = getSelectedDrawnItems().filter(item => hasColors([item]));
  const text =
    textEditTargetId == null
      ? null
      : paper.project.getItem({match: (item: paper.Item) => item.id === textEditTargetId});
  return text && !items.includes(text) ? [...items, text] : items;
}

export function toTransparent(color: string): string {
  const {r, g, b} = tinycolor(color).toRgb();
  return `rgba(${r},${g},${b},0)`;
}

/** A second colour that stands out from the first but suits it. */
export function deriveSecondaryColor(color: ColorValue): string | null {
  if (color === MIXED) return null;
  if (!color || tinycolor(color).getAlpha() === 0) return DEFAULT_FILL;
  const hsv = tinycolor(color).toHsv();
  const isGrey = hsv.s <= 0.15;
  if (isGrey || hsv.v <= 0.4) hsv.v = hsv.v < 0.55 ? 1 : 0.1;
  if (!isGrey) hsv.h = (hsv.h + 360 - 72) % 360;
  return tinycolor({h: hsv.h, s: hsv.s, v: hsv.v}).toHexString();
}

/** The first colour, or both as a gradient over the bounds, which runs over `minSize` units at least. */
export function buildGradientColor(
  first: ColorValue,
  second: ColorValue,
  type: GradientType,
  bounds: paper.Rectangle,
  centre?: paper.Point | null,
  minSize?: number | null
): ItemColor {
  if (type === 'SOLID') return first === null ? null : new paper.Color(first);
  const from = first ?? toTransparent(second ?? '#000000');
  const to = second ?? toTransparent(first ?? '#000000');
  const least = minSize || 0.01;
  const {center} = bounds;
  let origin = centre ?? center;
  let destination: paper.Point;
  if (type === 'RADIAL') {
    destination = origin.add(new paper.Point(Math.max(bounds.width, bounds.height, least) / 2, 0));
  } else {
    const half =
      type === 'HORIZONTAL'
        ? new paper.Point(Math.max(bounds.width, least) / 2, 0)
        : new paper.Point(0, Math.max(bounds.height, least) / 2);
    origin = center.subtract(half);
    destination = center.add(half);
  }
  return new paper.Color({gradient: {stops: [from, to], radial: type === 'RADIAL'}, origin, destination} as never);
}

type ItemColor = paper.Color | null;

/** Vertical gradients read as horizontal ones; only their direction tells. */
export function readGradientColors(gradient: paper.Gradient): ColorState {
  const {stops, radial} = gradient;
  if (stops.length !== 2) {
    if (stops.length < 2) paintLog.warn(`Gradient has ${stops.length} stop(s)`);
    return {primary: MIXED, secondary: MIXED, gradientType: 'SOLID'};
  }
  const [primary, secondary] = stops.map(stop => (stop.color.alpha === 0 ? null : toText(stop.color)));
  return {primary, secondary, gradientType: radial ? 'RADIAL' : 'HORIZONTAL'};
}

/** As the state keeps colours: eight digits only where something shines through. */
export function toHex(color: string): string {
  const parsed = tinycolor(color);
  return parsed.getAlpha() < 1 ? parsed.toHex8String() : parsed.toHexString();
}

const toText = (color: paper.Color): string => toHex(color.toCSS(false));

function readColor(color: ItemColor | undefined): ColorState {
  if (color?.gradient) return readGradientColors(color.gradient);
  return {primary: color && color.alpha !== 0 ? toText(color) : null, secondary: null, gradientType: 'SOLID'};
}

const mix = (a: ColorState, b: ColorState): ColorState =>
  a.gradientType !== b.gradientType
    ? {primary: MIXED, secondary: MIXED, gradientType: 'SOLID'}
    : {
        primary: a.primary === b.primary ? a.primary : MIXED,
        secondary: a.secondary === b.secondary ? a.secondary : MIXED,
        gradientType: a.gradientType
      };

const noColor: ColorState = {primary: null, secondary: null, gradientType: 'SOLID'};

/** Pictures have no colours to read or to set. */
export const hasColors = (items?: readonly paper.Item[]): boolean =>
  Boolean(items?.some(item => !(item instanceof paper.Raster)));

/** Of the outline of a bitmap shape, in pixels: its width is measured on screen. */
export const thicknessOf = ({strokeWidth, data}: paper.Item): number | undefined =>
  // Without the traces of the division, since a field shows it.
  strokeWidth && data.zoomLevel ? Number((strokeWidth / data.zoomLevel).toFixed(3)) : undefined;

export function readSelectionColors(items: readonly paper.Item[], isBitmap: boolean): SelectionColors {
  const styled = items.map(getStyledItem).filter(item => !isGroupItem(item) && hasColors([item]));
  const [first] = styled;
  const fillOf = (item: paper.Item) => (isBitmap && item.strokeColor ? item.strokeColor : item.fillColor);
  const widthOf = (item: paper.Item) => (item.strokeColor ? item.strokeWidth : 0);
  const readStroke = (item: paper.Item): ColorState => {
    const read = readColor(item.strokeColor);
    return item.strokeWidth ? read : {...read, primary: null, gradientType: 'SOLID'};
  };
  const common = (read: (item: paper.Item) => ColorState, colorOf: (item: paper.Item) => ItemColor): ColorState => {
    const all = styled.length ? styled.map(read).reduce(mix) : noColor;
    return all.gradientType === 'HORIZONTAL' && isUpright(colorOf(first)) ? {...all, gradientType: 'VERTICAL'} : all;
  };
  const fill = common(item => readColor(fillOf(item)), fillOf);
  const colors = {fillColor: fill.primary, fillColor2: fill.secondary, fillGradientType: fill.gradientType};
  if (isBitmap) {
    return {...colors, thickness: first && thicknessOf(first)};
  }
  const stroke = common(readStroke, item => item.strokeColor);
  return {
    ...colors,
    strokeColor: stroke.primary,
    strokeColor2: stroke.secondary,
    strokeGradientType: stroke.gradientType,
    strokeWidth: styled.every(item => widthOf(item) === widthOf(first)) ? (first ? widthOf(first) : 0) : null
  };
}

/** Where a gradient begins and ends, which the library's types lack. */
export const endsOf = (color: paper.Color): {origin: paper.Point; destination: paper.Point} =>
  color as unknown as {origin: paper.Point; destination: paper.Point};

/** The gradient between the same points, with other colours. */
export function withStops(color: paper.Color, stops: readonly (paper.Color | string)[]): paper.Color {
  const {origin, destination} = endsOf(color);
  return new paper.Color({gradient: {stops, radial: color.gradient!.radial}, origin, destination} as never);
}

function isUpright(color: ItemColor): boolean {
  const {origin, destination} = endsOf(color!);
  return Math.abs(Math.abs(destination.subtract(origin).angle) - 90) < 1e-6;
}

/**
 * Gives the selection, and the text being typed, the colour: as a whole when `isSolid`, else in gradients as the colour
 * at the index. true when an item changed; the caller reports that.
 */
export function setSelectionColor(
  color: string | null,
  index: 0 | 1,
  isSolid: boolean,
  isOutline: boolean,
  textEditTargetId?: number | null
): boolean {
  const key = isOutline ? 'strokeColor' : 'fillColor';
  let changed = false;
  for (const item of new Set(getStyleTargets(textEditTargetId).map(getStyledItem))) {
    const current = item[key];
    if (!isSolid && current?.gradient?.stops.length === 2) {
      const stops = current.gradient.stops.map(stop => stop.color);
      if (colorsEqual(stops[index], color)) continue;
      const other = stops[1 - index];
      const set = color ?? toTransparent(other.toCSS(false));
      const kept = other.alpha === 0 ? toTransparent(set) : other;
      item[key] = withStops(current, index ? [kept, set] : [set, kept]);
    } else if (!colorsEqual(current, color)) {
      item[key] = color ? new paper.Color(color) : isPointTextItem(item) ? new paper.Color('rgba(0,0,0,0)') : null;
    } else continue;
    changed ||= !item.guide;
  }
  return changed;
}

/** true when an item changed; the caller reports that. */
export function setSelectionStrokeWidth(width: number, textEditTargetId?: number | null): boolean {
  const items = getStyleTargets(textEditTargetId)
    .map(getStyledItem)
    .filter(item => !isGroupItem(item) && item.strokeWidth !== width);
  for (const item of items) item.strokeWidth = width;
  return items.length > 0;
}

/** The styles for a new item; null for none. */
export interface NewItemColors {
  readonly fillColor: ColorState | null;
  readonly strokeColor: ColorState | null;
  readonly strokeWidth?: number | null;
}

export function applyColorState(item: paper.Item, colors: NewItemColors): void {
  const {strokeWidth} = colors;
  const make = (style: ColorState | null) =>
    style && buildGradientColor(style.primary, style.secondary, style.gradientType, item.bounds, null, strokeWidth);
  item.fillColor = make(colors.fillColor);
  item.strokeColor = make(colors.strokeColor);
  if (strokeWidth != null) item.strokeWidth = strokeWidth;
}

export interface BrushOptions {
  readonly isEraser?: boolean;
  readonly fillColor?: string | null;
}

export function styleBrushPath(path: paper.Item, {isEraser, fillColor}: BrushOptions): void {
  path.fillColor = new paper.Color(isEraser ? 'white' : fillColor || 'black');
}

export function styleBrushCursor(cursor: paper.Item, options: BrushOptions): void {
  styleBrushPath(cursor, options);
  if (!options.isEraser) return;
  cursor.strokeColor = new paper.Color('cornflowerblue');
  cursor.strokeWidth = 1;
}
