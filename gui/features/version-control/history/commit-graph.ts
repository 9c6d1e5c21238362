/*
 * Reads the newest commits of local branches, of a HEAD without a branch and of remote branches,
 * and merges them into one list without duplicates. Local logs must be readable, or the whole
 * graph fails; the others are optional. The depth counts for each log by itself.
 */
import type {ReadCommitResult} from 'isomorphic-git';
import {git, here, readCurrentBranch} from './repository';

export type LogEntry = Pick<ReadCommitResult, 'oid' | 'commit'>;

/** The newest commits of a branch, newest first. */
export interface BranchLog {
  branch: string;
  commits: LogEntry[];
}
export interface GraphNode extends LogEntry {
  /** Of every log that holds the commit. */
  branches: string[];
  /**
   * May name commits beyond the depth, which have no node.
   */
  parents: string[];
}
/** Which commits a branch's log holds. */
export interface BranchOids {
  branch: string;
  oids: string[];
}
export interface CommitGraph {
  branches: string[];
  nodes: GraphNode[];
  branchLogs: BranchOids[];
  remoteBranches: string[];
}

/** Stands for a branch while none is checked out. */
export const detachedLabel = '(detached)';

const logOf = async (ref: string, branch: string, depth: number): Promise<BranchLog> => ({
  branch,
  commits: await git.log({...here(), ref, depth})
});

export async function getBranchLogs({depth = 50} = {}): Promise<BranchLog[]> {
  const branches = await git.listBranches(here());
  return Promise.all(branches.map(branch => logOf(branch, branch, depth)));
}

/** What cannot be read of these is left out. */
async function furtherLogs(depth: number): Promise<{detached: BranchLog[]; remote: BranchLog[]}> {
  // An empty log is dropped like an unreadable one, so a label from here has at least one commit.
  const attempt = (log: Promise<BranchLog>): Promise<BranchLog[]> =>
    log.then(
      found => (found.commits.length ? [found] : []),
      () => []
    );
  const remotes = await git.listRemotes(here()).catch(() => []);
  const names = await Promise.all(
    remotes.map(async ({remote}) =>
      (await git.listBranches({...here(), remote}).catch(() => [])).map(name => ({remote, name}))
    )
  );
  // The full ref is what git reads, as `refs/remotes/origin/main`; the label is `origin/main`,
  // which keeps it apart from a local `main`.
  const logs = names
    .flat()
    .filter(({name}) => name && name !== 'HEAD')
    .map(({remote, name}) => attempt(logOf(`refs/remotes/${remote}/${name}`, `${remote}/${name}`, depth)));
  return {
    detached: (await readCurrentBranch()) ? [] : await attempt(logOf('HEAD', detachedLabel, depth)),
    remote: (await Promise.all(logs)).flat()
  };
}

/** The commits of all branches in one list, newest first. */
export async function computeCommitGraph({depth = 50} = {}): Promise<CommitGraph> {
  const branchLogs = await getBranchLogs({depth});
  const {detached, remote} = await furtherLogs(depth);
  const local = [...branchLogs, ...detached];
  const nodes = new Map<string, GraphNode>();
  for (const {branch, commits} of [...local, ...remote]) {
    for (const {oid, commit} of commits) {
      // A commit in the logs of `main` and `origin/main` becomes one node with both labels, local
      // ones first because `local` is gone through first.
      const node = nodes.get(oid);
      if (node) node.branches.push(branch);
      else nodes.set(oid, {oid, commit, branches: [branch], parents: commit.parent ?? []});
    }
  }
  // Commits without an author time count as 0 and come last. Parentage plays no part in the order.
  const timeOf = ({commit}: GraphNode): number => commit.author?.timestamp ?? 0;
  return {
    branches: branchLogs.map(({branch}) => branch),
    nodes: [...nodes.values()].toSorted((a, b) => timeOf(b) - timeOf(a)),
    branchLogs: local.map(toOids),
    remoteBranches: remote.map(({branch}) => branch)
  };
}

export const toOids = ({branch, commits}: BranchLog): BranchOids => ({branch, oids: commits.map(({oid}) => oid)});
