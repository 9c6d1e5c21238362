import {ConcurrencyLimiter} from '../common/concurrency-limiter';
import {joinBytes} from '../common/join-bytes';
import type {FileAnswer} from './file-worker';
import {areWorkersThere, workBeside} from './work-beside';
import {MAX_ENTRY_BYTES, type Bytes, type ZipEntry} from './zip-archive';
import {readZipEntry} from './zip-entry';

/** So many that wait are worth a worker. */
const MANY = 64;
/** On their way to the workers, which take them one by one, and back: the page may take a while to answer. */
const MOST_ON_THEIR_WAY = 64;

export interface ReadFile extends FileAnswer {
  bytes: Bytes;
}

/** Reads files of an archive, many of them beside the page. Those of a picture's type may come with the picture. */
export const readFile = new ConcurrencyLimiter(async (entry: ZipEntry, pictureType?: string): Promise<ReadFile> => {
  // Whoever opens a project asks for all its files in one turn.
  await null;
  if ((readFile._queue.length > MANY || areWorkersThere()) && typeof Worker === 'function') {
    const {bytes, ...more} = await readBeside(entry, pictureType);
    if (bytes) return {bytes, ...more};
  }
  return {bytes: await readZipEntry.do(entry)};
}, MOST_ON_THEIR_WAY);

async function readBeside(entry: ZipEntry, type?: string): Promise<FileAnswer> {
  const {size, compression} = entry;
  if (!entry.readPacked || compression === 'OTHER' || size > MAX_ENTRY_BYTES) return {};
  const {packed} = await entry.readPacked();
  return workBeside(packed.length === 1 ? packed[0] : joinBytes(packed), {
    packed: {size, isDeflated: compression === 'DEFLATE'},
    type
  });
}
