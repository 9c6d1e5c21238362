import {vmLog} from '../../common/logger';
import {Timer} from '../../common/timer';
import {jsexecute} from '../compiler/run/jsexecute';
import {noteTooDeep} from './compile-cache';
import {execute, noteHatFired} from './execute';
import {Profiler} from './profiler';
import type {Runtime} from './runtime';
import {Thread} from './thread';

/** How much of a step's time scripts may take; the rest is for drawing. */
const SHARE_OF_STEP = 0.75;

/** Turns of new threads, or blocks of one turn, between two looks at whether the pass goes on for too long. */
const STEPS_PER_TIME_CHECK = 1000;

/** Of an interpreted thread's stack: a call takes one, or two. */
const MOST_ENTRIES = 1_000_000;

let threadsProfilerId = -1;
let threadProfilerId = -1;
let executeProfilerId = -1;

/** Steps the threads within a step's time budget. */
export class Sequencer {
  /** Milliseconds that a script without screen refresh may run on end. */
  static readonly WARP_TIME = 500;
  /** Most passes between two readings of the clock. */
  static readonly MAX_ITERATIONS_PER_TIME_CHECK = 512;

  timer = new Timer();
  activeThread: Thread | null = null;
  /** The threads that ended in the last step. They keep their fields until the next one. */
  readonly #finished: Thread[] = [];

  constructor(public runtime: Runtime) {}

  /** Runs the threads for one step and answers those that ended, in a list that the next step uses again. */
  stepThreads(): Thread[] {
    const {runtime} = this;
    const finished = this.#finished;
    runtime.threadPool.settle();
    for (let i = 0; i < finished.length; i++) runtime.threadPool.release(finished[i]);
    finished.length = 0;

    const budget = SHARE_OF_STEP * runtime.currentStepTime;
    runtime.updateCurrentMSecs();
    this.timer.start();
    if (runtime.currentStepTime === 0) return finished;

    let running = Infinity;
    let isFirstPass = true;
    let passesToCheck = 1;
    let passes = 0;
    let lastCheck = 0;
    while (runtime.threads.length > 0 && running > 0 && (runtime.turboMode || !runtime.redrawRequested)) {
      running = this.pass(isFirstPass, finished);
      isFirstPass = false;
      passes++;
      if (--passesToCheck > 0) continue;

      const elapsed = this.timer.timeElapsed();
      if (elapsed >= budget) break;
      const since = elapsed - lastCheck;
      // The next look comes after about a quarter of what is left.
      passesToCheck = since > 0 ? Math.floor((budget - elapsed) / ((4 * since) / passes)) : 2 * passes;
      passesToCheck = Math.min(Math.max(passesToCheck, 1), Sequencer.MAX_ITERATIONS_PER_TIME_CHECK);
      lastCheck = elapsed;
      passes = 0;
    }
    this.activeThread = null;
    return finished;
  }

  /** Gives each thread a turn and answers how many want another one. */
  private pass(isFirst: boolean, finished: Thread[]): number {
    const {runtime} = this;
    const {profiler} = runtime;
    if (profiler) {
      if (threadsProfilerId < 0) {
        threadsProfilerId = Profiler.idByName('Sequencer.stepThreads#inner');
        threadProfilerId = Profiler.idByName('Sequencer.stepThread');
      }
      profiler.start(threadsProfilerId);
    }
    let running = 0;
    let hasWorked = false;
    let hasStopped = false;
    const due = runtime.threads.length;
    // Threads that start during the pass have their turn in it, so the length is read anew each time. Clones that make
    // clones without end would keep the pass from ending; only such newcomers can be put off.
    for (let i = 0; i < runtime.threads.length; i++) {
      if (i > due && (i - due) % STEPS_PER_TIME_CHECK === 0 && this.timer.timeElapsed() > Sequencer.WARP_TIME) break;
      const thread = runtime.threads[i];
      if (hasEnded(thread)) {
        hasStopped = true;
        continue;
      }
      if (thread.status === Thread.STATUS_YIELD_TICK && isFirst) thread.status = Thread.STATUS_RUNNING;
      if (thread.status === Thread.STATUS_RUNNING || thread.status === Thread.STATUS_YIELD) {
        if (profiler) profiler.increment(threadProfilerId);
        this.takeTurn(thread);
        // Monitors only look.
        hasWorked ||= !thread.onlyWaits && !thread.updateMonitor;
      }
      if (thread.status === Thread.STATUS_RUNNING) running++;
      if (hasEnded(thread)) hasStopped = true;
    }
    this.activeThread = null;
    if (hasStopped) this.removeStopped(finished);
    if (profiler) profiler.stop();
    // Time stands still within a step, so nothing comes of more passes when every script has only waited.
    return hasWorked ? running : 0;
  }

  private removeStopped(finished: Thread[]): void {
    const {threads, threadMap} = this.runtime;
    let kept = 0;
    for (let i = 0; i < threads.length; i++) {
      const thread = threads[i];
      if (!hasEnded(thread)) {
        threads[kept++] = thread;
        continue;
      }
      thread.inThreadList = false;
      if (!thread.stackClick && !thread.updateMonitor) {
        const id = thread.getId();
        if (threadMap.get(id) === thread) threadMap.delete(id);
      }
      finished.push(thread);
    }
    threads.length = kept;
  }

  /** A script that fails ends alone: the step goes on with the others. */
  takeTurn(thread: Thread): void {
    const {waiting} = thread;
    thread.waiting = null;
    thread.compatibilityStackFrame = null;
    this.activeThread = thread;
    try {
      this.stepThread(thread);
    } catch (error) {
      this.endFailed(thread, error);
    }
    // A compiled hat that fired yields before the script's first block.
    if (thread.isHatPending && thread.isCompiled && thread.status === Thread.STATUS_RUNNING) noteHatFired(thread);
    thread.warpTimer = null;
    thread.onlyWaits = waiting !== null && thread.waiting === waiting;
  }

  /**
   * Runs the next block of an interpreted thread alone, for those who look at each. Answers whether the thread's turn
   * would go on with another one.
   */
  stepBlock(thread: Thread): boolean {
    if (thread.status === Thread.STATUS_DONE || thread.isCompiled) return false;
    if (thread.peekStack() === null) thread.popStack();
    const blockId = thread.peekStack();
    if (blockId === null) {
      thread.status = Thread.STATUS_DONE;
      return false;
    }
    const depth = thread.stack.length;
    thread.status = Thread.STATUS_RUNNING;
    this.activeThread = thread;
    try {
      execute(this, thread);
    } catch (error) {
      this.endFailed(thread, error);
    }
    this.activeThread = null;
    thread.blockGlowInFrame = blockId;
    if ((thread.status as number) !== Thread.STATUS_RUNNING) return false;
    if (thread.stack.length === depth && thread.peekStack() === blockId && !thread.peekStackFrame()!.waitingReporter) {
      thread.goToNextBlock();
    }
    while (thread.peekStack() === null) {
      thread.popStack();
      const frame = thread.peekStackFrame();
      if (!frame) {
        thread.status = Thread.STATUS_DONE;
        return false;
      }
      if (frame.isLoop) return frame.warpMode;
      if (frame.waitingReporter) return false;
      thread.goToNextBlock();
    }
    return true;
  }

  endFailed(thread: Thread, error: unknown): void {
    const {target, topBlock} = thread;
    if (thread.isCompiled && /call stack|recursion/.test(String(error))) noteTooDeep(thread);
    vmLog.error(`A script of ${target?.getName() ?? 'a removed sprite'} failed:`, error);
    this.retireThread(thread);
    this.runtime.emit('SCRIPT_ERROR', target, error, topBlock);
  }

  /** Runs one thread until it yields, waits or ends. */
  stepThread(thread: Thread): void {
    if (thread.isCompiled) {
      jsexecute(thread);
      return;
    }
    if (thread.peekStack() === null) {
      thread.popStack();
      if (thread.stack.length === 0) {
        thread.status = Thread.STATUS_DONE;
        return;
      }
    }
    const {profiler} = this.runtime;
    let blocks = 0;
    for (let blockId = thread.peekStack(); blockId !== null; blockId = thread.peekStack()) {
      // In damaged projects a stack can lead back to itself.
      if (++blocks % STEPS_PER_TIME_CHECK === 0 && this.timer.timeElapsed() > Sequencer.WARP_TIME) return;
      const depth = thread.stack.length;
      let isWarp = thread.peekStackFrame()!.warpMode;
      if (isWarp && !thread.warpTimer) {
        thread.warpTimer = new Timer();
        thread.warpTimer.start();
      }
      if (profiler) {
        if (executeProfilerId < 0) executeProfilerId = Profiler.idByName('execute');
        profiler.increment(executeProfilerId);
      }
      if (thread.target === null) this.retireThread(thread);
      else execute(this, thread);
      // The debugger counts on this coming before anybody looks at the status.
      thread.blockGlowInFrame = blockId;

      switch (thread.status as number) {
        case Thread.STATUS_YIELD:
          thread.status = Thread.STATUS_RUNNING;
          if (isWarp && this.hasWarpTime(thread) && !needsOthers(thread.peekStackFrame()?.executionContext)) continue;
          return;
        case Thread.STATUS_PROMISE_WAIT:
        case Thread.STATUS_YIELD_TICK:
        case Thread.STATUS_DONE:
          return;
        default:
      }
      if (
        thread.stack.length === depth &&
        thread.peekStack() === blockId &&
        !thread.peekStackFrame()!.waitingReporter
      ) {
        thread.goToNextBlock();
      }
      while (thread.peekStack() === null) {
        thread.popStack();
        if (thread.stack.length === 0) {
          thread.status = Thread.STATUS_DONE;
          return;
        }
        const frame = thread.peekStackFrame()!;
        isWarp = frame.warpMode;
        // A loop whose condition has called a custom block has not come to the end of a round.
        if (frame.waitingReporter) break;
        if (frame.isLoop) {
          if (isWarp && this.hasWarpTime(thread)) break;
          return;
        }
        thread.goToNextBlock();
      }
    }
  }

  private hasWarpTime(thread: Thread): boolean {
    return !thread.warpTimer || thread.warpTimer.timeElapsed() <= Sequencer.WARP_TIME;
  }

  /** Puts the thread at the start of a branch of the block that it runs. */
  stepToBranch(thread: Thread, branch: number, isLoop: boolean): void {
    const blockId = thread.peekStack();
    if (blockId === null) return;
    const first = thread.getBlocksForId(blockId)?.getBranch(blockId, branch || 1) ?? null;
    thread.peekStackFrame()!.isLoop = isLoop;
    thread.pushStack(first);
  }

  /** Puts the thread at the start of a custom block. */
  stepToProcedure(thread: Thread, procedureCode: string): void {
    const found = thread.getProcedureBlocks()?.getProcedureDefinitionResolved(procedureCode);
    if (!found) return;
    const wasWarp = thread.peekStackFrame()!.warpMode;
    const isWarp = wasWarp || found.blocks.getProcedureWarp(found.definition);
    // An endless recursion would fill the memory, and take everything along.
    if (thread.stack.length > MOST_ENTRIES) throw new RangeError('Maximum call stack size exceeded');
    // Asked before the call is on the stack, and not in vain: the stack may be deep.
    if (wasWarp ? !this.hasWarpTime(thread) : !isWarp && thread.isRecursiveCall(procedureCode))
      thread.status = Thread.STATUS_YIELD;
    if (!isWarp) thread.foldLastCall();
    thread.pushStack(found.definition);
    const frame = thread.peekStackFrame()!;
    frame.blocks = found.blocks;
    frame.warpMode = isWarp;
  }

  /** Ends a thread at once. */
  retireThread(thread: Thread): void {
    thread.clearStack();
    thread.requestScriptGlowInFrame = false;
    thread.status = Thread.STATUS_DONE;
    if (thread.isCompiled) {
      thread.procedures = null;
      thread.generator = null;
    }
  }
}

/** Time passes and other scripts go on only when the thread's turn has ended. A wait of no time is over already. */
function needsOthers(frame: Record<string, any> | null | undefined): boolean {
  return Boolean(frame && (frame.startedThreads || (frame.timer && frame.duration > 0)));
}

function hasEnded(thread: Thread): boolean {
  return thread.stack.length === 0 || thread.status === Thread.STATUS_DONE;
}
