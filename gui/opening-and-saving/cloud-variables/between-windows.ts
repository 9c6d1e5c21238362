/*
 * Passes cloud variable updates between windows over a broadcast channel, without a server.
 */
import type {CloudProvider, VM} from '../../../vm/virtual-machine';

const CHANNEL = 'zpd:cloud-provider:v1';

/** Shares the values of cloud variables among all editor windows of the application. */
export class DesktopCloudProvider implements CloudProvider {
  #channel: BroadcastChannel | null = new BroadcastChannel(CHANNEL);

  constructor(vm: VM) {
    // A channel does not hear its own messages, so updates do not echo. Data of another shape is
    // ignored.
    this.#channel!.onmessage = ({data}) => {
      const isUpdate =
        typeof data === 'object' &&
        data !== null &&
        typeof data.name === 'string' &&
        ['string', 'number', 'boolean'].includes(typeof data.value);
      if (isUpdate) vm.postIOData('cloud', {varUpdate: {name: data.name, value: data.value}});
    };
  }

  /**
   * Only values are shared; these changes stay within their window.
   */
  createVariable(): void {}
  renameVariable(): void {}
  deleteVariable(): void {}

  updateVariable(name: string, value: unknown): void {
    this.#channel?.postMessage({name, value});
  }

  requestCloseConnection(): void {
    this.#channel?.close();
    // Posting on a closed channel throws, so later updates find null and do nothing.
    this.#channel = null;
  }
}
