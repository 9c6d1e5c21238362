/*
 * Changes colours, gradients and outline widths of the selected items and keeps the editor's state
 * in step with them. The state holds a first and a second colour and a gradient type for each
 * style, and one colour index, shared by both styles, that says which colour is being edited.
 * Commands read the state once at the start, change the items, and then dispatch the new values,
 * also when nothing is selected. Those that return a boolean leave the report to the caller, but
 * `changeOutlineWidth` reports by itself.
 */
import {isCompoundPathChild, getStyledItem} from '../drawing/items';
import {getSelectedDrawnItems} from '../drawing/selection';
import {
  buildGradientColor,
  deriveSecondaryColor,
  endsOf,
  getStyleTargets,
  readSelectionColors,
  setSelectionColor,
  setSelectionStrokeWidth,
  toHex,
  toTransparent,
  withStops
} from '../drawing/style';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import * as actions from '../state/actions';
import {isBitmap} from '../state/formats';
import type {Mode} from '../state/modes';
import {MIXED, type ColorState, type ColorValue, type GradientType, type PaintState} from '../state/types';

/** The two things of an item that have a colour. */
export type StyleName = 'fill' | 'outline';

/**
 * The order in `setColor` matters: the colour index picks the action, 0 for the first colour and 1
 * for the second.
 */
const styles = {
  fill: {
    read: (state: PaintState): ColorState => state.color.fillColor,
    setColor: [actions.changeFillColor, actions.changeFillColor2],
    setType: actions.changeFillGradientType
  },
  outline: {
    read: (state: PaintState): ColorState => state.color.strokeColor,
    setColor: [actions.changeStrokeColor, actions.changeStrokeColor2],
    setType: actions.changeStrokeGradientType
  }
} as const;

/** The tools that make no use of the style. */
export const idleModes: Readonly<Record<StyleName, readonly Mode[]>> = {
  fill: ['PEN', 'LINE'],
  outline: ['BRUSH', 'TEXT', 'FILL']
};

export const readStyle = (style: StyleName) => styles[style].read;

/** Shapes of bitmap costumes that are not filled are drawn with the fill colour, too. */
const isOnOutline = (style: StyleName, {format, fillBitmapShapes}: PaintState): boolean =>
  style === 'outline' || (isBitmap(format) && !fillBitmapShapes);

/** Each of these answers whether an item changed. The caller reports that, once for many changes. */
export function changeColor(editor: Editor, style: StyleName, color: string | null): boolean {
  const {state} = editor;
  const {primary, secondary, gradientType} = readStyle(style)(state);
  const {
    textEditTarget,
    fillMode: {colorIndex}
  } = state;
  const isSolid = gradientType === 'SOLID';
  let changed = false;
  if (style === 'outline') {
    // The colour that is not being edited. In a gradient the outline is gone only when this one is
    // null, too.
    const other = colorIndex ? primary : secondary;
    const hadNone = primary === null && (isSolid || secondary === null);
    const hasNone = color === null && (isSolid || other === null);
    // The width changes just when the outline appears or disappears. For a solid outline, null to
    // red sets it to 1 and red to null sets it to 0, while red to blue leaves it alone.
    if (hadNone !== hasNone) {
      const width = hasNone ? 0 : 1;
      changed = setSelectionStrokeWidth(width, textEditTarget);
      editor.dispatch(actions.changeStrokeWidth(width));
    }
  }
  // The call stands before `|| changed` so that it also runs when the width has already changed
  // something.
  changed = setSelectionColor(color, colorIndex, isSolid, isOnOutline(style, state), textEditTarget) || changed;
  editor.dispatch(styles[style].setColor[colorIndex](color));
  return changed;
}

export function changeGradientType(editor: Editor, style: StyleName, type: GradientType): boolean {
  const {state} = editor;
  const {primary, gradientType} = readStyle(style)(state);
  const key = isOnOutline(style, state) ? 'strokeColor' : 'fillColor';
  // Several targets can lead to the same styled item; the set has it changed once.
  const targets = new Set(getStyleTargets(state.textEditTarget).map(getStyledItem));
  // `filter` visits every item, where `some` would stop at the first that changed.
  const changed = [...targets].filter(item => setGradientType(item, key, type)).length > 0;
  const hasSelection = getSelectedDrawnItems().length > 0;
  if (hasSelection && changed) editor.setSelectedItems();
  // A new gradient starts with its second colour being edited. Without a selection that colour is
  // derived here; for selected items `setGradientType` derives it from each item's own colour.
  if (gradientType === 'SOLID' && type !== 'SOLID') {
    if (!hasSelection) editor.dispatch(styles[style].setColor[1](deriveSecondaryColor(primary)));
    editor.dispatch(actions.changeColorIndex(1));
  }
  editor.dispatch(styles[style].setType(type));
  // A solid style has no second colour to edit, so the index must go back to 0.
  if (type === 'SOLID') editor.dispatch(actions.changeColorIndex(0));
  return changed;
}

/**
 * A fully transparent colour counts as none, just like a missing one.
 */
const visible = (color: paper.Color | undefined | null): string | null =>
  color && color.alpha > 0 ? color.toCSS(false) : null;

/**
 * Gives one item the wanted type and answers whether it changed. Existing stops keep their
 * colours; a solid colour becomes the first stop, and the second is derived from it.
 */
function setGradientType(item: paper.Item, key: 'fillColor' | 'strokeColor', type: GradientType): boolean {
  const color = item[key] as paper.Color | null;
  const stops = color?.gradient?.stops;
  let first = visible(stops ? stops[0]?.color : color);
  let second = stops?.[1] ? visible(stops[1].color) : deriveSecondaryColor(first);
  // Solid keeps the first stop, or no colour if that stop is invisible. An item without stops is
  // solid already and counts as unchanged.
  if (type === 'SOLID') {
    if (stops) item[key] = first ? new paper.Color(first) : null;
    return Boolean(stops);
  }
  // An outline of width 0 cannot be seen, so whatever gradient it holds is treated as absent.
  const isThin = key === 'strokeColor' && !item.strokeWidth;
  const hasGradient = stops && !isThin;
  // Without a colour, or with an outline of width 0, the item gets black to white as a visible
  // start, provided that a first or second colour was found or derived. An outline also needs
  // width 1 to show it.
  if (!hasGradient && (!color || (stops && !first) || isThin) && (first || second)) {
    if (key === 'strokeColor') item.strokeWidth = 1;
    [first, second] = ['black', 'white'];
  }
  if (hasGradient && kindOf(color!) === type) return false;
  item[key] = buildGradientColor(
    first ?? toTransparent(second!),
    second ?? toTransparent(first!),
    type,
    item.bounds,
    null,
    item.strokeWidth
  );
  return true;
}

/**
 * Tells the kind from the line between the ends: (0, 5) to (10, 5) is horizontal. A slanted one,
 * such as (0, 0) to (10, 10), gives null, which equals no type, so `setGradientType` builds it
 * anew.
 */
function kindOf(color: paper.Color): GradientType | null {
  if (color.gradient!.radial) return 'RADIAL';
  const {origin, destination} = endsOf(color);
  const {x, y} = destination.subtract(origin);
  return Math.abs(y) < 1e-8 ? 'HORIZONTAL' : Math.abs(x) < 1e-8 ? 'VERTICAL' : null;
}

/** Exchanges the two colours of gradients. */
export function swapColors(editor: Editor, style: StyleName): boolean {
  const {state} = editor;
  const selected = getSelectedDrawnItems();
  // With nothing selected, only the colours in the state change places, and the answer is false
  // because no item changed.
  if (!selected.length) {
    const {primary, secondary} = readStyle(style)(state);
    const [setFirst, setSecond] = styles[style].setColor;
    editor.dispatch(setSecond(normalize(primary)));
    editor.dispatch(setFirst(normalize(secondary)));
    return false;
  }
  const key = isOnOutline(style, state) ? 'strokeColor' : 'fillColor';
  // The set matters here: an item swapped twice would be back where it started.
  const targets = new Set(getStyleTargets(state.textEditTarget).map(getStyledItem));
  const changed = [...targets].filter(item => !isCompoundPathChild(item) && swapStops(item, key)).length > 0;
  editor.setSelectedItems();
  return changed;
}

function swapStops(item: paper.Item, key: 'fillColor' | 'strokeColor'): boolean {
  const color = item[key] as paper.Color | null;
  const stops = color?.gradient?.stops.map(stop => stop.color);
  // A solid colour has no stops, and equal stops would look the same after the swap; both count as
  // unchanged.
  if (stops?.length !== 2 || stops[0].equals(stops[1])) return false;
  item[key] = withStops(color!, [stops[1], stops[0]]);
  return true;
}

/**
 * Null and the mark for mixed colours are not colours that could be converted, so they pass
 * through.
 */
const normalize = (color: ColorValue): ColorValue => (color === null || color === MIXED ? color : toHex(color));

/** An outline that appears gets a colour with its width. */
export function changeOutlineWidth(editor: Editor, width: number): void {
  const {textEditTarget, color, format} = editor.state;
  let changed = setSelectionStrokeWidth(width, textEditTarget);
  // Runs only when the outline had no width and now gets one; going from 2 to 5 touches no
  // colours.
  if (!color.strokeWidth && width > 0) {
    const {strokeColor, strokeColor2, strokeGradientType} = readSelectionColors(
      getSelectedDrawnItems(),
      isBitmap(format)
    );
    const isSolid = !strokeGradientType || strokeGradientType === 'SOLID';
    // A second colour counts only in a gradient. If no colour is left by that rule, the outline
    // becomes solid black, in the items and in the state.
    if (!strokeColor && (!strokeColor2 || isSolid)) {
      changed = setSelectionColor('#000', 0, true, true, textEditTarget) || changed;
      editor.dispatch(actions.changeStrokeGradientType('SOLID'));
      editor.dispatch(actions.changeStrokeColor('#000'));
    } else if (strokeColor !== MIXED) {
      // The items have a colour already, so the state takes over theirs. When the first colours
      // are mixed, the state keeps what it had.
      editor.dispatch(actions.changeStrokeGradientType(strokeGradientType ?? 'SOLID'));
      editor.dispatch(actions.changeStrokeColor(strokeColor ?? null));
      editor.dispatch(actions.changeStrokeColor2(strokeColor2 ?? null));
    }
  }
  editor.dispatch(actions.changeStrokeWidth(width));
  if (changed) editor.onUpdateImage();
}
