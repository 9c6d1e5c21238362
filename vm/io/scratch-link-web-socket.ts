/*
 * Races up to two connections and hides the race from the caller. `open` needs all four handlers
 * and starts the attempts; `choose` then settles on one socket, drops the other and hands the
 * caller's handlers to the winner. When every attempt fails or the time runs out, the caller gets
 * a single error. Messages travel as JSON text in both directions.
 */
import {vmLog as log} from '../../common/logger';

const CONNECT_TIMEOUT = 15000;
const paths: Record<string, string> = {BLE: 'scratch/ble', BT: 'scratch/bt'};

type EventHandler = (event: Event) => void;

/** Connects to the bridge program that speaks to hardware, unencrypted or encrypted, whichever answers first. */
export class ScratchLinkWebSocket {
  /**
   * The host name in the bridge program's certificate, which the desktop shell resolves to the user's own computer.
   * Without one only the unencrypted address is tried.
   */
  static deviceManagerHost = '';

  /**
   * Null until an attempt is chosen and again after `close`. `sendMessage` may only be called in
   * between.
   */
  _ws: WebSocket | null = null;
  _onOpen: EventHandler | null = null;
  _onClose: EventHandler | null = null;
  _onError: EventHandler | null = null;
  _handleMessage: ((message: any) => void) | null = null;

  constructor(readonly _type: string) {}

  setOnOpen(handler: EventHandler): void {
    this._onOpen = handler;
  }

  setOnClose(handler: EventHandler): void {
    this._onClose = handler;
  }

  setOnError(handler: EventHandler): void {
    this._onError = handler;
  }

  setHandleMessage(handler: (message: any) => void): void {
    this._handleMessage = handler;
  }

  open(): void {
    if (!this._onOpen || !this._onClose || !this._onError || !this._handleMessage) {
      throw new Error('Must set open, close, message and error handlers before calling open on the socket');
    }
    // Looks at own keys only, so an inherited name such as `constructor` does not pass as a type.
    if (!Object.hasOwn(paths, this._type)) throw new Error(`Unknown ScratchLink socket Type: ${this._type}`);
    const path = paths[this._type];
    const host = ScratchLinkWebSocket.deviceManagerHost;
    const local = new WebSocket(`ws://127.0.0.1:20111/${path}`);
    const attempts = host ? [local, new WebSocket(`wss://${host}:20110/${path}`)] : [local];
    const failures = new Map<WebSocket, Event>();

    const choose = (chosen: WebSocket): void => {
      clearTimeout(timeout);
      for (const other of attempts) {
        if (other === chosen) continue;
        // Removed before closing, so that the loser can neither win late nor count as a failure.
        other.onopen = other.onerror = null;
        other.close();
      }
      this._ws = chosen;
      chosen.onopen = this._onOpen;
      chosen.onclose = this._onClose;
      chosen.onerror = this._onError;
      chosen.onmessage = event => {
        let message: unknown;
        try {
          message = JSON.parse(event.data);
        } catch {
          return log.warn('Unreadable message from the hardware bridge');
        }
        this._handleMessage!(message);
      };
    };
    // Settles on the unencrypted socket even though it has not answered: with the caller's
    // handlers on it, a late answer still reaches `_onOpen` after the timeout was reported.
    const timeout = setTimeout(() => {
      choose(local);
      this._onError!(new Event('timeout'));
    }, CONNECT_TIMEOUT);
    for (const socket of attempts) {
      socket.onopen = event => {
        choose(socket);
        // The open event is already being handled when `choose` puts the caller's handler on the
        // socket, so it is passed on by hand.
        this._onOpen!(event);
      };
      socket.onerror = event => {
        failures.set(socket, event);
        // With two attempts the first failure is only noted; with one it is reported at once.
        if (failures.size < attempts.length) return;
        choose(local);
        this._onError!(failures.get(local)!);
      };
    }
  }

  sendMessage(message: object): void {
    this._ws!.send(JSON.stringify(message));
  }

  isOpen(): boolean {
    return this._ws?.readyState === WebSocket.OPEN;
  }

  close(): void {
    // The handlers stay on the socket, so its close event still reaches the caller.
    this._ws?.close();
    this._ws = null;
  }
}
