/*
 * Gives cloud variables two places to live: a server shared by all players, or this browser's
 * storage. `connect` hands over the callback for incoming values, and `set` stores or sends a
 * single one.
 */
import {isRecord} from '../../common/empty-record';
import {createLogger} from '../../common/logger';
import {CloudProvider as ServerConnection} from '../cloud-provider';
import type {PlayerCloudProvider} from './cloud';

const log = createLogger('cloud');

/** Shares the values with everybody who plays the project. Of several addresses, the next is tried when one fails. */
export class WebSocketProvider implements PlayerCloudProvider {
  #connection: ServerConnection | null = null;
  readonly #addresses: readonly string[];

  constructor(
    addresses: string | readonly string[],
    private readonly projectId: string
  ) {
    // Takes one address or a list, and drops empty ones; if none is left, `connect` does nothing
    // and `set` has no effect.
    this.#addresses = [addresses].flat().filter(Boolean);
  }

  connect({username, receive}: Parameters<PlayerCloudProvider['connect']>[0]): void {
    if (!this.#addresses.length) return;
    // The connection reports to an object with the machine's `postIOData`; this one unpacks the
    // update and passes it to `receive`.
    const receiver = {
      postIOData: (_: string, {varUpdate}: {varUpdate?: {name: string; value: unknown}}) => {
        if (varUpdate) receive(varUpdate.name, varUpdate.value);
      }
    };
    this.#connection = new ServerConnection(this.#addresses, receiver, username, this.projectId);
  }

  set(name: string, value: unknown): void {
    this.#connection?.updateVariable(name, value);
  }
}

/** Keeps the values in this browser, for the next time, and shares them with other windows of the page. */
export class LocalStorageProvider implements PlayerCloudProvider {
  constructor(private readonly key: string) {}

  connect({receive}: Parameters<PlayerCloudProvider['connect']>[0]): void {
    const take = (): void => {
      for (const [name, value] of Object.entries(this.#read())) receive(name, value);
    };
    take();
    // Browsers send this event to the other windows, not to the one that wrote, so a value does
    // not come back to its sender.
    window.addEventListener('storage', event => {
      if (event.storageArea === localStorage && event.key === this.key) take();
    });
  }

  set(name: string, value: unknown): void {
    try {
      // Reads the stored values again first, so that variables set by other windows are kept.
      localStorage.setItem(this.key, JSON.stringify({...this.#read(), [name]: value}));
    } catch (error) {
      log.error('A cloud variable could not be stored:', error);
    }
  }

  #read(): Record<string, unknown> {
    try {
      const stored: unknown = JSON.parse(localStorage.getItem(this.key) ?? '{}');
      return isRecord(stored) ? stored : {};
    } catch {
      return {};
    }
  }
}
