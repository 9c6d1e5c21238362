import {REPOSITORY} from '../../serialization/unpackager';
import {recoverArchive} from '../../storage/recover-zip';
import {ZipArchive, type ZipEntry} from '../../storage/zip-archive';

/** The bytes of a project file, or its archive once that is open. */
export type ProjectInput = ArrayBuffer | Uint8Array | ZipArchive;

/** Reads the archive's directory only; of a damaged one, what is left. Empty for what is no archive. */
export async function openProjectArchive(input: ProjectInput): Promise<ZipArchive> {
  if (input instanceof ZipArchive) return input;
  // No copy: it may be a large project.
  const bytes = input instanceof Uint8Array ? input : new Uint8Array(input);
  try {
    return await ZipArchive.open(bytes).catch(() => recoverArchive(bytes));
  } catch {
    return new ZipArchive([]);
  }
}

export const embeddedFiles = ({entries}: ZipArchive): ZipEntry[] =>
  entries.filter(({name}) => name.startsWith(REPOSITORY) && name !== REPOSITORY);

export const hasEmbeddedFiles = async (input: ProjectInput): Promise<boolean> =>
  embeddedFiles(await openProjectArchive(input)).length > 0;
