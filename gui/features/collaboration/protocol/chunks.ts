import {base64ToUint8Array} from '../../../../common/base64';
import {joinBytes} from '../../../../common/join-bytes';

/** Files travel in pieces of as many bytes. */
const CHUNK = 65536;

export const countChunks = (bytes: Uint8Array): number => Math.max(1, Math.ceil(bytes.length / CHUNK));
export const chunkOf = (bytes: Uint8Array, index: number): Uint8Array =>
  bytes.subarray(index * CHUNK, (index + 1) * CHUNK);

/** A file that is on its way to us. */
export class IncomingFile {
  loaded = 0;
  readonly #chunks: Uint8Array[] = [];
  #count = 0;

  constructor(
    readonly totalBytes: number,
    readonly chunkCount: number
  ) {}

  /** False for a piece that is there already, or is none of this file. */
  add(index: number, data: string | Uint8Array): boolean {
    if (index >= this.chunkCount || this.#chunks[index]) return false;
    // Other versions send base64 text.
    const bytes = typeof data === 'string' ? base64ToUint8Array(data) : new Uint8Array(data);
    // Nobody may fill our memory with more than was announced.
    if (this.loaded + bytes.length > this.totalBytes) return false;
    this.#chunks[index] = bytes;
    this.loaded += bytes.length;
    this.#count++;
    return true;
  }

  get isWhole(): boolean {
    return this.#count === this.chunkCount;
  }

  /** Null when it has another size than was announced. */
  take(): Uint8Array<ArrayBuffer> | null {
    return this.loaded === this.totalBytes ? joinBytes(this.#chunks) : null;
  }
}
