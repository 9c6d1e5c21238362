/** A channel between a page and the main process. Both ends have the same form. */
export interface Port {
  /**
   * Resolves when the other end has taken the value. Rejects when the port has ended. Byte arrays that are given away
   * may lose their memory, and large ones are not copied then.
   */
  send(value: unknown, isGiven?: boolean): Promise<void>;
  /** Values that came earlier were kept and arrive now, in order. */
  onMessage(f: (value: any) => void): void;
  /** The other end has closed, or its page has gone. */
  onEnd(f: () => void): void;
  end(): void;
}

/**
 * What a bridge script finds under the name `shell`; the page itself never sees it.
 * Values are JSON plus Uint8Array at any depth; held calls take and give JSON only.
 */
export interface BridgeLink {
  /** The same after a reload or a crash of the page, different for every window. */
  readonly windowId: string;
  call<T = unknown>(name: string, ...values: unknown[]): Promise<T>;
  /** Blocks the page until the main process answers. Not possible while the page unloads. */
  callHeld<T = unknown>(name: string, ...values: unknown[]): T;
  openPort(name: string, ...values: unknown[]): Port;
  /** For the main process's `tell` and `ask`; a later function replaces the earlier one. */
  on(name: string, f: (...values: any[]) => unknown): void;
  /** For the main process's `openPort`. */
  onPort(name: string, f: (port: Port, ...values: any[]) => void): void;
  /** Where a dropped or picked file lies; "" when it lies nowhere. */
  pathOf(file: File): Promise<string>;
  /** While on, no key of the window's table acts: the page records a shortcut, or shows a terminal. */
  takeAllKeys(on: boolean): void;
}
