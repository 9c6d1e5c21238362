import {createLogger} from '../../common/logger';
import type {CloudProvider as VmCloudProvider, VM} from '../../vm/virtual-machine';
import type {SpecialCloudVariables} from './special-cloud-variables';

const log = createLogger('cloud');

type Receive = (name: string, value: unknown) => void;

/** Keeps the values of cloud variables somewhere, and brings those that others have set. */
export interface PlayerCloudProvider {
  /** The project is there, and has cloud variables. */
  connect(player: {username: string; receive: Receive}): void;
  set(name: string, value: unknown): void;
}

/** Sends each variable to every provider, or to the one that was chosen for it. */
export class CloudVariables implements VmCloudProvider {
  readonly #providers: PlayerCloudProvider[] = [];
  /** By the variables' names; null is for those that are like any other variable. */
  readonly #overrides = new Map<string, PlayerCloudProvider | null>();
  special: SpecialCloudVariables | null = null;
  #isConnected = false;

  add(provider: PlayerCloudProvider): void {
    this.#providers.push(provider);
  }

  override(name: string, provider: PlayerCloudProvider | null): void {
    this.#overrides.set(name, provider);
  }

  connect(vm: VM, username: string): void {
    if (this.#isConnected || !vm.runtime.hasCloudData()) return;
    this.#isConnected = true;
    const tell: Receive = (name, value) => vm.postIOData('cloud', {varUpdate: {name, value}});
    this.special?.connect(username, tell);
    for (const provider of this.#providers) {
      const receive: Receive = (name, value) => {
        if (this.#providersOf(name).includes(provider)) tell(name, value);
      };
      try {
        provider.connect({username, receive});
      } catch (error) {
        log.error('Cloud variables are not connected:', error);
      }
    }
  }

  #providersOf(name: string): readonly PlayerCloudProvider[] {
    const chosen = this.#overrides.get(name);
    if (chosen === undefined) return this.#providers;
    return chosen ? [chosen] : [];
  }

  updateVariable(name: string, value: unknown): void {
    if (this.special?.set(name, value)) return;
    for (const provider of this.#providersOf(name)) provider.set(name, value);
  }

  createVariable(name: string, value: unknown): void {
    this.updateVariable(name, value);
  }

  // Nobody edits a project that is played.
  renameVariable(): void {}
  deleteVariable(): void {}
  requestCloseConnection(): void {}
}
