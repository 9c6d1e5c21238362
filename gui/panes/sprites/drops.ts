import type {PointerPosition} from '../../../ui/hooks/pointer-position';
import {guiLog} from '../../../ui/desktop/gui-log';
import {dropBackpackItem} from '../backpack/storage/add-item';
import type {DragType} from '../../base/drag-type';
import type {VM} from '../../../vm/virtual-machine';
import {positionBlocksInView} from '../../base/workspace/place-code';
import type {AppState} from '../../base/reducers/app-state';
import type {AssetDragState} from '../../base/reducers/editor/asset-drag';

type Drop = (vm: VM, drag: AssetDragState, targetId: string, state: AppState) => unknown;

const addItem: Drop = (vm, {payload}, targetId, {scratchGui, locales}) =>
  dropBackpackItem(vm, payload, targetId, blocks =>
    positionBlocksInView(blocks, scratchGui.workspaceMetrics.targets[targetId], locales.isRtl)
  );

/** What a sprite or the stage takes when it is dropped on its tile. */
const drops: Partial<Record<DragType, Drop>> = {
  COSTUME: (vm, {index}, targetId) => vm.shareCostumeToTarget(index!, targetId),
  SOUND: (vm, {index}, targetId) => vm.shareSoundToTarget(index!, targetId),
  BACKPACK_COSTUME: addItem,
  BACKPACK_SOUND: addItem,
  BACKPACK_CODE: addItem
};

export const DROP_KINDS = Object.keys(drops) as DragType[];

export async function dropOnTarget(state: AppState, drag: AssetDragState, targetId: string): Promise<void> {
  try {
    await (drag.dragType && drops[drag.dragType]?.(state.scratchGui.vm, drag, targetId, state));
  } catch (error) {
    guiLog.error('What was dropped could not be added:', error);
  }
}

/** Whose tile is there. At a quick drop the page may not have told yet that the pointer has entered it. */
export const targetAt = ({x, y}: PointerPosition): string | undefined =>
  document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-hover-id]')?.dataset.hoverId;
