/*
 * Records which modals are open, as one flag for each ID, plus the few values that some of them
 * show. Components dispatch the actions made by the openers and closers below, and the reducer
 * sets the flag together with the value that belongs to it. Flags are independent, so opening one
 * modal does not close another.
 */
import type {ReactNode} from 'react';
import {reducerTable} from './reducer-table';

/**
 * Each ID is also the key of its flag in the state. A new modal needs an entry here before an
 * opener or closer for it compiles.
 */
const modalIds = [
  'backdropLibrary', 'costumeLibrary', 'extensionLibrary', 'loadingProject', 'telemetryModal', 'soundLibrary',
  'spriteLibrary', 'soundRecorder', 'connectionModal', 'tipsLibrary', 'usernameModal', 'settingsModal',
  'customExtensionModal', 'restorePointModal', 'fontsModal', 'assetsModal', 'unknownPlatformModal',
  'invalidProjectModal', 'extensionManagerModal', 'gitModal', 'preferencesModal', 'simpleDialog',
  'shortcutManagerModal', 'drennicModal', 'customGalleryModal', 'debuggerModal', 'talvoLoginModal',
  'projectMetadataModal', 'helpModal', 'variableManagerModal', 'projectAssetsManagerModal'
] as const;
/**
 * Derived from the list, so the type and the initial flags cannot drift apart.
 */
export type ModalId = typeof modalIds[number];

export interface SimpleDialogConfig {
  type: 'alert' | 'confirm' | 'prompt';
  title: string;
  message: ReactNode;
  defaultValue?: string;
  onOk?: (value?: string) => void;
  onCancel?: () => void;
}

/**
 * Partial, because a state may leave flags out; a missing flag counts as closed just like false.
 */
export type ModalsState = Partial<Record<ModalId, boolean>> & {
  projectMetadataView?: string;
  helpEntry?: string | null;
  simpleDialogConfig?: SimpleDialogConfig | null;
};

/**
 * Object.fromEntries loses the exact keys in its type, which the optional flags of ModalsState
 * tolerate. The dialog configuration is absent at first and null after a dialog was closed, so
 * readers have to expect both.
 */
export const initialState: ModalsState = {
  ...Object.fromEntries(modalIds.map(id => [id, false])),
  projectMetadataView: 'project',
  helpEntry: null
};

const OPEN_MODAL = 'scratch-gui/modals/OPEN_MODAL';
const CLOSE_MODAL = 'scratch-gui/modals/CLOSE_MODAL';
const SHOW_SIMPLE_DIALOG = 'scratch-gui/modals/SHOW_SIMPLE_DIALOG';
const SET_HELP_MODAL = 'scratch-gui/modals/SET_HELP_MODAL';

export default reducerTable(initialState, {
  // Spreading false adds nothing, so the view changes only with the metadata modal. Opening that
  // modal without a view goes back to 'project' rather than to the view shown last.
  [OPEN_MODAL]: (state, {modal, view}) => ({
    ...state,
    [modal]: true,
    ...(modal === 'projectMetadataModal' && {projectMetadataView: view || 'project'})
  }),
  // Closing drops the content as well: the callbacks of a dialog are not kept in the state, and
  // the help does not reopen at an old entry. The callbacks are not called here; that is up to
  // whoever closes the dialog.
  [CLOSE_MODAL]: (state, {modal}) => ({
    ...state,
    [modal]: false,
    ...(modal === 'simpleDialog' && {simpleDialogConfig: null}),
    ...(modal === 'helpModal' && {helpEntry: null})
  }),
  // Flag and configuration change in one action, so no render sees an open dialog without its
  // content. A second dialog replaces the first one, whose onCancel is not called by this.
  [SHOW_SIMPLE_DIALOG]: (state, {dialogConfig}) => ({...state, simpleDialog: true, simpleDialogConfig: dialogConfig}),
  // An empty entry ID is stored as null, the same as none.
  [SET_HELP_MODAL]: (state, {entryId}) => ({...state, helpModal: true, helpEntry: entryId || null})
});

/**
 * The creator it returns ignores its arguments, so it can serve directly as an event handler.
 */
const opener = (modal: ModalId) => () => ({type: OPEN_MODAL, modal});
/**
 * closeModal is declared further down, which works because it is read only when the returned
 * function runs.
 */
const closer = (modal: ModalId) => () => closeModal(modal);

export const closeModal = (modal: ModalId) => ({type: CLOSE_MODAL, modal});
export const showSimpleDialog = (dialogConfig: SimpleDialogConfig) => ({type: SHOW_SIMPLE_DIALOG, dialogConfig});
/**
 * Has an action type of its own, since opening the help must set the entry along with the flag.
 */
export const openHelpModal = (entryId: string | null = null) => ({type: SET_HELP_MODAL, entryId});
export const openProjectMetadataModal = (view?: string) => ({type: OPEN_MODAL, modal: 'projectMetadataModal', view});

export const openBackdropLibrary = opener('backdropLibrary');
export const openCostumeLibrary = opener('costumeLibrary');
export const openExtensionLibrary = opener('extensionLibrary');
export const openLoadingProject = opener('loadingProject');
export const openSoundLibrary = opener('soundLibrary');
export const openSpriteLibrary = opener('spriteLibrary');
export const openSoundRecorder = opener('soundRecorder');
export const openConnectionModal = opener('connectionModal');
export const openTipsLibrary = opener('tipsLibrary');
export const openUsernameModal = opener('usernameModal');
export const openSettingsModal = opener('settingsModal');
export const openCustomExtensionModal = opener('customExtensionModal');
export const openRestorePointModal = opener('restorePointModal');
export const openFontsModal = opener('fontsModal');
export const openAssetsModal = opener('assetsModal');
export const openUnknownPlatformModal = opener('unknownPlatformModal');
export const openInvalidProjectModal = opener('invalidProjectModal');
export const openExtensionManagerModal = opener('extensionManagerModal');
export const openGitModal = opener('gitModal');
export const openCustomGalleryModal = opener('customGalleryModal');
export const openDebuggerModal = opener('debuggerModal');
export const openVariableManagerModal = opener('variableManagerModal');
export const openProjectAssetsManagerModal = opener('projectAssetsManagerModal');

export const closeBackdropLibrary = closer('backdropLibrary');
export const closeCostumeLibrary = closer('costumeLibrary');
export const closeExtensionLibrary = closer('extensionLibrary');
export const closeLoadingProject = closer('loadingProject');
/**
 * The counterpart that opens it is not an action: initTelemetryModal in the root reducer builds a
 * state in which the flag is already set.
 */
export const closeTelemetryModal = closer('telemetryModal');
export const closeSoundLibrary = closer('soundLibrary');
export const closeSpriteLibrary = closer('spriteLibrary');
export const closeSoundRecorder = closer('soundRecorder');
export const closeConnectionModal = closer('connectionModal');
export const closeTipsLibrary = closer('tipsLibrary');
export const closeUsernameModal = closer('usernameModal');
export const closeSettingsModal = closer('settingsModal');
export const closeCustomExtensionModal = closer('customExtensionModal');
export const closeRestorePointModal = closer('restorePointModal');
export const closeFontsModal = closer('fontsModal');
export const closeAssetsModal = closer('assetsModal');
export const closeUnknownPlatformModal = closer('unknownPlatformModal');
export const closeInvalidProjectModal = closer('invalidProjectModal');
export const closeExtensionManagerModal = closer('extensionManagerModal');
export const closeGitModal = closer('gitModal');
export const closeCustomGalleryModal = closer('customGalleryModal');
export const closeDebuggerModal = closer('debuggerModal');
export const closeTalvoLoginModal = closer('talvoLoginModal');
export const closeProjectMetadataModal = closer('projectMetadataModal');
export const closeHelpModal = closer('helpModal');
export const closeVariableManagerModal = closer('variableManagerModal');
export const closeProjectAssetsManagerModal = closer('projectAssetsManagerModal');
