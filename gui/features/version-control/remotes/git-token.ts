import {Listeners} from '../../../../common/listeners';
import {guiLog} from '../../../../ui/desktop/gui-log';

const NAME = 'vn:git-token';
let held = '';
let keeping: ReturnType<typeof setTimeout> | undefined;
const listeners = new Listeners();

/**
 * The user's access token for Git servers. The page holds it, and the system's key store keeps it where there is one.
 * It stands nowhere else.
 */
export const gitTokenHolder = {
  /** Empty when there is none. */
  get: (): string => held,
  set(token: string): void {
    held = token;
    listeners.tell();
    clearTimeout(keeping);
    // Not every letter that is typed.
    keeping = setTimeout(() => {
      window.EditorPreload?.keepSecret(NAME, token.trim()).catch(guiLog.error);
    }, 500);
  },
  subscribe: listeners.subscribe,
  /** To be called as the page starts: later it would not be given. */
  async load(): Promise<void> {
    const kept = await window.EditorPreload?.takeSecret(NAME);
    if (!kept || held) return;
    held = kept;
    listeners.tell();
  }
};
