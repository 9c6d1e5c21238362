/** A file that the main process reads too. What would keep the page busy as text goes there beside its thread. */
export interface ByteFile {
  /** Resolves to the place of the bytes in the file; to the bytes when they have to go another way. */
  write(bytes: Uint8Array[], areGiven: boolean): Promise<number | Uint8Array[]>;
  found(isFound: boolean): void;
  /** The main process has read what one `write` wrote. */
  read(): void;
}

/** It lies in the private storage of the page's origin. `announce` tells the main process by which mark to find it. */
export function openByteFile(announce: (mark: string) => void): ByteFile {
  /** A worker's whole program: only workers write such files directly. */
  function write(name: string): void {
    interface DirectFile {
      truncate(size: number): void;
      write(bytes: Uint8Array, options: {at: number}): number;
    }
    interface Entry {
      createSyncAccessHandle(): Promise<DirectFile>;
    }

    async function open(): Promise<DirectFile> {
      const folder = await navigator.storage.getDirectory();
      // Those of pages that have gone. One that is in use cannot be removed.
      for await (const old of folder.keys()) {
        if (old.startsWith('ovelt-bytes-')) await folder.removeEntry(old).catch(() => {});
      }
      return ((await folder.getFileHandle(name, {create: true})) as unknown as Entry).createSyncAccessHandle();
    }

    const opened = open();
    onmessage = async ({data: {at, bytes}}: MessageEvent<{at: number; bytes: Uint8Array[]}>) => {
      try {
        const file = await opened;
        file.truncate(at);
        for (const part of bytes) {
          if (file.write(part, {at}) < part.length) throw new Error('The disk is full');
          at += part.length;
        }
        postMessage(null);
      } catch {
        postMessage(bytes);
      }
    };
  }

  const mark = `ovelt-bytes-${crypto.randomUUID()}`;
  const url = URL.createObjectURL(new Blob([`(${write})('${mark}')`], {type: 'text/javascript'}));
  const worker = new Worker(url);
  const sent: Array<{bytes: Uint8Array[]; answer(unwritten: Uint8Array[] | null): void}> = [];
  worker.onmessage = ({data}) => sent.shift()!.answer(data);
  // The page's policy forbids it.
  worker.onerror = () => {
    worker.terminate();
    for (const {bytes, answer} of sent.splice(0)) answer(bytes);
  };
  /** Resolves to the bytes when they could not be written. */
  const send = (at: number, bytes: Uint8Array[], areGiven = false): Promise<Uint8Array[] | null> =>
    new Promise(resolve => {
      sent.push({bytes, answer: resolve});
      worker.postMessage({at, bytes}, areGiven ? [...new Set(bytes.map(({buffer}) => buffer as ArrayBuffer))] : []);
    });

  /** Until the file is known to work nothing is given away: it could not be brought back. */
  let isInUse = false;
  let found = (_isFound: boolean): void => {};
  const isUsable = send(0, [new TextEncoder().encode(mark)]).then(async unwritten => {
    URL.revokeObjectURL(url);
    isInUse =
      !unwritten &&
      (await new Promise<boolean>(resolve => {
        found = resolve;
        announce(mark);
      }));
    return isInUse;
  });

  let end = mark.length;
  let unread = 0;
  function read(): void {
    if (--unread) return;
    end = mark.length;
    void send(end, []);
  }
  return {
    async write(bytes, areGiven) {
      const at = end;
      end += bytes.reduce((sum, {length}) => sum + length, 0);
      unread++;
      // At once: the caller may use arrays again that it has not given away.
      const isWritten = send(at, bytes, areGiven && isInUse);
      const unwritten = (await isUsable) ? await isWritten : bytes;
      if (!unwritten) return at;
      read();
      return unwritten;
    },
    found: isFound => found(isFound),
    read
  };
}
