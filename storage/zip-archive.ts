import {BlobReader, configure, TextWriter, Uint8ArrayReader, Writer, ZipReader, type FileEntry} from '@zip.js/zip.js';
import {errorText} from '../common/error-text';
import {joinBytes} from '../common/join-bytes';
import {inflate} from './inflate';
import {FILE_DATE, ZipWriter, type PackedFile} from './zip-writer';

// The platform packs and unpacks natively and beside the page; workers would only add their start and copies.
configure({useWebWorkers: false, useCompressionStream: true});

/** No project comes near these; an archive that says more is not worth a try. */
export const MAX_UNPACKED_BYTES = 4 * 2 ** 30;
export const MAX_ENTRY_BYTES = 2 ** 30;

export type Bytes = Uint8Array<ArrayBuffer>;
export type Compression = 'DEFLATE' | 'STORE';

/** A file of an archive. */
export interface ZipEntry {
  readonly name: string;
  readonly size: number;
  readonly compression: Compression | 'OTHER';
  /** Rejects on damaged, password-protected and oversized content. */
  read(onProgress?: (unpacked: number) => void): Promise<Bytes>;
  /**
   * The bytes as they stand in the archive, for copying them into another one. Files that never were in one have none.
   */
  readPacked?(): PackedFile | Promise<PackedFile>;
}

export type FileToZip =
  | {name: string; data: Uint8Array; compression: Compression; mode?: number}
  | {name: string; entry: ZipEntry};

export class ZipArchive {
  private readonly byName = new Map<string, ZipEntry>();
  /** Entries that stand in exactly one folder, by their name in it. */
  private readonly inFolder = new Map<string, ZipEntry>();
  /** By the last part of their names, in small letters, and by the digest of the content that it may begin with. */
  private anywhere?: Map<string, ZipEntry>;

  constructor(
    readonly entries: readonly ZipEntry[],
    /** Whether these are the remains of a damaged archive. */
    readonly isRecovered = false
  ) {
    for (const entry of entries) {
      if (!this.byName.has(entry.name)) this.byName.set(entry.name, entry);
      const [folder, name, deeper] = entry.name.split('/', 3);
      if (folder && name && deeper === undefined && !this.inFolder.has(name)) this.inFolder.set(name, entry);
    }
  }

  /** Reads the directory only. */
  static async open(bytes: Uint8Array): Promise<ZipArchive> {
    const reader = new ZipReader(new Uint8ArrayReader(bytes), {strictness: 'tolerant'});
    const files = (await reader.getEntries().catch(asCorruption)).filter(entry => !entry.directory);
    if (files.reduce((sum, file) => sum + file.uncompressedSize, 0) > MAX_UNPACKED_BYTES) {
      throw new Error('The archive would unpack to more than 4 GB.');
    }
    return new ZipArchive(files.map(file => toEntry(file, bytes)));
  }

  /** The file of exactly this name, be it in a folder. */
  get(name: string): ZipEntry | undefined {
    return this.byName.get(name);
  }

  /** The file at the root, or in one folder of whatever name. */
  find(fileName: string): ZipEntry | undefined {
    return this.byName.get(fileName) ?? this.inFolder.get(fileName);
  }

  /**
   * The file of a costume, a sound or a font, whose name no other has: also where a tool has packed it in deeper folders,
   * with Windows' separators, in capital letters or with another ending (some projects of 2018 say ".jpg" where the
   * archive has ".png"). What is not found would be lost at the next save.
   */
  findAsset(fileName: string): ZipEntry | undefined {
    const found = this.find(fileName);
    if (found) return found;
    this.anywhere ??= new Map(
      this.entries.toReversed().flatMap((entry): Array<[string, ZipEntry]> => {
        const name = baseName(entry).toLowerCase();
        return [name, digestIn(name) ?? name].map(key => [key, entry]);
      })
    );
    const name = String(fileName).toLowerCase();
    return this.anywhere.get(name) ?? this.anywhere.get(digestIn(name) ?? name);
  }
}

/** Without its folders, also where they stand with Windows' separators. */
export const baseName = ({name}: ZipEntry): string => name.split(/[/\\]/).at(-1)!;

const digestIn = (fileName: string): string | undefined => /^[0-9a-f]{32}(?=\.)/.exec(fileName)?.[0];

/** One text of an archive that need not be in memory. */
export async function readZipText(archive: Blob, name: string): Promise<string> {
  const entries = await new ZipReader(new BlobReader(archive)).getEntries().catch(asCorruption);
  const entry = entries.find(({filename, directory}) => filename === name && !directory) as FileEntry | undefined;
  if (!entry) throw new Error(`Project has no ${name}`);
  return entry.getData(new TextWriter());
}

/** The system that made an archive, as archives number them. */
const UNIX = 3;

/** Writes an archive. Files taken over from another archive are copied as they are, never unpacked. */
export async function writeZip(
  files: Iterable<FileToZip> | AsyncIterable<FileToZip>,
  lastModDate = FILE_DATE
): Promise<Bytes> {
  const pieces: Uint8Array[] = [];
  await streamZip(files, piece => void pieces.push(piece), lastModDate);
  return joinBytes(pieces);
}

/** The same in pieces, each handed on as soon as it is made. */
export async function streamZip(
  files: Iterable<FileToZip> | AsyncIterable<FileToZip>,
  take: (piece: Uint8Array) => void,
  lastModDate = FILE_DATE
): Promise<void> {
  const writer = new ZipWriter(take, lastModDate);
  for await (const file of files) await writer.add(file.name, await pack(file, writer));
  writer.close();
}

async function pack(file: FileToZip, writer: ZipWriter): Promise<PackedFile> {
  if (!('entry' in file)) {
    return {...(await writer.pack(file.data, file.compression === 'DEFLATE')), mode: file.mode};
  }
  return (await file.entry.readPacked?.()) ?? writer.pack(await file.entry.read(), false);
}

/** The window that shows the error offers help when it finds these words. */
function asCorruption(error: unknown): never {
  throw new Error(`Corrupted zip: ${errorText(error)}`, {cause: error});
}

/** Keeps what arrives, up to the size that the archive states. */
class LimitedWriter extends Writer<Bytes> {
  private readonly chunks: Uint8Array[] = [];
  private length = 0;

  constructor(
    private readonly limit: number,
    private readonly onProgress?: (unpacked: number) => void
  ) {
    super();
  }

  override writeUint8Array(chunk: Uint8Array): Promise<void> {
    this.length += chunk.length;
    if (this.length > this.limit) return Promise.reject(new Error('uncompressed data size mismatch'));
    this.chunks.push(chunk.slice());
    this.onProgress?.(this.length);
    return Promise.resolve();
  }

  override getData(): Promise<Bytes> {
    return Promise.resolve(this.chunks.length === 1 ? (this.chunks[0] as Bytes) : joinBytes(this.chunks));
  }
}

function toEntry(file: FileEntry, archive: Uint8Array): ZipEntry {
  const methods: Record<number, ZipEntry['compression']> = {0: 'STORE', 8: 'DEFLATE'};
  const compression = methods[file.compressionMethod] ?? 'OTHER';
  const findPacked = (): Uint8Array => {
    // In front of the bytes stand a header of 30 bytes, the name and some further fields.
    const header = new DataView(archive.buffer, archive.byteOffset + file.offset);
    const start = file.offset + 30 + header.getUint16(26, true) + header.getUint16(28, true);
    return archive.subarray(start, start + file.compressedSize);
  };
  return {
    name: file.filename,
    size: file.uncompressedSize,
    compression,
    async read(onProgress) {
      if (file.encrypted) throw new Error('The archive is protected by a password.');
      if (file.uncompressedSize > MAX_ENTRY_BYTES) throw new Error('A file of the archive is too large.');
      // Most pictures and sounds of large projects stand there as they are.
      if (compression === 'STORE' && file.compressedSize === file.uncompressedSize) {
        const bytes = findPacked().slice();
        if (bytes.length < file.uncompressedSize) throw new Error('Corrupted zip: a file is cut off');
        onProgress?.(bytes.length);
        return bytes;
      }
      const unpacked = compression === 'DEFLATE' && (await inflate(findPacked(), file.uncompressedSize, onProgress));
      return unpacked || file.getData(new LimitedWriter(file.uncompressedSize, onProgress)).catch(asCorruption);
    },
    readPacked: () => ({
      packed: [findPacked()],
      method: file.compressionMethod,
      size: file.uncompressedSize,
      signature: file.signature!,
      // Other systems have their own meaning for these bits.
      ...(file.versionMadeBy >> 8 === UNIX && {mode: file.externalFileAttributes >>> 16})
    })
  };
}
