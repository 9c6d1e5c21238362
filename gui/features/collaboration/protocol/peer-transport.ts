import {EventEmitter} from '../../../../common/event-emitter';
import {createLogger} from '../../../../common/logger';
import {makeCtrl, validateEnvelope, type Envelope} from './envelope';
import {checkRoomCode, clientPeerIdFor, hostPeerIdFor, makeCollabError} from './room-code';

const log = createLogger('collaboration');

/** What this file needs of the library's connection to one other computer. */
export interface Connection {
  readonly peer: string;
  readonly open: boolean;
  readonly dataChannel?: Pick<RTCDataChannel, 'bufferedAmount' | 'addEventListener'> | null;
  on(event: 'open' | 'close', listener: () => void): unknown;
  on(event: 'data', listener: (data: unknown) => void): unknown;
  on(event: 'error', listener: (error: Error) => void): unknown;
  send(data: unknown): void | Promise<void>;
  close(): void;
}
/** And of its registration at the signalling server. */
export interface Peer {
  readonly destroyed: boolean;
  /** From the signalling server; connections to others stay. */
  readonly disconnected: boolean;
  on(event: 'open' | 'disconnected', listener: () => void): unknown;
  on(event: 'connection', listener: (connection: Connection) => void): unknown;
  on(event: 'error', listener: (error: Error & {type?: string}) => void): unknown;
  connect(
    id: string,
    options: {label: string; metadata: object; reliable: boolean; serialization?: string}
  ): Connection | undefined;
  reconnect(): void;
  destroy(): void;
}
export type CreatePeer = (id: string) => Peer | Promise<Peer>;

/** They say that the signalling server is not there. */
const SERVER_ERRORS = ['network', 'server-error', 'socket-error', 'socket-closed'];
const HEARTBEAT = 10_000;
/** Longer than three heartbeats: one may be late. */
const SILENCE = 30_000;
const DIAL = 15_000;
const REDIALS = 10;
const LONGEST_PAUSE = 16_000;
const pauseBefore = (attempt: number): number => Math.min(1000 * 2 ** (attempt - 1), LONGEST_PAUSE);

interface Line {
  connection: Connection;
  /** When bytes last came from there. */
  lastSeen: number;
  /** Of what the library has not handed to the connection yet. */
  queued: number;
}

interface TransportEvents {
  message: [from: string, message: Envelope];
  'peer-disconnected': [peer: string];
  reconnecting: [attempt: {attempt: number; delayMs: number}];
  reconnected: [];
  fatal: [failure: {error: Error}];
}

/** Connects a host with the members of its room: every other member has one line, to the host. */
export class PeerTransport extends EventEmitter<TransportEvents> {
  /** Ours. The library forgets it while the signalling server is gone. */
  id: string | null = null;
  roomId = '';
  hostPeerId: string | null = null;
  isHost = false;
  readonly #createPeer: CreatePeer;
  #peer: Peer | null = null;
  #isDestroyed = false;
  readonly #lines = new Map<string, Line>();
  #metadata: object = {};
  #heartbeat?: ReturnType<typeof setInterval>;
  #redial?: ReturnType<typeof setTimeout>;
  #signalling?: ReturnType<typeof setTimeout>;
  #attempts = 0;
  #mayRedial = true;
  /** Of the dial that is under way: the server does not know the host. */
  #onUnavailable: (() => void) | null = null;
  /** Ends what waits for an answer. */
  #giveUp: ((reason: Error) => void) | null = null;

  constructor(createPeer: CreatePeer) {
    super();
    this.#createPeer = createPeer;
  }

  async host(roomId: string): Promise<string> {
    this.#begin(roomId, true);
    const id = hostPeerIdFor(roomId);
    const peer = await this.#openPeer(id);
    peer.on('connection', connection => this.#accept(connection));
    this.#startHeartbeat();
    return id;
  }

  async join(roomId: string, metadata: object = {}): Promise<string> {
    this.#begin(roomId, false);
    this.#metadata = metadata;
    const id = clientPeerIdFor(roomId);
    await this.#openPeer(id);
    await this.#dial().catch(error => {
      if (error.collabCode !== 'DIAL_TIMEOUT' || this.#isDestroyed) throw error;
      // Computers in one network find each other by a single call to all of it, which may get lost.
      return this.#dial();
    });
    this.#startHeartbeat();
    return id;
  }

  #begin(roomId: string, isHost: boolean): void {
    const error = checkRoomCode(roomId);
    if (error) throw error;
    Object.assign(this, {roomId, isHost, hostPeerId: hostPeerIdFor(roomId)});
  }

  /** False when the message cannot go out. */
  send(to: string, message: Envelope): boolean {
    const line = this.#lines.get(to);
    if (!line?.connection.open) return false;
    const wrong = validateEnvelope(message);
    if (wrong) {
      log.warn(`A "${message.type}" message is not sent: ${wrong}`);
      return false;
    }
    try {
      const size = sizeOf(message);
      line.queued += size;
      void Promise.resolve(line.connection.send(message))
        .catch(() => {})
        .then(() => {
          line.queued -= size;
        });
      return true;
    } catch {
      return false;
    }
  }

  sendToHost(message: Envelope): boolean {
    return !this.isHost && this.hostPeerId !== null && this.send(this.hostPeerId, message);
  }

  broadcast(message: Envelope, recipients: Iterable<string>, except?: string): void {
    for (const id of recipients) if (id !== except) this.send(id, message);
  }

  /** How many bytes still wait to go there; "host" is the host. */
  bufferedAmount(to: string): number {
    const line = this.#lines.get(to === 'host' ? this.hostPeerId! : to);
    return line ? line.queued + (line.connection.dataChannel?.bufferedAmount ?? 0) : 0;
  }

  /** Nobody is told that it ended. */
  closeConnection(id: string): void {
    const line = this.#lines.get(id);
    this.#lines.delete(id);
    // What was sent last, such as the reason, still has to arrive.
    if (line) setTimeout(() => line.connection.close(), 500);
  }

  abortReconnect(): void {
    this.#mayRedial = false;
    clearTimeout(this.#redial);
    this.#redial = undefined;
  }

  destroy(): void {
    this.#isDestroyed = true;
    this.#onUnavailable = null;
    this.#giveUp?.(givenUp());
    clearInterval(this.#heartbeat);
    clearTimeout(this.#redial);
    clearTimeout(this.#signalling);
    this.#lines.clear();
    // The goodbye still has to arrive.
    const peer = this.#peer;
    setTimeout(() => peer?.destroy(), 500);
    this.#peer = null;
    this.id = null;
    this.removeAllListeners();
  }

  // The signalling server

  async #openPeer(id: string): Promise<Peer> {
    const peer = await this.#createPeer(id);
    if (this.#isDestroyed) {
      peer.destroy();
      throw givenUp();
    }
    this.#peer = peer;
    this.id = id;
    await this.#inTime(unreachable(), (resolve, reject) => {
      let isOpen = false;
      peer.on('open', () => {
        isOpen = true;
        resolve();
      });
      peer.on('error', error => {
        if (!isOpen) reject(this.#describe(error));
        else if (error.type === 'peer-unavailable') this.#onUnavailable?.();
        else if (peer.destroyed && !this.#isDestroyed) this.emit('fatal', {error: this.#describe(error)});
        else if (!SERVER_ERRORS.includes(error.type ?? '')) log.warn('The connection has a problem:', error);
      });
    });
    peer.on('disconnected', () => this.#returnToServer(1));
    return peer;
  }

  /** Without the server the room lives on, but nobody finds it. */
  #returnToServer(attempt: number): void {
    if (this.#isDestroyed || this.#signalling) return;
    this.#signalling = setTimeout(() => {
      this.#signalling = undefined;
      const peer = this.#peer;
      if (this.#isDestroyed || !peer || peer.destroyed || !peer.disconnected) return;
      try {
        peer.reconnect();
      } catch (error) {
        log.warn('The collaboration server is not there:', error);
      }
      this.#returnToServer(attempt + 1);
    }, pauseBefore(attempt));
  }

  #describe(error: Error & {type?: string}): Error {
    if (error.type === 'unavailable-id')
      return makeCollabError('ROOM_TAKEN', `Somebody is hosting room "${this.roomId}" already.`);
    if (SERVER_ERRORS.includes(error.type ?? '')) return unreachable();
    return error;
  }

  /** The work fails with `late` when nobody answers, and with the end of this transport. */
  async #inTime(late: Error, work: (resolve: () => void, reject: (error: Error) => void) => void): Promise<void> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    try {
      await new Promise<void>((resolve, reject) => {
        this.#giveUp = reject;
        timer = setTimeout(() => reject(late), DIAL);
        work(resolve, reject);
      });
    } finally {
      clearTimeout(timer);
      this.#giveUp = null;
    }
  }

  // Lines

  async #dial(): Promise<void> {
    const host = this.hostPeerId!;
    const room = `"${this.roomId}"`;
    let connection: Connection | undefined;
    const late = `Room ${room} did not respond. The host may have a slow or blocked connection.`;
    try {
      await this.#inTime(makeCollabError('DIAL_TIMEOUT', late), (resolve, reject) => {
        this.#onUnavailable = () =>
          reject(makeCollabError('ROOM_NOT_FOUND', `Nobody is hosting room ${room} right now.`));
        const failed = new Error(`Could not connect to room ${room}.`);
        connection = this.#peer!.connect(host, {label: 'collaboration', metadata: this.#metadata, reliable: true});
        if (!connection) return reject(failed);
        connection.on('open', resolve);
        connection.on('error', error => reject(error ?? failed));
        connection.on('close', () => reject(failed));
      });
      if (this.#isDestroyed) throw givenUp();
      this.#register(connection!);
    } catch (error) {
      connection?.close();
      throw error;
    } finally {
      this.#onUnavailable = null;
    }
  }

  #accept(connection: Connection): void {
    const register = (): void => {
      if (!this.#isDestroyed) this.#register(connection);
    };
    if (connection.open) register();
    else connection.on('open', register);
    connection.on('error', () => this.#end(connection));
  }

  #register(connection: Connection): void {
    // Somebody else may have taken the id. Nothing that the former one was allowed holds for the new line.
    const former = this.#lines.get(connection.peer)?.connection;
    if (former) {
      this.#end(former);
      former.close();
    }
    const line: Line = {connection, lastSeen: performance.now(), queued: 0};
    this.#lines.set(connection.peer, line);
    const noteLife = (): void => {
      line.lastSeen = performance.now();
    };
    // A large message is told when all of it is there, which may take longer than a silence may.
    connection.dataChannel?.addEventListener('message', noteLife);
    connection.on('data', data => {
      noteLife();
      if (this.#lines.get(connection.peer) === line) this.#receive(connection.peer, data);
    });
    connection.on('close', () => this.#end(connection));
  }

  #receive(from: string, data: unknown): void {
    if (this.#isDestroyed) return;
    const wrong = validateEnvelope(data);
    if (wrong) {
      log.warn(`A message is passed over: ${wrong}`);
      return;
    }
    const message = data as Envelope;
    if (message.type === 'ping') this.send(from, makeCtrl('pong', {}));
    else if (message.type !== 'pong') this.emit('message', from, message);
  }

  #startHeartbeat(): void {
    this.#heartbeat = setInterval(() => {
      for (const [id, {connection, lastSeen}] of this.#lines) {
        if (performance.now() - lastSeen <= SILENCE) this.send(id, makeCtrl('ping', {}));
        else {
          this.#end(connection);
          connection.close();
        }
      }
    }, HEARTBEAT);
  }

  #end(connection: Connection): void {
    const id = connection.peer;
    // A connection that was replaced may end later than its successor began.
    if (this.#isDestroyed || this.#lines.get(id)?.connection !== connection) return;
    this.#lines.delete(id);
    this.emit('peer-disconnected', id);
    if (!this.isHost && id === this.hostPeerId) this.#scheduleRedial();
  }

  #scheduleRedial(): void {
    if (this.#isDestroyed || !this.#mayRedial || this.#redial) return;
    const attempt = ++this.#attempts;
    if (attempt > REDIALS) {
      const error = new Error(
        'Unable to establish a stable connection after multiple attempts. Please check your network connection and try again.'
      );
      this.emit('fatal', {error});
      return;
    }
    const delayMs = pauseBefore(attempt);
    this.emit('reconnecting', {attempt, delayMs});
    this.#redial = setTimeout(() => {
      void this.#dial().then(
        () => {
          this.#redial = undefined;
          this.#attempts = 0;
          if (!this.#isDestroyed) this.emit('reconnected');
        },
        () => {
          this.#redial = undefined;
          this.#scheduleRedial();
        }
      );
    }, delayMs);
  }
}

const givenUp = (): Error => new Error('The connection was given up');
const unreachable = (): Error => makeCollabError('SERVER_UNREACHABLE', 'The collaboration server cannot be reached.');

/** Nearly: only files are large. */
function sizeOf({payload}: Envelope): number {
  const {data} = payload as {data?: string | Uint8Array};
  return (data?.length ?? 0) + 200;
}
