/*
 * Counts the layers of a merge's sprites anew from 1. Each sprite's main file is read as the merge
 * leaves it, then sorted by layer, and numbers that differ go back into `changes` and `conflicts`,
 * which are altered in place. Nothing happens unless the merge touches a main file.
 */
import {renewRest, REST_FILE, spriteKeys} from '../../../../text-language/project-rest';
import {MAIN_FILE, spriteNameIn} from '../../../../text-language/source-tree';
import {layerIn, withLayer} from '../declared-values';
import {toText} from '../text-merge';
import {readFolders} from './align-sprites';
import type {MergedTrees} from './merged-trees';
import {readBlob, readCommitted} from './repository';

/**
 * Both sides may have put a sprite on the same layer. Loading numbers them anew, and sprites that nobody has touched would
 * count as changed: so the merged texts get the same numbers.
 */
export async function numberLayers(ours: string, {changes, conflicts}: MergedTrees): Promise<void> {
  const isMain = (path: string): boolean => path.endsWith(`/${MAIN_FILE}`) && path.split('/').length === 2;
  const changed = [...changes.keys(), ...conflicts.map(({path}) => path)].filter(isMain);
  if (!changed.length) return;
  const read = async (path: string): Promise<string | null> => {
    const conflict = conflicts.find(each => each.path === path);
    if (conflict?.text !== undefined) return conflict.text;
    // Without a merged text our side stands in. Null leaves the sprite out; undefined means that
    // the merge does not touch the file, so `ours` has it.
    const change = conflict ? conflict.ours : changes.get(path);
    if (change === null) return null;
    if (typeof change === 'object') return change.text;
    const blob = change === undefined ? await readCommitted(ours, path) : await readBlob(change);
    return blob && toText(blob);
  };
  const paths = new Set([...(await readFolders(ours)).keys()].map(folder => `${folder}/${MAIN_FILE}`).concat(changed));
  const texts = new Map<string, string>();
  for (const path of paths) {
    const text = await read(path);
    if (text !== null && layerIn(text) !== null) texts.set(path, text);
  }
  const order = readOrder(await read(REST_FILE));
  const keys = spriteKeys(
    new Map(Array.from(texts, ([path, text]) => [path.split('/')[0], spriteNameIn(text) ?? ''])),
    order
  );
  const placeOf = (path: string): number => order.indexOf(keys.get(path.split('/')[0])!);
  const layerOf = (path: string): number => layerIn(texts.get(path)!)!;
  // Layers 1, 2, 2, 3 become 1, 2, 3, 4: the project's order decides between the two that share 2.
  const inOrder = [...texts.keys()].sort((a, b) => layerOf(a) - layerOf(b) || placeOf(a) - placeOf(b));
  for (const [i, path] of inOrder.entries()) {
    if (layerOf(path) === i + 1) continue;
    const text = withLayer(texts.get(path)!, i + 1);
    const conflict = conflicts.find(each => each.path === path);
    // A conflict without text keeps its number, though it has taken a place in the count.
    if (!conflict) changes.set(path, {text});
    else if (conflict.text !== undefined) conflict.text = text;
  }
}

/**
 * Without a readable order every place is -1, and equal layers stay as `texts` lists them.
 */
function readOrder(rest: string | null): readonly string[] {
  try {
    return renewRest(JSON.parse(rest ?? '{}')).order ?? [];
  } catch {
    return [];
  }
}
