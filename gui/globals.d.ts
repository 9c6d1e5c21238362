import type {Store} from 'redux';
import type {EditorPreload as EditorBridge, PromptsPreload as PromptsBridge} from '../common/desktop-bridge';
import type {VM} from './lib/vm';
import type {AppState} from './reducers/app-state';
import type {WindowManager} from './windows/window-manager';

declare global {
  interface Window {
    /** Both absent when the page runs in a plain browser. */
    EditorPreload?: EditorBridge;
    PromptsPreload?: PromptsBridge;
    /** The page's store, for addons and tools. */
    ReduxStore?: Store<AppState>;
    /** The page's windows. */
    wm?: typeof WindowManager;
    /** The page's virtual machine. */
    vm?: VM;
  }
}
