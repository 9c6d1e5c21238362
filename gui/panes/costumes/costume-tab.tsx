/*
 * Shows the costumes of the edited target as a list with the paint editor for the selected one,
 * and carries out what the user does to them. `CostumeTab` renders nothing without a target, so
 * `Costumes` and its hooks can rely on one. `useSelectedCostume` remembers a costume record
 * instead of an index, and `useOperations` turns clicks, uploads and drops into calls on the VM.
 * Operations that first wait for unfinished edits hold on to the record and look its index up
 * afterwards, since the list may have changed meanwhile.
 */
import {Brush, Plus, Search, Sparkles, Upload} from 'lucide-react';
import {useDeferredValue, useEffect, useMemo, useRef, useState} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {shallowEqual, useStore} from 'react-redux';
import {safeDownloadFileName} from '../../../common/file-names';
import type {CostumeRecord} from '../../../project/records';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {ActionMenuButton} from '../../../ui/menus/action-menu';
import {DragType} from '../../base/drag-type';
import {finishEdits} from '../../base/finish-edits';
import {addChosenFiles} from '../../base/media/import-files';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {activateTab, SOUNDS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {setRestorableDeletion} from '../../base/reducers/editor/restore-deletion';
import {openBackdropLibrary, openCostumeLibrary} from '../../base/reducers/modals';
import {AssetPanel, type AssetItem} from '../asset-list/asset-panel';
import {areSameItems, editedTarget} from '../asset-list/edited-target';
import type {DropRecord} from '../asset-list/sortable-list';
import {dropOnTarget} from '../sprites/drops';
import {addBlankCostume, addCostumeFile, addSurpriseCostume} from './add-costumes';
import {COSTUME_FILES, exportCostumeFile} from './costume-upload';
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
  const hasTarget = useAppSelector(state => editedTarget(state) !== null);
  return hasTarget ? <Costumes /> : null;
}

function Costumes() {
  const isStage = useAppSelector(state => editedTarget(state)!.isStage);
  // The mapping makes a new array each time, so `areSameItems` decides whether there is anything
  // to render.
  const items = useAppSelector(state => editedTarget(state)!.costumes.map(toItem) as AssetItem[], areSameItems);
  const [selectedIndex, select] = useSelectedCostume();
  // `drop` is taken out because the panel knows it as `onDrop`. The delete handler is overridden
  // behind the spread, which leaves the last remaining costume without one.
  const {buttons, drop, ...handlers} = useOperations(isStage, select);
  // The list is seen while the paint editor still gets ready.
  const isListShown = useDeferredValue(true, false);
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
 * The size is divided by the resolution and rounded up: 25 by 31 at resolution 2 reads "13 x 16".
 * A missing resolution counts as 1, and without a size there are no details.
 */
const toItem = (costume: CostumeRecord): AssetItem => ({
  name: costume.name,
  asset: costume.asset,
  details: costume.size?.map(side => Math.ceil(side / (costume.bitmapResolution || 1))).join(' x '),
  dragPayload: costume
});

/**
 * The selected costume stays selected as long as it exists, whatever the target wears; only one that the user adds takes
 * its place. Another target begins with the one that it wears.
 */
function useSelectedCostume(): [index: number, select: (costume: CostumeRecord) => void] {
  const vm = useVm();
  const {worn, costumes} = useAppSelector(state => {
    const {id, costumeCount, currentCostume: worn, costumes} = editedTarget(state)!;
    // The first two tell of changes, for the list changes in place.
    return {id, costumeCount, worn, costumes: costumes as CostumeRecord[]};
  }, shallowEqual);
  const [kept, select] = useState<CostumeRecord>();
  // A kept costume that is no longer in the list, because it was deleted or belongs to another
  // target, gives way to the worn one. If the worn index lies past the end, such as 3 among three
  // costumes, the last one is taken.
  const selected = costumes.includes(kept!) ? kept : (costumes[worn] ?? costumes.at(-1));
  // React renders again at once when state is set during rendering. The comparison ends this,
  // since `selected` and `kept` agree the next time, also when both are undefined.
  if (selected !== kept) select(selected);
  useEffect(() => {
    // Changes from 'replay' are passed over, and so are costumes that went to a target other than
    // the edited one.
    const selectAdded = (costume: CostumeRecord | null): void => {
      const isOwn = vm.changeSource !== 'replay';
      if (costume && isOwn && vm.editingTarget?.getCostumes().includes(costume)) select(costume);
    };
    const stops = [vm.points.addCostume.after(selectAdded), vm.points.duplicateCostume.after(selectAdded)];
    return () => stops.forEach(stop => stop());
  }, [vm]);
  // Gives -1 when there are no costumes at all.
  return [costumes.indexOf(selected!), select];
}

/**
 * The handlers ask the store for the target when they are called, so they can stay the same
 * objects while the user goes from sprite to sprite. Only a change such as that between sprite and
 * stage, which need different texts, builds them again.
 */
function useOperations(isStage: boolean, select: (costume: CostumeRecord) => void) {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const intl = useIntl();
  const fileInput = useRef<HTMLInputElement>(null);
  const latestSelect = useLatest(select);
  return useMemo(() => {
    const targetId = (): string => store.getState().scratchGui.targets.editingTarget!;
    const costumes = (): CostumeRecord[] => vm.runtime.getTargetById(targetId())!.getCostumes();
    const upload = (): void => {
      // Read once for the whole choice, so files that are still being loaded go to this target
      // even if the user opens another one.
      const target = targetId();
      void addChosenFiles(dispatch, fileInput.current!, file => addCostumeFile(vm, file, target));
    };
    // Serves twice below: as the main button and, with another picture, as the last of the further
    // ones.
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
      // Makes the target wear the costume and selects it in the list; these are separate, as a
      // script may change the first without the second.
      onItemClick(index: number): void {
        vm.selectCostume(index);
        latestSelect.current(costumes()[index]);
      },
      // If the record stood at index 2 and the costume at index 0 goes during the wait, index 1 is
      // deleted. Restoring is offered only when the VM returns a function for it.
      async onDeleteClick(index: number): Promise<void> {
        const costume = costumes()[index];
        await finishEdits(vm);
        const restoreFun = vm.deleteCostume(costumes().indexOf(costume));
        if (restoreFun) dispatch(setRestorableDeletion({restoreFun, deletedItem: 'Costume'}));
      },
      async onDuplicateClick(index: number): Promise<void> {
        const costume = costumes()[index];
        // Waiting first lets the copy have the latest strokes too.
        await finishEdits(vm);
        await vm.duplicateCostume(costumes().indexOf(costume));
      },
      async onExportClick(index: number): Promise<void> {
        const costume = costumes()[index];
        await finishEdits(vm);
        // Read after the wait, because finishing an edit can give the costume another asset and
        // format.
        const {dataFormat, assetType} = costume.asset!;
        const file = new Blob([exportCostumeFile(vm, costume) as BlobPart], {type: assetType.contentType});
        saveBlobAs(safeDownloadFileName(costume.name, 'costume', dataFormat), file);
      },
      // Costumes from the list itself are only reordered. Things from the backpack are added to
      // the target, for sounds after switching to their tab. Other kinds of drags do nothing here.
      drop(drag: DropRecord): void {
        const {dragType, index, newIndex} = drag;
        if (dragType === 'COSTUME') vm.reorderCostume(targetId(), index!, newIndex);
        if (dragType === 'BACKPACK_SOUND') dispatch(activateTab(SOUNDS_TAB_INDEX));
        if (dragType === 'BACKPACK_SOUND' || dragType === 'BACKPACK_COSTUME') {
          void dropOnTarget(store.getState(), drag, targetId());
        }
      }
    };
  }, [vm, dispatch, store, intl, isStage, latestSelect]);
}
