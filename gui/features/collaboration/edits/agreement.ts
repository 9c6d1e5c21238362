import type {Stop} from '../../../../common/event-emitter';
import type {VM} from '../../../../vm/virtual-machine';
import type {ClientSession} from '../sessions/client-session';
import type {EditCapture} from './edit-capture';
import type {HostSession} from '../sessions/host-session';
import type {OpApplier} from './op-applier';
import {digestProject, distanceOf} from './same-project';

const QUIET = 2000;
/** In a room that never rests. */
const BUSY = 30_000;
const LOOK_AGAIN = 200;

export interface Copy {
  vm: VM;
  applier: OpApplier;
  capture: EditCapture;
}
/** Whether the copy is what the edits with a number have made of it, and nothing else. */
const isSettled = ({applier, capture}: Copy): boolean => applier.isIdle && capture.isEmpty;

/**
 * Copies of a project can come to differ, as when a block is put into a script that another member has just deleted.
 * The host's copy holds: after some quiet moments it tells everybody what that is like.
 */
export function announceDigests(session: HostSession, copy: Copy): Stop {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let last = performance.now();
  const schedule = (): void => {
    clearTimeout(timer);
    timer = setTimeout(() => void announce(), performance.now() - last > BUSY ? 0 : QUIET);
  };
  const announce = async (): Promise<void> => {
    const {seq} = session;
    const digest = await digestProject(copy.vm, () => session.seq === seq && isSettled(copy));
    if (digest === null) return schedule();
    last = performance.now();
    session.announceDigest(digest);
    return undefined;
  };
  const stops = [session.listen('ordered', schedule), session.listen('session-ready', schedule)];
  return () => {
    clearTimeout(timer);
    for (const stop of stops) stop();
  };
}

/** Calls `onDifferent` when our copy is not the host's. */
export function compareDigests(session: ClientSession, copy: Copy, onDifferent: () => void): Stop {
  let latest: object | null = null;
  /** For which the copy was got anew. One that then differs by the same would do so for ever. */
  let complained = '';
  const stop = session.listen('digest', async state => {
    latest = state;
    const isCurrent = (): boolean =>
      latest === state && session.lastAppliedSeq === state.seq && !session.pendingOps.length && isSettled(copy);
    // Edits may still be on their way into the project. Those that follow them bring another digest.
    while (latest === state && !isCurrent()) {
      if ((session.lastAppliedSeq ?? 0) > state.seq) return;
      await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN));
    }
    const own = await digestProject(copy.vm, isCurrent);
    if (own === null) return;
    const distance = own === state.digest ? '' : distanceOf(own, state.digest);
    const isNew = distance !== complained;
    complained = distance;
    if (distance && isNew) onDifferent();
  });
  return () => {
    latest = null;
    stop();
  };
}
