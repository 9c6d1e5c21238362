/*
 * Carries whole projects between host and members in chunks. The sender answers with a begin
 * message and a first window of chunks, and acknowledgements release the following ones. The
 * receiver gathers them, puts back the files it said it had, applies the project and then sets the
 * session's base to the edit number of the snapshot. A stalled or failed transfer makes it ask
 * again, up to a limit. In the other direction pushProject sends the host a project opened by a
 * member, which the sender collects and emits as 'project-pushed'.
 */
import {EventEmitter} from '../../../../common/event-emitter';
import {createLogger} from '../../../../common/logger';
import {whenRoom} from './asset-transfer';
import {chunkOf, countChunks, IncomingFile} from '../protocol/chunks';
import type {ClientSession} from '../sessions/client-session';
import {makeSnapshotMessage, type SnapshotMessage, type SnapshotPayloads} from '../protocol/envelope';
import type {HostSession} from '../sessions/host-session';
import {MAX_PRESENT} from '../protocol/payload-checks';
import type {PeerTransport} from '../protocol/peer-transport';
import {putBack} from './shared-files';

const log = createLogger('collaboration');

/** So many pieces are on their way at a time. */
const WINDOW = 4;
/**
 * Milliseconds without progress, not for the whole transfer: each accepted chunk starts the time
 * anew.
 */
const STALL = 60_000;
const ATTEMPTS = 5;

/** The host's project with the number of the last edit that it has. */
export interface Snapshot extends Pick<
  SnapshotPayloads['snapshot-begin'],
  'projectId' | 'atSeq' | 'targetIds' | 'extensions'
> {
  project: Uint8Array;
}
/**
 * One transfer to one member. `next` is the index of the chunk to send next and `acknowledged`
 * counts the confirmed ones, so their difference is what is on its way. `bytes` is absent while
 * the snapshot is still being taken.
 */
interface Outgoing {
  transferId: string;
  bytes?: Uint8Array;
  next: number;
  acknowledged: number;
}

/** Gives members the whole project, and takes the one that a member has opened in its place. */
export class SnapshotSender extends EventEmitter<{
  'project-pushed': [{peerId: string; buffer: Uint8Array; targetIds: Snapshot['targetIds']}];
}> {
  readonly #transport: PeerTransport;
  readonly #takeSnapshot: (present: readonly string[]) => Promise<Snapshot>;
  /**
   * One transfer for each member: a new one replaces the old, whose acknowledgements then no
   * longer match by transferId.
   */
  readonly #outgoing = new Map<string, Outgoing>();
  readonly #pushes = new Map<string, {begin: SnapshotPayloads['snapshot-push']; file: IncomingFile}>();
  readonly #stops: Array<() => void>;
  #count = 0;

  /** A snapshot may lack the files that the member has. */
  constructor(
    session: HostSession,
    transport: PeerTransport,
    takeSnapshot: (present: readonly string[]) => Promise<Snapshot>
  ) {
    super();
    this.#transport = transport;
    this.#takeSnapshot = takeSnapshot;
    this.#stops = [
      session.listen('snapshot-needed', ({peerId}) => void this.startTransfer(peerId)),
      session.listen('snapshot-message', (message, from) => this.#receive(from, message)),
      session.listen('user-left', ({id}) => {
        // A snapshot that is still being taken for this member then finds its entry gone in
        // startTransfer and is not sent.
        this.#outgoing.delete(id);
        this.#pushes.delete(id);
      })
    ];
  }

  async startTransfer(peer: string, present: readonly string[] = []): Promise<void> {
    const transfer: Outgoing = {transferId: `snapshot-${++this.#count}`, next: 0, acknowledged: 0};
    // Entered before the await, so that the object itself can show afterwards whether this
    // transfer is still the current one.
    this.#outgoing.set(peer, transfer);
    try {
      const {project, ...about} = await this.#takeSnapshot(present);
      // Meanwhile the member may have left, or asked once more.
      if (this.#outgoing.get(peer) !== transfer) return;
      transfer.bytes = project;
      const {transferId} = transfer;
      const begin = {transferId, totalBytes: project.length, chunkCount: countChunks(project), ...about};
      this.#transport.send(peer, makeSnapshotMessage('snapshot-begin', begin));
      // Of ten chunks, 0 to 3 go now and 4 to 9 follow one by one as acknowledgements come. With
      // fewer than four, the surplus calls do nothing.
      for (let i = 0; i < WINDOW; i++) this.#sendNext(peer, transfer);
    } catch (error) {
      log.error('The project could not be sent:', error);
      // A newer transfer to the same member may stand here by now, and it must survive the failure
      // of this one.
      if (this.#outgoing.get(peer) === transfer) this.#outgoing.delete(peer);
    }
  }

  #sendNext(peer: string, transfer: Outgoing): void {
    const {transferId, bytes} = transfer;
    if (!bytes || transfer.next >= countChunks(bytes)) return;
    const index = transfer.next++;
    this.#transport.send(peer, makeSnapshotMessage('snapshot-chunk', {transferId, index, data: chunkOf(bytes, index)}));
  }

  #receive(from: string, {type, payload}: SnapshotMessage): void {
    switch (type) {
      case 'snapshot-request':
        void this.startTransfer(from, payload.present);
        break;
      case 'snapshot-ack': {
        const transfer = this.#outgoing.get(from);
        // Passes over acknowledgements of a replaced transfer and those beyond what was sent.
        // While the snapshot is being taken both counters are 0, so this also stops there, and
        // `bytes` is set on the next line.
        if (transfer?.transferId !== payload.transferId || transfer.acknowledged >= transfer.next) break;
        // With ten chunks, acknowledgements one to six each release another chunk, seven to nine
        // find none left, and the tenth ends the transfer.
        if (++transfer.acknowledged === countChunks(transfer.bytes!)) this.#outgoing.delete(from);
        else this.#sendNext(from, transfer);
        break;
      }
      case 'snapshot-push': {
        const {totalBytes, chunkCount} = payload;
        // A new push from the same member replaces its unfinished one, whose late chunks then fail
        // the transferId check.
        this.#pushes.set(from, {begin: payload, file: new IncomingFile(totalBytes, chunkCount)});
        break;
      }
      case 'snapshot-chunk': {
        const push = this.#pushes.get(from);
        if (push?.begin.transferId === payload.transferId) push.file.add(payload.index, payload.data);
        break;
      }
      case 'snapshot-push-complete': {
        const push = this.#pushes.get(from);
        if (push?.begin.transferId !== payload.transferId) break;
        this.#pushes.delete(from);
        // The complete message alone is not enough: the project is emitted only if all its chunks
        // have arrived and take returns bytes.
        const buffer = push.file.isWhole ? push.file.take() : null;
        if (buffer) this.emit('project-pushed', {peerId: from, buffer, targetIds: push.begin.targetIds});
        break;
      }
      default:
    }
  }

  destroy(): void {
    for (const stop of this.#stops) stop();
    this.#outgoing.clear();
    this.#pushes.clear();
    this.removeAllListeners();
  }
}

type Begin = SnapshotPayloads['snapshot-begin'];

/** A member's side: gets the host's project, and asks for it again whenever the own copy may differ. */
export class SnapshotReceiver extends EventEmitter<{
  'download-start': [{totalBytes: number}];
  'download-progress': [{loaded: number; total: number}];
  'download-complete': [];
  'download-error': [{error: unknown; isLast: boolean}];
}> {
  readonly #session: ClientSession;
  readonly #transport: PeerTransport;
  readonly #apply: (snapshot: Snapshot) => Promise<void>;
  readonly #getFiles: () => Record<string, Uint8Array>;
  /** Files that need not come, for all copies that are asked for: an earlier answer may still be on its way. */
  #present: Record<string, Uint8Array> = {};
  readonly #stops: Array<() => void>;
  #incoming: {begin: Begin; file: IncomingFile} | null = null;
  #stall?: ReturnType<typeof setTimeout>;
  /**
   * Requests since the last applied snapshot. Success and giving up both set it back to 0, so that
   * a later resync has all its attempts again.
   */
  #attempts = 0;
  #isDestroyed = false;

  /** `getFiles` gives those of the room's project that are here. */
  constructor(
    session: ClientSession,
    transport: PeerTransport,
    apply: (snapshot: Snapshot) => Promise<void>,
    getFiles: () => Record<string, Uint8Array>
  ) {
    super();
    this.#getFiles = getFiles;
    this.#session = session;
    this.#transport = transport;
    this.#apply = apply;
    this.#stops = [session.listen('snapshot-message', message => void this.#receive(message))];
  }

  /** Asks for the project anew. */
  requestResync(): void {
    // Calls one to five send a request. The sixth in a row reports the last error instead and asks
    // for nothing.
    if (++this.#attempts > ATTEMPTS) {
      this.#attempts = 0;
      this.emit('download-error', {
        error: new Error('Failed to synchronize with the host after multiple attempts'),
        isLast: true
      });
      return;
    }
    // Chunks of the abandoned copy are ignored from here until a new begin arrives.
    this.#incoming = null;
    this.#watchStall();
    // If that fails, one of them may be at fault.
    const files = this.#attempts === 1 ? Object.entries(this.#getFiles()).slice(0, MAX_PRESENT) : [];
    // Added to the earlier ones, not put in their place. A file that the archive does bring takes
    // precedence over its copy here, as putBack drops that one.
    this.#present = {...this.#present, ...Object.fromEntries(files)};
    this.#session.requestSnapshot(files.map(([name]) => name));
  }

  /** The host sends the project by itself. Should that fail, it is asked for. */
  expect(): void {
    this.#watchStall();
  }

  #watchStall(): void {
    clearTimeout(this.#stall);
    this.#stall = setTimeout(() => this.#fail(new Error('snapshot transfer stalled')), STALL);
  }

  #fail(error: unknown): void {
    clearTimeout(this.#stall);
    this.#incoming = null;
    // isLast is false here even when no attempt is left. requestResync then emits a second error
    // with isLast true.
    this.emit('download-error', {error, isLast: false});
    this.requestResync();
  }

  async #receive({type, payload}: SnapshotMessage): Promise<void> {
    if (type === 'snapshot-begin') {
      this.#incoming = {begin: payload, file: new IncomingFile(payload.totalBytes, payload.chunkCount)};
      this.#watchStall();
      this.emit('download-start', {totalBytes: payload.totalBytes});
    } else if (type === 'snapshot-chunk' && this.#incoming) {
      const {begin, file} = this.#incoming;
      const {transferId, index, data} = payload;
      // A chunk of another transfer, or one that add turns down, neither renews the stall time nor
      // is acknowledged.
      if (transferId !== begin.transferId || !file.add(index, data)) return;
      this.#watchStall();
      // This is what makes the sender release its next chunk; without it the transfer would stop
      // after the first window.
      this.#transport.sendToHost(makeSnapshotMessage('snapshot-ack', {transferId, index}));
      this.emit('download-progress', {loaded: file.loaded, total: file.totalBytes});
      if (file.isWhole) await this.#finish(begin, file);
    }
  }

  async #finish({transferId, projectId, atSeq, targetIds, extensions}: Begin, file: IncomingFile): Promise<void> {
    // Cleared before the project is applied, so that a begin arriving meanwhile gets a place of
    // its own. The timer stops too, since applying may take longer than the stall time.
    this.#incoming = null;
    clearTimeout(this.#stall);
    const project = file.take();
    if (!project)
      return this.#fail(new Error(`snapshot size mismatch: expected ${file.totalBytes}, got ${file.loaded}`));
    this.emit('download-complete');
    try {
      const present = this.#present;
      const whole = Object.keys(present).length ? await putBack(project, present) : project;
      await this.#apply({project: whole, projectId, atSeq, targetIds, extensions});
    } catch (error) {
      // After destroy, a failure must not start another request and timer.
      if (!this.#isDestroyed) this.#fail(error);
      return undefined;
    }
    if (this.#isDestroyed) return undefined;
    this.#attempts = 0;
    // Only after apply has succeeded: the base must not name edits that the project here does not
    // contain yet.
    this.#session.setBaseSeq(atSeq);
    this.#transport.sendToHost(makeSnapshotMessage('snapshot-complete', {transferId}));
    return undefined;
  }

  destroy(): void {
    this.#isDestroyed = true;
    for (const stop of this.#stops) stop();
    clearTimeout(this.#stall);
    this.#incoming = null;
    this.removeAllListeners();
  }
}

/** Offers the host the project that was opened here. False when the line is cut. */
export async function pushProject(
  transport: PeerTransport,
  bytes: Uint8Array,
  targetIds: Snapshot['targetIds']
): Promise<boolean> {
  // Time and random digits keep chunks of an earlier push from being counted towards this one.
  const transferId = `push-${Date.now()}-${Math.random().toString(36).slice(2, 10)}`;
  const chunkCount = countChunks(bytes);
  const send = <Type extends keyof SnapshotPayloads>(type: Type, payload: SnapshotPayloads[Type]): boolean =>
    transport.sendToHost(makeSnapshotMessage(type, payload));
  send('snapshot-push', {transferId, totalBytes: bytes.length, chunkCount, targetIds});
  for (let index = 0; index < chunkCount; index++) {
    // A transport without an id ends the wait early; the result of the following send then decides
    // whether the push goes on.
    await whenRoom(transport, 'host', () => transport.id === null);
    if (!send('snapshot-chunk', {transferId, index, data: chunkOf(bytes, index)})) return false;
  }
  return send('snapshot-push-complete', {transferId});
}
