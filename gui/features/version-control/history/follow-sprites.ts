import {namesIn, readFolders, readSprites, type Sprite} from './align-sprites';
import {git, here, isDescendant} from './repository';

const countShared = (a: Sprite, b: Sprite): number => [...a.traits].filter(trait => b.traits.has(trait)).length;

/** How like two sprites are, from 0 to 1. */
function likeness(a: Sprite, b: Sprite): number {
  const shared = countShared(a, b);
  return shared && shared / (a.traits.size + b.traits.size - shared);
}

/** Whether what a sprite was is still there, whatever has come to it. */
const isMostOf = (former: Sprite, now: Sprite): boolean =>
  former.traits.size > 0 && countShared(former, now) * 2 >= former.traits.size;

/**
 * By their former names, the present ones of sprites. A sprite of the same name need not be the same: who renames the one
 * that new ones are called like gets another of that name with the next. In a merge, the one that is most like it counts.
 */
function findAgain(former: readonly Sprite[], now: readonly Sprite[], isMerge: boolean): Map<string, string> {
  const names = new Map<string, string>();
  const left = new Map(now.map(sprite => [sprite.name, sprite]));
  const take = ({name}: Sprite, found: Sprite): void => {
    names.set(name, found.name);
    left.delete(found.name);
  };
  const lost = former.filter(sprite => {
    const same = isMerge ? undefined : left.get(sprite.name);
    const isSame = same && (countShared(sprite, same) > 0 || !sprite.traits.size);
    if (isSame) take(sprite, same);
    return !isSame;
  });
  for (const sprite of lost) {
    const same = left.get(sprite.name);
    const rate = (other: Sprite): number => likeness(sprite, other) + (other === same ? 1e-9 : 0);
    const [first, second] = [...left.values()]
      .filter(other => other === same || isMostOf(sprite, other))
      .sort((a, b) => rate(b) - rate(a));
    // Of several that are as like, nobody can tell.
    if (first && !(second && rate(first) === rate(second))) take(sprite, first);
  }
  return names;
}

/** Whether a commit has a sprite of a name that is not in the other one. */
async function hasNewNames(commit: string, base: string): Promise<boolean> {
  const folders = await Promise.all([commit, base].map(readFolders));
  const [names, former] = (await Promise.all(folders.map(each => readSprites(each, folders)))).map(namesIn);
  return [...names].some(name => !former.has(name));
}

/**
 * The merges by which `base` has come into the history of a commit, the first one first: what was merged, and the result. In a
 * long history they are looked for only where they matter.
 */
export async function findMerges(
  commit: string,
  base: string,
  doMatter = async (): Promise<boolean> => true
): Promise<Array<[merged: string, result: string]>> {
  const merges: Array<[string, string]> = [];
  if (commit === base) return merges;
  // One that joins several versions is in no history.
  if (!(await isDescendant(commit, base))) return [[base, commit]];
  if (!(await doMatter())) return merges;
  for (let oid = commit; oid !== base;) {
    const [first, second] = (await git.readCommit({...here(), oid})).commit.parent;
    const isOnFirst = !second || first === base || (await isDescendant(first, base));
    // Who merges keeps the names on the own side.
    if (!isOnFirst) merges.unshift([second, oid]);
    oid = isOnFirst ? first : second;
  }
  return merges;
}

/**
 * What a commit calls the sprites of an earlier one, by their names there; without those that are gone. Merges give new
 * names to sprites that would have the same one as another.
 */
export async function followSprites(
  names: Iterable<string>,
  base: string,
  commit: string
): Promise<Map<string, string>> {
  const present = new Map(Array.from(names, name => [name, name]));
  const follow = async (from: string, to: string, isMerge = false): Promise<void> => {
    const folders = await Promise.all([from, to].map(readFolders));
    const [former, now] = await Promise.all(
      folders.map(async each => [...(await readSprites(each, folders)).values()])
    );
    const found = findAgain(former, now, isMerge);
    const changed = new Set(former.map(({name}) => name));
    for (const [name, before] of present) {
      if (!changed.has(before)) continue;
      if (found.has(before)) present.set(name, found.get(before)!);
      else present.delete(name);
    }
  };
  let at = base;
  for (const [merged, result] of await findMerges(commit, base, () => hasNewNames(commit, base))) {
    await follow(at, merged);
    await follow(merged, result, true);
    at = result;
  }
  await follow(at, commit);
  return present;
}
