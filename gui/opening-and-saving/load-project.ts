import {defineMessages} from 'react-intl';
import type {Dispatch, Store} from 'redux';
import {restorePointAPI} from '../../storage/restore-point-api';
import type {LoadOptions, VM} from '../../vm/virtual-machine';
import type {AppState} from '../base/reducers/app-state';
import {setProjectChanged, setProjectUnchanged} from '../base/reducers/editor/project-changed';
import {setProjectTitle} from '../base/reducers/editor/project-title';
import {
  closeInvalidProjectModal,
  closeLoadingProject,
  openInvalidProjectModal,
  openLoadingProject
} from '../base/reducers/modals';
import {
  isError,
  isLoading,
  isShowingProject,
  onLoadedProject,
  requestProjectUpload,
  type ProjectData
} from '../base/reducers/project-state';
import {setFileHandle, setProjectError} from '../base/reducers/zp';
import type {ProjectFile} from '../base/project-file';
import {getInstance} from '../base/rooms/current';
import {guiLog} from '../../ui/desktop/gui-log';
import {pageText} from '../../ui/locales/page-text';
import {showConfirm, whileOpen} from '../base/dialogs/simple-dialogs';
import {finishEdits, prepareSave} from '../base/finish-edits';
import {shortTitle} from './project-title';

const messages = defineMessages({
  replaceTitle: {id: 'gui.replaceProject.title', defaultMessage: 'Replace project?'},
  replaceWarning: {
    id: 'sharedMessages.replaceProjectWarning',
    defaultMessage: 'Replace contents of the current project?',
    description: 'Question before a changed project is replaced by another'
  },
  recovered: {
    id: 'zp.loadProblems.recoveredTitle',
    defaultMessage: '{title} (recovered)',
    description: 'Title of what could be read of a damaged project file'
  },
  replaceInRoom: {
    id: 'gui.replaceProject.inRoom',
    defaultMessage: 'Replace the current project for everybody in the room?'
  }
});

let newest = 0;
let previous: Promise<unknown> = Promise.resolve();
/** Settles when nothing is being kept of the shown project any more. */
let keeping: Promise<unknown> = Promise.resolve();

/**
 * Loads a project into the virtual machine. Loads run one after the other, and one that is
 * overtaken while it waits is left out, so that what is shown in the end is what was asked for last. Resolves to false
 * when the project was left out, or did not load while another one waited: the caller then reports nothing.
 */
export function loadProject(vm: VM, data: ProjectData, options?: LoadOptions): Promise<boolean> {
  const turn = ++newest;
  const isCurrent = (): boolean => turn === newest;
  const load = async (before: Promise<unknown>): Promise<boolean> => {
    await before;
    // Who opens two projects in a row has the second one overtake the first, which still keeps what they replace.
    await keeping;
    if (!isCurrent()) return false;
    vm.quit();
    try {
      await vm.loadProject(data, {isShownEarly: true, ...options});
      return true;
    } catch (error) {
      if (isCurrent()) throw error;
      return false;
    }
  };
  const loading = load(previous);
  previous = loading.catch(() => {});
  return loading;
}

/** The load whose project has no file, but is still the same as its restore point. */
let keptElsewhere = -1;

/** To be called when restore points are deleted: that of the shown project may be among them. */
export const forgetKeptElsewhere = (): void => {
  keptElsewhere = -1;
};

/** Whether something would be lost with the shown project. The user has given up one that is being replaced. */
export const hasWorkToLose = ({scratchGui: {projectChanged, projectState, vm}}: AppState): boolean =>
  projectChanged && !isLoading(projectState.loadingState) && vm.lastLoad.number !== keptElsewhere;

/**
 * Whether the shown project may be replaced: when something would be lost with it, or others build it, the user says so.
 * `loss` tells what else the question should say.
 */
export async function mayReplaceProject({getState}: Store<AppState>, loss = ''): Promise<boolean> {
  const isShared = getInstance()?.isConnected;
  if (!isShared && !hasWorkToLose(getState())) return true;
  const question = isShared ? messages.replaceInRoom : messages.replaceWarning;
  const isMeant = whileOpen(getState().scratchGui.vm);
  return showConfirm(pageText(messages.replaceTitle), `${pageText(question)}\n${loss}`.trim(), undefined, isMeant);
}

/** Makes the project that has just been loaded ready for the user. */
export function finishLoading(vm: VM, dispatch: Dispatch, {isUnsaved = false, isOnlyHere = false}: Origin = {}): void {
  vm.runtime.precompile();
  dispatch(closeInvalidProjectModal());
  // The load's own changes are announced at the end of this turn.
  setTimeout(() => {
    dispatch(isUnsaved ? setProjectChanged() : setProjectUnchanged());
    if (isUnsaved && !isOnlyHere) keptElsewhere = vm.lastLoad.number;
    vm.once('PROJECT_CHANGED', forgetKeptElsewhere);
    vm.renderer?.draw();
  });
}

/** What a project is called, and the file that it came from if later saves may write into that. */
export interface Origin {
  title?: string;
  file?: ProjectFile | null;
  /** No file holds the project as it is now. */
  isUnsaved?: boolean;
  /** And no restore point either. */
  isOnlyHere?: boolean;
}
/** `loadProject`, unless another project was asked for meanwhile: then it answers false. */
export type Open = (data: ProjectData, options?: LoadOptions) => Promise<boolean>;

/** In milliseconds: so long nobody wonders why the page does not answer. */
const QUIET_TIME = 1000;
let lastReplacement = 0;

export interface ReplaceOptions {
  /** Also a project without changes is kept as a restore point, under this title. */
  safetyTitle?: string;
  canSave?: boolean;
  /** What is shown is kept elsewhere, whatever changes it has. */
  isKept?: boolean;
  /** Nearly the same comes back: the page goes on showing what it does, unless that takes long. */
  isQuiet?: boolean;
}

/**
 * Puts another project in the place of the shown one, of which a restore point is made when it has changes. `find` gets
 * the project and opens it; null says that it was overtaken by another load, and then this answers false. When it
 * rejects, so does this: the former project is there again, with its file and its changes.
 */
export async function replaceProject(
  {dispatch, getState}: Store<AppState>,
  find: (open: Open, vm: VM) => Promise<Origin | null>,
  {safetyTitle, canSave = false, isKept = false, isQuiet = false}: ReplaceOptions = {}
): Promise<boolean> {
  const {vm, projectState, projectTitle} = getState().scratchGui;
  const mustKeep = !isKept && (hasWorkToLose(getState()) || safetyTitle !== undefined);
  const start = requestProjectUpload(projectState.loadingState);
  if (!start) throw new Error('The project is being saved');
  const turn = ++lastReplacement;
  const isWanted = (): boolean =>
    turn === lastReplacement && getState().scratchGui.projectState.loadingState === 'LOADING_VM_FILE_UPLOAD';
  let load = -1;
  const open: Open = async (data, options) => {
    if (!isWanted() || !(await loadProject(vm, data, options))) return false;
    load = vm.lastLoad.number;
    return true;
  };
  dispatch(start);
  const show = (): unknown => dispatch(openLoadingProject());
  const showing = isQuiet ? setTimeout(show, QUIET_TIME) : void show();
  try {
    if (mustKeep) await keepSafe(vm, projectTitle, safetyTitle);
    const found = await find(open, vm);
    if (!found) return false;
    const origin = vm.lastLoad.isRecovered ? recoveredOrigin(found) : found;
    // Also when another project waits already: if that does not open, this one stays.
    if (load === vm.lastLoad.number) {
      if (origin.title !== undefined) dispatch(setProjectTitle(origin.title));
      dispatch(setFileHandle(origin.file ?? null));
    }
    if (!isWanted()) return false;
    dispatch(onLoadedProject('LOADING_VM_FILE_UPLOAD', canSave, true)!);
    finishLoading(vm, dispatch, origin);
    return true;
  } catch (error) {
    if (!isWanted()) return false;
    dispatch(onLoadedProject('LOADING_VM_FILE_UPLOAD', canSave, false)!);
    throw error;
  } finally {
    clearTimeout(showing);
    if (turn === lastReplacement) dispatch(closeLoadingProject());
  }
}

/** No save may replace a damaged file, of which there may be more to rescue: not even the name offers that. */
const recoveredOrigin = ({title = ''}: Origin): Origin => ({
  title: pageText(messages.recovered, {title: shortTitle(title, 60)}),
  isUnsaved: true,
  isOnlyHere: true
});

/** Resolves as soon as the project may be replaced; the restore point is written meanwhile. Never rejects. */
export function keepSafe(vm: VM, projectTitle: string, title = projectTitle): Promise<void> {
  const keep = async (): Promise<void> => {
    await prepareSave(vm);
    const capture = restorePointAPI.captureSafetyRestorePoint(vm, title, projectTitle);
    // A stage on which nothing moves would give its picture only after a while.
    vm.renderer?.draw();
    void restorePointAPI.writeSafetyRestorePoint(await capture);
  };
  const kept = keep();
  keeping = Promise.allSettled([keeping, kept]).then(() => {});
  return kept;
}

/** Resolves when a restore point of what is not saved has been written. Never rejects. */
export async function keepUnsavedWork({getState}: Store<AppState>): Promise<void> {
  if (!hasWorkToLose(getState())) return;
  const {vm, projectTitle} = getState().scratchGui;
  await finishEdits(vm);
  await restorePointAPI.createSafetyRestorePoint(vm, projectTitle);
}

/** Tells the user why a project did not open. */
export function showProjectError(dispatch: Dispatch, error: unknown): void {
  guiLog.error('The project could not be opened:', error);
  dispatch(setProjectError(error));
  dispatch(openInvalidProjectModal());
}

/** Resolves when no project is on its way any more; rejects when the last one did not come. */
export function whenShowing(store: Store<AppState>): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = store.subscribe(look);
    function look(): void {
      const {loadingState, error} = store.getState().scratchGui.projectState;
      if (isError(loadingState)) reject(error);
      else if (isShowingProject(loadingState)) resolve();
      else return;
      stop();
    }
    look();
  });
}
