import {ConcurrencyLimiter} from '../common/concurrency-limiter';
import type {Bytes, ZipEntry} from './zip-archive';

const MAX_READS = 16;

export function readZipEntryData(entry: ZipEntry): Promise<Bytes> {
  return entry.read();
}

/** Unpacks at most 16 files at a time. */
export const readZipEntry = new ConcurrencyLimiter(readZipEntryData, MAX_READS);
