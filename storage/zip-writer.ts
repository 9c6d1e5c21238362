import {joinBytes} from '../common/join-bytes';
import {takeTurns} from '../common/turns';

/** A file as it stands in an archive. */
export interface PackedFile {
  /** In pieces, one behind the other. */
  packed: readonly Uint8Array[];
  method: number;
  size: number;
  signature: number;
  /** Unix' type and rights of the file. Without them programs do not start, and links are no links. */
  mode?: number;
}

/** Date of every file that we write, so that equal projects give equal archives. */
export const FILE_DATE = new Date(1591657163000);

const STORED = 0;
const DEFLATED = 8;
/** In bytes: as much as is packed before the page may do other things. */
const SLICE = 2 ** 18;
/** In bytes: a piece of the archive. The last one may be shorter. */
const PIECE = 2 ** 20;

/** Names are UTF-8. */
const FLAGS = 0x0800;
const VERSION = 20;
const VERSION_OF_LARGE = 45;
/** The system that made an archive, as archives number them. */
const UNIX = 3 << 8;
/** In a field that is too small, it says that the number stands in a larger one. */
const ELSEWHERE = 0xffffffff;

/**
 * Writes archives many times faster than the general package that reads them: a project has thousands of small files. The
 * sizes stand in front of each file, where simple readers and `recoverEntries` look for them.
 *
 * Whoever takes the pieces may keep them: nobody else has their memory.
 */
export class ZipWriter {
  readonly #names = new Set<string>();
  readonly #directory: Uint8Array[] = [];
  readonly #date: number;
  readonly #turn = takeTurns();
  #piece = new Uint8Array(PIECE);
  #filled = 0;
  #length = 0;

  constructor(
    private readonly take: (piece: Uint8Array<ArrayBuffer>) => void,
    date = FILE_DATE
  ) {
    const day = ((date.getFullYear() - 1980) << 9) | ((date.getMonth() + 1) << 5) | date.getDate();
    const time = (date.getHours() << 11) | (date.getMinutes() << 5) | (date.getSeconds() >> 1);
    this.#date = ((day << 16) | time) >>> 0;
  }

  async pack(data: Uint8Array, isDeflated: boolean): Promise<PackedFile> {
    let signature = 0;
    for (let at = 0; at < data.length; at += SLICE) {
      signature = crc32(data.subarray(at, at + SLICE), signature);
      await this.#turn();
    }
    const packed = isDeflated ? await this.#deflate(data) : [data];
    return {packed, method: isDeflated ? DEFLATED : STORED, size: data.length, signature};
  }

  async #deflate(data: Uint8Array): Promise<Uint8Array[]> {
    const stream = new CompressionStream('deflate-raw');
    const writer = stream.writable.getWriter();
    const write = async (): Promise<void> => {
      for (let at = 0; at < data.length; at += SLICE) {
        await writer.write(data.subarray(at, at + SLICE) as Uint8Array<ArrayBuffer>);
        await this.#turn();
      }
      await writer.close();
    };
    const pieces: Uint8Array[] = [];
    const read = async (): Promise<void> => {
      const reader = stream.readable.getReader();
      for (;;) {
        const {value, done} = await reader.read();
        if (done) return;
        pieces.push(value);
      }
    };
    await Promise.all([write(), read()]);
    return pieces;
  }

  async add(name: string, {packed, method, size, signature, mode}: PackedFile): Promise<void> {
    if (this.#names.has(name)) throw new Error(`The archive has two files of the name ${name}`);
    this.#names.add(name);
    const nameBytes = new TextEncoder().encode(name);
    const start = this.#length;
    const length = packed.reduce((sum, piece) => sum + piece.length, 0);
    const common = [
      ...[VERSION, FLAGS, method].flatMap(toShort),
      ...[this.#date, signature, length, size].flatMap(toLong),
      ...toShort(nameBytes.length)
    ];
    this.#write([...toLong(0x04034b50), ...common, ...toShort(0)], nameBytes);
    for (const piece of packed) {
      for (let at = 0; at < piece.length; at += SLICE) {
        this.#write(piece.subarray(at, at + SLICE));
        await this.#turn();
      }
    }
    const further = start >= ELSEWHERE ? [...toShort(1), ...toShort(8), ...toHuge(start)] : [];
    const head = [
      ...toLong(0x02014b50),
      ...toShort(VERSION | (mode ? UNIX : 0)),
      ...common,
      // No comment, on the first disk, no text file.
      ...[further.length, 0, 0, 0].flatMap(toShort),
      ...toLong(mode ? (mode << 16) >>> 0 : 0),
      ...toLong(Math.min(start, ELSEWHERE))
    ];
    this.#directory.push(new Uint8Array(head), nameBytes, new Uint8Array(further));
  }

  close(): void {
    const start = this.#length;
    const count = this.#names.size;
    const directory = joinBytes(this.#directory);
    this.#write(directory);
    const end = this.#length;
    if (count >= 0xffff || end >= ELSEWHERE) {
      this.#write([
        ...toLong(0x06064b50),
        ...toHuge(44),
        ...[VERSION_OF_LARGE, VERSION_OF_LARGE].flatMap(toShort),
        ...[0, 0].flatMap(toLong),
        ...[count, count, directory.length, start].flatMap(toHuge)
      ]);
      this.#write([...toLong(0x07064b50), ...toLong(0), ...toHuge(end), ...toLong(1)]);
    }
    const shownCount = Math.min(count, 0xffff);
    this.#write([
      ...toLong(0x06054b50),
      ...[0, 0, shownCount, shownCount].flatMap(toShort),
      ...[directory.length, start].map(number => Math.min(number, ELSEWHERE)).flatMap(toLong),
      ...toShort(0)
    ]);
    this.take(this.#piece.slice(0, this.#filled));
  }

  #write(...parts: Array<Uint8Array | number[]>): void {
    for (const part of parts) {
      const bytes = part instanceof Uint8Array ? part : new Uint8Array(part);
      this.#length += bytes.length;
      for (let at = 0; at < bytes.length;) {
        const some = bytes.subarray(at, at + PIECE - this.#filled);
        this.#piece.set(some, this.#filled);
        at += some.length;
        this.#filled += some.length;
        if (this.#filled === PIECE) this.#send();
      }
    }
  }

  #send(): void {
    this.take(this.#piece);
    this.#piece = new Uint8Array(PIECE);
    this.#filled = 0;
  }
}

const toShort = (value: number): number[] => [value & 0xff, (value >>> 8) & 0xff];
const toLong = (value: number): number[] => [...toShort(value), ...toShort(value >>> 16)];
const toHuge = (value: number): number[] => [...toLong(value >>> 0), ...toLong(Math.floor(value / 2 ** 32))];

/** For each byte, and for that byte one, two and three places further on: four bytes take one step. */
const tables = Array.from({length: 4}, () => new Uint32Array(256));
for (let byte = 0; byte < 256; byte++) {
  let rest = byte;
  for (let bit = 0; bit < 8; bit++) rest = rest & 1 ? (rest >>> 1) ^ 0xedb88320 : rest >>> 1;
  tables[0][byte] = rest;
}
for (let byte = 0; byte < 256; byte++) {
  for (let i = 1; i < 4; i++) {
    const before = tables[i - 1][byte];
    tables[i][byte] = (before >>> 8) ^ tables[0][before & 0xff];
  }
}

/** The checksum of archives, continued from that of the bytes before. */
function crc32(bytes: Uint8Array, before: number): number {
  const [one, two, three, four] = tables;
  const whole = bytes.length - (bytes.length % 4);
  let rest = ~before;
  let i = 0;
  for (; i < whole; i += 4) {
    rest ^= bytes[i] | (bytes[i + 1] << 8) | (bytes[i + 2] << 16) | (bytes[i + 3] << 24);
    rest = four[rest & 0xff] ^ three[(rest >>> 8) & 0xff] ^ two[(rest >>> 16) & 0xff] ^ one[rest >>> 24];
  }
  for (; i < bytes.length; i++) rest = (rest >>> 8) ^ one[(rest ^ bytes[i]) & 0xff];
  return ~rest >>> 0;
}
