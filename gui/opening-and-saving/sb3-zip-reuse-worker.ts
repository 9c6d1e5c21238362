import {joinBytes} from '../../common/join-bytes';
import {getSb3Compression} from '../../serialization/sb3/compression';
import {ZipWriter, type PackedFile} from '../../storage/zip-writer';

/** The names of all files of an archive, in their order. */
export interface PackJob {
  names: string[];
  /** Those of them that may not be what they were. */
  changing: string[];
}
/** After the job come the files that are needed: pieces of each, and a word at its end. */
export type PackOrder = PackJob | Uint8Array | 'whole';
/**
 * The worker says first which files it has not packed yet, then how much it has taken of them. Pieces of the archive come
 * until the one word that says how it ended.
 */
export type PackAnswer = {need: string[]} | {taken: number} | {piece: Uint8Array} | 'done' | {error: string};

/** In bytes: archives that are larger are not worth their memory. */
const LARGEST = 128 * 2 ** 20;

/** Those of the last save, by name. */
let kept = new Map<string, PackedFile>();
let pieces: Uint8Array[] = [];
const arrived: Uint8Array[] = [];
let hasArrived = (): void => {};

const answer = (message: PackAnswer, transfer: Transferable[] = []): void => postMessage(message, {transfer});

onmessage = ({data}: MessageEvent<PackOrder>) => {
  if (data instanceof Uint8Array) {
    pieces.push(data);
  } else if (data === 'whole') {
    arrived.push(joinBytes(pieces));
    pieces = [];
    hasArrived();
  } else {
    pack(data).catch(error => answer({error: String(error)}));
  }
};

async function nextFile(): Promise<Uint8Array> {
  while (!arrived.length) {
    await new Promise<void>(resolve => {
      hasArrived = resolve;
    });
  }
  const file = arrived.shift()!;
  answer({taken: file.length});
  return file;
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
    const packed = before.get(name) ?? (await writer.pack(await nextFile(), isDeflated));
    await writer.add(name, packed);
    if (total <= LARGEST) kept.set(name, packed);
    else kept.clear();
  }
  writer.close();
  answer('done');
}
