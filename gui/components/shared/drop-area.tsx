/*
 * Wraps a component so that it learns whether a dragged item is over it and receives the item when
 * it is let go there. The drag itself lives in the store; each change of it runs one effect, which
 * compares it with the one before to tell start, movement and end. The wrapped component must
 * attach containerRef, or there is no rectangle to test.
 */
import {useEffect, useRef, useState, type ComponentType, type RefCallback} from 'react';
import type {DragType} from '../../lib/drag-type';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useAppSelector} from '../../reducers/app-state';
import type {AssetDragState} from '../../reducers/panes/asset-drag';

interface DropArea { containerRef: RefCallback<HTMLElement>; dragOver: boolean }

/** Makes a component a place where dragged items of the given kinds can be dropped. */
export function DropAreaHOC(kinds: readonly DragType[]) {
  return <P extends DropArea>(Inner: ComponentType<P>) =>
    function DropTarget(props: Omit<P, keyof DropArea> & {
      onDrop: (drag: AssetDragState) => void;
      componentRef?: RefCallback<HTMLElement>;
    }) {
      const {onDrop, componentRef, ...others} = props;
      const drag = useAppSelector(state => state.scratchGui.assetDrag);
      const element = useRef<HTMLElement | null>(null);
      const before = useRef(drag);
      const rect = useRef<DOMRect | null>(null);
      const [dragOver, setDragOver] = useState(false);
      // Read through a ref, so a new onDrop at each render does not run the effect again.
      const latest = useLatest({onDrop, dragOver});

      useEffect(() => {
        const previous = before.current;
        before.current = drag;
        if (drag.dragging && !previous.dragging) {
          // Measured once per drag; scrolling or layout changes during it are not followed.
          rect.current = element.current?.getBoundingClientRect() ?? null;
        } else if (!drag.dragging && previous.dragging && latest.current.dragOver) {
          // Hands over the last state while dragging, since the new one describes a drag that has
          // ended.
          latest.current.onDrop(previous);
          setDragOver(false);
        }
        const {currentOffset: at, dragType} = drag;
        if (!rect.current || !at || !dragType || !kinds.includes(dragType)) return;
        const {left, right, top, bottom} = rect.current;
        // Edges do not count: with left 100 and right 200, x = 100 is outside.
        setDragOver(at.x > left && at.x < right && at.y > top && at.y < bottom);
      }, [drag, latest]);

      const containerRef = (container: HTMLElement | null): void => {
        element.current = container;
        componentRef?.(container);
      };
      return <Inner {...others as unknown as P} containerRef={containerRef} dragOver={dragOver} />;
    };
}
