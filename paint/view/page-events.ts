import type {Editor} from '../editor';
import * as actions from '../state/actions';

/** Presses anywhere on the page end typing, except in the text itself and on the canvas, whose tool decides. */
export function listenToPage(editor: Editor): () => void {
  const onPress = ({target}: Event): void => {
    const {activeElement} = document;
    if (target === editor.canvas) {
      if (activeElement instanceof HTMLInputElement) activeElement.blur();
    } else if (target !== editor.textArea && editor.state.textEditTarget !== null) {
      editor.dispatch(actions.changeTextEditTarget(null));
    }
  };
  document.addEventListener('mousedown', onPress);
  document.addEventListener('touchstart', onPress);
  return () => {
    document.removeEventListener('mousedown', onPress);
    document.removeEventListener('touchstart', onPress);
  };
}
