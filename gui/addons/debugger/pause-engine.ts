import type {Thread, ThreadStatus} from '../../../vm/engine/thread';
import type {VM} from '../../lib/vm';

/** What a thread goes back to, and since when it stands still. */
interface Parked { time: number; status: ThreadStatus }

export interface PauseEngine {
  isPaused: () => boolean;
  setPaused: (paused: boolean) => void;
  /** For as long as the page lives. */
  onPauseChanged: (listener: (paused: boolean) => void) => void;
}

/** Waiting for a promise, which nobody will keep. */
const PARKED = 1;
const DONE = 4;
/** Sent by what runs on, so their scripts start also while the rest stands still. */
const MESSAGE_HATS = ['event_whenbroadcastreceived', 'control_start_as_clone'];

/** Freezes the running scripts, their sounds and the project's clock, and lets them go on as if no time had passed. */
export function createPauseEngine({runtime}: VM): PauseEngine {
  const parked = new WeakMap<Thread, Parked>();
  const listeners: Array<(paused: boolean) => void> = [];
  let isPaused = false;
  // The audio context takes its time for both; a quick pause and resume must not end the wrong way round.
  let audio: Promise<unknown> = Promise.resolve();

  const queueAudio = (action: 'suspend' | 'resume'): void => {
    audio = audio.then(() => runtime.audioEngine?.audioContext[action]()).catch(() => {});
  };
  const park = (thread: Thread): void => {
    if (thread.updateMonitor || parked.has(thread)) return;
    parked.set(thread, {time: runtime.currentMSecs, status: thread.status});
    thread.status = PARKED;
  };
  const release = (thread: Thread): void => {
    const state = parked.get(thread);
    if (!state) return;
    parked.delete(thread);
    const {timer: ownTimer, compatibilityStackFrame} = thread;
    const timers = [ownTimer, compatibilityStackFrame?.timer, thread.peekStackFrame()?.executionContext?.timer];
    for (const timer of timers) if (timer) timer.startTime += runtime.currentMSecs - state.time;
    if (thread.status !== DONE) thread.status = state.status;
  };

  const setPaused = (paused: boolean): void => {
    const hasChanged = paused !== isPaused;
    isPaused = paused;
    runtime.updateCurrentMSecs();
    const {clock} = runtime.ioDevices;
    if (paused) {
      queueAudio('suspend');
      clock.pause();
      for (const thread of runtime.threads) park(thread);
    } else if (hasChanged) {
      queueAudio('resume');
      clock.resume();
      for (const thread of runtime.threads) release(thread);
    }
    if (!hasChanged) return;
    for (const listener of listeners) listener(paused);
    runtime.emit(paused ? 'RUNTIME_PAUSED' : 'RUNTIME_UNPAUSED');
  };

  const {sequencer} = runtime;
  const {stepThreads} = sequencer;
  sequencer.stepThreads = function (...values) {
    if (isPaused) {
      for (const thread of runtime.threads) {
        const state = parked.get(thread);
        if (!state || thread.status === PARKED || thread.status === DONE) continue;
        // Its promise was kept meanwhile.
        state.status = thread.status;
        thread.status = PARKED;
      }
    }
    return stepThreads.apply(this, values);
  };
  const {greenFlag, startHats, _getMonitorThreadCount: countMonitorThreads} = runtime;
  runtime.greenFlag = function (...values) {
    setPaused(false);
    greenFlag.apply(this, values);
  };
  runtime.startHats = function (opcode, ...values) {
    return isPaused && !MESSAGE_HATS.includes(opcode) ? [] : startHats.call(this, opcode, ...values);
  };
  // A project that stands still does not count as running.
  runtime._getMonitorThreadCount = function (threads) {
    return isPaused ? threads.filter(thread => thread.updateMonitor || parked.has(thread)).length :
      countMonitorThreads.call(this, threads);
  };
  return {isPaused: () => isPaused, setPaused, onPauseChanged: listener => void listeners.push(listener)};
}
