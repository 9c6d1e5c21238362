import type {BridgeLink} from '../bridge-link';
import type {Answers, createLine} from '../line';
import type {Frame} from './frame';

/** The page's end of the line to the main process, in the main frame only. */
export function startBridge(frame: Frame, makeLine: typeof createLine, script: (shell: BridgeLink) => void): void {
  // A multiple of three, so that pieces of base64 can be read one by one.
  const PIECE = 3 << 20;
  const native = (Uint8Array.prototype as {toBase64?(): string}).toBase64;
  function toBase64(bytes: Uint8Array): string {
    if (native) return native.call(bytes);
    const parts: string[] = [];
    for (let i = 0; i < bytes.length; i += 0x8000) parts.push(String.fromCharCode(...bytes.subarray(i, i + 0x8000)));
    return btoa(parts.join(''));
  }
  const fromBase64 = (text: string): Uint8Array => Uint8Array.from(atob(text), c => c.charCodeAt(0));

  // Outgoing. Byte arrays go ahead of their message, in pieces; after each full piece the page has its turn.
  const queue: Array<string | Uint8Array> = [];
  const turn = new MessageChannel();
  let busy = false;
  turn.port1.onmessage = pump;

  function pump(): void {
    busy = true;
    for (let next = queue.shift(); next !== undefined; next = queue.shift()) {
      if (typeof next === 'string') {
        frame.raw(next);
        continue;
      }
      frame.raw(`b${toBase64(next.subarray(0, PIECE))}`);
      if (next.length <= PIECE) continue;
      queue.unshift(next.subarray(PIECE));
      turn.port2.postMessage(0);
      return;
    }
    busy = false;
  }

  const answers: Answers = {calls: new Map(), ports: new Map()};
  const line = makeLine('page', answers, (text, bytes) => {
    queue.push(...bytes, `m${bytes.map(b => b.length).join()};${text}`);
    if (!busy) pump();
  });

  // Incoming. Large messages come as files, and nothing may overtake them.
  let reading = 0;
  let last = Promise.resolve();
  frame.entry.take = (text, inline, input) => {
    if (!input && !reading) return line.receive(text, inline.map(fromBase64));
    reading++;
    return last = last.then(async () => {
      const files = await Promise.all([...input?.files ?? []].map(f => f.arrayBuffer()));
      const [first, ...bytes] = files.map(f => new Uint8Array(f));
      reading--;
      line.receive(first ? new TextDecoder().decode(first) : text, first ? bytes : inline.map(fromBase64));
    });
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
        return await line.call('path of file', [index]) as string;
      } finally {
        files[index] = undefined;
      }
    },
    takeAllKeys(on) {
      frame.state = {...frame.state, takeAllKeys: on};
      frame.tell({do: 'takeAllKeys', on});
    }
  });
}
