import type {Readable, Writable} from 'node:stream';

/** What the DevTools protocol sends has no types here; each caller narrows what it reads. */
type Params = any;
interface Message {
  id?: number;
  method: string;
  params: Params;
  sessionId?: string;
  result?: Params;
  error?: {message: string};
}
type Waiting = {resolve(result: Params): void; reject(error: Error): void; method: string};
type Listener = (params: Params, session?: string) => void;

/** After a longer one the browser hangs up. */
const LONGEST_COMMAND = 100e6;
/** Node's strings end soon after. */
const LONGEST_TEXT = 400e6;
/** A held request that is longer carries an upload, which nobody here wants to read. */
const LONGEST_REQUEST = 50e6;

/** The browser's DevTools protocol over a pair of pipes: JSON messages, each ended by a zero byte. */
export class Protocol {
  #out: Writable;
  #count = 0;
  #waiting = new Map<number, Waiting>();
  #listeners = new Map<string, Listener[]>();
  #pieces: Buffer[] = [];
  #ended = false;

  constructor(out: Writable, input: Readable) {
    this.#out = out;
    out.on('error', () => this.#end());
    input.on('data', (chunk: Buffer) => this.#read(chunk));
    input.on('error', () => this.#end());
    input.on('close', () => this.#end());
  }

  get ended(): boolean {
    return this.#ended;
  }

  /** Without a session the command goes to the browser itself. */
  send(method: string, params: object = {}, session?: string): Promise<Params> {
    if (this.#ended) return Promise.reject(new Error(`${method}: the browser has ended`));
    const id = ++this.#count;
    const text = `${JSON.stringify({id, method, params, sessionId: session})}\0`;
    if (text.length > LONGEST_COMMAND / 3 && Buffer.byteLength(text) > LONGEST_COMMAND) {
      return Promise.reject(new Error(`${method}: too long for the browser`));
    }
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, {resolve, reject, method});
      this.#out.write(text);
    });
  }

  /** For commands whose failure means only that their page has gone. */
  tell(method: string, params?: object, session?: string): void {
    this.send(method, params, session).catch(() => {});
  }

  /** "end" stands for the end of the browser. */
  on(event: string, listener: Listener): void {
    const present = this.#listeners.get(event);
    if (present) present.push(listener);
    else this.#listeners.set(event, [listener]);
  }

  #read(chunk: Buffer): void {
    let end: number;
    while ((end = chunk.indexOf(0)) >= 0) {
      this.#pieces.push(chunk.subarray(0, end));
      chunk = chunk.subarray(end + 1);
      const pieces = this.#pieces;
      this.#pieces = [];
      const size = pieces.reduce((sum, p) => sum + p.length, 0);
      const upload = size > LONGEST_REQUEST ? uploadOf(pieces) : undefined;
      if (upload) this.#take(upload);
      else if (size <= LONGEST_TEXT) {
        this.#take(JSON.parse(pieces.length === 1 ? pieces[0].toString() : Buffer.concat(pieces).toString()));
      }
    }
    if (chunk.length) this.#pieces.push(chunk);
  }

  #take(message: Message): void {
    if (message.id === undefined) {
      for (const listener of this.#listeners.get(message.method) ?? []) listener(message.params, message.sessionId);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.resolve(message.result);
  }

  #end(): void {
    if (this.#ended) return;
    this.#ended = true;
    for (const {method, reject} of this.#waiting.values()) reject(new Error(`${method}: the browser has ended`));
    this.#waiting.clear();
    for (const listener of this.#listeners.get('end') ?? []) listener({});
  }
}

/** A held request's message has the whole body. Its ends still say which request waits for an answer, and whose. */
function uploadOf(pieces: Buffer[]): Message | undefined {
  const start = /^\{"method":"Fetch\.requestPaused","params":\{"requestId":"([^"]+)"/;
  const requestId = start.exec(pieces[0].toString('latin1', 0, 500))?.[1];
  const end = Buffer.concat(pieces.slice(-2)).subarray(-200).toString('latin1');
  const sessionId = /"sessionId":"([^"]+)"\}$/.exec(end)?.[1];
  return requestId === undefined ? undefined : {method: 'Fetch.requestPaused', params: {requestId}, sessionId};
}
