import {Listeners} from '../../../common/listeners';

type Bar = 'always' | 'hover' | 'never';

let shown: Bar = 'always';
const listeners = new Listeners();

/** Whether the bar with flag and buttons stands above a stage that fills the window. Without it the stage has its room. */
export const fullScreenBar = {
  get: (): Bar => shown,
  set(bar: Bar): void {
    shown = bar;
    listeners.tell();
    // The stage fits itself to the window.
    window.dispatchEvent(new Event('resize'));
  },
  subscribe: listeners.subscribe
};
