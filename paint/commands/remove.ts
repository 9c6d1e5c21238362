import {
  getSelectedDrawnItems,
  getSelectedPoints,
  getSelectedTopItems,
  removeItemsAndReport,
  selectAllPoints,
  selectEverything
} from '../drawing/selection';
import {liftAllPixels} from '../drawing/lift';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import {isBitmap} from '../state/formats';

/** Removes what is selected: items, or when reshaping, points. false when nothing was. */
export function removeSelection(editor: Editor): boolean {
  const isReshaping = editor.state.mode === 'RESHAPE';
  const points = isReshaping ? getSelectedPoints() : [];
  if (points.length) removePoints(points);
  else if (!removeItemsAndReport(isReshaping ? getSelectedDrawnItems() : getSelectedTopItems(), editor.onUpdateImage)) {
    return false;
  }
  editor.setSelectedItems();
  if (points.length) editor.onUpdateImage();
  return true;
}

function removePoints(points: readonly paper.Segment[]): void {
  const paths = new Set(points.map(point => point.path));
  for (const point of points) point.remove();
  for (const path of paths) {
    if (path.segments.length > 1) continue;
    const {parent} = path;
    path.remove();
    if (parent instanceof paper.CompoundPath && !parent.children.length) parent.remove();
  }
}

/** What the editor's delete button does: without a selection it empties the costume. */
export function deleteSelection(editor: Editor): void {
  if (!editor.state.selectedItems.length) selectAll(editor);
  removeSelection(editor);
}

/** All pixels as one floating picture, all points when reshaping, or all items. */
export function selectAll(editor: Editor): void {
  const {format, mode} = editor.state;
  if (isBitmap(format)) {
    editor.clearSelectedItems();
    liftAllPixels();
  } else if (!(mode === 'RESHAPE' ? selectAllPoints() : selectEverything())) return;
  editor.setSelectedItems();
}

/** Reshaping goes on, so that commands reach its points. */
export function switchToSelectMode(editor: Editor): void {
  const {format, mode} = editor.state;
  const selectMode = isBitmap(format) ? 'BIT_SELECT' : 'SELECT';
  if (mode !== selectMode && mode !== 'RESHAPE') editor.changeMode(selectMode);
}
