import type {Runtime} from '../engine/runtime';

/** Scrolling over the stage counts as pressing the arrow key of that direction. */
export class MouseWheel {
  constructor(private readonly runtime: Runtime) {}

  postData({deltaY}: {deltaX?: number; deltaY: number}): void {
    if (deltaY) this.runtime.startHats('event_whenkeypressed', {KEY_OPTION: deltaY < 0 ? 'up arrow' : 'down arrow'});
  }
}
