/*
 * Maps each kind of dragged item that a sprite or the stage accepts to the VM call that gives it
 * to that target. Costumes and sounds of the project are shared by their index, those from the
 * backpack added from their payload.
 */
import type {DragType} from '../../lib/drag-type';
import type {VM} from '../../lib/vm';
import type {AssetDragState} from '../../reducers/panes/asset-drag';

type Drop = (vm: VM, drag: AssetDragState, targetId: string) => unknown;

/** What a sprite or the stage takes when it is dropped on its tile. */
const drops: Partial<Record<DragType, Drop>> = {
  COSTUME: (vm, {index}, targetId) => vm.shareCostumeToTarget(index!, targetId),
  SOUND: (vm, {index}, targetId) => vm.shareSoundToTarget(index!, targetId),
  BACKPACK_COSTUME: (vm, {payload: {name, body}}, targetId) => vm.addCostume(body, {name}, targetId),
  BACKPACK_SOUND: (vm, {payload: {name, body}}, targetId) => vm.addSound({md5: body, name}, targetId)
};

export const DROP_KINDS = Object.keys(drops) as DragType[];

/**
 * A kind without an entry, or none at all, does nothing.
 */
export const dropOnTarget = (vm: VM, drag: AssetDragState, targetId: string): unknown =>
  drag.dragType && drops[drag.dragType]?.(vm, drag, targetId);
