/*
 * Compares the top folders of two commits and finds those that both sides added under one name for
 * sprites with different names. Such folders get a free name in their tree, and the project's rest
 * file is rewritten to match. The answer is the id of the new tree, or the id passed in when
 * nothing had to move.
 */
import {firstFree, MAIN_FILE, plainName, spriteNameIn} from '../../../text-language/source-tree';
import {REST_FILE, type ProjectRest} from '../../../text-language/project-rest';
import {toBytes, toText} from '../text-merge';
import {git, here, readCommitted} from './repository';

const readFolders = async (oid: string): Promise<Map<string, string>> => {
  const {tree} = await git.readTree({...here(), oid});
  return new Map(tree.filter(({type}) => type === 'tree').map(entry => [entry.path, entry.oid]));
};

async function readSpriteName(oid: string, folder: string): Promise<string | null> {
  const source = await readCommitted(oid, `${folder}/${MAIN_FILE}`);
  return source && spriteNameIn(toText(source));
}

/**
 * Two people may each have made a sprite whose folder got the same name, as "猫" and "狗" do. Answers their tree with such
 * sprites in folders of their own: merged as one, only one of them could stay.
 */
export async function moveNewSprites(ours: string, theirs: string, base: string | null): Promise<string> {
  const [our, their] = [await readFolders(ours), await readFolders(theirs)];
  const former = base ? await readFolders(base) : new Map<string, string>();
  // Names are compared in lower case, so that "Cat" also blocks "cat", and each name given out is
  // added for the next round.
  const taken = new Set([...our.keys(), ...their.keys()].map(name => name.toLowerCase()));
  const moved = new Map<string, string>();
  for (const [folder, oid] of their) {
    // Only a clash of new folders counts: one known to the base is an old sprite, one that we lack
    // is in nobody's way, and equal ids mean equal content.
    if (former.has(folder) || !our.has(folder) || our.get(folder) === oid) continue;
    const [ourName, theirName] = [await readSpriteName(ours, folder), await readSpriteName(theirs, folder)];
    if (ourName === null || theirName === null || ourName === theirName) continue;
    const free = firstFree(plainName(theirName, 'target'), name => taken.has(name.toLowerCase()));
    taken.add(free.toLowerCase());
    moved.set(folder, free);
  }
  return moved.size ? moveFolders(theirs, moved) : theirs;
}

async function moveFolders(commit: string, moved: ReadonlyMap<string, string>): Promise<string> {
  const nameOf = (folder: string): string => moved.get(folder) ?? folder;
  const {tree} = await git.readTree({...here(), oid: commit});
  const entries = tree.map(entry => ({...entry, path: nameOf(entry.path)}));
  const [projectFolder, restName] = REST_FILE.split('/');
  const project = entries.find(({path}) => path === projectFolder);
  const rest = await readCommitted(commit, REST_FILE);
  if (project && rest) {
    // Both the list of sprites and the keys of targets are folder names, so both have to follow
    // the move.
    const {sprites, targets, ...others}: ProjectRest = JSON.parse(toText(rest));
    const renamed = {
      sprites: sprites.map(nameOf),
      ...others,
      ...(targets && {targets: Object.fromEntries(Object.entries(targets).map(([name, of]) => [nameOf(name), of]))})
    };
    const oid = await git.writeBlob({...here(), blob: toBytes(`${JSON.stringify(renamed, null, 2)}\n`)});
    const files = (await git.readTree({...here(), oid: project.oid})).tree;
    // A changed file gives its folder a new id. Setting it on project also changes entries, from
    // which the top tree is written last.
    project.oid = await git.writeTree({
      ...here(),
      tree: files.map(entry => (entry.path === restName ? {...entry, oid} : entry))
    });
  }
  return git.writeTree({...here(), tree: entries});
}
