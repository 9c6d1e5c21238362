import {createHash, randomInt} from 'node:crypto';
import {createReadStream, createWriteStream} from 'node:fs';
import {open, readdir, realpath, rename, stat, unlink, type FileHandle} from 'node:fs/promises';
import {tmpdir} from 'node:os';
import {basename, dirname, join} from 'node:path';
import {pipeline} from 'node:stream/promises';
import {getPlatform} from '../platform-facts';
import {hashFile} from './hash-file';

/** Bytes that may wait for the disk before a writer has to. */
const BUFFER_BYTES = 5 * 1024 * 1024;

/** Paths being written, each with the writers that wait for it. */
const fileLocks = new Map<string, Array<() => void>>();

/** Writers of one path take turns. Resolves to what gives the turn on. */
export async function acquireFileLock(path: string): Promise<() => void> {
  const queue = fileLocks.get(path);
  if (queue) await new Promise<void>(resolve => queue.push(resolve));
  else fileLocks.set(path, []);
  let held = true;
  return () => {
    if (!held) return;
    held = false;
    const next = fileLocks.get(path)?.shift();
    if (next) next();
    else fileLocks.delete(path);
  };
}

/** Resolves when nothing is being written any more. */
export async function allFilesWritten(): Promise<void> {
  for (const path of fileLocks.keys()) (await acquireFileLock(path))();
}

/** Files whose writers have everything and only wait for the disk. */
const arriving = new Map<string, Promise<void>>();

/** Resolves when what has been written for the file stands there: what stands there before is out of date. */
export async function whenArrived(path: string): Promise<void> {
  while (arriving.size) {
    const arrival = arriving.get(await realpath(path).catch(() => path));
    if (!arrival) return;
    await arrival;
  }
}

/** The answer is to be called when nobody has to wait for the file any more. */
function announce(target: string): () => void {
  let arrive = (): void => {};
  const arrival = new Promise<void>(resolve => {
    arrive = resolve;
  });
  arriving.set(target, arrival);
  return () => {
    arriving.delete(target);
    arrive();
  };
}

const SUFFIX = /^\.zp\d{4}$/;
const SUFFIX_LENGTH = '.zp0000'.length;
const LONG_NAME_BYTES = 100;

/** What the names of a file's temporary files begin with. A long one gives way, so that they fit wherever it fits. */
function temporaryStart(target: string): string {
  const name = basename(target);
  return Buffer.byteLength(name) > LONG_NAME_BYTES ? [...name].slice(0, -SUFFIX_LENGTH).join('') : name;
}

/** Beside the target, unless the system forbids new files there. */
export function getTemporaryPath(target: string, inTemporaryFolder: boolean): string {
  const suffix = `.zp${String(randomInt(10000)).padStart(4, '0')}`;
  return join(inTemporaryFolder ? tmpdir() : dirname(target), temporaryStart(target) + suffix);
}

async function openTemporary(
  target: string,
  inTemporaryFolder: boolean,
  mode?: number
): Promise<{temporary: string; file: FileHandle}> {
  const temporary = getTemporaryPath(target, inTemporaryFolder);
  try {
    return {temporary, file: await open(temporary, 'wx', mode)};
  } catch (error) {
    // Somebody else's, or left behind.
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    return openTemporary(target, inTemporaryFolder, mode);
  }
}

/** No writer stands still for so long, except one that was killed. */
const LEFT_BEHIND_MS = 5 * 60_000;

/** Removes what killed writers of this file have left beside it. */
async function removeLeftovers(target: string): Promise<void> {
  const folder = dirname(target);
  const start = temporaryStart(target);
  const names = await readdir(folder).catch(() => []);
  const ours = names.filter(name => name.startsWith(start) && SUFFIX.test(name.slice(start.length)));
  await Promise.all(
    ours.map(async name => {
      const path = join(folder, name);
      const {mtimeMs} = await stat(path);
      if (Date.now() - mtimeMs > LEFT_BEHIND_MS) await unlink(path);
    })
  ).catch(() => {});
}

/** What a writer does while nobody else writes into its file. */
export interface Turn {
  /** Somebody else is writing there. Resolves when the turn has come. */
  wait?(come: Promise<unknown>): void;
  /** Before the first byte. When it fails, nothing is written. */
  begin?(): Promise<void>;
  /**
   * Right before the old file is replaced. When it fails, that stays. Whoever asks the user first calls `letRead`, so that
   * no window has to wait for the answer before it can open the file.
   */
  replace?(letRead: () => void): Promise<void>;
  /** The file holds what was written. */
  end?(digest: string): Promise<void>;
}

/**
 * Writes a file whole or not at all: until `finish` has put everything in its place the old file stays as it was.
 * After a failure the stream is dead and its temporary file gone.
 */
export async function createAtomicWriteStream(
  path: string,
  turn: Turn = {},
  inTemporaryFolder = getPlatform() === 'darwin-mas'
): Promise<AtomicWriteStream> {
  const isBusy = fileLocks.has(path);
  const come = acquireFileLock(path);
  if (isBusy) turn.wait?.(come);
  const release = await come;
  try {
    await turn.begin?.();
    // A link is followed, so that it stays one.
    const target = await realpath(path).catch(() => path);
    const before = await stat(target).then(
      ({mode, gid}) => ({mode: mode & 0o7777, gid}),
      () => undefined
    );
    if (!inTemporaryFolder) await removeLeftovers(target);
    const {temporary, file} = await openTemporary(target, inTemporaryFolder, before?.mode);
    if (before) {
      // A group may share the old file, and the user's mask has taken rights away that it had. Some disks know neither.
      await file.chown(-1, before.gid).catch(() => {});
      await file.chmod(before.mode).catch(() => {});
    }
    return new AtomicWriteStream(file, temporary, target, release, turn);
  } catch (error) {
    release();
    throw error;
  }
}

export class AtomicWriteStream {
  #hash = createHash('sha512');
  #written: Promise<void> = Promise.resolve();
  #waiting = 0;
  #finishing = false;
  #failure: Promise<never> | undefined;

  constructor(
    readonly file: FileHandle,
    readonly temporary: string,
    readonly target: string,
    readonly release: () => void,
    readonly turn: Turn
  ) {}

  /** Resolves once there is room for more. */
  async write(chunk: Uint8Array | string): Promise<void> {
    const bytes = typeof chunk === 'string' ? Buffer.from(chunk) : chunk;
    this.#hash.update(bytes);
    this.#waiting += bytes.length;
    this.#written = this.#written.then(async () => {
      await writeAll(this.file, bytes);
      this.#waiting -= bytes.length;
    });
    this.#written.catch(() => {});
    if (this.#waiting >= BUFFER_BYTES) await this.#written.catch(error => this.#fail(error));
  }

  /** Resolves when the target holds the data, flushed and checked. */
  async finish(): Promise<void> {
    this.#finishing = true;
    const arrive = announce(this.target);
    try {
      await this.#written;
      await this.file.sync();
      await this.file.close();
      const digest = this.#hash.digest('hex');
      if ((await hashFile(this.temporary)) !== digest) throw new Error('Atomc write stream integrity check failed');
      await this.turn.replace?.(arrive);
      await replaceFile(this.temporary, this.target, digest);
      await syncFolder(dirname(this.target));
      await this.turn.end?.(digest);
      this.release();
    } catch (error) {
      await this.#fail(error);
    } finally {
      arrive();
    }
  }

  /** Leaves the old file and nothing else. Too late once `finish` has been called. */
  async abort(reason: Error): Promise<void> {
    if (!this.#finishing) await this.#fail(reason).catch(() => {});
  }

  /** Cleans up once, then fails with the first error. */
  #fail(error: unknown): Promise<never> {
    this.#failure ??= (async () => {
      await this.#written.catch(() => {});
      await this.file.close().catch(() => {});
      if (!(error instanceof KeptCopyError)) await unlink(this.temporary).catch(() => {});
      this.release();
      throw error;
    })();
    return this.#failure;
  }
}

/** The target may be half written; what should stand there is whole, elsewhere. */
class KeptCopyError extends Error {}

async function writeAll(file: FileHandle, bytes: Uint8Array): Promise<void> {
  for (let at = 0; at < bytes.length;) at += (await file.write(bytes, at)).bytesWritten;
}

async function replaceFile(temporary: string, target: string, digest: string): Promise<void> {
  try {
    await rename(temporary, target);
  } catch (error) {
    const {code} = error as NodeJS.ErrnoException;
    if (code === 'EXDEV') return copyOver(temporary, target, digest);
    // Windows sometimes reports a rename that did take place as refused.
    const refused = process.platform === 'win32' && (code === 'EPERM' || code === 'EACCES');
    if (!refused || (await hashFile(target).catch(() => '')) !== digest) throw error;
    await unlink(temporary).catch(() => {});
  }
}

/** Until then a power cut, or a stick that is pulled out at once, brings the old file back. */
async function syncFolder(path: string): Promise<void> {
  // Windows opens no folders, and some disks have nothing to sync.
  const folder = await open(path).catch(() => null);
  await folder?.sync().catch(() => {});
  await folder?.close().catch(() => {});
}

/** For another device, where a rename is not possible and nothing is atomic. */
async function copyOver(temporary: string, target: string, digest: string): Promise<void> {
  try {
    await pipeline(createReadStream(temporary), createWriteStream(target, {flush: true}));
    const isWhole = (await hashFile(target)) === digest;
    if (!isWhole) throw new Error('Atomc write stream integrity check failed in EXDEV fallback');
  } catch (error) {
    const where = `a whole copy is in the temporary folder, as ${basename(temporary)}`;
    throw new KeptCopyError(`${(error as Error).message} (${where})`, {cause: error});
  }
  await unlink(temporary);
}
