/*
 * Builds the action objects that change the paint state. Most creators come from two helpers: one
 * for actions that carry nothing but their type, one for actions that carry a single argument
 * under a chosen field name. The others are written out because they carry several fields,
 * normalise an id or copy a matrix. No range is checked here; that is left to the reducers, which
 * find their rule by the action's type and read the field by name. Type and field must therefore
 * agree with the reducer that reads them.
 */
import type {CostumeFormat} from './formats';
import type {Mode} from './modes';
import type {
  ColorModal,
  ColorValue,
  CustomFont,
  EyeDropperState,
  GradientType,
  TextAlignment,
  ThemeChoice,
  UndoEntry,
  UndoState
} from './types';

/** Addons send these too, so their types and fields stay as they are. */
export interface PaintAction {
  /**
   * The prefix is required: `rules` strips it to look up the rule, and an action without it leaves
   * the state alone.
   */
  readonly type: `scratch-paint/${string}`;
  readonly [field: string]: unknown;
}

const plain = (type: string) => (): PaintAction => ({type: `scratch-paint/${type}`});
/** A creator that puts its one argument into the field. */
const value =
  <V>() =>
  (type: string, field: string) =>
  (argument: V): PaintAction => ({type: `scratch-paint/${type}`, [field]: argument});
/**
 * The empty call fixes only the type of the argument. Action type and field follow in a second
 * call, so one typed helper serves many creators.
 */
const size = value<number>();
const color = value<ColorValue>();
const gradient = value<GradientType>();

/**
 * For example, `changeMode('BRUSH')` gives `{type: 'scratch-paint/modes/CHANGE_MODE', mode:
 * 'BRUSH'}`.
 */
export const changeMode = value<Mode>()('modes/CHANGE_MODE', 'mode');
export const toggleRoundedRectMode = value<boolean>()('addon-util/TOGGLE_ROUNDED_RECT_MODE', 'enabled');
export const changeBitBrushSize = size('brush-mode/CHANGE_BIT_BRUSH_SIZE', 'brushSize');
export const changeBrushSize = size('brush-mode/CHANGE_BRUSH_SIZE', 'brushSize');
export const changeSimplifySize = size('brush-mode/CHANGE_SIMPLIFY_SIZE', 'simplifySize');
export const changeBrushType = value<string>()('brush-mode/CHANGE_BRUSH_TYPE', 'brush');
export const changeBitEraserSize = size('eraser-mode/CHANGE_BIT_ERASER_SIZE', 'eraserSize');
/**
 * The field is `brushSize`, unlike the bitmap eraser's `eraserSize`, because the `eraserMode` rule
 * reads that name. Under another name the rule would find undefined and refuse the action.
 */
export const changeEraserSize = size('eraser-mode/CHANGE_ERASER_SIZE', 'brushSize');
export const changeEraserSimplifySize = size('eraser-mode/CHANGE_ERASER_SIMPLIFY_SIZE', 'simplifySize');
export const changeRoundedCornerSize = size('rect-mode/CHANGE_ROUNDED_CORNER_SIZE', 'roundedCornerSize');
/**
 * Ends like the action for plain rectangles; only the area before the slash keeps the two corner
 * sizes apart.
 */
export const changeRoundedRectCornerSize = size('rounded-rect-mode/CHANGE_ROUNDED_CORNER_SIZE', 'roundedCornerSize');
export const changeTriangleSideCount = size('triangle-mode/CHANGE_TRIANGLE_SIDE_COUNT', 'trianglePolyCount');
export const changeTrianglePointCount = size('triangle-mode/CHANGE_TRIANGLE_POINT_COUNT', 'trianglePointCount');
export const changeShape = value<string>()('sussy-mode/CHANGE_SUSSY_CURRENTLY_SELECTED_SHAPE', 'shape');
export const setShapesFilled = value<boolean>()('fill-bitmap-shapes/SET_FILLED', 'filled');
export const changePenSimplifySize = size('pen-mode/CHANGE_PEN_SIMPLIFY_SIZE', 'simplifySize');

/**
 * `previousMode` is the name in the action only; the state keeps the same value as `previousTool`.
 * The cursor slice listens to this action as well and hides the pointer.
 */
export const activateEyeDropper = (
  previousMode: EyeDropperState['previousTool'],
  callback: EyeDropperState['callback']
): PaintAction => ({type: 'scratch-paint/eye-dropper/ACTIVATE_COLOR_PICKER', callback, previousMode});
export const deactivateEyeDropper = plain('eye-dropper/DEACTIVATE_COLOR_PICKER');
export const changeFillColor = color('fill-style/CHANGE_FILL_COLOR', 'color');
export const changeFillColor2 = color('fill-style/CHANGE_FILL_COLOR_2', 'color');
export const changeFillGradientType = gradient('fill-style/CHANGE_FILL_GRADIENT_TYPE', 'gradientType');
export const clearFillGradient = plain('fill-style/CLEAR_FILL_GRADIENT');
export const changeStrokeColor = color('stroke-style/CHANGE_STROKE_COLOR', 'color');
export const changeStrokeColor2 = color('stroke-style/CHANGE_STROKE_COLOR_2', 'color');
export const changeStrokeGradientType = gradient('stroke-style/CHANGE_STROKE_GRADIENT_TYPE', 'gradientType');
export const clearStrokeGradient = plain('stroke-style/CLEAR_STROKE_GRADIENT');
/**
 * A width of 0 or less also removes both outline colours, so a later wider outline needs its
 * colour set again.
 */
export const changeStrokeWidth = size('stroke-width/CHANGE_STROKE_WIDTH', 'strokeWidth');
export const changeColorIndex = value<0 | 1>()('color-index/CHANGE_COLOR_INDEX', 'index');
export const openModal = value<ColorModal>()('modals/OPEN_MODAL', 'modal');
/**
 * The argument has no effect on the result: the reducer closes both modals whichever is named.
 */
export const closeModal = value<ColorModal>()('modals/CLOSE_MODAL', 'modal');

/**
 * An empty list is refused, so this cannot clear the clipboard. A list that is accepted also sets
 * the paste offset to 1.
 */
export const setClipboard = value<readonly unknown[]>()('clipboard/SET', 'clipboardItems');
export const incrementPasteOffset = plain('clipboard/INCREMENT_PASTE_OFFSET');
export const clearPasteOffset = plain('clipboard/CLEAR_PASTE_OFFSET');

export const changeFont = value<string>()('fonts/CHANGE_FONT', 'font');
export const setCustomFonts = value<readonly CustomFont[]>()('zp/custom-fonts/SET_CUSTOM_FONTS', 'fonts');
export const setTextAlignment = value<TextAlignment>()('text-alignment/SET_TEXT_ALIGNMENT', 'alignment');
export const changeTextEditTarget = (id?: number | null): PaintAction => ({
  type: 'scratch-paint/text-tool/CHANGE_TEXT_EDIT_TARGET',
  textEditTargetId: id || null
});

export const changeFormat = value<CostumeFormat>()('formats/CHANGE_FORMAT', 'format');
/**
 * Several slices read this one action: besides the selection itself, the colours, the outline
 * width, the bitmap brush size and the filled setting follow the items. Without `bitmapMode` the
 * items are read as vector items.
 */
export const changeSelectedItems = (selectedItems: readonly paper.Item[], bitmapMode?: boolean): PaintAction => ({
  type: 'scratch-paint/select/CHANGE_SELECTED_ITEMS',
  selectedItems,
  bitmapMode
});
export const redrawSelectionBox = plain('select/REDRAW_SELECTION_BOX');
export const changeHovered = value<number | null>()('hover/CHANGE_HOVERED', 'hoveredItemId');
export const changeCursor = value<string>()('cursor/CHANGE_CURSOR', 'cursorString');
export const setLayout = value<'ltr' | 'rtl'>()('layout/SET_LAYOUT', 'layout');
export const setTheme = value<ThemeChoice>()('theme/SET_THEME', 'theme');

/**
 * The `format` slice reads the format from this action too, so the drawing's format changes
 * together with the step. Without a format it stays as it is.
 */
export const undo = value<CostumeFormat>()('undo/UNDO', 'format');
export const redo = value<CostumeFormat>()('undo/REDO', 'format');
export const takeSnapshot = value<UndoEntry>()('undo/SNAPSHOT', 'snapshot');
export const clearUndo = plain('undo/CLEAR');
/** For steps that stay, but show something else. */
export const changeUndo = value<UndoState>()('undo/CHANGE', 'undo');

/** A copy, since the view changes its own matrix. */
export const updateViewBounds = (matrix: paper.Matrix): PaintAction => ({
  type: 'scratch-paint/view/UPDATE_VIEW_BOUNDS',
  viewBounds: matrix.clone()
});
/**
 * Must come before `saveZoomLevel`, which files its matrix under the id that is current at that
 * moment.
 */
export const setZoomLevelId = value<string>()('zoom-levels/SET_ZOOM_LEVEL_ID', 'zoomLevelId');
export const saveZoomLevel = (matrix: paper.Matrix): PaintAction => ({
  type: 'scratch-paint/zoom-levels/SAVE_ZOOM_LEVEL',
  zoomLevel: matrix.clone()
});
/**
 * Drops the current id along with the matrices, so an id has to be set again before the next save.
 */
export const resetZoomLevels = plain('zoom-levels/RESET_ZOOM_LEVELS');
