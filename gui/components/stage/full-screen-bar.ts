import type {Stop} from '../../../common/event-emitter';

type Bar = 'always' | 'hover' | 'never';

let shown: Bar = 'always';
const listeners = new Set<() => void>();

/** Whether the bar with flag and buttons stands above a stage that fills the window. Without it the stage has its room. */
export const fullScreenBar = {
  get: (): Bar => shown,
  set(bar: Bar): void {
    shown = bar;
    for (const listener of [...listeners]) listener();
    // The stage fits itself to the window.
    window.dispatchEvent(new Event('resize'));
  },
  subscribe(listener: () => void): Stop {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }
};
