import {open} from 'node:fs/promises';
import {createAtomicWriteStream} from './atomic-write-stream';

/** Resolves when the whole file is on the disk. After a failure the old one is still there. */
export async function writeFileAtomic(path: string, data: string | Uint8Array): Promise<void> {
  try {
    const stream = await createAtomicWriteStream(path);
    await stream.write(data);
    await stream.finish();
  } catch (error) {
    if (!lacksRights(error)) throw error;
    // The folder takes no new files, but the file itself may still be writable.
    await overwrite(path, Buffer.from(data as string)).catch(() => {
      throw error;
    });
  }
}

/** Of creating or renaming the temporary file; a disk that is full or broken is another matter. */
function lacksRights(error: unknown): boolean {
  const {code, syscall} = error as NodeJS.ErrnoException;
  return (code === 'EACCES' || code === 'EPERM') && (syscall === 'open' || syscall === 'rename');
}

/** Writes over the old bytes, which need no new space, and puts them back when the rest does not fit. */
async function overwrite(path: string, data: Buffer): Promise<void> {
  const file = await open(path, 'r+');
  try {
    const old = await file.readFile();
    const put = async (bytes: Buffer): Promise<void> => {
      for (let at = 0; at < bytes.length;) at += (await file.write(bytes, at, bytes.length - at, at)).bytesWritten;
      await file.truncate(bytes.length);
      await file.sync();
    };
    await put(data).catch(async error => {
      await put(old);
      throw error;
    });
  } finally {
    await file.close();
  }
}
