import styles from './paint-editor.module.css';
import {pressKey} from '../controls/keys';
import type {Editor} from '../editor';
import {EDITABLE, isForDrawing} from '../key-target';
import * as actions from '../state/actions';

/** Where the look of the text that is being typed is chosen: the second bar, and the colours that hang from it. */
const isForText = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(`.${styles['style-bar']}, .Popover-body`) !== null;

/** On the screen, in pixels. */
const SHORTEST_STROKE = 10;

/**
 * Keys that are meant for the drawing reach it. Presses anywhere on the page end typing, except where the look of the
 * text is chosen, in the text itself and on the canvas, whose tool decides.
 */
export function listenToPage(editor: Editor): () => void {
  const onPress = ({target}: Event): void => {
    const {activeElement} = document;
    if (target === editor.canvas) {
      if (activeElement instanceof HTMLInputElement) activeElement.blur();
    } else if (target !== editor.textArea && editor.state.textEditTarget !== null) {
      if (!isForText(target)) editor.dispatch(actions.changeTextEditTarget(null));
      // What was typed so far is a step of its own.
      else if (activeElement === editor.textArea) void editor.finish();
    }
  };
  /** After a choice, and after one that was given up. */
  const goOnTyping = (event: Event): void => {
    const isDone = event.type === 'click' || (event as KeyboardEvent).key === 'Escape';
    if (editor.state.textEditTarget === null || !isDone || !isForText(event.target)) return;
    if (!document.activeElement!.closest(`${EDITABLE}, [role="menu"], [role="dialog"]`)) editor.textArea!.focus();
  };
  let start: Touch | null = null;
  let reach = 0;
  /**
   * A second finger ends what the first one draws: the line would go on from one to the other. Where that has hardly
   * moved, both are there for something else.
   */
  const onTouch = (event: TouchEvent): void => {
    if (event.target !== editor.canvas) return;
    if (event.targetTouches.length < 2) {
      [start, reach] = [event.targetTouches[0], 0];
      return;
    }
    if (reach < SHORTEST_STROKE) editor.dropGesture();
    else editor.endGesture();
    event.stopPropagation();
  };
  const onTouchMove = ({changedTouches}: TouchEvent): void => {
    const moved = [...changedTouches].find(({identifier}) => identifier === start?.identifier);
    if (moved) reach = Math.max(reach, Math.hypot(moved.clientX - start!.clientX, moved.clientY - start!.clientY));
  };
  const onKey = (event: KeyboardEvent): void => {
    if (isForDrawing(editor, event) && pressKey(editor, event)) event.preventDefault();
  };
  document.addEventListener('keydown', onKey);
  document.addEventListener('click', goOnTyping);
  document.addEventListener('keyup', goOnTyping);
  document.addEventListener('mousedown', onPress);
  document.addEventListener('touchstart', onPress);
  document.addEventListener('touchstart', onTouch, true);
  document.addEventListener('touchmove', onTouchMove, {capture: true, passive: true});
  return () => {
    document.removeEventListener('keydown', onKey);
    document.removeEventListener('click', goOnTyping);
    document.removeEventListener('keyup', goOnTyping);
    document.removeEventListener('mousedown', onPress);
    document.removeEventListener('touchstart', onPress);
    document.removeEventListener('touchstart', onTouch, true);
    document.removeEventListener('touchmove', onTouchMove, true);
  };
}
