import {ASSETS_FOLDER, firstFree, MAIN_FILE, plainName, spriteNameIn} from '../../../../text-language/source-tree';
import {toText} from '../text-merge';
import {git, here, readCommitted} from './repository';

/** What a commit has at the top, by name. */
export type Folders = Map<string, string>;
export interface Sprite {
  name: string;
  /** The folder of its costumes and sounds. */
  media: string | undefined;
}
/** By their folders. */
export type Sprites = Map<string, Sprite>;

export async function readFolders(oid: string): Promise<Folders> {
  const {tree} = await git.readTree({...here(), oid});
  return new Map(tree.filter(({type}) => type === 'tree').map(entry => [entry.path, entry.oid]));
}

/** Without those that are the same in `all` commits: they stay what and where they are. */
export async function readSprites(folders: Folders, all: Folders[] = []): Promise<Sprites> {
  const sprites: Sprites = new Map();
  for (const [folder, oid] of folders) {
    if (all.length && all.every(each => each.get(folder) === oid)) continue;
    const source = await readCommitted(oid, MAIN_FILE);
    const name = source && spriteNameIn(toText(source));
    if (name === null) continue;
    const {tree} = await git.readTree({...here(), oid});
    sprites.set(folder, {name, media: tree.find(({path}) => path === ASSETS_FOLDER)?.oid});
  }
  return sprites;
}

export const namesIn = (sprites: Sprites): Set<string> => new Set(Array.from(sprites.values(), ({name}) => name));

/** By their former names, what one side calls the sprites that it has renamed: their costumes and sounds tell which they are. */
export function findRenamed(former: Sprites, side: Sprites): Map<string, string> {
  const [formerNames, names] = [former, side].map(namesIn);
  const gone = [...former.values()].filter(({name}) => !names.has(name));
  const added = [...side.values()].filter(({name}) => !formerNames.has(name));
  return new Map(
    gone.flatMap(({name, media}) => {
      const [before, now] = [gone, added].map(sprites => sprites.filter(sprite => sprite.media === media));
      return before.length === 1 && now.length === 1 ? [[name, now[0].name]] : [];
    })
  );
}

/**
 * Two people may each have made a sprite whose folder got the same name, as "猫" and "狗" do. Merged as one, only one of them
 * could stay. Answers their tree and the former one with every sprite in the folder that it has in ours, and with those that
 * we do not have in folders of their own.
 */
export async function alignSprites(
  ours: string,
  theirs: string,
  base: string | null = null
): Promise<[theirs: string, base: string | null]> {
  const trees = await Promise.all([ours, theirs, ...(base ? [base] : [])].map(readFolders));
  const [our, their, former = new Map<string, Sprite>()] = await Promise.all(
    trees.map(tree => readSprites(tree, trees))
  );
  const [ourNames, theirNames, formerNames] = [our, their, former].map(namesIn);
  const taken = new Set(trees.flatMap(tree => [...tree.keys()]).map(folder => folder.toLowerCase()));
  const places = new Map(Array.from(our, ([folder, {name}]) => [name, folder]));
  const renamed = [our, their].map(side => findRenamed(former, side));
  for (const before of formerNames) {
    const [ourName, theirName] = renamed.map(names => names.get(before) ?? before);
    const isInBoth = ourNames.has(ourName) && theirNames.has(theirName);
    const isClear = ourName === theirName || !(ourNames.has(theirName) || theirNames.has(ourName));
    if (isInBoth && isClear) for (const name of [before, theirName]) places.set(name, places.get(ourName)!);
  }
  for (const [folder, {name}] of [...their, ...former]) {
    if (places.has(name)) continue;
    const ourName = our.get(folder)?.name;
    const before = former.get(folder)?.name;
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
  const nameOf = (folder: string): string => places.get(sprites.get(folder)?.name ?? '') ?? folder;
  const {tree} = await git.readTree({...here(), oid: commit});
  const entries = tree.map(entry => ({...entry, path: nameOf(entry.path)}));
  const isSame = entries.every(({path}, i) => path === tree[i].path);
  // Another folder may stand in the way, which is no sprite's.
  if (isSame || new Set(entries.map(({path}) => path)).size < entries.length) return commit;
  return git.writeTree({...here(), tree: entries});
}
