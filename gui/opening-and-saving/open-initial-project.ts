import type {Store} from 'redux';
import type {EditorPreload} from '../../common/desktop-bridge';
import {DesktopFileHandle} from '../base/desktop/file-handle';
import type {AppState} from '../base/reducers/app-state';
import {closeLoadingProject, openLoadingProject} from '../base/reducers/modals';
import {requestNewProject, setProjectId} from '../base/reducers/project-state';
import {replaceProject, showProjectError, whenShowing} from './load-project';
import {titleFromFileName} from './project-title';
import {restoreRepository} from './restore-repository';

/** The file that the window was opened for; without one, or when it cannot be read, the default project. */
export async function openInitialProject(bridge: EditorPreload | undefined, store: Store<AppState>): Promise<void> {
  const {dispatch} = store;
  dispatch(openLoadingProject());
  try {
    const id = (await bridge?.getInitialFile()) ?? null;
    if (id !== null) await openFile(bridge!, id, store);
    else openDefaultProject(store);
  } catch (error) {
    openDefaultProject(store);
    // The message is about the file, and goes with the next project that opens.
    await whenShowing(store).catch(() => {});
    showProjectError(dispatch, error);
  }
}

function openDefaultProject({dispatch, getState}: Store<AppState>): void {
  const {projectId} = getState().scratchGui.projectState;
  // The page may have asked for one of its own.
  if (projectId === null) dispatch(setProjectId('0'));
  else dispatch(requestNewProject(false));
  dispatch(closeLoadingProject());
}

async function openFile(bridge: EditorPreload, id: string, store: Store<AppState>): Promise<void> {
  let project: Uint8Array | null = null;
  const isShown = await replaceProject(store, async open => {
    const {name, type, data} = await bridge.getFile(id);
    const isFile = type === 'file';
    if (!(await open(data, {vnCanTrustProject: isFile, mayRecover: isFile}))) return null;
    if (isFile) project = data;
    const isOwnFile = isFile && /\.sb3$/i.test(name);
    return {title: titleFromFileName(name), file: isOwnFile ? new DesktopFileHandle(id, name) : null};
  });
  if (isShown && project) await restoreRepository(store, project);
}
