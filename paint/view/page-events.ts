import styles from './paint-editor.module.css';
import {pressKey} from '../controls/keys';
import type {Editor} from '../editor';
import * as actions from '../state/actions';

const EDITABLE = 'input:not([type="range"]), textarea, select, [contenteditable]:not([contenteditable="false"])';

/** While the focus is on the page itself or in the editor's own tab, and no field or menu has use for the key. */
function isForDrawing(editor: Editor, {target, defaultPrevented}: KeyboardEvent): boolean {
  if (defaultPrevented || !editor.canvas!.checkVisibility()) return false;
  if (target === document.body || target === document.documentElement) return true;
  if (!(target instanceof Element) || target.closest(`${EDITABLE}, [role="menu"]`)) return false;
  const tab = editor.canvas!.closest('[role="tabpanel"]') ?? editor.canvas!.closest(`.${styles['paint-editor']}`);
  return tab!.contains(target);
}

/**
 * Keys that are meant for the drawing reach it. Presses anywhere on the page end typing, except in the text itself and
 * on the canvas, whose tool decides.
 */
export function listenToPage(editor: Editor): () => void {
  const onPress = ({target}: Event): void => {
    const {activeElement} = document;
    if (target === editor.canvas) {
      if (activeElement instanceof HTMLInputElement) activeElement.blur();
    } else if (target !== editor.textArea && editor.state.textEditTarget !== null) {
      editor.dispatch(actions.changeTextEditTarget(null));
    }
  };
  const onKey = (event: KeyboardEvent): void => {
    if (isForDrawing(editor, event) && pressKey(editor, event)) event.preventDefault();
  };
  document.addEventListener('keydown', onKey);
  document.addEventListener('mousedown', onPress);
  document.addEventListener('touchstart', onPress);
  return () => {
    document.removeEventListener('keydown', onKey);
    document.removeEventListener('mousedown', onPress);
    document.removeEventListener('touchstart', onPress);
  };
}
