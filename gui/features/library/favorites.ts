/*
 * Keeps the starred names of each library in local storage and hands them to a window as React
 * state. Storage is read once, at the first render; afterwards each toggle writes state and
 * storage together.
 */
import {useState} from 'react';
import {getLocalStorageItem, setLocalStorageItem} from '../../../ui/preferences/local-storage';

const keyOf = (libraryId: string): string => `zp:library-favorites:${libraryId}`;

function readFavorites(libraryId: string): unknown[] {
  try {
    const stored: unknown = JSON.parse(getLocalStorageItem(keyOf(libraryId), '[]'));
    // Anything but an array counts as no favourites. The entries themselves stay unchecked, hence
    // `unknown`.
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}

/** The items with a star, by name. `initial` are those from when the window opened, which stand first. */
export function useFavorites(libraryId: string) {
  const [initial] = useState(() => readFavorites(libraryId));
  const [favorites, setFavorites] = useState(initial);
  const toggle = (name: string): void => {
    const next = favorites.includes(name) ? favorites.filter(other => other !== name) : [...favorites, name];
    setFavorites(next);
    setLocalStorageItem(keyOf(libraryId), JSON.stringify(next));
  };
  return {initial, favorites, toggle};
}
