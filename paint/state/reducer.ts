/*
 * Computes the whole paint state from the previous one and an action. Each field of the state has
 * its own reducer, mostly a table of rules that check, clamp or convert one field of the action.
 * The root function passes every action to all of them, so one action, such as a changed
 * selection, can update several fields at once. A slice sees only its own part of the state, never
 * another's, and whatever it needs beyond that must be in the action. Unchanged parts keep their
 * identity, and so does the whole state if no part changed.
 */
import {readSelectionColors} from '../drawing/style';
import {paper} from '../graphics';
import {color, gradientWarning, isGradientType} from './colors';
import {formats, type CostumeFormat} from './formats';
import {isMode, type Mode} from './modes';
import {checked, number, refuse, rules, type Reducer} from './rules';
import {Cursors, type PaintState} from './types';
import {undo} from './undo';

/**
 * Ignores the old state and returns the clamped number itself, so it suits only slices that are a
 * bare number. With `atLeast(1)`, 0 becomes 1.
 */
const atLeast = (least: number) => (_: unknown, value: number) => Math.max(least, value);
const isIdOrNull = (value: unknown) => value === null || typeof value === 'number';

/**
 * Selecting an item in bitmap mode takes over its thickness. If there is no item, or its thickness
 * is missing or 0, the chain ends in a falsy value and the old size stays.
 */
const bitBrushSize = rules<number>(10, {
  'brush-mode/CHANGE_BIT_BRUSH_SIZE': number('brushSize', 'Invalid brush size: ', atLeast(1)),
  'select/CHANGE_SELECTED_ITEMS': (state, {selectedItems, bitmapMode}) =>
    (bitmapMode && selectedItems?.length && readSelectionColors(selectedItems, true).thickness) || state
});

const bitEraserSize = rules<number>(40, {
  'eraser-mode/CHANGE_BIT_ERASER_SIZE': number('eraserSize', 'Invalid eraser size: ', atLeast(1))
});

/**
 * A brush needs a size of at least 1, whereas `simplifySize` may go down to 0. The brush type is
 * only turned into a string and not compared with a list.
 */
const brushMode = rules<PaintState['brushMode']>(
  {brushSize: 10, simplifySize: 10, brushType: 'CIRCLE'},
  {
    'brush-mode/CHANGE_BRUSH_SIZE': number('brushSize', 'Invalid brush size: ', (state, size) => ({
      ...state,
      brushSize: Math.max(1, size)
    })),
    'brush-mode/CHANGE_SIMPLIFY_SIZE': number('simplifySize', 'Invalid simplify setting: ', (state, size) => ({
      ...state,
      simplifySize: Math.max(0, size)
    })),
    'brush-mode/CHANGE_BRUSH_TYPE': (state, {brush}) => ({...state, brushType: String(brush)})
  }
);

const eraserMode = rules<PaintState['eraserMode']>(
  {brushSize: 40, simplifySize: 10},
  {
    'eraser-mode/CHANGE_ERASER_SIZE': number('brushSize', 'Invalid brush size: ', (state, size) => ({
      ...state,
      brushSize: Math.max(1, size)
    })),
    'eraser-mode/CHANGE_ERASER_SIMPLIFY_SIZE': number('simplifySize', 'Invalid simplify setting: ', (state, size) => ({
      ...state,
      simplifySize: Math.max(0, size)
    }))
  }
);

/**
 * Builds a separate reducer for each area, so plain and rounded rectangles remember their own
 * corner size. Negative sizes become 0 and fractions are cut off: 7.9 is stored as 7.
 */
const cornerSize = (area: string) =>
  rules<PaintState['rectMode']>(
    {roundedCornerSize: 0},
    {
      [`${area}/CHANGE_ROUNDED_CORNER_SIZE`]: number(
        'roundedCornerSize',
        'Invalid rounded corner size: ',
        (_, size) => ({roundedCornerSize: Math.floor(Math.max(0, size))})
      )
    }
  );

/**
 * The side count is a whole number from 3 up, so 5.8 gives 5 and 2 gives 3. The spike ratio keeps
 * its fraction and stops at 0.01, which keeps it above zero.
 */
const triangleMode = rules<PaintState['triangleMode']>(
  {trianglePolyCount: 3, trianglePointCount: 1},
  {
    'triangle-mode/CHANGE_TRIANGLE_SIDE_COUNT': number('trianglePolyCount', 'Invalid side count: ', (state, count) => ({
      ...state,
      trianglePolyCount: Math.floor(Math.max(3, count))
    })),
    'triangle-mode/CHANGE_TRIANGLE_POINT_COUNT': number(
      'trianglePointCount',
      'Invalid spike ratio: ',
      (state, ratio) => ({...state, trianglePointCount: Math.max(0.01, ratio)})
    )
  }
);

/**
 * Selecting a bitmap shape sets this to match the shape: an outline width of 0 means filled.
 * Looking at the first item is enough, as the selection slice accepts no more than one item in
 * bitmap mode.
 */
const fillBitmapShapes = rules<boolean>(true, {
  'fill-bitmap-shapes/SET_FILLED': (_, {filled}) => filled,
  'select/CHANGE_SELECTED_ITEMS': (state, {selectedItems, bitmapMode}) =>
    bitmapMode && selectedItems?.[0] instanceof paper.Shape ? selectedItems[0].strokeWidth === 0 : state
});

/**
 * A solid fill has only one colour to edit, so choosing `SOLID` moves the index from 1 back to 0,
 * while other types keep it. Clearing the gradient or selecting items has no rule here, so this
 * type can differ from the one in `color.fillColor`.
 */
const fillMode = rules<PaintState['fillMode']>(
  {gradientType: null, colorIndex: 0},
  {
    'fill-style/CHANGE_FILL_GRADIENT_TYPE': checked(
      'gradientType',
      isGradientType,
      gradientWarning,
      (state, gradientType) => ({gradientType, colorIndex: gradientType === 'SOLID' ? 0 : state.colorIndex})
    ),
    'color-index/CHANGE_COLOR_INDEX': checked(
      'index',
      index => index === 0 || index === 1,
      'Invalid color index: ',
      (state, colorIndex) => ({...state, colorIndex})
    )
  }
);

/**
 * The offset starts at 1 with new contents and grows by one with each increment, so two increments
 * give 3. Clearing resets the offset but keeps the items.
 */
const clipboard = rules<PaintState['clipboard']>(
  {items: [], pasteOffset: 0},
  {
    'clipboard/SET': (state, {clipboardItems}) =>
      Array.isArray(clipboardItems) && clipboardItems.length
        ? {items: clipboardItems, pasteOffset: 1}
        : refuse(state, 'Invalid clipboard item format'),
    'clipboard/INCREMENT_PASTE_OFFSET': state => ({...state, pasteOffset: state.pasteOffset + 1}),
    'clipboard/CLEAR_PASTE_OFFSET': state => ({...state, pasteOffset: 0})
  }
);

const cursor = rules<string>(Cursors.DEFAULT, {
  'cursor/CHANGE_CURSOR': (state, {cursorString}) => {
    // Checked apart from unknown strings, because here the old cursor stays.
    if (cursorString === undefined) return refuse(state, "Cursor should not be set to undefined. Use 'default'.");
    // A value that is not listed is logged but still stored: `refuse` returns its first argument,
    // which here is the new cursor and not the state.
    return Object.values(Cursors).includes(cursorString)
      ? cursorString
      : refuse(cursorString, 'Cursor should be a valid cursor string. Got: ' + cursorString);
  },
  'eye-dropper/ACTIVATE_COLOR_PICKER': () => Cursors.NONE,
  'eye-dropper/DEACTIVATE_COLOR_PICKER': () => Cursors.DEFAULT
});

/**
 * A missing format keeps the state without a warning, so undo and redo may come without one. An
 * unknown format is logged.
 */
const setFormat = (state: CostumeFormat | null, {format: next}: {format?: CostumeFormat}): CostumeFormat | null =>
  !next ? state : formats.includes(next) ? next : refuse(state, 'Format does not exist: ' + next);
/**
 * Stays null until the first action that brings a format.
 */
const format = rules<CostumeFormat | null>(null, {
  'formats/CHANGE_FORMAT': setFormat,
  'undo/UNDO': setFormat,
  'undo/REDO': setFormat
});

/**
 * Opening starts from this object, so at most one modal is open at a time. Closing returns the
 * object itself, so closing twice changes nothing.
 */
const noModals = {fillColor: false, strokeColor: false};
const modals = rules<PaintState['modals']>(noModals, {
  'modals/OPEN_MODAL': (_, {modal}) => ({...noModals, [modal]: true}),
  'modals/CLOSE_MODAL': () => noModals
});

/**
 * Makes a slice that holds an item's id, or null for none. `type` and `field` are computed keys:
 * for the hovered item, the rule `hover/CHANGE_HOVERED` reads `hoveredItemId`.
 */
const idField = (type: string, field: string, name: string) =>
  rules<number | null>(null, {
    [type]: (state, {[field]: id}) =>
      id === undefined
        ? refuse(state, `${name} should not be set to undefined. Use null.`)
        : isIdOrNull(id)
          ? id
          : refuse(state, `${name} should be an item ID number. Got: ` + id)
  });

/**
 * Redrawing copies the array, because only a new identity shows up as a change when the items are
 * the same. An empty selection has no box to redraw and stays as it is.
 */
const selectedItems = rules<readonly paper.Item[]>([], {
  'select/REDRAW_SELECTION_BOX': state => (state.length ? [...state] : state),
  'select/CHANGE_SELECTED_ITEMS': (state, {selectedItems: items, bitmapMode}) => {
    // The array is stored as it was given, without a copy. Changing it in place later would alter
    // the state without anyone noticing, so pass a new one.
    if (!Array.isArray(items)) return refuse(state, 'No selected items or wrong format provided: ', items);
    if (bitmapMode && items.length > 1)
      return refuse(state, 'Multiselect should not be possible in bitmap mode: ', items);
    // Replacing one empty selection with another keeps the old array, so it does not count as a
    // change.
    return items.length || state.length ? items : state;
  }
});

/**
 * Starts with the identity matrix. The test needs a real paper matrix, so a plain object with the
 * same numbers is refused.
 */
const viewBounds = rules<paper.Matrix>(new paper.Matrix(), {
  'view/UPDATE_VIEW_BOUNDS': checked(
    'viewBounds',
    value => value instanceof paper.Matrix,
    'View bounds should be a matrix. Got: '
  )
});

/**
 * The current id lives in the same object as the matrices, which is why `currentZoomLevelId`
 * cannot be an id: saving would overwrite the id with a matrix. After setting 'a' and saving, the
 * state is `{currentZoomLevelId: 'a', a: matrix}`.
 */
const zoomLevels = rules<PaintState['zoomLevels']>(
  {},
  {
    'zoom-levels/SET_ZOOM_LEVEL_ID': checked(
      'zoomLevelId',
      id => id !== 'currentZoomLevelId',
      'currentZoomLevelId is an invalid string for zoomLevel',
      (state, id) => ({...state, currentZoomLevelId: id})
    ),
    'zoom-levels/SAVE_ZOOM_LEVEL': (state, {zoomLevel}) => ({...state, [state.currentZoomLevelId]: zoomLevel}),
    'zoom-levels/RESET_ZOOM_LEVELS': () => ({})
  }
);

/**
 * The mapped type demands a reducer for each field of `PaintState`, so a new field does not
 * compile until it has one here. An empty font keeps the old font, whereas an empty theme falls
 * back to 'default'.
 */
const slices: {[K in keyof PaintState]: Reducer<PaintState[K]>} = {
  mode: rules<Mode>('SELECT', {'modes/CHANGE_MODE': checked('mode', isMode, 'Mode does not exist: ')}),
  addonUtil: rules<PaintState['addonUtil']>(
    {showRoundedRectMode: true},
    {
      'addon-util/TOGGLE_ROUNDED_RECT_MODE': (_, {enabled}) => ({showRoundedRectMode: enabled === true})
    }
  ),
  bitBrushSize,
  bitEraserSize,
  brushMode,
  color,
  clipboard,
  cursor,
  customFonts: rules<PaintState['customFonts']>([], {'zp/custom-fonts/SET_CUSTOM_FONTS': (_, {fonts}) => fonts}),
  eraserMode,
  rectMode: cornerSize('rect-mode'),
  roundedRectMode: cornerSize('rounded-rect-mode'),
  triangleMode,
  sussyMode: rules(
    {shape: 'smile'},
    {
      'sussy-mode/CHANGE_SUSSY_CURRENTLY_SELECTED_SHAPE': checked(
        'shape',
        shape => typeof shape === 'string',
        'Invalid shape: ',
        (_, shape) => ({shape})
      )
    }
  ),
  fillBitmapShapes,
  fillMode,
  font: rules('Sans Serif', {'fonts/CHANGE_FONT': (state, {font}) => font || state}),
  format,
  hoveredItemId: idField('hover/CHANGE_HOVERED', 'hoveredItemId', 'Hovered item'),
  layout: rules<PaintState['layout']>(
    {rtl: false},
    {
      'layout/SET_LAYOUT': checked(
        'layout',
        layout => layout === 'ltr' || layout === 'rtl',
        'Unrecognized layout provided: ',
        (_, layout) => ({rtl: layout === 'rtl'})
      )
    }
  ),
  modals,
  penMode: rules(
    {simplifySize: 2},
    {
      'pen-mode/CHANGE_PEN_SIMPLIFY_SIZE': number('simplifySize', 'Invalid simplify setting: ', (_, size) => ({
        simplifySize: Math.max(0, size)
      }))
    }
  ),
  selectedItems,
  textAlignment: rules<PaintState['textAlignment']>(
    {alignment: 'left'},
    {
      'text-alignment/SET_TEXT_ALIGNMENT': checked(
        'alignment',
        value => ['left', 'center', 'right'].includes(value),
        'Invalid text alignment: ',
        (_, alignment) => ({alignment})
      )
    }
  ),
  textEditTarget: idField('text-tool/CHANGE_TEXT_EDIT_TARGET', 'textEditTargetId', 'Text edit target'),
  theme: rules<PaintState['theme']>('default', {'theme/SET_THEME': (_, {theme}) => theme || 'default'}),
  undo,
  viewBounds,
  zoomLevels
};
const keys = Object.keys(slices) as (keyof PaintState)[];

/** The slice `scratchPaint`. An invalid value is logged and leaves the state as it was. */
export function ScratchPaintReducer(state: Partial<PaintState> | undefined, action: {type: string}): PaintState {
  const next: Partial<Record<keyof PaintState, unknown>> = {};
  // Without a previous state the result is always the new object, filled with the slices' initial
  // values.
  let isSame = Boolean(state);
  for (const key of keys) {
    next[key] = (slices[key] as Reducer<unknown>)(state?.[key], action);
    // Once false, this skips the comparison, and with it the access to a state that may be
    // undefined. The line before still runs for each key, so no slice is left out.
    isSame &&= next[key] === state![key];
  }
  // A new state holds only the keys of `slices`; other keys of the old one are not carried over.
  return isSame ? (state as PaintState) : (next as unknown as PaintState);
}
