import {EventEmitter} from '../../../../common/event-emitter';
import {createLogger} from '../../../../common/logger';
import type {Member, Privacy} from '../../../base/rooms/collaboration';
import {findConflicts} from '../edits/conflict-keys';
import {
  makeCtrl,
  makeProposal,
  makeSnapshotMessage,
  OTHER_PROJECT,
  PROTOCOL_VERSION,
  validateEnvelope,
  type AssetMessage,
  type Ctrl,
  type CtrlPayloads,
  type Envelope,
  type Op,
  type OpPayloads,
  type OpType,
  type PresenceMessage,
  type SnapshotMessage
} from '../protocol/envelope';
import type {PeerTransport} from '../protocol/peer-transport';
import type {RoomNames} from '../edits/room-names';
import type {Applier} from './session';

const log = createLogger('collaboration');

const MOST_BUFFERED = 5000;
const GAP_REQUEST = 3000;
const GAP_RESYNC = 10_000;
/** By then it has been noticed when the host is away. The copy here stays open until the host is back. */
const FILE_WAIT = 45_000;
const ANSWER_WAIT = 45_000;
const SWEEP = 10_000;

type Timer = ReturnType<typeof setTimeout> | undefined;
interface Pending {
  clientOpId: number;
  type: OpType;
  payload: OpPayloads[OpType];
  /** The last edit of others that our copy had. */
  seen: number | null;
  /** When it last went out; none while it waits for its files or for a connection. */
  submittedAt: number | null;
  /** Our copy of the project has it. */
  isShown: boolean;
  /** The host's number, as soon as it has one. */
  seq?: number;
}

interface ClientEvents {
  'awaiting-approval': [];
  'join-approved': [host: {hostUsername: string}];
  'join-denied': [reason: string];
  'users-updated': [list: {users: Member[]}];
  'user-joined': [user: Member];
  'user-left': [user: Member];
  'host-left': [];
  kicked: [reason: string];
  'room-privacy-changed': [privacy: Privacy];
  'session-ready': [];
  /** The host has opened the room anew, with a project of its own. */
  restarted: [];
  /** What was done here last is in no project of the room. */
  'edits-lost': [];
  /** What the host's project is like after the edit with this number. */
  digest: [state: {seq: number; digest: string}];
  /** Our copy of the project can no longer be vouched for. */
  'resync-needed': [reason: string];
  /** The host wants nothing to be done for now: answer with `confirmHeld`. */
  'edits-held': [];
  'edits-released': [];
  reconnecting: [attempt: {attempt: number; delayMs: number}];
  reconnected: [];
  'connection-failed': [failure: {error: string}];
  'snapshot-message': [message: SnapshotMessage];
  'asset-message': [message: AssetMessage, from: string];
  presence: [userId: string, message: PresenceMessage];
  'op-applied': [op: Op];
  'assets-needed': [md5exts: string[]];
}
export interface ClientOptions {
  transport: PeerTransport;
  applier: Applier;
  roomId: string;
  username: string;
  handle?: string | null;
  names?: RoomNames;
  hasAsset?(md5ext: string): boolean | Promise<boolean>;
  /** Gives the host the files that an edit needs, before the edit itself. */
  sendFiles?(md5exts: string[]): Promise<void>;
}

/** A member's side of a room: shows its own edits at once, and does those of others in the host's order. */
export class ClientSession extends EventEmitter<ClientEvents> {
  /** Number of the last edit that our copy of the project has; null while there is no copy. */
  lastAppliedSeq: number | null = null;
  readonly users = new Map<string, Member>();
  /** Own edits that the host has not ordered yet, oldest first. */
  pendingOps: Pending[] = [];
  /** Own edits that the host has ordered after some that are still on their way into the project. */
  #ordered: Pending[] = [];
  readonly #options: ClientOptions;
  readonly #transport: PeerTransport;
  readonly #applier: Applier;
  readonly #buffer = new Map<number, Op>();
  #blocked: Op | null = null;
  /** The files that it waits for. */
  #missing = new Set<string>();
  #isApplying = false;
  #ownOps = 0;
  #isApproved = false;
  /** The host does not want us, or we do not want to join any more. */
  #isOver = false;
  #session: string | undefined;
  /** Proves to the host, after a cut, that we are who was let in. */
  #secret: string | undefined;
  /** Own edits leave in the order in which they were made, also when one waits for its files. */
  #outgoing: Promise<void> = Promise.resolve();
  /** How much of that has not left yet. */
  #queued = 0;
  /** Grows with every connection. What did not leave on the last one begins anew. */
  #line = 0;
  #gapRequest: Timer;
  #gapResync: Timer;
  #fileWait: Timer;
  #sweep: Timer;
  #stops: Array<() => void> = [];

  constructor(options: ClientOptions) {
    super();
    this.#options = options;
    this.#transport = options.transport;
    this.#applier = options.applier;
  }

  get id(): string | null {
    return this.#transport.id;
  }
  get isApproved(): boolean {
    return this.#isApproved;
  }
  getUsers(): Member[] {
    return [...this.users.values()];
  }

  async connect(): Promise<string> {
    const transport = this.#transport;
    this.#stops = [
      transport.listen('message', (_, message) => this.#receive(message)),
      transport.listen('peer-disconnected', () => {
        this.#isApproved = false;
        clearTimeout(this.#fileWait);
        this.#line++;
        for (const op of this.pendingOps) op.submittedAt = null;
      }),
      transport.listen('reconnecting', attempt => {
        if (!this.#isOver) this.emit('reconnecting', attempt);
      }),
      transport.listen('reconnected', () => {
        if (this.#isOver) return;
        this.#greet();
        this.emit('reconnected');
      }),
      transport.listen('fatal', ({error}) => this.emit('connection-failed', {error: error.message || String(error)}))
    ];
    const id = await transport.join(this.#options.roomId, {username: this.#options.username});
    this.#sweep = setInterval(() => this.#findUnanswered(), SWEEP);
    this.#greet();
    return id;
  }

  #greet(): void {
    const {username, roomId, handle} = this.#options;
    this.#transport.sendToHost(
      makeCtrl('hello', {
        protocolVersion: PROTOCOL_VERSION,
        username,
        roomId,
        handle: handle ?? undefined,
        lastAppliedSeq: this.lastAppliedSeq ?? undefined,
        session: this.#session,
        secret: this.#secret
      })
    );
    this.emit('awaiting-approval');
  }

  // Own edits

  /** Takes an edit that this editor has made already. */
  submitLocal<Type extends OpType>(type: Type, payload: OpPayloads[Type]): void {
    const clientOpId = ++this.#ownOps;
    const told = this.#options.names?.tell(type, payload, clientOpId) ?? payload;
    const pending: Pending = {
      clientOpId,
      type,
      payload: told,
      seen: this.#seen,
      submittedAt: null,
      isShown: true
    };
    this.pendingOps.push(pending);
    this.#applier.addOwn(pending);
    this.#propose(pending);
  }

  /** Number of the last edit that the project here really has: a large sprite may still be on its way into it. */
  get #seen(): number | null {
    const {firstWaiting} = this.#applier;
    const {lastAppliedSeq: last} = this;
    return last === null || firstWaiting === null ? last : Math.min(last, firstWaiting - 1);
  }

  #propose(pending: Pending): void {
    const {type, payload, clientOpId, seen} = pending;
    const {assetRefs} = payload as {assetRefs?: string[]};
    const proposal = makeProposal(type, payload, clientOpId, seen);
    const wrong = validateEnvelope(proposal);
    if (wrong) {
      this.pendingOps = this.pendingOps.filter(other => other !== pending);
      this.emit('resync-needed', wrong);
      return;
    }
    const line = this.#line;
    const mayGo = (): boolean => this.#isApproved && line === this.#line;
    const send = (): void => {
      if (mayGo() && this.#transport.sendToHost(proposal)) pending.submittedAt = performance.now();
    };
    // Whoever leaves the room now has no later moment.
    if (!this.#queued && !assetRefs?.length) return send();
    this.#sendInTurn(async () => {
      if (mayGo() && assetRefs?.length) await this.#options.sendFiles?.(assetRefs);
      send();
    });
  }

  #sendInTurn(work: () => unknown): void {
    this.#queued++;
    this.#outgoing = this.#outgoing
      .then(work)
      .catch(error => log.warn('Could not reach the host:', error))
      .then(() => void this.#queued--);
  }

  #findUnanswered(): void {
    const limit = performance.now() - ANSWER_WAIT;
    const lost = this.pendingOps.filter(({submittedAt}) => submittedAt !== null && submittedAt <= limit);
    if (!lost.length) return;
    this.pendingOps = this.pendingOps.filter(op => !lost.includes(op));
    this.emit('resync-needed', 'an edit was not answered');
  }

  submitLocalPresence(message: PresenceMessage): void {
    if (this.#isApproved) this.#transport.sendToHost(message);
  }

  cancelJoinRequest(): void {
    this.#end();
    this.#transport.sendToHost(makeCtrl('join-cancelled', {}));
  }

  #end(): void {
    this.#isOver = true;
    this.#isApproved = false;
    this.#transport.abortReconnect();
  }

  // Edits in the host's order

  #receiveOp(op: Op): void {
    const last = this.lastAppliedSeq;
    if (last !== null && op.seq <= last) return;
    // Its turn may come much later.
    const answered = op.clientId === this.id && this.pendingOps.find(({clientOpId}) => clientOpId === op.clientOpId);
    if (answered) answered.submittedAt = null;
    if (this.#buffer.size >= MOST_BUFFERED) {
      this.#dropBuffer();
      this.emit('resync-needed', 'too many edits wait');
      return;
    }
    this.#buffer.set(op.seq, op);
    void this.#drain();
  }

  /** Does all edits whose turn has come. */
  async #drain(): Promise<void> {
    if (this.#isApplying || this.#blocked) return;
    this.#isApplying = true;
    try {
      while (this.lastAppliedSeq !== null && !this.#blocked) {
        const op = this.#buffer.get(this.lastAppliedSeq + 1);
        if (!op) break;
        this.#buffer.delete(op.seq);
        if (!this.#acknowledge(op)) await this.#apply(op);
      }
    } finally {
      this.#isApplying = false;
    }
    this.#watchGap();
  }

  /** An own edit needs no doing: it is there. */
  #acknowledge({type, clientId, clientOpId, seq, payload}: Op): boolean {
    if (clientId !== this.id) return false;
    const at = this.pendingOps.findIndex(pending => pending.clientOpId === clientOpId);
    if (at < 0) return false;
    const [pending] = this.pendingOps.splice(at, 1);
    pending.seq = seq;
    const {firstWaiting} = this.#applier;
    this.#ordered = firstWaiting === null ? [] : [...this.#ordered, pending];
    const {names} = this.#options;
    // Edits that came before it may still be on their way into the project, with the names of that time.
    if (names) void this.#applier.run(() => names.confirm(type, payload, clientOpId));
    // The host may have put in what somebody else drew at the same time.
    const [ordered, own] = [payload, pending.payload] as Array<Partial<OpPayloads['costume-update']>>;
    const isShown = pending.isShown && ordered.svg === own.svg && ordered.bitmapData === own.bitmapData;
    if (isShown) this.lastAppliedSeq = seq;
    return isShown;
  }

  async #apply(op: Op): Promise<void> {
    const {type, payload, seq} = op;
    const missing = await this.#missingFiles(payload);
    if (this.lastAppliedSeq !== seq - 1) return;
    if (missing.length) {
      this.#blocked = op;
      this.#missing = new Set(missing);
      this.#watchFiles();
      this.emit('assets-needed', missing);
      return;
    }
    this.lastAppliedSeq = seq;
    const findLater = (): Pending[] =>
      findConflicts(
        op,
        [...this.#ordered.filter(own => own.seq! > seq), ...this.pendingOps]
          .filter(({isShown}) => isShown)
          .map(pending => ({...pending, payload: this.#options.names?.renew(pending) ?? pending.payload}))
      );
    this.#applier.apply(op, findLater).catch(error => {
      log.warn(`A member's "${type}" could not be done:`, error);
      this.emit('resync-needed', `"${type}" failed`);
    });
    this.emit('op-applied', op);
  }

  #watchFiles(): void {
    clearTimeout(this.#fileWait);
    this.#fileWait = setTimeout(() => this.emit('resync-needed', 'files did not come'), FILE_WAIT);
  }

  async #missingFiles(payload: object): Promise<string[]> {
    const {assetRefs} = payload as {assetRefs?: string[]};
    const {hasAsset} = this.#options;
    if (!assetRefs?.length || !hasAsset) return [];
    const found = await Promise.all(assetRefs.map(hasAsset));
    return assetRefs.filter((_, i) => !found[i]);
  }

  /** A file has come, or all may have. */
  resumeApply(file?: string): void {
    const op = this.#blocked;
    if (!op) return;
    if (file) {
      this.#missing.delete(file);
      if (this.#missing.size) return;
    }
    this.#blocked = null;
    clearTimeout(this.#fileWait);
    this.#buffer.set(op.seq, op);
    void this.#drain();
  }

  #watchGap(): void {
    const last = this.lastAppliedSeq;
    if (last !== null) for (const seq of this.#buffer.keys()) if (seq <= last) this.#buffer.delete(seq);
    if (!this.#buffer.size || this.#blocked || last === null) return this.#forgetGap();
    if (this.#gapRequest) return;
    this.#gapRequest = setTimeout(() => {
      if (!this.#buffer.size || this.lastAppliedSeq === null) return this.#forgetGap();
      this.#transport.sendToHost(makeCtrl('ops-request', {fromSeq: this.lastAppliedSeq + 1}));
      this.#gapResync = setTimeout(() => {
        this.#forgetGap();
        if (this.#buffer.size) this.emit('resync-needed', 'edits are missing');
      }, GAP_RESYNC);
    }, GAP_REQUEST);
  }

  #forgetGap(): void {
    clearTimeout(this.#gapRequest);
    clearTimeout(this.#gapResync);
    this.#gapRequest = this.#gapResync = undefined;
  }

  // The whole project

  /** Asks for the project, behind all edits that have been made here: it will have them. These files need not come. */
  requestSnapshot(present: string[]): void {
    this.lastAppliedSeq = null;
    this.#dropBuffer();
    this.#blocked = null;
    clearTimeout(this.#fileWait);
    this.#forgetGap();
    this.#sendInTurn(() => this.#transport.sendToHost(makeSnapshotMessage('snapshot-request', {present})));
  }

  /** To be called when all that was done here has been submitted. */
  confirmHeld(): void {
    this.#sendInTurn(() => this.#transport.sendToHost(makeCtrl('edits-held', {})));
  }

  /** The project that will be asked for has these edits. */
  #dropBuffer(): void {
    this.#forgetOrdered(Infinity);
    this.#buffer.clear();
  }

  /** Own edits with numbers up to this one need no answer any more. */
  #forgetOrdered(last: number): void {
    const ordered = new Set<number>();
    for (const op of this.#buffer.values()) if (op.seq <= last && op.clientId === this.id) ordered.add(op.clientOpId);
    this.pendingOps = this.pendingOps.filter(({clientOpId}) => !ordered.has(clientOpId));
  }

  /** The project has been loaded as it was after the edit with this number. */
  setBaseSeq(seq: number): void {
    this.#forgetOrdered(seq);
    // The others come back with the host's answer.
    for (const pending of this.pendingOps) pending.isShown = false;
    this.#ordered = [];
    this.#options.names?.clear();
    this.lastAppliedSeq = seq;
    void this.#drain();
  }

  // Messages

  #receive(message: Envelope): void {
    switch (message.kind) {
      case 'op':
        return this.#receiveOp(message);
      case 'reject': {
        const {clientOpId, reason = ''} = message.payload;
        const refused = this.pendingOps.find(pending => pending.clientOpId === clientOpId);
        this.pendingOps = this.pendingOps.filter(pending => pending !== refused);
        // The other project is on its way.
        if (reason === OTHER_PROJECT) this.emit('edits-lost');
        // Our copy has it already; the one that may be on its way has not.
        else if (this.lastAppliedSeq !== null) {
          // Unless somebody has deleted what it is about, which may still have to be done here.
          void this.#applier.run(() => {
            if (!refused || !this.#options.names?.refuse(refused)) this.emit('resync-needed', reason);
          });
        }
        return undefined;
      }
      case 'ctrl':
        return this.#control(message);
      case 'snapshot':
        this.emit('snapshot-message', message);
        return undefined;
      case 'asset':
        // A large file takes long on a slow line. While something comes, nothing is wrong.
        if (this.#blocked) this.#watchFiles();
        this.emit('asset-message', message, 'host');
        return undefined;
      case 'presence':
        if (message.payload.userId) this.emit('presence', message.payload.userId, message);
        return undefined;
      default:
        return undefined;
    }
  }

  #control({type, payload}: Ctrl): void {
    switch (type) {
      case 'join-approved':
        this.#enter(payload);
        this.emit('join-approved', {hostUsername: payload.hostUsername});
        break;
      case 'join-denied':
        this.#end();
        this.emit('join-denied', payload.reason ?? 'Join request was denied');
        break;
      case 'users-list':
        this.users.clear();
        for (const user of payload.users) this.users.set(user.id, user);
        this.#announceUsers();
        break;
      case 'user-joined':
        this.users.set(payload.user.id, payload.user);
        this.emit('user-joined', payload.user);
        this.#announceUsers();
        break;
      case 'user-left': {
        const user = this.users.get(payload.id);
        if (payload.id === this.#transport.hostPeerId) this.emit('host-left');
        else if (user) {
          this.users.delete(payload.id);
          this.emit('user-left', user);
          this.#announceUsers();
        }
        break;
      }
      case 'kick':
        this.#end();
        this.emit('kicked', payload.reason ?? 'You were removed from the room');
        break;
      case 'privacy-changed':
        this.emit('room-privacy-changed', payload.privacy);
        break;
      case 'resync-required':
        this.emit('resync-needed', 'the host asks for it');
        break;
      case 'edits-held':
      case 'edits-released':
        this.emit(type);
        break;
      case 'session-ready':
        if (payload.seq !== undefined && payload.digest !== undefined)
          this.emit('digest', {seq: payload.seq, digest: payload.digest});
        else this.emit('session-ready');
        break;
      default:
    }
  }

  #enter({session, lastOpId = 0, secret}: CtrlPayloads['join-approved']): void {
    this.#isApproved = true;
    this.#secret = secret;
    // These edits were meant for another project than the one that the host sends now.
    if (this.#session !== undefined && session !== this.#session) {
      const isSameHost = session?.split(' ')[0] === this.#session.split(' ')[0];
      const isLost = this.pendingOps.some(({clientOpId}) => clientOpId > lastOpId);
      this.pendingOps = [];
      this.lastAppliedSeq = null;
      this.#buffer.clear();
      if (!isSameHost) this.emit('restarted');
      else if (isLost) this.emit('edits-lost');
    }
    this.#session = session;
    // What the host has is in its project, which comes, or among the edits that we have missed.
    if (this.lastAppliedSeq === null) this.pendingOps = this.pendingOps.filter(op => op.clientOpId > lastOpId);
    for (const pending of this.pendingOps) {
      if (pending.clientOpId > lastOpId) this.#propose(pending);
      else pending.submittedAt = performance.now();
    }
    // The files that an edit waits for may have been on their way.
    this.resumeApply();
  }

  #announceUsers(): void {
    this.emit('users-updated', {users: this.getUsers()});
  }

  destroy(): void {
    // A closed window ends its connections without a word, and the others would wait for it.
    if (this.#isApproved) this.#transport.sendToHost(makeCtrl('join-cancelled', {}));
    this.#end();
    for (const stop of this.#stops) stop();
    clearInterval(this.#sweep);
    clearTimeout(this.#fileWait);
    this.#forgetGap();
    this.users.clear();
    this.pendingOps = [];
    this.#buffer.clear();
    this.removeAllListeners();
  }
}
