/*
 * Moves single asset files between members, each as a begin message followed by numbered chunks. A
 * member asks the host for the names it lacks; the host sends what it finds, names the rest and
 * remembers who wanted them. Incoming chunks gather until a file is whole, then it goes to
 * storeAsset, and an accepted file is announced and passed on to those who wait for it. Host and
 * member use the same class, told apart by isHost. After destroy, sends under way stop at their
 * next check.
 */
import {EventEmitter} from '../../../../common/event-emitter';
import {createLogger} from '../../../../common/logger';
import {chunkOf, countChunks, IncomingFile} from '../protocol/chunks';
import {makeAssetMessage, type AssetMessage, type AssetPayloads} from '../protocol/envelope';
import {MAX_FILES} from '../protocol/payload-checks';
import type {PeerTransport} from '../protocol/peer-transport';
import type {Session} from '../sessions/session';

const log = createLogger('collaboration');

/** What may wait on a connection before the next piece goes, so that edits come through between them. */
const MOST_WAITING = 131072;
/**
 * Milliseconds between two looks at the buffer, which is polled.
 */
const LOOK_AGAIN = 50;

export interface AssetTransferOptions {
  isHost: boolean;
  session: Session;
  transport: PeerTransport;
  getAsset(md5ext: string): Promise<Uint8Array | null>;
  /** False when the file is refused. */
  storeAsset(md5ext: string, bytes: Uint8Array): boolean;
}

/** Waits until the connection to a member has room for more. */
export async function whenRoom(transport: PeerTransport, peer: string, isOver: () => boolean): Promise<void> {
  // Exactly 131072 still waits, 131071 lets the next piece go. isOver is asked again after each
  // pause, so a wait ends even if the buffer never drains.
  while (!isOver() && transport.bufferedAmount(peer) >= MOST_WAITING)
    await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN));
}

/** Gives members the files of costumes and sounds that they lack. "host" names the host. */
export class AssetTransfer extends EventEmitter<{
  'asset-received': [md5ext: string];
  'asset-unavailable': [{md5exts: string[]}];
}> {
  readonly #options: AssetTransferOptions;
  /**
   * The key joins sender and file name, so that the same file coming from two members at once does
   * not mix its chunks.
   */
  readonly #incoming = new Map<string, IncomingFile>();
  /**
   * Names already asked for, which requestFromHost skips. A finished file, an 'asset-unavailable'
   * or forgetRequests takes them out again.
   */
  readonly #requested = new Set<string>();
  /** Who has asked for a file that the host did not have. */
  readonly #waiting = new Map<string, Set<string>>();
  #isDestroyed = false;
  readonly #stop: () => void;

  constructor(options: AssetTransferOptions) {
    super();
    this.#options = options;
    this.#stop = options.session.listen('asset-message', (message, from) => void this.#receive(from, message));
  }

  #send<Type extends keyof AssetPayloads>(peer: string, type: Type, payload: AssetPayloads[Type]): boolean {
    const {transport} = this.#options;
    const message = makeAssetMessage(type, payload);
    return peer === 'host' ? transport.sendToHost(message) : transport.send(peer, message);
  }

  /** False when the file is unknown or did not get through. */
  async sendAsset(peer: string, md5ext: string): Promise<boolean> {
    const bytes = await this.#options.getAsset(md5ext);
    // The object may have been destroyed while getAsset was pending.
    if (!bytes || this.#isDestroyed) return false;
    const chunkCount = countChunks(bytes);
    if (!this.#send(peer, 'asset-begin', {md5ext, totalBytes: bytes.length, chunkCount})) return false;
    for (let index = 0; index < chunkCount; index++) {
      await whenRoom(this.#options.transport, peer, () => this.#isDestroyed);
      if (this.#isDestroyed || !this.#send(peer, 'asset-chunk', {md5ext, index, data: chunkOf(bytes, index)}))
        return false;
    }
    return true;
  }

  async sendAssets(peer: string, md5exts: readonly string[]): Promise<void> {
    // One file after the other, and a file that fails does not keep the next ones from being
    // tried.
    for (const md5ext of md5exts) await this.sendAsset(peer, md5ext);
  }

  requestFromHost(md5exts: readonly string[]): void {
    const fresh = md5exts.filter(md5ext => !this.#requested.has(md5ext));
    if (!fresh.length) return;
    for (const md5ext of fresh) this.#requested.add(md5ext);
    // A message carries at most MAX_FILES names: twice that number plus one goes out as three
    // messages.
    for (let at = 0; at < fresh.length; at += MAX_FILES)
      this.#send('host', 'asset-request', {md5exts: fresh.slice(at, at + MAX_FILES)});
  }

  /** After a new connection, what was asked for has to be asked for again. */
  forgetRequests(): void {
    this.#requested.clear();
  }

  async #receive(from: string, {type, payload}: AssetMessage): Promise<void> {
    const {isHost} = this.#options;
    switch (type) {
      case 'asset-request':
        if (isHost) await this.#serve(from, payload.md5exts);
        break;
      case 'asset-unavailable':
        if (isHost) break;
        for (const md5ext of payload.md5exts) this.#requested.delete(md5ext);
        this.emit('asset-unavailable', {md5exts: payload.md5exts});
        break;
      case 'asset-begin':
        // A second begin for the same file from the same sender starts over and drops the chunks
        // gathered so far.
        this.#incoming.set(`${from}:${payload.md5ext}`, new IncomingFile(payload.totalBytes, payload.chunkCount));
        break;
      case 'asset-chunk': {
        const key = `${from}:${payload.md5ext}`;
        const file = this.#incoming.get(key);
        // A chunk without a begin, or one that add turns down, goes no further. Only the chunk
        // that makes the file whole reaches #finish.
        if (!file?.add(payload.index, payload.data) || !file.isWhole) break;
        this.#incoming.delete(key);
        this.#finish(payload.md5ext, file.take());
        break;
      }
      default:
    }
  }

  async #serve(peer: string, md5exts: readonly string[]): Promise<void> {
    // getAsset is handed to map as a bare function, so it must work without its object as `this`
    // and put up with map's extra arguments.
    const found = await Promise.all(md5exts.map(this.#options.getAsset));
    const missing = md5exts.filter((_, i) => !found[i]);
    for (const md5ext of missing) this.#waiting.set(md5ext, (this.#waiting.get(md5ext) ?? new Set()).add(peer));
    if (missing.length) this.#send(peer, 'asset-unavailable', {md5exts: missing});
    await this.sendAssets(
      peer,
      md5exts.filter((_, i) => found[i])
    );
  }

  #finish(md5ext: string, bytes: Uint8Array | null): void {
    if (!bytes || this.#isDestroyed) return;
    const {isHost, storeAsset} = this.#options;
    // Taken out before the file is judged, so that a refused one can be requested again.
    this.#requested.delete(md5ext);
    if (!storeAsset(md5ext, bytes)) {
      log.warn('A file is refused, for its content is not that of its name:', md5ext);
      if (!isHost) this.emit('asset-unavailable', {md5exts: [md5ext]});
      return;
    }
    this.emit('asset-received', md5ext);
    // The list is removed before the sends start, so that a later copy does not serve the same
    // members again. sendAsset reads the file through getAsset, so storeAsset must have made it
    // available there by now.
    const waiting = this.#waiting.get(md5ext);
    this.#waiting.delete(md5ext);
    for (const peer of waiting ?? []) void this.sendAsset(peer, md5ext);
  }

  destroy(): void {
    this.#isDestroyed = true;
    this.#stop();
    this.#incoming.clear();
    this.#requested.clear();
    this.#waiting.clear();
    this.removeAllListeners();
  }
}
