/** A file that the main process reads too. What would keep the page busy as text goes there beside its thread. */
export interface ByteFile {
  /** Resolves to the place of the bytes in the file; to undefined when they have to go another way. */
  write(bytes: Uint8Array[]): Promise<number | undefined>;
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
        postMessage(true);
      } catch {
        postMessage(false);
      }
    };
  }

  const mark = `ovelt-bytes-${crypto.randomUUID()}`;
  const url = URL.createObjectURL(new Blob([`(${write})('${mark}')`], {type: 'text/javascript'}));
  const worker = new Worker(url);
  const answers: Array<(isWritten: boolean) => void> = [];
  worker.onmessage = ({data}) => answers.shift()!(data);
  // The page's policy forbids it.
  worker.onerror = () => {
    worker.terminate();
    for (const answer of answers.splice(0)) answer(false);
  };
  const send = (at: number, bytes: Uint8Array[]): Promise<boolean> =>
    new Promise(resolve => {
      answers.push(resolve);
      worker.postMessage({at, bytes});
    });

  let found = (_isFound: boolean): void => {};
  const isUsable = send(0, [new TextEncoder().encode(mark)]).then(isWritten => {
    URL.revokeObjectURL(url);
    return (
      isWritten &&
      new Promise<boolean>(resolve => {
        found = resolve;
        announce(mark);
      })
    );
  });

  let end = mark.length;
  let unread = 0;
  function read(): void {
    if (--unread) return;
    end = mark.length;
    void send(end, []);
  }
  return {
    async write(bytes) {
      const at = end;
      end += bytes.reduce((sum, {length}) => sum + length, 0);
      unread++;
      // At once: the caller may use its arrays again.
      const isWritten = send(at, bytes);
      if ((await isUsable) && (await isWritten)) return at;
      read();
      return undefined;
    },
    found: isFound => found(isFound),
    read
  };
}
