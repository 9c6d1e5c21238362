import {DEFAULT_FILL, DEFAULT_OUTLINE, deriveSecondaryColor} from '../drawing/style';
import type {Editor} from '../editor';
import * as actions from '../state/actions';
import {MIXED, type ColorState} from '../state/types';

/** What a tool makes of colours that it cannot draw with, when it starts. */

const isVisible = ({primary, secondary, gradientType}: ColorState): boolean =>
  primary !== MIXED && (primary !== null || (gradientType !== 'SOLID' && secondary !== null));

/** For tools that draw with one colour. */
export function ensureFill(editor: Editor): void {
  const {primary} = editor.state.color.fillColor;
  if (primary === null || primary === MIXED) editor.dispatch(actions.changeFillColor(DEFAULT_FILL));
}

/** For tools that fill. They go on with the kind of gradient that was last chosen for filling. */
export function ensureFillGradient(editor: Editor): void {
  const {fillMode, color} = editor.state;
  const {primary, secondary, gradientType} = color.fillColor;
  const next = fillMode.gradientType ?? gradientType;
  if (primary === MIXED) editor.dispatch(actions.changeFillColor(DEFAULT_FILL));
  if (secondary === MIXED || (next !== gradientType && gradientType === 'SOLID')) {
    editor.dispatch(actions.changeFillColor2(deriveSecondaryColor(editor.state.color.fillColor.primary)));
  }
  if (next !== gradientType) editor.dispatch(actions.changeFillGradientType(next));
}

/** For tools that draw lines. */
export function ensureOutline(editor: Editor): void {
  dropMixedGradients(editor);
  if (!isVisible(editor.state.color.strokeColor)) editor.dispatch(actions.changeStrokeColor(DEFAULT_OUTLINE));
  if (!editor.state.color.strokeWidth) editor.dispatch(actions.changeStrokeWidth(1));
}

/** For tools that draw shapes. One of fill and outline is enough; what is mixed becomes none. */
export function ensureFillOrOutline(editor: Editor): void {
  dropMixedGradients(editor);
  const {fillColor, strokeColor, strokeWidth} = editor.state.color;
  const hasFill = isVisible(fillColor);
  const hasOutline = Boolean(strokeWidth) && isVisible(strokeColor);
  if (!hasFill) {
    editor.dispatch(actions.changeFillColor(hasOutline ? null : DEFAULT_FILL));
    editor.dispatch(actions.clearFillGradient());
  }
  if (!hasOutline) {
    editor.dispatch(actions.changeStrokeColor(null));
    editor.dispatch(actions.clearStrokeGradient());
  }
}

function dropMixedGradients(editor: Editor): void {
  const {fillColor, strokeColor} = editor.state.color;
  if (fillColor.secondary === MIXED) editor.dispatch(actions.clearFillGradient());
  if (strokeColor.secondary === MIXED) editor.dispatch(actions.clearStrokeGradient());
}
