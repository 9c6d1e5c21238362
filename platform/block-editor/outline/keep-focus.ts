import * as Blockly from 'blockly/core';

let last = '';
window.addEventListener('keydown', ({key}) => (last = key), true);
window.addEventListener('pointerdown', () => (last = ''), true);

/**
 * Brings the focus back to an element when a field, menu or window took it and has closed. Whoever leaves by Tab or by a
 * press with the mouse is let go.
 */
export function keepFocus(root: HTMLElement, comeBack: () => void): void {
  root.addEventListener('focusout', ({relatedTarget: taker}) => {
    if (!(taker instanceof HTMLElement) || root.contains(taker) || !last || last === 'Tab') return;
    const wait = (): void => {
      // A search field, for one, stays where it is when it has given the focus back.
      if (root.contains(document.activeElement)) return;
      if (isOpen(taker)) requestAnimationFrame(wait);
      else if (document.activeElement === document.body) comeBack();
    };
    // It arrives there once this event is over.
    requestAnimationFrame(wait);
  });
}

function isOpen(taker: HTMLElement): boolean {
  // A comment stays where it is when it has been written, and the panels of fields fade away after they have closed.
  if (taker.closest('svg')) return document.activeElement === taker;
  return taker.checkVisibility() && (!taker.closest('.blocklyDropDownDiv') || Blockly.DropDownDiv.isVisible());
}
