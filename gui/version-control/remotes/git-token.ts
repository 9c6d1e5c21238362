import {guiLog} from '../../../ui/desktop/gui-log';

const NAME = 'vn:git-token';
let held = '';
let keeping: ReturnType<typeof setTimeout> | undefined;
const listeners = new Set<() => void>();

/**
 * The user's access token for Git servers. The page holds it, and the system's key store keeps it where there is one.
 * It stands nowhere else.
 */
export const gitTokenHolder = {
  /** Empty when there is none. */
  get: (): string => held,
  set(token: string): void {
    held = token;
    for (const listener of listeners) listener();
    clearTimeout(keeping);
    // Not every letter that is typed.
    keeping = setTimeout(() => {
      window.EditorPreload?.keepSecret(NAME, token.trim()).catch(guiLog.error);
    }, 500);
  },
  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  /** To be called as the page starts: later it would not be given. */
  async load(): Promise<void> {
    const kept = await window.EditorPreload?.takeSecret(NAME);
    if (!kept || held) return;
    held = kept;
    for (const listener of listeners) listener();
  }
};
