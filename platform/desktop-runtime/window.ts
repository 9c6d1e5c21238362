import {EventEmitter} from '../../common/event-emitter';
import type {Box, KeyCommand, MenuEntry, RuntimeOptions, ShellWindow, Size, WindowOptions} from './api';
import {fromWebUrl} from './addresses';
import {Page} from './page';
import type {FrameMessage} from './page/frame';
import type {Context} from './page-line';
import type {Permissions} from './permissions';
import type {SharedFolders} from './profile-folder';
import type {Protocol} from './protocol';
import {centredOn} from './screen-places';

type Events = {closed: []; focused: []; fullChanged: []; leaveRefused: [attempt: 'close' | 'load']};

/** What windows need of the runtime that holds them. */
export interface WindowHost {
  options: RuntimeOptions;
  protocol: Protocol;
  permissions: Permissions;
  folders: SharedFolders;
  /** Opens a native window with this address; its page is held at its start. */
  openNative(window: DesktopWindow, url: string): Promise<void>;
  /** For a frame that cannot wait for leave, and gets no hold of the window. */
  openUnconnected(opener: DesktopWindow, url: string, features: string): Promise<void>;
  /** Undefined: no window has the focus. */
  focused?: DesktopWindow;
  focusChanged(window: DesktopWindow, on: boolean): void;
  /** Of the screen that shows most of the window, or else of the one with the focus. */
  workArea(window?: DesktopWindow): Promise<Box>;
}

export type WindowOf = (frameId: string) => DesktopWindow | undefined;

/** Where the system's window stands; its edges count. */
interface Bounds {
  left: number;
  top: number;
  width: number;
  height: number;
  windowState?: string;
}

export class DesktopWindow extends EventEmitter<Events> implements ShellWindow {
  readonly page: Page;
  readonly options: WindowOptions;
  /** Layer's own dialog, not a window of the application. */
  readonly isDialog: boolean;
  readonly #host: WindowHost;
  #native = 0;
  #visible: boolean;
  /** Entries of the context menu that is open. */
  #menu: MenuEntry[] = [];
  #full = false;
  #startsFull = false;
  #closed = false;
  /** Last size that was corrected. */
  #refused = '';
  /** Set before the native window exists, or while it is out of sight. */
  #wanted: {box?: Partial<Box>; content?: Size} = {};

  constructor(
    host: WindowHost,
    readonly id: number,
    options: WindowOptions,
    isDialog = false
  ) {
    super();
    this.#host = host;
    this.options = {...options};
    this.isDialog = isDialog;
    this.#visible = options.visible;
    this.page = new Page(host.protocol, {
      open: url => host.openNative(this, url),
      bridge: options.bridge,
      background: options.background,
      throttled: options.throttled,
      folders: host.folders,
      headers: options.rules.headers,
      state: {
        keys: tableOf(options.keys),
        takeAllKeys: false,
        zoomed: false,
        title: options.title,
        titleFromPage: options.titleFromPage ?? false
      }
    });
    this.page.answerHeld('notify', () => host.permissions.allowNotification(this));
    this.page.on('message', (message, context, isMain) => this.#take(message, context, isMain));
  }

  /**
   * Takes its place before anything of it is seen. `prepared`: the page is ready; absent for one that answers nothing
   * before it has its document.
   */
  async attach(prepared?: Promise<void>): Promise<void> {
    const {protocol} = this.#host;
    const {page} = this;
    try {
      const {windowId} = await protocol.send('Browser.getWindowForTarget', {targetId: page.targetId});
      this.#native = windowId;
      const [size] = await Promise.all([this.#place(), prepared]);
      if (size && prepared) await page.anticipateSize(size);
      if (!this.#visible) await this.#setNative({windowState: 'minimized'});
      else if (this.#startsFull) await this.setFull(true);
    } catch (error) {
      if (!this.#closed) throw error;
    } finally {
      page.release();
    }
  }

  /** Puts the window where its options want it; gives the size that its page then has, if that is known. */
  async #place(): Promise<Size | null> {
    const {options} = this;
    const parent = options.parent as DesktopWindow | undefined;
    const [screen, above] = await Promise.all([this.#host.workArea(parent), parent?.bounds().catch(() => undefined)]);
    const area = above ?? screen;
    const wanted = this.#wanted;
    this.#wanted = {};
    const content = wanted.content ?? options.content;
    // Many systems put a frame around the window that the browser does not count: only they can make both fit.
    const isTooLarge = content.width > area.width || content.height > area.height;
    if (isTooLarge && options.resizable !== false && !options.parent) {
      await this.#setNative({windowState: 'maximized'});
      return null;
    }
    await this.#setContent(content);
    const whole = await this.#nativeBounds();
    const frame = {width: whole.width - content.width, height: whole.height - content.height};
    const {x, y} = centredOn(area, {width: whole.width, height: whole.height}, screen);
    const box = {
      ...(options.place?.(area) ?? {x, y}),
      ...(wanted.content && {width: whole.width, height: whole.height}),
      ...wanted.box
    };
    const {width = whole.width, height = whole.height} = box as Partial<Box>;
    await this.#setNative({left: Math.round(box.x), top: Math.round(box.y), width, height});
    return {width: width - frame.width, height: height - frame.height};
  }

  #setNative(bounds: Partial<Bounds>): Promise<void> {
    return this.#host.protocol.send('Browser.setWindowBounds', {windowId: this.#native, bounds});
  }

  async #setContent(size: Size): Promise<void> {
    this.options.content = size;
    await this.#host.protocol
      .send('Browser.setContentsSize', {windowId: this.#native, ...size})
      // Older browsers know only the size of the whole window.
      .catch(() => this.#setNative(size));
  }

  async #nativeBounds(): Promise<Bounds> {
    return (await this.#host.protocol.send('Browser.getWindowBounds', {windowId: this.#native})).bounds;
  }

  async show(): Promise<void> {
    const hidden = !this.#visible;
    this.#visible = true;
    if (!this.#native) return;
    if (hidden) {
      // The browser takes a state and a place only one after the other.
      await this.#setNative({windowState: 'normal'});
      await this.#place();
    }
    await this.focus();
  }

  async focus(): Promise<void> {
    if (!this.#native || this.#closed) return;
    await this.#host.protocol.send('Target.activateTarget', {targetId: this.page.targetId});
  }

  isFocused(): boolean {
    return this.#host.focused === this;
  }

  isClosed(): boolean {
    return this.#closed;
  }

  async bounds(): Promise<Box> {
    const {left, top, width, height} = await this.#nativeBounds();
    return {x: left, y: top, width, height};
  }

  async setBounds(box: Partial<Box>): Promise<void> {
    if (this.#native && this.#visible) await this.#setNative(boundsOf(box));
    else this.#wanted.box = {...this.#wanted.box, ...box};
  }

  async setContent(size: Size): Promise<void> {
    if (this.#native && this.#visible) await this.#setContent(size);
    else this.#wanted.content = size;
  }

  setSmallest(size: Size): void {
    this.options.smallest = size;
  }

  isFull(): boolean {
    return this.#full;
  }

  async setFull(on: boolean): Promise<void> {
    this.#startsFull = on;
    if (!this.#native) return;
    await this.#setNative({windowState: on ? 'fullscreen' : 'normal'});
    await this.#checkFull();
  }

  async #checkFull(): Promise<void> {
    const full = (await this.#nativeBounds()).windowState === 'fullscreen';
    if (full === this.#full) return;
    this.#full = full;
    if (this.page.zoomLevel) await this.page.setZoomLevel(this.page.zoomLevel);
    this.emit('fullChanged');
  }

  retitle(title: string): void {
    this.options.title = title;
    this.page.setState({title});
  }

  setKeys(keys: KeyCommand[]): void {
    this.options.keys = keys;
    this.page.setState({keys: tableOf(keys)});
  }

  async #resized(width: number, height: number): Promise<void> {
    await this.#checkFull();
    await this.page.resized(width, height);
    const {smallest, resizable} = this.options;
    const size = `${width} ${height}`;
    // Window managers that tile would answer each correction with another resize.
    if (this.#full || !this.#visible || size === this.#refused) return;
    const tooSmall = smallest && (width < smallest.width || height < smallest.height);
    if (resizable === false || tooSmall) this.#refused = size;
    if (resizable === false) await this.#setContent(this.options.content);
    else if (tooSmall) {
      await this.#setNative({width: Math.max(width, smallest.width), height: Math.max(height, smallest.height)});
    }
  }

  /** What the scripts in the page's frames report. */
  #take(message: FrameMessage, context: Context, isMain: boolean): void {
    const {rules, keys} = this.options;
    const {permissions} = this.#host;
    switch (message.do) {
      case 'key':
        keys?.[message.index]?.run();
        return;
      case 'takeAllKeys':
        this.page.setState({takeAllKeys: message.on});
        return;
      case 'focus':
        this.#host.focusChanged(this, message.on);
        return;
      case 'resize':
        this.#resized(message.width, message.height).catch(() => {});
        return;
      case 'follow':
        if (isMain && rules.navigate?.(message.url, true, true)) this.page.load(message.url).catch(console.error);
        return;
      case 'press':
        this.page.notePress(context.frameId);
        return;
      case 'open':
        if (!isMain && !this.page.takePress(context.frameId)) return;
        this.#host.openUnconnected(this, fromWebUrl(message.url), message.features).catch(console.error);
        return;
      case 'menu':
        this.#menu = rules.menu?.(message) ?? [];
        if (this.#menu.length) {
          this.page.callFrame(context, 'menu', {
            x: message.x,
            y: message.y,
            theme: this.#host.options.theme?.(),
            entries: this.#menu.map(({pick, ...shown}) => shown)
          });
        }
        return;
      case 'pick':
        this.#menu[message.index]?.pick();
        return;
      case 'permit':
        void permissions
          .ask(this, message.names)
          .catch(() => false)
          .then(allowed => {
            if (allowed && message.names.includes('clipboard-write')) this.page.press(context);
            this.page.callFrame(context, 'permit', message.id, allowed);
          });
        return;
      case 'permitted':
        permissions.release(this, message.names);
    }
  }

  close(): void {
    if (this.page.session) this.#host.protocol.tell('Page.close', {}, this.page.session);
    else void this.destroy();
  }

  async destroy(): Promise<void> {
    if (this.#closed) return;
    if (!this.page.targetId) return this.gone();
    const closed = new Promise<void>(resolve => this.on('closed', resolve));
    await this.#host.protocol.send('Target.closeTarget', {targetId: this.page.targetId}).catch(() => {});
    await closed;
  }

  /** The native window does not exist any more. */
  gone(): void {
    if (this.#closed) return;
    this.#closed = true;
    this.page.died();
    this.emit('closed');
  }
}

const boundsOf = ({x, y, width, height}: Partial<Box>): Partial<Bounds> => ({left: x, top: y, width, height});

const tableOf = (keys: KeyCommand[] = []) => keys.map(({run, ...pattern}) => pattern);
