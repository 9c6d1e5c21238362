import {firstFree, MAIN_FILE, plainName, spriteNameIn} from '../../../text-language/source-tree';
import {toText} from '../text-merge';
import {git, here, readCommitted} from './repository';

/** What a commit has at the top, by name. */
type Folders = Map<string, string>;
/** The names of sprites, by their folders. */
type Sprites = Map<string, string>;

export async function readFolders(oid: string): Promise<Folders> {
  const {tree} = await git.readTree({...here(), oid});
  return new Map(tree.filter(({type}) => type === 'tree').map(entry => [entry.path, entry.oid]));
}

/** Without those that are the same in all commits: they stay where they are. */
async function readSprites(folders: Folders, all: Folders[]): Promise<Sprites> {
  const sprites: Sprites = new Map();
  for (const [folder, oid] of folders) {
    if (all.every(each => each.get(folder) === oid)) continue;
    const source = await readCommitted(oid, MAIN_FILE);
    const name = source && spriteNameIn(toText(source));
    if (name !== null) sprites.set(folder, name);
  }
  return sprites;
}

/**
 * Two people may each have made a sprite whose folder got the same name, as "猫" and "狗" do. Merged as one, only one of them
 * could stay. Answers their tree and the former one with every sprite in the folder that it has in ours, and with those that
 * we do not have in folders of their own.
 */
export async function alignSprites(
  ours: string,
  theirs: string,
  base: string | null
): Promise<[theirs: string, base: string | null]> {
  const trees = await Promise.all([ours, theirs, ...(base ? [base] : [])].map(readFolders));
  const [our, their, former = new Map<string, string>()] = await Promise.all(
    trees.map(tree => readSprites(tree, trees))
  );
  const [theirNames, formerNames] = [new Set(their.values()), new Set(former.values())];
  const taken = new Set(trees.flatMap(tree => [...tree.keys()]).map(folder => folder.toLowerCase()));
  const places = new Map(Array.from(our, ([folder, name]) => [name, folder]));
  for (const [folder, name] of [...their, ...former]) {
    if (places.has(name)) continue;
    const ourName = our.get(folder);
    const before = former.get(folder);
    // One of us has given the same sprite another name.
    const isRenamed =
      ourName !== undefined &&
      !theirNames.has(ourName) &&
      (before === ourName || (before === name && !formerNames.has(ourName)));
    const isFree = ourName === undefined || isRenamed;
    const place = isFree ? folder : firstFree(plainName(name, 'target'), other => taken.has(other.toLowerCase()));
    taken.add(place.toLowerCase());
    places.set(name, place);
  }
  return [await moveSprites(theirs, their, places), base && (await moveSprites(base, former, places))];
}

async function moveSprites(commit: string, sprites: Sprites, places: ReadonlyMap<string, string>): Promise<string> {
  const nameOf = (folder: string): string => places.get(sprites.get(folder) ?? '') ?? folder;
  const {tree} = await git.readTree({...here(), oid: commit});
  const entries = tree.map(entry => ({...entry, path: nameOf(entry.path)}));
  const isSame = entries.every(({path}, i) => path === tree[i].path);
  // Another folder may stand in the way, which is no sprite's.
  if (isSame || new Set(entries.map(({path}) => path)).size < entries.length) return commit;
  return git.writeTree({...here(), tree: entries});
}
