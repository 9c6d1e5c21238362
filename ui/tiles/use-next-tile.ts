import {useEffect, useRef, type RefObject, type UIEvent} from 'react';

/** Answers what notes the event that deletes a tile: after a key, the focus then goes on at the next one. */
export function useNextTile(tile: RefObject<HTMLElement | null>): (event: UIEvent) => void {
  const next = useRef<HTMLElement>(undefined);
  useEffect(
    () => () => {
      if (document.activeElement === document.body) next.current?.focus();
    },
    []
  );
  return ({detail: isByPointer}) => {
    next.current = isByPointer ? undefined : findNext(tile.current!);
  };
}

function findNext(tile: HTMLElement): HTMLElement | undefined {
  for (let list = tile.parentElement; list; list = list.parentElement) {
    const tiles = [...list.querySelectorAll<HTMLElement>(`.${tile.classList[0]}`)].filter(one => one.checkVisibility());
    const at = tiles.indexOf(tile);
    if (tiles.length > 1) return tiles[at + 1] ?? tiles[at - 1];
  }
  return undefined;
}
