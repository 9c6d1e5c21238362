import type {SecurityPromptInfo} from '../../common/desktop-bridge';
import type {ProjectRunningWindow} from './project-running-window';

export type AskedPermission = SecurityPromptInfo['type'];

export interface PromptLock {
  releaseLock(): void;
}

const states = new WeakMap<ProjectRunningWindow, SecurityState>();

/** What the user has allowed a project window, for as long as it is open, and whose turn it is to ask. */
export class SecurityState {
  /** Refusals are not remembered: the next request asks again. */
  readonly allowed = new Set<AskedPermission>();
  #locked = false;
  #waiting: Array<() => void> = [];

  static forWindow(window: ProjectRunningWindow): SecurityState {
    const state = states.get(window) ?? new SecurityState();
    states.set(window, state);
    return state;
  }

  async acquirePromptLock(): Promise<PromptLock> {
    if (this.#locked) await new Promise<void>(resolve => this.#waiting.push(resolve));
    this.#locked = true;
    let released = false;
    return {
      releaseLock: () => {
        if (released) throw new Error('releaseLock() called twice');
        released = true;
        const next = this.#waiting.shift();
        if (next) next();
        else this.#locked = false;
      }
    };
  }
}
