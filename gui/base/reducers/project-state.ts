/*
 * Runs the project through its life as a state machine: fetch, load into the virtual machine,
 * show, save, copy, remix. `table` lists for each action the states in which it applies and the
 * step it takes; in other states it has no effect, which makes late answers harmless. Creators
 * that take a `loadingState` choose the action which ends that state, and return undefined if
 * there is none, so callers must check before they dispatch. Fetched data and errors can carry the
 * project id, so that answers for a project no longer wanted are dropped.
 */
import {reducerTable} from './reducer-table';

/** The life of the one project that the page shows. Each value is its own name. */
export const LoadingState = {
  NOT_LOADED: 'NOT_LOADED',
  ERROR: 'ERROR',
  AUTO_UPDATING: 'AUTO_UPDATING',
  CREATING_COPY: 'CREATING_COPY',
  CREATING_NEW: 'CREATING_NEW',
  FETCHING_NEW_DEFAULT: 'FETCHING_NEW_DEFAULT',
  FETCHING_WITH_ID: 'FETCHING_WITH_ID',
  LOADING_VM_FILE_UPLOAD: 'LOADING_VM_FILE_UPLOAD',
  LOADING_VM_NEW_DEFAULT: 'LOADING_VM_NEW_DEFAULT',
  LOADING_VM_WITH_ID: 'LOADING_VM_WITH_ID',
  MANUAL_UPDATING: 'MANUAL_UPDATING',
  REMIXING: 'REMIXING',
  SHOWING_WITH_ID: 'SHOWING_WITH_ID',
  SHOWING_WITHOUT_ID: 'SHOWING_WITHOUT_ID',
  UPDATING_BEFORE_COPY: 'UPDATING_BEFORE_COPY',
  UPDATING_BEFORE_NEW: 'UPDATING_BEFORE_NEW'
} as const;
export type LoadingState = keyof typeof LoadingState;
export const loadingStates = Object.keys(LoadingState) as LoadingState[];

/** Id of the default project, and of every project that has none of its own. */
export const defaultProjectId = '0';

export type ProjectData = ArrayBuffer | Uint8Array | string | object;

export interface ProjectState {
  /**
   * Steps other than `START_ERROR` leave it in place, so `loadingState` is what tells whether the
   * project is in error now.
   */
  error: unknown;
  /** From the end of the fetch until the virtual machine has loaded it. */
  projectData: ProjectData | null;
  projectId: string | null;
  loadingState: LoadingState;
}

export const initialState: ProjectState = {error: null, projectData: null, projectId: null, loadingState: 'NOT_LOADED'};

/**
 * What a transition changes. The next state must be named even if it stays the same; members left
 * out keep their value.
 */
type Step = Partial<ProjectState> & {loadingState: LoadingState};
/**
 * Null means that the action does not apply after all, although the state was a permitted one.
 */
type Transition = (state: ProjectState, action: any) => Step | null;

const PREFIX = 'scratch-gui/project-state/';
const hasNoId = (id: string | null): boolean => id === defaultProjectId || id === null;

/** Applies only in the states named; in any other the very same record comes back. */
function from(states: readonly LoadingState[], next: Transition): (state: ProjectState, action: any) => ProjectState {
  return (state, action) => {
    // The transition runs only in a permitted state, so it can rely on that and need not test for
    // it again.
    const step = states.includes(state.loadingState) ? next(state, action) : null;
    return step ? {...state, ...step} : state;
  };
}
const to =
  (loadingState: LoadingState): Transition =>
  () => ({loadingState});
/**
 * For a project that has just been stored: the id from the action replaces the old one in the same
 * step that shows it.
 */
const toId =
  (loadingState: LoadingState): Transition =>
  (state, {projectId}) => ({loadingState, projectId});

/** Takes what was fetched, unless the project asked for has changed since the fetch began. */
const fetched =
  (loadingState: LoadingState): Transition =>
  (state, {projectData, projectId}) =>
    projectId === undefined || projectId === state.projectId ? {loadingState, projectData} : null;

const showing: LoadingState[] = ['SHOWING_WITH_ID', 'SHOWING_WITHOUT_ID'];
const fetching: LoadingState[] = ['FETCHING_NEW_DEFAULT', 'FETCHING_WITH_ID'];
/** A file that is opened wins over what is still on its way. */
const replaceable: LoadingState[] = [
  'NOT_LOADED',
  'ERROR',
  ...showing,
  ...fetching,
  'LOADING_VM_WITH_ID',
  'LOADING_VM_NEW_DEFAULT',
  'LOADING_VM_FILE_UPLOAD'
];
/**
 * Drops the old id together with the change of state, so a late answer that names the old project
 * no longer matches.
 */
const withoutId =
  (loadingState: LoadingState): Transition =>
  () => ({loadingState, projectId: defaultProjectId});

/**
 * Where a failure leads. Fetching or loading leaves nothing to show and ends in `ERROR`; a failed
 * save, copy or remix returns to the project, which is still there. In a state without an entry
 * the report changes nothing, and its error is not stored. `CREATING_NEW` has no entry because
 * `START_ERROR` handles it by the id.
 */
const afterError: Partial<Record<LoadingState, LoadingState>> = {
  FETCHING_NEW_DEFAULT: 'ERROR',
  FETCHING_WITH_ID: 'ERROR',
  LOADING_VM_NEW_DEFAULT: 'ERROR',
  LOADING_VM_WITH_ID: 'ERROR',
  AUTO_UPDATING: 'SHOWING_WITH_ID',
  CREATING_COPY: 'SHOWING_WITH_ID',
  MANUAL_UPDATING: 'SHOWING_WITH_ID',
  REMIXING: 'SHOWING_WITH_ID',
  UPDATING_BEFORE_COPY: 'SHOWING_WITH_ID',
  UPDATING_BEFORE_NEW: 'SHOWING_WITH_ID'
};

const table: Record<string, (state: ProjectState, action: any) => ProjectState> = {
  SET_PROJECT_ID: from(loadingStates, (state, {projectId}) => {
    // The project asked for already is not fetched again. This covers the start as well: null
    // equals the initial id and begins nothing, while '0' differs from it and fetches the default
    // project.
    if (projectId === state.projectId) return null;
    if (!hasNoId(projectId)) return {loadingState: 'FETCHING_WITH_ID', projectId};
    // Here the stored id is '0', so null gets past the first test. It means the same project, and
    // fetching the default would replace what is on show.
    if (state.loadingState === 'SHOWING_WITHOUT_ID') return null;
    return {loadingState: 'FETCHING_NEW_DEFAULT', projectId: defaultProjectId};
  }),
  DONE_FETCHING_WITH_ID: from(['FETCHING_WITH_ID'], fetched('LOADING_VM_WITH_ID')),
  DONE_FETCHING_DEFAULT: from(['FETCHING_NEW_DEFAULT'], fetched('LOADING_VM_NEW_DEFAULT')),
  DONE_LOADING_VM_WITH_ID: from(['LOADING_VM_WITH_ID'], () => ({loadingState: 'SHOWING_WITH_ID', projectData: null})),
  DONE_LOADING_VM_WITHOUT_ID: from(['LOADING_VM_FILE_UPLOAD', 'LOADING_VM_NEW_DEFAULT'], () => ({
    loadingState: 'SHOWING_WITHOUT_ID',
    projectId: defaultProjectId,
    projectData: null
  })),
  DONE_LOADING_VM_TO_SAVE: from(['LOADING_VM_FILE_UPLOAD'], to('AUTO_UPDATING')),
  RETURN_TO_SHOWING: from(loadingStates, state =>
    hasNoId(state.projectId)
      ? {loadingState: 'SHOWING_WITHOUT_ID', projectId: defaultProjectId}
      : {loadingState: 'SHOWING_WITH_ID'}
  ),
  START_FETCHING_NEW: from(showing, withoutId('FETCHING_NEW_DEFAULT')),
  START_LOADING_VM_FILE_UPLOAD: from(replaceable, () => ({loadingState: 'LOADING_VM_FILE_UPLOAD', projectData: null})),
  START_AUTO_UPDATING: from(['SHOWING_WITH_ID'], to('AUTO_UPDATING')),
  START_MANUAL_UPDATING: from(showing, to('MANUAL_UPDATING')),
  DONE_UPDATING: from(['AUTO_UPDATING', 'MANUAL_UPDATING'], to('SHOWING_WITH_ID')),
  START_UPDATING_BEFORE_CREATING_COPY: from(showing, to('UPDATING_BEFORE_COPY')),
  DONE_UPDATING_BEFORE_COPY: from(['UPDATING_BEFORE_COPY'], to('CREATING_COPY')),
  DONE_CREATING_COPY: from(['CREATING_COPY'], toId('SHOWING_WITH_ID')),
  START_UPDATING_BEFORE_CREATING_NEW: from(showing, to('UPDATING_BEFORE_NEW')),
  DONE_UPDATING_BEFORE_NEW: from(['UPDATING_BEFORE_NEW'], withoutId('FETCHING_NEW_DEFAULT')),
  START_CREATING_NEW: from(['SHOWING_WITHOUT_ID'], to('CREATING_NEW')),
  DONE_CREATING_NEW: from(['CREATING_NEW'], toId('SHOWING_WITH_ID')),
  START_REMIXING: from(['SHOWING_WITH_ID'], to('REMIXING')),
  DONE_REMIXING: from(['REMIXING'], toId('SHOWING_WITH_ID')),
  START_ERROR: from(loadingStates, (state, {error, projectId}) => {
    // The state to return to depends on the id: a project without one must not appear as stored
    // just because storing it failed.
    if (state.loadingState === 'CREATING_NEW') {
      return {loadingState: hasNoId(state.projectId) ? 'SHOWING_WITHOUT_ID' : 'SHOWING_WITH_ID', error};
    }
    // Only a fetch can be stale. If '7' fails after '8' was asked for, the report is ignored and
    // '8' goes on. A report without an id is taken as current.
    const isStale = fetching.includes(state.loadingState) && projectId !== undefined && projectId !== state.projectId;
    const loadingState = afterError[state.loadingState];
    return loadingState && !isStale ? {loadingState, error} : null;
  })
};

/**
 * The table uses short names; the prefix is added here and in `act`, so the two must agree.
 */
export default reducerTable(
  initialState,
  Object.fromEntries(Object.entries(table).map(([name, step]) => [PREFIX + name, step]))
);

const act = (name: string, payload?: object) => ({type: PREFIX + name, ...payload});

export const setProjectId = (projectId: string | null) => act('SET_PROJECT_ID', {projectId});

/** With the id that was fetched, data for a project that nobody asks for any more is dropped. */
export function onFetchedProjectData(projectData: ProjectData, loadingState: LoadingState, projectId?: string | null) {
  // The state picks the action, and the reducer checks state and id once more when it arrives.
  // That matters because the caller may pass the state in which the fetch began.
  switch (loadingState) {
    case 'FETCHING_WITH_ID':
      return act('DONE_FETCHING_WITH_ID', {projectData, projectId});
    case 'FETCHING_NEW_DEFAULT':
      return act('DONE_FETCHING_DEFAULT', {projectData, projectId});
    default:
      return undefined;
  }
}

/**
 * Ends a load. `canSave` counts only for an opened file: with it the file goes straight on to
 * `AUTO_UPDATING`, without it the file is shown as a project without an id.
 */
export function onLoadedProject(loadingState: LoadingState, canSave: boolean, success: boolean) {
  switch (loadingState) {
    case 'LOADING_VM_WITH_ID':
      return act(success ? 'DONE_LOADING_VM_WITH_ID' : 'RETURN_TO_SHOWING');
    case 'LOADING_VM_FILE_UPLOAD':
      // The id was kept when the upload began, so a failed file leads back to it: with id '7' to
      // `SHOWING_WITH_ID`, with '0' or null to `SHOWING_WITHOUT_ID`.
      if (!success) return act('RETURN_TO_SHOWING');
      return act(canSave ? 'DONE_LOADING_VM_TO_SAVE' : 'DONE_LOADING_VM_WITHOUT_ID');
    case 'LOADING_VM_NEW_DEFAULT':
      return act(success ? 'DONE_LOADING_VM_WITHOUT_ID' : 'START_ERROR');
    default:
      return undefined;
  }
}

/**
 * Gives undefined while the project is being saved, copied, created or remixed, as a file must not
 * replace it in the middle of that.
 */
export function requestProjectUpload(loadingState: LoadingState) {
  return replaceable.includes(loadingState) ? act('START_LOADING_VM_FILE_UPLOAD') : undefined;
}

/**
 * With `needSave` the fetch of the default project waits until `finishUpdating` has ended
 * `UPDATING_BEFORE_NEW`; otherwise it starts at once.
 */
export const requestNewProject = (needSave: boolean) =>
  act(needSave ? 'START_UPDATING_BEFORE_CREATING_NEW' : 'START_FETCHING_NEW');
export const autoUpdateProject = () => act('START_AUTO_UPDATING');
export const manualUpdateProject = () => act('START_MANUAL_UPDATING');
export const saveProjectAsCopy = () => act('START_UPDATING_BEFORE_CREATING_COPY');
export const startRemixing = () => act('START_REMIXING');
export const startCreatingNew = () => act('START_CREATING_NEW');

/**
 * One call for the end of any save. What follows depends on why it was made: show the project,
 * create the copy, or fetch the new default.
 */
export function finishUpdating(loadingState: LoadingState) {
  switch (loadingState) {
    case 'AUTO_UPDATING':
    case 'MANUAL_UPDATING':
      return act('DONE_UPDATING');
    case 'UPDATING_BEFORE_COPY':
      return act('DONE_UPDATING_BEFORE_COPY');
    case 'UPDATING_BEFORE_NEW':
      return act('DONE_UPDATING_BEFORE_NEW');
    default:
      return undefined;
  }
}

export function finishCreating(projectId: string, loadingState: LoadingState) {
  switch (loadingState) {
    case 'CREATING_NEW':
      return act('DONE_CREATING_NEW', {projectId});
    case 'CREATING_COPY':
      return act('DONE_CREATING_COPY', {projectId});
    case 'REMIXING':
      return act('DONE_REMIXING', {projectId});
    default:
      return undefined;
  }
}

/** With the id that was being fetched, the failure of a fetch that nobody waits for any more is dropped. */
export const reportProjectError = (error: unknown, projectId?: string | null) => act('START_ERROR', {error, projectId});

const isIn =
  (...states: LoadingState[]) =>
  (state: LoadingState): boolean =>
    states.includes(state);
/**
 * The default project counts too, since it is fetched under the id '0'.
 */
export const isFetchingWithId = isIn('FETCHING_WITH_ID', 'FETCHING_NEW_DEFAULT');
export const isFetchingWithoutId = isIn('LOADING_VM_FILE_UPLOAD', 'FETCHING_NEW_DEFAULT');
export const isLoadingWithId = isIn('LOADING_VM_WITH_ID', 'LOADING_VM_NEW_DEFAULT');
export const isLoading = isIn('LOADING_VM_FILE_UPLOAD', 'LOADING_VM_WITH_ID', 'LOADING_VM_NEW_DEFAULT');
export const isLoadingUpload = isIn('LOADING_VM_FILE_UPLOAD');
export const isCreatingNew = isIn('CREATING_NEW');
export const isAnyCreatingNewState = isIn('FETCHING_NEW_DEFAULT', 'LOADING_VM_NEW_DEFAULT', 'CREATING_NEW');
export const isCreatingCopy = isIn('CREATING_COPY');
export const isManualUpdating = isIn('MANUAL_UPDATING');
export const isRemixing = isIn('REMIXING');
export const isUpdating = isIn('AUTO_UPDATING', 'MANUAL_UPDATING', 'UPDATING_BEFORE_COPY', 'UPDATING_BEFORE_NEW');
export const isShowingProject = isIn('SHOWING_WITH_ID', 'SHOWING_WITHOUT_ID');
export const isShowingWithId = isIn('SHOWING_WITH_ID');
export const isShowingWithoutId = isIn('SHOWING_WITHOUT_ID');
export const isError = isIn('ERROR');
