/*
 * Runs the project: starts and stops the frame loop, keeps the project's own time, and carries out
 * steps, green flags and stops. The frame loop's step and the green flag go through named points,
 * whose default work is `takeStep` and `startProject`. A step clears away killed threads, starts
 * hats and monitors, lets the sequencer run, and only then reports glows, run status, targets and
 * monitors. Threads live in one list that is shared with the sequencer and changed in place, with
 * a map beside it that has to agree.
 */
import {steadyTime} from '../../common/timer';
import type {DrawableTarget} from '../../project/drawable-target';
import {interpolate, setupInitialState} from './interpolation';
import {Profiler, type ProfilerFrame} from './profiler';
import type {Runtime} from './runtime';
import {operations} from './runtime-operations';
import type {Thread} from './thread';

/**
 * Looked up at the first profiled step; -1 means not yet.
 */
let stepProfilerId = -1;
let threadsProfilerId = -1;

export const runOperations = operations({
  start(): void {
    if (this.frameLoop.running) return;
    this.frameLoop.start();
    this.emit('RUNTIME_STARTED');
  },

  quit(): void {
    if (!this.frameLoop.running) return;
    this.frameLoop.stop();
    this.emit('RUNTIME_STOPPED');
  },

  stop(): void {
    this.quit();
  },

  updateCurrentMSecs(): void {
    // The lag is all the time spent on hold. Held at 1000 and released at 1500, it is 500, so at
    // 1600 the project's time is 1100.
    if (!this._isTimeHeld) this.currentMSecs = steadyTime() - this._timeLag;
  },

  /** Lets the project's time stand still, with all that waits for it. */
  holdTime(): void {
    // Must precede the flag, since the update does nothing while time is held.
    this.updateCurrentMSecs();
    this._isTimeHeld = true;
  },

  releaseTime(): void {
    // Without a hold, the time since the last update would be taken for a pause and lost.
    if (!this._isTimeHeld) return;
    this._isTimeHeld = false;
    this._timeLag = steadyTime() - this.currentMSecs;
  },

  enableProfiling(onFrame: (frame: ProfilerFrame) => void): void {
    if (Profiler.available()) this.profiler = new Profiler(onFrame);
  },

  disableProfiling(): void {
    this.profiler = null;
  },

  _step(): void {
    this.points.step.run();
  },

  _renderInterpolatedPositions(): void {
    const {frameLoop} = this;
    // The share of the step that has passed, kept from 0 to 1: with a step time of 40, 10 after
    // the last step gives 0.25, and 60 gives 1, so nothing is drawn beyond its goal.
    interpolate(this, Math.min(Math.max((frameLoop.now() - frameLoop._lastStepTime) / this.currentStepTime, 0), 1));
    this.renderer?.draw();
  },

  greenFlag(): void {
    this.points.greenFlag.run();
  },

  stopAll(): void {
    this.emit('PROJECT_STOP_ALL');
    const {sequencer, threads} = this;
    const originals: DrawableTarget[] = [];
    // The originals go into a list of their own, as clones are disposed of during the walk.
    for (const target of this.targets) {
      target.onStopAll();
      if (target.isOriginal) originals.push(target);
      else target.dispose();
    }
    this.targets = originals;
    this.formerSprites.clear();
    if (sequencer.activeThread) this._stopThread(sequencer.activeThread);
    // They do not go back to the pool: one of them may be running the block that stops everything.
    for (const thread of threads) {
      sequencer.retireThread(thread);
      thread.inThreadList = false;
    }
    // Emptied rather than replaced, so that whoever holds this array sees it empty too.
    threads.length = 0;
    this._threadsKilled = false;
    this.threadMap.clear();
    this._monitorThreads.clear();
    this.threadPool.drain();
    this.resetRunId();
  },

  stopForTarget(target: DrawableTarget, except?: Thread | null): void {
    this.emit('STOP_FOR_TARGET', target, except);
    for (const thread of this.threads) if (thread.target === target && thread !== except) this._stopThread(thread);
  },

  /** And those of a paused project, which does not run either. */
  _getMonitorThreadCount(threads: readonly Thread[]): number {
    let count = 0;
    // One test for both, so that a paused monitor is not subtracted twice.
    for (let i = 0; i < threads.length; i++) if (threads[i].updateMonitor || threads[i].parked !== null) count++;
    return count;
  },

  _emitProjectRunStatus(count: number): void {
    // Compares with the count of the step before: 0 to 2 is a start, 2 to 1 is nothing, 1 to 0 is
    // a stop.
    if (this._nonMonitorThreadCount === 0 && count > 0) this.emit('PROJECT_RUN_START');
    if (this._nonMonitorThreadCount > 0 && count === 0) this.emit('PROJECT_RUN_STOP');
    this._nonMonitorThreadCount = count;
  }
});

/** One step of the project: hats that watch something, monitors, the scripts, and what the editor is told of it. */
export function takeStep(runtime: Runtime): void {
  if (runtime.interpolationEnabled) setupInitialState(runtime);
  const {profiler} = runtime;
  if (profiler) {
    if (stepProfilerId < 0) stepProfilerId = Profiler.idByName('Runtime._step');
    profiler.start(stepProfilerId);
  }
  if (runtime._threadsKilled) removeKilled(runtime);
  // They could put on a costume, stamp it and touch something in one step, and must not wait for a picture.
  const mayRun = runtime.laterCostumes === null;
  if (mayRun)
    for (let i = 0; i < runtime._edgeActivatedHats.length; i++) runtime.startHats(runtime._edgeActivatedHats[i]);
  // Cleared before the scripts run, so that afterwards it tells whether one of them asked for a
  // redraw.
  runtime.redrawRequested = false;
  if (mayRun) runtime._pushMonitors();

  if (profiler) {
    if (threadsProfilerId < 0) threadsProfilerId = Profiler.idByName('Sequencer.stepThreads');
    profiler.start(threadsProfilerId);
  }
  runtime.emit('BEFORE_EXECUTE');
  // While costumes are awaited nothing finishes, but the rest of the step still keeps the editor
  // up to date.
  const finished = mayRun ? runtime.sequencer.stepThreads() : [];
  if (profiler) profiler.stop();
  runtime.emit('AFTER_EXECUTE');

  runtime._updateGlows(finished);
  // Threads that finished in this step are included, so a script that began and ended in it still
  // counts as a run. With 4 listed, 1 finished, 1 monitor and 1 undecided hat, the count is 3.
  runtime._emitProjectRunStatus(
    runtime.threads.length +
      finished.length -
      runtime._getMonitorThreadCount(runtime.threads) -
      runtime._getMonitorThreadCount(finished) -
      countPendingHats(runtime.threads) -
      countPendingHats(finished)
  );
  runtime._lastStepDoneThreads = finished;
  if (runtime._refreshTargets) {
    runtime.emit('TARGETS_UPDATE', false);
    runtime._refreshTargets = false;
  }
  if (runtime._monitorState.dirty) {
    // Listeners get a copy of the map, which later additions and removals do not reach.
    runtime.emit('MONITORS_UPDATE', runtime._monitorState.shallowClone());
    runtime._monitorState.dirty = false;
  }
  if (profiler) {
    profiler.stop();
    profiler.reportFrames();
  }
}

function removeKilled(runtime: Runtime): void {
  runtime._threadsKilled = false;
  const {threads} = runtime;
  let kept = 0;
  for (let i = 0; i < threads.length; i++) {
    const thread = threads[i];
    if (thread.isKilled) {
      thread.inThreadList = false;
      runtime.threadPool.release(thread);
    } else {
      // Closes the gaps and keeps the order: a, a killed b, and c become a and c, with `kept` at
      // 2.
      threads[kept++] = thread;
    }
  }
  // Nothing was removed, so the map still agrees with the list.
  if (kept === threads.length) return;
  threads.length = kept;
  runtime.updateThreadMap();
}

/** Scripts whose hat has not decided yet, or decided against running, are not running. Paused ones are counted before. */
function countPendingHats(threads: readonly Thread[]): number {
  let count = 0;
  for (let i = 0; i < threads.length; i++) if (threads[i].isHatPending && threads[i].parked === null) count++;
  return count;
}

export function startProject(runtime: Runtime): void {
  runtime.stopAll();
  runtime.emit('PROJECT_START');
  runtime.updateCurrentMSecs();
  runtime.ioDevices.clock.resetProjectTimer();
  // Two loops, so that no target handles the flag while another still holds edge values of the
  // last run.
  for (const target of runtime.targets) target.clearEdgeActivatedValues();
  for (const target of runtime.targets) target.onGreenFlag();
  runtime.startHats('event_whenflagclicked');
}
