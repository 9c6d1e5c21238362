/*
 * Saves the project to a server as the loading state in the store demands. Whoever wants a save
 * dispatches an action; the component sees the loading state change and calls `update` for a known
 * project or `create` for a new one, and these dispatch the state that follows. A change of the
 * project sets a timer, whose id is kept in the store and which asks for a save in the same way.
 * The component also warns before the page is left with unsaved work.
 */
import {useEffect, useMemo} from 'react';
import {useStore} from 'react-redux';
import type {Store} from 'redux';
import {isWritingProject, watchChanges} from './write-file';
import {prepareSave} from '../base/finish-edits';
import {handOverTyped} from '../../ui/commands/hand-over-typed';
import {guiLog} from '../../ui/desktop/gui-log';
import {useChange} from '../../ui/hooks/use-change';
import {useLatest} from '../../ui/hooks/use-latest';
import {showTimedAlert} from '../base/reducers/alerts';
import {useAppSelector, type AppState} from '../base/reducers/app-state';
import {setProjectUnchanged} from '../base/reducers/editor/project-changed';
import {setAutoSaveTimeoutId} from '../base/reducers/editor/timeout';
import {
  autoUpdateProject,
  finishCreating,
  finishUpdating,
  isAnyCreatingNewState,
  isCreatingNew,
  isLoading,
  isRemixing,
  isShowingWithId,
  isShowingWithoutId,
  isUpdating,
  reportProjectError,
  startCreatingNew,
  type LoadingState
} from '../base/reducers/project-state';
import type {EditorProps, EditorWrapper, ServerOptions} from '../base/editor-props';
import {deliverEdits} from '../base/workspace/scratch-blocks-loader';
import {saveProjectToServer, storeAssets} from './server';
import {reportStatistics} from './statistics';
import {showFailure} from './show-failure';

/**
 * Ten minutes, for pages that set no `autoSaveIntervalSecs`.
 */
const AUTO_SAVE_SECONDS = 600;

/** Keeps the project on a server, where the page has one, and the user from leaving what is not saved. */
export const ProjectSaverHOC: EditorWrapper = Inner =>
  function ProjectSaver(props) {
    const {canSave = false, canCreateNew = false, isShared = false} = props;
    const store = useStore<AppState>();
    const latest = useLatest(props);
    // Made once per store and given a function for the props, so it sees the latest ones. A saver
    // made anew at each render would run the cleanup below, which stops the timer.
    const saver = useMemo(() => createSaver(store, () => latest.current), [store, latest]);
    const loadingState = useAppSelector(state => state.scratchGui.projectState.loadingState);
    const isChanged = useAppSelector(state => state.scratchGui.projectChanged);

    useEffect(() => {
      const {onSetProjectThumbnailer, onSetProjectSaver} = latest.current;
      onSetProjectThumbnailer?.(saver.takeThumbnail);
      onSetProjectSaver?.(saver.saveIfChanged);
      window.onbeforeunload = event => {
        // Both come before the check, since handing over pending edits can be what marks the
        // project as changed.
        handOverTyped();
        deliverEdits();
        // A file that is still being written also holds the user back, even when `projectChanged`
        // is already false.
        if (!store.getState().scratchGui.projectChanged && !isWritingProject()) return undefined;
        event.preventDefault();
        return true;
      };
      return () => {
        saver.clearTimer();
        onSetProjectThumbnailer?.(null);
        onSetProjectSaver?.(null);
      };
    }, [store, saver, latest]);

    useChange(isChanged, changed => {
      if (changed) saver.schedule();
    });
    useChange(loadingState, (state, before) => {
      if (isAnyCreatingNewState(before) && !isAnyCreatingNewState(state)) saver.report('projectWasCreated');
      if (isLoading(before) && !isLoading(state)) saver.report('projectDidLoad');
      if (isRemixing(before) !== isRemixing(state)) props.onRemixing?.(isRemixing(state));
      // For a copy both branches run in turn: `update` saves the original, and the state that
      // `finishUpdating` leads to starts `create`. Going from one updating state to another starts
      // no second save.
      if (isUpdating(state) && !isUpdating(before)) void saver.update();
      else if (state !== before && state in creations) void saver.create(state as keyof typeof creations);
    });

    // After a project that could not be made, nobody tries again by himself.
    const creation = isCreatingNew(loadingState)
      ? 'running'
      : canCreateNew && isShowingWithoutId(loadingState)
        ? 'due'
        : 'none';
    // A failed creation goes from 'running' to 'due', which does not count; only the way from
    // 'none' does. Otherwise a server that refuses would be asked again without end.
    useChange(creation, (now, before) => {
      if (now === 'due' && before === 'none') store.dispatch(startCreatingNew());
    });
    const saveNow = (isNew: boolean): void => {
      // Saves at the moment the user gains the right to save or the project becomes shared, even
      // if nothing has changed.
      if (isNew && canSave && isShowingWithId(loadingState)) store.dispatch(autoUpdateProject());
    };
    useChange(canSave, saveNow);
    useChange(isShared, saveNow);
    return <Inner {...props} isCreating={isAnyCreatingNewState(loadingState)} />;
  };

/** The alerts of a new project on the server, and what the server is told of it. */
interface Creation {
  busy?: string;
  done?: string;
  options: (originalId: string | null, title: string) => ServerOptions;
}

/**
 * The keys are loading states, so that `state in creations` decides whether a state asks for a new
 * project. `satisfies` checks the entries yet keeps the exact keys for `keyof typeof creations`.
 */
const creations = {
  CREATING_NEW: {options: () => ({})},
  CREATING_COPY: {
    busy: 'creatingCopy',
    done: 'createCopySuccess',
    options: (originalId, title) => ({originalId, isCopy: 1, title})
  },
  REMIXING: {
    busy: 'creatingRemix',
    done: 'createRemixSuccess',
    options: (originalId, title) => ({originalId, isRemix: 1, title})
  }
} satisfies Partial<Record<LoadingState, Creation>>;

/**
 * Holds no state of its own: the timer's id and the project's state are in the store, and `owner`
 * answers the present props. Each method therefore reads both when it needs them, also after an
 * `await`.
 */
function createSaver({dispatch, getState}: Store<AppState>, owner: () => EditorProps) {
  const gui = (): AppState['scratchGui'] => getState().scratchGui;

  const isSaveable = (): boolean => Boolean(owner().canSave) && isShowingWithId(gui().projectState.loadingState);

  const saveIfChanged = (): void => {
    // Checked when the timer fires, not when it is set: meanwhile the project may have been saved
    // or replaced, or the right to save lost.
    if (gui().projectChanged && isSaveable()) dispatch(autoUpdateProject());
  };

  const clearTimer = (): void => {
    const {autoSaveTimeoutId} = gui().timeout;
    if (autoSaveTimeoutId === null) return;
    clearTimeout(autoSaveTimeoutId);
    // The id has to go back to null, as `schedule` sets no timer while one is there.
    dispatch(setAutoSaveTimeoutId(null));
  };

  const report = (event: string): void => reportStatistics(getState(), owner(), event);

  const takeThumbnail = (callback: (pngDataUrl: string) => void): void => {
    const {vm} = gui();
    // Set before the drawing and taken back when the picture has come, so that it lasts no longer
    // than the snapshot.
    vm.postIOData('video', {forceTransparentPreview: true});
    vm.renderer?.requestSnapshot(url => {
      vm.postIOData('video', {forceTransparentPreview: false});
      callback(url);
    });
    // A requested snapshot is taken with the next drawing, so one is made at once. Without a
    // renderer the callback is not called.
    vm.renderer?.draw();
  };

  /** Answers the project's id on the server. */
  const store = async (projectId: string | null, options: ServerOptions): Promise<string> => {
    // This save covers what the timer was waiting for. It also makes room for a new timer, should
    // something change from here on.
    clearTimer();
    const {vm} = gui();
    await prepareSave(vm);
    // Watching begins after `prepareSave`, whose own changes are part of the save, and before
    // `toJSON`, so that no later change is missed.
    const hasChanged = watchChanges(vm);
    try {
      const json = vm.toJSON();
      // Before the project itself: if an asset cannot be stored, the error keeps the server from
      // getting a project that refers to it.
      await storeAssets(vm);
      const answer = await (owner().onUpdateProjectData ?? saveProjectToServer)(projectId, json, options);
      // Changes made during the upload are not in `json`, so the project then stays marked as
      // changed.
      if (!hasChanged()) dispatch(setProjectUnchanged());
      const id = String(answer.id ?? '');
      const {onUpdateProjectThumbnail} = owner();
      if (id && onUpdateProjectThumbnail) {
        // Not awaited: the save is done without the picture, and a failure to fetch or deliver it
        // is only logged.
        takeThumbnail(
          url =>
            void fetch(url)
              .then(response => response.blob())
              .then(picture => onUpdateProjectThumbnail(id, picture))
              .catch(error => guiLog.error('Project thumbnail save error', error))
        );
      }
      report('projectDidSave');
      return id;
    } finally {
      hasChanged();
    }
  };

  const fail = (alert: string, error: unknown): void => {
    showFailure(dispatch, alert, error);
    // Ends the updating or creating state, which would otherwise stay and block later saves.
    dispatch(reportProjectError(error));
  };

  const schedule = (): void => {
    // The interval counts from the first change, and later ones do not postpone the save.
    if (!isSaveable() || gui().timeout.autoSaveTimeoutId !== null) return;
    const {autoSaveIntervalSecs = AUTO_SAVE_SECONDS} = owner();
    dispatch(setAutoSaveTimeoutId(setTimeout(saveIfChanged, autoSaveIntervalSecs * 1000)));
  };

  return {
    saveIfChanged,
    clearTimer,
    report,
    takeThumbnail,
    schedule,

    // Errors end in `fail`, since the caller does not wait for the promise. The new turn is
    // scheduled last because `schedule` does nothing until the state is again one that shows a
    // project with an id.
    async update(): Promise<void> {
      showTimedAlert(dispatch, 'saving');
      try {
        await store(gui().projectState.projectId, {});
        dispatch(finishUpdating(gui().projectState.loadingState)!);
        showTimedAlert(dispatch, 'saveSuccess');
      } catch (error) {
        fail('savingError', error);
      }
      // What was changed meanwhile, or could not be saved, has another turn.
      if (gui().projectChanged) schedule();
    },

    async create(state: keyof typeof creations): Promise<void> {
      const {busy, done, options}: Creation = creations[state];
      if (busy) showTimedAlert(dispatch, busy);
      try {
        // The null asks for a new project. The present id goes along as `originalId` where the
        // options use it: a copy of `game1` titled Project sends
        // `original_id=game1&is_copy=1&title=Project`.
        const id = await store(null, options(gui().projectState.projectId, gui().projectTitle));
        dispatch(finishCreating(id, state)!);
        if (done) showTimedAlert(dispatch, done);
      } catch (error) {
        fail('creatingError', error);
      }
    }
  };
}
