/*
 * Turns a key press into an editor command or a change of tool. Keys that work with or without
 * Control are tried first, then commands with Control, then the letters of the tools for the
 * current format. The result tells the caller whether the press is used up.
 */
import {keyName} from '../../ui/commands/key-strings';
import {bitmapTools, vectorTools, type ToolButton} from './tool-buttons';
import {copySelection, pasteItems} from '../commands/clipboard';
import {canGroupSelection, canUngroupSelection, groupSelectedItems, ungroupSelectedItems} from '../commands/group';
import {removeSelection, selectAll, switchToSelectMode} from '../commands/remove';
import {getSelectedTopItems} from '../drawing/selection';
import type {Editor} from '../editor';
import {isBitmap} from '../state/formats';

type Act = (editor: Editor) => void;

/**
 * The check sits inside the act, so the shortcut counts as handled even when there is nothing to
 * group.
 */
const group: Act = editor => {
  if (canGroupSelection()) groupSelectedItems(editor);
};
const ungroup: Act = editor => {
  if (canUngroupSelection()) ungroupSelectedItems(editor);
};
const cut: Act = editor => {
  if (!getSelectedTopItems().length) return;
  // Copying has to come first, since removal takes the items out of the drawing.
  copySelection(editor);
  removeSelection(editor);
};
const paste: Act = editor => {
  // The mode changes before the items arrive, so that they are pasted under the select tool and
  // not under the one left behind.
  switchToSelectMode(editor);
  pasteItems(editor);
};
const selectEverything: Act = editor => {
  switchToSelectMode(editor);
  selectAll(editor);
};

/** With Control, or the command key. */
const commands: Readonly<Record<string, Act>> = {
  z: editor => editor.undo(),
  y: editor => editor.redo(),
  'Shift+z': editor => editor.redo(),
  'Shift+y': editor => editor.redo(),
  g: group,
  'Shift+g': ungroup,
  c: copySelection,
  v: paste,
  x: cut,
  a: selectEverything
};

/** With and without Control. */
const always: Readonly<Record<string, Act>> = {
  escape: editor => editor.clearSelectedItems(),
  delete: removeSelection,
  backspace: removeSelection
};

const findTool = (tools: readonly (readonly ToolButton[])[], letter: string): ToolButton | undefined =>
  tools.flat().find(tool => tool.letter?.toLowerCase() === letter);

/** Copying and pasting may mean something to the browser, too. */
const isShared = (key: string): boolean => key === 'c' || key === 'v';

/** Does what the key means. true when that is all it should do. */
export function pressKey(editor: Editor, event: KeyboardEvent): boolean {
  const key = keyName(event);
  const {format, textEditTarget} = editor.state;
  // While a text is edited the keys belong to it: Backspace must delete a letter, not the
  // selection.
  if (textEditTarget !== null || editor.status !== 'ready') return false;
  const isCommand = event.ctrlKey || event.metaKey;
  // Shift is looked at only for commands. Control, Shift and G give 'Shift+g' and so ungroup,
  // while Shift with Delete still removes.
  const act = always[key] ?? (isCommand ? commands[(event.shiftKey ? 'Shift+' : '') + key] : undefined);
  if (act) {
    act(editor);
    // Control+C copies in the editor and yet returns false, so the browser's own copying can go
    // on.
    return !(isCommand && isShared(key));
  }
  // Alt and Control rule out the tool letters, so that shortcuts of the browser do not switch
  // tools.
  const tool = !isCommand && !event.altKey && findTool(isBitmap(format) ? bitmapTools : vectorTools, key);
  if (tool) editor.changeMode(tool.mode);
  return Boolean(tool);
}
