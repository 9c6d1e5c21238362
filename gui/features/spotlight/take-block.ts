import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import {drawBlock} from '../../base/workspace/block-picture';
import {instanceXml, type BlockInstance} from './block-instance';

export interface Place {
  x: number;
  y: number;
}

/** Whoever works with keys may have left the pointer anywhere: then it is the middle of the code area. */
export function placeInCode(pointer: Place): Place {
  const workspace = ScratchBlocksLoader.get().getMainWorkspace()!;
  const box = workspace.getInjectionDiv().getBoundingClientRect();
  const {absoluteLeft, absoluteTop, viewWidth, viewHeight} = workspace.getMetrics();
  const x = pointer.x - box.left - absoluteLeft;
  const y = pointer.y - box.top - absoluteTop;
  if (x > 0 && x < viewWidth && y > 0 && y < viewHeight) return pointer;
  return {x: box.left + absoluteLeft + viewWidth / 2, y: box.top + absoluteTop + viewHeight / 2};
}

/** Makes the block where somebody without a mouse was last in the scripts. */
export function placeBlock(instance: BlockInstance): void {
  ScratchBlocksLoader.get().getMainWorkspace()!.outline!.add(instanceXml(instance));
}

/** Makes the block under the pointer, which it then follows until the next click. */
export function takeBlock(instance: BlockInstance, pointer: Place): void {
  const {Events, Xml, utils} = ScratchBlocksLoader.get();
  const workspace = ScratchBlocksLoader.get().getMainWorkspace()!;
  const element = instanceXml(instance);
  const size = drawBlock(element);
  const {x, y} = utils.svgMath.screenToWsCoordinates(workspace as never, new utils.Coordinate(pointer.x, pointer.y));
  const left = x - (size?.width ?? 0) / 2;
  element.setAttribute('x', String(workspace.RTL ? workspace.getWidth() - left : left));
  element.setAttribute('y', String(y - (size?.height ?? 0) / 2));
  Events.setGroup(true);
  // The view must not move because of a block that is only passing by. The end of the drag counts it in.
  workspace.setResizesEnabled(false);
  const known = new Set(workspace.getAllBlocks(false));
  try {
    const block = Xml.domToBlock(element, workspace as never);
    workspace.startDragWithFakeEvent(new MouseEvent('mousedown', {clientX: pointer.x, clientY: pointer.y}), block);
  } catch (error) {
    for (const block of workspace.getTopBlocks(false)) if (!known.has(block)) block.dispose();
    workspace.setResizesEnabled(true);
    Events.setGroup(false);
    throw error;
  }
}
