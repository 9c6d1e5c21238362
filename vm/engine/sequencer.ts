import type {Timer} from '../../common/timer';
import type {Runtime} from './runtime';
import type {Thread} from './thread';

/** Steps the threads within a step's time budget. */
export declare class Sequencer {
  constructor(runtime: Runtime);
  runtime: Runtime;
  timer: Timer;
  activeThread: Thread | null;
  stepThreads(): Thread[];
  stepThread(thread: Thread): void;
  stepToBranch(thread: Thread, branch: number, isLoop: boolean): void;
  stepToProcedure(thread: Thread, procedureCode: string): void;
  retireThread(thread: Thread): void;
}
