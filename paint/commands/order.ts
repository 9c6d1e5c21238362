import {getDrawnItems} from '../drawing/items';
import {getSelectedTopItems} from '../drawing/selection';
import type {Editor} from '../editor';

/** Just below the item that lies under the lowest selected one. The selected items keep their order. */
export function sendBackward(editor: Editor): void {
  const items = getSelectedTopItems();
  const all = getDrawnItems();
  const below = all[all.indexOf(items[0]) - 1];
  if (!items.length || !below) return;
  for (const item of items) item.insertBelow(below);
  editor.onUpdateImage();
}

export function sendForward(editor: Editor): void {
  const items = getSelectedTopItems().reverse();
  const all = getDrawnItems();
  const above = all[all.indexOf(items[0]) + 1];
  if (!items.length || !above) return;
  for (const item of items) item.insertAbove(above);
  editor.onUpdateImage();
}

export function sendToBack(editor: Editor): void {
  for (const item of getSelectedTopItems().reverse()) {
    // The lowest child of the layer is its mask.
    const [lowest] = getDrawnItems();
    if (item !== lowest) item.insertBelow(lowest);
  }
  editor.onUpdateImage();
}

export function sendToFront(editor: Editor): void {
  for (const item of getSelectedTopItems()) item.bringToFront();
  editor.onUpdateImage();
}
