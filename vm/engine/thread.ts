import type {Timer} from '../../common/timer';
import type {BlockContainer} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';

/** One entry of a thread's stack. */
export interface StackFrame {
  warpMode: boolean;
  isLoop: boolean;
  op: any;
  waitingReporter: any;
  reporting: string | null;
  reported: Array<{opCached: any; inputValue: any}> | null;
  params: Record<string, any> | null;
  /** What a running block keeps between its runs. */
  executionContext: Record<string, any> | null;
}

export type ThreadStatus = 0 | 1 | 2 | 3 | 4;

/** One running script. */
export declare class Thread {
  static readonly STATUS_RUNNING: 0;
  /** Waits for a promise. */
  static readonly STATUS_PROMISE_WAIT: 1;
  static readonly STATUS_YIELD: 2;
  /** Waits for the next step. */
  static readonly STATUS_YIELD_TICK: 3;
  static readonly STATUS_DONE: 4;
  static getIdFromTargetAndBlock(target: DrawableTarget, topBlockId: string): string;
  constructor(topBlockId: string);
  /**
   * Grows each time the pool hands this object out. Whoever goes on later (a promise, a wait) compares it first: the
   * same object may run another script by then.
   */
  acquisition: number;
  topBlock: string;
  target: DrawableTarget | null;
  blockContainer: BlockContainer | null;
  stack: Array<string | null>;
  stackFrames: StackFrame[];
  status: ThreadStatus;
  isKilled: boolean;
  inThreadList: boolean;
  stackClick: boolean;
  updateMonitor: boolean;
  requestScriptGlowInFrame: boolean;
  blockGlowInFrame: string | null;
  justReported: any;
  warpTimer: Timer | null;
  _fromPool: boolean;
  triedToCompile: boolean;
  isCompiled: boolean;
  /** The compiled entry script; one `next` runs it to its next yield or its end. */
  generator: Iterator<unknown> | null;
  /** Variant key ("W" or "Z" and the procedure's code) to the function that compiled code calls for it. */
  procedures: Record<string, (...args: any[]) => any> | null;
  executableHat: boolean;
  /** Where compiled waits keep their stopwatch. */
  timer: Timer | null;
  compatibilityStackFrame: any;
  peekStack(): string | null;
  popStack(): string | null | undefined;
  pushStack(blockId: string | null): void;
  peekStackFrame(): StackFrame | null;
  peekParentStackFrame(): StackFrame | null;
  goToNextBlock(): void;
  getBlocksForId(blockId: string): BlockContainer | null;
  isRecursiveCall(procedureCode: string): boolean;
  atStackTop(): boolean;
  pushReportedValue(value: any): void;
  initParams(): void;
  pushParam(name: string, value: any): void;
  getParam(name: string): any;
  getAllparams(): Record<string, any> | null;
  stopThisScript(): void;
  getId(): string;
  /** Asks the compiler, or the container's cache, for the script's compiled form. Never throws. */
  tryCompile(): void;
}
