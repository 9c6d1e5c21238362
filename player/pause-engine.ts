import {EventEmitter, type Stop} from '../common/event-emitter';
import {Thread, type ThreadStatus} from '../vm/engine/thread';
import type {VM} from '../vm/virtual-machine';

/** Freezes the running project and lets it go on, as if no time had passed, or by single blocks and frames. */
export interface PauseEngine {
  isPaused(): boolean;
  setPaused(paused: boolean): void;
  onPauseChanged(listener: (paused: boolean) => void): Stop;
  /** Also when a running block has paused the project. */
  onSingleStep(listener: () => void): Stop;
  /** The thread whose block the next single step runs. */
  getRunningThread(): Thread | null;
  /** Runs one block of an interpreted script. After the last script's turn the next frame begins. */
  singleStep(): void;
  /** Runs all scripts for one step. */
  stepFrame(): void;
}

/** Waiting for a promise, which nobody will keep. */
const PARKED = Thread.STATUS_PROMISE_WAIT;
/** Sent by what runs on, so their scripts start also while the rest stands still. */
const MESSAGE_HATS = new Set(['event_whenbroadcastreceived', 'control_start_as_clone']);

export function createPauseEngine({runtime}: VM): PauseEngine {
  const events = new EventEmitter<{change: [paused: boolean]; step: []}>();
  const {sequencer} = runtime;
  let isPaused = false;
  /** A single step runs a block, or begins a frame. */
  let isStepping = false;
  /** With its acquisition: the object may run another script later. */
  let current: {thread: Thread; acquisition: number} | null = null;
  let ends: Stop[] = [];
  // The audio context takes its time for both; a quick pause and resume must not end the wrong way round.
  let audio: Promise<unknown> = Promise.resolve();

  const queueAudio = (action: 'suspend' | 'resume'): void => {
    audio = audio.then(() => runtime.audioEngine?.audioContext[action]()).catch(() => {});
  };
  const getRunningThread = (): Thread | null =>
    current && current.thread.acquisition === current.acquisition ? current.thread : null;
  const setRunningThread = (thread: Thread | null): void => {
    current = thread && {thread, acquisition: thread.acquisition};
  };

  const park = (thread: Thread): void => {
    if (thread.updateMonitor || thread.parked !== null || thread.status === Thread.STATUS_DONE) return;
    thread.parked = thread.status;
    thread.status = PARKED;
  };
  const release = (thread: Thread): void => {
    if (thread.parked !== null && thread.status !== Thread.STATUS_DONE) thread.status = thread.parked;
    thread.parked = null;
  };
  /** Promises are kept meanwhile, and wake their threads. */
  const keepParked = (): void => {
    for (const thread of runtime.threads) {
      if (thread.parked === null || !isReady(thread.status)) continue;
      thread.parked = thread.status;
      thread.status = PARKED;
    }
  };
  const startHats: Parameters<typeof runtime.points.startHats.instead>[0] = (goOn, opcode, ...values) => {
    const isMessage = MESSAGE_HATS.has(opcode);
    if (!isStepping) return isMessage ? goOn(opcode, ...values) : [];
    if (!isMessage && !runtime.getIsEdgeActivatedHat(opcode)) return [];
    const started = goOn(opcode, ...values);
    started.forEach(park);
    return started;
  };

  const freeze = (): void => {
    runtime.holdTime();
    runtime.threads.forEach(park);
    if (!ends.length)
      ends = [runtime.listen('BEFORE_EXECUTE', keepParked), runtime.points.startHats.instead(startHats)];
    // A block that runs has paused the project.
    if (!sequencer.activeThread || sequencer.activeThread.updateMonitor) return;
    setRunningThread(sequencer.activeThread);
    events.emit('step');
  };
  const thaw = (): void => {
    for (const end of ends) end();
    ends = [];
    runtime.releaseTime();
    runtime.threads.forEach(release);
  };
  const isFrozen = (): boolean => ends.length > 0;

  /** Threads have their turns one after another. Those that the pause has kept from theirs get it now. */
  const finishFrame = (): void => {
    const from = placeOf(runtime.threads, getRunningThread());
    setRunningThread(null);
    for (let i = from; i >= 0 && i < runtime.threads.length && !isFrozen(); i++) {
      const thread = runtime.threads[i];
      if (!isReady(thread.status)) continue;
      thread.status = Thread.STATUS_RUNNING;
      sequencer.takeTurn(thread);
    }
    sequencer.activeThread = null;
  };

  const setPaused = (paused: boolean): void => {
    const hasChanged = paused !== isPaused;
    isPaused = paused;
    if (paused) {
      queueAudio('suspend');
      freeze();
    } else if (hasChanged) {
      queueAudio('resume');
      thaw();
    }
    if (!hasChanged) return;
    events.emit('change', paused);
    runtime.emit(paused ? 'RUNTIME_PAUSED' : 'RUNTIME_UNPAUSED');
    if (!paused) finishFrame();
  };

  const nextThread = (from: number): Thread | null => {
    const next =
      runtime.threads.find(
        (thread, i) =>
          i >= from && !thread.updateMonitor && !thread.isCompiled && isReady(thread.parked ?? thread.status)
      ) ?? null;
    if (next) park(next);
    return next;
  };
  /** Moves the project's time and its sounds on by one step. */
  const passTime = (): void => {
    const {currentStepTime} = runtime;
    runtime.currentMSecs += currentStepTime;
    for (const {soundBank} of new Set(runtime.targets.map(({sprite}) => sprite))) {
      for (const player of soundBank?.players.values() ?? []) player.skip(currentStepTime / 1000);
    }
  };
  /** Answers whether the thread's turn goes on. */
  const runBlock = (thread: Thread): boolean => {
    if (thread.parked === null || thread.isCompiled || !isReady(thread.parked)) return false;
    isStepping = true;
    const goesOn = sequencer.stepBlock(thread);
    isStepping = false;
    if (thread.status === Thread.STATUS_DONE) return false;
    thread.parked = thread.status;
    thread.status = PARKED;
    return goesOn;
  };
  const beginFrame = (): void => {
    setRunningThread(nextThread(0));
    passTime();
    isStepping = true;
    for (const opcode of runtime._edgeActivatedHats) runtime.startHats(opcode);
    isStepping = false;
  };

  /** Without what is left of the frame that the pause has interrupted. */
  const endPause = (): void => {
    setRunningThread(null);
    setPaused(false);
  };
  runtime.points.greenFlag.before(endPause);
  runtime.on('PROJECT_STOP_ALL', endPause);
  runtime.on('RUNTIME_DISPOSED', () => setPaused(false));

  return {
    isPaused: () => isPaused,
    setPaused,
    onPauseChanged: listener => events.listen('change', listener),
    onSingleStep: listener => events.listen('step', listener),
    getRunningThread,
    singleStep() {
      if (!isPaused) return;
      const thread = getRunningThread();
      const place = placeOf(runtime.threads, thread);
      const goesOn = thread && runBlock(thread);
      // The block may have stopped all scripts.
      if (isPaused) {
        if (thread && !goesOn) setRunningThread(nextThread(place + 1));
        if (!getRunningThread()) beginFrame();
      }
      events.emit('step');
    },
    stepFrame() {
      if (!isPaused) return;
      passTime();
      thaw();
      finishFrame();
      // A breakpoint may have paused it again, or a script may have stopped all.
      if (isPaused && !isFrozen()) runtime._step();
      if (isPaused && !isFrozen()) freeze();
      events.emit('step');
    }
  };
}

const isReady = (status: ThreadStatus): boolean => status !== PARKED && status !== Thread.STATUS_DONE;

/** Of the thread, or of the one that runs its script anew; -1 when there is none. */
function placeOf(threads: readonly Thread[], thread: Thread | null): number {
  if (!thread) return -1;
  const place = threads.indexOf(thread);
  return place >= 0
    ? place
    : threads.findIndex(
        ({target, topBlock, stackClick, updateMonitor}) =>
          target === thread.target &&
          topBlock === thread.topBlock &&
          stackClick === thread.stackClick &&
          updateMonitor === thread.updateMonitor
      );
}
