/*
 * Shows the costumes of the edited target beside the paint editor and carries out what the user
 * does with them. Records come from the store and changes go to the VM, while the selection is
 * local state that is checked against the target at each render. The handlers are made once and
 * outlive a change of sprite, so they look up the target when they are called. Those that wait for
 * unfinished edits hold on to the costume's record, because its index may change meanwhile.
 */
import {Brush, Plus, Search, Sparkles, Upload} from 'lucide-react';
import {useDeferredValue, useMemo, useRef, useState} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {shallowEqual, useStore} from 'react-redux';
import {safeDownloadFileName} from '../../../common/file-names';
import type {CostumeRecord} from '../../../project/records';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {ActionMenuButton} from '../../../ui/menus/action-menu';
import {DragType} from '../../lib/drag-type';
import {finishEdits} from '../../lib/finish-edits';
import {addChosenFiles} from '../../lib/media/import-files';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../reducers/app-state';
import {activateTab, SOUNDS_TAB_INDEX} from '../../reducers/editor/editor-tab';
import {setRestorableDeletion} from '../../reducers/editor/restore-deletion';
import {openBackdropLibrary, openCostumeLibrary} from '../../reducers/modals';
import {AssetPanel, type AssetItem} from '../asset-list/asset-panel';
import {areSameItems, editedTarget} from '../asset-list/edited-target';
import type {DropRecord} from '../asset-list/sortable-list';
import {dropOnTarget} from '../sprite-pane/drops';
import {addBlankCostume, addCostumeFile, addSurpriseCostume} from './add-costumes';
import {COSTUME_FILES} from './costume-upload';
import {PaintEditorWrapper} from './paint-editor-wrapper';

const messages = defineMessages({
  library: {id: 'gui.costumeTab.addCostumeFromLibrary', defaultMessage: 'Choose a Costume'},
  backdropLibrary: {id: 'gui.costumeTab.addBackdropFromLibrary', defaultMessage: 'Choose a Backdrop'},
  file: {id: 'gui.costumeTab.addFileCostume', defaultMessage: 'Upload Costume'},
  backdropFile: {id: 'gui.costumeTab.addFileBackdrop', defaultMessage: 'Upload Backdrop'},
  surprise: {id: 'gui.costumeTab.addSurpriseCostume', defaultMessage: 'Surprise'},
  blank: {id: 'gui.costumeTab.addBlankCostume', defaultMessage: 'Paint'}
});

/** The costumes of the sprite, or the backdrops of the stage, with the paint editor for the selected one. */
export function CostumeTab() {
  // This check is what permits the non-null assertions on the target in the components and hooks
  // below.
  const hasTarget = useAppSelector(state => editedTarget(state) !== null);
  return hasTarget ? <Costumes /> : null;
}

function Costumes() {
  const isStage = useAppSelector(state => editedTarget(state)!.isStage);
  // The selector builds a new array at each run, so areSameItems and not identity has to decide
  // whether the list has changed.
  const items = useAppSelector(state => editedTarget(state)!.costumes.map(toItem) as AssetItem[], areSameItems);
  const [selectedIndex, select] = useSelectedCostume();
  const {buttons, drop, ...handlers} = useOperations(isStage, select);
  // The list is seen while the paint editor still gets ready.
  const isListShown = useDeferredValue(true, false);
  // With a single costume the panel gets no delete handler, so the last one cannot be deleted from
  // here.
  return (
    <AssetPanel
      items={items}
      selectedItemIndex={selectedIndex}
      dragType={DragType.COSTUME}
      buttons={buttons}
      {...handlers}
      onDeleteClick={items.length > 1 ? handlers.onDeleteClick : undefined}
      onDrop={drop}
    >
      {isListShown && <PaintEditorWrapper selectedCostumeIndex={selectedIndex} />}
    </AssetPanel>
  );
}

/**
 * Sides are divided by the bitmap resolution and rounded up: a size of [481, 360] at resolution 2
 * reads "241 x 180". A resolution of 0 or none counts as 1, and a costume without a size has no
 * details.
 */
const toItem = (costume: CostumeRecord): AssetItem => ({
  name: costume.name,
  asset: costume.asset,
  details: costume.size?.map(side => Math.ceil(side / (costume.bitmapResolution || 1))).join(' x '),
  dragPayload: costume
});

/**
 * A choice and the conditions it was made under. It lapses as soon as the edited target has
 * another id or another number of costumes.
 */
interface Selection {
  targetId: string;
  count: number;
  costume?: CostumeRecord;
}

/**
 * The selected costume stays selected when others move. When another target is edited, and after a costume came or
 * went, it is the one that the target wears.
 */
function useSelectedCostume(): [index: number, select: (costume: CostumeRecord) => void] {
  const {targetId, count, worn, costumes} = useAppSelector(state => {
    const target = editedTarget(state)!;
    const {id, costumeCount, currentCostume} = target;
    const costumes: CostumeRecord[] = target.costumes;
    return {targetId: id, count: costumeCount, worn: currentCostume, costumes};
  }, shallowEqual);
  const [kept, setKept] = useState<Selection | null>(null);
  let selection = kept;
  // Setting state while rendering makes React render again at once, and the new selection fits the
  // target by then, so this does not loop. If a fourth costume is added and worn, count goes from
  // 3 to 4 and the selection becomes costumes[3].
  if (!selection || selection.targetId !== targetId || selection.count !== count) {
    selection = {targetId, count, costume: costumes[worn]};
    setKept(selection);
  }
  // Found by identity, so a costume dragged from 0 to 2 is still the selected one, now at 2. If
  // its record is no longer in the list, the worn index takes over, held to the last position.
  const index = costumes.indexOf(selection.costume!);
  const select = (costume: CostumeRecord): void => setKept({targetId, count, costume});
  return [index < 0 ? Math.min(worn, costumes.length - 1) : index, select];
}

function useOperations(isStage: boolean, select: (costume: CostumeRecord) => void) {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const intl = useIntl();
  const fileInput = useRef<HTMLInputElement>(null);
  // Each render makes a new select, bound to its own target and count. Read through this ref, it
  // stays out of the memo's dependencies, and the buttons and handlers keep their identity.
  const latestSelect = useLatest(select);
  return useMemo(() => {
    const targetId = (): string => store.getState().scratchGui.targets.editingTarget!;
    const costumes = (): CostumeRecord[] => vm.runtime.getTargetById(targetId())!.getCostumes();
    const upload = (): void => {
      // Noted before any file is read, so the costumes reach the sprite that was edited when the
      // files were chosen, even if the user goes to another one meanwhile.
      const target = targetId();
      void addChosenFiles(dispatch, fileInput.current!, file => addCostumeFile(vm, file, target));
    };
    const library: ActionMenuButton = {
      title: intl.formatMessage(isStage ? messages.backdropLibrary : messages.library),
      img: Plus,
      onClick: () => dispatch(isStage ? openBackdropLibrary() : openCostumeLibrary())
    };
    // Addons find the last four by their order.
    const buttons: ActionMenuButton[] = [
      library,
      {
        title: intl.formatMessage(isStage ? messages.backdropFile : messages.file),
        img: Upload,
        onClick: () => fileInput.current!.click(),
        fileInput,
        fileAccept: COSTUME_FILES,
        fileMultiple: true,
        fileChange: upload
      },
      {
        title: intl.formatMessage(messages.surprise),
        img: Sparkles,
        onClick: () => void addSurpriseCostume(vm, targetId())
      },
      {
        title: intl.formatMessage(messages.blank),
        img: Brush,
        onClick: () => void addBlankCostume(vm, intl, targetId())
      },
      {...library, img: Search}
    ];
    return {
      buttons,
      onItemClick(index: number): void {
        // The VM changes what the sprite wears. The selection must be set as well, since by itself
        // it follows the worn costume only after a change of target or count.
        vm.selectCostume(index);
        latestSelect.current(costumes()[index]);
      },
      onDeleteClick(index: number): void {
        const restoreFun = vm.deleteCostume(index);
        // When the VM gives no function to undo the deletion, the store keeps the earlier one.
        if (restoreFun) dispatch(setRestorableDeletion({restoreFun, deletedItem: 'Costume'}));
      },
      async onDuplicateClick(index: number): Promise<void> {
        const costume = costumes()[index];
        await finishEdits(vm);
        // The index is looked up again after the wait, as the costume may have moved since the
        // click.
        await vm.duplicateCostume(costumes().indexOf(costume));
      },
      async onExportClick(index: number): Promise<void> {
        const costume = costumes()[index];
        await finishEdits(vm);
        // Read after the wait, so that format and content type fit the data that is exported next.
        const {dataFormat, assetType} = costume.asset!;
        const file = new Blob([vm.getExportedCostume(costume) as BlobPart], {type: assetType.contentType});
        saveBlobAs(safeDownloadFileName(costume.name, 'costume', dataFormat), file);
      },
      drop(drag: DropRecord): void {
        const {dragType, index, newIndex} = drag;
        // A costume of this list only changes its place. Things from the backpack are added by
        // dropOnTarget, and for a sound the sounds tab is opened first.
        if (dragType === 'COSTUME') vm.reorderCostume(targetId(), index!, newIndex);
        if (dragType === 'BACKPACK_SOUND') dispatch(activateTab(SOUNDS_TAB_INDEX));
        if (dragType === 'BACKPACK_SOUND' || dragType === 'BACKPACK_COSTUME') {
          void dropOnTarget(store.getState(), drag, targetId());
        }
      }
    };
  }, [vm, dispatch, store, intl, isStage, latestSelect]);
}
