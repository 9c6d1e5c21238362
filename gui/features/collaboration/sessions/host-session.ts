import {EventEmitter} from '../../../../common/event-emitter';
import {createLogger} from '../../../../common/logger';
import {randomId} from '../../../../common/random-id';
import type {AssetKind} from '../../../../project/block-container';
import type {JoinRequest, Member, Privacy} from '../../../base/rooms/collaboration';
import {findConflicts} from '../edits/conflict-keys';
import {DrawnTogether, type PictureUpdate} from '../edits/drawn-together';
import {
  makeCtrl,
  makeOp,
  makeProposal,
  makeReject,
  OTHER_PROJECT,
  PROTOCOL_VERSION,
  type AssetMessage,
  type CtrlPayloads,
  type Ctrl,
  type Envelope,
  type Op,
  type OpPayloads,
  type OpType,
  type PresenceMessage,
  type Proposal,
  type SnapshotMessage
} from '../protocol/envelope';
import {followNames, followPlace, givenName, renameInScript, withGivenName} from '../edits/item-names';
import {MAX_MEMBERS, MAX_REASON} from '../protocol/payload-checks';
import type {PeerTransport} from '../protocol/peer-transport';
import type {Applier} from './session';

const log = createLogger('collaboration');

/** A client that was away gets the edits that it has missed; older ones are in the project only. */
const LOG_LENGTH = 512;
/** In letters. Every stroke on a photo is an edit with the whole picture. */
const LOG_SIZE = 2 ** 26;
const BAN = 60_000;
/** In milliseconds, for what members have under way. */
const HOLD_WAIT = 15_000;

interface HostEvents {
  'user-joined': [user: Member];
  'user-left': [user: Member];
  'users-updated': [list: {users: Member[]}];
  'join-request-received': [request: {requesterId: string; requesterUsername: string}];
  'join-request-ended': [requesterId: string];
  'room-privacy-changed': [privacy: Privacy];
  'session-ready': [];
  'snapshot-needed': [{peerId: string}];
  'snapshot-message': [message: SnapshotMessage, from: string];
  'asset-message': [message: AssetMessage, from: string];
  presence: [userId: string, message: PresenceMessage];
  /** One of a client; those of the host have been done before. */
  'op-applied': [op: Op];
  /** Any, as soon as it has its number. */
  ordered: [op: Op];
}
export interface HostOptions {
  transport: PeerTransport;
  applier: Applier;
  roomId: string;
  username: string;
  handle?: string | null;
  privacy?: Privacy;
}
/** `isJoined`: a picture that has got what its author had not seen. */
type Postponed = [from: string, message: Envelope, isJoined?: boolean];
type PictureProposal = Extract<Proposal, {type: 'costume-update'}>;
interface Waiting extends JoinRequest {
  hello: CtrlPayloads['hello'];
}

/** The authority of a room: it lets people in, and gives every edit its place in one order. */
export class HostSession extends EventEmitter<HostEvents> {
  readonly username: string;
  readonly handle: string | null;
  privacy: Privacy;
  /** Number of the last edit. */
  seq = 0;
  readonly opLog: Op[] = [];
  #logSize = 0;
  readonly users = new Map<string, Member>();
  readonly pendingJoinRequests = new Map<string, Waiting>();
  /** Members who have not got the project yet. */
  readonly pendingSyncs = new Set<string>();
  /** Tells this room from an earlier one of the same code, whose numbers mean other edits. */
  readonly sessionId = randomId();
  /** Numbers before this one are of edits of another project, which the room has left. */
  #projectSeq = 0;
  /** Members who still have that project. */
  readonly #behind = new Set<string>();
  readonly #transport: PeerTransport;
  readonly #applier: Applier;
  readonly #roomId: string;
  readonly #bans = new Map<string, number>();
  /** Whoever was let in once and was cut off comes back without a question. All know the ids, but each only one secret. */
  readonly #secrets = new Map<string, string>();
  /** The last edit of each member that has come, by the member's own count. */
  readonly #lastOf = new Map<string, number>();
  readonly #drawings = new DrawnTogether();
  /** Names that members gave to what is called otherwise in the room, by the numbers of those edits. */
  readonly #asked = new Map<number, string>();
  /** Members who have not said yet that they wait, and what goes on when all have. */
  readonly #busy = new Set<string>();
  #onHeld: (() => void) | null = null;
  #isHeld = false;
  /** Two bitmaps are being joined, which takes a moment. What comes meanwhile waits, so that the order stays right. */
  #isJoining = false;
  /** What came since then, from whom. */
  readonly #postponed: Postponed[] = [];
  #ownOps = 0;
  #isStarted = false;
  readonly #stops: Array<() => void>;

  constructor({transport, applier, roomId, username, handle = null, privacy}: HostOptions) {
    super();
    this.#transport = transport;
    this.#applier = applier;
    this.#roomId = roomId;
    this.username = username;
    this.handle = handle;
    this.privacy = privacy === 'private' ? 'private' : 'public';
    this.#stops = [
      transport.listen('message', (from, message) => this.#receive(from, message)),
      transport.listen('peer-disconnected', id => {
        // Edits among it are proposed again with the next connection.
        this.#dropPostponed(id);
        this.#forgetRequest(id);
        this.#remove(id);
      })
    ];
  }

  get id(): string | null {
    return this.#transport.id;
  }

  async start(): Promise<string> {
    const id = await this.#transport.host(this.#roomId);
    this.#isStarted = true;
    const user = this.#userOf(id, this.username, this.handle, true);
    this.users.set(id, user);
    this.emit('user-joined', user);
    this.#announceUsers();
    return id;
  }

  getUsers(): Member[] {
    return [...this.users.values()];
  }

  getPendingJoinRequests(): JoinRequest[] {
    return [...this.pendingJoinRequests.values()].map(({id, username, handle}) => ({id, username, handle}));
  }

  isClientApproved(id: string): boolean {
    return id !== this.id && this.users.has(id);
  }

  get #clients(): string[] {
    return [...this.users.keys()].filter(id => id !== this.id);
  }

  #broadcast(message: Envelope, except?: string): void {
    this.#transport.broadcast(message, this.#clients, except);
  }

  #userOf(id: string, username: string, handle: string | null | undefined, isHost: boolean): Member {
    return {id, username, isHost, ...(handle ? {handle} : {})};
  }

  #announceUsers(): void {
    this.emit('users-updated', {users: this.getUsers()});
  }

  // Edits

  /** Takes an edit that this editor has made already. */
  submitLocal<Type extends OpType>(type: Type, payload: OpPayloads[Type]): void {
    if (type === 'costume-update') {
      // Pictures of others may have their numbers, and still be on their way into the project here.
      const {firstWaiting} = this.#applier;
      const seen = firstWaiting === null ? this.seq : firstWaiting - 1;
      this.#receive(this.id!, makeProposal(type, payload, ++this.#ownOps, seen));
    } else this.#applier.addOwn(this.#order(type, payload, this.id!, ++this.#ownOps));
  }

  #order<Type extends OpType>(type: Type, payload: OpPayloads[Type], clientId: string, clientOpId: number): Op {
    const op = makeOp(type, payload, {seq: ++this.seq, clientId, clientOpId});
    if (op.type === 'costume-rename') this.#drawings.rename(op.payload, op.payload.name);
    else if (op.type === 'costume-delete') this.#drawings.rename(op.payload, null);
    this.opLog.push(op);
    this.#logSize += sizeOf(op);
    while (this.opLog.length > LOG_LENGTH || this.#logSize > LOG_SIZE) this.#logSize -= sizeOf(this.opLog.shift()!);
    this.#broadcast(op);
    this.emit('ordered', op);
    return op;
  }

  #consider(from: string, proposal: Proposal, isJoined = false): void {
    const {type, payload, clientOpId, seen} = proposal;
    // Who was cut off proposes again what may have come already.
    if (clientOpId <= (this.#lastOf.get(from) ?? 0)) return;
    this.#lastOf.set(from, clientOpId);
    if (this.#behind.has(from)) {
      this.#transport.send(from, makeReject(clientOpId, OTHER_PROJECT));
      return;
    }
    const edit = this.#followOthers(from, type, payload, seen);
    let blocks: ReturnType<Applier['validate']>;
    try {
      blocks = this.#applier.validate(type, edit);
    } catch (error) {
      const reason = String((error as Error)?.message ?? '').slice(0, MAX_REASON) || 'rejected';
      this.#transport.send(from, makeReject(clientOpId, reason));
      return;
    }
    this.#applier.tellOwnEdits();
    const asked = givenName(type, edit);
    const free = asked === undefined ? undefined : this.#applier.findFreeName(type, edit);
    if (type === 'costume-update') {
      this.#considerPicture(from, {...proposal, payload: edit} as PictureProposal, isJoined);
      return;
    }
    const op = this.#order(type, free === asked ? edit : withGivenName(type, edit, free!), from, clientOpId);
    if (free !== asked) this.#asked.set(op.seq, asked!);
    this.#do(op, blocks);
  }

  /** Of somebody else's edit, here, too. */
  #do(op: Op, blocks?: ReturnType<Applier['validate']>): void {
    // A sprite may have been on its way into the project, and what was done here meanwhile comes later in the order.
    const findLater = (): Array<Op | Proposal> => {
      const later = this.opLog.filter(({seq, clientId}) => seq > op.seq && clientId === this.id);
      const waiting = this.#postponed.flatMap(([from, message]) =>
        from === this.id && message.kind === 'propose' ? message : []
      );
      return findConflicts(op, [...later, ...waiting]);
    };
    this.#applier
      .apply({...op, blocks}, findLater)
      .catch(error => log.warn(`A member's "${op.type}" could not be done:`, error));
    this.emit('op-applied', op);
  }

  #considerPicture(from: string, proposal: PictureProposal, isJoined: boolean): void {
    const {payload, clientOpId, seen = this.seq} = proposal;
    const unseen = this.#drawings.findUnseen(payload, from, seen);
    const whole = unseen ? this.#applier.joinPictures(unseen, payload) : payload;
    if (whole instanceof Promise) {
      this.#lastOf.set(from, clientOpId - 1);
      this.#considerAgain(from, proposal, whole);
      return;
    }
    const op = this.#order('costume-update', {...whole, changes: undefined}, from, clientOpId);
    const hasMore = isJoined || whole !== payload;
    this.#drawings.note(whole, hasMore ? null : from, op.seq);
    if (from === this.id && !hasMore) this.#applier.addOwn(op);
    else this.#do(op);
  }

  /** Once the two pictures are joined, it is as if the author had seen all that is there by now. */
  #considerAgain(from: string, proposal: PictureProposal, whole: Promise<PictureUpdate>): void {
    const {seq: seen} = this;
    const waiting: Postponed = [from, proposal];
    this.#postponed.unshift(waiting);
    this.#isJoining = true;
    const done = whole
      .catch(error => {
        log.warn('Two pictures could not be joined:', error);
        return proposal.payload;
      })
      .then(payload => {
        waiting.splice(1, 2, {...proposal, payload, seen}, true);
        this.#isJoining = false;
        this.#receivePostponed();
      });
    // Until then the project here may have own pictures without a number.
    void this.#applier.run(() => done);
  }

  /** Others may have changed the list of costumes or sounds since the author's copy was like this. */
  #followOthers<Type extends OpType>(
    from: string,
    type: Type,
    payload: OpPayloads[Type],
    seen = this.seq
  ): OpPayloads[Type] {
    if (type === 'costume-add' || type === 'sound-add')
      return followPlace(
        type,
        payload,
        this.opLog.filter(({seq, clientId}) => seq > seen && clientId !== from)
      );
    if (type === 'block-event')
      return this.#followInScript(from, payload as OpPayloads['block-event'], seen) as typeof payload;
    if (!('item' in payload)) return payload;
    const {madeBy, ...edit} = payload as OpPayloads['costume-delete'];
    const isMaking = ({clientId, clientOpId}: Op): boolean => clientId === from && clientOpId === madeBy;
    const making = madeBy === undefined ? undefined : this.opLog.find(isMaking);
    if (making) edit.item = givenName(making.type, making.payload);
    const last = making?.seq ?? seen;
    return followNames(
      type,
      edit as OpPayloads[Type],
      this.opLog.filter(({seq}) => seq > last)
    );
  }

  /** Who works on without an answer goes on to use the names that things have there. */
  #followInScript(from: string, payload: OpPayloads['block-event'], seen: number): OpPayloads['block-event'] {
    let {event} = payload;
    for (const {seq, clientId, type, payload: naming} of this.opLog) {
      const name = seq > seen ? givenName(type, naming) : undefined;
      const {targetId, item} = naming as {targetId: string; item?: string};
      const former = clientId === from ? this.#asked.get(seq) : item;
      if (name === undefined || former === undefined) continue;
      const kind = type.split('-')[0] as AssetKind;
      const isShared = kind === 'sprite' || this.#applier.isStage(targetId);
      if (isShared || targetId === payload.targetId)
        event = renameInScript(event, kind === 'costume' && isShared ? 'backdrop' : kind, former, name);
    }
    return event === payload.event ? payload : {...payload, event};
  }

  /** The edits from this number on, or null when some of them are no longer known. */
  opsSince(seq: number): Op[] | null {
    if (seq > this.seq) return [];
    const oldest = this.opLog[0]?.seq ?? this.seq + 1;
    return seq < oldest ? null : this.opLog.filter(op => op.seq >= seq);
  }

  // Messages

  #receive(from: string, message: Envelope, isJoined = false): void {
    const isOwn = from === this.id;
    if (message.kind !== 'ctrl' && !isOwn && !this.isClientApproved(from)) return undefined;
    // The project stays as it is: also for whoever comes now, or has not waited.
    const isHeld = this.#isHeld && !isOwn && !this.#busy.has(from);
    if ((isHeld || this.#isJoining) && message.kind !== 'presence') {
      this.#postponed.push([from, message, isJoined]);
      return undefined;
    }
    switch (message.kind) {
      case 'ctrl':
        return this.#control(from, message);
      case 'propose':
        return this.#consider(from, message, isJoined);
      case 'snapshot':
        if (message.type === 'snapshot-complete') this.markClientSynced(from);
        else if (message.type === 'snapshot-request') this.#behind.delete(from);
        this.emit('snapshot-message', message, from);
        return undefined;
      case 'asset':
        this.emit('asset-message', message, from);
        return undefined;
      case 'presence': {
        const told = {...message, payload: {...message.payload, userId: from}} as PresenceMessage;
        this.#broadcast(told, from);
        this.emit('presence', from, told);
        return undefined;
      }
      default:
        return undefined;
    }
  }

  #control(from: string, {type, payload}: Ctrl): void {
    if (type === 'hello') this.#greet(from, payload);
    else if (type === 'join-cancelled') {
      this.#forgetRequest(from);
      this.#transport.closeConnection(from);
      if (this.#remove(from)) this.#secrets.delete(from);
    } else if (type === 'edits-held') this.#noteHeld(from);
    else if (type === 'ops-request' && this.isClientApproved(from)) {
      const missed = this.opsSince(payload.fromSeq);
      if (missed) for (const op of missed) this.#transport.send(from, op);
      else this.#transport.send(from, makeCtrl('resync-required', {}));
    }
  }

  /** Resolves when everybody has sent what was done, and waits: until `release`, or until the next project has come. */
  async hold(): Promise<void> {
    this.#isHeld = true;
    for (const id of this.#clients) if (!this.#behind.has(id)) this.#busy.add(id);
    if (!this.#busy.size) return;
    this.#broadcast(makeCtrl('edits-held', {}));
    let timer: ReturnType<typeof setTimeout>;
    await new Promise<void>(resolve => {
      this.#onHeld = resolve;
      timer = setTimeout(resolve, HOLD_WAIT);
    });
    clearTimeout(timer!);
    this.#busy.clear();
  }

  #noteHeld(id: string): void {
    if (this.#busy.delete(id) && !this.#busy.size) this.#onHeld?.();
  }

  release(): void {
    if (!this.#isHeld) return;
    this.#broadcast(makeCtrl('edits-released', {}));
    this.#goOn();
  }

  #goOn(): void {
    this.#isHeld = false;
    this.#receivePostponed();
  }

  #receivePostponed(): void {
    for (const entry of this.#postponed.splice(0)) this.#receive(...entry);
  }

  #dropPostponed(author: string): void {
    const rest = this.#postponed.filter(([from]) => from !== author);
    this.#postponed.splice(0, Infinity, ...rest);
  }

  submitLocalPresence(message: PresenceMessage): void {
    this.#broadcast({...message, payload: {...message.payload, userId: this.id!}} as PresenceMessage);
  }

  /** The room goes on with another project, for which every client asks. What they do before that is not for it. */
  leaveProject(): void {
    this.#projectSeq = ++this.seq;
    this.opLog.length = this.#logSize = 0;
    this.#asked.clear();
    this.#drawings.forget();
    this.#dropPostponed(this.id!);
    for (const id of this.#clients) this.#behind.add(id);
    this.#broadcast(makeCtrl('resync-required', {}));
    this.#goOn();
  }

  /** Tells everybody what the project was like after the last edit. */
  announceDigest(digest: string): void {
    this.#broadcast(makeCtrl('session-ready', {seq: this.seq, digest}));
  }

  // People

  #greet(id: string, hello: CtrlPayloads['hello']): void {
    if (hello.protocolVersion !== PROTOCOL_VERSION)
      return this.#refuse(
        id,
        'This room is running a different version of the app. Make sure everyone is on the latest version.'
      );
    if ((this.#bans.get(id) ?? 0) > performance.now()) return this.#refuse(id, 'You were removed from the room');
    if (!this.users.has(id) && this.users.size >= MAX_MEMBERS) return this.#refuse(id, 'This room is full');
    if (this.#isKnown(id, hello) || this.privacy === 'public') return this.#admit(id, hello);
    // Whoever waits has asked.
    if (this.pendingJoinRequests.has(id)) return undefined;
    const {username, handle = null} = hello;
    this.pendingJoinRequests.set(id, {id, username, handle, hello});
    this.emit('join-request-received', {requesterId: id, requesterUsername: username});
    return undefined;
  }

  #isKnown(id: string, {secret}: CtrlPayloads['hello']): boolean {
    return secret !== undefined && secret === this.#secrets.get(id);
  }

  #forgetRequest(id: string): boolean {
    const wasWaiting = this.pendingJoinRequests.delete(id);
    if (wasWaiting) this.emit('join-request-ended', id);
    return wasWaiting;
  }

  #refuse(id: string, reason: string): void {
    this.#transport.send(id, makeCtrl('join-denied', {reason}));
    this.#transport.closeConnection(id);
  }

  #admit(id: string, hello: CtrlPayloads['hello']): void {
    const {username, handle, lastAppliedSeq, session} = hello;
    const user = this.#userOf(id, username, handle, false);
    this.users.set(id, user);
    // Whoever has one keeps it: a new one may be lost with the line.
    if (!this.#isKnown(id, hello)) this.#secrets.set(id, crypto.randomUUID());
    const secret = this.#secrets.get(id);
    this.#behind.delete(id);
    const lastOpId = this.#lastOf.get(id) ?? 0;
    const isOurs = !session || session.startsWith(this.sessionId);
    // Whoever was away while the room left the project comes as from another room: with edits of that project.
    const isBehind = lastAppliedSeq !== undefined && lastAppliedSeq < this.#projectSeq;
    const current = session && isOurs && !isBehind ? session : `${this.sessionId} ${this.#projectSeq}`;
    const answer = {hostUsername: this.username, session: current, lastOpId, secret};
    this.#transport.send(id, makeCtrl('join-approved', answer));
    this.#transport.send(id, makeCtrl('users-list', {users: this.getUsers()}));
    this.#broadcast(makeCtrl('user-joined', {user}), id);
    this.emit('user-joined', user);
    this.#announceUsers();
    this.pendingSyncs.add(id);
    const missed = lastAppliedSeq !== undefined && isOurs ? this.opsSince(lastAppliedSeq + 1) : null;
    if (!missed) {
      this.emit('snapshot-needed', {peerId: id});
      return;
    }
    for (const op of missed) this.#transport.send(id, op);
    this.markClientSynced(id);
  }

  approveJoinRequest(id: string): boolean {
    const request = this.pendingJoinRequests.get(id);
    if (!request) return false;
    this.#forgetRequest(id);
    this.#admit(id, request.hello);
    return true;
  }

  denyJoinRequest(id: string, reason = 'Host denied your request'): boolean {
    const wasWaiting = this.#forgetRequest(id);
    this.#refuse(id, reason.slice(0, MAX_REASON));
    this.#remove(id);
    return wasWaiting;
  }

  kickUser(id: string, reason = 'You were removed from the room'): boolean {
    if (id === this.id) return false;
    this.#bans.set(id, performance.now() + BAN);
    this.#secrets.delete(id);
    this.#transport.send(id, makeCtrl('kick', {reason: reason.slice(0, MAX_REASON)}));
    this.#transport.closeConnection(id);
    this.#forgetRequest(id);
    return this.#remove(id);
  }

  changeRoomPrivacy(privacy: Privacy): void {
    if (privacy !== 'public' && privacy !== 'private') throw new Error('Privacy must be either "public" or "private"');
    this.privacy = privacy;
    this.#broadcast(makeCtrl('privacy-changed', {privacy}));
    this.emit('room-privacy-changed', privacy);
    if (privacy === 'public') for (const id of [...this.pendingJoinRequests.keys()]) this.approveJoinRequest(id);
  }

  #remove(id: string): boolean {
    const user = this.users.get(id);
    if (!user || user.isHost) return false;
    this.users.delete(id);
    this.#behind.delete(id);
    this.#noteHeld(id);
    this.markClientSynced(id);
    this.#broadcast(makeCtrl('user-left', {id}));
    this.emit('user-left', user);
    this.#announceUsers();
    return true;
  }

  markClientSynced(id: string): void {
    if (!this.pendingSyncs.delete(id) || this.pendingSyncs.size) return;
    this.#broadcast(makeCtrl('session-ready', {}));
    this.emit('session-ready');
  }

  destroy(): void {
    if (this.#isStarted) this.#broadcast(makeCtrl('user-left', {id: this.id!}));
    for (const stop of this.#stops) stop();
    this.#onHeld?.();
    this.users.clear();
    for (const id of [...this.pendingJoinRequests.keys()]) this.#forgetRequest(id);
    this.pendingSyncs.clear();
    this.#bans.clear();
    this.removeAllListeners();
  }
}

/** Nearly: only pictures, scripts and lists are large. */
const sizeOf = ({payload}: Op): number =>
  Object.values({...payload, ...('event' in payload && payload.event)}).reduce(
    (sum: number, value) => sum + (typeof value === 'string' ? value.length : 0),
    0
  );
