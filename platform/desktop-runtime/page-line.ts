import {mkdtemp, rm, writeFile} from 'node:fs/promises';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {createLine, type Answers, type Line} from './line';
import type {FrameEntry} from './page/frame';
import type {Protocol} from './protocol';

/** A script context in one of a page's frames. */
export interface Context { session: string; id: number; frameId: string }

/** Larger messages to a page go as files; the protocol would take seconds, and ends at 100 MB. */
const INLINE_LIMIT = 512 << 10;

/** Calls a function of the scripts in a frame. The result may stay there: then its `objectId` names it. */
export function callFrame(
  protocol: Protocol, entry: string, context: Context, name: keyof FrameEntry, values: object[]
): Promise<{result: {objectId?: string}}> {
  return protocol.send('Runtime.callFunctionOn', {
    functionDeclaration: `function (...values) { return globalThis['${entry}']?.${name}?.(...values); }`,
    executionContextId: context.id, arguments: values, awaitPromise: name === 'take'
  }, context.session);
}

/** The main process's end of the line to a page's bridge. Each document gets a new line; what answers stays. */
export class PageLine {
  readonly answers: Answers = {calls: new Map(), ports: new Map()};
  /** Main frame of the document that the line leads to; none before the document has begun. */
  context?: Context;

  readonly #protocol: Protocol;
  readonly #entry: string;
  #line!: Line;
  /** Messages for a document whose bridge is not there yet. */
  #early?: Array<() => void>;
  #sending: Promise<void> = Promise.resolve();
  /** Bytes that came ahead of their message. */
  #pieces: Buffer[] = [];

  constructor(protocol: Protocol, entry: string) {
    this.#protocol = protocol;
    this.#entry = entry;
    this.#renew();
  }

  get current(): Line {
    return this.#line;
  }

  #renew(): void {
    this.context = undefined;
    this.#pieces = [];
    this.#early = [];
    this.#line = createLine('main', this.answers, (text, bytes) => {
      const send = (): void => this.#send(text, bytes);
      if (this.#early) this.#early.push(send);
      else send();
    });
  }

  /** A new document has begun; its bridge script is about to run. */
  begin(context: Context): void {
    this.end();
    this.context = context;
  }

  /** The bridge has registered what it answers. */
  ready(): void {
    for (const send of this.#early ?? []) send();
    this.#early = undefined;
  }

  /** The document has gone. Before it has begun, messages wait for it. */
  end(): void {
    if (!this.context) return;
    this.#line.end();
    this.#renew();
  }

  /** "b" and a piece of bytes as base64, or "m", the lengths of the byte arrays that came before, and the message. */
  receive(text: string): void {
    if (text[0] === 'b') {
      this.#pieces.push(Buffer.from(text.slice(1), 'base64'));
      return;
    }
    const end = text.indexOf(';');
    const lengths = text.slice(1, end).split(',').filter(Boolean).map(Number);
    const all = this.#pieces.length === 1 ? this.#pieces[0] : Buffer.concat(this.#pieces);
    this.#pieces = [];
    let at = 0;
    this.#line.receive(text.slice(end + 1), lengths.map(length => all.subarray(at, at += length)));
  }

  #send(text: string, bytes: Uint8Array[]): void {
    const {context} = this;
    if (!context) return;
    const size = bytes.reduce((sum, b) => sum + b.length, text.length);
    this.#sending = this.#sending.then(async () => {
      if (size > INLINE_LIMIT) return this.#sendFiles(context, [Buffer.from(text), ...bytes]);
      const inline = bytes.map(b => Buffer.from(b.buffer, b.byteOffset, b.length).toString('base64'));
      // Not awaited: the page may be blocked, and the protocol keeps the order.
      callFrame(this.#protocol, this.#entry, context, 'take', [{value: text}, {value: inline}]).catch(() => {});
    }).catch(() => {});
  }

  async #sendFiles(context: Context, parts: Uint8Array[]): Promise<void> {
    const folder = await mkdtemp(join(tmpdir(), 'ovelt-'));
    const remove = (): Promise<void> => rm(folder, {recursive: true, force: true});
    try {
      const files = parts.map((_, index) => join(folder, String(index)));
      await Promise.all(parts.map((part, index) => writeFile(files[index], part, {mode: 0o600})));
      const {result} = await this.#protocol.send('Runtime.evaluate', {
        expression: 'Object.assign(document.createElement("input"), {type: "file", multiple: true})',
        contextId: context.id
      }, context.session);
      const {objectId} = result;
      await this.#protocol.send('DOM.setFileInputFiles', {objectId, files}, context.session);
      // The page reads the files before the call ends.
      callFrame(this.#protocol, this.#entry, context, 'take', [{value: ''}, {value: []}, {objectId}])
        .catch(() => {}).then(remove);
    } catch (error) {
      await remove();
      throw error;
    }
  }
}
