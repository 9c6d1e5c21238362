/*
 * Gathers what the sprite pane can do to the project in one memoized object, which the tiles, the
 * info fields, the add menu and the stage tile share. Changes go to the VM, while tabs, highlights
 * and the library go through the store. Current state is read when an operation runs, not when the
 * hook does, so the object need not be rebuilt as the project changes.
 */
import {useMemo, useRef} from 'react';
import {useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import type {SpriteInfo as SpriteInfoRecord} from '../../../project/drawable-target';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {safeDownloadFileName} from '../../../common/file-names';
import {dropBackpackItem} from '../backpack/storage/add-item';
import {finishEdits} from '../../base/finish-edits';
import {addChosenFiles} from '../../base/media/import-files';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch, type AppState} from '../../base/reducers/app-state';
import {activateTab, BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {openSpriteLibrary} from '../../base/reducers/modals';
import {highlightTarget} from '../../base/reducers/editor/targets';
import {listPoints} from '../asset-list/list-points';
import type {DropRecord} from '../asset-list/sortable-list';
import {hasTab} from '../../base/code-tab';
import {addPaintedSprite, addSurpriseSprite, addUploadedSprite} from './add-actions';
import {deleteSprite} from './delete-sprite';
import {dropOnTarget, targetAt} from './drops';

export type SpriteOperations = ReturnType<typeof useOperations>;

/** What the tiles and fields of the sprite pane do. */
export function useOperations(vm: VM) {
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const intl = useIntl();
  const fileInput = useRef<HTMLInputElement>(null);
  // None of these dependencies changes with the sprites, so the memoized list and menu that
  // receive this object are not rendered again on its account.
  return useMemo(() => {
    const gui = (): AppState['scratchGui'] => store.getState().scratchGui;
    const showTab = (index: number): void => {
      if (hasTab(index)) dispatch(activateTab(index));
    };
    const showCode = (): void => showTab(BLOCKS_TAB_INDEX);
    // Makes a setter for one property: `change('x')(5)` posts `{x: 5}` and leaves the other
    // properties out.
    const change =
      <K extends keyof SpriteInfoRecord>(name: K) =>
      (value: SpriteInfoRecord[K]): void =>
        vm.postSpriteInfo({[name]: value});
    return {
      fileInput,
      changes: {
        onChangeName(typed: string): void {
          // Needs an edited target, which is why the fields are disabled without a selected
          // sprite. The field may show something other than the full name, so `wholeName` works
          // out the new one from what was typed and the present name.
          const {id, sprite} = vm.runtime.getTargetById(gui().targets.editingTarget!)!;
          vm.renameSprite(id, listPoints.nameField.run('sprite', sprite.name).wholeName(typed));
        },
        onChangeX: change('x'),
        onChangeY: change('y'),
        onChangeSize: change('size'),
        onChangeDirection: change('direction'),
        onChangeRotationStyle: change('rotationStyle'),
        onChangeVisibility: change('visible')
      },
      select(id: string): void {
        vm.setEditingTarget(id);
        // The stage's tile selects through here as well, but is not highlighted.
        if (id !== gui().targets.stage.id) dispatch(highlightTarget(id));
      },
      delete: (id: string): void => void deleteSprite(vm, store, id),
      duplicate: (id: string): void => void vm.duplicateSprite(id),
      async export(id: string): Promise<void> {
        // Edits still under way must be finished first, or the file and its name could lack them.
        await finishEdits(vm);
        const name = vm.runtime.getTargetById(id)!.getName();
        saveBlobAs(safeDownloadFileName(name, 'sprite', 'sprite3'), await vm.exportSprite(id));
      },
      openLibrary: (): unknown => dispatch(openSpriteLibrary()),
      async surprise(): Promise<void> {
        await addSurpriseSprite(vm);
        showCode();
      },
      async paint(): Promise<void> {
        await addPaintedSprite(vm, intl);
        showTab(COSTUMES_TAB_INDEX);
      },
      upload(): void {
        // The tab is switched after a file's sprite has been added, so a file that fails does not
        // switch it.
        void addChosenFiles(dispatch, fileInput.current!, file => addUploadedSprite(vm, file).then(showCode));
      },
      drop(drag: DropRecord): void {
        // Positions count from the first sprite, the runtime's from the stage.
        if (drag.dragType === 'SPRITE') vm.reorderTarget(drag.index! + 1, drag.newIndex + 1);
        if (drag.dragType === 'BACKPACK_SPRITE') void dropBackpackItem(vm, drag.payload, '');
        // This follows whatever the kind of drag: a sprite that was just reordered is also tested
        // for a target under the pointer. Without an offset there is nothing to test.
        const target = drag.currentOffset && targetAt(drag.currentOffset);
        if (target) void dropOnTarget(store.getState(), drag, target);
      }
    };
  }, [vm, dispatch, store, intl]);
}
