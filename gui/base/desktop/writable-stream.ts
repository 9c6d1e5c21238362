/*
 * Sends the bytes of a file over a private message port whose other end is handed out through a
 * window message. Every request gets a number and waits in a map until the reply with that number
 * settles its promise, so several may be under way at once. The first error reply rejects all that
 * wait and is kept for later calls. Finishing, aborting and failing all end in the same disposal,
 * after which the port is closed.
 */
import type {SaveStreamReply, SaveStreamRequest, StartSaveStreamMessage} from '../../../common/desktop-bridge';

/**
 * Drops `id` from each member of the union in turn; a plain `Omit` on the union would keep only
 * the keys that all members share.
 */
type Order = SaveStreamRequest extends infer R ? (R extends unknown ? Omit<R, 'id'> : never) : never;
interface Waiting {
  resolve: (result: unknown) => void;
  reject: (error: unknown) => void;
}

/**
 * Streams a saved project into an opened file. The file is whole, and in its place, once `close` has resolved. After a
 * failure every further request fails with the same error.
 */
export class DesktopWritableStream {
  #port: MessagePort;
  #waiting = new Map<number, Waiting>();
  #lastId = 0;
  /**
   * Undefined means that nothing has failed, so a failure without an error of its own gets one in
   * `#receive`.
   */
  #error: unknown;
  #isDisposed = false;

  constructor(fileId: string) {
    const {port1, port2} = new MessageChannel();
    this.#port = port1;
    this.#port.onmessage = event => this.#receive(event.data);
    const message: StartSaveStreamMessage = {ipcStartWriteStream: fileId};
    window.postMessage(message, location.origin, [port2]);
  }

  /** Takes the memory of the bytes away from the page, which copies none of a large project then. */
  async write(data: BufferSource | ArrayLike<number>): Promise<void> {
    if (data instanceof Blob) throw new Error('Should never receive a Blob here.');
    const bytes = toBytes(data);
    await this.#send({write: bytes}, [bytes.buffer]);
  }

  async close(): Promise<void> {
    await this.#send({finish: true});
    this.#dispose();
  }

  async abort(): Promise<void> {
    await this.#send({abort: true});
    this.#dispose();
  }

  #send(order: Order, memory: Transferable[] = []): Promise<unknown> {
    // Comes before the check for disposal, since a failure disposes too and callers should get its
    // cause.
    if (this.#error !== undefined) return Promise.reject(this.#error);
    if (this.#isDisposed) return Promise.reject(new Error('Write stream is closed'));
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, {resolve, reject});
      this.#port.postMessage({id, ...order}, memory);
    });
  }

  #receive(reply: SaveStreamReply): void {
    if ('error' in reply) {
      this.#error = reply.error ?? new Error('The file could not be written');
      for (const {reject} of this.#waiting.values()) reject(this.#error);
      this.#dispose();
    } else {
      this.#waiting.get(reply.response.id)?.resolve(reply.response.result);
      this.#waiting.delete(reply.response.id);
    }
  }

  #dispose(): void {
    this.#isDisposed = true;
    this.#waiting.clear();
    this.#port.onmessage = null;
    this.#port.close();
  }
}

function toBytes(data: BufferSource | ArrayLike<number>): Uint8Array<ArrayBuffer> {
  // An array that fills its buffer goes as it is and is unusable for the caller afterwards. A view
  // of 10 bytes in a buffer of 100 is copied below, because a transfer takes the whole buffer
  // along.
  if (data instanceof Uint8Array && data.length === data.buffer.byteLength) return data as Uint8Array<ArrayBuffer>;
  if (data instanceof ArrayBuffer) return new Uint8Array(data.slice(0));
  if (ArrayBuffer.isView(data)) return new Uint8Array(data.buffer, data.byteOffset, data.byteLength).slice();
  return Uint8Array.from(data);
}
