import type {Store} from 'redux';
import {replaceProject} from '../../../../opening-and-saving/load-project';
import type {AppState} from '../../../../base/reducers/app-state';

/** Puts a project that was edited as JSON in the place of the shown one, whose file and whose pictures and sounds stay. */
export async function openProject(store: Store<AppState>, json: unknown): Promise<void> {
  const {fileHandle} = store.getState().scratchGui.zp;
  await replaceProject(store, async (open, vm) => {
    const files = Object.fromEntries(vm.serializeAssets().map(({fileName, fileContent}) => [fileName, fileContent]));
    // Another version of the same project: otherwise the window would forget its file, and a reload not open it again.
    const isShown = await open(JSON.stringify(json), {files, cause: 'version control'});
    return isShown ? {file: fileHandle, isUnsaved: true, isOnlyHere: true} : null;
  });
}
