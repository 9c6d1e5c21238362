import {
  roomBesideFrames,
  type CodeBlock,
  type CodeComment,
  type CodeWorkspace,
  type ScratchBlocks
} from '../../../../../platform/block-editor';
import {inOneStep} from '../../../../base/workspace/replace-block';

const GAP_X = 64;
const GAP_Y = 48;
/** Scripts that begin within this distance of each other stand in one column. */
const SAME_COLUMN = 260;

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** A script with the comments that hang on it. */
function boxOf(script: CodeBlock): Box {
  const {x, y} = script.getRelativeToSurfaceXY();
  const {width, height} = script.getHeightWidth();
  const box = {left: x, top: y, right: x + width, bottom: y + height};
  for (const {comment} of script.getDescendants(false) as Array<{comment: CodeComment | null}>) {
    if (!comment) continue;
    const {left, top, right, bottom} = comment.getBoundingRectangle();
    box.left = Math.min(box.left, left);
    box.top = Math.min(box.top, top);
    box.right = Math.max(box.right, right);
    box.bottom = Math.max(box.bottom, bottom);
  }
  return box;
}

/**
 * Arranges scripts in columns, where the user has them by and large. Blocks that belong to no script stand in a column of
 * their own at the end, so that they are seen. Scripts in frames stay there, and no other comes into one.
 */
export function cleanUp(library: ScratchBlocks, workspace: CodeWorkspace): void {
  workspace.materializeAllScripts();
  const room = roomBesideFrames(workspace.frames_.values());
  const scripts = (workspace.getTopBlocks(true) as CodeBlock[])
    .filter(script => !room.isFramed(script))
    .map(script => ({script, box: boxOf(script)}));
  const isLoose = ({script}: {script: CodeBlock}): boolean => !script.hat;
  const columns: Array<typeof scripts> = [];
  let start = -Infinity;
  for (const item of scripts.filter(one => !isLoose(one)).sort((a, b) => a.box.left - b.box.left)) {
    if (item.box.left - start > SAME_COLUMN) {
      columns.push([]);
      start = item.box.left;
    }
    columns.at(-1)!.push(item);
  }
  const loose = scripts.filter(isLoose);
  if (loose.length) columns.push(loose);
  inOneStep(library, () => {
    let left = 0;
    for (const column of columns) {
      let top = 0;
      for (const {script, box} of column.sort((a, b) => a.box.top - b.box.top)) {
        top = room.findTop(left, top, box.right - box.left, box.bottom - box.top, GAP_Y);
        script.moveBy(left - box.left, top - box.top);
        top += box.bottom - box.top + GAP_Y;
      }
      left += Math.max(...column.map(({box}) => box.right - box.left)) + GAP_X;
    }
  });
  workspace.scroll(GAP_X / 2, GAP_Y / 2);
}
