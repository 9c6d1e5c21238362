import {SOURCE_ENDING} from '../../../../text-language/source-tree';
import {withFormerValues} from '../declared-values';
import {alignMedia, nameMedia} from './align-media';
import {alignSprites} from './align-sprites';
import {changeTree} from './change-tree';
import {nameSprites} from './name-sprites';
import {numberLayers} from './number-layers';
import type {Conflict, MergedTrees} from './merged-trees';
import {git, here, readBlob} from './repository';
import {mergeFile} from '../merge-file';
import {isTextFile, toText, type Labels} from '../text-merge';

/** Compares two commits with what they come from. Without a common commit everything counts as new on both sides. */
export async function mergeTrees(
  ours: string,
  theirs: string,
  base: string | null,
  labels: Labels
): Promise<MergedTrees> {
  const merged: MergedTrees = {changes: new Map(), conflicts: []};
  const sprites = await nameSprites(ours, theirs, base);
  const aligned = await alignSprites(...sprites.trees);
  const media = await nameMedia([sprites.trees[0], ...aligned], [ours, theirs, base]);
  const changes = new Map([...sprites.changes, ...media.changes]);
  const [ourTree, ...others] = media.trees;
  const [theirTree, formerTree] = await alignMedia(ourTree, ...others);
  const refs = formerTree ? [ourTree, theirTree, formerTree] : [ourTree, theirTree];
  await git.walk({
    ...here(),
    trees: refs.map(ref => git.TREE({ref})),
    async map(path, entries) {
      const oids = await Promise.all(entries.map(async entry => (await entry?.oid()) ?? null));
      const [our, their, former = null] = oids;
      // Nothing to do here, nor below: undefined would go on into the folder.
      if (our === their || their === former) return null;
      const types = await Promise.all(entries.map(entry => entry?.type()));
      if (types.includes('tree')) return undefined;
      if (our === former) merged.changes.set(path, their);
      else await addFile({path, ours: our, theirs: their}, former, labels, merged);
      return undefined;
    }
  });
  // Files were compared side by side.
  merged.conflicts.sort((a, b) => (a.path < b.path ? -1 : 1));
  await numberLayers(ourTree, merged);
  for (const [path, blob] of changes) if (!merged.changes.has(path)) merged.changes.set(path, blob);
  return merged;
}

async function addFile(conflict: Conflict, former: string | null, labels: Labels, merged: MergedTrees): Promise<void> {
  const {path, ours, theirs} = conflict;
  if (former && !(ours && theirs) && (await isOnlyPlayed(path, (ours ?? theirs)!, former))) {
    merged.changes.set(path, null);
    return;
  }
  if (!ours || !theirs || !isTextFile(path)) {
    merged.conflicts.push(conflict);
    return;
  }
  const [ourText, theirText, formerText] = await Promise.all(
    [ours, theirs, former].map(async oid => (oid ? toText(await readBlob(oid)) : ''))
  );
  const {text, hasConflict} = mergeFile(path, ourText, formerText, theirText, labels);
  if (hasConflict) merged.conflicts.push({...conflict, text});
  else merged.changes.set(path, {text});
}

/** Sprites move whenever the game runs. Nobody has to say whether one stays for that which the other side has deleted. */
async function isOnlyPlayed(path: string, now: string, former: string): Promise<boolean> {
  if (!path.endsWith(SOURCE_ENDING)) return false;
  const [text, before] = await Promise.all([now, former].map(async oid => toText(await readBlob(oid))));
  return withFormerValues(text, before) === before;
}

/** Writes a tree like that of the commit, but for the changes. Answers its id. */
export async function writeChangedTree(commit: string, changes: MergedTrees['changes']): Promise<string> {
  const blobs = new Map<string, string | null>();
  for (const [path, content] of changes) {
    const isNew = content !== null && typeof content === 'object';
    blobs.set(path, isNew ? await git.writeBlob({...here(), blob: new TextEncoder().encode(content.text)}) : content);
  }
  return (await changeTree(commit, blobs)) ?? git.writeTree({...here(), tree: []});
}
