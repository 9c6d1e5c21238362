import {errorText} from '../../../common/error-text';
import {joinBytes} from '../../../common/join-bytes';
import type {ArchiveFile} from '../../../serialization/sb3/asset-lists';
import {REPOSITORY} from '../../../serialization/unpackager';
import {inflate} from '../../../storage/inflate';
import type {ZipArchive, ZipEntry} from '../../../storage/zip-archive';
import {guiLog} from '../../../ui/desktop/gui-log';
import {BlobPacker} from '../history/blob-packer';
import {nameBlob, type BlobToPack} from '../history/pack-blob';

/**
 * Costumes and sounds of the open project are objects of its history, too, once they are committed. Its file holds them
 * only once: the objects are left out, and made anew from the project's own files when it is opened.
 */

/** By the objects' ids, the names of the project's files that they are made from. */
export type MediaObjects = Map<string, string>;

/** Of files that were asked for before. Nobody changes the bytes of a costume or sound. */
const ids = new WeakMap<Uint8Array, string>();

/** The objects that these files of a project would be. */
export async function findMediaObjects(media: readonly ArchiveFile[]): Promise<MediaObjects> {
  const objects: MediaObjects = new Map();
  for (const {fileName, fileContent} of media) {
    const id = ids.get(fileContent) ?? (await nameBlob(fileContent));
    ids.set(fileContent, id);
    objects.set(id, fileName);
  }
  return objects;
}

export interface MadeObject {
  content: Uint8Array;
  /** As git keeps it. */
  packed: Uint8Array;
}

/** Without those whose files are missing or damaged. */
export async function makeMediaObjects(objects: MediaObjects, archive: ZipArchive): Promise<Map<string, MadeObject>> {
  const made = new Map<string, MadeObject>();
  const packer = new BlobPacker();
  const tried = new Set<ZipEntry>();
  const make = async (entry: ZipEntry): Promise<void> => {
    tried.add(entry);
    try {
      const blob = await readToPack(entry);
      const {oid, packed} = await packer.pack(blob);
      if (objects.has(oid)) made.set(oid, {content: blob.content, packed});
    } catch (error) {
      guiLog.warn(`No object of the history can be made from ${entry.name}:`, errorText(error));
    }
  };
  try {
    const named = [...objects.values()].map(fileName => archive.findAsset(fileName));
    for (const entry of named) if (entry) await make(entry);
    // Other programs may have given them other names.
    for (const entry of archive.entries) {
      if (made.size === objects.size) break;
      if (!tried.has(entry) && !entry.name.startsWith(REPOSITORY)) await make(entry);
    }
  } finally {
    packer.end();
  }
  return made;
}

/** What is packed in the archive need not be packed again. */
async function readToPack(entry: ZipEntry): Promise<BlobToPack> {
  const packed = entry.compression === 'DEFLATE' && (await entry.readPacked?.());
  const deflated = packed ? joinBytes(packed.packed) : null;
  const content = deflated && (await inflate(deflated, entry.size));
  return content ? {content, deflated} : {content: await entry.read(), deflated: null};
}
