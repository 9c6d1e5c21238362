import {combineReducers, createStore, type Store} from 'redux';
import type {AppState} from '../base/reducers/app-state';
import scratchGui, {guiInitialState, type GuiState} from '../base/reducers/root-reducer';

/** The store of a page that shows a project. Give it a virtual machine, or what a test needs of one. */
export function createGuiStore(vm: object, state: Partial<GuiState> = {}): Store<AppState> {
  const projectState = {...guiInitialState.projectState, loadingState: 'SHOWING_WITHOUT_ID'} as const;
  const start = {...guiInitialState, projectState, ...state, vm};
  return createStore(combineReducers({scratchGui}) as never, {scratchGui: start} as never) as Store<AppState>;
}
