import {toWebUrl} from './addresses';
import type {AskedPermission, PermissionName} from './api';
import type {Protocol} from './protocol';
import type {DesktopWindow} from './window';

const ALL: PermissionName[] = [
  'camera',
  'microphone',
  'clipboard-read',
  'notifications',
  'geolocation',
  'midi',
  'local-fonts',
  'window-management',
  'local-network-access',
  'loopback-network'
];

/** As the browser describes it. Newer ones have a name of its own for all that is not on this computer itself. */
function describe(name: PermissionName): Array<{name: string; sysex?: boolean}> {
  if (name === 'local-network-access') return [{name}, {name: 'local-network'}];
  // Without the rest pages get no instrument at all.
  return [name === 'midi' ? {name, sysex: true} : {name}];
}

/** The browser knows permissions by origin. All are refused until a window's rules give them to its own origin. */
export class Permissions {
  readonly #protocol: Protocol;
  /** "origin name" → how often it is held at this moment; infinity for good. */
  readonly #held = new Map<string, number>();
  /** Windows of one origin share what the browser allows, but not what the user has. */
  readonly #notifying = new WeakSet<DesktopWindow>();
  readonly #heldUntilClosed = new WeakMap<DesktopWindow, Set<string>>();

  constructor(protocol: Protocol) {
    this.#protocol = protocol;
  }

  async start(): Promise<void> {
    await Promise.all(ALL.map(name => this.#set(name, 'denied')));
  }

  /** Names come and go with the browser's versions: what it does not know, no page can ask for. */
  async #set(name: PermissionName, setting: 'granted' | 'denied', origin?: string): Promise<void> {
    const set = (permission: object): Promise<unknown> =>
      this.#protocol.send('Browser.setPermission', {permission, setting, origin}).catch(() => {});
    await Promise.all(describe(name).map(set));
  }

  async grant(url: string, names: PermissionName[] = []): Promise<void> {
    const {origin} = new URL(toWebUrl(url));
    await Promise.all(names.map(name => this.#hold(origin, name, Infinity)));
  }

  async #hold(origin: string, name: PermissionName, times = 1): Promise<void> {
    const key = `${origin} ${name}`;
    const before = this.#held.get(key) ?? 0;
    this.#held.set(key, before + times);
    if (!before) await this.#set(name, 'granted', origin);
  }

  /**
   * Asks the window's rules, and holds what they allow until `release`. Camera and microphone stay until the window
   * closes: a recording would end with its permission.
   */
  async ask(window: DesktopWindow, names: AskedPermission[]): Promise<boolean> {
    const {origin} = new URL(toWebUrl(window.page.url));
    for (const name of names) if (!(await window.options.rules.permission?.(name))) return false;
    if (window.isClosed()) return false;
    if (names.includes('notifications')) this.#notifying.add(window);
    await Promise.all(
      names.map(name => {
        // The browser would let every frame read the clipboard too. The window stands in for a press instead.
        if (name === 'clipboard-write') return undefined;
        const isRecording = name === 'camera' || name === 'microphone';
        return isRecording ? this.#holdUntilClosed(window, origin, name) : this.#hold(origin, name);
      })
    );
    return true;
  }

  /** Once for each window: games may turn the camera on and off all the time. */
  async #holdUntilClosed(window: DesktopWindow, origin: string, name: AskedPermission): Promise<void> {
    const held = this.#heldUntilClosed.get(window) ?? new Set();
    this.#heldUntilClosed.set(window, held);
    const key = `${origin} ${name}`;
    if (held.has(key)) return;
    held.add(key);
    window.on('closed', () => this.#release(origin, [name]));
    await this.#hold(origin, name);
  }

  /** For one notification. Held until `release`. */
  async allowNotification(window: DesktopWindow): Promise<boolean> {
    if (!this.#notifying.has(window)) return false;
    await this.#hold(new URL(toWebUrl(window.page.url)).origin, 'notifications');
    return true;
  }

  release(window: DesktopWindow, names: AskedPermission[]): void {
    this.#release(new URL(toWebUrl(window.page.url)).origin, names);
  }

  #release(origin: string, names: AskedPermission[]): void {
    for (const name of names) {
      const key = `${origin} ${name}`;
      const left = (this.#held.get(key) ?? 1) - 1;
      this.#held.set(key, left);
      if (!left) void this.#set(name, 'denied', origin);
    }
  }
}
