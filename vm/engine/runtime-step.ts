/*
 * Carries out a step and manages the threads it works on: creating, restarting, toggling and
 * removing them. Hats are the intricate part: `startHats` lists a thread for each matching script,
 * runs the hats at once, and takes away those that refused. The thread list gives the order of
 * running, while the map finds the script started by a hat from its target and block. Both have to
 * change together, and `inThreadList` tells holders of an old reference whether the thread still
 * counts. Since threads are pooled, such a reference may also belong to another script by now.
 */
import type {DrawableTarget} from '../../project/drawable-target';
import {getScripts} from '../../project/execute-cache';
import {jsexecute, restoreGlobalState, saveGlobalState} from '../compiler/run/jsexecute';
import {blockUtility, execute, noteHatFired} from './execute';
import {setupInitialState} from './interpolation';
import {Profiler} from './profiler';
import type {Runtime} from './runtime';
import {Thread} from './thread';

let stepProfilerId = -1;
let threadsProfilerId = -1;

/** One step of the project: hats that watch something, monitors, the scripts, and what the editor is told of it. */
export function step(runtime: Runtime): void {
  if (runtime.interpolationEnabled) setupInitialState(runtime);
  const {profiler} = runtime;
  if (profiler) {
    if (stepProfilerId < 0) stepProfilerId = Profiler.idByName('Runtime._step');
    profiler.start(stepProfilerId);
  }
  // Done before hats start, so that they do not find a killed thread in the map and take its
  // script for running.
  if (runtime._threadsKilled) removeKilled(runtime);
  for (let i = 0; i < runtime._edgeActivatedHats.length; i++) runtime.startHats(runtime._edgeActivatedHats[i]);
  // What the hats above asked for is dropped here; only requests from this point on remain.
  runtime.redrawRequested = false;
  runtime._pushMonitors();

  if (profiler) {
    if (threadsProfilerId < 0) threadsProfilerId = Profiler.idByName('Sequencer.stepThreads');
    profiler.start(threadsProfilerId);
  }
  runtime.emit('BEFORE_EXECUTE');
  const finished = runtime.sequencer.stepThreads();
  if (profiler) profiler.stop();
  runtime.emit('AFTER_EXECUTE');

  runtime._updateGlows(finished);
  // Leaves out monitors, paused threads and undecided hats, but includes what finished in this
  // step. Otherwise a script that lasts for one step would never show as running.
  runtime._emitProjectRunStatus(runtime.threads.length + finished.length - runtime._getMonitorThreadCount(runtime.threads) -
    runtime._getMonitorThreadCount(finished) - countPendingHats(runtime.threads) - countPendingHats(finished));
  runtime._lastStepDoneThreads = finished;
  if (runtime._refreshTargets) {
    runtime.emit('TARGETS_UPDATE', false);
    runtime._refreshTargets = false;
  }
  if (runtime._monitorState.dirty) {
    runtime.emit('MONITORS_UPDATE', runtime._monitorState.shallowClone());
    runtime._monitorState.dirty = false;
  }
  if (profiler) {
    profiler.stop();
    profiler.reportFrames();
  }
}

function removeKilled(runtime: Runtime): void {
  // Cleared before the walk, so a kill that happens later sets it anew for the next step.
  runtime._threadsKilled = false;
  const {threads} = runtime;
  let kept = 0;
  for (let i = 0; i < threads.length; i++) {
    const thread = threads[i];
    if (thread.isKilled) {
      // `replaces` and the map of monitor threads may still point to this thread, and their users
      // check this flag.
      thread.inThreadList = false;
      runtime.threadPool.release(thread);
    } else {
      threads[kept++] = thread;
    }
  }
  if (kept === threads.length) return;
  threads.length = kept;
  runtime.updateThreadMap();
}

/** Scripts whose hat has not decided yet, or decided against running, are not running. */
function countPendingHats(threads: readonly Thread[]): number {
  let count = 0;
  for (let i = 0; i < threads.length; i++) if (threads[i].isHatPending) count++;
  return count;
}

/**
 * Threads from clicks and monitors stay out of the map, so a hat neither restarts them nor is held
 * back by them.
 */
const hasMapEntry = (thread: Thread): boolean => !thread.stackClick && !thread.updateMonitor;

export function updateThreadMap(runtime: Runtime): void {
  runtime.threadMap.clear();
  // Built in list order, so of two threads with one id the later is found.
  for (const thread of runtime.threads) if (hasMapEntry(thread)) runtime.threadMap.set(thread.getId(), thread);
}

export function pushThread(runtime: Runtime, topBlockId: string, target: DrawableTarget,
  options?: {stackClick?: boolean; updateMonitor?: boolean}): Thread {
  const thread = runtime.threadPool.acquire(topBlockId);
  thread.target = target;
  thread.stackClick = Boolean(options?.stackClick);
  thread.updateMonitor = Boolean(options?.updateMonitor);
  // Monitored blocks live in a container of their own, though the thread still runs for the given
  // target.
  thread.blockContainer = thread.updateMonitor ? runtime.monitorBlocks : target.blocks;
  // A click in the palette runs the block there, for the edited target.
  if (thread.stackClick && !target.blocks.getBlock(topBlockId) && runtime.flyoutBlocks.getBlock(topBlockId)) {
    thread.blockContainer = runtime.flyoutBlocks;
  }
  thread.pushStack(topBlockId);
  runtime.threads.push(thread);
  enlist(runtime, thread);
  // Comes last, when target, container and stack are set. Monitor threads are not compiled here.
  if (!thread.updateMonitor && runtime.compilerOptions.enabled) thread.tryCompile();
  return thread;
}

/** Starts the thread's script anew, at the same place in the list. */
export function restartThread(runtime: Runtime, old: Thread): Thread {
  const thread = runtime.threadPool.acquire(old.topBlock);
  thread.target = old.target;
  thread.stackClick = old.stackClick;
  thread.updateMonitor = old.updateMonitor;
  thread.blockContainer = old.blockContainer;
  thread.pushStack(old.topBlock);
  // Taking over the old place keeps the order in which scripts run: a, old, c becomes a, new, c.
  const place = runtime.threads.indexOf(old);
  if (place >= 0) {
    runtime.threads[place] = thread;
    old.inThreadList = false;
    // The restart may come from a block of the old thread itself, so that thread must not be
    // handed out again at once.
    runtime.threadPool.releaseLater(old);
  } else {
    runtime.threads.push(thread);
  }
  enlist(runtime, thread);
  // Follows the old thread, so that a script which was not to be compiled is not compiled through
  // a restart.
  if (old.triedToCompile && runtime.compilerOptions.enabled) thread.tryCompile();
  return thread;
}

function enlist(runtime: Runtime, thread: Thread): void {
  thread.inThreadList = true;
  // Overwrites an earlier entry with the same id; `dropUnfired` puts it back if the new thread's
  // hat refuses.
  if (hasMapEntry(thread)) runtime.threadMap.set(thread.getId(), thread);
}

/** Starts the scripts under these hats, and lets each hat decide at once whether its script runs. */
export function startHats(runtime: Runtime, opcode: string, matchFields?: Record<string, any> | null,
  target?: DrawableTarget | null): Thread[] {
  const started: Thread[] = [];
  if (!runtime.getIsHat(opcode)) return started;
  // Changes the caller's object. The comparison in `matches` is exact, so the wanted values need
  // one form; without fields the loop does nothing.
  for (const name in matchFields) matchFields[name] = String(matchFields[name]).toUpperCase();
  // What stands from this index on was added during this call, and only there does `dropUnfired`
  // look.
  const firstNew = runtime.threads.length;
  // A hat with a function of its own has a condition to test; one without always lets its script
  // run.
  const canRefuse = runtime.getOpcodeFunction(opcode) !== undefined;
  if (target) {
    startHatsOf(runtime, target, opcode, canRefuse, matchFields, started);
  } else {
    const targets = runtime.executableTargets;
    // Goes from the last target to the first, so scripts of later targets come earlier in the
    // thread list.
    for (let i = targets.length - 1; i >= 0; i--) startHatsOf(runtime, targets[i], opcode, canRefuse, matchFields, started);
  }
  if (!started.length) return started;
  // Runs only after all threads are listed, so the hats of one event do not change which scripts
  // are picked for it.
  runHats(runtime, started, canRefuse);
  return canRefuse ? dropUnfired(runtime, firstNew, started) : started;
}

function startHatsOf(runtime: Runtime, target: DrawableTarget, opcode: string, canRefuse: boolean,
  matchFields: Record<string, any> | null | undefined, started: Thread[]): void {
  const scripts = getScripts(target.blocks, opcode);
  const {restartExistingThreads} = runtime._hats[opcode];
  for (let i = 0; i < scripts.length; i++) {
    const {blockId, fieldsOfInputs} = scripts[i];
    if (matchFields && !matches(fieldsOfInputs, matchFields)) continue;
    const running = runtime.threadMap.get(Thread.getIdFromTargetAndBlock(target, blockId));
    // With no condition to wait for, the running script is replaced on the spot.
    if (running && restartExistingThreads && !canRefuse) {
      started.push(runtime._restartThread(running));
      continue;
    }
    // The map can still hold a thread that has ended or left the list; such a one does not hinder
    // a new start.
    const isAlive = running !== undefined && running.inThreadList && running.status !== Thread.STATUS_DONE;
    // A running script is left alone if its hat does not restart it, or if its own hat is still
    // undecided, which would otherwise pile up checks.
    if (isAlive && (!restartExistingThreads || running.isHatPending)) continue;
    // For a hat that may refuse, the new thread stands beside the running one and takes over its
    // map entry for now.
    const thread = runtime._pushThread(blockId, target);
    // A hat with a condition ends the script's last run only when it fires again.
    if (isAlive) thread.replaces = running;
    started.push(thread);
  }
}

function matches(fields: Record<string, {value: string}>, wanted: Record<string, any>): boolean {
  // A field that the hat lacks gives undefined and so does not match.
  for (const name in wanted) if (fields[name]?.value !== wanted[name]) return false;
  return true;
}

function runHats(runtime: Runtime, threads: readonly Thread[], canRefuse: boolean): void {
  const {sequencer} = runtime;
  // This may happen inside a running block, which must find its own thread afterwards.
  const state = blockUtility.save();
  // Paired with the restore after the loop. Errors are caught for each thread inside, so a failing
  // hat does not keep the state from being restored.
  saveGlobalState();
  for (const thread of threads) {
    if (thread.stack.length === 0) continue;
    // A hat that refuses ends with this still set, which is how `dropUnfired` recognizes it.
    thread.isHatPending = canRefuse;
    try {
      if (!thread.isCompiled) {
        execute(sequencer, thread);
        // A hat that waits for a value runs again later.
        if (thread.status === Thread.STATUS_RUNNING && thread.atStackTop() && !thread.peekStackFrame()!.waitingReporter) {
          // The hat let the script through, so the thread moves on to the first block below it.
          thread.goToNextBlock();
        }
      } else if (thread.executableHat) {
        jsexecute(thread);
        // Still running after its hat means that the condition held.
        if (thread.status === Thread.STATUS_RUNNING) noteHatFired(thread);
      } else {
        // There is no hat code to ask, so the script counts as running right away.
        thread.isHatPending = false;
      }
    } catch (error) {
      // Ends this thread only; the other hats still get their turn.
      sequencer.endFailed(thread, error);
    }
  }
  restoreGlobalState();
  blockUtility.restore(state);
}

/** Takes the scripts whose hat decided against running from the list, so that nobody sees or counts them. */
function dropUnfired(runtime: Runtime, firstNew: number, started: Thread[]): Thread[] {
  // A hat that waits for a value is pending but not done, and therefore stays.
  const hasEnded = (thread: Thread): boolean => thread.isHatPending && thread.status === Thread.STATUS_DONE;
  if (!started.some(hasEnded)) return started;
  const {threads, threadMap, threadPool} = runtime;
  const fired = started.filter(thread => !hasEnded(thread));
  let kept = firstNew;
  for (let i = firstNew; i < threads.length; i++) {
    const thread = threads[i];
    if (!hasEnded(thread)) {
      // With `firstNew` at 3 and x, a refused y, and z behind it, x stays at 3, z moves to 4 and
      // the length becomes 5.
      threads[kept++] = thread;
      continue;
    }
    const id = thread.getId();
    // The earlier run goes on, so the map must lead to it again. Without one, the entry is deleted
    // only if it is this thread's own.
    if (thread.replaces?.inThreadList) threadMap.set(id, thread.replaces);
    else if (threadMap.get(id) === thread) threadMap.delete(id);
    threadPool.release(thread);
  }
  // A hat's code may have emptied the list meanwhile. Setting the length to `firstNew` would then
  // lengthen the array with holes.
  if (firstNew < threads.length) threads.length = kept;
  return fired;
}

/** Stops the script when it runs, else starts it. */
export function toggleScript(runtime: Runtime, topBlockId: string, {target = runtime._editingTarget, stackClick = false}:
  {target?: DrawableTarget | null; stackClick?: boolean}): void {
  if (!target) return;
  for (const thread of runtime.threads) {
    if (thread.target !== target || thread.topBlock !== topBlockId || thread.status === Thread.STATUS_DONE ||
      thread.updateMonitor) continue;
    const opcode = thread.blockContainer?.getBlock(topBlockId)?.opcode ?? '';
    // For hats that watch something, a click stops only a run begun by a click, and not the run
    // that the hat began itself.
    if (runtime.getIsEdgeActivatedHat(opcode) && thread.stackClick !== stackClick) continue;
    runtime._stopThread(thread);
    // Only the first match is stopped, and nothing is started in that case.
    return;
  }
  runtime._pushThread(topBlockId, target, {stackClick});
}

export function addMonitorScript(runtime: Runtime, blockId: string, target: DrawableTarget | null | undefined): void {
  const last = runtime._monitorThreads.get(blockId);
  // While the last reading is under way no second one starts, so a slow reporter does not pile up
  // threads. The block and the monitor flag are checked again because the pooled thread may serve
  // another script by now.
  if (last && last.topBlock === blockId && last.updateMonitor && last.inThreadList && !last.isKilled &&
    last.status !== Thread.STATUS_DONE) return;
  // Falls back to the edited target, then to the stage; with none of them, nothing is started.
  const owner = target ?? runtime._editingTarget ?? runtime.getTargetForStage();
  if (owner) runtime._monitorThreads.set(blockId, runtime._pushThread(blockId, owner, {updateMonitor: true}));
}

export function greenFlag(runtime: Runtime): void {
  // Clones and old threads have to be gone before the flag's scripts start, or they would take
  // part in the new run.
  runtime.stopAll();
  runtime.emit('PROJECT_START');
  runtime.updateCurrentMSecs();
  runtime.ioDevices.clock.resetProjectTimer();
  for (const target of runtime.targets) target.clearEdgeActivatedValues();
  // Begins only after every target has lost its old edge values.
  for (const target of runtime.targets) target.onGreenFlag();
  runtime.startHats('event_whenflagclicked');
}

export function stopAll(runtime: Runtime): void {
  runtime.emit('PROJECT_STOP_ALL');
  const {sequencer, threads} = runtime;
  const originals: DrawableTarget[] = [];
  for (const target of runtime.targets) {
    target.onStopAll();
    if (target.isOriginal) originals.push(target);
    else target.dispose();
  }
  // Replaced after the walk, so the loop above runs over an unchanged list of its own unless a
  // target alters it.
  runtime.targets = originals;
  if (sequencer.activeThread) runtime._stopThread(sequencer.activeThread);
  // They do not go back to the pool: one of them may be running the block that stops everything.
  for (const thread of threads) {
    sequencer.retireThread(thread);
    thread.inThreadList = false;
  }
  threads.length = 0;
  // No killed threads are left to clear away, so the next step need not look for them.
  runtime._threadsKilled = false;
  // Both maps must be emptied with the list, or a hat or monitor would find threads of the former
  // run.
  runtime.threadMap.clear();
  runtime._monitorThreads.clear();
  runtime.threadPool.drain();
  runtime.resetRunId();
}
