import {uint8ArrayToBase64} from '../../common/base64';
import {encodeText} from '../../common/long-text';
import {EventEmitter} from '../../common/event-emitter';
import {joinBytes} from '../../common/join-bytes';
import {
  serializeCostumes,
  serializeSounds,
  type ArchiveFile,
  type FurtherFile
} from '../../serialization/sb3/asset-lists';
import {getSb3Compression} from '../../serialization/sb3/compression';
import {serialize} from '../../serialization/sb3/write-project';
import {streamZip, ZipArchive, type Bytes, type FileToZip} from '../../storage/zip-archive';
import type {Runtime} from '../engine/runtime';
import {encodeNow} from './drawn-pictures';

/** In bytes: a piece of a streamed archive. */
const CHUNK = 2 ** 20;

type Take = (piece: Uint8Array) => void;
type Pack = (take: Take) => Promise<void>;
export type ArchiveForm = 'blob' | 'arraybuffer' | 'uint8array' | 'base64';

/** Every file that an archive of the project, or of one sprite, needs beside its JSON, each once. */
export function collectFiles(runtime: Runtime, targetId?: string | null): ArchiveFile[] {
  encodeNow();
  const own = [
    ...runtime.fontManager.serializeAssets(),
    ...(targetId ? [] : runtime.assetManager.serializeAssets())
  ].map(({assetId, dataFormat, data}) => ({fileName: `${assetId}.${dataFormat}`, fileContent: data}));
  const files = new Map<string, ArchiveFile>();
  for (const file of [...serializeCostumes(runtime, targetId), ...serializeSounds(runtime, targetId), ...own]) {
    if (!files.has(file.fileName)) files.set(file.fileName, file);
  }
  return [...files.values()];
}

/** The snapshots that the page has made itself, each with the user's answers about its project. */
const snapshots = new WeakMap<object, unknown>();
/** Whether it shows a sprite of the open project. In another one nobody has been asked about it. */
export const isSnapshot = (input: unknown, {extensionManager}: Runtime): boolean =>
  snapshots.has(Object(input)) && snapshots.get(Object(input)) === extensionManager?.answers;

/** A sprite as `addSprite` takes it, with references to its files instead of copies. */
export function spriteSnapshot(runtime: Runtime, targetId: string): Record<string, any> {
  const files = Object.fromEntries(
    collectFiles(runtime, targetId).map(({fileName, fileContent}) => [fileName, fileContent])
  );
  const snapshot = {...serialize(runtime, targetId, {wholeBlocks: true}), files};
  snapshots.set(snapshot, runtime.extensionManager?.answers);
  return snapshot;
}

/** The first file of an archive. Encoding its text takes the page's time, so that waits until its turn comes. */
export const projectFile = (json: string): FurtherFile => ({
  fileName: 'project.json',
  fileContent: () => encodeText(json),
  isChanging: true
});

export async function readContent(content: FurtherFile['fileContent']): Promise<Uint8Array> {
  if (content instanceof Uint8Array) return content;
  const pieces: Uint8Array[] = [];
  for await (const piece of readPieces(content)) pieces.push(piece);
  return joinBytes(pieces);
}

/** The content in pieces, whose memory may be that of the content. */
export async function* readPieces(content: FurtherFile['fileContent']): AsyncGenerator<Uint8Array> {
  const data = typeof content === 'function' ? await content() : content;
  if (data instanceof Uint8Array) yield data;
  else yield* data;
}

/** Makes an archive and hands on its pieces. */
export function packFiles(files: ReadonlyArray<ArchiveFile | FurtherFile>, take: Take): Promise<void> {
  return streamZip(read(files), take);
}

async function* read(files: ReadonlyArray<ArchiveFile | FurtherFile>): AsyncGenerator<FileToZip> {
  for (const {fileName, fileContent} of files) {
    yield {name: fileName, data: await readContent(fileContent), compression: getSb3Compression(fileName)};
  }
}

/** The whole archive as whoever saves it wants to have it. */
export async function collectArchive(
  pack: Pack,
  form: ArchiveForm = 'blob',
  type = 'application/x.scratch.sb3'
): Promise<any> {
  if (!['uint8array', 'arraybuffer', 'base64'].includes(form)) {
    // The page copies what goes into a blob. Piece by piece it does not stand still for a large project.
    const blobs: Blob[] = [];
    await pack(piece => void blobs.push(new Blob([piece as Uint8Array<ArrayBuffer>])));
    return new Blob(blobs, {type});
  }
  const pieces: Uint8Array[] = [];
  await pack(piece => void pieces.push(piece));
  const bytes = joinBytes(pieces);
  if (form === 'uint8array') return bytes;
  return form === 'base64' ? uint8ArrayToBase64(bytes) : bytes.buffer;
}

/** Files in memory, in the form in which the project readers take an archive. */
export function filesToArchive(files: readonly ArchiveFile[]): ZipArchive {
  return new ZipArchive(
    files.map(({fileName, fileContent}) => ({
      name: fileName,
      size: fileContent.length,
      compression: 'STORE' as const,
      read: () => Promise.resolve(fileContent as Bytes)
    }))
  );
}

/** "data" with each piece while it flows, then "end", or "error". */
export class ArchiveStream extends EventEmitter<{data: [piece: Uint8Array]; end: []; error: [error: unknown]}> {
  readonly #waiting: Uint8Array[] = [];
  #isFlowing = false;
  #isWhole = false;
  /** Until somebody wants the archive. */
  #pack: Pack | null;

  constructor(pack: Pack) {
    super();
    this.#pack = pack;
  }

  #start(pack: Pack): void {
    this.#pack = null;
    pack(piece => {
      for (let at = 0; at < piece.length; at += CHUNK) this.#waiting.push(piece.subarray(at, at + CHUNK));
      this.#flow();
    }).then(
      () => {
        this.#isWhole = true;
        this.#flow();
      },
      error => this.emit('error', error)
    );
  }

  resume(): this {
    if (this.#pack) this.#start(this.#pack);
    this.#isFlowing = true;
    queueMicrotask(() => this.#flow());
    return this;
  }

  pause(): this {
    this.#isFlowing = false;
    return this;
  }

  #flow(): void {
    while (this.#isFlowing && this.#waiting.length) this.emit('data', this.#waiting.shift()!);
    if (!this.#isFlowing || !this.#isWhole) return;
    this.#isWhole = false;
    this.emit('end');
  }
}
