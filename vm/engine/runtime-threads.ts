/*
 * Creates threads for scripts, lists them in `runtime.threads`, and indexes those begun by hats in
 * `threadMap`, so that a hat can find the earlier run of its script. Clicked scripts and monitors
 * are listed but kept out of that map. `startHats` collects the matching scripts, pushes or
 * restarts a thread for each, runs the hats straight away, and then removes the threads whose hat
 * refused. A stopped thread is only marked and retired here; it keeps its place in the list for
 * the moment.
 */
import type {DrawableTarget} from '../../project/drawable-target';
import {getScripts, type HatScript} from '../../project/execute-cache';
import {jsexecute, restoreGlobalState, saveGlobalState} from '../compiler/run/jsexecute';
import {blockUtility, execute, noteHatFired} from './execute';
import type {Runtime} from './runtime';
import {operations} from './runtime-operations';
import {Thread} from './thread';

export const threadOperations = operations({
  _pushThread(
    topBlockId: string,
    target: DrawableTarget,
    options?: {stackClick?: boolean; updateMonitor?: boolean}
  ): Thread {
    const thread = this.threadPool.acquire(topBlockId);
    thread.target = target;
    thread.stackClick = Boolean(options?.stackClick);
    thread.updateMonitor = Boolean(options?.updateMonitor);
    // Must be settled before the compile attempt below, as it decides which blocks the thread
    // belongs to. Monitor scripts live in their own container and are not compiled here.
    thread.blockContainer = thread.updateMonitor ? this.monitorBlocks : target.blocks;
    // A click in the palette runs the block there, for the edited target.
    if (thread.stackClick && !target.blocks.getBlock(topBlockId) && this.flyoutBlocks.getBlock(topBlockId)) {
      thread.blockContainer = this.flyoutBlocks;
    }
    thread.pushStack(topBlockId);
    this.threads.push(thread);
    enlist(this, thread);
    if (!thread.updateMonitor && this.compilerOptions.enabled) thread.tryCompile();
    return thread;
  },

  /** Starts the thread's script anew, at the same place in the list. */
  _restartThread(old: Thread): Thread {
    const thread = this.threadPool.acquire(old.topBlock);
    thread.target = old.target;
    thread.stackClick = old.stackClick;
    thread.updateMonitor = old.updateMonitor;
    thread.blockContainer = old.blockContainer;
    thread.pushStack(old.topBlock);
    const place = this.threads.indexOf(old);
    if (place >= 0) {
      // Taking over the old place keeps the order in which threads run. The old thread is marked
      // as unlisted, so `isActiveThread` denies it from now on.
      this.threads[place] = thread;
      old.inThreadList = false;
      this.threadPool.releaseLater(old);
    } else {
      this.threads.push(thread);
    }
    enlist(this, thread);
    if (old.triedToCompile && this.compilerOptions.enabled) thread.tryCompile();
    return thread;
  },

  /** It stays listed until the next step. */
  _stopThread(thread: Thread): void {
    thread.isKilled = true;
    this._threadsKilled = true;
    this.sequencer.retireThread(thread);
  },

  updateThreadMap(): void {
    // If two listed threads share an id, the later one ends up in the map, just as when `enlist`
    // adds them one by one.
    this.threadMap.clear();
    for (const thread of this.threads) if (hasMapEntry(thread)) this.threadMap.set(thread.getId(), thread);
  },

  isActiveThread(thread: Thread): boolean {
    return thread.stack.length > 0 && thread.status !== Thread.STATUS_DONE && thread.inThreadList;
  },

  isWaitingThread(thread: Thread): boolean {
    // A thread that has finished or left the list counts as waiting too, so nobody is held up by
    // it.
    return (
      thread.status === Thread.STATUS_PROMISE_WAIT ||
      thread.status === Thread.STATUS_YIELD_TICK ||
      !this.isActiveThread(thread)
    );
  },

  startHats(opcode: string, matchFields?: Record<string, any> | null, target?: DrawableTarget | null): Thread[] {
    return this.points.startHats.run(opcode, matchFields, target);
  },

  /** Stops the script when it runs, else starts it. */
  toggleScript(topBlockId: string, options: {target?: DrawableTarget | null; stackClick?: boolean} = {}): void {
    // The edited target stands in just for an omitted target; an explicit null does nothing.
    const {target = this._editingTarget, stackClick = false} = options;
    if (!target) return;
    for (const thread of this.threads) {
      if (
        thread.target !== target ||
        thread.topBlock !== topBlockId ||
        thread.status === Thread.STATUS_DONE ||
        thread.updateMonitor
      )
        continue;
      const opcode = thread.blockContainer?.getBlock(topBlockId)?.opcode ?? '';
      // A polled hat may have a thread of its own while the user clicks the script. A click
      // therefore stops a clicked run and leaves the polled one alone, and the other way round.
      if (this.getIsEdgeActivatedHat(opcode) && thread.stackClick !== stackClick) continue;
      this._stopThread(thread);
      return;
    }
    this._pushThread(topBlockId, target, {stackClick});
  },

  addMonitorScript(blockId: string, target: DrawableTarget | null | undefined): void {
    // Allows one live monitor thread for a block. The remembered object comes from a pool and may
    // serve another script by now, hence the checks of its top block and its kind.
    const last = this._monitorThreads.get(blockId);
    if (
      last &&
      last.topBlock === blockId &&
      last.updateMonitor &&
      last.inThreadList &&
      !last.isKilled &&
      last.status !== Thread.STATUS_DONE
    )
      return;
    const owner = target ?? this._editingTarget ?? this.getTargetForStage();
    if (owner) this._monitorThreads.set(blockId, this._pushThread(blockId, owner, {updateMonitor: true}));
  },

  allScriptsDo(callback: (topBlockId: string, target: DrawableTarget) => void, target?: DrawableTarget | null): void {
    // `toReversed` makes a copy, so the callback may add, remove or move targets without
    // disturbing the walk.
    for (const owner of target ? [target] : this.executableTargets.toReversed()) {
      for (const topBlockId of owner.blocks.getScripts()) callback(topBlockId, owner);
    }
  },

  allScriptsByOpcodeDo(
    opcode: string,
    callback: (script: HatScript, target: DrawableTarget) => void,
    target?: DrawableTarget | null
  ): void {
    for (const owner of target ? [target] : this.executableTargets.toReversed()) {
      for (const script of getScripts(owner.blocks, opcode)) callback(script, owner);
    }
  }
});

const hasMapEntry = (thread: Thread): boolean => !thread.stackClick && !thread.updateMonitor;

function enlist(runtime: Runtime, thread: Thread): void {
  thread.inThreadList = true;
  if (hasMapEntry(thread)) runtime.threadMap.set(thread.getId(), thread);
}

/** Starts the scripts under these hats, and lets each hat decide at once whether its script runs. */
export function startHats(
  runtime: Runtime,
  opcode: string,
  matchFields?: Record<string, any> | null,
  target?: DrawableTarget | null
): Thread[] {
  const started: Thread[] = [];
  if (!runtime.getIsHat(opcode)) return started;
  // `matches` compares strictly, so wanted values are brought to upper case first: 'space' becomes
  // 'SPACE'. This changes the caller's own object. With null or undefined the loop does nothing.
  for (const name in matchFields) matchFields[name] = String(matchFields[name]).toUpperCase();
  // Pushed threads go to the end of the list, so `dropUnfired` need not look below this index.
  const firstNew = runtime.threads.length;
  // A hat with a function of its own can decide against running; one without just starts.
  const canRefuse = runtime.getOpcodeFunction(opcode) !== undefined;
  if (target) {
    startHatsOf(runtime, target, opcode, canRefuse, matchFields, started);
  } else {
    const targets = runtime.executableTargets;
    for (let i = targets.length - 1; i >= 0; i--)
      startHatsOf(runtime, targets[i], opcode, canRefuse, matchFields, started);
  }
  if (!started.length) return started;
  runHats(runtime, started, canRefuse);
  return canRefuse ? dropUnfired(runtime, firstNew, started) : started;
}

function startHatsOf(
  runtime: Runtime,
  target: DrawableTarget,
  opcode: string,
  canRefuse: boolean,
  matchFields: Record<string, any> | null | undefined,
  started: Thread[]
): void {
  const scripts = getScripts(target.blocks, opcode);
  const {restartExistingThreads} = runtime._hats[opcode];
  for (let i = 0; i < scripts.length; i++) {
    const {blockId, fieldsOfInputs} = scripts[i];
    if (matchFields && !matches(fieldsOfInputs, matchFields)) continue;
    const running = runtime.threadMap.get(Thread.getIdFromTargetAndBlock(target, blockId));
    // Nothing can refuse here, so the old run gives way immediately.
    if (running && restartExistingThreads && !canRefuse) {
      started.push(runtime._restartThread(running));
      continue;
    }
    const isAlive = running !== undefined && running.inThreadList && running.status !== Thread.STATUS_DONE;
    // Leaves a live run alone if the hat does not restart, or if that run's own hat has yet to
    // decide. Otherwise a hat waiting for its value would gain another thread at each start.
    if (isAlive && (!restartExistingThreads || running.isHatPending)) continue;
    // This also takes over the map entry of a run that is still alive, which is why `replaces` has
    // to remember it.
    const thread = runtime._pushThread(blockId, target);
    // A hat with a condition ends the script's last run only when it fires again.
    if (isAlive) thread.replaces = running;
    started.push(thread);
  }
}

function matches(fields: Record<string, {value: string}>, wanted: Record<string, any>): boolean {
  for (const name in wanted) if (fields[name]?.value !== wanted[name]) return false;
  return true;
}

function runHats(runtime: Runtime, threads: readonly Thread[], canRefuse: boolean): void {
  const {sequencer} = runtime;
  // This may happen inside a running block, which must find its own thread afterwards.
  const state = blockUtility.save();
  saveGlobalState();
  for (const thread of threads) {
    if (thread.stack.length === 0) continue;
    // Set before the hat runs, because `dropUnfired` takes a thread that is finished and still
    // pending as refused.
    thread.isHatPending = canRefuse;
    try {
      if (!thread.isCompiled) {
        execute(sequencer, thread);
        // A hat that waits for a value runs again later.
        if (
          thread.status === Thread.STATUS_RUNNING &&
          thread.atStackTop() &&
          !thread.peekStackFrame()!.waitingReporter
        ) {
          // Steps past the hat, so that the thread goes on with the block below it instead of
          // running the hat twice.
          thread.goToNextBlock();
        }
      } else if (thread.executableHat) {
        jsexecute(thread);
        if (thread.status === Thread.STATUS_RUNNING) noteHatFired(thread);
      } else {
        // Compiled code without a separate hat function has nothing to decide here, so the thread
        // simply waits for its turn.
        thread.isHatPending = false;
      }
    } catch (error) {
      // A failure ends this one thread; the other hats still run, and the saved state below is
      // still restored.
      sequencer.endFailed(thread, error);
    }
  }
  restoreGlobalState();
  blockUtility.restore(state);
}

/** Takes the scripts whose hat decided against running from the list, so that nobody sees or counts them. */
function dropUnfired(runtime: Runtime, firstNew: number, started: Thread[]): Thread[] {
  const hasEnded = (thread: Thread): boolean => thread.isHatPending && thread.status === Thread.STATUS_DONE;
  if (!started.some(hasEnded)) return started;
  const {threads, threadMap, threadPool} = runtime;
  // Must come before the loop, which gives refused threads back to the pool, after which their
  // fields can no longer be relied on.
  const fired = started.filter(thread => !hasEnded(thread));
  // Closes the gaps in place. With 5 threads before and new ones at 5, 6 and 7, a refusal at 6
  // moves 7 down to 6 and cuts the length to 7.
  let kept = firstNew;
  for (let i = firstNew; i < threads.length; i++) {
    const thread = threads[i];
    if (!hasEnded(thread)) {
      threads[kept++] = thread;
      continue;
    }
    const id = thread.getId();
    // The earlier run gets its id back if it is still listed. Otherwise the entry goes, unless
    // another thread has taken it meanwhile.
    if (thread.replaces?.inThreadList) threadMap.set(id, thread.replaces);
    else if (threadMap.get(id) === thread) threadMap.delete(id);
    threadPool.release(thread);
  }
  // If the list has become shorter than `firstNew`, `kept` lies beyond its end, and setting the
  // length would add empty places.
  if (firstNew < threads.length) threads.length = kept;
  return fired;
}
