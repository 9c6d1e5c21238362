import {defineMessages} from 'react-intl';
import type {Dispatch, Store} from 'redux';
import {restorePointAPI} from '../../storage/restore-point-api';
import type {LoadOptions} from '../../vm/virtual-machine';
import type {AppState} from '../reducers/app-state';
import {setProjectUnchanged} from '../reducers/editor/project-changed';
import {setProjectTitle} from '../reducers/editor/project-title';
import {closeLoadingProject, openInvalidProjectModal, openLoadingProject} from '../reducers/modals';
import {onLoadedProject, requestProjectUpload, type ProjectData} from '../reducers/project-state';
import {setFileHandle, setProjectError} from '../reducers/zp';
import {loadFonts} from './builtin-fonts';
import type {ProjectFile} from './download';
import {guiLog} from '../../ui/desktop/gui-log';
import type {VM} from './vm';

export const {replaceProjectWarning} = defineMessages({
  replaceProjectWarning: {
    id: 'sharedMessages.replaceProjectWarning',
    defaultMessage: 'Replace contents of the current project?',
    description: 'Question before a changed project is replaced by another'
  }
});

let newest = 0;
let previous: Promise<unknown> = Promise.resolve();

/**
 * Loads a project into the virtual machine, once the fonts are there. Loads run one after the other, and one that is
 * overtaken while it waits is left out, so that what is shown is always what was asked for last. Resolves to false when
 * another project was asked for meanwhile: the caller then reports nothing.
 */
export function loadProject(vm: VM, data: ProjectData, options?: LoadOptions): Promise<boolean> {
  const turn = ++newest;
  const isCurrent = (): boolean => turn === newest;
  const load = async (before: Promise<unknown>): Promise<boolean> => {
    await Promise.allSettled([before, loadFonts()]);
    if (!isCurrent()) return false;
    vm.quit();
    try {
      await vm.loadProject(data, options);
    } catch (error) {
      if (isCurrent()) throw error;
    }
    return isCurrent();
  };
  const loading = load(previous);
  previous = loading.catch(() => {});
  return loading;
}

/** Makes the project that has just been loaded ready for the user. */
export function finishLoading(vm: VM, dispatch: Dispatch): void {
  vm.runtime.precompile();
  // The load's own changes are announced at the end of this turn.
  setTimeout(() => {
    dispatch(setProjectUnchanged());
    vm.renderer?.draw();
  });
}

/** What a project is called, and the file that it came from if later saves may write into that. */
export interface Origin { title?: string; file?: ProjectFile | null }

export interface ReplaceOptions {
  /** Also a project without changes is kept as a restore point, under this title. */
  safetyTitle?: string;
  canSave?: boolean;
}

/**
 * Puts another project in the place of the shown one, of which a restore point is made when it has changes. `load` does
 * the work; null says that it was overtaken by another load, and then this answers false. When it rejects, so does this:
 * the former project is there again, with its file and its changes.
 */
export async function replaceProject({dispatch, getState}: Store<AppState>, load: (vm: VM) => Promise<Origin | null>,
  {safetyTitle, canSave = false}: ReplaceOptions = {}): Promise<boolean> {
  const {vm, projectState, projectChanged, projectTitle} = getState().scratchGui;
  const start = requestProjectUpload(projectState.loadingState);
  if (!start) throw new Error('Another project is being loaded');
  dispatch(start);
  dispatch(openLoadingProject());
  try {
    if (projectChanged || safetyTitle) await keepSafe(vm, safetyTitle ?? projectTitle);
    const origin = await load(vm);
    if (!origin) return false;
    if (origin.title !== undefined) dispatch(setProjectTitle(origin.title));
    dispatch(setFileHandle(origin.file ?? null));
    dispatch(onLoadedProject('LOADING_VM_FILE_UPLOAD', canSave, true)!);
    finishLoading(vm, dispatch);
    return true;
  } catch (error) {
    dispatch(onLoadedProject('LOADING_VM_FILE_UPLOAD', canSave, false)!);
    throw error;
  } finally {
    dispatch(closeLoadingProject());
  }
}

/** Resolves as soon as the project may be replaced; the restore point is written meanwhile. Never rejects. */
export async function keepSafe(vm: VM, title: string): Promise<void> {
  void restorePointAPI.writeSafetyRestorePoint(await restorePointAPI.captureSafetyRestorePoint(vm, title));
}

/** Tells the user why a project did not open. */
export function showProjectError(dispatch: Dispatch, error: unknown): void {
  guiLog.error('The project could not be opened:', error);
  dispatch(setProjectError(error));
  dispatch(openInvalidProjectModal());
}
