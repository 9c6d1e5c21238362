import {base64ToUint8Array, uint8ArrayToBase64} from '../../../common/base64';
import type {Runtime} from '../../engine/runtime';
import {BLESession} from '../../io/ble-session';

export interface DeviceOptions {
  /** What the device announces, for the bridge program's search. */
  discovery: object;
  onConnect: () => void;
  onLost: () => void;
}
type ServiceId = string | number;

/** The device behind a hardware extension. The runtime scans, connects and disconnects through it. */
export class BleDevice {
  #session: BLESession | null = null;
  #busy = false;
  #silence: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly runtime: Runtime,
    private readonly extensionId: string,
    private readonly options: DeviceOptions
  ) {
    runtime.registerPeripheralExtension(extensionId, this);
  }

  scan(): void {
    this.#session?.disconnect();
    const {discovery, onConnect, onLost} = this.options;
    this.#session = new BLESession(this.runtime, this.extensionId, discovery, onConnect, () => this.#forget(onLost));
  }

  connect(peripheralId: string | number): void {
    this.#session?.connectPeripheral(peripheralId);
  }

  disconnect(): void {
    this.#session?.disconnect();
    this.#forget(this.options.onLost);
  }

  isConnected(): boolean {
    return this.#session?.isConnected() ?? false;
  }

  #forget(then: () => void): void {
    clearTimeout(this.#silence);
    this.#busy = false;
    then();
  }

  /** Hands over every value that the device tells, from the present one on. */
  async watch(
    service: ServiceId,
    characteristic: ServiceId,
    onValue: (bytes: Uint8Array) => void,
    readFirst = true
  ): Promise<void> {
    const listener = (message: string): void => onValue(base64ToUint8Array(message));
    if (readFirst) await this.#session!.read(service, characteristic, true, listener);
    else await this.#session!.startNotifications(service, characteristic, listener);
  }

  /** Gives the device up when it has said nothing for so long. To be called again with each word from it. */
  expectWordWithin(milliseconds: number): void {
    clearTimeout(this.#silence);
    this.#silence = setTimeout(() => this.#session?.handleDisconnectError(), milliseconds);
  }

  async write(
    service: ServiceId,
    characteristic: ServiceId,
    bytes: readonly number[] | Uint8Array,
    withResponse: boolean | null = true
  ): Promise<void> {
    if (this.isConnected())
      await this.#session!.write(
        service,
        characteristic,
        uint8ArrayToBase64(Uint8Array.from(bytes)),
        'base64',
        withResponse
      );
  }

  /** As `write`, but what comes while the device still works on the last one is left out. */
  async writeWhenFree(service: ServiceId, characteristic: ServiceId, bytes: readonly number[]): Promise<void> {
    if (this.#busy) return;
    this.#busy = true;
    // Some devices never confirm.
    const patience = setTimeout(() => {
      this.#busy = false;
    }, 5000);
    await this.write(service, characteristic, bytes);
    clearTimeout(patience);
    this.#busy = false;
  }
}

export const wait = (seconds: number): Promise<void> => new Promise(resolve => setTimeout(resolve, seconds * 1000));
