/*
 * Reads the repository piece by piece and puts each piece into the store with one `change`, while
 * also returning it to the caller. `loadRepository` runs the sequence: it settles whether there is
 * a readable repository, then loads commits and branches, changes, remotes and tracking. The
 * narrower loaders serve operations that touch only one part. Most failed reads end as an empty
 * list or an unknown count, so that one bad part does not stop the rest.
 */
import {guiLog} from '../../../../ui/desktop/gui-log';
import type {VM} from '../../../../vm/virtual-machine';
import {computeCommitGraph, type CommitGraph} from '../history/commit-graph';
import {repoIsReadable} from '../history/commits';
import {readStatus, type StatusRow} from '../history/stage';
import {readPendingMerge} from '../history/pending-merge';
import {bringProject} from '../project-and-tree';
import {listBlobs} from '../project-files/loose-objects';
import {getUpstreamBranch, listRemotes, type Remote} from '../remotes/remotes';
import {getFs, git, here, readCurrentBranch, readHead, REPO_DIR} from '../history/repository';
import {leaveOthers} from '../unapplied';
import {change, getState, nothing, type Change, type UpstreamState} from './git-store';

/** What fills the store. Everything here runs under the lock, and takes no turn of its own. */

const RECENT = 20;
/** So many of each side are compared. */
const COMPARED = 200;
/** More files than these were hardly renamed one by one. */
const MOST_RENAMES = 40;

export interface RefreshOptions {
  vm?: VM;
  projectId?: string | null;
}

/**
 * Zero means absent. A row of 0, 2, 0 is untracked, 0, 2, 2 is added, 1, 0, 1 is deleted and 1, 2,
 * 1 is modified. The head is tested first, so a file that is in no commit is not called deleted.
 */
const describe = ([, head, workdir, stage]: StatusRow): Change['description'] => {
  if (head === 0) return stage === 0 ? 'untracked' : 'added';
  return workdir === 0 ? 'deleted' : 'modified';
};

/**
 * Neither failure reaches the caller: an unreadable status gives an empty list, and failed rename
 * detection gives the plain list.
 */
export async function readChanges(): Promise<Change[]> {
  const rows = await readStatus().catch(error => {
    guiLog.error('Could not read git status matrix', error);
    return [];
  });
  // Only a row whose three numbers agree is dropped. 1, 2, 1 is unstaged, 1, 2, 2 is staged, and
  // 1, 2, 3 is both, since part of it was staged before further edits.
  const changes = rows
    .filter(([, head, workdir, stage]) => head !== workdir || workdir !== stage)
    .map(row => ({
      filepath: row[0],
      description: describe(row),
      staged: row[1] !== row[3],
      unstaged: row[2] !== row[3]
    }));
  return joinRenames(changes).catch(error => {
    guiLog.error('Rename detection failed', error);
    return changes;
  });
}

/** A file that has gone and one that has come with the same content are one that was renamed. */
async function joinRenames(changes: Change[]): Promise<Change[]> {
  // A new file that has been staged is "added", not "untracked", and so takes no part in the
  // pairing.
  const of = (description: Change['description']): Change[] => changes.filter(each => each.description === description);
  const [gone, come] = [of('deleted'), of('untracked')];
  const head = await readHead();
  // Without a commit there is nothing to compare with. With 40 files on the longer side they are
  // still paired, with 41 the list stays as it is.
  if (!head || !gone.length || !come.length || Math.max(gone.length, come.length) > MOST_RENAMES) return changes;
  const byContent = new Map<string, Change[]>();
  for (const each of come) {
    const object = await getFs()
      .promises.readFile(`${REPO_DIR}/${each.filepath}`)
      .catch(() => null);
    if (!object) continue;
    // This is the id git itself gives the content, so it can be looked up against the committed
    // blobs without reading those. One changed byte means no match.
    const {oid} = await git.hashBlob({object});
    byContent.set(oid, [...(byContent.get(oid) ?? []), each]);
  }
  const renamed = new Map<Change, Change>();
  const taken = new Set<Change>();
  const committed = await listBlobs(head);
  for (const former of gone) {
    // Taking the file out of the list lets it serve one rename only. Of two deleted files with
    // equal content and one new one, the first is paired and the second stays deleted.
    const now = byContent.get(committed.get(former.filepath)!)?.shift();
    if (!now) continue;
    const rename: Change = {
      filepath: now.filepath,
      oldPath: former.filepath,
      description: 'renamed',
      staged: false,
      unstaged: true
    };
    // The rename stands where the earlier of the two stood, and the later one is dropped, so the
    // order of the list is kept.
    const [first, second] = changes.indexOf(former) < changes.indexOf(now) ? [former, now] : [now, former];
    renamed.set(first, rename);
    taken.add(second);
  }
  return changes.filter(each => !taken.has(each)).map(each => renamed.get(each) ?? each);
}

/** With the virtual machine, what the project has changed is written into the working tree first. */
export async function loadChanges(vm?: VM): Promise<readonly Change[]> {
  const pending = await readPendingMerge();
  if (vm && !pending) await bringProject(vm);
  const changes = await readChanges();
  // Without a pending merge the conflicts are emptied, which clears those of a merge that has
  // ended.
  change({changes, conflicts: pending ? [...pending.conflicts, ...pending.binary] : []});
  return changes;
}

export async function loadRemotes(): Promise<readonly Remote[]> {
  const remotes = await listRemotes().catch(() => []);
  change({remotes});
  return remotes;
}

async function loadStatus(): Promise<void> {
  const [commits, branches] = await Promise.all([
    git.log({...here(), depth: RECENT}).catch(() => []),
    git.listBranches(here()).catch(() => [])
  ]);
  change({commits, branches});
}

/**
 * Compares sets of commit ids. With a, b, c here and a, d there, it is 2 ahead and 1 behind.
 * Neither count can exceed the number of commits read.
 */
export async function countAheadBehind({
  remote,
  branch,
  remoteBranch = branch
}: {
  remote: string | null;
  branch: string | null;
  remoteBranch?: string | null;
}): Promise<Pick<UpstreamState, 'tracking' | 'ahead' | 'behind'>> {
  // Null means not known, as opposed to 0, which means level with the remote.
  const unknown = {tracking: false, ahead: null, behind: null};
  if (!remote || !branch) return unknown;
  const read = async (ref: string): Promise<Set<string>> =>
    new Set((await git.log({...here(), ref, depth: COMPARED})).map(({oid}) => oid));
  try {
    const [ours, theirs] = await Promise.all([
      read(`refs/heads/${branch}`),
      read(`refs/remotes/${remote}/${remoteBranch}`)
    ]);
    const count = (these: Set<string>, others: Set<string>): number =>
      [...these].filter(oid => !others.has(oid)).length;
    return {tracking: true, ahead: count(ours, theirs), behind: count(theirs, ours)};
  } catch {
    // A remote branch that was never fetched or pushed has no ref to read, and ends here.
    return unknown;
  }
}

export async function loadTracking(branch?: string | null): Promise<UpstreamState> {
  const name = branch ?? (await readCurrentBranch());
  const found = await getUpstreamBranch({branch: name});
  const upstream: UpstreamState = found
    ? {...found, ...(await countAheadBehind({remote: found.remote, branch: name, remoteBranch: found.branch}))}
    : nothing.upstream;
  change({upstream});
  return upstream;
}

export async function loadHistory({depth = 50} = {}): Promise<CommitGraph> {
  const graph = await computeCommitGraph({depth});
  const {nodes, branches, remoteBranches, branchLogs} = graph;
  // The store keeps only the logs of the listed branches, while the caller gets the whole graph.
  change({
    history: {nodes, branches, remoteBranches, branchLogs: branchLogs.filter(log => branches.includes(log.branch))}
  });
  return graph;
}

export interface RepositoryFacts {
  initialized: boolean;
  changes: readonly Change[];
  remotes?: readonly Remote[];
  upstream?: UpstreamState;
}

/** Everything but the history. */
export async function loadRepository({vm, projectId}: RefreshOptions = {}): Promise<RepositoryFacts> {
  const id = projectId ?? getState().repo.projectId;
  if (vm) await leaveOthers();
  if (!(await repoIsReadable())) {
    // Resets every part, so that nothing of a former repository stays on show. The project id kept
    // in the store is not carried over here.
    change({...nothing, repo: {...nothing.repo, projectId: projectId ?? null}});
    return {initialized: false, changes: []};
  }
  const [head, branch] = [await readHead(), await readCurrentBranch()];
  change({repo: {initialized: true, projectId: id, head, branch, detached: branch === null}});
  await loadStatus();
  const changes = await loadChanges(vm);
  const remotes = await loadRemotes();
  // On a detached head `branch` is null, and `loadTracking` then reads the current branch once
  // more.
  return {initialized: true, changes, remotes, upstream: await loadTracking(branch)};
}
