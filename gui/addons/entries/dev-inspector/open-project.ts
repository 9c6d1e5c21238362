import type {Store} from 'redux';
import {replaceProject} from '../../../opening-and-saving/load-project';
import type {AppState} from '../../../reducers/app-state';

/** Puts a project that was edited as JSON in the place of the shown one, whose file and whose pictures and sounds stay. */
export async function openProject(store: Store<AppState>, json: unknown): Promise<void> {
  const {fileHandle} = store.getState().scratchGui.zp;
  await replaceProject(store, async (open, vm) => {
    const files = Object.fromEntries(vm.serializeAssets().map(({fileName, fileContent}) => [fileName, fileContent]));
    return (await open(JSON.stringify(json), {files})) ? {file: fileHandle, isUnsaved: true, isOnlyHere: true} : null;
  });
}
