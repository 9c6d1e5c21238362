/*
 * Gathers the slice modules in one table and derives the state type, the initial state and the
 * combined reducer from it, so that the three share one set of keys. The enhancer puts the
 * throttling middleware in front of that reducer once a store is created with it. The `init`
 * functions dispatch nothing: each takes a whole state and returns a copy with one slice changed.
 */
import {applyMiddleware, combineReducers, type StoreEnhancer} from 'redux';
import * as alerts from './alerts';
import * as cards from './cards';
import {collaborationInitialState, collaborationReducer} from './collaboration';
import * as blockDrag from './editor/block-drag';
import * as customStageSize from './editor/custom-stage-size';
import * as editorTab from './editor/editor-tab';
import * as fontsLoaded from './editor/fonts-loaded';
import * as hoveredTarget from './editor/hovered-target';
import * as micIndicator from './editor/mic-indicator';
import * as mode from './editor/mode';
import * as monitors from './editor/monitors';
import * as projectChanged from './editor/project-changed';
import * as projectTitle from './editor/project-title';
import * as restoreDeletion from './editor/restore-deletion';
import * as stageSize from './editor/stage-size';
import * as timeTravel from './editor/time-travel';
import * as timeout from './editor/timeout';
import * as toolbox from './editor/toolbox';
import * as menus from './menus';
import * as modals from './modals';
import * as monitorLayout from './monitor-layout';
import * as assetDrag from './editor/asset-drag';
import * as colorPicker from './editor/color-picker';
import * as connectionModal from './editor/connection-modal';
import * as customProcedures from './editor/custom-procedures';
import * as vnProjectTheme from './editor/project-theme';
import * as targets from './editor/targets';
import * as theme from './editor/theme';
import * as vmStatus from './editor/vm-status';
import * as workspaceMetrics from './editor/workspace-metrics';
import * as projectState from './project-state';
import * as shortcuts from './shortcuts';
import * as talvo from './talvo';
import {throttleActions} from './throttle-actions';
import * as toast from './toast';
import * as vm from './vm';
import * as zp from './zp';

/**
 * A key here is the slice's name in the state, and each entry must offer its reducer as `default`
 * and its start as `initialState`. The collaboration module exports both under other names, hence
 * the wrapper.
 */
const slices = {
  alerts,
  assetDrag,
  blockDrag,
  cards,
  collaboration: {default: collaborationReducer, initialState: collaborationInitialState},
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
};
type Slices = typeof slices;
export type GuiState = {[Name in keyof Slices]: ReturnType<Slices[Name]['default']>};

/** One member of every slice. */
const ofEach = <Member extends 'default' | 'initialState'>(member: Member) =>
  Object.fromEntries(Object.entries(slices).map(([name, slice]) => [name, slice[member]])) as {
    /**
     * `Object.fromEntries` forgets which value belongs to which key; this cast restores it,
     * unchecked by the compiler.
     */
    [Name in keyof Slices]: Slices[Name][Member];
  };

/**
 * Values are taken by reference, so `guiInitialState.vm` is the very object that the vm module
 * made on import.
 */
export const guiInitialState: GuiState = ofEach('initialState');
export default combineReducers(ofEach('default'));

export const guiMiddleware: StoreEnhancer = applyMiddleware(throttleActions);

/**
 * `isFullScreen` keeps its value, so this combines with `initFullScreen` in either order.
 */
export const initPlayer = (state: GuiState): GuiState => ({
  ...state,
  mode: {...state.mode, isEmbedded: false, isPlayerOnly: true, hasEverEnteredEditor: false}
});
export const initFullScreen = (state: GuiState): GuiState => ({
  ...state,
  mode: {...state.mode, isEmbedded: false, isFullScreen: true}
});
/**
 * Builds `mode` anew, so order counts: after `initFullScreen` it turns full screen off again,
 * while `initFullScreen` after it sets `isEmbedded` back to false.
 */
export const initEmbedded = (state: GuiState): GuiState => ({
  ...state,
  mode: {isEmbedded: true, isFullScreen: false, isPlayerOnly: true, hasEverEnteredEditor: false}
});
/**
 * Replaces the whole slice, so the flags of other modals are absent afterwards, not false.
 */
export const initTelemetryModal = (state: GuiState): GuiState => ({...state, modals: {telemetryModal: true}});
/**
 * Starts from the initial cards, not from `state.cards`, so what that slice held before is
 * dropped.
 */
export const initTutorialCard = (state: GuiState, activeDeckId: string): GuiState => ({
  ...state,
  cards: {...cards.initialState, visible: true, activeDeckId}
});
