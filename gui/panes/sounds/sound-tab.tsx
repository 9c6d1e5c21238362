/*
 * Shows the sounds of the edited sprite or stage as a list beside the editor, or a notice where
 * nothing can be edited. The store gives the list, one hook remembers which sound is selected, and
 * another makes the buttons and handlers that call the VM. The handlers are built once and look up
 * target and selection when they run. Sounds that arrive by other ways are announced through
 * newSounds, and the pane answers by selecting the last one.
 */
import {Mic, Plus, Search, Sparkles, Upload, Volume2, VolumeX} from 'lucide-react';
import {useEffect, useMemo, useRef, useState, useSyncExternalStore} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {shallowEqual, useStore} from 'react-redux';
import {safeDownloadFileName} from '../../../common/file-names';
import type {SoundRecord} from '../../../project/records';
import {EmptyState} from '../../../ui/controls/empty-state';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {ActionMenuButton} from '../../../ui/menus/action-menu';
import {DragType} from '../../base/drag-type';
import {addChosenFiles} from '../../base/media/import-files';
import {SOUND_FILES} from '../../base/media/import-sound';
import {getSharedAudioContext, onSharedAudioContext} from '../../base/media/shared-audio-context';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {activateTab, COSTUMES_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {setRestorableDeletion} from '../../base/reducers/editor/restore-deletion';
import {openSoundLibrary, openSoundRecorder} from '../../base/reducers/modals';
import {AssetPanel, type AssetItem} from '../asset-list/asset-panel';
import {areSameItems, editedTarget} from '../asset-list/edited-target';
import type {DropRecord} from '../asset-list/sortable-list';
import {ErrorBoundaryHOC} from '../../opening-and-saving/error-boundary';
import {dropOnTarget} from '../sprites/drops';
import {addSoundFile, addSurpriseSound, newSounds} from './add-sounds';
import {SoundEditor} from './sound-editor';
import speaker from './speaker.svg';
import speakerRtl from './speaker-rtl.svg';

const messages = defineMessages({
  library: {id: 'gui.soundTab.addSoundFromLibrary', defaultMessage: 'Choose a Sound'},
  file: {id: 'gui.soundTab.fileUploadSound', defaultMessage: 'Upload Sound'},
  surprise: {id: 'gui.soundTab.surpriseSound', defaultMessage: 'Surprise'},
  record: {id: 'gui.soundTab.recordSound', defaultMessage: 'Record'}
});

/** The sounds of the sprite or the stage, with the sound editor for the selected one. */
export const SoundTab = ErrorBoundaryHOC('Sound Tab')(() => {
  // Sounds and its hooks take the edited target as given, so they may mount only while there is
  // one.
  const hasTarget = useAppSelector(state => editedTarget(state) !== null);
  return hasTarget ? <Sounds /> : null;
});

function Sounds() {
  const vm = useVm();
  const isRtl = useAppSelector(state => state.locales.isRtl);
  // toItem makes new objects at each run, so areSameItems has to decide whether the list really
  // changed. Without it each store update would redraw the pane.
  const items = useAppSelector(state => editedTarget(state)!.sounds.map(toItem) as AssetItem[], areSameItems);
  // The picture is added after that comparison, and kept until the items or the writing direction
  // change.
  const pictured = useMemo(() => items.map(item => ({...item, url: isRtl ? speakerRtl : speaker})), [items, isRtl]);
  // The audio context can come into being after the first drawing, so the pane subscribes to it
  // instead of reading it once.
  const context = useSyncExternalStore(onSharedAudioContext, getSharedAudioContext);
  const [selectedIndex, select] = useSelectedSound();
  // An empty list still has the selected index 0, hence the optional access.
  const isBroken = useAppSelector(state => Boolean(editedTarget(state)!.sounds[selectedIndex]?.broken));
  const canHear = Boolean(context && vm.runtime.audioEngine);
  // The panel calls its drop handler onDrop, so that one is passed by hand. The others already
  // bear the names of the panel's props and are spread.
  const {buttons, drop, ...handlers} = useOperations(selectedIndex, select);
  return (
    <AssetPanel
      items={pictured}
      selectedItemIndex={selectedIndex}
      dragType={DragType.SOUND}
      buttons={canHear ? buttons : noButtons}
      {...handlers}
      onDrop={drop}
    >
      {items.length === 0 ? (
        <NoSounds />
      ) : !canHear ? (
        <NoAudio />
      ) : isBroken ? (
        <Unreadable />
      ) : (
        <SoundEditor soundIndex={selectedIndex} />
      )}
    </AssetPanel>
  );
}

/**
 * One shared array, so the panel gets the same value at each drawing.
 */
const noButtons: ActionMenuButton[] = [];

/**
 * The details are the length in seconds: 22050 samples at a rate of 44100 read "0.50".
 */
const toItem = (sound: SoundRecord): AssetItem => ({
  name: sound.name,
  details: (sound.sampleCount! / sound.rate!).toFixed(2),
  dragPayload: sound
});

const NoAudio = () => (
  <EmptyState
    icon={VolumeX}
    title={
      <FormattedMessage
        id="zp.soundEditorNotSupported"
        defaultMessage="Sound editor is not supported in this browser."
      />
    }
  />
);

/** With an edit of the silence that stands in for it the sound would lose its own file. */
const Unreadable = () => (
  <EmptyState
    icon={VolumeX}
    title={<FormattedMessage id="zp.soundTab.unreadable" defaultMessage="This sound cannot be read" />}
    hint={
      <FormattedMessage
        id="zp.soundTab.unreadableHint"
        defaultMessage="Its file is missing or damaged. The project keeps it as it is."
      />
    }
  />
);

const NoSounds = () => (
  <EmptyState
    icon={Volume2}
    title={<FormattedMessage id="gui.soundTab.noSounds" defaultMessage="No sounds yet" />}
    hint={
      <FormattedMessage
        id="gui.soundTab.noSoundsHint"
        defaultMessage="Add one with the round button at the lower left."
      />
    }
  />
);

/**
 * The record itself tells which sound is selected. The index only serves when that record is not,
 * or not yet, in the list.
 */
interface Selection {
  targetId: string;
  sound?: SoundRecord;
  index: number;
}

/** The selected sound stays selected when others move. Another target begins with its first one. */
function useSelectedSound(): [index: number, select: (index: number) => void] {
  // The selector returns a new object each time, so its fields are compared one by one. The count
  // is among them so that a longer or shorter list shows even if the array is still the same
  // object.
  const {targetId, sounds, count} = useAppSelector(state => {
    const {id, sounds: all} = editedTarget(state)!;
    return {targetId: id, sounds: all as SoundRecord[], count: (all as SoundRecord[]).length};
  }, shallowEqual);
  const [kept, select] = useState<Selection>({targetId, sound: sounds[0], index: 0});
  // State set while drawing takes effect in the next pass, so this pass goes on with the local
  // value. Otherwise the index would still be that of the former target. The next pass finds
  // matching ids and sets nothing.
  let selection = kept;
  if (kept.targetId !== targetId) {
    selection = {targetId, sound: sounds[0], index: 0};
    select(selection);
  }
  // Found by identity, so a sound that was moved from place 1 to place 3 is still the selected
  // one.
  const at = sounds.indexOf(selection.sound!);
  // A sound that is gone leaves its place to a neighbour: index 4 in a list of 3 becomes 2. In an
  // empty list the result is 0, not -1.
  const index = at < 0 ? Math.max(0, Math.min(selection.index, count - 1)) : at;
  // A place beyond the end stores no record, only the index. It counts as the last sound until the
  // list has grown that far.
  return [index, wanted => select({targetId, sound: sounds[wanted], index: wanted})];
}

/**
 * Returns the same handlers from one drawing to the next. Anything that changes between drawings
 * must therefore be read inside a handler, from the store or from latest.current, and not be
 * captured here.
 */
function useOperations(selectedIndex: number, select: (index: number) => void) {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const intl = useIntl();
  const fileInput = useRef<HTMLInputElement>(null);
  const latest = useLatest({selectedIndex, select});
  const operations = useMemo(() => {
    const targetId = (): string => store.getState().scratchGui.targets.editingTarget!;
    const sounds = (): SoundRecord[] => vm.runtime.getTargetById(targetId())!.getSounds();
    const upload = (): void => {
      // Read once, before the files are loaded: they all go to the target that was edited when
      // they were chosen, even if another is selected meanwhile.
      const target = targetId();
      void addChosenFiles(dispatch, fileInput.current!, file => addSoundFile(vm, file, target));
    };
    const library: ActionMenuButton = {
      title: intl.formatMessage(messages.library),
      img: Plus,
      onClick: event => {
        event.preventDefault();
        dispatch(openSoundLibrary());
      }
    };
    // Addons find the last four by their order.
    const buttons: ActionMenuButton[] = [
      library,
      {
        title: intl.formatMessage(messages.file),
        img: Upload,
        // Only opens the file dialog. The chosen files come in through fileChange.
        onClick: () => fileInput.current!.click(),
        fileInput,
        fileAccept: SOUND_FILES,
        fileMultiple: true,
        fileChange: upload
      },
      {
        title: intl.formatMessage(messages.surprise),
        img: Sparkles,
        onClick: () => void addSurpriseSound(vm, targetId())
      },
      {title: intl.formatMessage(messages.record), img: Mic, onClick: () => dispatch(openSoundRecorder())},
      {...library, img: Search}
    ];
    return {
      buttons,
      onItemClick: (index: number): void => latest.current.select(index),
      onDeleteClick(index: number): void {
        const restoreFun = vm.deleteSound(index);
        // Without a function to restore it there is nothing to offer for undoing, and the
        // selection stays.
        if (!restoreFun) return;
        dispatch(setRestorableDeletion({restoreFun, deletedItem: 'Sound'}));
        if (index >= latest.current.selectedIndex) latest.current.select(Math.max(0, index - 1));
      },
      async onDuplicateClick(index: number): Promise<void> {
        // Selecting has to wait for the copy, or the next place would still hold the sound that
        // followed the original.
        await vm.duplicateSound(index);
        latest.current.select(index + 1);
      },
      onExportClick(index: number): void {
        const {name, asset} = sounds()[index];
        // The stored bytes are saved as they are, without decoding them, so the download keeps the
        // format of the asset.
        const file = new Blob([asset!.data as BlobPart], {type: asset!.assetType.contentType});
        saveBlobAs(safeDownloadFileName(name, 'sound', asset!.dataFormat), file);
      },
      drop(drag: DropRecord): void {
        const {dragType, index, newIndex} = drag;
        // Kept for the whole drop: the item and the event that follows must name the same target,
        // even if the user switches sprites before the adding ends.
        const target = targetId();
        if (dragType === 'SOUND') vm.reorderSound(target, index!, newIndex);
        // A costume would not be seen among the sounds, so its own tab is opened without waiting
        // for it to be added.
        if (dragType === 'BACKPACK_COSTUME') dispatch(activateTab(COSTUMES_TAB_INDEX));
        if (dragType === 'BACKPACK_SOUND' || dragType === 'BACKPACK_COSTUME') {
          void dropOnTarget(store.getState(), drag, target).then(() => newSounds.emit('added', target));
        }
      }
    };
  }, [vm, dispatch, store, intl, latest]);
  useEffect(() => {
    const selectLast = (targetId: string): void => {
      const {editingTarget} = store.getState().scratchGui.targets;
      // Additions to a target that is no longer edited leave the selection alone. For the edited
      // one the length is taken from the runtime, which may be ahead of the list last drawn.
      if (targetId === editingTarget) latest.current.select(vm.runtime.getTargetById(targetId)!.getSounds().length - 1);
    };
    newSounds.on('added', selectLast);
    // Must get the very function that was registered, or the listener would outlive the pane.
    return () => void newSounds.off('added', selectLast);
  }, [vm, store, latest]);
  return operations;
}
