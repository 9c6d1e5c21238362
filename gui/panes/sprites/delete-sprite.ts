import type {Action} from 'redux';
import type {VM} from '../../../vm/virtual-machine';
import {finishEdits} from '../../base/finish-edits';
import {activateTab, BLOCKS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {setRestorableDeletion} from '../../base/reducers/editor/restore-deletion';
import {hasTab} from '../../base/code-tab';

/** The Edit menu can bring it back, with all that was drawn, and shows its code then. */
export async function deleteSprite(vm: VM, store: {dispatch: (action: Action) => unknown}, id: string): Promise<void> {
  await finishEdits(vm);
  const restore = vm.runtime.getTargetById(id) && vm.deleteSprite(id);
  if (!restore) return;
  const restoreFun = async (): Promise<void> => {
    await restore();
    if (hasTab(BLOCKS_TAB_INDEX)) store.dispatch(activateTab(BLOCKS_TAB_INDEX));
  };
  store.dispatch(setRestorableDeletion({restoreFun, deletedItem: 'Sprite'}));
}
