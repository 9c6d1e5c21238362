import {Cast} from '../../../common/cast';
import {vmLog} from '../../../common/logger';
import {Timer} from '../../../common/timer';
import {BlockUtility, type UtilityState} from '../../engine/block-utility';
import type {Runtime} from '../../engine/runtime';
import type {Thread} from '../../engine/thread';
import {prelude, runtimeFunctions} from './runtime-functions';

/** What every compiled script sees under this name. */
const globalState = {
  Timer,
  Cast,
  log: vmLog,
  blockUtility: new BlockUtility(),
  thread: null as Thread | null,
  /** Counts how often scripts have gone on. */
  turn: 0,
  /** What the custom block that has just ended has left to its caller. */
  lastCall: null as {callee: unknown; run: Generator} | null,
  /** The block that has just ended had waited for a promise. */
  hasResumedFromPromise: false
};
const saved: Array<{thread: Thread | null; turn: number; utility: UtilityState}> = [];

/** Runs a compiled thread to its next yield or its end. */
export function jsexecute(thread: Thread): void {
  globalState.thread = thread;
  globalState.turn++;
  const {generator} = thread;
  const {done} = generator!.next();
  // Only text that a project's author wrote leaves the function without ending the thread.
  if (done && thread.generator === generator) (thread.target!.runtime as Runtime).sequencer.retireThread(thread);
}

/** Before another thread runs in the middle of a step. */
export function saveGlobalState(): void {
  saved.push({thread: globalState.thread, turn: globalState.turn, utility: globalState.blockUtility.save()});
}

export function restoreGlobalState(): void {
  const state = saved.pop();
  if (!state) return;
  globalState.thread = state.thread;
  globalState.turn = state.turn;
  globalState.blockUtility.restore(state.utility);
}

/** The source of a script with everything that it calls. */
export function insertRuntime(source: string): string {
  let text = prelude;
  for (const name of Object.keys(runtimeFunctions)) if (source.includes(name)) text += `${runtimeFunctions[name]};`;
  return `${text}\nreturn ${source}`;
}

/** The value of the source text, an expression. */
export function scopedEval(source: string): any {
  const text = insertRuntime(source);
  try {
    return new Function('globalState', text)(globalState);
  } catch (error) {
    vmLog.error('was unable to compile script', text);
    throw error;
  }
}
