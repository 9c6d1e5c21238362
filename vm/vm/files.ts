import {EventEmitter} from '../../common/event-emitter';
import {uint8ArrayToBase64} from '../../common/base64';
import {serializeCostumes, serializeSounds, type ArchiveFile} from '../../serialization/sb3/asset-lists';
import {getSb3CompressionOptions} from '../../serialization/sb3/compression';
import {serialize} from '../../serialization/sb3/write-project';
import {writeZip, ZipArchive, type Bytes} from '../../storage/zip-archive';
import type {Runtime} from '../engine/runtime';

/** In bytes: a piece of a streamed archive. */
const CHUNK = 2 ** 20;

export type ArchiveForm = 'blob' | 'arraybuffer' | 'uint8array' | 'base64';

/** Every file that an archive of the project, or of one sprite, needs beside its JSON, each once. */
export function collectFiles(runtime: Runtime, targetId?: string | null): ArchiveFile[] {
  const own = [...runtime.fontManager.serializeAssets(), ...targetId ? [] : runtime.assetManager.serializeAssets()]
    .map(({assetId, dataFormat, data}) => ({fileName: `${assetId}.${dataFormat}`, fileContent: data}));
  const files = new Map<string, ArchiveFile>();
  for (const file of [...serializeCostumes(runtime, targetId), ...serializeSounds(runtime, targetId), ...own]) {
    if (!files.has(file.fileName)) files.set(file.fileName, file);
  }
  return [...files.values()];
}

/** The snapshots that the page has made itself: what they need has the user's leave already. */
const snapshots = new WeakSet<object>();
export const isSnapshot = (input: unknown): boolean => snapshots.has(Object(input));

/** A sprite as `addSprite` takes it, with references to its files instead of copies. */
export function spriteSnapshot(runtime: Runtime, targetId: string): Record<string, any> {
  const files = Object.fromEntries(collectFiles(runtime, targetId).map(({fileName, fileContent}) => [fileName, fileContent]));
  const snapshot = {...serialize(runtime, targetId, {wholeBlocks: true}), files};
  snapshots.add(snapshot);
  return snapshot;
}

export async function zipFiles(files: readonly ArchiveFile[], form: ArchiveForm = 'blob', mimeType = 'application/x.scratch.sb3'): Promise<any> {
  const bytes = await writeZip(files.map(({fileName, fileContent}) => {
    const {compression, compressionOptions} = getSb3CompressionOptions(fileName);
    return {name: fileName, data: fileContent, compression, level: compressionOptions?.level};
  }));
  switch (form) {
    case 'uint8array': return bytes;
    case 'arraybuffer': return bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.byteLength);
    case 'base64': return uint8ArrayToBase64(bytes);
    default: return new Blob([bytes], {type: mimeType});
  }
}

/** Files in memory, in the form in which the project readers take an archive. */
export function filesToArchive(files: readonly ArchiveFile[]): ZipArchive {
  return new ZipArchive(files.map(({fileName, fileContent}) => ({
    name: fileName,
    size: fileContent.length,
    compression: 'STORE' as const,
    read: () => Promise.resolve(fileContent as Bytes)
  })));
}

/** An archive in pieces: "data" with each, then "end", or "error". It starts when it is resumed. */
export class ArchiveStream extends EventEmitter {
  #isFlowing = false;
  #at = 0;
  #bytes: Uint8Array | null = null;
  #started = false;

  constructor(private readonly make: () => Promise<Uint8Array>) {
    super();
  }

  resume(): this {
    this.#isFlowing = true;
    if (this.#started) {
      queueMicrotask(() => this.#flow());
    } else {
      this.#started = true;
      this.make().then(bytes => {
        this.#bytes = bytes;
        this.#flow();
      }).catch((error: unknown) => this.emit('error', error));
    }
    return this;
  }

  pause(): this {
    this.#isFlowing = false;
    return this;
  }

  #flow(): void {
    while (this.#isFlowing && this.#bytes) {
      if (this.#at >= this.#bytes.length) {
        this.#bytes = null;
        this.emit('end');
        return;
      }
      const from = this.#at;
      this.#at += CHUNK;
      this.emit('data', this.#bytes.subarray(from, this.#at));
    }
  }
}
