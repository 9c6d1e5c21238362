import type {CodeWorkspace} from '../../../../platform/block-editor';
import {randomId} from '../../../../common/random-id';
import type {VM} from '../../../../vm/virtual-machine';

/** Ends the line that holds the order, in a comment of the stage. */
const MARKER = '--Category_Order_ADDON-config';
const EXPLANATION =
  "Configuration for 'Category Ordering' Addon\n" +
  "You can move, resize, and minimize this comment, but don't edit it by hand. " +
  'This comment can be deleted to remove the stored settings.\n';

const findComment = (vm: VM) =>
  Object.values(vm.runtime.getTargetForStage()?.comments ?? {}).find(({text}) => text.trimEnd().endsWith(MARKER));

/** The order of the categories that the project keeps. A text that cannot be read counts as none. */
export function readOrder(vm: VM): string[] | null {
  const line = findComment(vm)
    ?.text.split('\n')
    .find(one => one.trimEnd().endsWith(MARKER));
  if (!line) return null;
  try {
    const order: unknown = JSON.parse(line.trimEnd().slice(0, -MARKER.length));
    return Array.isArray(order) ? order.filter(id => typeof id === 'string') : null;
  } catch {
    return null;
  }
}

/** Keeps the order in the project. The rest of a comment that is there stays as it is. */
export function writeOrder(vm: VM, workspace: CodeWorkspace, order: readonly string[]): void {
  const stage = vm.runtime.getTargetForStage();
  if (!stage) return;
  const line = JSON.stringify(order) + MARKER;
  const known = findComment(vm);
  const text = known
    ? known.text
        .split('\n')
        .map(one => (one.trimEnd().endsWith(MARKER) ? line : one))
        .join('\n')
    : EXPLANATION + line;
  // While the stage's code is shown, its comments are edited there.
  if (vm.editingTarget === stage) {
    if (known) workspace.getCommentById(known.id)?.setText(text);
    else workspace.addComment(null, null, text, {x: 50, y: 50}, 350, 170, false)?.fireCreated();
  } else if (known) {
    const {id: commentId, text: old} = known;
    const change = {oldContents_: {text: old}, newContents_: {text}};
    vm.blockListener({type: 'comment_change', commentId, blockId: known.blockId, ...change}, stage.id);
  } else {
    const place = {xy: {x: 50, y: 50}, width: 350, height: 170, minimized: false};
    vm.blockListener({type: 'comment_create', commentId: randomId(), blockId: null, text, ...place}, stage.id);
  }
}
