import type {ComponentType, RefCallback} from 'react';
import {useDropArea, type DropArea} from '../../ui/tiles/use-drop-area';
import type {DragType} from './drag-type';
import {useAppSelector} from './reducers/app-state';
import type {AssetDragState} from './reducers/editor/asset-drag';

/** Makes a component a place where what is dragged in the editor can be dropped, if it is of one of the given kinds. */
export function DropAreaHOC(kinds: readonly DragType[]) {
  return <P extends DropArea>(Inner: ComponentType<P>) =>
    function DropTarget(
      props: Omit<P, keyof DropArea> & {
        onDrop: (drag: AssetDragState) => void;
        componentRef?: RefCallback<HTMLElement>;
      }
    ) {
      const {onDrop, componentRef, ...others} = props;
      const drag = useAppSelector(state => state.scratchGui.assetDrag);
      const area = useDropArea(drag, kinds, onDrop);
      const containerRef = (container: HTMLElement | null): void => {
        area.containerRef(container);
        componentRef?.(container);
      };
      return <Inner {...(others as unknown as P)} containerRef={containerRef} dragOver={area.dragOver} />;
    };
}
