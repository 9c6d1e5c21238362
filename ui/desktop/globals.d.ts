import type {
  EditorPreload as EditorBridge,
  PackagerPreload as PackagerBridge,
  PromptsPreload as PromptsBridge
} from '../../common/desktop-bridge';
import type {WindowManager} from '../windows/window-manager';

declare global {
  interface Window {
    /** All absent when the page runs in a plain browser. */
    EditorPreload?: EditorBridge;
    PackagerPreload?: PackagerBridge;
    PromptsPreload?: PromptsBridge;
    /** The page's windows. */
    wm?: typeof WindowManager;
  }
}
