/*
 * Describes the editing commands, and the key of the chat, as plain records. Labels, enabled
 * states and actions are mostly functions that read the store through gui when they are called, so
 * a toggle such as turbo mode shows and flips the state of that moment. Undo and redo go to
 * whichever owner currentUndoOwner names. Copy, paste, cut and chat share one record that does
 * nothing when run.
 */
import {Cloud, Gauge, Puzzle, Redo2, RotateCcw, Undo2, Zap} from 'lucide-react';
import {defineMessages} from 'react-intl';
import {isDesktopApp} from '../../../ui/desktop/is-desktop-app';
import {forgetRestorableDeletion} from '../../base/reducers/editor/restore-deletion';
import type {AppState} from '../../base/reducers/app-state';
import {FAST_FRAMERATE, setCloud, STANDARD_FRAMERATE} from '../../base/reducers/zp';
import type {Command, Editor} from '../../base/commands/command';
import {byOperation} from '../../base/commands/operations';
import {currentUndoOwner, isUndoKnown} from '../../base/commands/undo';

const messages = defineMessages({
  '': {id: 'gui.menuBar.restore', defaultMessage: 'Restore'},
  Sprite: {id: 'gui.menuBar.restoreSprite', defaultMessage: 'Restore Sprite'},
  Sound: {id: 'gui.menuBar.restoreSound', defaultMessage: 'Restore Sound'},
  Costume: {id: 'gui.menuBar.restoreCostume', defaultMessage: 'Restore Costume'},
  turboOn: {id: 'gui.menuBar.turboModeOn', defaultMessage: 'Turn on Turbo Mode'},
  turboOff: {id: 'gui.menuBar.turboModeOff', defaultMessage: 'Turn off Turbo Mode'},
  fastOn: {id: 'zp.menuBar.60on', defaultMessage: 'Turn on custom FPS Mode'},
  fastOff: {id: 'zp.menuBar.60off', defaultMessage: 'Turn off custom FPS Mode'},
  cloudOn: {id: 'zp.menuBar.cloudOn', defaultMessage: 'Enable Cloud Variables'},
  cloudOff: {id: 'zp.menuBar.cloudOff', defaultMessage: 'Disable Cloud Variables'},
  noCloud: {id: 'zp.menuBar.cloudUnavailable', defaultMessage: 'Cloud Variables are not Available'}
});

const gui = ({store}: Editor): AppState['scratchGui'] => store.getState().scratchGui;

/**
 * Compares with one constant, so a framerate that is neither FAST_FRAMERATE nor STANDARD_FRAMERATE
 * counts as not fast, and the next run sets FAST_FRAMERATE.
 */
const isFast = (editor: Editor): boolean => gui(editor).zp.framerate === FAST_FRAMERATE;
/**
 * The desktop application can use cloud variables at any time; elsewhere they need
 * hasEverEnteredEditor to be false still.
 */
const canUseCloud = (editor: Editor): boolean => isDesktopApp() || !gui(editor).mode.hasEverEnteredEditor;

/** Keys that the parts of the page hear themselves; here they have their place in the list. */
const heardElsewhere: Pick<Command, 'action' | 'leavesKey' | 'isOffered' | 'run'> = {
  action: null,
  leavesKey: () => true,
  isOffered: () => false,
  run: () => {}
};

export const editCommands: Command[] = [
  {
    id: 'undo',
    key: 'Ctrl+Z',
    category: 'edit',
    action: ['vm', 'postUndo'],
    label: {id: 'shortcut.undo', defaultMessage: 'Undo'},
    menu: ['edit', 2, 1],
    icon: Undo2,
    menuLabel: {id: 'gui.menuBar.undo', defaultMessage: 'Undo'},
    keepsMenu: true,
    // The owner is asked for anew on each call, as it may differ between calls; with no owner the
    // command is disabled and run does nothing.
    isEnabled: () => currentUndoOwner()?.canUndo() ?? false,
    // While isUndoKnown is false, the key is left to the page instead of being taken here.
    leavesKey: () => !isUndoKnown(),
    run: () => currentUndoOwner()?.undo()
  },
  {
    id: 'redo',
    key: 'Ctrl+Y',
    category: 'edit',
    action: ['vm', 'postRedo'],
    label: {id: 'shortcut.redo', defaultMessage: 'Redo'},
    menu: ['edit', 2, 2],
    icon: Redo2,
    menuLabel: {id: 'gui.menuBar.redo', defaultMessage: 'Redo'},
    keepsMenu: true,
    isEnabled: () => currentUndoOwner()?.canRedo() ?? false,
    leavesKey: () => !isUndoKnown(),
    run: () => currentUndoOwner()?.redo()
  },
  {
    id: 'copy',
    key: 'Ctrl+C',
    category: 'edit',
    ...heardElsewhere,
    label: {id: 'shortcut.copy', defaultMessage: 'Copy'}
  },
  {
    id: 'paste',
    key: 'Ctrl+V',
    category: 'edit',
    ...heardElsewhere,
    label: {id: 'shortcut.paste', defaultMessage: 'Paste'}
  },
  {
    id: 'cut',
    key: 'Ctrl+X',
    category: 'edit',
    ...heardElsewhere,
    label: {id: 'shortcut.cut', defaultMessage: 'Cut'}
  },
  {
    id: 'restoreDeletion',
    menu: ['edit', 1, 1],
    icon: RotateCcw,
    // deletedItem is itself the key into messages, so a new kind of deleted item needs an entry of
    // the same name there.
    label: editor => messages[gui(editor).restoreDeletion.deletedItem],
    isOffered: editor => !gui(editor).mode.isPlayerOnly,
    isEnabled: editor => gui(editor).restoreDeletion.restoreFun !== null,
    run: editor => {
      // Read before the dispatch, so the function is still at hand once the store has been told to
      // forget it.
      const {restoreFun} = gui(editor).restoreDeletion;
      editor.store.dispatch(forgetRestorableDeletion());
      return restoreFun?.();
    }
  },
  {
    id: 'addons',
    menu: ['edit', 3, 1],
    icon: Puzzle,
    ...byOperation('openAddonSettings'),
    label: {id: 'zp.menuBar.addons', defaultMessage: 'Addons'}
  },
  {
    id: 'turboMode',
    menu: ['edit', 3, 3],
    icon: Zap,
    keepsMenu: true,
    label: editor => (gui(editor).vmStatus.turbo ? messages.turboOff : messages.turboOn),
    // The flipped value goes to the vm and not to the store, so the label changes only when
    // vmStatus.turbo follows.
    run: editor => editor.vm.setTurboMode(!gui(editor).vmStatus.turbo)
  },
  {
    id: 'framerate',
    menu: ['edit', 3, 4],
    icon: Gauge,
    keepsMenu: true,
    label: editor => (isFast(editor) ? messages.fastOff : messages.fastOn),
    run: editor => editor.vm.setFramerate(isFast(editor) ? STANDARD_FRAMERATE : FAST_FRAMERATE)
  },
  {
    id: 'cloudVariables',
    menu: ['edit', 3, 5],
    icon: Cloud,
    keepsMenu: true,
    label: editor => {
      // Tested before the setting, so the label says unavailable even where zp.cloud is true;
      // isEnabled uses the same test.
      if (!canUseCloud(editor)) return messages.noCloud;
      return gui(editor).zp.cloud ? messages.cloudOff : messages.cloudOn;
    },
    isEnabled: canUseCloud,
    run: editor => editor.store.dispatch(setCloud(!gui(editor).zp.cloud))
  }
];

export const chatCommand: Command = {
  id: 'collaborationChat',
  key: '/',
  category: 'collaboration',
  ...heardElsewhere,
  label: {id: 'shortcut.collaborationChat', defaultMessage: 'Collaboration Chat'}
};
