import type {TargetEntry} from '../../serialization/sb3/format';
import {fileKey} from './media';
import type {TreeUpdate} from './tree-update';

/** By the names of their costumes and sounds. */
type Alike = Map<string, string[]>;

const put = (all: Alike, media: readonly string[], name: string): void => {
  const key = media.join('\n');
  all.set(key, [...(all.get(key) ?? []), name]);
};

/**
 * By their new names, the former folders of sprites that were renamed: their costumes and sounds tell which they are. Of
 * several that have the same ones, nobody can tell.
 */
export async function findRenamed(
  targets: readonly TargetEntry[],
  tree: TreeUpdate,
  has: (key: string) => boolean
): Promise<Map<string, string>> {
  const former = tree.spriteFolders;
  const sprites = targets.filter(({isStage}) => !isStage);
  const names = new Set(sprites.map(({name}) => name));
  const added: Alike = new Map();
  for (const {name, costumes = [], sounds = []} of sprites) {
    if (!former.has(name)) put(added, [...costumes, ...sounds].map(fileKey).filter(has), name);
  }
  const gone: Alike = new Map();
  const folders = added.size ? [...former].filter(([name]) => !names.has(name)) : [];
  for (const [, folder] of folders) put(gone, await tree.mediaKeys(folder), folder);
  const pairs = Array.from(added, ([media, own]) => [own, gone.get(media) ?? []]);
  return new Map(
    pairs.flatMap(([[name, ...more], [folder, ...others]]) =>
      folder === undefined || more.length || others.length ? [] : [[name, folder]]
    )
  );
}
