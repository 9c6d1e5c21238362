import type {Store} from 'redux';
import type {MonitorLayoutState, MonitorRect} from '../../../player/monitors/monitor-places';
import type {AppState} from '../../base/reducers/app-state';
import {setMonitorLayout} from '../../base/reducers/monitor-layout';

/** Many changes of the layout on their way to becoming one of the store, which the whole page follows. */
class LayoutChange {
  readonly layout: MonitorLayoutState;
  count: number;
  isNew = false;

  constructor(before: MonitorLayoutState) {
    this.layout = {monitors: {...before.monitors}, savedMonitorPositions: {...before.savedMonitorPositions}};
    this.count = Object.keys(before.monitors).length;
  }

  put(id: string, rect: MonitorRect): void {
    if (!Object.hasOwn(this.layout.monitors, id)) this.count++;
    this.layout.monitors[id] = rect;
    this.isNew = true;
  }

  remove(id: string): void {
    if (!Object.hasOwn(this.layout.monitors, id)) return;
    this.count--;
    delete this.layout.monitors[id];
    this.isNew = true;
  }
}
export type {LayoutChange};
type Step = (change: LayoutChange) => void;

function changeLayout(store: Store<AppState>, steps: Iterable<Step>): void {
  const change = new LayoutChange(store.getState().scratchGui.monitorLayout);
  for (const step of steps) step(change);
  if (change.isNew) store.dispatch(setMonitorLayout(change.layout));
}

const waiting = new Map<Store<AppState>, Step[]>();

/** With all others of the same moment: a project takes thousands of monitors along. */
export function changeLater(store: Store<AppState>, step: Step): void {
  const steps = waiting.get(store);
  if (steps) return void steps.push(step);
  waiting.set(store, [step]);
  queueMicrotask(() => {
    const all = waiting.get(store)!;
    waiting.delete(store);
    changeLayout(store, all);
  });
}

const observers = new WeakMap<Store<AppState>, ResizeObserver>();
const measured = new Map<Element, Step>();

/** Reports the first size, too. Gives back the end of the watch. */
export function watchSize(store: Store<AppState>, element: Element, step: Step): () => void {
  const observer =
    observers.get(store) ??
    new ResizeObserver(entries =>
      changeLayout(
        store,
        entries.flatMap(({target}) => measured.get(target) ?? [])
      )
    );
  observers.set(store, observer);
  measured.set(element, step);
  observer.observe(element);
  return () => {
    observer.unobserve(element);
    measured.delete(element);
  };
}
