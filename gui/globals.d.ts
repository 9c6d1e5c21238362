import type {Store} from 'redux';
import type {VM} from '../vm/virtual-machine';
import type {AppState} from './base/reducers/app-state';

declare global {
  interface Window {
    /** The page's store, for addons and tools. */
    ReduxStore?: Store<AppState>;
    /** The page's virtual machine. */
    vm?: VM;
  }
}
