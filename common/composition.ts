/**
 * While an input method composes a word, Enter takes what it offers and Escape gives it up. Nothing on the page may hear
 * these keys then: it would send, close or run what is being written.
 */
export function leaveKeysToInputMethod(): void {
  window.addEventListener(
    'keydown',
    event => {
      if (event.isComposing && (event.key === 'Enter' || event.key === 'Escape')) event.stopImmediatePropagation();
    },
    true
  );
}
