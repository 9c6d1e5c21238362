import {useLayoutEffect, useState, type RefObject} from 'react';
import {useStore} from 'react-redux';
import {isNumber} from '../../../common/numbers';
import {ownValue} from '../../../common/empty-record';
import {useChange} from '../../../ui/hooks/use-change';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useVm, type AppState} from '../../reducers/app-state';
import {addMonitorRect, moveMonitorRect, removeMonitorRect, resizeMonitorRect} from '../../reducers/monitor-layout';
import {placeNewMonitor, type Point} from '../../../player/monitors/monitor-places';

/**
 * Where a monitor stands, in stage units: where its record says, else where there is room. Null until its size is
 * known. Reads the layout only when it must: every monitor's change of size changes it.
 */
export function useMonitorPlace(
  id: string,
  frame: RefObject<HTMLElement | null>,
  recorded: {x: unknown; y: unknown}
): [place: Point | null, move: (place: Point) => void] {
  const vm = useVm();
  const store = useStore<AppState>();
  const [place, setPlace] = useState<Point | null>(null);
  const latest = useLatest(recorded);

  useLayoutEffect(() => {
    const element = frame.current!;
    const layout = () => store.getState().scratchGui.monitorLayout;
    const settle = (width: number, height: number): void => {
      const {x, y} = latest.current;
      if (isNumber(x) && isNumber(y) && !ownValue(layout().savedMonitorPositions, id)) {
        store.dispatch(addMonitorRect(id, {x, y}, {x: x + width, y: y + height}, true));
        setPlace({x, y});
      } else {
        const {upperStart, lowerEnd} = placeNewMonitor(layout(), id, width, height);
        store.dispatch(addMonitorRect(id, upperStart, lowerEnd));
        vm.runtime.requestUpdateMonitor({id, ...upperStart});
        setPlace(upperStart);
      }
    };
    // Reports the first size, too.
    const observer = new ResizeObserver(() => {
      const {offsetWidth: width, offsetHeight: height} = element;
      if (!width || !height) return;
      if (ownValue(layout().monitors, id)) store.dispatch(resizeMonitorRect(id, width, height));
      else settle(width, height);
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      if (ownValue(layout().monitors, id)) store.dispatch(removeMonitorRect(id));
    };
  }, [id, vm, store, frame, latest]);

  const show = (point: Point): void => {
    setPlace(point);
    if (ownValue(store.getState().scratchGui.monitorLayout.monitors, id))
      store.dispatch(moveMonitorRect(id, point.x, point.y));
  };
  // Others move monitors, too: a project that takes the place of another one, or somebody who edits along.
  const {x, y} = recorded;
  useChange(`${x} ${y}`, () => {
    if (isNumber(x) && isNumber(y) && (x !== place?.x || y !== place.y)) show({x, y});
  });

  return [
    place,
    point => {
      show(point);
      vm.runtime.requestUpdateMonitor({id, ...point});
      vm.runtime.emitProjectChanged();
    }
  ];
}
