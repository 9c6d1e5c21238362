import type {Stop} from '../../../../common/event-emitter';

/** Given which item changed, unless that could be any. */
type Listener = (id?: number) => void;

const listeners = new Set<Listener>();
/** Null where windows cannot reach each other. */
let channel: BroadcastChannel | null | undefined;

function open(): BroadcastChannel | null {
  if (channel !== undefined) return channel;
  try {
    channel = new BroadcastChannel('vn:backpack-changes');
    channel.onmessage = ({data}) => {
      for (const listener of [...listeners]) listener(data?.id);
    };
  } catch {
    channel = null;
  }
  return channel;
}

/** Tells the other windows of the editor. */
export function notifyBackpackChanged(id?: number): void {
  try {
    open()?.postMessage({changed: true, id});
  } catch {
    channel = null;
  }
}

/** Hears of changes that were made in other windows. */
export function subscribeBackpackChanges(listener: Listener): Stop {
  open();
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
