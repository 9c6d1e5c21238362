/*
 * Hashes a file with SHA-512 in chunks of 1 MiB, so memory stays small for large files.
 */
import {createHash} from 'node:crypto';
import {createReadStream} from 'node:fs';

export async function hashFile(path: string): Promise<string> {
  const hash = createHash('sha512');
  for await (const chunk of createReadStream(path, {highWaterMark: 1024 * 1024})) hash.update(chunk as Buffer);
  return hash.digest('hex');
}
