import {git, here} from './repository';

/** The tree with other blobs at these paths; null takes one away. Answers null when nothing is left: git keeps no empty folders. */
export async function changeTree(oid: string | null, changes: Map<string, string | null>): Promise<string | null> {
  const entries = new Map(oid ? (await git.readTree({...here(), oid})).tree.map(entry => [entry.path, entry]) : []);
  const below = new Map<string, Map<string, string | null>>();
  for (const [path, blob] of changes) {
    const [name, ...rest] = path.split('/');
    if (rest.length) {
      if (!below.has(name)) below.set(name, new Map());
      below.get(name)!.set(rest.join('/'), blob);
    } else if (blob) {
      entries.set(name, {mode: entries.get(name)?.mode ?? '100644', path: name, oid: blob, type: 'blob'});
    } else {
      entries.delete(name);
    }
  }
  for (const [name, inFolder] of below) {
    const folder = entries.get(name);
    const tree = await changeTree(folder?.type === 'tree' ? folder.oid : null, inFolder);
    if (tree) entries.set(name, {mode: '040000', path: name, oid: tree, type: 'tree'});
    else entries.delete(name);
  }
  return entries.size ? git.writeTree({...here(), tree: [...entries.values()]}) : null;
}
