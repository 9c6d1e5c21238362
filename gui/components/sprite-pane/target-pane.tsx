/*
 * Shows the sprites and the stage and carries out what the user does with them. Rendering takes
 * its data from the store's targets; the actions are gathered in one memoized object that calls
 * the VM, the store or helpers. Two hooks add what plain clicks do not cover: touches, which do
 * not hover, and scripts dropped on a tile from the code area. Tiles are recognised by their
 * data-hover-id attribute, which carries the target's id.
 */
import {useCallback, useEffect, useMemo, useRef} from 'react';
import {useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import type {SpriteInfo as SpriteInfoRecord} from '../../../project/drawable-target';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {safeDownloadFileName} from '../../../common/file-names';
import {pointerPosition, type PointerPosition} from '../../../ui/hooks/pointer-position';
import {dropBackpackItem} from '../backpack/storage/add-item';
import {finishEdits} from '../../lib/finish-edits';
import {addChosenFiles} from '../../lib/media/import-files';
import type {StageDisplaySize} from '../../lib/screen-sizes';
import type {VM} from '../../../vm/virtual-machine';
import {positionBlocksInView} from '../../lib/workspace/place-code';
import {useAppDispatch, useAppSelector, type AppState} from '../../reducers/app-state';
import {activateTab, BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX} from '../../reducers/editor/editor-tab';
import {setHoveredSprite, setReceivedBlocks} from '../../reducers/editor/hovered-target';
import {openSpriteLibrary} from '../../reducers/modals';
import {highlightTarget} from '../../reducers/panes/targets';
import type {DropRecord} from '../asset-list/sortable-list';
import {hasTab} from '../editor/code-tab';
import {addPaintedSprite, addSurpriseSprite, addUploadedSprite} from './add-actions';
import {deleteSprite} from './delete-sprite';
import {dropOnTarget} from './drops';
import {SpriteSelector} from './sprite-selector';
import {StageSelector} from './stage-selector';
import styles from './target-pane.module.css';

export interface TargetPaneProps {
  vm: VM;
  stageSize: StageDisplaySize;
}

/** The project's sprites and its stage: to choose, add, arrange and change, and to drop things on. */
export function TargetPane({vm, stageSize}: TargetPaneProps) {
  const {sprites, stage, editingTarget} = useAppSelector(state => state.scratchGui.targets);
  const operations = useOperations(vm);
  useTouchHover();
  useDroppedScripts(vm);
  return (
    <div className={styles['target-pane']}>
      <SpriteSelector sprites={sprites} selectedId={editingTarget} stageSize={stageSize} operations={operations} />
      <div className={styles['stage-selector-wrapper']}>
        {stage.id && (
          <StageSelector
            id={stage.id}
            asset={stage.costume?.asset}
            backdropCount={stage.costumeCount}
            selected={stage.id === editingTarget}
            onSelect={operations.select}
          />
        )}
      </div>
    </div>
  );
}

export type SpriteOperations = ReturnType<typeof useOperations>;

function useOperations(vm: VM) {
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const intl = useIntl();
  const fileInput = useRef<HTMLInputElement>(null);
  // The object keeps its identity while its dependencies do, so children are not handed new
  // callbacks at each render. State is therefore read at the time of a call, not captured here.
  return useMemo(() => {
    const gui = (): AppState['scratchGui'] => store.getState().scratchGui;
    const showTab = (index: number): void => {
      // A tab that is not there now is not activated; the current one stays.
      if (hasTab(index)) dispatch(activateTab(index));
    };
    const showCode = (): void => showTab(BLOCKS_TAB_INDEX);
    // Makes a setter for one field: change('x')(10) posts {x: 10} and leaves the other fields out.
    const change =
      <K extends keyof SpriteInfoRecord>(name: K) =>
      (value: SpriteInfoRecord[K]): void =>
        vm.postSpriteInfo({[name]: value});
    return {
      fileInput,
      changes: {
        onChangeName: (name: string) => vm.renameSprite(gui().targets.editingTarget!, name),
        onChangeX: change('x'),
        onChangeY: change('y'),
        onChangeSize: change('size'),
        onChangeDirection: change('direction'),
        onChangeRotationStyle: change('rotationStyle'),
        onChangeVisibility: change('visible')
      },
      select(id: string): void {
        vm.setEditingTarget(id);
        // Only sprites are highlighted, not the stage.
        if (id !== gui().targets.stage.id) dispatch(highlightTarget(id));
      },
      delete: (id: string): void => void deleteSprite(vm, store, id),
      duplicate: (id: string): void => void vm.duplicateSprite(id),
      async export(id: string): Promise<void> {
        // Comes first, so that edits it finishes are in the name and the file. The id has to
        // belong to an existing target, or getName fails.
        await finishEdits(vm);
        const name = vm.runtime.getTargetById(id)!.getName();
        saveBlobAs(safeDownloadFileName(name, 'sprite', 'sprite3'), await vm.exportSprite(id));
      },
      openLibrary: (): unknown => dispatch(openSpriteLibrary()),
      async surprise(): Promise<void> {
        await addSurpriseSprite(vm);
        // Reached after the sprite has been added; if adding fails, the tab does not change.
        showCode();
      },
      async paint(): Promise<void> {
        await addPaintedSprite(vm, intl);
        // A blank sprite has nothing to see yet, so this leads to its costumes instead of the
        // code.
        showTab(COSTUMES_TAB_INDEX);
      },
      upload(): void {
        void addChosenFiles(dispatch, fileInput.current!, file => addUploadedSprite(vm, file).then(showCode));
      },
      // For example, the third sprite dragged to the front has index 2 and newIndex 0, which calls
      // reorderTarget(3, 1).
      drop(drag: DropRecord): void {
        // Positions count from the first sprite, the runtime's from the stage.
        if (drag.dragType === 'SPRITE') vm.reorderTarget(drag.index! + 1, drag.newIndex + 1);
        if (drag.dragType === 'BACKPACK_SPRITE') void dropBackpackItem(vm, drag.payload, '');
        const target = drag.currentOffset && targetAt(drag.currentOffset);
        if (target) void dropOnTarget(store.getState(), drag, target);
      }
    };
  }, [vm, dispatch, store, intl]);
}

/** Whose tile is there. At a quick drop the page may not have told yet that the pointer has entered it. */
const targetAt = ({x, y}: PointerPosition): string | undefined =>
  document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-hover-id]')?.dataset.hoverId;

/** Fingers do not enter tiles as the mouse does: something is dropped on the one that they leave the screen on. */
function useTouchHover(): void {
  const dispatch = useAppDispatch();
  useEffect(() => {
    const end = (event: TouchEvent): void => {
      // Off the tiles this is undefined, and the hovered sprite stays as it was.
      const target = targetAt(pointerPosition(event));
      if (target) dispatch(setHoveredSprite(target));
    };
    // A touch event goes to the element where the touch began, not to the tile under the finger,
    // so the document listens and the tile is looked up by position.
    document.addEventListener('touchend', end);
    return () => document.removeEventListener('touchend', end);
  }, [dispatch]);
}

/** Scripts that are dragged out of the code area onto another sprite's tile are copied to it. */
function useDroppedScripts(vm: VM): void {
  const store = useStore<AppState>();
  const drop = useCallback(
    (blocks: any) => {
      // Read when the drop happens, so the callback need not change with the state.
      const {
        scratchGui: {hoveredTarget, targets, workspaceMetrics},
        locales
      } = store.getState();
      // The store hears of the pointer a moment late.
      const sprite =
        document.querySelector<HTMLElement>('[data-hover-id]:hover')?.dataset.hoverId ?? hoveredTarget.sprite;
      // No tile is known, or it is that of the sprite the scripts are already in: nothing is
      // copied.
      if (!sprite || sprite === targets.editingTarget) return;
      // Placed by the receiving sprite's workspace metrics, not by those of the one being edited.
      const placed = positionBlocksInView(blocks, workspaceMetrics.targets[sprite], locales.isRtl);
      vm.shareBlocksToTarget(placed, sprite, targets.editingTarget ?? undefined);
      store.dispatch(setReceivedBlocks(true));
    },
    [vm, store]
  );
  // Since useCallback keeps drop the same between renders, the listener is not taken off and put
  // back each time.
  useEffect(() => {
    vm.on('BLOCK_DRAG_END', drop);
    return () => void vm.off('BLOCK_DRAG_END', drop);
  }, [vm, drop]);
}
