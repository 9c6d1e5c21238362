import {dropBackpackItem} from '../backpack/storage/add-item';
import {positionBlocks} from '../../base/workspace/place-code';
import type {AssetDragState} from '../../base/reducers/editor/asset-drag';
import type {BlocksWorkspace} from './blocks-workspace';

/** Adds a script from the backpack to the target that is shown, where the user let go of it. */
export async function dropScript(area: BlocksWorkspace, {currentOffset, payload}: AssetDragState): Promise<void> {
  const {vm, workspace, library, shownTarget} = area;
  if (!shownTarget || !payload) return;
  const {Coordinate, svgMath} = library.utils;
  const place =
    currentOffset &&
    svgMath.screenToWsCoordinates(workspace as never, new Coordinate(currentOffset.x, currentOffset.y));
  await dropBackpackItem(vm, payload, shownTarget, blocks =>
    place ? positionBlocks(blocks, place.x, place.y) : blocks
  );
}
