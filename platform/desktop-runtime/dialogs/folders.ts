import type {Stats} from 'node:fs';
import {readdir, stat} from 'node:fs/promises';
import {homedir} from 'node:os';
import {dirname, extname, join, resolve, sep} from 'node:path';
import {inTime} from '../in-time';
import type {DialogTexts} from './texts';

export interface Entry {
  name: string;
  isFolder: boolean;
  /** Unknown on a drive that is slow. */
  modified?: number;
}
export interface Listing {
  folder: string;
  above: string | null;
  entries: Entry[];
}
export interface Place {
  icon: string;
  label: string;
  folder: string;
}
type Fits = (name: string) => boolean;

/** Each call to a drive that hangs holds one of Node's few file threads: what has no answer yet is not asked again. */
function once<T>(ask: (path: string) => Promise<T>): (path: string) => Promise<T> {
  const asked = new Map<string, Promise<T>>();
  return path => {
    const answer = asked.get(path) ?? ask(path).finally(() => asked.delete(path));
    asked.set(path, answer);
    return answer;
  };
}
const read = once(path => readdir(path));
/** Where a drive does not tell them, Node looks at all entries at once, which takes its time and every file thread. */
const readTypes = once(path => readdir(path, {withFileTypes: true}));
const look = once(path => stat(path));

/** The files that fit, and folders. Hidden ones are left out, but for projects, whose names people choose. */
export const list = async (folder: string, fits?: Fits): Promise<Listing> => describe(folder, await read(folder), fits);

/** The folder itself, else the first above it that can be read. For one on a drive that hangs, the user's own. */
export async function listNearest(folder: string, fits?: Fits): Promise<Listing> {
  const path = resolve(folder);
  const found = await inTime(
    read(path).catch(() => 'closed' as const),
    'silent' as const
  );
  if (typeof found !== 'string') return describe(path, found, fits);
  const home = homedir();
  const next = found === 'silent' && !home.startsWith(path) ? home : dirname(path);
  return next === path ? {folder: path, above: null, entries: []} : listNearest(next, fits);
}

async function describe(folder: string, found: string[], fits?: Fits): Promise<Listing> {
  const shown = found.filter(name => !name.startsWith(fits?.(name) ? '._' : '.'));
  const facts = await lookUp(folder, shown);
  const isSlow = shown.some(name => !facts.has(name));
  const types = isSlow
    ? await inTime(
        readTypes(folder).catch(() => []),
        []
      )
    : [];
  const files = new Set(types.filter(entry => entry.isFile()).map(({name}) => name));
  const isFile = (name: string): boolean => (types.length ? files.has(name) : extname(name) !== '');
  const entries = shown
    .filter(name => facts.get(name) !== null)
    .map(name => {
      const known = facts.get(name);
      return {name, isFolder: known?.isDirectory() ?? !isFile(name), modified: known?.mtimeMs};
    });
  const order = new Intl.Collator(undefined, {numeric: true, sensitivity: 'base'});
  return {
    folder,
    above: dirname(folder) === folder ? null : dirname(folder),
    entries: entries
      .filter(e => e.isFolder || !fits || fits(e.name))
      .sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || order.compare(a.name, b.name))
  };
}

/** Null for what leads nowhere. What a slow drive does not tell in time is missing. */
async function lookUp(folder: string, names: string[]): Promise<Map<string, Stats | null>> {
  const facts = new Map<string, Stats | null>();
  const rest = names.values();
  let isLate = false;
  // Not all at once: if the drive hangs, that many threads do.
  const workers = Array.from({length: 4}, async () => {
    for (const name of rest) {
      if (isLate) return;
      facts.set(name, await look(join(folder, name)).catch(() => null));
    }
  });
  await inTime(Promise.all(workers), null);
  isLate = true;
  return facts;
}

export const isFolder = (path: string): Promise<boolean> =>
  look(path).then(
    s => s.isDirectory(),
    () => false
  );

export async function findPlaces(texts: DialogTexts): Promise<Place[]> {
  const home = homedir();
  const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
  const drives = process.platform === 'win32' ? letters.map(letter => `${letter}:${sep}`) : ['/'];
  const places = [
    {icon: 'house', label: texts.home, folder: home},
    {icon: 'monitor', label: texts.desktop, folder: join(home, 'Desktop')},
    {icon: 'file', label: texts.documents, folder: join(home, 'Documents')},
    {icon: 'download', label: texts.downloads, folder: join(home, 'Downloads')},
    ...drives.map(folder => ({icon: 'hard-drive', label: folder === '/' ? texts.computer : folder, folder}))
  ];
  const there = await Promise.all(places.map(p => inTime(isFolder(p.folder), false)));
  return places.filter((_, index) => there[index]);
}
