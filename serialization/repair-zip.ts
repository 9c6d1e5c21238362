/*
 * Salvages what can still be read from a damaged project archive and writes it to a new one.
 * Entries come from the archive's own directory or, if it does not open, from recoverEntries;
 * those with fitting names are gathered in a map, its project JSON is repaired in place, and the
 * map becomes the new zip.
 */
import {writeZip, ZipArchive, type FileToZip, type ZipEntry} from '../storage/zip-archive';
import {recoverEntries} from '../storage/recover-zip';
import {fixJSON, type RepairOptions} from './repair-json';

/** 14 March 2024, of every file in a repaired archive. */
const FILE_DATE = new Date(Date.UTC(2024, 2, 14));

/** Builds a new archive out of a damaged one: its readable project files around a repaired project. */
export async function fixZip(data: ArrayBuffer | Uint8Array, options: RepairOptions = {}): Promise<Uint8Array> {
  const bytes = new Uint8Array(data as ArrayBuffer);
  const log = options.logCallback ?? (() => {});
  const files = new Map<string, Uint8Array>();
  for (const entry of await openDamaged(bytes, log)) {
    // The pattern is not tied to the start of the name, so entries inside a folder pass too.
    if (!/project\.json|sprite\.json|[0-9a-f]{32}\./.test(entry.name)) {
      log(`zip had extraneous file ${entry.name}`);
      continue;
    }
    try {
      files.set(entry.name, await entry.read());
    } catch (error) {
      log(`zip had unreadable file ${entry.name}: ${String(error)}`);
    }
  }
  const name = [...files.keys()].find(path => /project\.json|sprite\.json/.test(path));
  if (!name) throw new Error('Could not find project.json or sprite.json.');
  const project = fixJSON(new TextDecoder().decode(files.get(name)), options);
  // Setting a key that exists keeps its place, so the order of the files stays.
  files.set(name, new TextEncoder().encode(JSON.stringify(project)));
  return writeZip(
    [...files].map(([path, content]): FileToZip => ({name: path, data: content, compression: 'DEFLATE'})),
    FILE_DATE
  );
}

async function openDamaged(bytes: Uint8Array, log: (line: string) => void): Promise<readonly ZipEntry[]> {
  try {
    // Awaited inside the try, so that a rejected open leads to the recovery below.
    return (await ZipArchive.open(bytes)).entries;
  } catch (error) {
    log(`zip had corrupt central directory: ${String(error)}`);
    return recoverEntries(bytes, problem => log(`zip had unrecoverable file entry: ${String(problem)}`));
  }
}
