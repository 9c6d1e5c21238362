import type {EditorPreload as EditorBridge, PromptsPreload as PromptsBridge} from '../../common/desktop-bridge';
import type {WindowManager} from '../windows/window-manager';

declare global {
  interface Window {
    /** Both absent when the page runs in a plain browser. */
    EditorPreload?: EditorBridge;
    PromptsPreload?: PromptsBridge;
    /** The page's windows. */
    wm?: typeof WindowManager;
  }
}
