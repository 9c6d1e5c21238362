import type {VM} from '../../lib/vm';
import {createPauseEngine, type PauseEngine} from './pause-engine';

export interface DebuggerController {
  vm: VM;
  /** "pause" events tell in `paused` whether the project stands still. */
  events: EventTarget;
  engine: PauseEngine;
}

type Debugged = VM & {__vnDebuggerController?: DebuggerController};

/** The one controller of a virtual machine, made when it is first asked for. */
export function getDebuggerController(vm: VM): DebuggerController {
  const debugged = vm as Debugged;
  if (!debugged.__vnDebuggerController) {
    const events = new EventTarget();
    const engine = createPauseEngine(vm);
    engine.onPauseChanged(paused => events.dispatchEvent(Object.assign(new Event('pause'), {paused})));
    debugged.__vnDebuggerController = {vm, events, engine};
  }
  return debugged.__vnDebuggerController;
}
