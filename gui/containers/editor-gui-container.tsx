/*
 * Renders the editor's interface and does the page-wide work around it, mostly as effects that
 * carry values from the Redux store to things outside React: the request metadata, the context
 * menus, the shortcut engine and the callbacks of an embedding page. The interface itself gets the
 * props, a combined loading flag and the stage resize setting. A project state of ERROR is thrown
 * during render, so an error boundary above takes over from the interface.
 */
import {useEffect, useState} from 'react';
import {useStore} from 'react-redux';
import {hasTab} from '../components/editor/code-area';
import {EditorGui} from '../components/editor/editor-gui';
import {hasWindow} from '../components/editor/lazy-windows';
import {closeAllContextMenus, installGlobalContextMenuCloser} from '../../ui/menus/context-menus';
import {downloadProject} from '../lib/download';
import {setDesktopApp} from '../../ui/desktop/is-desktop-app';
import {getLocalStorageItem} from '../../ui/preferences/local-storage';
import {guiStorage} from '../lib/page-vm';
import {initialize, updateCallbacks, updateShortcuts} from '../lib/shortcuts/engine';
import {useChange} from '../../ui/hooks/use-change';
import {useLatest} from '../../ui/hooks/use-latest';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../reducers/app-state';
import {activateTab} from '../reducers/editor/editor-tab';
import {setRestorableDeletion} from '../reducers/editor/restore-deletion';
import {setStageSize} from '../reducers/editor/stage-size';
import * as modals from '../reducers/modals';
import {isShowingProject} from '../reducers/project-state';
import type {EditorProps} from './editor-props';

const {ProjectId} = guiStorage.scratchFetch.RequestMetadata;

/** What belongs to the whole page: shortcuts, context menus, the requests' project id, and a project's error. */
export function EditorGuiContainer(props: EditorProps) {
  const {isScratchDesktop = false, fetchingProject, isLoading, onStartSelectingFileUpload, onClickPackager} = props;
  const [enableStageResize, setEnableStageResize] = useState(isStageResizeOn);
  const {projectId, loadingState, error} = useAppSelector(state => state.scratchGui.projectState);
  const isLoadingShown = useAppSelector(state => state.scratchGui.modals.loadingProject ?? false);
  // Three sources can report work, and one is enough: a fetch or a load told by the props, or the
  // loading window in the store.
  const loading = Boolean(fetchingProject || isLoading || isLoadingShown);

  // An initializer of useState runs during the first render, before the children render, so they
  // can already ask isDesktopApp. An effect would come too late for them.
  useState(() => setDesktopApp(isScratchDesktop));
  useParentCallbacks(props);
  useShortcuts({loadFromComputer: onStartSelectingFileUpload, openPackager: onClickPackager});
  useEffect(installGlobalContextMenuCloser, []);

  useEffect(() => {
    const {scratchFetch} = guiStorage;
    // Project '0' and no project both mean that there is no id to send. An earlier id must then be
    // taken away, or it would stay in the metadata.
    if (projectId === null || projectId === '0') scratchFetch.unsetMetadata(ProjectId);
    else scratchFetch.setMetadata(ProjectId, projectId);
  }, [projectId]);

  useEffect(() => {
    // Browsers send the storage event to the other documents of the origin, not to the one that
    // wrote, so this follows a change made in another tab or frame.
    const update = (): void => setEnableStageResize(isStageResizeOn());
    window.addEventListener('storage', update);
    return () => window.removeEventListener('storage', update);
  }, []);

  useChange(loading, isBusy => {
    if (isBusy) closeAllContextMenus();
  });

  // The error screen around the editor offers to start again, or to save the project first.
  if (loadingState === 'ERROR') throw error;
  return <EditorGui {...props} loading={loading} enableStageResize={enableStageResize} />;
}

/**
 * On unless the exact text 'false' is stored, so a missing entry counts as on.
 */
const isStageResizeOn = (): boolean => getLocalStorageItem('vn:enable-stage-resize') !== 'false';

/** For a page that has the editor in it. */
function useParentCallbacks({onStorageInit, onVmInit, onUpdateProjectId, onProjectLoaded}: EditorProps): void {
  const vm = useVm();
  const {projectId, loadingState} = useAppSelector(state => state.scratchGui.projectState);
  const start = useLatest(() => {
    onStorageInit?.(guiStorage);
    onVmInit?.(vm);
  });
  useEffect(() => start.current(), [start]);
  useChange(projectId, id => {
    if (id !== null) onUpdateProjectId?.(id);
  });
  useChange(isShowingProject(loadingState), isShown => {
    if (isShown) onProjectLoaded?.();
  });
}

/** Shortcuts of windows and tabs that are not here do nothing. */
function useShortcuts(callbacks: Record<string, (() => void) | undefined>): void {
  const dispatch = useAppDispatch();
  const vm = useVm();
  const custom = useAppSelector(state => state.scratchGui.shortcuts.customShortcuts);
  const store = useStore<AppState>();

  useEffect(() => {
    const gui = (): AppState['scratchGui'] => store.getState().scratchGui;
    // The check is made when the shortcut is used, not at set-up.
    const open = (id: modals.ModalId, opener: () => {type: string}) => (): void => {
      if (hasWindow(id)) dispatch(opener());
    };
    initialize({
      openSettingsModal: open('settingsModal', modals.openSettingsModal),
      openSpriteLibrary: open('spriteLibrary', modals.openSpriteLibrary),
      openCostumeLibrary: open('costumeLibrary', modals.openCostumeLibrary),
      openSoundLibrary: open('soundLibrary', modals.openSoundLibrary),
      openExtensionLibrary: open('extensionLibrary', modals.openExtensionLibrary),
      openExtensionManagerModal: open('extensionManagerModal', modals.openExtensionManagerModal),
      openRestorePointModal: open('restorePointModal', modals.openRestorePointModal),
      activateTab: (index: number) => hasTab(index) && dispatch(activateTab(index)),
      setRestorableDeletion: deletion => dispatch(setRestorableDeletion(deletion))
    }, vm, {
      // gui() reads the store at each call. Values taken while the effect runs would go stale,
      // since it does not run again when the title or the stage size changes.
      saveSmart: () => downloadProject(vm, gui().projectTitle),
      toggleStageSize: () => dispatch(setStageSize(gui().stageSize.stageSize === 'large' ? 'small' : 'large')),
      setFullScreen: toggleFullScreen
    });
  }, [vm, dispatch, store]);

  // Without a dependency list this runs after every render, so the engine gets the callbacks of
  // the newest props.
  useEffect(() => updateCallbacks(callbacks));
  useChange(custom, updateShortcuts);
}

async function toggleFullScreen(): Promise<void> {
  // Noted before the await, because the warning must name the direction that was tried. Browsers
  // may refuse the request, for example without a user gesture.
  const isFull = document.fullscreenElement !== null;
  try {
    await (isFull ? document.exitFullscreen() : document.documentElement.requestFullscreen());
  } catch (error) {
    console.warn(isFull ? 'Failed to exit fullscreen:' : 'Failed to enter fullscreen:', error);
  }
}
