import type {BlockUtility} from '../engine/block-utility';
import type {Thread} from '../engine/thread';

/** Starts scripts in the block's first run and holds the block until they have all ended. */
export function startAndWait(util: BlockUtility, start: () => Thread[]): void {
  const frame = util.stackFrame;
  if (!frame.startedThreads) {
    frame.startedThreads = start();
    frame.acquisitions = frame.startedThreads.map((thread: Thread) => thread.acquisition);
  }
  // A thread object that ended may already run another script, which is nothing to wait for.
  const running: Thread[] = frame.startedThreads.filter(
    (thread: Thread, i: number) => thread.inThreadList && thread.acquisition === frame.acquisitions[i]
  );
  if (!running.length) return;
  if (running.every(thread => util.runtime.isWaitingThread(thread))) util.yieldTick();
  else util.yield();
}
