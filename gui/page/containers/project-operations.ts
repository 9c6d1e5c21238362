/*
 * Fills the editor's command table with this page's functions for new projects, loading, saving,
 * copying, remixing and full screen. The save functions are built once for a store and picker
 * option, and several commands share them. The commands for saving now, copying and remixing are
 * given as undefined where the props don't permit them.
 */
import {useEffect, useMemo} from 'react';
import {useStore} from 'react-redux';
import {updateCallbacks} from '../../base/commands/operations';
import {loadOrTell} from '../../base/dialogs/not-loaded';
import {getCurrentProject} from '../../opening-and-saving/current-project';
import {mayReplaceProject} from '../../opening-and-saving/load-project';
import {createSaveOperations} from '../../opening-and-saving/save-to-file';
import {reportStatistics} from '../../opening-and-saving/statistics';
import type {AppState} from '../../base/reducers/app-state';
import {setPlayer} from '../../base/reducers/editor/mode';
import {requestNewProject, saveProjectAsCopy, startRemixing} from '../../base/reducers/project-state';
import type {EditorProps} from '../../base/editor-props';

/** Gives the commands of the editor what this page can do with projects. */
export function useProjectOperations(props: EditorProps): void {
  const {canSave = false, canCreateNew = false, canCreateCopy, canRemix, showSaveFilePicker} = props;
  const store = useStore<AppState>();
  const {download, file} = useMemo(
    () => createSaveOperations(store, {showSaveFilePicker}),
    [store, showSaveFilePicker]
  );

  const startNew = async (): Promise<void> => {
    // Without canCreateNew a refusal ends here, before the mode or the project has changed.
    if (!canCreateNew && !(await mayReplaceProject(store))) return;
    store.dispatch(setPlayer(false));
    store.dispatch(requestNewProject(canSave && canCreateNew));
  };
  // There is no dependency list: this runs after every render, so that the commands see the
  // current props.
  useEffect(() =>
    updateCallbacks({
      newProject: startNew,
      openNewWindow: props.onClickNewWindow,
      loadFromComputer: props.onStartSelectingFileUpload,
      async saveSmart(wishes) {
        if (!getCurrentProject()) return file.smartSave(wishes);
        const saving = await loadOrTell(import('../../features/community/save-smart'));
        // If the feature can't be loaded, the answer is false, since nothing was saved.
        return saving ? saving.saveSmart(store, file, wishes) : false;
      },
      saveProjectAsCopy: file.saveAsNew,
      async saveToComputer() {
        // A download that didn't take place isn't counted.
        if (await download()) reportStatistics(store.getState(), props, 'projectDidSave');
      },
      saveNow: canSave ? file.smartSave : undefined,
      createCopy: canCreateCopy ? () => store.dispatch(saveProjectAsCopy()) : undefined,
      remix: canRemix ? () => store.dispatch(startRemixing()) : undefined,
      openPackager: props.onClickPackager,
      openAddonSettings: props.onClickAddonSettings,
      setFullScreen: toggleFullScreen
    })
  );
}

async function toggleFullScreen(): Promise<void> {
  // Read before the attempt, so that the warning names what was tried.
  const isFull = document.fullscreenElement !== null;
  try {
    await (isFull ? document.exitFullscreen() : document.documentElement.requestFullscreen());
  } catch (error) {
    console.warn(isFull ? 'Failed to exit fullscreen:' : 'Failed to enter fullscreen:', error);
  }
}
