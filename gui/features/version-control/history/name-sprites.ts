import {unusedName, withoutTrailingDigits as stemOf} from '../../../../common/names';
import {MAIN_FILE} from '../../../../text-language/source-tree';
import {withFormerValues} from '../declared-values';
import {listBlobs} from '../project-files/loose-objects';
import {toText} from '../text-merge';
import {namesIn, readFolders, readSprites, type Folders, type Sprites} from './align-sprites';
import {changeTree} from './change-tree';
import {followSprites} from './follow-sprites';
import {renameSprites, type NewNames} from './rename-sprites';
import {readBlob} from './repository';

/** Commits of a merge, in which the same thing has the same name. */
export interface NamedTrees {
  trees: [ours: string, theirs: string, base: string | null];
  /** The files of ours in which something has another name now, as blobs by path. */
  changes: ReadonlyMap<string, string | null>;
}

/**
 * One may have renamed a sprite that the other one goes on with, and both may have made one and left it the name that new
 * ones get. Answers the trees of a merge with names by which each sprite is the same one in all of them, also in scripts.
 */
export async function nameSprites(ours: string, theirs: string, base: string | null): Promise<NamedTrees> {
  // Without a common commit, only their names tell which sprites are the same.
  if (!base) return {trees: [ours, theirs, base], changes: new Map()};
  const commits = [ours, theirs, base];
  const names = await findNames(ours, theirs, base);
  const changes = await Promise.all(commits.map((commit, i) => renameSprites(commit, names[i])));
  const trees = await Promise.all(
    commits.map(async (commit, i) => (changes[i].size ? (await changeTree(commit, changes[i]))! : commit))
  );
  return {trees: trees as [string, string, string], changes: changes[0]};
}

type Three<T> = [ours: T, theirs: T, base: T];

/** By their present ones, the new names of sprites in each of the commits. */
async function findNames(...commits: Three<string>): Promise<Three<NewNames>> {
  const folders = await Promise.all(commits.map(readFolders));
  const [our, their, former] = await Promise.all(folders.map(each => readSprites(each, folders)));
  const formerNames = [...namesIn(former)];
  const [inOurs, inTheirs] = await Promise.all(
    commits.slice(0, 2).map(side => followSprites(formerNames, commits[2], side))
  );
  const [ourNew, theirNew] = [findNew(our, inOurs), findNew(their, inTheirs)];
  const names = new Names(folders);
  const given: Three<Map<string, string>> = [new Map(), new Map(), new Map()];
  const rename = (next: string, ...present: Array<string | undefined>): void => {
    for (const [i, name] of present.entries()) if (name !== undefined && name !== next) given[i].set(name, next);
  };
  for (const name of ourNew.keys()) await names.take(name);
  const isLeft = (name: string): boolean => inOurs.has(name) || inTheirs.has(name);
  for (const name of formerNames.filter(isLeft)) {
    const present = [inOurs.get(name), inTheirs.get(name)];
    const others = present.filter(other => other !== undefined && other !== name);
    // An earlier merge only counts up: what somebody has chosen says more.
    const wanted = others.find(other => stemOf(other!) !== stemOf(name)) ?? others[0] ?? name;
    rename(await names.take(wanted), ...present, name);
  }
  for (const [name, folder] of theirNew) {
    const own = ourNew.get(name);
    const isSame = own !== undefined && (await isSameSprite(folders[0].get(own)!, folders[1].get(folder)!));
    if (!isSame) rename(await names.take(name), undefined, name);
  }
  // New ones may be called like those that are gone.
  for (const name of formerNames) if (!isLeft(name)) rename(await names.take(name), undefined, undefined, name);
  return given;
}

/** By their names, the folders of sprites that a side has added. */
function findNew(sprites: Sprites, known: ReadonlyMap<string, string>): Map<string, string> {
  const followed = new Set(known.values());
  return new Map(
    Array.from(sprites, ([folder, {name}]) => [name, folder] as const).filter(([name]) => !followed.has(name))
  );
}

/** Of the merged project. Each is there once. */
class Names {
  readonly #taken = new Set<string>();
  #used: string[] | null = null;

  constructor(private readonly folders: readonly Folders[]) {}

  /** This one, or another when a sprite has it. */
  async take(name: string): Promise<string> {
    let free = name;
    if (this.#taken.has(name)) {
      const all = (this.#used ??= (await Promise.all(this.folders.map(each => readSprites(each)))).flatMap(each => [
        ...namesIn(each)
      ]));
      free = unusedName(name, [...all, ...this.#taken]);
    }
    this.#taken.add(free);
    return free;
  }
}

/** Whether two folders hold the same sprite, wherever it stands. */
async function isSameSprite(...folders: [string, string]): Promise<boolean> {
  if (folders[0] === folders[1]) return true;
  const [our, their] = await Promise.all(folders.map(listBlobs));
  const differ = [...new Set([...our.keys(), ...their.keys()])].filter(path => our.get(path) !== their.get(path));
  if (differ.some(path => path !== MAIN_FILE)) return false;
  const [own, other] = await Promise.all(
    [our, their].map(async blobs => toText(await readBlob(blobs.get(MAIN_FILE)!)))
  );
  return withFormerValues(own, other) === other;
}
