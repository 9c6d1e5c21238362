import type {ProcedureSignature} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import {Timer} from '../../common/timer';
import type {Runtime} from './runtime';
import type {Sequencer} from './sequencer';
import type {StackFrame, Thread} from './thread';

export interface UtilityState {
  sequencer: Sequencer;
  thread: Thread;
  targetOverride: DrawableTarget | null;
  startedBranch: [branch: number, isLoop: boolean] | null;
  context: Record<string, any> | null;
}

/**
 * The second argument of every block function. One object serves all interpreted blocks, another the compiled scripts;
 * `init` is for the latter, whose threads have no stack frame of their own for each block.
 */
export class BlockUtility {
  /** The stage, while a sprite's thread runs blocks that the stage holds. */
  targetOverride: DrawableTarget | null = null;
  /** [branch number, is a loop] after a block function of a compiled script asked for a branch. */
  _startedBranch: [branch: number, isLoop: boolean] | null = null;
  /** Time as blocks see it: it stands still within a step. */
  readonly nowObj = {now: (): number => this.runtime.currentMSecs};
  #context: Record<string, any> | null = null;

  /** Both are set before the first block runs. */
  constructor(
    public sequencer: Sequencer = null as never,
    public thread: Thread = null as never
  ) {}

  /** Prepares the object for one block function of a compiled script. */
  init(thread: Thread, blockId: string, stackFrame: StackFrame | Record<string, any>): void {
    this.thread = thread;
    this.sequencer = (thread.target!.runtime as Runtime).sequencer;
    this.#context = stackFrame;
    this._startedBranch = null;
    if (thread.stack.length) thread.stack[0] = blockId;
  }

  get target(): DrawableTarget {
    return this.targetOverride ?? this.thread.target!;
  }

  get runtime(): Runtime {
    return this.sequencer.runtime;
  }

  /** What the running block keeps between its runs, until it is done. */
  get stackFrame(): Record<string, any> {
    if (this.#context) return this.#context;
    const frame = this.thread.peekStackFrame();
    return frame ? (frame.executionContext ??= {}) : {};
  }

  // Waiting

  stackTimerNeedsInit(): boolean {
    return !this.stackFrame.timer;
  }

  /** Milliseconds. */
  startStackTimer(duration: number): void {
    const frame = this.stackFrame;
    frame.timer = new Timer(this.nowObj);
    frame.timer.start();
    frame.duration = duration;
  }

  stackTimerFinished(): boolean {
    const {timer, duration} = this.stackFrame;
    return timer.timeElapsed() >= duration;
  }

  yield(): void {
    const {thread} = this;
    const frame = this.#context ?? thread.peekStackFrame()?.executionContext;
    thread.status = 2;
    thread.waiting = frame?.timer ?? frame?.startedThreads ?? frame?.condition ?? null;
    if (this.#context) thread.compatibilityStackFrame = this.#context;
  }

  yieldTick(): void {
    this.thread.status = 3;
  }

  // Moving the thread

  startBranch(branch: number, isLoop = false): void {
    if (this.#context) this._startedBranch = [branch, isLoop];
    else this.sequencer.stepToBranch(this.thread, branch, isLoop);
  }

  startProcedure(procedureCode: string): void {
    this.sequencer.stepToProcedure(this.thread, procedureCode);
  }

  stopAll(): void {
    this.runtime.stopAll();
  }

  stopOtherTargetThreads(): void {
    this.runtime.stopForTarget(this.target, this.thread);
  }

  stopThisScript(): void {
    this.thread.stopThisScript();
  }

  startHats(opcode: string, matchFields?: Record<string, any> | null, target?: DrawableTarget | null): Thread[] {
    const state = this.save();
    const started = this.runtime.startHats(opcode, matchFields, target);
    this.restore(state);
    return started;
  }

  /**
   * Hats run at once when they are started, also from inside a block, and use this object too. Whoever runs them saves
   * its state before and restores it after, so that the block goes on with its own thread.
   */
  save(): UtilityState {
    return {
      sequencer: this.sequencer,
      thread: this.thread,
      targetOverride: this.targetOverride,
      startedBranch: this._startedBranch,
      context: this.#context
    };
  }

  restore({sequencer, thread, targetOverride, startedBranch, context}: UtilityState): void {
    this.sequencer = sequencer;
    this.thread = thread;
    this.targetOverride = targetOverride;
    this._startedBranch = startedBranch;
    this.#context = context;
  }

  // Custom blocks

  getProcedureParamNamesIdsAndDefaults(procedureCode: string): ProcedureSignature | null {
    return this.thread.getProcedureBlocks()?.getProcedureParamNamesIdsAndDefaultsResolved(procedureCode) ?? null;
  }

  initParams(): void {
    this.thread.initParams();
  }

  pushParam(name: string, value: any): void {
    this.thread.pushParam(name, value);
  }

  getParam(name: string): any {
    return this.thread.getParam(name);
  }

  /** The answer of an input device's operation. */
  ioQuery(device: string, operation: string, args: any[] = []): any {
    return this.runtime.ioDevices[device]?.[operation]?.(...args);
  }
}
