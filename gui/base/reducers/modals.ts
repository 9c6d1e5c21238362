/*
 * Keeps an open flag for each window, along with the data that a few of them need. Opening and
 * closing go by id, and an id outside `modalIds` simply adds its flag to the record. The simple
 * dialog and the help window have opening actions of their own, which set flag and data in one
 * step, so that no render sees one without the other. Closing either of these clears its data
 * again.
 */
import type {SimpleQuestion} from '../../../ui/windows/simple-dialog';
import {reducerTable} from './reducer-table';

const modalIds = [
  'backdropLibrary',
  'costumeLibrary',
  'extensionLibrary',
  'loadingProject',
  'telemetryModal',
  'soundLibrary',
  'spriteLibrary',
  'soundRecorder',
  'connectionModal',
  'tipsLibrary',
  'usernameModal',
  'settingsModal',
  'customExtensionModal',
  'restorePointModal',
  'fontsModal',
  'assetsModal',
  'unknownPlatformModal',
  'invalidProjectModal',
  'extensionManagerModal',
  'gitModal',
  'preferencesModal',
  'simpleDialog',
  'shortcutManagerModal',
  'drennicModal',
  'customGalleryModal',
  'debuggerModal',
  'talvoLoginModal',
  'projectMetadataModal',
  'helpModal',
  'variableManagerModal',
  'projectAssetsManagerModal'
] as const;
export type ModalId = (typeof modalIds)[number];

export interface SimpleDialogConfig extends SimpleQuestion {
  /** False once there is nothing left to answer: what was asked about is gone, or no longer shown. */
  isMeant?: () => boolean;
  onOk?: (value?: string) => void;
  onCancel?: () => void;
}

/**
 * A flag can be absent, for instance for a window that has not been opened yet; it then reads as
 * undefined, which counts as closed in a condition.
 */
export type ModalsState = Partial<Record<ModalId, boolean>> & {
  projectMetadataView?: string;
  helpEntry?: string | null;
  /** The last window that was asked for. A new record each time. */
  lastAsked?: {readonly id: string};
  simpleDialogConfig?: SimpleDialogConfig | null;
};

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
  // `lastAsked` gets a new object even if the window is open already, so a comparison by identity
  // still notices the request. The view is touched for its own window only: spreading `false` adds
  // nothing. Without a view, or with an empty one, it goes back to `project` instead of keeping
  // the one shown last.
  [OPEN_MODAL]: (state, {modal, view}) => ({
    ...state,
    [modal]: true,
    lastAsked: {id: modal},
    ...(modal === 'projectMetadataModal' && {projectMetadataView: view || 'project'})
  }),
  // The extra data goes only with its own window: closing `loadingProject` while a question is
  // open must not take the question's callbacks away.
  [CLOSE_MODAL]: (state, {modal}) => ({
    ...state,
    [modal]: false,
    ...(modal === 'simpleDialog' && {simpleDialogConfig: null}),
    ...(modal === 'helpModal' && {helpEntry: null})
  }),
  // There is room for one question. A second one replaces the first, and neither callback of the
  // first is called here.
  [SHOW_SIMPLE_DIALOG]: (state, {dialogConfig}) => ({...state, simpleDialog: true, simpleDialogConfig: dialogConfig}),
  // Opens the window as well, so no separate `openModal` is needed. An empty id is stored as null,
  // the same as no entry.
  [SET_HELP_MODAL]: (state, {entryId}) => ({
    ...state,
    helpModal: true,
    lastAsked: {id: 'helpModal'},
    helpEntry: entryId || null
  })
});

/** Those that are used in several places; for any other there are `openModal` and `closeModal`. */
const opener = (modal: ModalId) => () => openModal(modal);
/**
 * `openModal` and `closeModal` are constants declared further down. That works because the inner
 * function reads them when it is called; reading them right here would throw while the module
 * loads.
 */
const closer = (modal: ModalId) => () => closeModal(modal);

/** Features have windows of their own beside those that are named here. */
export type WindowId = ModalId | (string & {});

export const openModal = (modal: WindowId) => ({type: OPEN_MODAL, modal});
export const closeModal = (modal: WindowId) => ({type: CLOSE_MODAL, modal});
export const showSimpleDialog = (dialogConfig: SimpleDialogConfig) => ({type: SHOW_SIMPLE_DIALOG, dialogConfig});
export const openHelpModal = (entryId: string | null = null) => ({type: SET_HELP_MODAL, entryId});
/**
 * Shares `OPEN_MODAL` with `openModal`, which sends no view and therefore opens this window at
 * `project`.
 */
export const openProjectMetadataModal = (view?: string) => ({type: OPEN_MODAL, modal: 'projectMetadataModal', view});

/**
 * The creators made this way ignore their arguments, so one can serve as an event handler without
 * the event getting into the action.
 */
export const openBackdropLibrary = opener('backdropLibrary');
export const openCostumeLibrary = opener('costumeLibrary');
export const openExtensionLibrary = opener('extensionLibrary');
export const openLoadingProject = opener('loadingProject');
export const openSoundLibrary = opener('soundLibrary');
export const openSpriteLibrary = opener('spriteLibrary');
export const openSoundRecorder = opener('soundRecorder');
export const openConnectionModal = opener('connectionModal');
export const openUsernameModal = opener('usernameModal');
export const openSettingsModal = opener('settingsModal');
export const openRestorePointModal = opener('restorePointModal');
export const openFontsModal = opener('fontsModal');
export const openAssetsModal = opener('assetsModal');
export const openUnknownPlatformModal = opener('unknownPlatformModal');
export const openInvalidProjectModal = opener('invalidProjectModal');
export const openExtensionManagerModal = opener('extensionManagerModal');
export const openGitModal = opener('gitModal');

export const closeBackdropLibrary = closer('backdropLibrary');
export const closeCostumeLibrary = closer('costumeLibrary');
export const closeExtensionLibrary = closer('extensionLibrary');
export const closeLoadingProject = closer('loadingProject');
export const closeSoundLibrary = closer('soundLibrary');
export const closeSpriteLibrary = closer('spriteLibrary');
export const closeSoundRecorder = closer('soundRecorder');
export const closeSettingsModal = closer('settingsModal');
export const closeRestorePointModal = closer('restorePointModal');
export const closeUnknownPlatformModal = closer('unknownPlatformModal');
export const closeInvalidProjectModal = closer('invalidProjectModal');
