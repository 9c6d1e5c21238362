/*
 * Runs the page-wide hooks of the editor and then renders its interface. Most of the work lies in
 * hooks called for their effects, which tie the store and the vm to cloud variables, the title,
 * fonts, the theme, shortcuts and the parent page. The container itself reads the loading state
 * from props and store, passes it on, and throws when a project could not be loaded.
 */
import {useEffect, useState} from 'react';
import {useStore} from 'react-redux';
import {EditorGui} from '../frame/editor-gui';
import {closeAllContextMenus, installGlobalContextMenuCloser} from '../../../ui/menus/context-menus';
import {setDesktopApp} from '../../../ui/desktop/is-desktop-app';
import {useSetting} from '../../../ui/preferences/setting';
import {guiStorage} from '../../base/page-vm';
import {initialize, updateShortcuts} from '../../base/shortcuts/engine';
import {storedShortcuts} from '../../base/shortcuts/stored-shortcuts';
import {useChange} from '../../../ui/hooks/use-change';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {stageResize} from '../../base/reducers/editor/stage-size';
import {isShowingProject} from '../../base/reducers/project-state';
import {loadShortcuts} from '../../base/reducers/shortcuts';
import {useCloudServer} from '../../opening-and-saving/cloud-variables/cloud-manager';
import {useDesktopCloud} from './desktop';
import type {EditorProps} from '../../base/editor-props';
import {useBuiltinFonts} from '../../features/fonts/font-loader';
import {useWindowSize} from './full-screen-resize';
import {useProjectOperations} from './project-operations';
import {useSystemTheme} from './system-theme';
import {useProjectTitle} from './titled';
import {useVmEvents} from './vm-listener';

const {ProjectId} = guiStorage.scratchFetch.RequestMetadata;

/** What belongs to the whole page, whichever part of it is shown. */
export function EditorGuiContainer(props: EditorProps) {
  const {isScratchDesktop = false, fetchingProject, isLoading} = props;
  const enableStageResize = useSetting(stageResize);
  const {projectId, loadingState, error} = useAppSelector(state => state.scratchGui.projectState);
  const isLoadingShown = useAppSelector(state => state.scratchGui.modals.loadingProject ?? false);
  const loading = Boolean(fetchingProject || isLoading || isLoadingShown);

  // Done in a state initializer and not in an effect, so it happens once and during the first
  // render: the hooks and components that come after can already ask isDesktopApp.
  useState(() => setDesktopApp(isScratchDesktop));
  useVmEvents(props);
  const canUseCloud = useCloudServer(props);
  useDesktopCloud();
  useProjectTitle(props);
  useBuiltinFonts();
  useWindowSize();
  useSystemTheme();
  useParentCallbacks(props);
  useProjectOperations(props);
  useShortcuts();
  useEffect(installGlobalContextMenuCloser, []);

  useEffect(() => {
    const {scratchFetch} = guiStorage;
    // Neither null nor '0' names a stored project, so the id is removed rather than left over from
    // the project before.
    if (projectId === null || projectId === '0') scratchFetch.unsetMetadata(ProjectId);
    else scratchFetch.setMetadata(ProjectId, projectId);
  }, [projectId]);

  useChange(loading, isBusy => {
    if (isBusy) closeAllContextMenus();
  });

  // The error screen around the editor offers to start again, or to save the project first.
  if (loadingState === 'ERROR') throw error;
  // Order decides here: a canUseCloud in the props replaces the one from the hook, while loading
  // and enableStageResize replace those in the props.
  return <EditorGui canUseCloud={canUseCloud} {...props} loading={loading} enableStageResize={enableStageResize} />;
}

/** For a page that has the editor in it. */
function useParentCallbacks({onStorageInit, onVmInit, onUpdateProjectId, onProjectLoaded}: EditorProps): void {
  const vm = useVm();
  const {projectId, loadingState} = useAppSelector(state => state.scratchGui.projectState);
  const start = useLatest(() => {
    onStorageInit?.(guiStorage);
    onVmInit?.(vm);
  });
  // The ref does not change, so storage and vm are announced on mount and not again when the
  // parent passes new callbacks.
  useEffect(() => start.current(), [start]);
  useChange(projectId, id => {
    if (id !== null) onUpdateProjectId?.(id);
  });
  useChange(isShowingProject(loadingState), isShown => {
    if (isShown) onProjectLoaded?.();
  });
}

function useShortcuts(): void {
  const vm = useVm();
  const store = useStore<AppState>();
  const custom = useAppSelector(state => state.scratchGui.shortcuts.customShortcuts);
  useEffect(() => initialize(store, vm), [store, vm]);
  useChange(custom, updateShortcuts);
  useEffect(
    () =>
      storedShortcuts.subscribe((changed, isOwn) => {
        // Shortcuts stored from elsewhere are loaded into the store; its change of customShortcuts
        // then reaches the engine through updateShortcuts.
        if (!isOwn) store.dispatch(loadShortcuts(changed));
      }),
    [store]
  );
}
