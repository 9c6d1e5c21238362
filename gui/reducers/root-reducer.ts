/*
 * Joins the slice reducers into one GUI reducer and their initial states into one object, from
 * which the type of the whole state is derived. An action passes through the throttling middleware
 * first and then reaches each slice reducer. The init functions stand outside that path: they take
 * a GUI state and return an altered copy, for a start as a player, in full screen, embedded, or
 * with a modal or tutorial open. They leave the given state untouched, so they can be chained.
 */
import {applyMiddleware, combineReducers, type StoreEnhancer} from 'redux';
import alerts, {initialState as alertsInitialState} from './alerts';
import cards, {initialState as cardsInitialState} from './cards';
import {collaborationInitialState, collaborationReducer as collaboration} from './collaboration';
import blockDrag, {initialState as blockDragInitialState} from './editor/block-drag';
import customStageSize, {initialState as customStageSizeInitialState} from './editor/custom-stage-size';
import editorTab, {initialState as editorTabInitialState} from './editor/editor-tab';
import fontsLoaded, {initialState as fontsLoadedInitialState} from './editor/fonts-loaded';
import hoveredTarget, {initialState as hoveredTargetInitialState} from './editor/hovered-target';
import micIndicator, {initialState as micIndicatorInitialState} from './editor/mic-indicator';
import mode, {initialState as modeInitialState} from './editor/mode';
import monitors, {initialState as monitorsInitialState} from './editor/monitors';
import projectChanged, {initialState as projectChangedInitialState} from './editor/project-changed';
import projectTitle, {initialState as projectTitleInitialState} from './editor/project-title';
import restoreDeletion, {initialState as restoreDeletionInitialState} from './editor/restore-deletion';
import stageSize, {initialState as stageSizeInitialState} from './editor/stage-size';
import timeTravel, {initialState as timeTravelInitialState} from './editor/time-travel';
import timeout, {initialState as timeoutInitialState} from './editor/timeout';
import toolbox, {initialState as toolboxInitialState} from './editor/toolbox';
import menus, {initialState as menusInitialState} from './menus';
import modals, {initialState as modalsInitialState} from './modals';
import monitorLayout, {initialState as monitorLayoutInitialState} from './monitor-layout';
import assetDrag, {initialState as assetDragInitialState} from './panes/asset-drag';
import colorPicker, {initialState as colorPickerInitialState} from './panes/color-picker';
import connectionModal, {initialState as connectionModalInitialState} from './panes/connection-modal';
import customProcedures, {initialState as customProceduresInitialState} from './panes/custom-procedures';
import vnProjectTheme, {initialState as vnProjectThemeInitialState} from './panes/project-theme';
import targets, {initialState as targetsInitialState} from './panes/targets';
import theme, {initialState as themeInitialState} from './panes/theme';
import vmStatus, {initialState as vmStatusInitialState} from './panes/vm-status';
import workspaceMetrics, {initialState as workspaceMetricsInitialState} from './panes/workspace-metrics';
import projectState, {initialState as projectStateInitialState} from './project-state';
import shortcuts, {initialState as shortcutsInitialState} from './shortcuts';
import talvo, {initialState as talvoInitialState} from './talvo';
import {throttleActions} from './throttle-actions';
import toast, {initialState as toastInitialState} from './toast';
import vm, {initialState as vmInitialState} from './vm';
import zp, {initialState as zpInitialState} from './zp';

/**
 * The keys must match those given to combineReducers, which ignores state under keys it has no
 * reducer for. The casts fix a slice's type as boolean or string even where the constant itself
 * has a literal type such as false.
 */
export const guiInitialState = {
  alerts: alertsInitialState,
  assetDrag: assetDragInitialState,
  blockDrag: blockDragInitialState as boolean,
  cards: cardsInitialState,
  collaboration: collaborationInitialState,
  colorPicker: colorPickerInitialState,
  toast: toastInitialState,
  connectionModal: connectionModalInitialState,
  customStageSize: customStageSizeInitialState,
  customProcedures: customProceduresInitialState,
  editorTab: editorTabInitialState,
  mode: modeInitialState,
  hoveredTarget: hoveredTargetInitialState,
  stageSize: stageSizeInitialState,
  menus: menusInitialState,
  micIndicator: micIndicatorInitialState as boolean,
  modals: modalsInitialState,
  monitors: monitorsInitialState,
  monitorLayout: monitorLayoutInitialState,
  projectChanged: projectChangedInitialState as boolean,
  projectState: projectStateInitialState,
  projectTitle: projectTitleInitialState as string,
  fontsLoaded: fontsLoadedInitialState as boolean,
  restoreDeletion: restoreDeletionInitialState,
  targets: targetsInitialState,
  theme: themeInitialState,
  vnProjectTheme: vnProjectThemeInitialState,
  timeout: timeoutInitialState,
  timeTravel: timeTravelInitialState,
  toolbox: toolboxInitialState,
  zp: zpInitialState,
  vm: vmInitialState,
  vmStatus: vmStatusInitialState,
  workspaceMetrics: workspaceMetricsInitialState,
  talvo: talvoInitialState,
  shortcuts: shortcutsInitialState
};
/**
 * Follows the object above, so a new slice shows up in the type by itself. In return, each initial
 * state must be typed as widely as its slice can become; a bare null would allow nothing but null.
 */
export type GuiState = typeof guiInitialState;

/**
 * A slice reducer receives its own slice only and cannot look into another one; an action that
 * concerns two slices has to be handled in both. If no slice returns a new object, the former
 * state object is kept and selectors see no change. Redux also demands that no slice reducer
 * returns undefined, so an empty slice has to be null or a value.
 */
export default combineReducers({
  alerts,
  assetDrag,
  blockDrag,
  cards,
  collaboration,
  colorPicker,
  toast,
  connectionModal,
  customStageSize,
  customProcedures,
  editorTab,
  mode,
  hoveredTarget,
  stageSize,
  menus,
  micIndicator,
  modals,
  monitors,
  monitorLayout,
  projectChanged,
  projectState,
  projectTitle,
  fontsLoaded,
  restoreDeletion,
  targets,
  theme,
  vnProjectTheme,
  timeout,
  timeTravel,
  toolbox,
  zp,
  vm,
  vmStatus,
  workspaceMetrics,
  talvo,
  shortcuts
});

/**
 * An enhancer takes effect when the store is created, so it has to be passed in there; it cannot
 * be dispatched or added to the reducer.
 */
export const guiMiddleware: StoreEnhancer = applyMiddleware(throttleActions);

/**
 * Leaves isFullScreen as it was. Together with initFullScreen, in either order, it gives a player
 * in full screen.
 */
export const initPlayer = (state: GuiState): GuiState => ({
  ...state,
  mode: {...state.mode, isEmbedded: false, isPlayerOnly: true, hasEverEnteredEditor: false}
});
/**
 * Does not touch isPlayerOnly, so it suits the editor as well as the player.
 */
export const initFullScreen = (state: GuiState): GuiState => ({
  ...state,
  mode: {...state.mode, isEmbedded: false, isFullScreen: true}
});
/**
 * Sets the whole mode instead of spreading the old one, so nothing of the former mode survives.
 * Although isFullScreen is false, the stage still fills its window, because Stage treats
 * isEmbedded the same way when it computes the size.
 */
export const initEmbedded = (state: GuiState): GuiState => ({
  ...state,
  mode: {isEmbedded: true, isFullScreen: false, isPlayerOnly: true, hasEverEnteredEditor: false}
});
/**
 * Replaces the modals slice by this single flag. The other flags are then undefined, which reads
 * as closed.
 */
export const initTelemetryModal = (state: GuiState): GuiState => ({...state, modals: {telemetryModal: true}});
/**
 * Starts from the initial cards rather than from the given state's, so whatever was open or
 * reached there is dropped and the chosen deck begins afresh.
 */
export const initTutorialCard = (state: GuiState, activeDeckId: string): GuiState => ({
  ...state,
  cards: {...cardsInitialState, visible: true, activeDeckId}
});
