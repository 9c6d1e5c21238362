import {randomId} from '../../../common/random-id';
import type {VM} from '../../../vm/virtual-machine';
import {ScratchBlocksLoader} from './scratch-blocks-loader';

/** Where a new comment is put, and how large. */
interface CommentPlace {
  xy: {x: number; y: number};
  width: number;
  height: number;
  minimized: boolean;
}

/** Out of the way of the stage's scripts. */
const ASIDE: CommentPlace = {xy: {x: -1000, y: -1000}, width: 200, height: 100, minimized: true};

/** A comment of the stage, where parts of the editor keep what belongs to the project and travels in its file. */
export const findStageComment = (vm: VM, isWanted: (text: string) => boolean) =>
  Object.values(vm.runtime.getTargetForStage()?.comments ?? {}).find(({text}) => isWanted(String(text)));

/** Changes the comment that is wanted, or adds one: as an edit, so that everybody who follows the project hears of it. */
export function writeStageComment(vm: VM, isWanted: (text: string) => boolean, text: string, place = ASIDE): void {
  const stage = vm.runtime.getTargetForStage();
  if (!stage) return;
  const comment = findStageComment(vm, isWanted);
  const commentId = comment?.id ?? randomId();
  vm.blockListener(
    comment
      ? {type: 'comment_change', commentId, oldContents_: {text: comment.text}, newContents_: {text}}
      : {type: 'comment_create', commentId, text, ...place},
    stage.id
  );
  if (vm.editingTarget === stage) show(commentId, text, place);
}

/** The code area has a comment of its own, which is no step for the user to take back. */
function show(commentId: string, text: string, {xy, width, height, minimized}: CommentPlace): void {
  if (!ScratchBlocksLoader.isLoaded()) return;
  const {Events} = ScratchBlocksLoader.get();
  const workspace = ScratchBlocksLoader.get().getMainWorkspace();
  const shown = workspace?.getCommentById(commentId);
  if (shown) return shown.change({text});
  Events.disable();
  try {
    workspace?.addComment(commentId, null, text, xy, width, height, minimized);
  } finally {
    Events.enable();
  }
}
