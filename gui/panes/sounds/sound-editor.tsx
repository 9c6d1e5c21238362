/*
 * Shows the editor for one sound and carries edits from buttons and keys to an EditedSound.
 * SoundEditor reads the sound's data from the store and its buffer from the VM, and ShownSound,
 * which needs both, is rendered once they are there. The EditedSound holds the editing state, to
 * which the view, the undo commands and the key listener all turn, so it must be replaced as soon
 * as another sound is shown. Copied samples lie in a variable of the module and outlive the
 * component.
 */
import {useEffect, useRef, useState, useSyncExternalStore, type RefObject} from 'react';
import {shallowEqual} from 'react-redux';
import type {SoundRecord} from '../../../project/records';
import {keyName} from '../../../ui/commands/key-strings';
import {useLatest} from '../../../ui/hooks/use-latest';
import {addUndoOwner, currentUndoOwner, isKeyForOthers} from '../../base/commands/undo';
import type {VM} from '../../../vm/virtual-machine';
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import {editedTarget} from '../asset-list/edited-target';
import {useNameField} from '../asset-list/list-points';
import {addSoundFromSamples} from './add-sounds';
import {EditedSound} from './edited-sound';
import type {Samples} from './sample-player';
import {SoundEditorView} from './sound-editor-view';

/** What was copied last, for other sounds and sprites, too. */
let clipboard: Samples | null = null;

/** Edits a sound of the project in place. */
export function SoundEditor({soundIndex}: {soundIndex: number}) {
  const vm = useVm();
  // The selector builds a new object on every run. The shallow comparison keeps the editor from
  // rendering again while each field is the same, which also means that a new buffer object is
  // noticed.
  const shown = useAppSelector(state => {
    const {id: targetId, sounds} = editedTarget(state)!;
    // The index may point past the end after a sound was deleted: with 3 sounds, 3 becomes 2. The
    // list must hold at least one sound, as the record is taken apart at once.
    const index = Math.min(soundIndex, sounds.length - 1);
    const {name, soundId, sampleCount, rate, asset}: SoundRecord = sounds[index];
    const buffer = vm.getSoundBuffer(index, targetId);
    return {targetId, index, name, soundId, duration: sampleCount! / rate!, size: asset?.data.length ?? 0, buffer};
  }, shallowEqual);
  const [copied, setCopied] = useState(clipboard);
  const copy = (samples: Samples): void => {
    // The variable serves editors that are mounted later; the state makes this one render again,
    // so that pasting becomes possible at once.
    clipboard = samples;
    setCopied(samples);
  };
  const {soundId, buffer} = shown;
  if (!buffer || soundId === undefined) return null;
  return <ShownSound vm={vm} {...shown} soundId={soundId} buffer={buffer} copied={copied} onCopy={copy} />;
}

/**
 * Unlike in the store, soundId and buffer are certain here, so the hooks of ShownSound can use
 * them without a check. The duration is in seconds, samples divided by rate.
 */
interface ShownProps {
  vm: VM;
  targetId: string;
  index: number;
  soundId: string;
  buffer: AudioBuffer;
  name: string;
  duration: number;
  size: number;
  copied: Samples | null;
  onCopy: (samples: Samples) => void;
}

function ShownSound({vm, targetId, index, soundId, buffer, name, duration, size, copied, onCopy}: ShownProps) {
  const sound = useEditedSound(vm, targetId, soundId, buffer);
  const nameField = useNameField('sound', name);
  // React compares the snapshots by identity, so sound.state has to stay the same object until
  // something changes.
  const state = useSyncExternalStore(sound.subscribe, () => sound.state);
  const copy = (): void => onCopy(sound.copy());
  const paste = (): void => {
    if (copied) void sound.paste(copied);
  };
  const element = useRef<HTMLDivElement>(null);
  useSoundKeys(element, sound, copy, paste);
  // The getters read the element and the state when they are asked, so registering again is needed
  // only for another sound. What addUndoOwner returns is the effect's cleanup.
  useEffect(
    () =>
      addUndoOwner({
        element: () => element.current,
        canUndo: () => sound.state.canUndo,
        canRedo: () => sound.state.canRedo,
        undo: sound.undo,
        redo: sound.redo,
        subscribe: sound.subscribe
      }),
    [sound]
  );
  return (
    <SoundEditorView
      ref={element}
      sound={sound}
      state={state}
      name={nameField.text}
      duration={duration}
      size={size}
      isStereo={buffer.numberOfChannels !== 1}
      canPaste={copied !== null}
      onChangeName={typed => vm.renameSound(index, nameField.wholeName(typed), targetId)}
      onCopy={copy}
      onPaste={paste}
      onCopyToNew={() => {
        // The samples also go to the clipboard, just as with a plain copy.
        const samples = sound.copy();
        onCopy(samples);
        void addSoundFromSamples(vm, samples, name, targetId);
      }}
    />
  );
}

/** Begins anew with another sound, and when somebody else has changed this one. */
function useEditedSound(vm: VM, targetId: string, soundId: string, buffer: AudioBuffer): EditedSound {
  const create = (): EditedSound => new EditedSound(vm, targetId, soundId, buffer);
  const [kept, setKept] = useState(create);
  let sound = kept;
  // Setting state while rendering makes React render again at once. The local variable already
  // holds the new sound, so this pass does not use the old one either.
  if (!kept.isStill(soundId, buffer)) {
    sound = create();
    setKept(sound);
  }
  // What show returns, if it is a function, runs when the sound is replaced or the editor goes
  // away.
  useEffect(() => sound.show(), [sound]);
  return sound;
}

function useSoundKeys(
  element: RefObject<Element | null>,
  sound: EditedSound,
  copy: () => void,
  paste: () => void
): void {
  const isFullScreen = useAppSelector(state => state.scratchGui.mode.isFullScreen);
  // The listener reads the newest callbacks through this ref and need not be added again on each
  // render.
  const latest = useLatest({copy, paste, isFullScreen});
  useEffect(() => {
    const press = (event: KeyboardEvent): void => {
      // In a window the keys are for what it shows.
      const isInUse = currentUndoOwner()?.element() === element.current;
      if (latest.current.isFullScreen || !isInUse || !isForSound(event)) return;
      // Only a key that has an action loses its usual effect in the browser.
      const action = findAction(event, sound, latest.current);
      if (!action) return;
      event.preventDefault();
      action();
    };
    document.addEventListener('keydown', press);
    return () => document.removeEventListener('keydown', press);
  }, [element, sound, latest]);
}

/** Keys count on the page itself and in the sound tab, where nobody types. */
function isForSound(event: KeyboardEvent): boolean {
  const {target, key} = event;
  const element = target as HTMLElement;
  if (element === document.body || element === document.documentElement) return !isKeyForOthers(event);
  if (element.isContentEditable || element.matches('input, textarea, select')) return false;
  // There it presses the button.
  if (key === ' ' && element.matches('button, [role="button"]')) return false;
  // Elsewhere on the page, outside a tab panel, the keys are not for the sound.
  return element.closest('[role="tabpanel"]') !== null;
}

function findAction(
  event: KeyboardEvent,
  sound: EditedSound,
  {copy, paste}: {copy: () => void; paste: () => void}
): (() => unknown) | null {
  const {state} = sound;
  const {key, ctrlKey, metaKey, shiftKey} = event;
  // With Ctrl or Meta held, the plain keys below are never reached, so Ctrl+Delete removes
  // nothing.
  if (ctrlKey || metaKey) {
    switch (keyName(event)) {
      // Other keys for taking back are commands of the page.
      case 'z':
        return shiftKey && state.canRedo ? sound.redo : null;
      case 'c':
        return copy;
      case 'v':
        return paste;
      case 'a':
        // A selection is given in fractions of the sound, so 0 to 1 is all of it.
        return () => sound.select({start: 0, end: 1});
      default:
        return null;
    }
  }
  switch (key) {
    case ' ':
      // Null means that nothing plays. A playhead of 0 is a sound at its very start, so the test
      // must not be for a falsy value.
      return state.playhead === null ? sound.play : sound.stop;
    case 'Delete':
    case 'Backspace':
      return () => (shiftKey ? sound.crop() : sound.delete());
    case 'Escape':
      return () => sound.select(null);
    default:
      return null;
  }
}
