/*
 * Moves the focus through a menu by key. The handler looks up the enabled entries at each press,
 * so entries may come and go while the menu is open, and `nextEntry` picks the target from the key
 * and the focused entry's index. A key that leads nowhere passes on untouched.
 */
import {useCallback, type KeyboardEvent, type RefObject} from 'react';

const ENTRIES = '[role^="menuitem"]:not(:disabled, [aria-disabled="true"])';

/** Up, Down, Home, End and the first letters move through the entries of a menu. */
export function useArrowKeys(menu: RefObject<HTMLElement | null>): (event: KeyboardEvent) => void {
  return useCallback(
    event => {
      // Those are shortcuts.
      if (event.ctrlKey || event.metaKey || event.altKey) return;
      const entries = [...(menu.current?.querySelectorAll<HTMLElement>(ENTRIES) ?? [])];
      // It is -1 while the focus is on the menu itself or elsewhere.
      const at = entries.indexOf(document.activeElement as HTMLElement);
      const next = nextEntry(event.key, entries, at);
      if (!next) return;
      event.preventDefault();
      event.stopPropagation();
      next.focus();
    },
    [menu]
  );
}

function nextEntry(key: string, entries: HTMLElement[], at: number): HTMLElement | undefined {
  const {length} = entries;
  switch (key) {
    case 'ArrowDown':
      // From -1 this gives the first entry, and from the last it wraps to 0. In an empty list the
      // index is NaN, which finds nothing.
      return entries[(at + 1) % length];
    case 'ArrowUp':
      // Both -1 and 0 lead to the last entry: of 4, (0 - 1 + 4) % 4 is 3.
      return entries[(Math.max(at, 0) - 1 + length) % length];
    case 'Home':
      return entries[0];
    case 'End':
      return entries[length - 1];
    default: {
      if (key.length !== 1 || key === ' ') return undefined;
      const letter = key.toLowerCase();
      const starts = (entry: HTMLElement): boolean => entry.textContent!.trim().toLowerCase().startsWith(letter);
      // The focused entry comes last, so pressing the same letter again walks through all entries
      // that start with it.
      return [...entries.slice(at + 1), ...entries.slice(0, at + 1)].find(starts);
    }
  }
}
