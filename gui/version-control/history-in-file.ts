import {REPOSITORY} from '../../serialization/unpackager';
import {ZipArchive, type ZipEntry} from '../../storage/zip-archive';

/** Reads the archive's directory only. Empty for what is no archive. */
export async function findEmbeddedFiles(input: ArrayBuffer | Uint8Array): Promise<ZipEntry[]> {
  const archive = await ZipArchive.open(new Uint8Array(input)).catch(() => null);
  return archive?.entries.filter(({name}) => name.startsWith(REPOSITORY) && name !== REPOSITORY) ?? [];
}

/** Whoever has never used version control need not load it. */
export const mayHaveRepository = async (): Promise<boolean> =>
  (await indexedDB.databases()).some(({name}) => name?.startsWith('ovelt-git'));
