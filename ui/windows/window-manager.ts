import {isDesktopApp} from '../desktop/is-desktop-app';
import {ManagedWindow} from './managed-window';
import {PopupManagedWindow} from './popup-managed-window';
import {windowAnimations} from './window-animations';
import type {WindowOptions} from './window-options';
import {highestWindow, openWindows} from './window-stack';

export type AnyWindow = ManagedWindow | PopupManagedWindow;

/** Windows that are never native, because they draw with the page's block editor. */
const inPageIds = new Set(['customProceduresModal']);

const registered = (): AnyWindow[] => [...openWindows.values()] as AnyWindow[];
const isNative = (id = ''): boolean => window.EditorPreload !== undefined && !isDesktopApp() && !inPageIds.has(id);

/** The page's floating windows. Addons find it as the global `wm`. */
export const WindowManager = {
  getAnimationsEnabled: windowAnimations.get,
  setAnimationsEnabled(enabled: boolean): void {
    windowAnimations.set(enabled);
    for (const open of registered()) open.abortAnimation();
  },
  /** Fill it with `setContent`, then `show` it. */
  createWindow: (options: WindowOptions = {}): AnyWindow =>
    isNative(options.id) ? new PopupManagedWindow(options) : new ManagedWindow(options),
  getWindow: (id: string): AnyWindow | undefined => openWindows.get(id) as AnyWindow | undefined,
  getAllWindows: registered,
  closeWindow(id: string): void {
    this.getWindow(id)?.close();
  },
  closeAllWindows(): void {
    for (const open of registered()) open.close();
  },
  bringToFront(id: string): void {
    this.getWindow(id)?.bringToFront();
  },
  /** The one that the user sees on top. */
  getTopWindow: (): AnyWindow | undefined => highestWindow(registered().filter(open => open.isVisible))
};

/** Behind a window that fills the page nobody would see what has the focus. */
function keepTabsInView(): void {
  let isTabbing = false;
  document.addEventListener(
    'keydown',
    ({key}) => {
      isTabbing = key === 'Tab';
    },
    true
  );
  document.addEventListener('focusin', ({target}) => {
    if (!isTabbing || !(target as Element).closest('#app')) return;
    const isCovered = registered().some(open => open instanceof ManagedWindow && open.fillsPage);
    if (isCovered) WindowManager.getTopWindow()!.element.focus({preventScroll: true});
  });
  document.addEventListener('pointerdown', () => (isTabbing = false), true);
}

/** What is pressed in a frame's page is heard there alone: here it counts as a press on the frame. */
function hearPressesInFrames(): void {
  window.addEventListener('blur', () => {
    // The frame has the focus only after that.
    setTimeout(() => {
      const frame = document.activeElement;
      if (frame?.localName !== 'iframe') return;
      for (const type of ['pointerdown', 'mousedown']) frame.dispatchEvent(new PointerEvent(type, {bubbles: true}));
    });
  });
  // A title bar does not take the focus, and a frame that keeps it hears of no further press.
  const leaveFrame = ({isTrusted}: Event): void => {
    const {activeElement} = document;
    if (isTrusted && activeElement instanceof HTMLIFrameElement) activeElement.blur();
  };
  window.addEventListener('pointerdown', leaveFrame, true);
}

/** Publishes the manager and lets Escape close the topmost window. */
export function installWindowManager(): void {
  window.wm = WindowManager;
  document.addEventListener('keydown', event => {
    if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented) return;
    const top = WindowManager.getTopWindow();
    if (top instanceof ManagedWindow && top.closable) top.close();
  });
  keepTabsInView();
  hearPressesInFrames();
  const inPage = (): ManagedWindow[] => registered().filter(open => open instanceof ManagedWindow);
  window.addEventListener('resize', () => {
    for (const open of inPage()) open.stayInView();
  });
  new MutationObserver(() => {
    for (const open of inPage()) open.updateLabels();
  }).observe(document.documentElement, {attributeFilter: ['lang']});
}
