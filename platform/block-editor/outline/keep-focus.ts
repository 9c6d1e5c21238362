import * as Blockly from 'blockly/core';

let last = '';
window.addEventListener('keydown', ({key}) => (last = key), true);
window.addEventListener('pointerdown', () => (last = ''), true);

/**
 * Brings the focus back to an element when a field, menu or window took it and has closed. Whoever leaves by Tab or by a
 * press with the mouse is let go.
 */
export function keepFocus(root: HTMLElement, comeBack: () => void): void {
  root.addEventListener('focusout', ({relatedTarget}) => {
    if (!(relatedTarget instanceof HTMLElement) || root.contains(relatedTarget) || !last || last === 'Tab') return;
    let taker = relatedTarget;
    const wait = (): void => {
      const {activeElement} = document;
      // A search field, for one, stays where it is when it has given the focus back.
      if (root.contains(activeElement)) return;
      if (!isOpen(taker)) {
        if (!last || !root.checkVisibility()) return;
        if (activeElement === document.body) return comeBack();
        // A menu that has opened a window is no longer there to get the focus back from it.
        if (!(activeElement instanceof HTMLElement && activeElement.closest('[role="dialog"]'))) return;
        taker = activeElement;
      }
      requestAnimationFrame(wait);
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
