/*
 * Follows a drag from render to render and tells whether the pointer is over the element given to
 * `containerRef`. The element is measured once, when a drag starts, and the offsets of accepted
 * kinds are compared with that rectangle. When the drag ends while `dragOver` is set, `onDrop`
 * gets the item.
 */
import {useCallback, useEffect, useRef, useState, type RefCallback} from 'react';
import {useLatest} from '../hooks/use-latest';
import type {TileDrag} from './tile-drag';

export interface DropArea {
  containerRef: RefCallback<HTMLElement>;
  dragOver: boolean;
}

/** Makes an element a place where dragged items of the given kinds can be dropped. */
export function useDropArea<Kind extends string>(
  drag: TileDrag<Kind>,
  kinds: readonly Kind[],
  onDrop: (drag: TileDrag<Kind>) => void
): DropArea {
  const element = useRef<HTMLElement | null>(null);
  const before = useRef(drag);
  const rect = useRef<DOMRect | null>(null);
  const [dragOver, setDragOver] = useState(false);
  const latest = useLatest({kinds, onDrop, dragOver});

  useEffect(() => {
    const previous = before.current;
    before.current = drag;
    if (drag.dragging && !previous.dragging) {
      rect.current = element.current?.getBoundingClientRect() ?? null;
    } else if (!drag.dragging && previous.dragging && latest.current.dragOver) {
      // The current drag is already empty at this point, so the one before it supplies the index
      // and payload.
      latest.current.onDrop(previous);
      setDragOver(false);
    }
    const {currentOffset: at, dragType} = drag;
    // A finished drag has no offset and stops here, so `dragOver` stays false after a drop.
    if (!rect.current || !at || !dragType || !latest.current.kinds.includes(dragType)) return;
    const {left, right, top, bottom} = rect.current;
    setDragOver(at.x > left && at.x < right && at.y > top && at.y < bottom);
  }, [drag, latest]);

  const containerRef = useCallback((container: HTMLElement | null): void => {
    element.current = container;
  }, []);
  return {containerRef, dragOver};
}
