/*
 * Computes the `color` slice: fill, outline, outline width and eye dropper. One factory builds the
 * reducers for fills and for outlines, which differ only in their action names, default colour and
 * the selection fields they read. The outline's reducer is wrapped so that a width of 0 also takes
 * its colours away. Colours change through direct actions and also when the selection changes, as
 * the style of the new items is read into the state. The parts are then joined into one object,
 * which is replaced only when one of them is.
 */
import {
  DEFAULT_FILL,
  DEFAULT_OUTLINE,
  hasColors,
  isValidColor,
  readSelectionColors,
  type SelectionColors
} from '../drawing/style';
import {checked, number, rules, type Reducer} from './rules';
import {GradientType, MIXED, type ColorState, type EyeDropperState, type PaintState} from './types';

/**
 * Tests own keys only, so an inherited name such as `toString` is no gradient type, and neither is
 * null.
 */
export const isGradientType = (value: unknown): boolean => Object.hasOwn(GradientType, value as string);
export const gradientWarning = 'Gradient type does not exist: ';

interface ColorStyleKeys {
  readonly area: 'fill-style' | 'stroke-style';
  readonly name: 'FILL' | 'STROKE';
  readonly defaultColor: string;
  /** What the selection reports for this style. */
  readonly selectionPrimaryColorKey: 'fillColor' | 'strokeColor';
  readonly selectionSecondaryColorKey: 'fillColor2' | 'strokeColor2';
  readonly selectionGradientTypeKey: 'fillGradientType' | 'strokeGradientType';
}

/**
 * The action names are put together from the keys: `fill-style` and `FILL` give
 * `fill-style/CHANGE_FILL_COLOR_2` for the second colour. They have to match the creators' types
 * exactly, as a name without a rule is ignored silently.
 */
export function createColorStyleReducer(keys: ColorStyleKeys): Reducer<ColorState> {
  const {area, name, defaultColor} = keys;
  // An invalid colour leaves the state without a warning, unlike an unknown gradient type, which
  // is logged.
  const color =
    (field: 'primary' | 'secondary') =>
    (state: ColorState, action: any): ColorState =>
      isValidColor(action.color) ? {...state, [field]: action.color} : state;
  return rules<ColorState>(
    {primary: defaultColor, secondary: null, gradientType: 'SOLID'},
    {
      [`${area}/CHANGE_${name}_COLOR`]: color('primary'),
      [`${area}/CHANGE_${name}_COLOR_2`]: color('secondary'),
      [`${area}/CHANGE_${name}_GRADIENT_TYPE`]: checked(
        'gradientType',
        isGradientType,
        gradientWarning,
        (state, gradientType) => ({...state, gradientType})
      ),
      [`${area}/CLEAR_${name}_GRADIENT`]: state => ({...state, secondary: null, gradientType: 'SOLID'}),
      'select/CHANGE_SELECTED_ITEMS': (state, {selectedItems, bitmapMode}) => {
        // Items without colours, or no items, keep the current style for what is drawn next.
        if (!hasColors(selectedItems)) return state;
        const read = readSelectionColors(selectedItems, Boolean(bitmapMode)) as Required<SelectionColors>;
        // The defaults apply only to undefined, that is, to what the selection does not report. A
        // null is taken over, since it means no colour.
        const {
          [keys.selectionPrimaryColorKey]: primary = state.primary,
          [keys.selectionSecondaryColorKey]: secondary = state.secondary,
          [keys.selectionGradientTypeKey]: gradientType = state.gradientType
        } = read;
        // The second colour waits for the next gradient.
        const isUnused = gradientType === 'SOLID' && secondary !== MIXED;
        // With '#0000ff' stored as second colour, selecting a solid item leaves '#0000ff' in
        // place, while `MIXED` replaces it.
        return {primary, gradientType, secondary: isUnused ? state.secondary : secondary};
      }
    }
  );
}

const fillColor = createColorStyleReducer({
  area: 'fill-style',
  name: 'FILL',
  defaultColor: DEFAULT_FILL,
  selectionPrimaryColorKey: 'fillColor',
  selectionSecondaryColorKey: 'fillColor2',
  selectionGradientTypeKey: 'fillGradientType'
});

/**
 * Not used directly for the slice: `strokeColor` wraps it to handle the width as well.
 */
const outlineColor = createColorStyleReducer({
  area: 'stroke-style',
  name: 'STROKE',
  defaultColor: DEFAULT_OUTLINE,
  selectionPrimaryColorKey: 'strokeColor',
  selectionSecondaryColorKey: 'strokeColor2',
  selectionGradientTypeKey: 'strokeGradientType'
});

/** An outline of no width has no colour either. */
const strokeColor: Reducer<ColorState> = (state, action) => {
  // Clamps like the `strokeWidth` rule, so -3 and null count as 0 here, too. An undefined width
  // becomes NaN and clears nothing, just as that rule refuses it.
  const isCleared =
    action.type === 'scratch-paint/stroke-width/CHANGE_STROKE_WIDTH' && Math.max(0, action.strokeWidth) === 0;
  // Without a state the inner reducer has to run, because it supplies the defaults. The gradient
  // type survives the clearing.
  return state && isCleared ? {...state, primary: null, secondary: null} : outlineColor(state, action);
};

/**
 * One shared object, so deactivating an eye dropper that is already off changes nothing.
 */
const noEyeDropper: EyeDropperState = {active: false, callback: () => {}, previousTool: null};

const eyeDropper = rules<EyeDropperState>(noEyeDropper, {
  'eye-dropper/ACTIVATE_COLOR_PICKER': (_, {callback, previousMode}) => ({
    active: true,
    callback,
    previousTool: previousMode
  }),
  'eye-dropper/DEACTIVATE_COLOR_PICKER': () => noEyeDropper
});

/**
 * Kept between 0 and 100: 250 becomes 100 and -5 becomes 0. A selection in bitmap mode leaves the
 * width alone; otherwise the result can be null, when the items' widths differ.
 */
const strokeWidth = rules<number | null>(4, {
  'stroke-width/CHANGE_STROKE_WIDTH': number('strokeWidth', 'Invalid brush size: ', (_, width) =>
    Math.min(100, Math.max(0, width))
  ),
  'select/CHANGE_SELECTED_ITEMS': (state, {selectedItems, bitmapMode}) =>
    bitmapMode || !hasColors(selectedItems) ? state : readSelectionColors(selectedItems, false).strokeWidth!
});

export const color: Reducer<PaintState['color']> = (state, action) => {
  const next = {
    eyeDropper: eyeDropper(state?.eyeDropper, action),
    fillColor: fillColor(state?.fillColor, action),
    strokeColor: strokeColor(state?.strokeColor, action),
    strokeWidth: strokeWidth(state?.strokeWidth, action)
  };
  // Returning the old object when no part changed lets the root reducer, which compares by
  // identity, see that nothing happened.
  return state && (Object.keys(next) as (keyof typeof next)[]).every(key => next[key] === state[key]) ? state : next;
};
