/*
 * Joins the block editor library to the page. The library calls the functions given here, and they
 * pass the request on: to the store for windows and tabs, to the VM, or to the ask callback for
 * questions that need a typed answer. The palette's handlers are returned for the caller to
 * register, while the other hooks are written onto the library object itself, so a later
 * installation replaces an earlier one.
 */
import type {Store} from 'redux';
import type {ScratchBlocks} from '../../../platform/block-editor';
import {guiLog} from '../../../ui/desktop/gui-log';
import {confirmDeletion, showAlert, whileEdited} from '../../base/dialogs/simple-dialogs';
import type {AppState} from '../../base/reducers/app-state';
import {WorkspaceNavigator} from '../../base/workspace/workspace-navigator';
import {activateTab, SOUNDS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {openAssetsModal, openConnectionModal, openSoundRecorder} from '../../base/reducers/modals';
import {activateColorPicker} from '../../base/reducers/editor/color-picker';
import {setConnectionModalExtensionId} from '../../base/reducers/editor/connection-modal';
import {activateCustomProcedures} from '../../base/reducers/editor/custom-procedures';
import {hasTab} from '../../base/code-tab';
import type {BlocksWorkspace} from './blocks-workspace';
import {isCalledBySprites} from './global-procedures';
import {shareProcedure} from './share-procedure';

/** What the palette's buttons do, by the key that the palette's XML gives them. */
export function workspaceButtons({
  library,
  workspace,
  vm,
  store
}: BlocksWorkspace): Record<string, (button: any) => void> {
  const {Variables, Procedures} = library;
  return {
    MAKE_A_VARIABLE: () => Variables.createVariable(workspace, null, ''),
    MAKE_A_LIST: () => Variables.createVariable(workspace, null, 'list'),
    MAKE_A_PROCEDURE: () => Procedures.createProcedureDefCallback_(workspace),
    OPEN_ASSETS_MODAL: () => store.dispatch(openAssetsModal()),
    EXTENSION_CALLBACK: button => vm.handleExtensionButtonPress(button.callbackData_),
    // The address comes with the button, which is why openPage looks at its protocol first.
    OPEN_EXTENSION_DOCS: button => openPage(button.callbackData_)
  };
}

export interface PromptRequest {
  /** Whoever has got an answer may ask again at once, in a new window. */
  number: number;
  message: string;
  defaultValue: string;
  /**
   * Taken from the library's own prompt, so that the type follows its signature.
   */
  callback: Parameters<ScratchBlocks['prompt']>[2];
  title?: string;
  /** Of the variable that gets a name; none for other questions. */
  type?: string;
  /** Of a variable that is there already. */
  owners?: {isLocal: boolean; isCloud: boolean};
}

/** Gives the block editor the windows of this page. `title` names those that only ask or tell. */
export function installHooks(area: BlocksWorkspace, title: () => string, ask: (request: PromptRequest) => void): void {
  const {library, vm, store} = area;
  const {dispatch} = store;
  // Raised before each use, so the first question gets 1, and two questions with the same text
  // still differ.
  let number = 0;
  library.prompt = (message, defaultValue, callback, heading, type, owners) =>
    ask({number: ++number, message, defaultValue, callback, title: heading, type, owners});
  library.dialog.setAlert((message, done) => {
    // Made before the window opens and asked after it closes. If it then answers false, done is
    // not called and the library does not carry on.
    const isMeant = whileEdited(vm);
    void showAlert(title(), message, isMeant).then(() => {
      // It may ask again.
      if (isMeant()) done?.();
    });
  });
  // The block editor asks only before it deletes.
  library.dialog.setConfirm((message, done) => void confirmDeletion(title(), message, whileEdited(vm)).then(done));
  library.statusButtonCallback = extensionId => openConnection(store, extensionId);
  // Decided once, at installation: without a sounds tab the hook is null.
  library.recordSoundCallback = hasTab(SOUNDS_TAB_INDEX)
    ? () => {
        dispatch(activateTab(SOUNDS_TAB_INDEX));
        dispatch(openSoundRecorder());
      }
    : null;
  library.FieldColourSlider.activateEyedropper_ = done => dispatch(activateColorPicker(done));
  library.Procedures.externalProcedureDefCallback = (mutation, done, oldCode) =>
    dispatch(activateCustomProcedures(mutation, done, oldCode));
  // Nothing waits for the promise, so a failure has to be caught here; it is logged and goes no
  // further.
  library.Procedures.externalGlobalProcedureEditCallback = (oldCode, mutation) => {
    shareProcedure(area, oldCode, mutation).catch(error => guiLog.error('The block stays in its sprite:', error));
  };
  library.Procedures.isGlobalProcedureUsed = code => isCalledBySprites(vm, code);
  // Searches the stage's blocks only. Without a stage or a definition there, the view stays where
  // it is. An id can only have come from a stage, which is why the assertion below holds.
  library.Procedures.showGlobalProcedure = code => {
    const stage = vm.runtime.getTargetForStage();
    const id = stage?.blocks.getProcedureDefinition(code);
    if (id) new WorkspaceNavigator(vm, library).scrollBlockIntoView({targetId: stage!.id, id});
  };
}

/**
 * The id is stored first, so that the window finds the right extension as soon as it opens.
 */
export function openConnection({dispatch}: Store<AppState>, extensionId: string): void {
  dispatch(setConnectionModalExtensionId(extensionId));
  dispatch(openConnectionModal());
}

/**
 * Opens web pages only. Text that is no absolute address parses to null, which becomes an empty
 * protocol and fails the pattern, as 'file:' does; 'https:' passes.
 */
function openPage(address: string): void {
  if (/^https?:$/.test(URL.parse(address)?.protocol ?? '')) window.open(address, '_blank', 'noopener');
}
