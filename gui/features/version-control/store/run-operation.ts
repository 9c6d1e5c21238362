import {GitError, toGitError, type GitErrorCode} from '../errors/git-error';
import type {OnProgress} from '../progress';
import {gitLock} from './git-lock';
import {change, type RunningOperation} from './git-store';

/** In milliseconds. */
const REPORT_EVERY = 100;

const shareOf = (completed?: number, total?: number): number | null =>
  completed !== undefined && total ? Math.min(Math.max(completed / total, 0), 1) : null;

/** Others run while one waits for a server. The last that has begun is shown. */
const running = new Map<symbol, RunningOperation>();
const show = (): void => change({op: [...running.values()].at(-1) ?? null});

/**
 * Runs one thing that the user has asked for, in its turn. The store tells of it while it runs, and why it has failed:
 * `fallback` is the code for reasons that say nothing known.
 */
export function runGitOperation<T>(
  name: string,
  task: (onProgress: OnProgress) => Promise<T>,
  fallback: GitErrorCode = 'UNKNOWN'
): Promise<T> {
  return gitLock.run(name, async () => {
    const key = Symbol(name);
    running.set(key, {name, message: null, progress: null, startedAt: Date.now()});
    change({error: null});
    show();
    let shown = 0;
    const onProgress: OnProgress = ({message, completed, total}) => {
      const op = running.get(key);
      // Git reports every object.
      const isSoon = performance.now() - shown < REPORT_EVERY;
      if (!op || (isSoon && message === op.message)) return;
      shown = performance.now();
      running.set(key, {...op, message: message || null, progress: shareOf(completed, total)});
      show();
    };
    try {
      return await task(onProgress);
    } catch (thrown) {
      const error: GitError = toGitError(thrown, fallback);
      const {code, message, raw, hint} = error;
      // Who has given something up knows it.
      if (code !== 'ABORTED') change({error: {code, message, raw, hint}});
      throw error;
    } finally {
      running.delete(key);
      show();
    }
  });
}
