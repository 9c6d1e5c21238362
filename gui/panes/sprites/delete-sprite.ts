import type {Action} from 'redux';
import type {Restore, VM} from '../../../vm/virtual-machine';
import {finishEdits} from '../../base/finish-edits';
import {activateTab, BLOCKS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {setRestorableDeletion} from '../../base/reducers/editor/restore-deletion';
import {hasTab} from '../../base/code-tab';

interface Store {
  dispatch(action: Action): unknown;
}

/** The Edit menu can bring it back, with all that was drawn. */
export async function deleteSprite(vm: VM, store: Store, id: string): Promise<void> {
  await finishEdits(vm);
  const restore = vm.runtime.getTargetById(id) && vm.deleteSprite(id);
  if (restore) offerSprite(store, restore);
}

/** Lets the Edit menu bring back a deleted sprite, and show its code then. */
export function offerSprite(store: Store, restore: Restore): void {
  const restoreFun = async (): Promise<void> => {
    await restore();
    if (hasTab(BLOCKS_TAB_INDEX)) store.dispatch(activateTab(BLOCKS_TAB_INDEX));
  };
  store.dispatch(setRestorableDeletion({restoreFun, deletedItem: 'Sprite'}));
}
