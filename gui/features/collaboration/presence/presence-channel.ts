/*
 * Translates between the session's presence messages and typed events for the user interface.
 * Outgoing calls are wrapped and submitted to the session, cursors after a delay where needed.
 * Incoming messages from others are emitted again; what each member works on is also remembered,
 * so that a change can be reported together with the state before it. `destroy` detaches it from
 * the session and drops its own listeners.
 */
import {EventEmitter} from '../../../../common/event-emitter';
import type {Activity} from '../../../base/rooms/collaboration';
import {makePresenceMessage, type PresenceMessage, type PresencePayloads} from '../protocol/envelope';
import {MAX_CHAT} from '../protocol/payload-checks';
import type {Session} from '../sessions/session';

const CURSOR_PAUSE = 50;

/** What somebody works on, when it is something. */
export type Place = Activity & {targetId: string};
export type Cursor = PresencePayloads['cursor'];

/** What members see of each other besides edits: pointers, what is said beside them, and what each works on. */
export class PresenceChannel extends EventEmitter<{
  'cursor-move': [userId: string, cursor: Cursor];
  'cursor-leave': [userId: string];
  'cursor-chat': [userId: string, text: string | null];
  'editing-changed': [userId: string, activity: Place | null, before: Place | null];
  'user-gone': [userId: string];
}> {
  readonly #session: Session;
  readonly #activities = new Map<string, Place>();
  readonly #stops: Array<() => void>;
  #lastCursor = 0;
  #pending: Cursor | null = null;
  #timer?: ReturnType<typeof setTimeout>;

  constructor(session: Session) {
    super();
    this.#session = session;
    this.#stops = [
      session.listen('presence', (userId, message) => {
        // The own messages may not come back as a remote cursor.
        if (userId !== session.id) this.#receive(userId, message);
      }),
      session.listen('user-left', ({id}) => {
        // Clears the activity first, so listeners hear of its end before they hear that the member
        // is gone.
        this.#setActivity(id, null);
        this.emit('user-gone', id);
      })
    ];
  }

  #send<Type extends keyof PresencePayloads>(type: Type, payload: PresencePayloads[Type]): void {
    this.#session.submitLocalPresence(makePresenceMessage(type, payload));
  }

  /** The last place always gets through, but not more than twenty in a second. */
  sendCursor(cursor: Cursor): void {
    this.#pending = cursor;
    // A running timer will send whatever is pending by then, so replacing the value is enough.
    if (this.#timer) return;
    // If the last cursor went out at 1000 ms, a call at 1020 waits 30 ms, and one at 1200 waits 0.
    // Even then it is sent from the timer, not at once.
    this.#timer = setTimeout(
      () => {
        this.#timer = undefined;
        // The pointer may have left during the wait.
        if (!this.#pending) return;
        this.#lastCursor = performance.now();
        this.#send('cursor', this.#pending);
        this.#pending = null;
      },
      Math.max(0, this.#lastCursor + CURSOR_PAUSE - performance.now())
    );
  }

  sendCursorLeave(): void {
    // Otherwise a waiting timer would show the cursor again after it has left.
    this.#pending = null;
    this.#send('cursor-leave', {});
  }

  sendCursorChat(text: string | null): void {
    // An empty text and null both send no `text`, which `#receive` turns back into null.
    this.#send('cursor-chat', text ? {text: text.slice(0, MAX_CHAT)} : {});
  }

  sendActivity({targetId, tab, assetIndex}: Activity): void {
    this.#send('editing-target', targetId ? {targetId, tab, assetIndex} : {});
  }

  getActivities(): Map<string, Place> {
    // A copy, so callers cannot change the record kept here.
    return new Map(this.#activities);
  }

  #receive(userId: string, {type, payload}: PresenceMessage): void {
    switch (type) {
      case 'cursor':
        this.emit('cursor-move', userId, payload);
        break;
      case 'cursor-leave':
        this.emit('cursor-leave', userId);
        break;
      case 'cursor-chat':
        this.emit('cursor-chat', userId, payload.text ?? null);
        break;
      case 'editing-target': {
        const {targetId, tab = 0, assetIndex = 0} = payload;
        // A message without a target means that the member works on nothing now.
        this.#setActivity(userId, targetId ? {targetId, tab, assetIndex} : null);
        break;
      }
      default:
    }
  }

  #setActivity(userId: string, activity: Place | null): void {
    const before = this.#activities.get(userId) ?? null;
    // Comparing as text relies on a fixed order of keys, which the one place that builds a `Place`
    // gives. Repeated messages thus cause no event.
    if (JSON.stringify(activity) === JSON.stringify(before)) return;
    if (activity) this.#activities.set(userId, activity);
    else this.#activities.delete(userId);
    this.emit('editing-changed', userId, activity, before);
  }

  destroy(): void {
    for (const stop of this.#stops) stop();
    // A cursor still waiting is dropped, not sent.
    clearTimeout(this.#timer);
    this.#activities.clear();
    this.removeAllListeners();
  }
}
