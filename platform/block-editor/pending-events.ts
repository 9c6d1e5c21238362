import * as Blockly from 'blockly/core';

/** An event that only makes the library ask for its delivery. */
class Nothing extends Blockly.Events.Abstract {
  override isBlank = false;
  override isNull(): boolean {
    return true;
  }
}

/**
 * Tells listeners at once of all changes that wait for the next frame. A hidden page draws no frames, and whoever saves
 * the project, shows another sprite or takes back an edit cannot wait for one.
 */
export const deliverEvents = findDelivery();

/** The library asks for a frame and then for a moment after it. Caught once, its own delivery can be called any time. */
function findDelivery(): () => void {
  const asked: Array<() => void> = [];
  const {requestAnimationFrame, setTimeout} = window;
  const note = (callback: () => void): number => asked.push(callback);
  Object.assign(window, {requestAnimationFrame: note, setTimeout: note});
  try {
    Blockly.Events.fire(new Nothing());
    asked.shift()?.();
  } finally {
    Object.assign(window, {requestAnimationFrame, setTimeout});
  }
  const [deliver] = asked;
  if (!deliver) throw new Error('The block library reports changes in a way that this page does not know');
  deliver();
  return deliver;
}
