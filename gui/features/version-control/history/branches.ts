/*
 * Makes, deletes and lists local branches; what git rejects goes through `failed`.
 */
import {failed} from '../errors/given-up';
import {git, here, readCurrentBranch, readHead, repoExists} from './repository';

/** Makes a branch at HEAD, and stays where it is. */
export async function createBranch({ref}: {ref: string}): Promise<'ok'> {
  if (typeof ref !== 'string' || !ref) throw new Error('Invalid branch name');
  // Parts between slashes must not be empty: `feature/a-1` passes, while `/a`, `a//b` and `a b` do
  // not.
  if (!/^[A-Za-z0-9._-]+(\/[A-Za-z0-9._-]+)*$/.test(ref)) throw new Error('Invalid branch name format');
  if (!(await repoExists())) throw new Error('Repository not initialized');
  // A new branch points at the commit of HEAD, so there has to be one.
  if (!(await readHead())) {
    throw new Error('Cannot create branch: HEAD is missing. Initialize or check out a commit.');
  }
  await git.branch({...here(), ref}).catch(failed(`Failed to create branch ${ref}`));
  return 'ok';
}

export async function deleteBranch(ref: string): Promise<void> {
  if (typeof ref !== 'string' || !ref) throw new Error('Invalid branch name');
  const remove = async (): Promise<void> => {
    // Thrown inside `remove`, so this refusal goes through `failed` like git's own errors.
    if ((await readCurrentBranch()) === ref) throw new Error('Cannot delete the currently checked out branch');
    await git.deleteBranch({...here(), ref});
  };
  await remove().catch(failed(`Failed to delete branch ${ref}`));
}

export const listBranches = (): Promise<string[]> => git.listBranches(here()).catch(failed('Failed to list branches'));
