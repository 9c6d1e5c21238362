import {webcrypto} from 'node:crypto';
import {open, readFile, stat} from 'node:fs/promises';
import {FileBytes} from '../../platform/desktop-runtime';
import {whenArrived} from './atomic-write-stream';
import {hashFile} from './hash-file';

/** In bytes. */
const LARGE = 2 ** 20;

/** What a window has last read from its file or written into it, to tell whether others have written there since. */
export class SeenFile {
  #stamp?: string;
  #digest: string | Promise<string> = '';
  /** How often the window has read the file. */
  reads = 0;

  /** A large file is for the page, which gets it from the disk. */
  async read(path: string): Promise<Buffer | FileBytes> {
    // A page that was reloaded while it saved gets what it has saved.
    await whenArrived(path);
    this.reads++;
    const stamp = await stampOf(path);
    // Opened, so that whoever asks hears at once when it cannot be read.
    const file = await open(path);
    const {size} = await file.stat().finally(() => file.close());
    const isLarge = size > LARGE;
    const data = isLarge ? new FileBytes(path, size) : await readFile(path);
    this.#stamp = stamp;
    this.#digest = isLarge
      ? hashUnchanged(path, stamp)
      : webcrypto.subtle.digest('SHA-512', data as Buffer).then(digest => Buffer.from(digest).toString('hex'));
    return data;
  }

  async wrote(path: string, digest: string): Promise<void> {
    this.#stamp = await stampOf(path);
    this.#digest = digest;
  }

  /** What stands there now may go; from here on every change counts. */
  async giveUp(path: string): Promise<void> {
    this.#stamp = (await stampOf(path)) ?? 'none';
    this.#digest = '';
  }

  get isKnown(): boolean {
    return this.#stamp !== undefined;
  }

  /** False for a file that has gone: nothing is lost by writing it again. */
  async hasChanged(path: string): Promise<boolean> {
    if (this.#stamp === undefined) return false;
    const stamp = await stampOf(path);
    if (stamp === undefined || stamp === this.#stamp) return false;
    // Programs that synchronise folders touch files without changing them.
    if ((await hashFile(path)) !== (await this.#digest)) return true;
    this.#stamp = stamp;
    return false;
  }
}

const stampOf = (path: string): Promise<string | undefined> =>
  stat(path, {bigint: true}).then(
    ({ino, size, mtimeNs}) => [ino, size, mtimeNs].join(),
    () => undefined
  );

/** None for a file that was written meanwhile: whoever has read it may have its former content. */
async function hashUnchanged(path: string, stamp: string | undefined): Promise<string> {
  const digest = await hashFile(path).catch(() => '');
  return (await stampOf(path)) === stamp ? digest : '';
}
