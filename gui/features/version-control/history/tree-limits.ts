import {getFs, git, here, REPO_DIR} from './repository';

/** Files and folders of one commit. The largest projects have a few thousand. */
export const MOST_ENTRIES = 100_000;
/** Folders in folders. */
export const DEEPEST = 50;
/** Branches and tags. Git reads the list of all of them for each. */
export const MOST_REFS = 2000;

/** By the repository's cache: how many entries its trees have. Ids always stand for the same tree. */
const counted = new WeakMap<object, Map<string, number>>();

/**
 * To be called before a commit's files are walked through. A small tree can stand for billions of files, as one folder
 * may stand in many places, and in a damaged repository a folder can even hold itself.
 */
export async function checkTree(ref: string, place = here()): Promise<void> {
  const {cache} = place;
  if (!counted.has(cache)) counted.set(cache, new Map());
  const known = counted.get(cache)!;
  const count = async (oid: string, depth: number): Promise<number> => {
    const before = known.get(oid);
    if (before !== undefined) return before;
    if (depth > DEEPEST) throw tooLarge();
    const {tree} = await git.readTree({...place, oid});
    let entries = tree.length;
    for (const entry of tree) if (entry.type === 'tree') entries += await count(entry.oid, depth + 1);
    if (entries > MOST_ENTRIES) throw tooLarge();
    known.set(oid, entries);
    return entries;
  };
  await count(await git.resolveRef({...place, ref}), 0);
}

const tooLarge = (): Error => new Error('Too many files in a version');

/** A fraction of a second for one path. */
const MOST_STEPS = 1e7;

/**
 * Whether the project's files can be compared with what its ".gitignore" says. Each star of a pattern may end at each
 * letter of a path, so that a few stars more keep the page busy for hours.
 */
export async function canIgnore(): Promise<boolean> {
  const {promises} = getFs();
  const paths = await promises.listFiles(REPO_DIR, '.git');
  const longest = paths.reduce((most, {length}) => Math.max(most, length), 1);
  for (const path of paths) {
    if (!/(^|\/)\.gitignore$/.test(path)) continue;
    const text = await promises.readFile(`${REPO_DIR}/${path}`, 'utf8');
    if (text.split('\n').some(line => longest ** (line.match(/\*+/g)?.length ?? 0) > MOST_STEPS)) return false;
  }
  return true;
}
