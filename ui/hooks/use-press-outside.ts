/*
 * Calls the latest `onPress` for presses outside an element, with a document listener that exists
 * only while `isOn` is true.
 */
import {useEffect, type RefObject} from 'react';
import {useLatest} from './use-latest';

/** While it is on, hears every press beside the element. */
export function usePressOutside(element: RefObject<HTMLElement | null>, isOn: boolean, onPress: () => void): void {
  const latest = useLatest(onPress);
  useEffect(() => {
    if (!isOn) return undefined;
    const press = (event: Event): void => {
      if (!element.current!.contains(event.target as Node)) latest.current();
    };
    // Capturing hears the press before handlers further down can stop it.
    document.addEventListener('pointerdown', press, true);
    return () => document.removeEventListener('pointerdown', press, true);
  }, [element, isOn, latest]);
}
