import {EventEmitter} from '../../../../common/event-emitter';
import type {Connection, Peer} from '../protocol/peer-transport';

type Listener = (...args: any[]) => void;

/** What is undefined arrives as null, as through the real encoding. */
function travel(value: unknown): unknown {
  if (value === undefined) return null;
  if (value instanceof Uint8Array) return value.slice();
  if (Array.isArray(value)) return value.map(travel);
  if (typeof value !== 'object' || !value) return value;
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, travel(member)]));
}

/** For tests: a signalling server and the lines between its peers, in memory. */
export class TestNetwork {
  readonly peers = new Map<string, TestPeer>();
  readonly lines: TestConnection[] = [];
  /** How long a message takes, in milliseconds. */
  delay: () => number = () => 20;
  isServerThere = true;

  readonly createPeer = (id: string): Peer => new TestPeer(this, id);

  /** Everybody forgets who they were, as with the real library. Open lines stay. */
  stopServer(): void {
    this.isServerThere = false;
    const peers = [...this.peers.values()];
    this.peers.clear();
    for (const peer of peers) peer.loseServer();
  }

  /** Takes a peer away that says no goodbye. */
  kill(id: string): void {
    this.peers.delete(id);
    this.cut(id);
  }

  /** Ends the lines of a peer as a lost network does: both ends notice. */
  cut(id: string): void {
    for (const line of this.lines.filter(({open, owner, peer}) => open && (owner === id || peer === id))) line.close();
  }
}

class TestPeer extends EventEmitter implements Peer {
  destroyed = false;
  disconnected = false;
  id: string | null = null;

  constructor(
    readonly network: TestNetwork,
    readonly wanted: string
  ) {
    super();
    this.#register();
  }

  #register(): void {
    const {network, wanted} = this;
    this.id = wanted;
    setTimeout(() => {
      const fail = (type: string): void => {
        this.emit('error', Object.assign(new Error(type), {type}));
        this.loseServer();
      };
      if (!network.isServerThere) return fail('network');
      if (network.peers.has(wanted)) return fail('unavailable-id');
      network.peers.set(wanted, this);
      this.emit('open');
      return undefined;
    }, network.delay());
  }

  loseServer(): void {
    this.disconnected = true;
    this.id = null;
    this.emit('disconnected');
  }

  connect(id: string): Connection {
    const near = new TestConnection(this.network, this.wanted, id);
    setTimeout(() => {
      const other = this.network.peers.get(id);
      if (!other || !this.network.isServerThere)
        return void this.emit('error', Object.assign(new Error('no peer'), {type: 'peer-unavailable'}));
      const far = new TestConnection(this.network, id, this.wanted);
      near.other = far;
      far.other = near;
      other.emit('connection', far);
      for (const end of [far, near]) end.begin();
      return undefined;
    }, this.network.delay());
    return near;
  }

  reconnect(): void {
    this.disconnected = false;
    this.#register();
  }

  destroy(): void {
    this.destroyed = true;
    // Its successor may have the same name.
    if (this.network.peers.get(this.wanted) === this) this.network.peers.delete(this.wanted);
    this.network.cut(this.wanted);
  }
}

class TestConnection implements Connection {
  other: TestConnection | null = null;
  open = false;
  readonly #events = new EventEmitter();
  #lastArrival = 0;

  constructor(
    readonly network: TestNetwork,
    readonly owner: string,
    readonly peer: string
  ) {
    network.lines.push(this);
  }

  begin(): void {
    this.open = true;
    this.#events.emit('open');
  }

  on(event: string, listener: Listener): void {
    this.#events.on(event, listener);
  }

  send(message: unknown): void {
    if (!this.open) throw new Error('The line is not open');
    const copy = travel(message);
    // In the order in which they were sent.
    this.#lastArrival = Math.max(this.#lastArrival, Date.now() + this.network.delay());
    setTimeout(() => {
      if (this.other?.open) this.other.#events.emit('data', copy);
    }, this.#lastArrival - Date.now());
  }

  close(): void {
    if (!this.open) return;
    this.open = false;
    this.#events.emit('close');
    setTimeout(() => this.other?.close(), this.network.delay());
  }
}
