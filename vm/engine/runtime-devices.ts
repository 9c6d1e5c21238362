/*
 * Keeps one object per extension id for hardware extensions and forwards scanning, connecting,
 * disconnecting and the connection query to it; an id that was never registered is passed over
 * without an error. It also hands out the sockets for device links.
 */
import {ScratchLinkWebSocket} from '../io/scratch-link-web-socket';
import {operations} from './runtime-operations';

export const deviceOperations = operations({
  registerPeripheralExtension(extensionId: string, extension: unknown): void {
    this.peripheralExtensions[extensionId] = extension;
  },

  scanForPeripheral(extensionId: string): void {
    this.peripheralExtensions[extensionId]?.scan();
  },

  connectPeripheral(extensionId: string, peripheralId: string): void {
    this.peripheralExtensions[extensionId]?.connect(peripheralId);
  },

  disconnectPeripheral(extensionId: string): void {
    this.peripheralExtensions[extensionId]?.disconnect();
  },

  getPeripheralIsConnected(extensionId: string): boolean {
    return Boolean(this.peripheralExtensions[extensionId]?.isConnected());
  },

  configureScratchLinkSocketFactory(factory: (type: string) => any): void {
    this._makeSocket = factory;
  },

  getScratchLinkSocket(type: string): any {
    if (this._makeSocket) return this._makeSocket(type);
    const SafariSocket = (globalThis as {Scratch?: {ScratchLinkSafariSocket?: any}}).Scratch?.ScratchLinkSafariSocket;
    // A page without the Safari class gives undefined here and so the WebSocket, as does a class
    // that calls itself incompatible.
    return SafariSocket?.isSafariHelperCompatible() ? new SafariSocket(type) : new ScratchLinkWebSocket(type);
  }
});
