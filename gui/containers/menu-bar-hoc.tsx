/*
 * Wraps the menu bar and gives it operations for saving, asking and showing messages, all bound to
 * the one store. The same save functions also go to the shortcut engine, so menu and shortcut act
 * alike.
 */
import {useEffect, useMemo, type ComponentType} from 'react';
import {useStore} from 'react-redux';
import {updateCallbacks} from '../lib/shortcuts/engine';
import type {AppState} from '../reducers/app-state';
import {showSimpleDialog, type SimpleDialogConfig} from '../reducers/modals';
import {showToast} from '../reducers/toast';
import type {EditorProps} from './editor-props';
import {createSaveOperations} from './save-bindings';

/** What the menu bar can do beside dispatching to the store. */
export interface MenuBarOperations {
  /** Asks only when there is something to lose. */
  confirmReadyToReplaceProject: (message: string) => boolean;
  shouldSaveBeforeTransition: () => boolean;
  /** Into the file that the project came from, or else where the user says. */
  handleSaveProject: () => Promise<void>;
  openSimpleDialog: (config: SimpleDialogConfig) => void;
  showToast: (message: string, type?: string, position?: string) => void;
}

type MenuBarComponent = ComponentType<EditorProps & MenuBarOperations>;

export const MenuBarHOC = (Inner: MenuBarComponent) => function MenuBarContainer(props: EditorProps) {
  const {canSave = false, canCreateNew = false, showSaveFilePicker} = props;
  const store = useStore<AppState>();
  // Kept between renders, so `file` changes only with the store or the picker, and the effect
  // below does not hand over callbacks on each render.
  const {file} = useMemo(() => createSaveOperations(store, {showSaveFilePicker}), [store, showSaveFilePicker]);
  useEffect(() => updateCallbacks({saveProject: file.smartSave, saveProjectAsCopy: file.saveAsNew}), [file]);
  // Read at the click, so a change since the last render counts. An unchanged project is replaced
  // without a question, and so is one where canCreateNew is set.
  const isChanged = (): boolean => store.getState().scratchGui.projectChanged;
  return (
    <Inner
      {...props}
      confirmReadyToReplaceProject={message => !isChanged() || canCreateNew || confirm(message)}
      shouldSaveBeforeTransition={() => canSave && isChanged()}
      handleSaveProject={file.smartSave}
      openSimpleDialog={config => store.dispatch(showSimpleDialog(config))}
      showToast={(...toast) => store.dispatch(showToast(...toast))}
    />
  );
};
