import type {Stop} from '../../../../common/event-emitter';
import {Listeners} from '../../../../common/listeners';

/** Given which item changed, unless that could be any. */
const listeners = new Listeners<[id?: number]>();
/** Null where windows cannot reach each other. */
let channel: BroadcastChannel | null | undefined;

function open(): BroadcastChannel | null {
  if (channel !== undefined) return channel;
  try {
    channel = new BroadcastChannel('vn:backpack-changes');
    channel.onmessage = ({data}) => listeners.tell(data?.id);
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
export function subscribeBackpackChanges(listener: (id?: number) => void): Stop {
  open();
  return listeners.subscribe(listener);
}
