import type {VM} from '../../../../../vm/virtual-machine';
import {findStageComment, writeStageComment} from '../../../../base/workspace/stage-comment';

/** Ends the line that holds the order, in a comment of the stage. */
const MARKER = '--Category_Order_ADDON-config';
const EXPLANATION =
  "Configuration for 'Category Ordering' Addon\n" +
  "You can move, resize, and minimize this comment, but don't edit it by hand. " +
  'This comment can be deleted to remove the stored settings.\n';

const isOurs = (text: string): boolean => text.trimEnd().endsWith(MARKER);

/** The order of the categories that the project keeps. A text that cannot be read counts as none. */
export function readOrder(vm: VM): string[] | null {
  const line = findStageComment(vm, isOurs)?.text.split('\n').find(isOurs);
  if (!line) return null;
  try {
    const order: unknown = JSON.parse(line.trimEnd().slice(0, -MARKER.length));
    return Array.isArray(order) ? order.filter(id => typeof id === 'string') : null;
  } catch {
    return null;
  }
}

/** Keeps the order in the project. The rest of a comment that is there stays as it is. */
export function writeOrder(vm: VM, order: readonly string[]): void {
  const line = JSON.stringify(order) + MARKER;
  const known = findStageComment(vm, isOurs);
  const text = known
    ? known.text
        .split('\n')
        .map(one => (isOurs(one) ? line : one))
        .join('\n')
    : EXPLANATION + line;
  writeStageComment(vm, isOurs, text, {xy: {x: 50, y: 50}, width: 350, height: 170, minimized: false});
}
