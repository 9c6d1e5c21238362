/*
 * Turns the runtime's threads into a flat list of rows whose `depth` gives the nesting. Each call
 * walks the threads afresh, going from a block down into the threads it started, but takes the row
 * objects from a store that outlives the call. So a row for the same thread, frame and block is
 * the same object each time, and only its `running` changes.
 */
import type {Thread} from '../../../../../vm/engine/thread';
import type {DebuggerController} from '../controller';

export type ThreadRow =
  | {type: 'thread-header'; depth: number; targetName: string; id: number}
  | {type: 'thread-stack'; depth: number; targetId: string; blockId: string; running: boolean}
  | {type: 'compiled'; depth: number};
type StackRow = Extract<ThreadRow, {type: 'thread-stack'}>;

interface Known {
  acquisition: number;
  header: ThreadRow;
  compiled: ThreadRow;
  /** By frame and block. */
  stack: Map<string, StackRow>;
}

/** Lists what runs: each thread with its blocks, and below a block the threads for which it waits. Rows are kept. */
export function createThreadRows({
  vm: {runtime},
  engine,
  getBlock,
  getTargetInfoById
}: DebuggerController): () => ThreadRow[] {
  // Held weakly, so that the rows of a finished thread can go with it.
  const threads = new WeakMap<Thread, Known>();
  let ids = 0;

  const meet = (thread: Thread, depth: number): Known => {
    // The thread object alone is not enough: with another `acquisition` it gets a new number and
    // new rows.
    const known = threads.get(thread);
    // The object may run another script by now.
    if (known?.acquisition === thread.acquisition) return known;
    const met: Known = {
      acquisition: thread.acquisition,
      header: {type: 'thread-header', depth, targetName: getTargetInfoById(thread.target!.id).name, id: ++ids},
      compiled: {type: 'compiled', depth: depth + 1},
      stack: new Map()
    };
    threads.set(thread, met);
    return met;
  };

  return () => {
    const running = engine.getRunningThread();
    const visited = new Set<Thread>();
    const rows: ThreadRow[] = [];

    const addBlock = (thread: Thread, {stack}: Known, blockId: string, frame: number, depth: number): void => {
      // A custom block for all sprites belongs to the stage.
      const holder = [thread.target!, runtime.getTargetForStage()].find(target => target && getBlock(target, blockId));
      // A block found in neither target gets no row, and the threads it started are not looked up
      // here.
      if (!holder) return;
      // A recursive custom block can be on the stack several times; the frame keeps `1 abc` and `2
      // abc` apart.
      const key = `${frame} ${blockId}`;
      let row = stack.get(key);
      if (!row) stack.set(key, (row = {type: 'thread-stack', depth, targetId: holder.id, blockId, running: false}));
      // In an interpreted thread only the block on top of the stack in the last frame is marked. A
      // compiled one does not tell its position, so all its blocks are.
      row.running =
        thread === running &&
        (thread.isCompiled || (blockId === thread.peekStack() && frame === thread.stackFrames.length - 1));
      rows.push(row);
      for (const started of thread.stackFrames[frame]?.executionContext?.startedThreads ?? [])
        addThread(started, depth + 1);
    };
    const addThread = (thread: Thread, depth: number): void => {
      // Lists a thread once, even if it is both in the runtime's list and started by a block, and
      // ends the recursion should threads refer to each other.
      if (visited.has(thread) || !thread.target) return;
      visited.add(thread);
      const known = meet(thread, depth);
      rows.push(known.header);
      addBlock(thread, known, thread.topBlock, 0, depth);
      for (const [frame, blockId] of thread.stack.entries()) {
        // The top block already has its row from above, and empty places in the stack have no
        // block to show.
        if (blockId && blockId !== thread.topBlock) addBlock(thread, known, blockId, frame, depth);
      }
      if (thread.isCompiled) rows.push(known.compiled);
    };

    for (const thread of runtime.threads) {
      if (!thread.updateMonitor) addThread(thread, 0);
    }
    return rows;
  };
}
