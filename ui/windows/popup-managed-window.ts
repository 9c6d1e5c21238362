/*
 * Shows an addon window as a native browser window by moving its element into the popup's document
 * and back. `show` opens and furnishes the popup, while `destroy` asks `onClose`, unregisters and
 * has `closePopup` bring the element home. The `popup` field tells whether a native window exists,
 * and it is cleared first on the way down so that the popup's own `pagehide` listener stays quiet.
 * One observer, shared by the whole module, carries later style changes of the page into the
 * popups.
 */
import {WindowBase, type WindowOptions} from './window-options';
import {openWindows, raise, unregister} from './window-stack';

const COPIED = 'data-vn-copied-style';

/** The same operations as an in-page window, over a native window that wears the page's styles. */
export class PopupManagedWindow extends WindowBase {
  popup: Window | null = null;
  #isCentered = false;

  constructor(options: WindowOptions = {}) {
    super(options);
    this.element.className = `addon-window is-native ${this.className}`.trim();
    this.contentElement.className = 'addon-window-content';
    this.element.append(this.contentElement);
    openWindows.set(this.id, this);
    raise(this, false);
  }

  /**
   * Registers again, because `destroy` removed the entry and the same object may be shown anew. If
   * the browser refuses the popup, `window.open` gives null and the visible and minimised flags
   * keep their old values.
   */
  show(): this {
    openWindows.set(this.id, this);
    if (!this.#isOpen()) {
      this.popup = window.open('about:blank', this.id, this.#features());
      if (!this.popup) return this;
      this.#furnish(this.popup);
      followStyles();
    }
    this.isVisible = true;
    this.isMinimized = false;
    raise(this, false);
    return this;
  }

  hide(): this {
    if (this.#isOpen()) this.destroy(true);
    else this.isVisible = false;
    return this;
  }

  close(): this {
    this.destroy(true);
    return this;
  }

  destroy(notify = true): void {
    // The flag stops a second call while the first is still taking the window down. With `notify`
    // false `onClose` is not asked, so it cannot keep the window open.
    if (this.isDestroying || (notify && this.onClose() === false)) return;
    this.isDestroying = true;
    unregister(this);
    this.closePopup();
    this.isDestroying = false;
  }

  minimize(): this {
    if (this.destroyOnMinimize && this.onClose() === false) return this;
    this.isMinimized = true;
    this.onMinimize();
    // `onClose` was asked above; false keeps it from being asked twice.
    if (this.destroyOnMinimize) this.destroy(false);
    return this;
  }

  restore(): this {
    this.isMinimized = false;
    this.show();
    this.onRestore();
    return this;
  }

  maximize(): this {
    return this;
  }

  toggleMaximize(): this {
    return this;
  }

  abortAnimation(): this {
    return this;
  }

  updateMaximizeButton(): this {
    return this;
  }

  /** A text is taken as markup. */
  setContent(content: string | Node): this {
    if (typeof content === 'string') this.contentElement.innerHTML = content;
    else this.contentElement.replaceChildren(content);
    return this;
  }

  setTitle(title: string): this {
    this.title = title;
    if (this.#isOpen()) this.popup!.document.title = title;
    return this;
  }

  getContentElement(): HTMLElement {
    return this.contentElement;
  }

  center(): this {
    if (this.#isOpen()) this.popup!.moveTo(...centred(this.popup!.outerWidth, this.popup!.outerHeight));
    else this.#isCentered = true;
    return this;
  }

  moveTo(x: number, y: number): this {
    Object.assign(this, {x, y});
    // The coordinates count from the page's viewport, so the browser window's position and the
    // height of its bars are added: screenY 100, y 50, outerHeight 900 and innerHeight 800 give
    // 250.
    if (this.#isOpen()) this.popup!.moveTo(screenX + x, screenY + y + outerHeight - innerHeight);
    return this;
  }

  resizeTo(width: number, height: number): this {
    Object.assign(this, {width, height});
    if (this.#isOpen()) this.popup!.resizeTo(width, height);
    return this;
  }

  bringToFront(): this {
    raise(this, false);
    if (this.#isOpen()) this.popup!.focus();
    return this;
  }

  focus(): this {
    return this.bringToFront();
  }

  isClosed(): boolean {
    return !this.#isOpen();
  }

  resyncStyles(): void {
    if (!this.#isOpen()) return;
    const {document} = this.popup!;
    for (const copy of document.querySelectorAll(`[${COPIED}]`)) copy.remove();
    copyLooks(document);
  }

  /** Takes the content back into the page's keeping. */
  closePopup(): void {
    const {popup} = this;
    const wasOpen = this.#isOpen();
    this.popup = null;
    this.isVisible = false;
    if (!wasOpen) return;
    // Must come before `close`, so that the element belongs to the page's document again when the
    // popup's is discarded.
    document.adoptNode(this.element);
    popup!.close();
  }

  #isOpen(): boolean {
    return this.popup !== null && !this.popup.closed;
  }

  #features(): string {
    const width = Math.round(this.width);
    const height = Math.round(this.height);
    const [left, top] = this.#isCentered
      ? centred(width, height)
      : [screenX + this.x, screenY + this.y].map(Math.round);
    return Object.entries({
      vantelleAddonWindow: 1,
      popup: 1,
      width,
      height,
      left,
      top,
      minWidth: Math.round(this.minWidth),
      minHeight: Math.round(this.minHeight),
      resizable: Number(this.resizable),
      alwaysOnTop: Number(this.alwaysOnTop)
    })
      .map(([name, value]) => `${name}=${value}`)
      .join(',');
  }

  #furnish(popup: Window): void {
    const {document: page} = popup;
    // Opening a document for writing drops the listeners on it and its window, so those below are
    // added afterwards. The doctype gives standards mode, where a bare about:blank would be laid
    // out in quirks mode.
    page.open();
    page.write('<!doctype html><html><head></head><body></body></html>');
    page.close();
    page.title = this.title;
    // Stands before the copied sheets, so that their relative addresses resolve as in the page.
    const base = page.createElement('base');
    base.href = document.baseURI;
    page.head.append(base);
    copyLooks(page);
    page.body.style.cssText = 'margin:0;width:100%;height:100vh;overflow:hidden';
    page.body.append(page.adoptNode(this.element));
    page.addEventListener('keydown', event => {
      if (event.key === 'Escape' && !event.isComposing && this.closable) this.close();
    });
    popup.addEventListener('resize', () => {
      Object.assign(this, {width: popup.innerWidth, height: popup.innerHeight});
      this.onResize(this.width, this.height);
    });
    popup.addEventListener('pagehide', () => {
      // Goes on only when the popup leaves without `closePopup`, as when the user closes it. That
      // is too late for a veto, so the result of `onClose` is ignored.
      if (this.popup !== popup) return;
      this.closePopup();
      unregister(this);
      this.onClose();
    });
  }
}

/**
 * The available area may start away from zero, as on a second screen: availLeft 1920, availWidth
 * 1920 and width 400 give 1920 + 760 = 2680.
 */
function centred(width: number, height: number): [left: number, top: number] {
  const {availWidth, availHeight} = screen;
  const {availLeft = 0, availTop = 0} = screen as Screen & {availLeft?: number; availTop?: number};
  return [Math.round(availLeft + (availWidth - width) / 2), Math.round(availTop + (availHeight - height) / 2)];
}

function copyLooks(page: Document): void {
  const sheets = document.querySelectorAll('head style, head link[rel~="stylesheet"], body style');
  page.head.append(
    ...[...sheets].map(sheet => {
      const copy = page.importNode(sheet, true);
      copy.toggleAttribute(COPIED, true);
      return copy;
    })
  );
  for (const {name, value} of document.documentElement.attributes) page.documentElement.setAttribute(name, value);
  page.documentElement.setAttribute('data-vn-native-window', '');
  page.body.className = document.body.className;
}

let isFollowing = false;

/** From the first native window on, changes of the page's styles reach every one of them, gathered for 50 ms. */
function followStyles(): void {
  if (isFollowing) return;
  isFollowing = true;
  const popups = (): PopupManagedWindow[] =>
    [...openWindows.values()].filter(open => open instanceof PopupManagedWindow);
  let isPending = false;
  // The first change starts the wait and those during it are absorbed. The flag falls just before
  // the copying, so a later change starts a new round. Popups are looked up at that moment, which
  // includes ones opened since.
  const observer = new MutationObserver(() => {
    if (isPending) return;
    isPending = true;
    setTimeout(
      () =>
        requestAnimationFrame(() => {
          isPending = false;
          for (const popup of popups()) popup.resyncStyles();
        }),
      50
    );
  });
  observer.observe(document.documentElement, {attributes: true});
  observer.observe(document.head, {childList: true, subtree: true, characterData: true});
  observer.observe(document.body, {childList: true});
  window.addEventListener('pagehide', () => {
    for (const popup of popups()) popup.closePopup();
  });
}
