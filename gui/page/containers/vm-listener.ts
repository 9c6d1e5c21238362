/*
 * Bridges the virtual machine and the store: listeners on the machine and on its runtime turn
 * events into actions, some straight through a table, others after a check of the store or of the
 * last render. The listeners stay attached across renders and read changing props and state
 * through a shared ref. Frequent updates are throttled, and target updates are dropped while a
 * project loads or the code is out of view; a fresh one is asked for when that ends. Smaller
 * effects hand the keyboard and the user's name to the machine.
 */
import {forgetRestorableDeletion} from '../../base/reducers/editor/restore-deletion';
import {useEffect, useLayoutEffect} from 'react';
import {useStore} from 'react-redux';
import type {UnknownAction} from 'redux';
import type {DrawableTarget} from '../../../project/drawable-target';
import {createEditorAccess} from '../../features/extensions/editor-access';
import {addresses} from '../../../ui/desktop/brand';
import {listenToKeyboard} from '../../../player/project-keyboard';
import {
  ignoredThemes,
  projectThemeHash,
  themeFromRecord,
  withKeptWallpaper,
  type ProjectThemeRecord
} from '../../../ui/themes/project-theme';
import {throttle} from '../../base/throttle';
import {useChange} from '../../../ui/hooks/use-change';
import {useLatest} from '../../../ui/hooks/use-latest';
import {showExtensionAlert} from '../../base/reducers/alerts';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {updateBlockDrag} from '../../base/reducers/editor/block-drag';
import {setCustomStageSize} from '../../base/reducers/editor/custom-stage-size';
import {updateMicIndicator} from '../../base/reducers/editor/mic-indicator';
import {updateMonitors} from '../../base/reducers/editor/monitors';
import {setProjectChanged} from '../../base/reducers/editor/project-changed';
import {openUnknownPlatformModal} from '../../base/reducers/modals';
import {closeProjectThemePrompt, openProjectThemePrompt} from '../../base/reducers/editor/project-theme';
import {updateTargets, type TargetRecord} from '../../base/reducers/editor/targets';
import {setTheme} from '../../base/reducers/editor/theme';
import {setRunningState, setStartedState, setTurboState} from '../../base/reducers/editor/vm-status';
import {isLoading} from '../../base/reducers/project-state';
import {
  addCompileError,
  clearCompileErrors,
  setCompilerOptions,
  setFileHandle,
  setFramerate,
  setHasCloudVariables,
  setInterpolation,
  setPlatformMismatchDetails,
  setRuntimeOptions
} from '../../base/reducers/zp';
import type {EditorProps} from '../../base/editor-props';

const WINDOW = 50;
const DISABLED_ON_PURPOSE = 'Script explicitly disables compilation';
/** Projects of this family load without a question. */
const FAMILY = 'Zepharion';

/** Events that become one action each. */
const simpleEvents: Record<string, (...values: any[]) => UnknownAction | UnknownAction[]> = {
  BLOCK_DRAG_UPDATE: updateBlockDrag,
  TURBO_MODE_ON: () => setTurboState(true),
  TURBO_MODE_OFF: () => setTurboState(false),
  PROJECT_RUN_START: () => setRunningState(true),
  PROJECT_RUN_STOP: () => setRunningState(false),
  // Each start also clears the compile errors, so that the list tells of the current run.
  RUNTIME_STARTED: () => [setStartedState(true), clearCompileErrors()],
  RUNTIME_STOPPED: () => setStartedState(false),
  PERIPHERAL_CONNECTION_LOST_ERROR: showExtensionAlert,
  MIC_LISTENING: updateMicIndicator,
  COMPILER_OPTIONS_CHANGED: setCompilerOptions,
  RUNTIME_OPTIONS_CHANGED: setRuntimeOptions,
  FRAMERATE_CHANGED: setFramerate,
  INTERPOLATION_CHANGED: setInterpolation,
  STAGE_SIZE_CHANGED: setCustomStageSize
};

/**
 * Counts on across projects and mounts, so that two errors with the same text still get different
 * ids.
 */
let lastCompileError = 0;

const isEditing = ({isFullScreen, isPlayerOnly}: AppState['scratchGui']['mode']): boolean =>
  !isFullScreen && !isPlayerOnly;

/** Turns the virtual machine's events into actions of the store, and gives it the keyboard and the user's name. */
export function useVmEvents({attachKeyboardEvents = true, onGreenFlag}: EditorProps): void {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const username = useAppSelector(state => state.scratchGui.zp.username);
  // The selector builds a new array on each call, so the comparison goes entry by entry; by
  // identity, the result would look changed after every action.
  const state = useAppSelector(
    ({scratchGui: {mode, modals, projectState}}) => [
      isLoading(projectState.loadingState),
      isEditing(mode) && !modals.soundRecorder,
      mode.isEmbedded
    ],
    (a, b) => a.every((value, i) => value === b[i])
  );
  const [isLoadingProject, followsTargets, isEmbedded] = state;
  const latest = useLatest({
    isLoadingProject,
    followsTargets,
    isEmbedded,
    onGreenFlag
  });

  // Before the virtual machine is started by an effect further in.
  useLayoutEffect(() => {
    const reported = new Set<string>();
    const report = (target: DrawableTarget | null, error: unknown): void =>
      void dispatch(addCompileError({sprite: target?.getName() ?? '', error: String(error), id: lastCompileError++}));
    // Holds the newest update even while it isn't shown. The throttled call reads it when it runs,
    // not when it was asked for.
    let targets: {targetList: TargetRecord[]; editingTarget: string | null};
    const showTargets = (): void => {
      const {isLoadingProject: isBusy, followsTargets: follows} = latest.current;
      if (!isBusy && follows) dispatch(updateTargets(targets.targetList, targets.editingTarget));
    };
    const showTargetsSoon = throttle(showTargets, WINDOW);
    const listeners: Record<string, (...values: any[]) => void> = {
      targetsUpdate: update => {
        targets = update;
        // At once: what is typed or drawn next is meant for the sprite that was chosen.
        if (update.editingTarget !== store.getState().scratchGui.targets.editingTarget) showTargets();
        else showTargetsSoon();
      },
      MONITORS_UPDATE: throttle(monitors => dispatch(updateMonitors(monitors)), WINDOW),
      PROJECT_CHANGED: () => {
        // From the store: an edit may come right after a save, before that has been rendered.
        const {mode, projectState, projectChanged} = store.getState().scratchGui;
        // Once the flag is set, further edits dispatch nothing. Changes during loading, in full
        // screen or in the player don't count as edits.
        if (isEditing(mode) && !projectChanged && !isLoading(projectState.loadingState)) dispatch(setProjectChanged());
      },
      // At once: the extension's script runs right after this.
      CREATE_UNSANDBOXED_EXTENSION_API: api => {
        api.gui = createEditorAccess();
      },
      PROJECT_START: () => latest.current.onGreenFlag?.(),
      HAS_CLOUD_DATA_UPDATE: has => {
        if (has !== store.getState().scratchGui.zp.hasCloudVariables) dispatch(setHasCloudVariables(has));
      },
      COMPILE_ERROR: (target, error) => {
        // An error whose text says that the script opted out of compilation is no failure, so it
        // isn't listed.
        if (!String(error).includes(DISABLED_ON_PURPOSE)) report(target, error);
      },
      // A script may fail in each step, and in each clone.
      SCRIPT_ERROR: (target, error, topBlockId) => {
        // One report for each block and message: a script that fails the same way in 30 clones is
        // listed once, while a different message from the same block gets an entry of its own.
        const key = `${topBlockId} ${error}`;
        if (reported.has(key)) return;
        reported.add(key);
        report(target, error);
      },
      // Forgetting the keys lets an error that was reported before be listed again.
      RUNTIME_DISPOSED: () => {
        reported.clear();
        dispatch(clearCompileErrors());
      }
    };
    // The event tells only of later changes, so the options in force now are read once by hand.
    dispatch(setCompilerOptions(vm.runtime.compilerOptions));
    for (const [event, action] of Object.entries(simpleEvents)) {
      listeners[event] = (...values) => {
        // An entry of the table may return one action or a list; flat turns both into a list, so
        // RUNTIME_STARTED dispatches its two actions in order.
        for (const each of [action(...values)].flat()) dispatch(each);
      };
    }
    const runtimeListeners: typeof listeners = {
      PLATFORM_MISMATCH: (platform, proceed) => {
        // Either the name or the address is enough. An empty host is ruled out first: every string
        // includes the empty string, so any platform with a URL would count as family.
        const isFamily =
          platform.name === FAMILY || (addresses.familyHost !== '' && platform.url?.includes(addresses.familyHost));
        if (isFamily) {
          proceed();
          return;
        }
        // Loading isn't continued here: proceed goes into the store along with the platform,
        // before the modal that asks is opened.
        dispatch(setPlatformMismatchDetails(platform, proceed));
        dispatch(openUnknownPlatformModal());
      },
      PROJECT_LOADED: () => {
        dispatch(forgetRestorableDeletion());
        dispatch(closeProjectThemePrompt());
        // Nothing may be saved into the file of another project. Who loads one from a file says so afterwards.
        if (vm.lastLoad.cause !== 'version control') dispatch(setFileHandle(null));
        // A runtime without this method, a project without options and one without a theme all end
        // at the next line.
        const record: ProjectThemeRecord | undefined = vm.runtime.getStoredProjectOptions?.()?.oveltTheme;
        if (!record) return;
        if (latest.current.isEmbedded) {
          const theme = projectThemeIsWanted() ? themeFromRecord(record) : null;
          if (!theme) return;
          // Nobody is asked here, so nothing is loaded from the web.
          void withKeptWallpaper(theme, () => false).then(own => dispatch(setTheme(own)));
          parent.postMessage({type: 'vn:project-theme-applied', theme: record}, '*');
        } else {
          // The hash is taken from the record's text, so a theme marked as ignored isn't offered
          // again, whichever project brings it.
          const hash = projectThemeHash(JSON.stringify(record));
          if (ignoredThemes.get()[hash] !== true) dispatch(openProjectThemePrompt(record, hash));
        }
      }
    };
    for (const [event, listener] of Object.entries(listeners)) vm.on(event, listener);
    for (const [event, listener] of Object.entries(runtimeListeners)) vm.runtime.on(event, listener);
    // The tables are kept for this: off needs the very functions that on was given, including the
    // throttled wrappers.
    return () => {
      for (const [event, listener] of Object.entries(listeners)) vm.off(event, listener);
      for (const [event, listener] of Object.entries(runtimeListeners)) vm.runtime.off(event, listener);
    };
  }, [vm, dispatch, store, latest]);

  useEffect(() => (attachKeyboardEvents ? listenToKeyboard(vm) : undefined), [vm, attachKeyboardEvents]);
  useEffect(() => vm.postIOData('userData', {username}), [vm, username]);

  // What was left out meanwhile is made up for.
  useChange(followsTargets, follows => {
    if (follows) vm.emitTargetsUpdate(false);
  });
  useChange(isLoadingProject, isBusy => {
    if (!isBusy) vm.emitTargetsUpdate(false);
  });
}

/**
 * A missing parameter gives null and so counts as wanted; only the value 0 turns the theme off.
 */
const projectThemeIsWanted = (): boolean => new URLSearchParams(location.search).get('apply_project_theme') !== '0';
