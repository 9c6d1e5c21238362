/*
 * Sends messages to a peripheral and hands those that arrive to a callback fixed at construction.
 */
import type {Runtime} from '../engine/runtime';
import {PeripheralSession} from './peripheral-session';

/** A device with classic Bluetooth: one stream of messages in each direction. */
export class BTSession extends PeripheralSession {
  /**
   * `onMessage` comes last and is required, so `resetCallback` has to be passed too, as null where
   * there is none.
   */
  constructor(
    runtime: Runtime,
    extensionId: string,
    peripheralOptions: object,
    connectCallback: () => void,
    resetCallback: (() => void) | null = null,
    private readonly onMessage: (params: {message: string; encoding: string}) => void
  ) {
    super(runtime, 'BT', extensionId, peripheralOptions, connectCallback, resetCallback);
  }

  sendMessage(options: {message: string; encoding: string}): Promise<any> {
    // A failed send is handled as a lost connection, so callers see no rejection from the request
    // itself.
    return this.sendRemoteRequest('send', options).catch(() => this.handleDisconnectError());
  }

  override didReceiveCall(method: string, params: any): unknown {
    if (method !== 'didReceiveMessage') return super.didReceiveCall(method, params);
    // Passes on the message together with its encoding; decoding is left to the receiver.
    this.onMessage(params);
    return undefined;
  }
}
