import type {Editor} from './editor';
import styles from './view/paint-editor.module.css';

export const EDITABLE = 'input:not([type="range"]), textarea, select, [contenteditable]:not([contenteditable="false"])';

/**
 * Whether a key is meant for the drawing: while the focus is on the page itself or in the editor's own tab, and no field
 * or menu has use for the key.
 */
export function isForDrawing(editor: Editor, event: KeyboardEvent): boolean {
  const {target, defaultPrevented} = event;
  const canvas = editor.canvas!;
  // In full screen the stage covers what it makes inert.
  if (defaultPrevented || !canvas.checkVisibility() || canvas.closest('[inert]')) return false;
  if (target === document.body || target === document.documentElement) {
    return !editor.props.isKeyForOthers?.(event);
  }
  if (!(target instanceof Element) || target.closest(`${EDITABLE}, [role="menu"]`)) return false;
  const tab = canvas.closest('[role="tabpanel"]') ?? canvas.closest(`.${styles['paint-editor']}`);
  return tab!.contains(target);
}
