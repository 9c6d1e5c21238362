/*
 * Plays a signalling server and the lines between peers with timers and shared memory, so that
 * several peers can talk within one process. A peer enters itself in the network's map after a
 * delay; connecting looks up the other peer there and links two ends, one for each side. What one
 * end sends is copied, delayed and emitted on its counterpart. A closed end tells the other after
 * a delay, whereas a cut closes both at once.
 */
import {EventEmitter} from '../../common/event-emitter';
import type {Connection, Peer} from './peer-transport';

type Listener = (...args: any[]) => void;

/** What is undefined arrives as null, as through the real encoding. */
const travel = (message: unknown): unknown =>
  JSON.parse(JSON.stringify(message, (_, value) => (value === undefined ? null : value)));

/** For tests: a signalling server and the lines between its peers, in memory. */
export class TestNetwork {
  /**
   * By id, and only from the moment they have opened: during the opening delay nobody can reach
   * them.
   */
  readonly peers = new Map<string, TestPeer>();
  readonly lines: TestConnection[] = [];
  /** How long a message takes, in milliseconds. */
  delay: () => number = () => 20;
  /**
   * Read when a delay has passed, not when it starts. Lines that are already open go on without
   * the server.
   */
  isServerThere = true;

  readonly createPeer = (id: string): Peer => new TestPeer(this, id);

  /** Ends the lines of a peer as a lost network does: both ends notice. */
  cut(id: string): void {
    // Both ends of a line are in the list and close here together, so messages still on their way
    // are dropped.
    for (const line of this.lines.filter(({open, owner, peer}) => open && (owner === id || peer === id))) line.close();
  }
}

class TestPeer extends EventEmitter implements Peer {
  destroyed = false;
  disconnected = false;

  constructor(
    readonly network: TestNetwork,
    readonly id: string
  ) {
    super();
    // Put off, so that whoever makes the peer can attach listeners before it opens or fails.
    setTimeout(() => {
      const fail = (type: string): void => void this.emit('error', Object.assign(new Error(type), {type}));
      if (!network.isServerThere) return fail('network');
      if (network.peers.has(id)) return fail('unavailable-id');
      network.peers.set(id, this);
      this.emit('open');
      return undefined;
    }, network.delay());
  }

  connect(id: string): Connection {
    const near = new TestConnection(this.network, this.id, id);
    setTimeout(() => {
      const other = this.network.peers.get(id);
      if (!other || !this.network.isServerThere)
        return void this.emit('error', Object.assign(new Error('no peer'), {type: 'peer-unavailable'}));
      const far = new TestConnection(this.network, id, this.id);
      near.other = far;
      far.other = near;
      // The other side must receive its end before it opens, or its listeners would miss that
      // event.
      other.emit('connection', far);
      for (const end of [far, near]) end.begin();
      return undefined;
    }, this.network.delay());
    return near;
  }

  reconnect(): void {
    this.disconnected = false;
  }

  destroy(): void {
    this.destroyed = true;
    this.network.peers.delete(this.id);
    this.network.cut(this.id);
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
    // If one message is due at 50 ms, another sent at 10 ms with a delay of 20 waits until 50 as
    // well, not 30.
    setTimeout(() => {
      if (this.other?.open) this.other.#events.emit('data', copy);
    }, this.#lastArrival - Date.now());
  }

  close(): void {
    // The other end closes this one in return; without this check the two would go on forever.
    if (!this.open) return;
    this.open = false;
    this.#events.emit('close');
    setTimeout(() => this.other?.close(), this.network.delay());
  }
}
