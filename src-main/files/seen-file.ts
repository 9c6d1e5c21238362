import {webcrypto} from 'node:crypto';
import {readFile, stat} from 'node:fs/promises';
import {hashFile} from './hash-file';

/** What a window has last read from its file or written into it, to tell whether others have written there since. */
export class SeenFile {
  #stamp?: string;
  #digest: string | Promise<string> = '';

  async read(path: string): Promise<Buffer> {
    const stamp = await stampOf(path);
    const data = await readFile(path);
    this.#stamp = stamp;
    this.#digest = webcrypto.subtle.digest('SHA-512', data).then(digest => Buffer.from(digest).toString('hex'));
    return data;
  }

  /** As `read`, for a file that the page has read itself. */
  async look(path: string): Promise<void> {
    this.#stamp = await stampOf(path);
    this.#digest = hashFile(path);
    await this.#digest;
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
