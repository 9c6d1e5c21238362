/*
 * Tells a component whether a media query matches, and renders it again when that changes.
 */
import {useSyncExternalStore} from 'react';

export function useMediaQuery(query: string): boolean {
  const subscribe = (listener: () => void): (() => void) => {
    const list = matchMedia(query);
    list.addEventListener('change', listener);
    return () => list.removeEventListener('change', listener);
  };
  return useSyncExternalStore(subscribe, () => matchMedia(query).matches);
}
