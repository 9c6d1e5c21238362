/*
 * Builds a floating window out of plain elements and keeps its frame, visibility, focus and
 * animations in step. The constructor makes the elements and registers the window while it is
 * still hidden; `show` reveals it, and `hide` and `destroy` both leave through `#disappear`. Flags
 * and frame change at once, and animations only follow them. One pending step, `#afterFade`, holds
 * what a closing window still has to do, so `#settle` runs before a new phase begins, either to
 * carry that step out or to forget it.
 */
import {defineMessages} from 'react-intl';
import {clamp} from '../../common/numbers';
import {pageText} from '../locales/page-text';
import {endDoubleClick} from '../../common/double-clicks';
import {followPointer} from './pointer-drag';
import {isAnimated} from './window-animations';
import {WindowBase, type WindowOptions} from './window-options';
import {openWindows, raise, unregister} from './window-stack';
import './window.css';

interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
}
type ButtonKind = 'minimize' | 'maximize' | 'restore' | 'close';

/**
 * In milliseconds. The closing animation and the timer that finishes the closing share it, so they
 * end together.
 */
const FADE = 180;
const RESIZE = 250;
/** So much of a window stays in sight, however far it is dragged. */
const KEPT_IN_VIEW = 50;
const shrunk = {opacity: 0, transform: 'scale(0.92)'};
const full = {opacity: 1, transform: 'none'};
/**
 * Each letter names an edge that moves. `#resize` looks for the letters one by one, so 'ne' pulls
 * both the top and the right.
 */
const directions = ['n', 'ne', 'e', 'se', 's', 'sw', 'w', 'nw'];

const icons: Record<ButtonKind, string> = {
  minimize: '<path d="M5 12h14"/>',
  maximize: '<rect x="4" y="4" width="16" height="16" rx="3"/>',
  restore: '<rect x="3" y="8" width="13" height="13" rx="3"/><path d="M9 3h9a3 3 0 0 1 3 3v9"/>',
  close: '<path d="M18 6 6 18M6 6l12 12"/>'
};
const messages = defineMessages({
  minimize: {id: 'window-minimize', defaultMessage: 'Minimize'},
  maximize: {id: 'window-maximize', defaultMessage: 'Maximize'},
  restore: {id: 'window-restore', defaultMessage: 'Restore'},
  close: {id: 'window-close', defaultMessage: 'Close'}
});

/** Where a window has to be for the page to show all of it. */
const inView = ({x, y, width, height}: Frame): {x: number; y: number} => ({
  x: Math.min(x, Math.max(0, innerWidth - width)),
  y: Math.min(y, Math.max(0, innerHeight - height))
});

/** A window inside the page: header, buttons, content, and edges that resize it. Hidden until `show`. */
export class ManagedWindow extends WindowBase {
  /** The frame from before maximising. */
  savedState: Frame | null = null;
  #titleElement = document.createElement('div');
  /**
   * Holds only the buttons that the options allow. The one that toggles stays under 'maximize',
   * also while it shows the restore icon.
   */
  readonly #buttons = new Map<ButtonKind, HTMLButtonElement>();
  #msg: ((id: string) => string) | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** What is left to do when the closing animation ends. */
  #afterFade: (() => void) | null = null;
  /**
   * Drops the latest drag or resize. It does nothing before the first one, and calling it after a
   * drag has ended changes nothing.
   */
  #dropPointer = (): void => {};
  /**
   * Set when `focus` takes the focus from outside the window; `#disappear` gives it back there.
   */
  #focusedBefore: Element | null = null;
  /** What had the focus in the window went away or was disabled, and nothing else has it since. */
  #hasLostFocus = false;

  constructor(options: WindowOptions = {}) {
    super(options);
    // Has to come before `#build`, which already asks for the button labels.
    this.#msg = options.msg;
    this.#build();
    openWindows.set(this.id, this);
    raise(this);
    document.body.append(this.element);
  }

  /**
   * Goes by the size on screen, so a window that was merely pulled large enough counts as well as
   * a maximised one. One that is fading out still has its size, but is no longer visible by its
   * flag.
   */
  get fillsPage(): boolean {
    const {offsetWidth, offsetHeight} = this.element;
    return this.isVisible && offsetWidth >= innerWidth && offsetHeight >= innerHeight;
  }

  show(): this {
    if (this.isDestroying) return this;
    // Stops a fade that is under way and forgets its last step. Otherwise the timer of an earlier
    // `hide` would hide the window again.
    this.#settle(false);
    openWindows.set(this.id, this);
    const isNew = !this.isVisible;
    this.isVisible = true;
    this.isMinimized = false;
    this.element.style.display = 'flex';
    this.element.inert = false;
    this.element.ariaHidden = null;
    // A window that is fading out counts as new, since its flag is already false. One that is
    // visible keeps its place and focus. The focus can only move in after `display` and `inert`
    // have been reset above.
    if (isNew) {
      endDoubleClick();
      this.stayInView();
      this.focus();
      this.#animate([shrunk, full], FADE, 'ease-out');
    }
    return this;
  }

  hide(): this {
    if (this.isDestroying) return this;
    // The element keeps its `display` until the fade is over, or there would be nothing to see
    // fading.
    this.#disappear(() => {
      this.element.style.display = 'none';
    });
    return this;
  }

  close(): this {
    this.destroy(true);
    return this;
  }

  /** Closes the window; asks `onClose` first unless told not to. */
  destroy(notify = true): void {
    // Only an explicit false from `onClose` keeps the window open. The flag is read again
    // afterwards because `onClose` may itself have destroyed the window.
    if (this.isDestroying || (notify && this.onClose() === false) || this.isDestroying) return;
    this.isDestroying = true;
    // A drag still in progress would go on moving a window that is closing.
    this.#dropPointer();
    unregister(this);
    this.#disappear(() => this.element.remove());
  }

  minimize(): this {
    // Here minimising is a way of closing, so `onClose` can refuse it. `destroy(false)` then
    // avoids asking a second time.
    if (this.destroyOnMinimize) {
      if (this.onClose() === false) return this;
      this.onMinimize();
      this.destroy(false);
      return this;
    }
    this.hide();
    this.isMinimized = true;
    this.onMinimize();
    return this;
  }

  maximize(): this {
    if (this.isMaximized) return this;
    const {x, y, width, height} = this;
    // Copied first, because `#place` overwrites these four fields with the size of the page.
    this.savedState = {x, y, width, height};
    this.isMaximized = true;
    this.#place({x: 0, y: 0, width: innerWidth, height: innerHeight}, this.savedState);
    this.updateMaximizeButton();
    this.onMaximize();
    return this;
  }

  /**
   * Undoes both states: a window minimised while maximised gets its old frame back and is shown.
   * `onRestore` is called even when neither applied.
   */
  restore(): this {
    if (this.isMaximized) {
      // Cleared before `#place`, since `#layOut` chooses between the full page and the frame by
      // this flag.
      this.isMaximized = false;
      const page = {x: 0, y: 0, width: innerWidth, height: innerHeight};
      // The page may have become smaller meanwhile.
      if (this.savedState) this.#place({...this.savedState, ...inView(this.savedState)}, page);
      this.updateMaximizeButton();
    }
    if (this.isMinimized) this.show();
    this.onRestore();
    return this;
  }

  toggleMaximize(): this {
    return this.isMaximized ? this.restore() : this.maximize();
  }

  /** A text is taken as markup. */
  setContent(content: string | Node): this {
    if (typeof content === 'string') this.contentElement.innerHTML = content;
    else this.contentElement.replaceChildren(content);
    return this;
  }

  setTitle(title: string): this {
    this.title = title;
    this.#titleElement.textContent = title;
    return this;
  }

  getContentElement(): HTMLElement {
    return this.contentElement;
  }

  center(): this {
    // A window with `display: none` measures 0, so the wanted height stands in. In a page of 1000
    // by 700, a window of 400 by 300 goes to 300, 200.
    const height = this.element.offsetHeight || this.height;
    return this.moveTo(Math.max(0, (innerWidth - this.width) / 2), Math.max(0, (innerHeight - height) / 2));
  }

  /**
   * Sets no limits itself; `#drag` and `stayInView` work out an allowed position before they call
   * it.
   */
  moveTo(x: number, y: number): this {
    this.x = x;
    this.y = y;
    this.#layOut();
    return this;
  }

  resizeTo(width: number, height: number): this {
    this.width = width;
    this.height = height;
    this.#layOut();
    return this;
  }

  bringToFront(): this {
    raise(this);
    return this;
  }

  focus(): this {
    this.bringToFront();
    const {activeElement} = document;
    // Keeps the focus on the control that has it, and keeps `#focusedBefore` from pointing into
    // the window itself.
    if (this.element.contains(activeElement)) return this;
    this.#focusedBefore = activeElement;
    this.element.focus({preventScroll: true});
    return this;
  }

  isClosed(): boolean {
    return !this.isVisible;
  }

  /** Ends what is moving when the user switches animations off or on. */
  abortAnimation(): this {
    // A window that was halfway through closing is hidden or removed right away.
    this.#settle(true);
    return this;
  }

  /** When the window opens, and after the page's window became smaller. */
  stayInView(): this {
    // The frame to return to is in `savedState`, and `restore` fits that into the page.
    if (this.isMaximized) return this;
    const {x, y} = inView(this);
    return this.moveTo(x, y);
  }

  /** After the page's language has changed. */
  updateLabels(): void {
    // This gives the toggling button its maximise label even in a maximised window; the call after
    // the loop corrects it.
    for (const [kind, button] of this.#buttons) this.#label(button, kind);
    this.updateMaximizeButton();
  }

  updateMaximizeButton(): this {
    const button = this.#buttons.get('maximize');
    if (button) this.#label(button, this.isMaximized ? 'restore' : 'maximize');
    return this;
  }

  #build(): void {
    const {element, headerElement, contentElement} = this;
    element.className = `addon-window ${this.className}`.trim();
    element.style.display = 'none';
    // Lets `focus` put the focus on the window itself without making it a stop for the Tab key.
    element.tabIndex = -1;
    element.role = 'dialog';
    element.addEventListener('pointerdown', () => this.bringToFront());
    element.addEventListener('focusout', ({target}) => {
      // An element that goes is still there during this event.
      setTimeout(() => {
        const holder = target as Element;
        // Each loss of focus decides anew: moving from one working field to another sets this back
        // to false.
        this.#hasLostFocus = !holder.isConnected || holder.matches(':disabled');
      });
    });
    this.#titleElement.className = 'addon-window-title';
    this.#titleElement.id = `${this.id}-window-title`;
    element.setAttribute('aria-labelledby', this.#titleElement.id);
    this.setTitle(this.title);

    const controls = document.createElement('div');
    controls.className = 'addon-window-controls';
    if (this.minimizable) controls.append(this.#button('minimize', () => this.minimize()));
    if (this.maximizable) controls.append(this.#button('maximize', () => this.toggleMaximize()));
    if (this.closable) controls.append(this.#button('close', () => this.close()));
    headerElement.className = 'addon-window-header';
    headerElement.append(this.#titleElement, controls);
    headerElement.addEventListener('pointerdown', event => this.#drag(event));
    headerElement.addEventListener('dblclick', event => {
      // Two quick clicks on a button are not meant for the header.
      if (this.maximizable && !(event.target as Element).closest('button')) this.toggleMaximize();
    });
    contentElement.className = 'addon-window-content';
    element.append(headerElement, contentElement);
    if (this.resizable) element.append(...directions.map(direction => this.#edge(direction)));
    this.#layOut();
  }

  #button(kind: ButtonKind, run: () => void): HTMLButtonElement {
    const button = document.createElement('button');
    button.type = 'button';
    button.className = `addon-window-btn addon-window-btn-${kind}`;
    // Keeps the press from reaching the header, where a drag begins, and the window, which would
    // come to the front.
    button.addEventListener('pointerdown', event => event.stopPropagation());
    button.addEventListener('click', run);
    this.#label(button, kind);
    this.#buttons.set(kind, button);
    return button;
  }

  /**
   * Changes only what is inside the button, so its listener and focus survive the switch between
   * maximise and restore.
   */
  #label(button: HTMLButtonElement, kind: ButtonKind): void {
    button.innerHTML = `<svg viewBox="0 0 24 24" aria-hidden="true">${icons[kind]}</svg>`;
    // The page's own text is used when there is no `msg` or it gives null or undefined; an empty
    // text from it is kept.
    button.title = this.#msg?.(`window-${kind}`) ?? pageText(messages[kind]);
    button.setAttribute('aria-label', button.title);
  }

  #edge(direction: string): HTMLElement {
    const edge = document.createElement('div');
    edge.className = `resize-handle resize-${direction}`;
    edge.addEventListener('pointerdown', event => this.#resize(event, direction));
    return edge;
  }

  #drag(event: PointerEvent): void {
    if (event.button !== 0 || this.isMaximized || (event.target as Element).closest('button')) return;
    this.bringToFront();
    // Travel is counted from the press, so each move starts from this position and errors cannot
    // add up.
    const {x, y} = this;
    this.#dropPointer = followPointer(event.currentTarget as HTMLElement, event, (dx, dy) => {
      // In a page of 1000 by 700, a window 400 wide can go from -350 to 950 across and from 0 to
      // 650 down. The header thus never slips above the top edge.
      this.moveTo(
        clamp(x + dx, KEPT_IN_VIEW - this.width, innerWidth - KEPT_IN_VIEW),
        clamp(y + dy, 0, innerHeight - KEPT_IN_VIEW)
      );
      this.onMove(this.x, this.y);
    });
  }

  #resize(event: PointerEvent, direction: string): void {
    if (event.button !== 0 || this.isMaximized) return;
    // The window's own listener does not get this press, hence the call to `bringToFront` here.
    event.stopPropagation();
    this.bringToFront();
    const start = this.element.getBoundingClientRect();
    const moves = (side: string): boolean => direction.includes(side);
    this.#dropPointer = followPointer(event.currentTarget as HTMLElement, event, (dx, dy) => {
      // Pulling the left edge to the right makes the window narrower. With edges at 100 and 500
      // and a minimum of 200, a travel of 300 gives 100, which is raised to 200, and `x` becomes
      // 500 - 200 = 300.
      const width = start.width + (moves('e') ? dx : moves('w') ? -dx : 0);
      const height = start.height + (moves('s') ? dy : moves('n') ? -dy : 0);
      this.width = clamp(width, this.minWidth, this.maxWidth);
      this.height = clamp(height, this.minHeight, this.maxHeight);
      // The opposite edge stays where it is, also when a limit stops the pulled one.
      if (moves('w')) this.x = start.right - this.width;
      if (moves('n')) this.y = start.bottom - this.height;
      this.#layOut();
      this.onResize(this.width, this.height);
    });
  }

  #layOut(): void {
    const {style} = this.element;
    const {x, y, width, height} = this;
    Object.assign(
      style,
      this.isMaximized
        ? {left: '0', top: '0', width: '100vw', height: '100vh'}
        : {left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px`}
    );
  }

  /** Takes the new frame at once and seems to grow into it from the old one. */
  #place(to: Frame, from: Frame): void {
    Object.assign(this, to);
    this.#layOut();
    // The window already has its new frame, so the first keyframe moves it back to the old one.
    // From 700, 400 at 400 by 300 to a page of 1200 by 800, that is a shift of 700, 400 and a
    // scale of 1/3 and 0.375. The origin at the top left makes shift and scale meet the old
    // corner.
    this.#animate(
      [
        {
          transformOrigin: '0 0',
          transform:
            `translate(${from.x - to.x}px, ${from.y - to.y}px) ` +
            `scale(${from.width / to.width}, ${from.height / to.height})`
        },
        {transformOrigin: '0 0', transform: 'none'}
      ],
      RESIZE,
      'cubic-bezier(0.25, 0.8, 0.25, 1)'
    );
  }

  #disappear(done: () => void): void {
    // A step left from an earlier `hide` is replaced by the new one, so destroying a window that
    // is fading out still removes it.
    this.#settle(false);
    const wasVisible = this.isVisible;
    this.isVisible = false;
    if (wasVisible) endDoubleClick();
    const {activeElement} = document;
    // Focus that has since gone elsewhere on the page is left alone. The second half covers a
    // control that vanished or was disabled, which leaves the focus on the body.
    const isHere = this.element.contains(activeElement) || (this.#hasLostFocus && activeElement === document.body);
    if (isHere && this.#focusedBefore instanceof HTMLElement) {
      this.#focusedBefore.focus({preventScroll: true});
    }
    // Set after the focus has been handed back. During the fade the window can no longer be
    // clicked or focused.
    this.element.inert = true;
    this.element.ariaHidden = 'true';
    this.#afterFade = done;
    if (wasVisible && isAnimated()) {
      // 'forwards' holds the faded state until the timer fires; without it the window could flash
      // up in between.
      this.#animate([full, shrunk], FADE, 'ease-in', 'forwards');
      this.#timer = setTimeout(() => this.#settle(true), FADE);
    } else {
      this.#settle(true);
    }
  }

  #animate(frames: Keyframe[], duration: number, easing: string, fill: FillMode = 'none'): void {
    if (isAnimated()) this.element.animate(frames, {duration, easing, fill});
  }

  /** Ends what is moving; what a closing window still had to do is done, or forgotten when it shows again. */
  #settle(isDone: boolean): void {
    clearTimeout(this.#timer);
    // Runs before the animations are cancelled, because cancelling brings back full opacity while
    // the element is still displayed.
    if (isDone) this.#afterFade?.();
    this.#afterFade = null;
    for (const animation of this.element.getAnimations()) animation.cancel();
  }
}
