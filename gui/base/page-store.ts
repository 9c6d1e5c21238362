import type {Store} from 'redux';
import type {AppState} from './reducers/app-state';

let store: Store<AppState> | null = null;

/** The editor's store, for what is no component; null until it is made. */
export const pageStore = (): Store<AppState> | null => store;

export let setPageStore: (made: Store<AppState>) => void;
export const pageStoreMade = new Promise<Store<AppState>>(resolve => {
  setPageStore = made => {
    store = made;
    resolve(made);
  };
});
