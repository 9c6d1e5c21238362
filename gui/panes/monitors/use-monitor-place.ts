import {useLayoutEffect, useRef, useState, type RefObject} from 'react';
import {useStore} from 'react-redux';
import {isNumber} from '../../../common/numbers';
import {ownValue} from '../../../common/empty-record';
import {useChange} from '../../../ui/hooks/use-change';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useVm, type AppState} from '../../base/reducers/app-state';
import {moveMonitorRect} from '../../base/reducers/monitor-layout';
import {makeRoom, placeNewMonitor, rectAt, type Point} from '../../../player/monitors/monitor-places';
import {changeLater, watchSize, type LayoutChange} from './layout-changes';

/**
 * Where a monitor stands, in stage units: where its record says, else where there is room. Null until its size is
 * known. Reads the layout only when it must: every monitor's change of size changes it.
 */
export function useMonitorPlace(
  id: string,
  frame: RefObject<HTMLElement | null>,
  recorded: {x: unknown; y: unknown}
): {place: Point | null; move: (place: Point) => void; keepRoom: () => void} {
  const vm = useVm();
  const store = useStore<AppState>();
  const [place, setPlace] = useState<Point | null>(null);
  const latest = useLatest(recorded);
  const isChosen = useRef(false);

  useLayoutEffect(() => {
    const findPlace = ({layout, count}: LayoutChange, width: number, height: number): Point => {
      const {x, y} = latest.current;
      if (isNumber(x) && isNumber(y)) return (layout.savedMonitorPositions[id] = {x, y});
      const {upperStart} = placeNewMonitor(layout, id, width, height, count);
      vm.runtime.requestUpdateMonitor({id, ...upperStart});
      return upperStart;
    };
    const element = frame.current!;
    const stop = watchSize(store, element, change => {
      const {offsetWidth: width, offsetHeight: height} = element;
      if (!width || !height) return;
      const known = ownValue(change.layout.monitors, id);
      const start = known?.upperStart ?? findPlace(change, width, height);
      change.put(id, rectAt(start, width, height));
      if (!known) setPlace(start);
      else if (isChosen.current) {
        for (const [other, point] of makeRoom(change.layout.monitors, id, known))
          vm.points.changeMonitor.run(other, point);
      }
      isChosen.current = false;
    });
    return () => {
      stop();
      changeLater(store, change => change.remove(id));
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

  return {
    place,
    move(point) {
      show(point);
      vm.points.changeMonitor.run(id, point);
    },
    /** Call it when the user chooses another look: monitors that this one would cover then make room. */
    keepRoom() {
      isChosen.current = true;
    }
  };
}
