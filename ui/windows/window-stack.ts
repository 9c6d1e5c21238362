/** What the registry, the keyboard and the stacking order need of a window. */
export interface StackedWindow {
  readonly id: string;
  readonly element: HTMLElement;
  readonly alwaysOnTop: boolean;
  readonly closable: boolean;
  zIndex: number;
  isVisible: boolean;
}

interface Tier {
  base: number;
  ceiling: number;
  last: number;
}
const normal: Tier = {base: 8000, ceiling: 8999, last: 8000};
const onTop: Tier = {base: 9600, ceiling: 9999, last: 9600};

/** The page's open windows by id. */
export const openWindows = new Map<string, StackedWindow>();

let lastId = 0;
export const nextWindowId = (): string => `addon-window-${++lastId}`;

/** Puts the window above all others of its tier. */
export function raise(window: StackedWindow, isOnTop = window.alwaysOnTop): void {
  const tier = isOnTop ? onTop : normal;
  if (tier.last >= tier.ceiling) {
    tier.last = tier.base;
    [...openWindows.values()]
      .filter(other => other !== window && other.alwaysOnTop === isOnTop)
      .sort((a, b) => a.zIndex - b.zIndex)
      .forEach(other => place(other, ++tier.last));
  }
  place(window, ++tier.last);
}

/** Another window may have taken the id meanwhile; its entry stays. */
export function unregister(window: StackedWindow): void {
  if (openWindows.get(window.id) === window) openWindows.delete(window.id);
}

export const highestWindow = <W extends StackedWindow>(windows: Iterable<W>): W | undefined =>
  [...windows].reduce<W | undefined>((top, window) => (!top || window.zIndex > top.zIndex ? window : top), undefined);

function place(window: StackedWindow, zIndex: number): void {
  window.zIndex = zIndex;
  window.element.style.zIndex = String(zIndex);
}
