import {openText} from '../../../base/open-text';
import {gitLock} from './git-lock';
import {
  loadHistory,
  loadRemotes,
  loadRepository,
  loadTracking,
  type RefreshOptions,
  type RepositoryFacts
} from './loaders';

/** What the interface knows of version control, and what it can ask for. Each operation waits for its turn. */
export {getState, subscribe, type Change, type GitState, type UpstreamState} from './git-store';
export * from './branch-operations';
export * from './change-operations';
export * from './remote-operations';
export * from './repository-operations';

/** To be called before somebody looks at what has changed: what he has typed belongs to it. */
export const writeOpenText = (): Promise<void> => gitLock.run('typed text', () => openText()?.write());

let refreshing: Promise<RepositoryFacts> | null = null;

/** Calls share one that waits for its turn. One that has begun may have missed what has changed since. */
export const refreshRepository = (options?: RefreshOptions): Promise<RepositoryFacts> =>
  (refreshing ??= gitLock.run('status', () => {
    refreshing = null;
    return loadRepository(options);
  }));

export const refreshHistory = (options?: {depth?: number}): ReturnType<typeof loadHistory> =>
  gitLock.run('history', () => loadHistory(options));
export const refreshRemotes = (): ReturnType<typeof loadRemotes> => gitLock.run('remotes', loadRemotes);
export const refreshTracking = ({branch}: {branch?: string} = {}): ReturnType<typeof loadTracking> =>
  gitLock.run('tracking', () => loadTracking(branch));
