/*
 * Joins the selected top items into one group, or breaks selected groups up into their children.
 * Both commands change the paper.js tree and then end in publish, which selects the result anew
 * before it reports the edit.
 */
import {paper} from '../graphics';
import {isGroupItem} from '../drawing/items';
import {deselectEverything, getSelectedTopItems, selectWithContainers} from '../drawing/selection';
import type {Editor} from '../editor';

export const canGroupSelection = (): boolean => getSelectedTopItems().length > 1;
export const canUngroupSelection = (): boolean => getSelectedTopItems().some(isGroupItem);

/** The new group lies where the topmost of its items lay. */
export function groupSelectedItems(editor: Editor): void {
  const items = getSelectedTopItems();
  const group = new paper.Group({insert: false});
  // Needs a selection. The place is taken while the topmost item still lies outside the group.
  group.insertAbove(items.at(-1)!);
  group.addChildren(items);
  publish(editor, [group]);
}

export function ungroupSelectedItems(editor: Editor): void {
  publish(
    editor,
    getSelectedTopItems().flatMap(item => (isGroupItem(item) ? dissolve(item) : [item]))
  );
}

function dissolve(group: paper.Group): paper.Item[] {
  // A clipping outline draws nothing itself.
  const items = group.children.filter(child => !child.clipMask);
  // Each child goes right below the group, so above the one before it: their order stays. An
  // opacity of 0.5 in a group of 0.5 becomes 0.25.
  for (const item of items) {
    item.opacity *= group.opacity;
    if (!group.applyMatrix) item.transform(group.matrix);
    item.insertBelow(group);
  }
  group.remove();
  return items;
}

function publish(editor: Editor, items: readonly paper.Item[]): void {
  deselectEverything();
  for (const item of items) selectWithContainers(item, true);
  editor.setSelectedItems();
  editor.onUpdateImage();
}
