/*
 * Runs from the constructor on: opening the socket leads to a discover request, and devices then
 * arrive as calls from the bridge, which go on to the runtime as events. `connectPeripheral` marks
 * the session as connected and calls back. Every ending passes through `disconnect` or the
 * socket's close handler, and `#closed` keeps both from reporting further request errors.
 */
import type {Runtime} from '../engine/runtime';
import {JsonRpcPeer} from './json-rpc-peer';

const DISCOVER_TIMEOUT = 15000;
const PING_ANSWER = 42;
const CONNECTION_LOST = 'Scratch lost connection to';

export interface Peripheral {
  peripheralId: string | number;
  name?: string;
  rssi?: number;
}

/**
 * A hardware extension's way to its device, over the bridge program: discovery, connection, and what is told to the
 * editor about both. A session is used for one scan and the connection that follows from it.
 */
export abstract class PeripheralSession extends JsonRpcPeer {
  _availablePeripherals: Record<string, Peripheral> = {};
  _connected = false;
  _discoverTimeoutID: ReturnType<typeof setTimeout> | undefined;
  readonly _socket: any;
  #closed = false;

  constructor(
    readonly _runtime: Runtime,
    type: 'BLE' | 'BT',
    readonly _extensionId: string,
    readonly _peripheralOptions: object,
    readonly _connectCallback: () => void,
    readonly _resetCallback: (() => void) | null = null
  ) {
    super();
    this._socket = _runtime.getScratchLinkSocket(type);
    this._socket.setOnOpen(() => {
      // `disconnect` closes only an open socket, so one that was still connecting at that time is
      // closed here.
      if (this.#closed) this._socket.close();
      else this.requestPeripheral();
    });
    this._socket.setOnClose(() => {
      // The order matters. For a live connection this reports the loss and sets `#closed` through
      // `disconnect`, so the request error below stays silent; during a search it does nothing and
      // the request error goes out.
      this.handleDisconnectError();
      // During a search there may be no open request that could fail.
      this._handleRequestError();
      // Set before the rejections, whose handlers would otherwise report a request error again.
      this.#closed = true;
      this._rejectOpenRequests(new Error('The connection was closed'));
    });
    this._socket.setOnError(() => this._handleRequestError());
    this._socket.setHandleMessage((message: any) => this._handleMessage(message));
    this._socket.open();
  }

  override _sendMessage(message: object): void {
    this._socket.sendMessage(message);
  }

  /** Looks for devices, forgetting those of an earlier look. */
  requestPeripheral(): void {
    this._availablePeripherals = {};
    clearTimeout(this._discoverTimeoutID);
    // The bridge's answer to discover does not stop this timer. A found device, a refusal by the
    // user or `disconnect` does.
    this._discoverTimeoutID = setTimeout(() => this._handleDiscoverTimeout(), DISCOVER_TIMEOUT);
    this.sendRemoteRequest('discover', this._peripheralOptions).catch(() => this._handleRequestError());
  }

  connectPeripheral(peripheralId: string | number, options: object = {}): void {
    // The failure handler sits beside the success handler, not behind it, so an exception from the
    // connect callback is not reported as a failed request.
    this.sendRemoteRequest('connect', {peripheralId, ...options}).then(
      () => {
        this._connected = true;
        this._runtime.emit('PERIPHERAL_CONNECTED');
        this._connectCallback();
      },
      () => this._handleRequestError()
    );
  }

  disconnect(): void {
    // Cleared before the socket closes, since its close handler may run at once and would take a
    // connected session for a lost one.
    this._connected = false;
    this.#closed = true;
    if (this._socket.isOpen()) this._socket.close();
    clearTimeout(this._discoverTimeoutID);
    this._runtime.emit('PERIPHERAL_DISCONNECTED');
  }

  isConnected(): boolean {
    return this._connected;
  }

  override didReceiveCall(method: string, params: any): unknown {
    switch (method) {
      case 'didDiscoverPeripheral':
        return this.#found(params, 'PERIPHERAL_LIST_UPDATE');
      case 'userDidPickPeripheral':
        return this.#found(params, 'USER_PICKED_PERIPHERAL');
      case 'userDidNotPickPeripheral':
        return this._handleDiscoverTimeout();
      case 'ping':
        return PING_ANSWER;
      default:
        // The base class turns this into a null result, so unknown calls with an id still get an
        // answer.
        return undefined;
    }
  }

  #found(peripheral: Peripheral, event: string): void {
    // Kept by id, so a device reported again, perhaps with another signal strength, replaces its
    // entry. The event carries the whole collection, not just the new device.
    this._availablePeripherals[peripheral.peripheralId] = peripheral;
    this._runtime.emit(event, this._availablePeripherals);
    clearTimeout(this._discoverTimeoutID);
  }

  /** Of an open connection only: the close that follows an own `disconnect` is no loss. */
  handleDisconnectError(): void {
    if (!this._connected) return;
    // Also clears `_connected`, so a second call for the same loss ends at the check above.
    this.disconnect();
    this._resetCallback?.();
    this._runtime.emit('PERIPHERAL_CONNECTION_LOST_ERROR', {message: CONNECTION_LOST, extensionId: this._extensionId});
  }

  _handleRequestError(): void {
    if (this.#closed) return;
    this._runtime.emit('PERIPHERAL_REQUEST_ERROR', {message: CONNECTION_LOST, extensionId: this._extensionId});
  }

  _handleDiscoverTimeout(): void {
    clearTimeout(this._discoverTimeoutID);
    this._runtime.emit('PERIPHERAL_SCAN_TIMEOUT');
  }
}
