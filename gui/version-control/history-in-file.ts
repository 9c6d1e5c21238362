import {ZipArchive, type ZipEntry} from '../../storage/zip-archive';

/** In project files, the names of the repository's files begin with it. */
export const PREFIX = '.ovelt-git/';

/** Reads the archive's directory only. Empty for what is no archive. */
export async function findEmbeddedFiles(input: ArrayBuffer | Uint8Array): Promise<ZipEntry[]> {
  const archive = await ZipArchive.open(new Uint8Array(input)).catch(() => null);
  return archive?.entries.filter(({name}) => name.startsWith(PREFIX) && name !== PREFIX) ?? [];
}

/** Whoever has never used version control need not load it. */
export const mayHaveRepository = async (): Promise<boolean> =>
  (await indexedDB.databases()).some(({name}) => name?.startsWith('ovelt-git'));
