import type {Timer} from '../../common/timer';
import type {BlockContainer} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import {compileFor} from './compile-cache';

/** One entry of a thread's stack. */
export class StackFrame {
  /** Runs without screen refresh. */
  warpMode = false;
  /** The block repeats the branch above it. */
  isLoop = false;
  /** The operation being run. */
  op: any = null;
  /** The block waits for a custom reporter. */
  waitingReporter = false;
  /** Id of the operation at which the block stopped, with the values of those before it. */
  reporting: string | null = null;
  reported: Array<{opCached: string; inputValue: any}> | null = null;
  /** The arguments of the custom block that the frame's block called. */
  params: Record<string, any> | null = null;
  /** What a running block keeps between its runs. */
  executionContext: Record<string, any> | null = null;
  /** Where the frame's blocks are: a sprite's thread can run custom blocks of the stage. */
  blocks: BlockContainer | null = null;

  /** For the next block of the same stack. */
  reuse(): void {
    this.isLoop = false;
    this.op = null;
    this.waitingReporter = false;
    this.reporting = null;
    this.reported = null;
    this.params = null;
    this.executionContext = null;
  }
}

/** Frames that no thread uses. */
const freeFrames: StackFrame[] = [];
const MOST_FREE_FRAMES = 1000;

export type ThreadStatus = 0 | 1 | 2 | 3 | 4;
type Procedures = Record<string, (...args: any[]) => any>;
/** Most scripts call no custom block. */
const noProcedures: Procedures = Object.freeze(Object.create(null));

/** One running script. */
export class Thread {
  static readonly STATUS_RUNNING = 0;
  /** Waits for a promise. */
  static readonly STATUS_PROMISE_WAIT = 1;
  static readonly STATUS_YIELD = 2;
  /** Waits for the next step. */
  static readonly STATUS_YIELD_TICK = 3;
  static readonly STATUS_DONE = 4;

  static getIdFromTargetAndBlock(target: DrawableTarget, topBlockId: string): string {
    return `${target.id}&${topBlockId}`;
  }

  /**
   * Grows each time the pool takes this object back. Whoever goes on later (a promise, a wait) remembers the number and
   * compares it first: the same object may run another script by then.
   */
  acquisition = 0;
  target: DrawableTarget | null = null;
  blockContainer: BlockContainer | null = null;
  /** Ids of the blocks being run, the innermost last. An entry is null at the end of a stack of blocks. */
  stack: Array<string | null> = [];
  stackFrames: StackFrame[] = [];
  status: ThreadStatus = Thread.STATUS_RUNNING;
  isKilled = false;
  inThreadList = false;
  stackClick = false;
  updateMonitor = false;
  /** The script's hat has not yet decided whether the script runs; until then it does not count as running. */
  isHatPending = false;
  /** The script that this one ends when its hat fires. */
  replaces: Thread | null = null;
  /** What the script waits for at the end of its turn, an object for each wait: time, other scripts, a condition. */
  waiting: object | null = null;
  /** It did nothing else in its last turn. */
  onlyWaits = false;
  /** While the project is paused: the status to which the thread goes back. */
  parked: ThreadStatus | null = null;
  requestScriptGlowInFrame = false;
  blockGlowInFrame: string | null = null;
  /** A value that arrived later, for the operation that waits for it; null while there is none. */
  justReported: any = null;
  warpTimer: Timer | null = null;
  _fromPool = false;
  triedToCompile = false;
  isCompiled = false;
  /** The compiled entry script; one `next` runs it to its next yield or its end. */
  generator: Iterator<unknown> | null = null;
  /** Variant key ("W" or "Z" and the procedure's code) to the function that compiled code calls for it. */
  procedures: Procedures | null = null;
  executableHat = false;
  /** Where compiled waits keep their stopwatch. */
  timer: Timer | null = null;
  /** What an interpreted block that has yielded keeps, in a compiled script. */
  compatibilityStackFrame: Record<string, any> | null = null;

  constructor(public topBlock: string) {}

  getId(): string {
    return Thread.getIdFromTargetAndBlock(this.target!, this.topBlock);
  }

  peekStack(): string | null {
    const {stack} = this;
    return stack.length > 0 ? stack[stack.length - 1] : null;
  }

  peekStackFrame(): StackFrame | null {
    const {stackFrames} = this;
    return stackFrames.length > 0 ? stackFrames[stackFrames.length - 1] : null;
  }

  peekParentStackFrame(): StackFrame | null {
    const {stackFrames} = this;
    return stackFrames.length > 1 ? stackFrames[stackFrames.length - 2] : null;
  }

  popStack(): string | null | undefined {
    const frame = this.stackFrames.pop();
    if (frame) releaseFrame(frame);
    return this.stack.pop();
  }

  /** Adds an entry that goes on in the mode and among the blocks of the one below. */
  pushStack(blockId: string | null): void {
    const below = this.peekStackFrame();
    const frame = freeFrames.pop() ?? new StackFrame();
    frame.warpMode = below ? below.warpMode : false;
    frame.blocks = below ? below.blocks : this.blockContainer;
    this.stack.push(blockId);
    this.stackFrames.push(frame);
  }

  clearStack(): void {
    while (this.stackFrames.length) releaseFrame(this.stackFrames.pop()!);
    this.stack.length = 0;
  }

  goToNextBlock(): void {
    const top = this.stack.length - 1;
    if (top < 0) return;
    const id = this.stack[top];
    this.stack[top] = id === null ? null : (this.getBlocksForId(id)?.getNextBlock(id) ?? null);
    this.stackFrames[top].reuse();
  }

  /** The container that holds a block of the running stack. */
  getBlocksForId(blockId: string | null | undefined): BlockContainer | null {
    if (!blockId) return null;
    const current = this.peekStackFrame()?.blocks ?? this.blockContainer;
    if (current?.getBlock(blockId)) return current;
    if (this.blockContainer?.getBlock(blockId)) return this.blockContainer;
    const runtime = this.target?.runtime;
    const stage = runtime?.getTargetForStage()?.blocks;
    if (stage?.getBlock(blockId)) return stage;
    return runtime?.flyoutBlocks.getBlock(blockId) ? runtime.flyoutBlocks : null;
  }

  /** Where the running block's calls find their custom blocks: those of the stage know only the stage's. */
  getProcedureBlocks(): BlockContainer | null {
    const stage = this.target?.runtime.getTargetForStage()?.blocks;
    return stage && this.peekStackFrame()?.blocks === stage ? stage : (this.target?.blocks ?? null);
  }

  /** Whether the custom block already runs further down the stack. */
  isRecursiveCall(procedureCode: string | undefined, top = this.stackFrames.length - 1): boolean {
    for (let i = top - 1; i >= 0; i--) {
      const {op} = this.stackFrames[i];
      if (op?.opcode === 'procedures_call' && op.mutation?.proccode === procedureCode) return true;
    }
    return false;
  }

  /**
   * Custom blocks that call themselves or each other at their ends may be a game's endless loop: the call that runs now
   * then takes the place of the same one around it, of which nothing is left to do.
   */
  foldLastCall(): void {
    const {stack, stackFrames} = this;
    const top = stack.length - 1;
    const call = stackFrames[top];
    const between: Array<string | undefined> = [];
    for (let i = top; i > 0; i--) {
      const id = stack[i];
      const {isLoop, waitingReporter} = stackFrames[i];
      if (isLoop || waitingReporter || (id && this.getBlocksForId(id)?.getNextBlock(id))) return;
      const around = stackFrames[i - 1];
      if (around.op?.opcode !== 'procedures_call') continue;
      if (around.waitingReporter) return;
      const code = around.op.mutation?.proccode;
      if (code !== call.op?.mutation?.proccode) {
        between.push(code);
        continue;
      }
      // Their next calls are still recursive ones.
      if (!between.every(other => this.isRecursiveCall(other, i - 1))) return;
      call.blocks = around.blocks;
      stackFrames[top] = around;
      stackFrames[i - 1] = call;
      while (stack.length > i) this.popStack();
      return;
    }
  }

  atStackTop(): boolean {
    return this.peekStack() === this.topBlock;
  }

  pushReportedValue(value: any): void {
    this.justReported = value === undefined ? null : value;
  }

  // Arguments of custom blocks

  initParams(): void {
    const frame = this.peekStackFrame();
    if (frame) frame.params = Object.create(null) as Record<string, any>;
  }

  pushParam(name: string, value: any): void {
    const frame = this.peekStackFrame();
    if (frame) (frame.params ??= Object.create(null) as Record<string, any>)[name] = value;
  }

  /** From the innermost custom block that runs; null without such an argument. */
  getParam(name: string): any {
    const params = this.getAllparams();
    return params && name in params ? params[name] : null;
  }

  getAllparams(): Record<string, any> | null {
    for (let i = this.stackFrames.length - 1; i >= 0; i--) {
      const {params} = this.stackFrames[i];
      if (params) return params;
    }
    return null;
  }

  /** Ends the running custom block, or else the script. */
  stopThisScript(): void {
    while (this.stack.length) {
      const frame = this.peekStackFrame()!;
      // The calling block runs again and answers the value.
      if (frame.waitingReporter) return;
      if (frame.op?.opcode === 'procedures_call') {
        this.goToNextBlock();
        return;
      }
      this.popStack();
    }
    this.requestScriptGlowInFrame = false;
    this.status = Thread.STATUS_DONE;
  }

  /** Asks the compiler, or the container's cache, for the script's compiled form. Never throws. */
  tryCompile(): void {
    this.triedToCompile = true;
    const compiled = compileFor(this);
    if (!compiled) return;
    this.executableHat = compiled.executableHat;
    this.procedures = noProcedures;
    for (const key in compiled.procedures) {
      if (this.procedures === noProcedures) this.procedures = Object.create(null) as Procedures;
      this.procedures[key] = compiled.procedures[key](this);
    }
    this.generator = compiled.startingFunction(this)();
    this.isCompiled = true;
  }

  /** Makes the object fit for another script. */
  reset(): void {
    this.acquisition++;
    this.clearStack();
    this.status = Thread.STATUS_RUNNING;
    this.isKilled = false;
    this.inThreadList = false;
    this.target = null;
    this.blockContainer = null;
    this.isHatPending = false;
    this.replaces = null;
    this.waiting = null;
    this.onlyWaits = false;
    this.parked = null;
    this.requestScriptGlowInFrame = false;
    this.blockGlowInFrame = null;
    this.warpTimer = null;
    this.justReported = null;
    this.triedToCompile = false;
    this.isCompiled = false;
    this.stackClick = false;
    this.updateMonitor = false;
    this.timer = null;
    this.generator = null;
    this.procedures = null;
    this.executableHat = false;
    this.compatibilityStackFrame = null;
  }
}

function releaseFrame(frame: StackFrame): void {
  frame.reuse();
  frame.warpMode = false;
  frame.blocks = null;
  if (freeFrames.length < MOST_FREE_FRAMES) freeFrames.push(frame);
}
