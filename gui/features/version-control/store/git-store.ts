import {guiLog} from '../../../../ui/desktop/gui-log';
import type {BranchOids, GraphNode, LogEntry} from '../history/commit-graph';
import type {GitErrorCode} from '../errors/git-error';
import type {Remote} from '../remotes/remotes';

/** A file that differs from the last commit. */
export interface Change {
  filepath: string;
  description: 'untracked' | 'added' | 'modified' | 'deleted' | 'renamed';
  /** The next commit takes what was staged, not what has changed since. */
  staged: boolean;
  unstaged: boolean;
  /** Of a renamed file. */
  oldPath?: string;
}

export interface UpstreamState {
  remote: string | null;
  branch: string | null;
  /** The remote is known to have the branch. */
  tracking: boolean;
  /** Commits that only this side has, and those that only the remote has. */
  ahead: number | null;
  behind: number | null;
}

export interface RunningOperation {
  name: string;
  message: string | null;
  /** From 0 to 1. */
  progress: number | null;
  startedAt: number;
}

/** What the interface shows of version control. Whatever has not changed stays the same object. */
export interface GitState {
  repo: {
    initialized: boolean;
    projectId: string | null;
    head: string | null;
    branch: string | null;
    detached: boolean;
  };
  upstream: UpstreamState;
  commits: readonly LogEntry[];
  branches: readonly string[];
  changes: readonly Change[];
  /** Of a merge that waits in the source editor. */
  conflicts: readonly string[];
  remotes: readonly Remote[];
  history: {
    nodes: readonly GraphNode[];
    branches: readonly string[];
    remoteBranches: readonly string[];
    branchLogs: readonly BranchOids[];
  };
  op: RunningOperation | null;
  error: {code: GitErrorCode; message: string; raw: string; hint: string} | null;
  notice: {kind: 'committed'; at: number} | null;
}

/** While there is no repository. */
export const nothing: Omit<GitState, 'op' | 'error' | 'notice'> = {
  repo: {initialized: false, projectId: null, head: null, branch: null, detached: false},
  upstream: {remote: null, branch: null, tracking: false, ahead: null, behind: null},
  commits: [],
  branches: [],
  changes: [],
  conflicts: [],
  remotes: [],
  history: {nodes: [], branches: [], remoteBranches: [], branchLogs: []}
};

type Listener = (state: GitState) => void;

let state: GitState = {...nothing, op: null, error: null, notice: null};
const listeners = new Set<Listener>();

export const getState = (): GitState => state;

export function subscribe(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function change(patch: Partial<GitState>): void {
  const isSame = Object.entries(patch).every(([name, value]) => state[name as keyof GitState] === value);
  if (isSame) return;
  state = {...state, ...patch};
  for (const listener of [...listeners]) {
    try {
      listener(state);
    } catch (error) {
      guiLog.error('git store listener failed', error);
    }
  }
}
