/** Who opens menus or floating fields that are no components. */
export interface MenuOwner {
  isOpen(): boolean;
  close(): void;
}

const owners: MenuOwner[] = [];
export const addMenuOwner = (owner: MenuOwner): unknown => owners.push(owner);

/** Presses inside these do not close menus. */
const MENUS = '.context-menu, .blocklyWidgetDiv, .kq-folder-context-menu, [data-vn-context-menu]';
/** The block editor opens menus of its own here. */
const WORKSPACE = '.blocklySvg, .blocklyToolboxDiv, .blocklyFlyout';
const CLOSE = 'vn:close-context-menus';

const isWithin = (event: Event, selector: string): boolean =>
  event.target instanceof Element && event.target.closest(selector) !== null;

/** Every open context menu listens to the event and closes itself. */
export function closeAllContextMenus(): void {
  for (const owner of owners) owner.close();
  closePageMenus();
}

/** A menu, or a field that is being edited on a block. */
const isSomethingOpen = (): boolean =>
  document.querySelector('.context-menu, .kq-folder-context-menu') !== null || owners.some(owner => owner.isOpen());

function closePageMenus(): void {
  for (const menu of document.querySelectorAll('.kq-folder-context-menu')) menu.remove();
  window.dispatchEvent(new CustomEvent(CLOSE));
}

export function onCloseContextMenus(close: () => void): () => void {
  window.addEventListener(CLOSE, close);
  return () => window.removeEventListener(CLOSE, close);
}

let isInstalled = false;

/** Closes menus when the user presses elsewhere, opens another one, or presses Escape. */
export function installGlobalContextMenuCloser(): () => void {
  if (isInstalled) return () => {};
  isInstalled = true;
  const events = new AbortController();
  const listen = (type: string, listener: (event: any) => void): void =>
    window.addEventListener(type, listener, {capture: true, signal: events.signal});
  // Of a press on code, nothing else is heard.
  listen('pointerdown', (event: PointerEvent) => {
    if (event.button !== 2 && !isWithin(event, MENUS)) closeAllContextMenus();
  });
  listen('contextmenu', (event: MouseEvent) => {
    if (isWithin(event, MENUS)) return;
    if (isWithin(event, WORKSPACE)) closePageMenus();
    else closeAllContextMenus();
  });
  listen('keydown', (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    // One press ends one thing: the window below stays.
    if (isSomethingOpen()) event.preventDefault();
    closeAllContextMenus();
  });
  return () => {
    events.abort();
    isInstalled = false;
  };
}
