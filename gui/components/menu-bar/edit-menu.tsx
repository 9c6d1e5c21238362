/*
 * Builds the edit menu out of groups that each fetch their own state, so the menu itself needs to
 * know only whether it is open. Restoring and the runtime settings come from the hooks of
 * edit-providers, which read the store. Undo and redo have no state there: they ask the workspace
 * held by AddonHooks and follow its change events.
 */
import {
  CircleHelp, Cloud, Gauge, Pencil, Puzzle, Redo2, RotateCcw, Undo2, UserPen, Zap
} from 'lucide-react';
import {useEffect, useState} from 'react';
import {defineMessages, FormattedMessage} from 'react-intl';
import {AddonHooks} from '../../addons/hooks';
import type {EditorProps} from '../../containers/editor-props';
import {useAppDispatch, useAppSelector} from '../../reducers/app-state';
import {closeEditMenu, editMenuOpen, openEditMenu} from '../../reducers/menus';
import {openHelpModal} from '../../reducers/modals';
import {hasWindow} from '../editor/lazy-windows';
import {
  useChangeUsername, useCloudVariables, useFramerate, useRestoreDeletion, useTurboMode
} from './edit-providers';
import {MenuEntry, MenuGroup, MenuOpener} from './menu-primitives';
import {useShortcutKey} from './use-shortcut-key';

/**
 * Looked up by the store's deletedItem, which the costume tab, for one, sets to 'Costume'. A new
 * kind of deletion needs its message here, or FormattedMessage gets no id.
 */
const restoreMessages = defineMessages({
  '': {id: 'gui.menuBar.restore', defaultMessage: 'Restore'},
  Sprite: {id: 'gui.menuBar.restoreSprite', defaultMessage: 'Restore Sprite'},
  Sound: {id: 'gui.menuBar.restoreSound', defaultMessage: 'Restore Sound'},
  Costume: {id: 'gui.menuBar.restoreCostume', defaultMessage: 'Restore Costume'}
});

export function EditMenu({onClickAddonSettings}: Pick<EditorProps, 'onClickAddonSettings'>) {
  const dispatch = useAppDispatch();
  const open = useAppSelector(editMenuOpen);
  // The help group is left out when no window is registered as helpModal.
  return (
    <MenuOpener
      dataItem="edit"
      icon={Pencil}
      label={<FormattedMessage id="gui.menuBar.edit" defaultMessage="Edit" />}
      open={open}
      onOpen={() => dispatch(openEditMenu())}
      onClose={() => dispatch(closeEditMenu())}
    >
      <RestoreEntry />
      <UndoEntries />
      <RuntimeEntries onClickAddonSettings={onClickAddonSettings} />
      {hasWindow('helpModal') && (
        <MenuGroup>
          <MenuEntry icon={CircleHelp} onClick={() => dispatch(openHelpModal())}>
            <FormattedMessage id="vn.menuBar.help" defaultMessage="Help" />
          </MenuEntry>
        </MenuGroup>
      )}
    </MenuOpener>
  );
}

function RestoreEntry() {
  // The hooks come before the check for player mode, because React needs the same hooks to run at
  // each render.
  const isPlayerOnly = useAppSelector(state => state.scratchGui.mode.isPlayerOnly);
  const {restore, restorable, deletedItem} = useRestoreDeletion();
  return !isPlayerOnly && (
    <MenuGroup>
      <MenuEntry icon={RotateCcw} disabled={!restorable} onClick={restore}>
        <FormattedMessage {...restoreMessages[deletedItem]} />
      </MenuEntry>
    </MenuGroup>
  );
}

/** What the code area can take back and do again. */
function undoState(): {canUndo: boolean; canRedo: boolean} {
  // There may be no workspace. Both lengths are then undefined, and as undefined > 0 is false,
  // both entries are disabled.
  const workspace = AddonHooks.blocklyWorkspace;
  return {canUndo: workspace?.getUndoStack?.().length > 0, canRedo: workspace?.getRedoStack?.().length > 0};
}

function UndoEntries() {
  // React calls undoState itself for the first render, so the entries are right before any event
  // has come.
  const [{canUndo, canRedo}, setState] = useState(undoState);
  const key = useShortcutKey();
  useEffect(() => {
    // The workspace notes an event after it has told of it.
    const update = (): unknown => setTimeout(() => setState(undoState()));
    // Kept in a constant, so that the clean-up takes the listener off the same workspace it was
    // added to, even if AddonHooks holds another one by then.
    const workspace = AddonHooks.blocklyWorkspace;
    workspace?.addChangeListener(update);
    return () => workspace?.removeChangeListener(update);
  }, []);
  // Calling undo(false) or undo(true) only makes the click handler; the flag tells the workspace
  // to redo. The stacks are read again right after the step, without waiting for the listener:
  // with one step to undo, the click disables Undo and enables Redo while the menu stays open.
  const undo = (redo: boolean) => (): void => {
    AddonHooks.blocklyWorkspace?.undo(redo);
    setState(undoState());
  };
  return (
    <MenuGroup>
      <MenuEntry icon={Undo2} shortcut={key('undo')} disabled={!canUndo} keepsOpen onClick={undo(false)}>
        <FormattedMessage id="gui.menuBar.undo" defaultMessage="Undo" />
      </MenuEntry>
      <MenuEntry icon={Redo2} shortcut={key('redo')} disabled={!canRedo} keepsOpen onClick={undo(true)}>
        <FormattedMessage id="gui.menuBar.redo" defaultMessage="Redo" />
      </MenuEntry>
    </MenuGroup>
  );
}

function RuntimeEntries({onClickAddonSettings}: Pick<EditorProps, 'onClickAddonSettings'>) {
  const turbo = useTurboMode();
  const framerate = useFramerate();
  const cloud = useCloudVariables();
  const changeUsername = useChangeUsername();
  // The handler for addons is wrapped so that it does not receive the click event as an argument.
  // Without a handler there is no entry, and the one for the username depends on its window being
  // registered.
  return (
    <MenuGroup>
      {onClickAddonSettings && (
        <MenuEntry icon={Puzzle} onClick={() => onClickAddonSettings()}>
          <FormattedMessage id="zp.menuBar.addons" defaultMessage="Addons" />
        </MenuEntry>
      )}
      {hasWindow('usernameModal') && (
        <MenuEntry icon={UserPen} onClick={changeUsername}>
          <FormattedMessage id="zp.menuBar.changeUsername" defaultMessage="Change Username" />
        </MenuEntry>
      )}
      <MenuEntry icon={Zap} keepsOpen onClick={turbo.toggle}>
        {turbo.turboMode ?
          <FormattedMessage id="gui.menuBar.turboModeOff" defaultMessage="Turn off Turbo Mode" /> :
          <FormattedMessage id="gui.menuBar.turboModeOn" defaultMessage="Turn on Turbo Mode" />}
      </MenuEntry>
      <MenuEntry icon={Gauge} keepsOpen onClick={framerate.change}>
        {framerate.isFast ?
          <FormattedMessage id="zp.menuBar.60off" defaultMessage="Turn off custom FPS Mode" /> :
          <FormattedMessage id="zp.menuBar.60on" defaultMessage="Turn on custom FPS Mode" />}
      </MenuEntry>
      <MenuEntry icon={Cloud} keepsOpen disabled={!cloud.canUse} onClick={cloud.toggle}>
        <CloudText {...cloud} />
      </MenuEntry>
    </MenuGroup>
  );
}

function CloudText({enabled, canUse}: {enabled: boolean; canUse: boolean}) {
  // Asked before enabled, since the store may hold cloud variables as enabled while they cannot be
  // used. The text then says so instead of offering to disable them.
  if (!canUse) {
    return <FormattedMessage id="zp.menuBar.cloudUnavailable" defaultMessage="Cloud Variables are not Available" />;
  }
  return enabled ?
    <FormattedMessage id="zp.menuBar.cloudOff" defaultMessage="Disable Cloud Variables" /> :
    <FormattedMessage id="zp.menuBar.cloudOn" defaultMessage="Enable Cloud Variables" />;
}
