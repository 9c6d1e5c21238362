import {ConcurrencyLimiter} from '../common/concurrency-limiter';
import {takeTurns} from '../common/turns';
import type {Bytes, ZipEntry} from './zip-archive';

const MAX_READS = 16;

const turn = takeTurns();

/** The page answers between the files: unpacking thousands of them takes seconds. */
export async function readZipEntryData(entry: ZipEntry): Promise<Bytes> {
  await turn();
  return entry.read();
}

/** Unpacks at most 16 files at a time. */
export const readZipEntry = new ConcurrencyLimiter(readZipEntryData, MAX_READS);
