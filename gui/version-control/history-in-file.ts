import {REPOSITORY} from '../../serialization/unpackager';
import {ZipArchive, type ZipEntry} from '../../storage/zip-archive';

/** Reads the archive's directory only. Empty for what is no archive. */
export async function findEmbeddedFiles(input: ArrayBuffer | Uint8Array): Promise<ZipEntry[]> {
  // No copy: it may be a large project.
  const bytes = input instanceof Uint8Array ? input : new Uint8Array(input);
  const archive = await ZipArchive.open(bytes).catch(() => null);
  return archive?.entries.filter(({name}) => name.startsWith(REPOSITORY) && name !== REPOSITORY) ?? [];
}

/** Whoever has never used version control need not load it. */
export const mayHaveRepository = async (): Promise<boolean> =>
  (await indexedDB.databases()).some(({name}) => name?.startsWith('ovelt-git'));
