/*
 * Moves the focus through a library by arrow keys. Neighbours sideways come from document order,
 * those above and below from measured positions, so no column count is needed. A key that leads
 * nowhere keeps its default action.
 */
import type {KeyboardEvent} from 'react';

/**
 * The star and the play button are plain buttons without a role attribute, so they do not match.
 */
const TILES = '[role="button"]';

/** Arrow keys lead from the search field to the tiles, and from one tile to its neighbours as they are seen. */
export function moveInGrid(event: KeyboardEvent<HTMLElement>): void {
  const {key, currentTarget} = event;
  if (!key.startsWith('Arrow')) return;
  const tiles = [...currentTarget.querySelectorAll<HTMLElement>(TILES)];
  const current = (event.target as Element).closest<HTMLElement>(TILES);
  // In the search field only ArrowDown does something, so left and right still move the caret.
  const next = current ? neighbour(tiles, current, key) : key === 'ArrowDown' ? tiles[0] : undefined;
  const search = current && key === 'ArrowUp' && !next ? currentTarget.querySelector('input') : null;
  if (!next && !search) return;
  event.preventDefault();
  (next ?? search)!.focus();
}

function neighbour(tiles: HTMLElement[], current: HTMLElement, key: string): HTMLElement | undefined {
  const isRtl = getComputedStyle(current).direction === 'rtl';
  const at = tiles.indexOf(current);
  if (key === 'ArrowLeft') return tiles[at + (isRtl ? 1 : -1)];
  if (key === 'ArrowRight') return tiles[at + (isRtl ? -1 : 1)];
  const {offsetTop: top, offsetLeft: left} = current;
  const others =
    key === 'ArrowDown'
      ? tiles.slice(at).filter(tile => tile.offsetTop > top)
      : tiles
          .slice(0, at)
          .filter(tile => tile.offsetTop < top)
          .reverse();
  // The first entry lies in the nearest row: with rows at 0, 100 and 200, going up from 200 keeps
  // only 100.
  const row = others.filter(tile => tile.offsetTop === others[0].offsetTop);
  return row.toSorted((a, b) => Math.abs(a.offsetLeft - left) - Math.abs(b.offsetLeft - left))[0];
}
