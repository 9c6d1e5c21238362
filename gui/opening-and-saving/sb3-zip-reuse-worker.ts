import {joinBytes} from '../../common/join-bytes';
import {getSb3Compression} from '../../serialization/sb3/compression';
import {ZipWriter, type PackedFile} from '../../storage/zip-writer';

/** The names of all files of an archive, in their order. */
export interface PackJob {
  names: string[];
  /** Those of them that may not be what they were. */
  changing: string[];
}
/** What the crate holds of the needed files, one behind the other, and where in it files end. */
export interface Crate {
  crate: Uint8Array<ArrayBuffer>;
  filled: number;
  ends: number[];
}
/** After the job come the files that are needed. */
export type PackOrder = PackJob | Crate;
/**
 * The worker says first which files it has not packed yet, then gives back each crate that it has emptied. Pieces of the
 * archive come until the one word that says how it ended.
 */
export type PackAnswer = {need: string[]} | {crate: ArrayBuffer} | {piece: Uint8Array} | 'done' | {error: string};

/** In bytes: archives that are larger are not worth their memory. */
const LARGEST = 128 * 2 ** 20;

/** Those of the last save, by name. */
let kept = new Map<string, PackedFile>();
const arrived: Crate[] = [];
let hasArrived = (): void => {};
/** In the first crate. */
let start = 0;

const answer = (message: PackAnswer, transfer: Transferable[] = []): void => postMessage(message, {transfer});

onmessage = ({data}: MessageEvent<PackOrder>) => {
  if ('crate' in data) {
    arrived.push(data);
    hasArrived();
  } else {
    pack(data).catch(error => answer({error: String(error)}));
  }
};

/** Unless it is to be kept, it may stand in its crate, which goes back when the next one is asked for. */
async function nextFile(isKept: boolean): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  for (;;) {
    while (!arrived.length) {
      await new Promise<void>(resolve => {
        hasArrived = resolve;
      });
    }
    const [{crate, filled, ends}] = arrived;
    const end = ends.shift();
    const part = crate.subarray(start, end ?? filled);
    start += part.length;
    if (end !== undefined) {
      if (parts.length) return joinBytes([...parts, part]);
      return isKept ? part.slice() : part;
    }
    if (part.length) parts.push(part.slice());
    arrived.shift();
    start = 0;
    answer({crate: crate.buffer}, [crate.buffer]);
  }
}

async function pack({names, changing}: PackJob): Promise<void> {
  const before = kept;
  kept = new Map();
  // Files are named by their content, so that an equal name says that nothing has changed.
  for (const name of changing) before.delete(name);
  answer({need: names.filter(name => !before.has(name))});

  let total = 0;
  const writer = new ZipWriter(piece => {
    total += piece.length;
    answer({piece}, [piece.buffer]);
  });
  for (const name of names) {
    const isDeflated = getSb3Compression(name) === 'DEFLATE';
    const packed = before.get(name) ?? (await writer.pack(await nextFile(!isDeflated), isDeflated));
    await writer.add(name, packed);
    if (total <= LARGEST) kept.set(name, packed);
    else kept.clear();
  }
  writer.close();
  arrived.length = 0;
  start = 0;
  answer('done');
}
