import type {ProcedureSignature} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import type {Runtime} from './runtime';
import type {Sequencer} from './sequencer';
import type {StackFrame, Thread} from './thread';

/** The second argument of every block function. One object serves the whole page. */
export declare class BlockUtility {
  sequencer: Sequencer;
  thread: Thread;
  /** The stage, while a sprite's thread runs blocks that the stage holds. */
  targetOverride: DrawableTarget | null;
  /** [branch number, is a loop] after the block function asked for a branch. */
  _startedBranch: [branch: number, isLoop: boolean] | null;
  readonly target: DrawableTarget;
  readonly runtime: Runtime;
  readonly stackFrame: Record<string, any>;
  nowObj: {now(): number};
  init(thread: Thread, blockId: string, stackFrame: StackFrame | Record<string, any>): void;
  stackTimerNeedsInit(): boolean;
  startStackTimer(duration: number): void;
  stackTimerFinished(): boolean;
  yield(): void;
  yieldTick(): void;
  startBranch(branch: number, isLoop?: boolean): void;
  stopAll(): void;
  stopOtherTargetThreads(): void;
  stopThisScript(): void;
  startProcedure(procedureCode: string): void;
  getProcedureParamNamesIdsAndDefaults(procedureCode: string): ProcedureSignature | null;
  initParams(): void;
  pushParam(name: string, value: any): void;
  getParam(name: string): any;
  startHats(opcode: string, matchFields?: Record<string, any>, target?: DrawableTarget): Thread[];
  ioQuery(device: string, operation: string, args?: any[]): any;
}
