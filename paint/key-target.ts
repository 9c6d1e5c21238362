import type {Editor} from './editor';
import styles from './view/paint-editor.module.css';

export const EDITABLE = 'input:not([type="range"]), textarea, select, [contenteditable]:not([contenteditable="false"])';

/**
 * Whether a key is meant for the drawing: while the focus is on the page itself or in the editor's own tab, and no field
 * or menu has use for the key. Whoever plays with the project steers that, not what is selected in the drawing.
 */
export function isForDrawing(editor: Editor, event: KeyboardEvent): boolean {
  const {target, defaultPrevented, ctrlKey, metaKey} = event;
  const canvas = editor.canvas!;
  // In full screen the stage covers what it makes inert.
  if (defaultPrevented || !canvas.checkVisibility() || canvas.closest('[inert]')) return false;
  if (target === document.body || target === document.documentElement) {
    return ctrlKey || metaKey || !editor.props.isPlaying?.();
  }
  if (!(target instanceof Element) || target.closest(`${EDITABLE}, [role="menu"]`)) return false;
  const tab = canvas.closest('[role="tabpanel"]') ?? canvas.closest(`.${styles['paint-editor']}`);
  return tab!.contains(target);
}
