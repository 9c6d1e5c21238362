import {unusedName, withoutTrailingDigits} from '../../../../common/names';
import {MAIN_FILE} from '../../../../text-language/source-tree';
import {withFormerValues} from '../declared-values';
import {listBlobs} from '../project-files/loose-objects';
import {toText} from '../text-merge';
import {findRenamed, namesIn, readFolders, readSprites, type Folders, type Sprite, type Sprites} from './align-sprites';
import {changeTree} from './change-tree';
import {renameSprites} from './rename-sprites';
import {git, here, readBlob} from './repository';

interface NamedTrees {
  trees: [ours: string, theirs: string, base: string | null];
  /** The files of ours in which sprites have other names now, as blobs by path. */
  changes: ReadonlyMap<string, string>;
}

/**
 * Two people may each have made a sprite and left it the name that new ones get. Taken for one, only one of them could stay.
 * Answers the trees of a merge with names by which each sprite is the same one in all of them.
 */
export async function nameSprites(ours: string, theirs: string, base: string | null): Promise<NamedTrees> {
  // Without a common commit, only their names tell which sprites are the same.
  if (!base) return {trees: [ours, theirs, base], changes: new Map()};
  const commits = [ours, theirs, base];
  const naming = await Naming.start(commits);
  await naming.followMerges();
  await naming.partNewSprites();
  const changes = await Promise.all(commits.map((commit, i) => renameSprites(commit, naming.sides[i].given)));
  const trees = await Promise.all(
    commits.map(async (commit, i) => (changes[i].size ? (await changeTree(commit, changes[i]))! : commit))
  );
  return {trees: trees as [string, string, string], changes: changes[0]};
}

interface Side {
  commit: string;
  folders: Folders;
  /** Without those that are the same everywhere. */
  sprites: Sprites;
  names: ReadonlySet<string>;
  /** New names by the present ones. */
  given: Map<string, string>;
}

const nameNow = ({given}: Side, name: string): string => given.get(name) ?? name;

class Naming {
  #used: string[] | null = null;

  private constructor(readonly sides: readonly Side[]) {}

  static async start(commits: readonly string[]): Promise<Naming> {
    const all = await Promise.all(commits.map(readFolders));
    return new Naming(
      await Promise.all(
        commits.map(async (commit, i): Promise<Side> => {
          const sprites = await readSprites(all[i], all);
          return {commit, folders: all[i], sprites, names: namesIn(sprites), given: new Map()};
        })
      )
    );
  }

  async #freeName(name: string): Promise<string> {
    if (!this.#used) {
      const sprites = await Promise.all(this.sides.map(({folders}) => readSprites(folders)));
      this.#used = sprites.flatMap(each => [...namesIn(each)]);
    }
    const free = unusedName(name, this.#used);
    this.#used.push(free);
    return free;
  }

  /** An earlier merge may have given a sprite another name, while its author has gone on under the former one. */
  async followMerges(): Promise<void> {
    const [ours, theirs, base] = this.sides;
    const [our, their] = await Promise.all([ours, theirs].map(side => findNamesOfMerges(side, base)));
    for (const name of new Set([...their.keys(), ...our.keys()])) {
      const wanted = their.get(name) ?? our.get(name)!;
      const present = [our.get(name) ?? name, their.get(name) ?? name, name];
      const isOthers = this.sides.some(({names}, i) => names.has(wanted) && present[i] !== wanted);
      const next = isOthers ? await this.#freeName(wanted) : wanted;
      for (const [i, {names, given}] of this.sides.entries()) {
        if (names.has(present[i]) && present[i] !== next) given.set(present[i], next);
      }
    }
  }

  /** Of two new sprites with one name, theirs gets another. */
  async partNewSprites(): Promise<void> {
    const [ours, theirs, base] = this.sides;
    const former = new Set(Array.from(base.names, name => nameNow(base, name)));
    const renamed = [ours, theirs].map(({sprites}) => [...findRenamed(base.sprites, sprites).values()]);
    for (const [folder, {name}] of theirs.sprites) {
      const now = nameNow(theirs, name);
      const own = [...ours.sprites].find(([, sprite]) => nameNow(ours, sprite.name) === now);
      if (!own || former.has(now) || renamed[0].includes(own[1].name) || renamed[1].includes(name)) continue;
      const isSame = await isSameSprite(ours.folders.get(own[0])!, theirs.folders.get(folder)!);
      if (!isSame) theirs.given.set(name, await this.#freeName(now));
    }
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

const isDescendent = (oid: string, ancestor: string): Promise<boolean> =>
  git.isDescendent({...here(), oid, ancestor, depth: -1}).catch(() => false);

/** By the names that sprites have in `base`, those that merges have given them since. */
async function findNamesOfMerges({commit, names}: Side, base: Side): Promise<Map<string, string>> {
  const given = new Map<string, string>();
  if ([...names].every(name => base.names.has(name))) return given;
  const merges: string[][] = [];
  for (let oid = commit; oid !== base.commit;) {
    const [first, second] = (await git.readCommit({...here(), oid})).commit.parent;
    if (!first) return given;
    const isOnFirst = !second || first === base.commit || (await isDescendent(first, base.commit));
    // Who merges keeps the names on the own side.
    if (!isOnFirst) merges.push([first, second, oid]);
    oid = isOnFirst ? first : second;
  }
  for (const commits of merges.toReversed()) {
    const [own, theirs, merged] = await Promise.all(
      commits.map(async oid => [...(await readSprites(await readFolders(oid))).values()])
    );
    const known = new Set([...own, ...theirs].map(({name}) => name));
    // In the order in which they have got their names.
    const added = merged
      .filter(({name}) => !known.has(name))
      .sort((a, b) => a.name.length - b.name.length || (a.name < b.name ? -1 : 1));
    const isRenamed = ({name, media}: Sprite, to: Sprite): boolean =>
      media === to.media && withoutTrailingDigits(name) === withoutTrailingDigits(to.name);
    for (const sprite of theirs) {
      const at = own.some(({name}) => name === sprite.name) ? added.findIndex(each => isRenamed(sprite, each)) : -1;
      if (at < 0) continue;
      const former = [...given].find(([, now]) => now === sprite.name)?.[0] ?? sprite.name;
      given.set(former, added.splice(at, 1)[0].name);
    }
  }
  return given;
}
