/*
 * Sends requests for single characteristics to a peripheral and passes its change messages to a
 * callback. Requests go out through the inherited session, and changes come back through
 * `didReceiveCall`. One callback serves the whole session, whichever characteristic changed.
 */
import type {Runtime} from '../engine/runtime';
import {PeripheralSession} from './peripheral-session';

type ChangeCallback = (message: string) => void;

/** A device with Bluetooth Low Energy: values to read and write, which also tell of their changes. */
export class BLESession extends PeripheralSession {
  _characteristicDidChangeCallback: ChangeCallback | null = null;

  constructor(
    runtime: Runtime,
    extensionId: string,
    peripheralOptions: object,
    connectCallback: () => void,
    resetCallback: (() => void) | null = null
  ) {
    super(runtime, 'BLE', extensionId, peripheralOptions, connectCallback, resetCallback);
  }

  startNotifications(
    serviceId: string | number,
    characteristicId: string | number,
    onCharacteristicChanged: ChangeCallback | null = null
  ): Promise<any> {
    // Replaces the callback even by null, so a call without one silences the earlier one. It is
    // set before the request, so a change that arrives ahead of the reply is not missed.
    this._characteristicDidChangeCallback = onCharacteristicChanged;
    return this.#request('startNotifications', {serviceId, characteristicId});
  }

  read(
    serviceId: string | number,
    characteristicId: string | number,
    startNotifications = false,
    onCharacteristicChanged: ChangeCallback | null = null
  ): Promise<any> {
    // Unlike `startNotifications`, a read without a callback keeps the current one.
    if (onCharacteristicChanged) this._characteristicDidChangeCallback = onCharacteristicChanged;
    return this.#request('read', {serviceId, characteristicId, ...(startNotifications && {startNotifications})});
  }

  write(
    serviceId: string | number,
    characteristicId: string | number,
    message: string,
    encoding: string | null = null,
    withResponse: boolean | null = null
  ): Promise<any> {
    // `withResponse` is left out only when null: false is a choice and is sent. An encoding that
    // is null or empty is left out.
    return this.#request('write', {
      serviceId,
      characteristicId,
      message,
      ...(encoding && {encoding}),
      ...(withResponse !== null && {withResponse})
    });
  }

  override didReceiveCall(method: string, params: any): unknown {
    if (method !== 'characteristicDidChange') return super.didReceiveCall(method, params);
    // The callback learns the message alone, not which service or characteristic it came from.
    this._characteristicDidChangeCallback?.(params.message);
    return undefined;
  }

  /** A request that fails is a lost connection; its caller gets nothing. */
  #request(method: string, params: object): Promise<any> {
    return this.sendRemoteRequest(method, params).catch(() => this.handleDisconnectError());
  }
}
