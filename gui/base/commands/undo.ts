/** A part of the page that can take back what the user did in it. */
export interface UndoOwner {
  /** What the user sees of it. It is the one meant while this is shown, or has the focus in a window. */
  element(): Element | null;
  canUndo(): boolean;
  canRedo(): boolean;
  undo(): unknown;
  redo(): unknown;
  /** Calls back when there may be more or less to take back. */
  subscribe?(listener: () => void): () => void;
}

const WINDOW = '.addon-window';
/** The way to the entry "Undo" does not change what it is for. */
const MENUS = 'header, [role="menu"]';

const owners = new Set<UndoOwner>();
/** Where the user pressed or typed last. In a window it is the window: what was used there may be gone by now. */
let place: Element | null = null;

function followUser({target}: Event): void {
  if (target instanceof Element && !target.closest(MENUS)) place = target.closest(WINDOW) ?? target;
}

/** Until the returned function is called, undo and redo of menus and keys reach the owner while it is in use. */
export function addUndoOwner(owner: UndoOwner): () => void {
  if (owners.size === 0) {
    for (const type of ['pointerdown', 'focusin']) document.addEventListener(type, followUser, true);
  }
  owners.add(owner);
  return () => {
    owners.delete(owner);
    if (owners.size > 0) return;
    for (const type of ['pointerdown', 'focusin']) document.removeEventListener(type, followUser, true);
    place = null;
  };
}

/** The window that the user works in, if he works in one. */
function currentWindow(): Element | null {
  // One that fades out is inert.
  const open = place?.isConnected ? place.closest(`${WINDOW}:not([inert])`) : null;
  return open?.checkVisibility() ? open : null;
}

/**
 * Whether a key that the page itself has is meant for something else than the tab that is shown: for the window that the
 * user works in or, without Control, for the project that he plays with.
 */
export const isKeyForOthers = ({ctrlKey, metaKey}: Partial<KeyboardEvent>): boolean =>
  currentWindow() !== null || (!ctrlKey && !metaKey && place?.closest('[data-stage]') != null);

/** The owner in the window that has the focus; outside of windows the one whose tab is shown. */
export function currentUndoOwner(): UndoOwner | undefined {
  const inside = currentWindow();
  return [...owners].reverse().find(owner => {
    const element = owner.element();
    // In full screen the stage covers what it makes inert.
    return element?.checkVisibility() && element.closest(WINDOW) === inside && !element.closest('[inert]');
  });
}

/** False where nothing is known of what the user does there: the keys may mean something to it. */
export const isUndoKnown = (): boolean => currentUndoOwner() !== undefined || currentWindow() !== null;

export function onUndoChange(listener: () => void): () => void {
  const ends = [...owners].map(owner => owner.subscribe?.(listener));
  return () => {
    for (const end of ends) end?.();
  };
}
