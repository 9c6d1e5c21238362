/*
 * Blinks a block through the inline fill of its path, on a timer. `running` holds the one blink in
 * progress, so a new one first stops it and clears its colour.
 */
import type {CodeBlock} from '../../../platform/block-editor';

const COLOR = '#ffff80';
const STEP = 200;
const STEPS = 4;

let running: {block: CodeBlock; timer: ReturnType<typeof setTimeout>} | null = null;

/** Lets one block of the page blink twice. */
export const BlockFlasher = {
  flash(block: CodeBlock): void {
    if (running) {
      clearTimeout(running.timer);
      color(running.block, '');
    }
    let step = 0;
    const next = (): void => {
      // Steps 0 and 2 colour, 1 and 3 clear: an even STEPS leaves no colour behind.
      color(block, step % 2 ? '' : COLOR);
      step++;
      running = step < STEPS ? {block, timer: setTimeout(next, STEP)} : null;
    };
    next();
  }
};

function color({svgPath_: path}: CodeBlock, fill: string): void {
  if (path) path.style.fill = fill;
}
