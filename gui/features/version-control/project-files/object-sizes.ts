import {MOST_GROWTH} from '../../../../storage/inflate';

/** In bytes. No file of a game, and no list of files or message in its history, comes near these. */
const LARGEST_FILE = 200 * 2 ** 20;
const LARGEST_OTHER = 10 * 2 ** 20;

/** Of all files that stand packed in a project file: each of them may only be large, and a few MB hold thousands. */
export const MOST_UNPACKED = 2 ** 30;

/** A file of a repository that is too large to be read. What is in its objects has to be looked at by itself. */
export const isOversized = (path: string, size: number): boolean =>
  !path.startsWith('.git/objects/') && size > (path.startsWith('.git/') ? LARGEST_OTHER : LARGEST_FILE);

const limitOf = (type: string | undefined): number => (type === 'blob' ? LARGEST_FILE : LARGEST_OTHER);

/** In bytes: so little at a time that what it unpacks to can be held, too. */
const PIECE = 2 ** 14;

function inflate(packed: Uint8Array): AsyncIterable<Uint8Array> {
  let at = 0;
  const pieces = new ReadableStream<Uint8Array<ArrayBuffer>>({
    pull(controller) {
      if (at < packed.length) controller.enqueue(packed.slice(at, at + PIECE));
      else controller.close();
      at += PIECE;
    }
  });
  return pieces.pipeThrough(new DecompressionStream('deflate')) as unknown as AsyncIterable<Uint8Array>;
}

/** A few KB can unpack to more than the memory holds. Answers whether all objects of a repository stay within limits. */
export async function hasSoundSizes(files: ReadonlyMap<string, Uint8Array>): Promise<boolean> {
  for (const [path, content] of files) {
    if (/^\.git\/objects\/[0-9a-f]{2}\//.test(path) && !(await isLooseSound(content))) return false;
    const index = path.endsWith('.pack') && files.get(path.replace(/pack$/, 'idx'));
    if (index && !(await isPackSound(content, index))) return false;
  }
  return true;
}

/** The length that it states may be a lie. */
async function isLooseSound(packed: Uint8Array): Promise<boolean> {
  if (packed.length * MOST_GROWTH <= LARGEST_OTHER) return true;
  let length = 0;
  let limit = 0;
  try {
    for await (const piece of inflate(packed)) {
      limit ||= limitOf(new TextDecoder().decode(piece.subarray(0, 10)).split(' ', 1)[0]);
      // Most pictures and sounds are too small for it, and need not be unpacked to the end.
      if (packed.length * MOST_GROWTH <= limit) return true;
      length += piece.length;
      if (length > limit) return false;
    }
  } catch {
    // What is damaged cannot be read either.
  }
  return true;
}

/** As packs number them. Two kinds are differences: to the object at a place, or to the one with an id. */
const TYPES = [undefined, 'commit', 'tree', 'blob', 'tag'];
const TO_PLACE = 6;
const TO_ID = 7;

interface PackEntry {
  kind: number;
  /** As stated: nobody unpacks more of it. */
  length: number;
  /** Where the object is from which it differs. */
  base?: number;
  /** Where its bytes begin. */
  start: number;
}

async function isPackSound(pack: Uint8Array, index: Uint8Array): Promise<boolean> {
  const places = readPlaces(index);
  for (const place of places.values()) {
    const entry = readEntry(pack, place, places);
    const isDifference = entry.kind === TO_PLACE || entry.kind === TO_ID;
    const result = isDifference ? await readResultLength(pack.subarray(entry.start)) : 0;
    const length = Math.max(result, entry.length);
    if (length > LARGEST_OTHER && length > limitOf(typeOf(entry, pack, places))) return false;
  }
  return true;
}

/** By the ids of its objects, where each of them begins in the pack. */
function readPlaces(index: Uint8Array): Map<string, number> {
  const places = new Map<string, number>();
  const view = new DataView(index.buffer, index.byteOffset, index.length);
  // In front stand a mark, the version, and how many ids begin with each byte or a smaller one.
  const ids = 8 + 256 * 4;
  const count = index.length < ids ? 0 : view.getUint32(ids - 4);
  if (index.length < ids + count * 28) return places;
  for (let i = 0; i < count; i++) {
    places.set(idAt(index, ids + i * 20), view.getUint32(ids + count * 24 + i * 4));
  }
  return places;
}

const idAt = (bytes: Uint8Array, at: number): string =>
  Array.from(bytes.subarray(at, at + 20), byte => byte.toString(16).padStart(2, '0')).join('');

function readEntry(pack: Uint8Array, place: number, places: ReadonlyMap<string, number>): PackEntry {
  let at = place;
  let byte = pack[at++];
  const kind = (byte >> 4) & 7;
  let length = byte & 15;
  for (let unit = 16; byte & 128; unit *= 128) {
    byte = pack[at++];
    length += (byte & 127) * unit;
  }
  if (kind === TO_ID) return {kind, length, base: places.get(idAt(pack, at)), start: at + 20};
  if (kind !== TO_PLACE) return {kind, length, start: at};
  byte = pack[at++];
  let distance = byte & 127;
  while (byte & 128) {
    byte = pack[at++];
    distance = (distance + 1) * 128 + (byte & 127);
  }
  return {kind, length, base: place - distance, start: at};
}

/** That of a difference is the type of what it leads to in the end. */
function typeOf(entry: PackEntry, pack: Uint8Array, places: ReadonlyMap<string, number>): string | undefined {
  let found = entry;
  for (let steps = 0; found.base !== undefined && steps < places.size; steps++) {
    found = readEntry(pack, found.base, places);
  }
  return TYPES[found.kind];
}

/** A difference begins with two lengths: of what it belongs to, and of what comes of it. */
async function readResultLength(packed: Uint8Array): Promise<number> {
  const lengths: number[] = [];
  let length = 0;
  let unit = 1;
  try {
    for await (const piece of inflate(packed.subarray(0, 64))) {
      for (const byte of piece) {
        length += (byte & 127) * unit;
        unit *= 128;
        if (byte & 128) continue;
        if (lengths.push(length) === 2) return length;
        [length, unit] = [0, 1];
      }
    }
  } catch {
    // It is cut off behind the lengths.
  }
  return 0;
}
