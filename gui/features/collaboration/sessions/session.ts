import type {EventEmitter} from '../../../../common/event-emitter';
import type {Member, Privacy} from '../../../base/rooms/collaboration';
import type {AssetMessage, OpPayloads, OpType, PresenceMessage} from '../protocol/envelope';
import type {PictureUpdate} from '../edits/drawn-together';
import type {OtherOp, OwnOp} from '../edits/own-edits';

/** Does the edits of others to the project of this page, in the order in which it gets them. */
export interface Applier {
  /** Throws when the project has no such thing. Answers the blocks that it has read, for `apply`. */
  validate<Type extends OpType>(type: Type, payload: OpPayloads[Type]): OtherOp['blocks'];
  /** For an edit that gives a sprite, a costume or a sound a name: the one that it gets, as another may have the wished one. */
  findFreeName(type: OpType, payload: OpPayloads[OpType]): string;
  isStage(targetId: string): boolean;
  /** Number of the oldest edit that is still to be done, or null. */
  readonly firstWaiting: number | null;
  /** Has the session hear of all edits that were made here by now. */
  tellOwnEdits(): void;
  /** Takes note of an edit that was made here. */
  addOwn(op: OwnOp): void;
  /** Does work between two edits of others. */
  run(work: () => unknown): Promise<unknown>;
  /** The second picture on top of the first, which its author had not seen. */
  joinPictures(present: PictureUpdate, next: PictureUpdate): PictureUpdate | Promise<PictureUpdate>;
  /** Rejects when the edit could not be done. `findLater` gives own edits that come after it, to be done once more. */
  apply(op: OtherOp, findLater?: () => readonly OwnOp[]): Promise<unknown>;
}

interface SessionEvents {
  /** On a client, the sender is the host. */
  'asset-message': [message: AssetMessage, from: string];
  presence: [userId: string, message: PresenceMessage];
  'user-joined': [user: Member];
  'user-left': [user: Member];
  'users-updated': [list: {users: Member[]}];
  'room-privacy-changed': [privacy: Privacy];
  /** Everybody in the room has its project. */
  'session-ready': [];
}
/** What hosts and clients have in common, for whoever needs no more of them. */
export interface Session extends EventEmitter<SessionEvents> {
  readonly id: string | null;
  getUsers(): Member[];
  submitLocal<Type extends OpType>(type: Type, payload: OpPayloads[Type]): void;
  submitLocalPresence(message: PresenceMessage): void;
}
