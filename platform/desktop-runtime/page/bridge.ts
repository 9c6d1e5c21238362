/*
 * Carries messages between the page's script and the main process in both directions. Outgoing
 * ones leave through `frame.raw` as tagged text, with small byte arrays inline as base64 and large
 * ones as a place in a `ByteFile`. Incoming ones arrive through `frame.entry.take`. Each direction
 * has its own promise chain, `turn` and `last`, so that a small message waits behind a slow large
 * one.
 */
import type {BridgeLink} from '../bridge-link';
import type {Answers, createLine} from '../line';
import type {ByteFile, openByteFile} from './byte-file';
import type {Frame} from './frame';
import type {readBeside} from './read-beside';

/** The page's end of the line to the main process, in the main frame only. */
export function startBridge(
  frame: Frame,
  makeLine: typeof createLine,
  openFile: typeof openByteFile,
  readFiles: typeof readBeside,
  script: (shell: BridgeLink) => void
): void {
  const native = (Uint8Array.prototype as {toBase64?(): string}).toBase64;
  function toBase64(bytes: Uint8Array): string {
    if (native) return native.call(bytes);
    const parts: string[] = [];
    // Each byte becomes an argument, and too many of them would throw: 70000 bytes go as 32768,
    // 32768 and 4464.
    for (let i = 0; i < bytes.length; i += 0x8000) parts.push(String.fromCharCode(...bytes.subarray(i, i + 0x8000)));
    return btoa(parts.join(''));
  }
  const fromBase64 = (text: string): Uint8Array => Uint8Array.from(atob(text), c => c.charCodeAt(0));

  // Outgoing. A few bytes are sooner there as text.
  const LARGE = 64 << 10;
  let file: ByteFile | undefined;
  frame.entry.fileFound = isFound => file!.found(isFound);
  frame.entry.fileRead = () => file!.read();
  /** The turn of the last message, while bytes are being written: nothing may overtake them. */
  let turn: Promise<void> | undefined;

  const answers: Answers = {calls: new Map(), ports: new Map()};
  const line = makeLine('page', answers, (text, bytes, areGiven) => {
    const lengths = bytes.map(({length}) => length);
    const isLarge = lengths.reduce((sum, length) => sum + length, 0) > LARGE;
    // Base64 has neither comma nor semicolon, so the first semicolon ends the head: bytes 1 and 2
    // give `mAQI=,;`, and 70000 bytes at place 48 give `f48,70000;`.
    const send = (placed: number | Uint8Array[]): void =>
      frame.raw(
        typeof placed === 'number'
          ? `f${[placed, ...lengths].join()};${text}`
          : `m${placed.map(b => `${toBase64(b)},`).join('')};${text}`
      );
    if (!isLarge && !turn) return send(bytes);
    if (isLarge) file ??= openFile(mark => frame.raw(`n${mark}`));
    const next = Promise.all([isLarge ? file!.write(bytes, areGiven) : bytes, turn]).then(([placed]) => {
      // Only the newest message clears the turn; an earlier one would let the next small message
      // pass those still waiting.
      if (turn === next) turn = undefined;
      send(placed);
    });
    turn = next;
  });

  // Incoming. Large messages come as files, and nothing may overtake them.
  let reading = 0;
  let last: Promise<unknown> = Promise.resolve();
  frame.entry.take = (text, inline, input) => {
    if (!input && !reading) return line.receive(text, inline.map(fromBase64));
    reading++;
    return (last = last.then(async () => {
      const files = await readFiles([...(input?.files ?? [])]).catch(() => null);
      reading--;
      if (!files) return false;
      // The first file holds the text, the others one byte array each. Without one, the message is
      // what came inline.
      const [first, ...bytes] = files.map(f => new Uint8Array(f));
      line.receive(first ? new TextDecoder().decode(first) : text, first ? bytes : inline.map(fromBase64));
      return true;
    }));
  };

  const files: Array<File | undefined> = [];
  frame.entry.file = index => files[index];

  script({
    windowId: frame.facts.windowId,
    call: (name, ...values) => line.call(name, values),
    callHeld: (name, ...values) => frame.callHeld(`call ${name}`, values),
    openPort: (name, ...values) => line.openPort(name, values),
    on: (name, f) => void answers.calls.set(name, f),
    onPort: (name, f) => void answers.ports.set(name, f),
    async pathOf(file) {
      const index = files.push(file) - 1;
      try {
        return (await line.call('path of file', [index])) as string;
      } finally {
        // Emptied, not removed, so that the indexes of other running calls stay right.
        files[index] = undefined;
      }
    },
    takeAllKeys(on) {
      // Set here at once: this frame's next key press need not wait for the main process.
      frame.state = {...frame.state, takeAllKeys: on};
      frame.tell({do: 'takeAllKeys', on});
    }
  });
}
