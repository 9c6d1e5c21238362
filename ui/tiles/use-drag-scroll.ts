import {useEffect, useReducer} from 'react';
import type {PointerPosition} from '../hooks/pointer-position';
import type {Box} from './sortable-place';

/** So near to the upper or lower edge of a list, in pixels, a drag scrolls it. */
const EDGE = 20;
/** By so much a frame it begins, and so much is the most. */
const STEP = 5;
const MOST = 30;

/** What scrolls the tile within its list. */
export function findScroller(tile: HTMLElement | undefined, list: HTMLElement): HTMLElement | null {
  for (let at = tile?.parentElement; at && list.contains(at); at = at.parentElement) {
    if (at.scrollHeight > at.clientHeight && /auto|scroll/.test(getComputedStyle(at).overflowY)) return at;
  }
  return null;
}

/** Lets whoever drags something reach tiles that are out of view. The component follows the list as it scrolls. */
export function useDragScroll(scroller: HTMLElement | null, list: Box, pointer: PointerPosition | null): void {
  const [, renew] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    scroller?.addEventListener('scroll', renew);
    return () => scroller?.removeEventListener('scroll', renew);
  }, [scroller]);
  const by = pointer ? directionAt(list, pointer) : 0;
  useEffect(() => {
    if (!scroller || !by) return undefined;
    let step = STEP;
    let frame = requestAnimationFrame(function scroll() {
      scroller.scrollTop += by * step;
      step = Math.min(MOST, step * 1.02);
      frame = requestAnimationFrame(scroll);
    });
    return () => cancelAnimationFrame(frame);
  }, [scroller, by]);
}

function directionAt({left, right, top, bottom}: Box, {x, y}: PointerPosition): -1 | 0 | 1 {
  if (x < left || x > right || y < top || y > bottom) return 0;
  return y < top + EDGE ? -1 : y > bottom - EDGE ? 1 : 0;
}
