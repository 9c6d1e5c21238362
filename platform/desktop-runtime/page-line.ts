import {constants, rmSync} from 'node:fs';
import {copyFile, mkdtemp, readFile, rm, writeFile, type FileHandle} from 'node:fs/promises';
import {join} from 'node:path';
import {messageForPage} from '../../common/message-for-page';
import {FileBytes} from './file-bytes';
import {createLine, type Answers, type Line} from './line';
import {findMarkedFile, readNow} from './marked-file';
import type {FrameEntry} from './page/frame';
import type {SharedFolders} from './profile-folder';
import type {Protocol} from './protocol';

/** A script context in one of a page's frames. */
export interface Context {
  session: string;
  id: number;
  frameId: string;
}

/** Larger messages to a page go as files; the protocol would take seconds, and ends at 100 MB. */
const INLINE_LIMIT = 512 << 10;
/** What goes all the same when there is no room for files. Base64 makes it a third larger. */
const MOST_INLINE = 64 << 20;

type Part = Uint8Array | FileBytes;

/** Folders with files that are on their way to a page. */
const sent = new Set<string>();
// Who closes the last window while a large project opens would leave a copy of it behind.
process.on('exit', () => {
  for (const folder of sent) {
    try {
      rmSync(folder, {recursive: true, force: true, maxRetries: 5});
    } catch (error) {
      console.error(error);
    }
  }
});

const writePart = (file: string, part: Part): Promise<void> =>
  part instanceof FileBytes
    ? copyFile(part.path, file, constants.COPYFILE_FICLONE)
    : writeFile(file, part, {mode: 0o600});

/** Calls a function of the scripts in a frame. The result may stay there: then its `objectId` names it. */
export function callFrame(
  protocol: Protocol,
  entry: string,
  context: Context,
  name: keyof FrameEntry,
  values: object[]
): Promise<{result: {objectId?: string; value?: unknown}}> {
  return protocol.send(
    'Runtime.callFunctionOn',
    {
      functionDeclaration: `function (...values) { return globalThis['${entry}']?.${name}?.(...values); }`,
      executionContextId: context.id,
      arguments: values,
      awaitPromise: name === 'take'
    },
    context.session
  );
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
  readonly #folders: SharedFolders;
  /** Where the page puts its large byte arrays. */
  #file?: FileHandle;

  constructor(protocol: Protocol, entry: string, folders: SharedFolders) {
    this.#protocol = protocol;
    this.#entry = entry;
    this.#folders = folders;
    this.#renew();
  }

  get current(): Line {
    return this.#line;
  }

  #renew(): void {
    this.context = undefined;
    void this.#file?.close();
    this.#file = undefined;
    this.#early = [];
    this.#line = createLine<FileBytes>(
      'main',
      this.answers,
      (text, bytes) => {
        const send = (): void => this.#send(text, bytes);
        if (this.#early) this.#early.push(send);
        else send();
      },
      value => value instanceof FileBytes
    );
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

  /**
   * "m", byte arrays as base64, each with a comma behind it, and the message; or "f", where the arrays begin in the
   * page's file, their lengths, and the message; or "n" and the mark of that file.
   */
  receive(text: string): void {
    if (text[0] === 'n') return void this.#findFile(text.slice(1));
    const end = text.indexOf(';');
    const parts = text.slice(1, end).split(',');
    const bytes =
      text[0] === 'f' ? this.#readFile(parts.map(Number)) : parts.slice(0, -1).map(part => Buffer.from(part, 'base64'));
    this.#line.receive(text.slice(end + 1), bytes);
  }

  async #findFile(mark: string): Promise<void> {
    const context = this.context!;
    const file = await findMarkedFile(this.#folders.pages, mark);
    if (context !== this.context) return file?.close();
    this.#file = file;
    this.#tell(context, 'fileFound', file !== undefined);
  }

  #readFile([at, ...lengths]: number[]): Buffer[] | Error {
    try {
      return readNow(this.#file!, at, lengths);
    } catch (error) {
      return error as Error;
    } finally {
      this.#tell(this.context!, 'fileRead');
    }
  }

  #tell(context: Context, name: keyof FrameEntry, ...values: unknown[]): void {
    callFrame(
      this.#protocol,
      this.#entry,
      context,
      name,
      values.map(value => ({value}))
    ).catch(() => {});
  }

  #send(text: string, bytes: Part[]): void {
    const {context} = this;
    if (!context) return;
    const size = bytes.reduce((sum, b) => sum + b.length, text.length);
    this.#sending = this.#sending
      .then(async () => {
        if (size <= INLINE_LIMIT) return this.#sendInline(context, text, bytes);
        const sendOtherwise = (problem: string): void => {
          console.error(`A message to a page cannot go as files: ${problem}`);
          if (size <= MOST_INLINE) void this.#sendInline(context, text, bytes);
          else this.#refuse(context, text, problem);
        };
        try {
          await this.#sendFiles(context, [Buffer.from(text), ...bytes], sendOtherwise);
        } catch (error) {
          // Else it is the page that has gone.
          if ('syscall' in (error as Error)) sendOtherwise(messageForPage(error));
        }
      })
      .catch(() => {});
  }

  async #sendInline(context: Context, text: string, parts: Part[]): Promise<void> {
    let bytes: Uint8Array[];
    try {
      bytes = await Promise.all(parts.map(part => (part instanceof FileBytes ? readFile(part.path) : part)));
    } catch (error) {
      return this.#refuse(context, text, messageForPage(error));
    }
    const inline = bytes.map(b => Buffer.from(b.buffer, b.byteOffset, b.length).toString('base64'));
    // Not awaited: the page may be blocked, and the protocol keeps the order.
    callFrame(this.#protocol, this.#entry, context, 'take', [{value: text}, {value: inline}]).catch(() => {});
  }

  /** Whoever has asked would wait for ever. */
  #refuse(context: Context, text: string, problem: string): void {
    const {do: kind, id} = JSON.parse(text);
    if (kind === 'value') void this.#sendInline(context, JSON.stringify({do: 'error', id, error: problem}), []);
  }

  async #sendFiles(context: Context, parts: Part[], onUnreadable: (problem: string) => void): Promise<void> {
    const folder = await mkdtemp(join(this.#folders.temporary, 'ovelt-'));
    sent.add(folder);
    const remove = async (): Promise<void> => {
      await rm(folder, {recursive: true, force: true, maxRetries: 5});
      sent.delete(folder);
    };
    try {
      const files = parts.map((_, index) => join(folder, String(index)));
      await Promise.all(parts.map((part, index) => writePart(files[index], part)));
      const {result} = await this.#protocol.send(
        'Runtime.evaluate',
        {
          expression: 'Object.assign(document.createElement("input"), {type: "file", multiple: true})',
          contextId: context.id
        },
        context.session
      );
      const {objectId} = result;
      await this.#protocol.send('DOM.setFileInputFiles', {objectId, files}, context.session);
      // The page reads the files before the call ends.
      callFrame(this.#protocol, this.#entry, context, 'take', [{value: ''}, {value: []}, {objectId}])
        .then(({result: taken}) => {
          if (taken.value === false) onUnreadable('The browser cannot read them.');
        })
        .catch(() => {})
        .then(remove);
    } catch (error) {
      await remove();
      throw error;
    }
  }
}
