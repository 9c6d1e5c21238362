/*
 * Plays sequences of actions through the reducers and checks the state they end in. Most tests use
 * `play`, which starts from a reducer's initial state and lets a step compute its action from the
 * state so far, as a caller with access to the store would. Where an action must have no effect,
 * `toBe` often checks that the same object comes back, not just an equal one. Timed behaviour runs
 * on fake timers, which are put back after each test.
 */
import {afterEach, describe, expect, it, test, vi} from 'vitest';
import {applyMiddleware, createStore, type UnknownAction} from 'redux';
import {connectableExtensions} from '../extension-catalogue/connectable-extensions';
import alerts, {closeAlertAt, closeAlertById, showAlert, showExtensionAlert, showTimedAlert} from './alerts';
import {
  closeCollaborationModal,
  collaborationReducer,
  openCollaborationModal,
  removeUserActivity,
  setCollaborationConnected,
  setCollaborationError,
  setCollaborationLoading,
  setHostLoadingProgress,
  setReconnecting
} from './collaboration';
import mode, {setPlayer} from './editor/mode';
import {stageSizeFromAddress} from './editor/custom-stage-size';
import {setHoveredSprite} from './editor/hovered-target';
import menus, {closeFileMenu, openEditMenu, openFileMenu} from './menus';
import modals, {closeModal, openProjectMetadataModal, openSettingsModal, showSimpleDialog} from './modals';
import monitorLayout, {addMonitorRect, moveMonitorRect, removeMonitorRect} from './monitor-layout';
import {placeNewMonitor} from '../../../player/monitors/monitor-places';
import projectState, {
  finishCreating,
  finishUpdating,
  manualUpdateProject,
  onFetchedProjectData,
  onLoadedProject,
  reportProjectError,
  requestNewProject,
  requestProjectUpload,
  saveProjectAsCopy,
  setProjectId,
  startCreatingNew,
  startRemixing,
  type ProjectState
} from './project-state';
import {throttleActions} from './throttle-actions';
import zp, {addCompileError} from './zp';

// Some tests switch to fake timers and do not switch back themselves; without this, later tests
// would inherit a clock that stands still.
afterEach(() => vi.useRealTimers());

/** Runs creators, which see the state that their predecessors left. */
function play<S>(
  reducer: (state: S | undefined, action: UnknownAction) => S,
  ...steps: Array<UnknownAction | ((state: S) => UnknownAction | undefined)>
): S {
  // The unknown `start` action makes the reducer return its initial state, and the steps are then
  // applied from left to right.
  return steps.reduce<S>(
    (state, step) => {
      const action = typeof step === 'function' ? step(state) : step;
      // Creators return undefined in a state they do not fit. Such a step is skipped, so a wrong
      // order shows up in the final state and not as an exception.
      return action ? reducer(state, action) : state;
    },
    reducer(undefined, {type: 'start'})
  );
}

describe('project state', () => {
  // Reads the id from the state, so the data fits the current request. Stale answers are written
  // out by hand in the tests that need them.
  const fetched = (state: ProjectState) => onFetchedProjectData('data', state.loadingState, state.projectId);
  const loaded =
    (canSave = false, success = true) =>
    (state: ProjectState) =>
      onLoadedProject(state.loadingState, canSave, success);
  const upload = (state: ProjectState) => requestProjectUpload(state.loadingState);
  // Goes from `FETCHING_WITH_ID` through `LOADING_VM_WITH_ID` to `SHOWING_WITH_ID`; most of the
  // cases below continue from here or from `shownDefault`.
  const shown = [setProjectId('7'), fetched, loaded()];
  // The id '0' takes the other branch: `FETCHING_NEW_DEFAULT`, `LOADING_VM_NEW_DEFAULT`,
  // `SHOWING_WITHOUT_ID`.
  const shownDefault = [setProjectId('0'), fetched, loaded()];

  // Each row has a title, the steps and the members to compare; members not named may have any
  // value. In the last row the data for '7' arrives during `LOADING_VM_FILE_UPLOAD`, where
  // `DONE_FETCHING_WITH_ID` does not apply, so `projectData` stays null and the file wins.
  it.each<[string, Array<Parameters<typeof play<ProjectState>>[1]>, Partial<ProjectState>]>([
    ['a project by id', shown, {loadingState: 'SHOWING_WITH_ID', projectId: '7', projectData: null}],
    ['the default project', shownDefault, {loadingState: 'SHOWING_WITHOUT_ID', projectId: '0'}],
    [
      'a file over a project with an id',
      [...shown, upload, loaded()],
      {loadingState: 'SHOWING_WITHOUT_ID', projectId: '0'}
    ],
    ['a file that can be saved', [...shown, upload, loaded(true)], {loadingState: 'AUTO_UPDATING'}],
    [
      'a file that fails returns to what was there',
      [...shown, upload, loaded(false, false)],
      {loadingState: 'SHOWING_WITH_ID', projectId: '7'}
    ],
    [
      'a new project after saving',
      [...shown, requestNewProject(true), s => finishUpdating(s.loadingState)],
      {loadingState: 'FETCHING_NEW_DEFAULT', projectId: '0'}
    ],
    [
      'a copy takes its own id',
      [...shown, saveProjectAsCopy(), s => finishUpdating(s.loadingState), s => finishCreating('8', s.loadingState)],
      {loadingState: 'SHOWING_WITH_ID', projectId: '8'}
    ],
    [
      'a first store that fails',
      [...shownDefault, startCreatingNew(), reportProjectError('no')],
      {loadingState: 'SHOWING_WITHOUT_ID', error: 'no'}
    ],
    [
      'a save that fails',
      [...shownDefault, manualUpdateProject(), reportProjectError('no')],
      {loadingState: 'SHOWING_WITH_ID', projectId: '0'}
    ],
    [
      'a default project that does not load',
      [setProjectId('0'), fetched, loaded(false, false)],
      {loadingState: 'ERROR', error: undefined}
    ],
    ['no remix without an id', [...shownDefault, startRemixing()], {loadingState: 'SHOWING_WITHOUT_ID'}],
    [
      'a file after an error',
      [setProjectId('7'), reportProjectError('no'), upload, loaded()],
      {loadingState: 'SHOWING_WITHOUT_ID', projectId: '0'}
    ],
    [
      'a file over a project that is on its way',
      [setProjectId('7'), upload, () => onFetchedProjectData('x', 'FETCHING_WITH_ID', '7'), loaded()],
      {loadingState: 'SHOWING_WITHOUT_ID', projectData: null}
    ]
  ])('%s', (_, steps, end) => expect(play(projectState, ...steps)).toMatchObject(end));

  it('takes only what was fetched for the project that is asked for now', () => {
    // The second id replaces the first while its fetch is under way; the state stays
    // `FETCHING_WITH_ID`, so only the id can tell the two answers apart.
    const switched = play(projectState, setProjectId('7'), setProjectId('8'));
    expect(projectState(switched, onFetchedProjectData('old', 'FETCHING_WITH_ID', '7')!)).toBe(switched);
    // The failure of '7' must not put the fetch of '8' into `ERROR`.
    expect(projectState(switched, reportProjectError('gone', '7'))).toBe(switched);
    expect(projectState(switched, onFetchedProjectData('new', 'FETCHING_WITH_ID', '8')!)).toMatchObject({
      projectData: 'new',
      loadingState: 'LOADING_VM_WITH_ID'
    });
  });
});

describe('alerts', () => {
  it('replace those that they follow on, and close by place among the popups', () => {
    expect(play(alerts, showAlert('saving'), showAlert('saveSuccess')).alertsList.map(a => a.alertId)).toEqual([
      'saveSuccess'
    ]);
    // Two equal alerts may stand side by side, while 'saveSuccess' above took the place of
    // 'saving'.
    const mixed = play(alerts, showAlert('saving'), showAlert('importingAsset'), showAlert('importingAsset'));
    // Place 0 is the first 'importingAsset', although 'saving' comes before it in the list:
    // 'saving' is not counted among the popups.
    expect(alerts(mixed, closeAlertAt(0)).alertsList.map(a => a.alertId)).toEqual(['saving', 'importingAsset']);
    // Closing by id takes away one of the two equal alerts, which leaves two of three.
    expect(alerts(mixed, closeAlertById('importingAsset')).alertsList).toHaveLength(2);
    expect(alerts(mixed, showAlert('unknown'))).toBe(mixed);
  });

  it('name the extension that lost its device', () => {
    // An extension that is not in the catalogue has no name to show, so no alert appears.
    expect(play(alerts, showExtensionAlert({extensionId: 'none'})).alertsList).toEqual([]);
    // The map is shared by the whole module and the entry stays in it, so later tests in this file
    // would find 'robot' as well.
    connectableExtensions.set('robot', {name: 'Robot'});
    expect(play(alerts, showExtensionAlert({extensionId: 'robot'})).alertsList[0]).toMatchObject({
      extensionName: 'Robot',
      showReconnect: true,
      level: 'warn'
    });
  });

  it('go by themselves when the catalogue says so', () => {
    vi.useFakeTimers();
    // A real store is needed here, because `showTimedAlert` is given `dispatch` and removes the
    // alert through it later.
    const store = createStore(alerts);
    showTimedAlert(store.dispatch, 'saveSuccess');
    showTimedAlert(store.dispatch, 'importingAsset');
    // After three seconds 'saveSuccess' has gone, whereas 'importingAsset' has no such limit and
    // remains.
    vi.advanceTimersByTime(3000);
    expect(store.getState().alertsList.map(a => a.alertId)).toEqual(['importingAsset']);
  });
});

describe('menus', () => {
  // Writes the action out, because some of these menus have no creator of their own and `root` and
  // `none` are no valid `MenuId`.
  const open = (menu: string) => ({type: 'scratch-gui/menus/OPEN_MENU', menu});
  it('are open one per level', () => {
    expect(play(menus, openFileMenu(), openEditMenu())).toMatchObject({fileMenu: false, editMenu: true});
    // `guiMenu` closes its sibling `accentMenu` but not `settingsMenu`, which contains them both.
    expect(play(menus, open('settingsMenu'), open('accentMenu'), open('guiMenu'))).toMatchObject({
      settingsMenu: true,
      accentMenu: false,
      guiMenu: true
    });
    // A change on the upper level closes the open submenu along with its parent.
    expect(play(menus, open('settingsMenu'), open('accentMenu'), openFileMenu())).toMatchObject({
      settingsMenu: false,
      accentMenu: false
    });
    // Neither the root of the tree nor an unknown id may leave a flag behind, so the result equals
    // the initial state.
    expect(play(menus, openFileMenu(), closeFileMenu(), open('root'), open('none'))).toEqual(play(menus));
  });
});

describe('modals', () => {
  it('keep what only their own window clears', () => {
    const config = {type: 'alert', title: '', message: ''} as const;
    // The settings window opens last, to show that another window leaves both the question and the
    // chosen view alone.
    const asked = play(modals, openProjectMetadataModal('optimiser'), showSimpleDialog(config), openSettingsModal());
    expect(asked).toMatchObject({
      projectMetadataView: 'optimiser',
      simpleDialog: true,
      simpleDialogConfig: config,
      settingsModal: true
    });
    expect(modals(asked, closeModal('loadingProject')).simpleDialogConfig).toBe(config);
    expect(modals(asked, closeModal('simpleDialog')).simpleDialogConfig).toBeNull();
    // Opening again without a view does not bring 'optimiser' back.
    expect(modals(asked, openProjectMetadataModal()).projectMetadataView).toBe('project');
  });
});

describe('monitor layout', () => {
  const at = (x: number, y: number) => ({x, y});
  it('finds a free place, or the one that was chosen before', () => {
    const one = play(monitorLayout, addMonitorRect('a', at(5, 5), at(105, 35)));
    // In an empty layout the first place is (5, 5), and the size asked for, 100 by 30, gives the
    // other corner (105, 35).
    expect(placeNewMonitor(play(monitorLayout), 'a', 100, 30)).toEqual({upperStart: at(5, 5), lowerEnd: at(105, 35)});
    // The first monitor ends at y = 35, so the next one goes below it at 35 + 5 = 40, with the
    // same x.
    expect(placeNewMonitor(one, 'b', 100, 30).upperStart).toEqual(at(5, 40));
    expect(placeNewMonitor(one, 'wide', 450, 30).upperStart).toEqual(at(5, 40));
    // Moving saves the position and removing keeps it, so 'a' returns to (200, 100) although its
    // rectangle is gone.
    const moved = [moveMonitorRect('a', 200, 100), removeMonitorRect('a')].reduce(monitorLayout, one);
    expect(placeNewMonitor(moved, 'a', 10, 10).upperStart).toEqual(at(200, 100));
  });

  it('refuses what makes no sense and says so', () => {
    // Keeps the expected messages out of the test output.
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    const one = play(monitorLayout, addMonitorRect('a', at(5, 5), at(105, 35)));
    // In turn: an id that exists, a rectangle without area, a coordinate that is not a number, and
    // an id that does not exist. Each must give back the same object.
    expect(
      [
        addMonitorRect('a', at(0, 0), at(1, 1)),
        addMonitorRect('b', at(1, 1), at(1, 1)),
        moveMonitorRect('a', NaN, 0),
        removeMonitorRect('b')
      ].every(action => monitorLayout(one, action) === one)
    ).toBe(true);
    error.mockRestore();
  });
});

// Without a size, or with only one number, the stage is 480 by 360. A side that is too large is
// cut to 4096 by itself, and the other stays at 1.
it('reads the stage size from the page address', () => {
  expect(
    [
      ['', 480, 360],
      ['?size=1920x1080', 1920, 1080],
      ['?size=99999x1', 4096, 1],
      ['?size=640', 480, 360]
    ].every(([query, width, height]) => {
      const size = stageSizeFromAddress(query as string);
      return size.width === width && size.height === height;
    })
  ).toBe(true);
});

it('remembers that the editor was entered, and the eight newest compile errors', () => {
  expect(play(mode, setPlayer(true))).toMatchObject({isPlayerOnly: true, hasEverEnteredEditor: true});
  // Nine errors with the ids 0 to 8: the newest comes first, and 0, the oldest, drops out.
  const errors = Array.from({length: 9}, (_, id) => addCompileError({sprite: '', error: '', id}));
  expect(play(zp, ...errors).compileErrors.map(error => error.id)).toEqual([8, 7, 6, 5, 4, 3, 2, 1]);
});

it('lets the first and the last action of a burst through', () => {
  vi.useFakeTimers();
  const seen: unknown[] = [];
  const store = createStore(
    (state = null, action) => (seen.push((action as any).spriteId ?? action.type), state),
    applyMiddleware(throttleActions)
  );
  // Creating the store already sends an action of Redux's own, which must not count.
  seen.length = 0;
  for (const id of ['a', 'b', 'c']) store.dispatch(setHoveredSprite(id));
  store.dispatch({type: 'other'});
  // 'a' passes at once and 'b' is dropped in favour of 'c', which has to wait. An action of
  // another type is not held up, so it overtakes 'c'.
  expect(seen).toEqual(['a', 'other']);
  vi.advanceTimersByTime(30);
  expect(seen).toEqual(['a', 'other', 'c']);
});

test('collaboration keeps an error until the user tries again, and forgets what ended', () => {
  const failed = play(collaborationReducer, setReconnecting(true), setCollaborationError('Full'));
  // Losing the connection ends the reconnecting but keeps the reason, so the user can still read
  // it.
  expect(collaborationReducer(failed, setCollaborationConnected(false))).toMatchObject({
    connectionError: 'Full',
    isReconnecting: false
  });
  expect(collaborationReducer(failed, setCollaborationConnected(true))).toMatchObject({
    connectionError: null,
    isReconnecting: true
  });
  // Opening the window counts as a new attempt and clears the error; closing it does not.
  expect(collaborationReducer(failed, openCollaborationModal()).connectionError).toBeNull();
  expect(collaborationReducer(failed, closeCollaborationModal()).connectionError).toBe('Full');

  // The progress is set first, to show that the start of loading keeps the 40; the end of loading
  // sets it back to 0.
  const loading = play(collaborationReducer, setHostLoadingProgress(40), setCollaborationLoading(true));
  expect(loading).toMatchObject({collabLoadingMessage: null, hostLoadingProgress: 40});
  expect(collaborationReducer(loading, setCollaborationLoading(false)).hostLoadingProgress).toBe(0);
  // Removing a user who is not there gives back the same object, so nothing needs to render again.
  expect(collaborationReducer(loading, removeUserActivity('nobody'))).toBe(loading);
});
