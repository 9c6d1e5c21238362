import type {ScratchBlocks} from '../../../platform/block-editor';

/**
 * Gives a function that tells listeners at once of all changes that wait for the next frame. A hidden page draws no
 * frames, and whoever saves the project or shows another sprite cannot wait for one.
 */
export function eventDelivery({Events}: ScratchBlocks): () => void {
  class Nothing extends Events.Abstract {
    override isBlank = false;
    override isNull(): boolean {
      return true;
    }
  }
  // The library asks for a frame and then for a moment after it. Caught once, its own delivery can be called any time.
  const asked: Array<() => void> = [];
  const {requestAnimationFrame, setTimeout} = window;
  const note = (callback: () => void): number => asked.push(callback);
  Object.assign(window, {requestAnimationFrame: note, setTimeout: note});
  try {
    Events.fire(new Nothing());
    asked.shift()?.();
  } finally {
    Object.assign(window, {requestAnimationFrame, setTimeout});
  }
  const [deliver] = asked;
  if (!deliver) throw new Error('The block library reports changes in a way that this page does not know');
  deliver();
  return deliver;
}
