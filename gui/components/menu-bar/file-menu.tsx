/*
 * Builds the file menu from what the host page allows. Flags and optional handlers in the props
 * decide which entries exist, so a page that passes no handler for a new window, for loading or
 * for packaging has no such entry. Saving and choosing a file are left to handlers from the props,
 * while copying, remixing and new projects are requested through the store. Restore points use
 * both the store, for their window, and an event on the VM.
 */
import {
  AppWindow, Camera, Copy, Download, File, FilePlus, FolderOpen, History, Package, Save, Shuffle
} from 'lucide-react';
import {FormattedMessage, useIntl} from 'react-intl';
import type {EditorProps} from '../../containers/editor-props';
import type {MenuBarOperations} from '../../containers/menu-bar-hoc';
import {SB3Downloader} from '../../containers/sb3-downloader';
import {replaceProjectWarning} from '../../lib/load-project';
import {useAppDispatch, useAppSelector, useVm} from '../../reducers/app-state';
import {setPlayer} from '../../reducers/editor/mode';
import {closeFileMenu, fileMenuOpen, openFileMenu} from '../../reducers/menus';
import {openRestorePointModal} from '../../reducers/modals';
import {requestNewProject, saveProjectAsCopy, startRemixing} from '../../reducers/project-state';
import {hasWindow} from '../editor/lazy-windows';
import {MenuEntry, MenuGroup, MenuOpener} from './menu-primitives';
import {useShortcutKey} from './use-shortcut-key';

export function FileMenu(props: EditorProps & MenuBarOperations) {
  // The defaults make sure that the request for a new project below gets a boolean, also when the
  // page leaves these flags out.
  const {canSave = false, canCreateNew = false, canCreateCopy, canRemix} = props;
  const {onClickNewWindow, onClickPackager, onStartSelectingFileUpload, confirmReadyToReplaceProject} = props;
  const dispatch = useAppDispatch();
  const vm = useVm();
  const open = useAppSelector(fileMenuOpen);
  const key = useShortcutKey();
  const intl = useIntl();

  const startNew = (): void => {
    // Asked before anything is changed, so a refusal leaves both the project and the player mode
    // as they are.
    if (!confirmReadyToReplaceProject(intl.formatMessage(replaceProjectWarning))) return;
    // Player mode is switched off only after consent, and before the new project is requested.
    dispatch(setPlayer(false));
    // True only if the page can both save and create projects; either one alone gives false.
    dispatch(requestNewProject(canSave && canCreateNew));
  };
  // SB3Downloader hands its child function the download action as the second argument, and the
  // entry only has to call it. Both entries for restore points depend on the restorePointModal
  // window being registered. The one that creates a point merely emits an event on the VM, so its
  // name has to match what the listener waits for.
  return (
    <MenuOpener
      dataItem="file"
      icon={File}
      label={<FormattedMessage id="gui.menuBar.file" defaultMessage="File" />}
      open={open}
      onOpen={() => dispatch(openFileMenu())}
      onClose={() => dispatch(closeFileMenu())}
    >
      <MenuGroup>
        <MenuEntry icon={FilePlus} onClick={startNew}>
          <FormattedMessage id="gui.menuBar.new" defaultMessage="New" />
        </MenuEntry>
        {onClickNewWindow && (
          <MenuEntry icon={AppWindow} onClick={onClickNewWindow}>
            <FormattedMessage id="zp.menuBar.newWindow" defaultMessage="New window" />
          </MenuEntry>
        )}
      </MenuGroup>
      <MenuGroup>
        {canSave && (
          <MenuEntry icon={Save} shortcut={key('save')} onClick={props.handleSaveProject}>
            <FormattedMessage id="gui.menuBar.saveNow" defaultMessage="Save now" />
          </MenuEntry>
        )}
        {canCreateCopy && (
          <MenuEntry icon={Copy} shortcut={key('saveAsCopy')} onClick={() => dispatch(saveProjectAsCopy())}>
            <FormattedMessage id="gui.menuBar.saveAsCopy" defaultMessage="Save as a copy" />
          </MenuEntry>
        )}
        {canRemix && (
          <MenuEntry icon={Shuffle} onClick={() => dispatch(startRemixing())}>
            <FormattedMessage id="gui.menuBar.remix" defaultMessage="Remix" />
          </MenuEntry>
        )}
      </MenuGroup>
      <MenuGroup>
        {onStartSelectingFileUpload && (
          <MenuEntry icon={FolderOpen} shortcut={key('loadFromComputer')} onClick={onStartSelectingFileUpload}>
            <FormattedMessage id="gui.menuBar.loadFromComputer" defaultMessage="Load from your computer" />
          </MenuEntry>
        )}
        <SB3Downloader showSaveFilePicker={props.showSaveFilePicker}>
          {(_, download) => (
            <MenuEntry icon={Download} onClick={download}>
              <FormattedMessage id="gui.menuBar.saveToComputer" defaultMessage="Save to your computer" />
            </MenuEntry>
          )}
        </SB3Downloader>
      </MenuGroup>
      <MenuGroup>
        {onClickPackager && (
          <MenuEntry icon={Package} shortcut={key('packageProject')} onClick={onClickPackager}>
            <FormattedMessage id="zp.menuBar.package" defaultMessage="Package project" />
          </MenuEntry>
        )}
      </MenuGroup>
      {hasWindow('restorePointModal') && (
        <MenuGroup>
          <MenuEntry icon={History} shortcut={key('restorePoints')} onClick={() => dispatch(openRestorePointModal())}>
            <FormattedMessage id="zp.menuBar.restorePoints" defaultMessage="Restore points" />
          </MenuEntry>
          <MenuEntry icon={Camera} keepsOpen onClick={() => vm.emit('TRIGGER_MANUAL_RESTORE_POINT')}>
            <FormattedMessage id="zp.menuBar.createRestorePoint" defaultMessage="Create restore point" />
          </MenuEntry>
        </MenuGroup>
      )}
    </MenuOpener>
  );
}
