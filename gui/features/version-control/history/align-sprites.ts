import {ASSETS_FOLDER, firstFree, MAIN_FILE, plainName, spriteNameIn} from '../../../../text-language/source-tree';
import {traitsIn} from '../settle-pieces';
import {toText} from '../text-merge';
import {git, here, readCommitted} from './repository';

/** What a commit has at the top, by name. */
export type Folders = Map<string, string>;
export interface Sprite {
  name: string;
  /** Its pictures, variables and scripts: by them it is known again under another name. */
  traits: ReadonlySet<string>;
}
/** By their folders. */
export type Sprites = Map<string, Sprite>;

export async function readFolders(oid: string): Promise<Folders> {
  const {tree} = await git.readTree({...here(), oid});
  return new Map(tree.filter(({type}) => type === 'tree').map(entry => [entry.path, entry.oid]));
}

/** Without those that are the same in `all` commits: they stay what and where they are. */
export async function readSprites(folders: Folders, all: readonly Folders[] = []): Promise<Sprites> {
  const sprites: Sprites = new Map();
  for (const [folder, oid] of folders) {
    if (all.length && all.every(each => each.get(folder) === oid)) continue;
    const source = await readCommitted(oid, MAIN_FILE);
    const text = source ? toText(source) : '';
    const name = spriteNameIn(text);
    if (name === null) continue;
    const {tree} = await git.readTree({...here(), oid});
    const assets = tree.find(({path}) => path === ASSETS_FOLDER)?.oid;
    const media = assets ? (await git.readTree({...here(), oid: assets})).tree : [];
    // Most sprites have the same sounds.
    const pictures = media.filter(({path}) => !/\.(wav|mp3)$/i.test(path)).map(picture => picture.oid);
    sprites.set(folder, {name, traits: new Set([...pictures, ...traitsIn(text)])});
  }
  return sprites;
}

export const namesIn = (sprites: Sprites): Set<string> => new Set(Array.from(sprites.values(), ({name}) => name));

/**
 * Sprites of one name may lie in different folders, as "猫" and "狗" do, and different ones in folders of one name. Answers
 * their tree and the former one with every sprite in the folder that it has in ours, and with those that we do not have in
 * folders of their own.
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
  const places = new Map(Array.from(our, ([folder, {name}]) => [name, folder]));
  // Many disks see no difference between small and capital letters.
  const taken = new Set([...trees[0].keys()].map(folder => folder.toLowerCase()));
  const known = new Set(trees.flatMap(tree => [...tree.keys()]).map(folder => folder.toLowerCase()));
  const isFree = (folder: string): boolean => !taken.has(folder.toLowerCase()) && !known.has(folder.toLowerCase());
  for (const [folder, {name}] of [...their, ...former]) {
    if (places.has(name)) continue;
    const isOwn = !taken.has(folder.toLowerCase());
    const place = isOwn ? folder : firstFree(plainName(name, 'target'), other => !isFree(other));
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
