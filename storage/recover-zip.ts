import {vmLog as log} from '../common/logger';
import {MAX_ENTRY_BYTES, MAX_UNPACKED_BYTES, ZipArchive, type Bytes, type ZipEntry} from './zip-archive';

const LOCAL_HEADER = 0x04034b50;
const SIGNATURES = [LOCAL_HEADER, 0x02014b50, 0x08074b50, 0x06054b50];
const HEADER_SIZE = 30;

/** What is left of an archive that lost its end, as a power cut or an unplugged drive leaves it. */
export const recoverArchive = (bytes: Uint8Array): ZipArchive =>
  new ZipArchive(
    recoverEntries(bytes, error => log.warn('A file of the damaged archive is lost:', error)),
    true
  );

/**
 * The files of an archive whose directory is gone, found by the headers that stand in front of each. Headers often
 * leave the size open; then a file reaches to the next signature.
 */
export function recoverEntries(bytes: Uint8Array, onProblem: (error: unknown) => void): ZipEntry[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const entries: ZipEntry[] = [];
  const room = {left: MAX_UNPACKED_BYTES};
  let at = findSignature(view, 0, [LOCAL_HEADER]);
  if (at === bytes.length) throw new Error('Nothing of the archive can be recovered.');
  while (at < bytes.length) {
    let next = at + 4;
    try {
      const method = view.getUint16(at + 8, true);
      const packedSize = view.getUint32(at + 18, true);
      const nameLength = view.getUint16(at + 26, true);
      const start = at + HEADER_SIZE + nameLength + view.getUint16(at + 28, true);
      const name = new TextDecoder().decode(bytes.subarray(at + HEADER_SIZE, at + HEADER_SIZE + nameLength));
      const end = packedSize ? start + packedSize : findSignature(view, start, SIGNATURES);
      if (start > bytes.length || end > bytes.length) throw new Error(`${name} is cut off`);
      if (method !== 0 && method !== 8) throw new Error(`${name} is packed in an unknown way`);
      const packed = bytes.subarray(start, end);
      if (!name.endsWith('/')) entries.push(toEntry(name, packed, method === 8, room));
      next = end;
    } catch (error) {
      onProblem(error);
    }
    at = findSignature(view, next, [LOCAL_HEADER]);
  }
  return entries;
}

function findSignature(view: DataView, from: number, signatures: readonly number[]): number {
  for (let at = from; at + 4 <= view.byteLength; at++) {
    if (view.getUint8(at) === 0x50 && signatures.includes(view.getUint32(at, true))) return at;
  }
  return view.byteLength;
}

/** Nothing says how large the files are, so that they share the room as they are read. */
function toEntry(name: string, packed: Uint8Array, isDeflated: boolean, room: {left: number}): ZipEntry {
  let taken = 0;
  const take = (length: number): void => {
    taken += length;
    room.left -= length;
    if (taken > MAX_ENTRY_BYTES || room.left < 0) throw new RangeError('A file of the archive is too large.');
  };
  return {
    name,
    size: packed.length,
    compression: isDeflated ? 'DEFLATE' : 'STORE',
    read: async () => {
      if (!isDeflated) return packed.slice();
      take(-taken);
      return inflate(packed, take);
    }
  };
}

/** Sizes may follow the packed data. The platform calls that junk, when the content is whole already. */
async function inflate(packed: Uint8Array, take: (length: number) => void): Promise<Bytes> {
  const chunks: Uint8Array[] = [];
  let isEnded = false;
  const reader = new Blob([packed as BlobPart])
    .stream()
    .pipeThrough(new DecompressionStream('deflate-raw'))
    .getReader();
  try {
    while (!isEnded) {
      const {done, value} = await reader.read();
      isEnded = done;
      if (!value) continue;
      take(value.length);
      chunks.push(value);
    }
  } catch (error) {
    if (!/junk/i.test(String(error))) throw error;
  }
  return new Uint8Array(await new Blob(chunks as BlobPart[]).arrayBuffer());
}
