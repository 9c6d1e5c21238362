import {MemoryFiles} from '../../../../text-language/memory-files';
import {getDefaultAuthor} from './author';
import {commitIndex, stageAllChanges, toGitAuthor} from './commits';
import {failed} from '../errors/given-up';
import {mergeTrees, writeChangedTree} from './merge-trees';
import type {Conflict, MergedTrees} from './merged-trees';
import {keepPendingMerge, readPendingMerge} from './pending-merge';
import {getFs, git, here, readBlob, readHead, REPO_DIR} from './repository';
import {checkOut, OLD_FORM} from './restore';
import {checkTree} from './tree-limits';
import {listBlobs} from '../project-files/loose-objects';
import {readProject} from '../read-project';
import {findShownPath} from '../readable-names';
import {hasConflictMarkers} from '../text-merge';
import {changeWorktree} from '../unapplied';
import type {Author, SourceProblem} from '../tree-interface';

/** By path, the side whose version of a file is taken as a whole. Ours where nothing is said. */
export type Resolutions = Record<string, 'ours' | 'theirs'>;

interface Sides {
  /** The branch that is merged into, and the one that is merged: also one of a remote, "origin/main". */
  ours: string;
  theirs: string;
}
interface MergeOptions extends Sides {
  resolutions?: Resolutions;
  author?: Author | null;
}

/** What there is to merge. Each kind has what its next step needs. */
type Plan = {oursOid: string; theirsOid: string; message: string} & (
  | {kind: 'merged'}
  | {kind: 'fast-forward'}
  | ({kind: 'merge'} & MergedTrees)
);

async function plan({ours, theirs}: Sides, purpose: string): Promise<Plan> {
  if (![ours, theirs].every(name => typeof name === 'string' && name))
    throw new Error(`Invalid branches for ${purpose}`);
  const [oursOid, theirsOid] = await Promise.all([ours, theirs].map(ref => git.resolveRef({...here(), ref})));
  const found = {oursOid, theirsOid, message: `Merge branch '${theirs}' into ${ours}`};
  const bases = await findBases(oursOid, theirsOid);
  if (bases.includes(theirsOid)) return {...found, kind: 'merged'};
  if (bases.includes(oursOid)) return {...found, kind: 'fast-forward'};
  for (const oid of [oursOid, theirsOid, ...bases]) await checkTree(oid);
  return {...found, kind: 'merge', ...(await mergeTrees(oursOid, theirsOid, await joinBases(bases), {ours, theirs}))};
}

/** In old histories there may be hundreds. */
const MOST_BASES = 3;
/** Merges that have crossed again and again. */
const MOST_CROSSED = 4;

const findBases = async (...oids: [string, string]): Promise<string[]> =>
  (await git.findMergeBase({...here(), oids})).slice(0, MOST_BASES);

/**
 * Two people who have each merged the other's work before come from both versions. By one of them alone, what was deleted since
 * would seem to be new on the other side.
 */
async function joinBases([first, ...others]: readonly string[], crossed = 0): Promise<string | null> {
  if (!first) return null;
  let joined = first;
  for (const other of crossed < MOST_CROSSED ? others : []) {
    const before = await joinBases(await findBases(first, other), crossed + 1);
    const {changes} = await mergeTrees(joined, other, before, {ours: '', theirs: ''});
    joined = await writeChangedTree(joined, changes);
  }
  return joined;
}

export interface MergePreview {
  /** Null when there are conflicts. */
  result: {oid?: string; alreadyMerged?: boolean; fastForward?: boolean} | null;
  conflicts: string[];
  /** Those of them that are settled as a whole. */
  whole: string[];
  /** What is wrong in the text that comes of it, with our side of each conflict. */
  problems: SourceProblem[];
}

/** Changes nothing. */
export async function mergeBranchesPreview(sides: Sides): Promise<MergePreview> {
  const found = await plan(sides, 'merge preview').catch(failed('Failed to preview merge'));
  if (found.kind !== 'merge') {
    const isMerged = found.kind === 'merged';
    const oid = isMerged ? found.oursOid : found.theirsOid;
    const problems = isMerged ? [] : await findProblems(oid);
    return {result: {oid, alreadyMerged: isMerged, fastForward: !isMerged}, conflicts: [], whole: [], problems};
  }
  const {conflicts, changes, oursOid} = found;
  return {
    result: conflicts.length ? null : {},
    conflicts: conflicts.map(({path}) => path),
    whole: conflicts.filter(({text}) => text === undefined).map(({path}) => path),
    problems: await findProblems(await writeChangedTree(oursOid, changes))
  };
}

/** Whether media are there matters, but not what is in them. */
async function findProblems(tree: string): Promise<SourceProblem[]> {
  const files = new MemoryFiles();
  const blobs = await listBlobs(tree);
  if (blobs.has(OLD_FORM)) return [];
  for (const [path, blob] of blobs) {
    files.put(`/${path}`, /\.(plinken|json)$/.test(path) ? await readBlob(blob) : new Uint8Array());
  }
  return (await readProject({fs: files, dir: '/', commit: tree})).problems;
}

/** Merges at once, whatever conflicts there are. Answers where our branch then stands; the working tree shows that. */
export async function mergeBranchesApply({ours, theirs, resolutions, author}: MergeOptions): Promise<{oid: string}> {
  const found = await plan({ours, theirs}, 'merge');
  const settle = ({path, theirs: blob}: Conflict): [string, string | null][] =>
    resolutions?.[path] === 'theirs' ? [[path, blob]] : [];
  return getFs().promises.atomically(async () => {
    let oid = found.oursOid;
    if (found.kind === 'fast-forward') oid = found.theirsOid;
    if (found.kind === 'merge') {
      oid = await commitMerge(found, new Map([...found.changes, ...found.conflicts.flatMap(settle)]), author);
    }
    if (oid !== found.oursOid) await git.writeRef({...here(), ref: `refs/heads/${ours}`, value: oid, force: true});
    await checkOut(ours);
    return {oid};
  });
}

async function commitMerge(
  {oursOid, theirsOid, message}: Plan,
  changes: MergedTrees['changes'],
  author: Author | null = null
): Promise<string> {
  return git.commit({
    ...here(),
    message,
    author: toGitAuthor(author ?? getDefaultAuthor()),
    tree: await writeChangedTree(oursOid, changes),
    parent: [oursOid, theirsOid],
    noUpdateBranch: true
  });
}

export interface StartedMerge {
  merged: boolean;
  /** Text files that wait with conflict markers. */
  conflicts: string[];
  result?: {oid: string};
}

/** Merges what goes together, and leaves the rest in the working tree for the source editor. */
export async function startEditorMerge(options: MergeOptions): Promise<StartedMerge> {
  const {ours, theirs, resolutions = {}} = options;
  const found = await plan(options, 'merge');
  if (found.kind !== 'merge' || !found.conflicts.length) {
    const result = await mergeBranchesApply(options);
    await keepPendingMerge(null);
    return {merged: true, conflicts: [], result};
  }
  const {changes, conflicts, oursOid, theirsOid, message} = found;
  const isText = ({text}: Conflict): boolean => text !== undefined;
  const pathsOf = (list: Conflict[]): string[] => list.map(({path}) => path);
  const files = new Map<string, Uint8Array | string | null>();
  for (const [path, change] of changes) files.set(path, await contentOf(change));
  for (const {path, text, theirs: blob} of conflicts) {
    if (text !== undefined) files.set(path, text);
    else if (resolutions[path] === 'theirs') files.set(path, await contentOf(blob));
  }
  const {promises} = getFs();
  await promises.atomically(async () => {
    await changeWorktree(async () => {
      await checkOut(ours);
      await promises.apply(REPO_DIR, files);
    });
    await keepPendingMerge({
      ours,
      theirs,
      oursOid,
      theirsOid,
      message,
      conflicts: pathsOf(conflicts.filter(isText)),
      binary: pathsOf(conflicts.filter(conflict => !isText(conflict)))
    });
  });
  return {merged: false, conflicts: pathsOf(conflicts.filter(isText))};
}

async function contentOf(change: string | {text: string} | null): Promise<Uint8Array | string | null> {
  return typeof change === 'string' ? readBlob(change) : (change?.text ?? null);
}

export async function completeEditorMerge({author}: {author?: Author | null} = {}): Promise<string> {
  const pending = await readPendingMerge();
  if (!pending) throw new Error('No merge in progress');
  const {promises} = getFs();
  const open: string[] = [];
  for (const path of pending.conflicts) {
    // One that has been deleted meanwhile is settled, too.
    const text = await promises.readFile(`${REPO_DIR}/${path}`, 'utf8').catch(() => '');
    if (hasConflictMarkers(text, path)) open.push(await findShownPath(path));
  }
  if (open.length) throw new Error(`Still has conflict markers: ${open.join(', ')}`);
  return promises.atomically(async () => {
    await stageAllChanges();
    const oid = await commitIndex({
      message: pending.message,
      author,
      // Not `oursOid`: there may be commits since.
      parent: [(await readHead())!, pending.theirsOid]
    });
    await keepPendingMerge(null);
    return oid;
  });
}

export async function abortEditorMerge(): Promise<void> {
  const pending = await readPendingMerge();
  if (!pending) return;
  await changeWorktree(async () => {
    await keepPendingMerge(null);
    await checkOut(pending.ours);
  });
}
