import {getSb3CompressionOptions} from '../../serialization/sb3/compression';
import {streamZip, ZipArchive, type FileToZip} from '../../storage/zip-archive';
import {joinBytes} from '../../common/join-bytes';

/** The project's text, and the names of all its files. The worker asks for those that it has not packed yet. */
export interface PackJob {
  project: Uint8Array;
  names: string[];
  /** Those of them that may not be what they were. */
  changing: string[];
}
/** Pieces of the archive come until the one word that says how it ended. */
export type PackAnswer = {need: string} | {piece: Uint8Array} | 'done' | {error: string};

/** In bytes: archives that are larger are not worth their memory. */
const LARGEST = 128 * 2 ** 20;
/** Of a piece, about. */
const PIECE = 2 ** 18;

/** That of the last save. */
let kept: Promise<ZipArchive | null> = Promise.resolve(null);
let receiveFile: ((content: Uint8Array) => void) | null = null;

const answer = (message: PackAnswer, transfer: Transferable[] = []): void => postMessage(message, {transfer});

onmessage = ({data}: MessageEvent<PackJob | Uint8Array>) => {
  if (data instanceof Uint8Array) receiveFile?.(data);
  else pack(data).catch(error => answer({error: String(error)}));
};

async function pack(job: PackJob): Promise<void> {
  const before = await kept;
  kept = Promise.resolve(null);
  let pieces: Uint8Array[] = [];
  let waiting: Uint8Array[] = [];
  let total = 0;
  const send = (): void => {
    const piece = joinBytes(waiting);
    waiting = [];
    total += piece.length;
    if (total > LARGEST) pieces = [];
    else pieces.push(piece.slice());
    answer({piece}, [piece.buffer]);
  };
  await streamZip(listFiles(job, before), part => {
    waiting.push(part);
    if (waiting.reduce((sum, {length}) => sum + length, 0) >= PIECE) send();
  });
  send();
  answer('done');
  if (total <= LARGEST) kept = ZipArchive.open(joinBytes(pieces)).catch(() => null);
}

async function* listFiles({project, names, changing}: PackJob, before: ZipArchive | null): AsyncGenerator<FileToZip> {
  yield {name: 'project.json', data: project, compression: 'DEFLATE'};
  const isChanging = new Set(changing);
  for (const name of names) {
    // Files are named by their content, so that an equal name says that nothing has changed.
    const entry = isChanging.has(name) ? undefined : before?.get(name);
    if (entry) {
      yield {name, entry};
      continue;
    }
    const {compression, compressionOptions} = getSb3CompressionOptions(name);
    yield {name, data: await requestFile(name), compression, level: compressionOptions?.level};
  }
}

function requestFile(name: string): Promise<Uint8Array> {
  return new Promise(resolve => {
    receiveFile = resolve;
    answer({need: name});
  });
}
