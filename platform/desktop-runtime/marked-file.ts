import {readSync} from 'node:fs';
import {open, readdir, type FileHandle} from 'node:fs/promises';
import {join} from 'node:path';

/** The browser tells nobody where it keeps a page's file. This one is known by its first characters. */
export async function findMarkedFile(folder: string, mark: string): Promise<FileHandle | undefined> {
  const names = await readdir(folder, {recursive: true}).catch(() => []);
  // They are numbered: the newest come last.
  for (const name of names.sort().reverse()) {
    const file = await open(join(folder, name)).catch(() => undefined);
    const start = await file?.read(Buffer.alloc(mark.length)).catch(() => undefined);
    if (start?.buffer.toString() === mark) return file;
    await file?.close();
  }
  return undefined;
}

/** At once: what has just been written is still in the system's memory. */
export function readNow(file: FileHandle, at: number, lengths: number[]): Buffer[] {
  return lengths.map(length => {
    const bytes = Buffer.allocUnsafe(length);
    for (let done = 0; done < length;) {
      const count = readSync(file.fd, bytes, done, length - done, at + done);
      if (!count) throw new Error("The page's file is not whole");
      done += count;
    }
    at += length;
    return bytes;
  });
}
