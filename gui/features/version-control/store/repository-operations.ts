/*
 * Creates, clones, binds and deletes the repository of a project, and handles its readme and the
 * stored configuration. Whatever changes which repository is present reloads the store before it
 * resolves, so callers can read the new state at once. Binding comes after the repository exists
 * and before that reload. Reading the readme only takes a turn at the lock, without showing as an
 * operation, and exporting the configuration takes none.
 */
import type {VM} from '../../../../vm/virtual-machine';
import {hasOwner, isOwner} from '../files/whose-history';
import {initRepo} from '../history/commits';
import type {OnAuth} from '../remotes/credentials';
import {GitError} from '../errors/git-error';
import {bindProject as bind, type BindOptions} from '../project-repository';
import {askToReplaceHistory} from '../history/lost-commits';
import {setGitDefaultBranch} from '../preferences';
import {askForEverybody, askToReplaceText} from '../project-and-tree';
import {readReadme, writeReadme} from '../readme';
import type {RepositoryConfig} from '../remotes/config-file';
import {gitRegistry, type ConfigFile} from '../remotes/registry';
import {cloneRepo} from '../remotes/remotes';
import {deleteRepo, getFs, leaveRepository, repoExists} from '../history/repository';
import {restoreProjectFromCurrentRef} from '../history/restore';
import {getDefaultAuthor, setDefaultAuthor} from '../history/author';
import type {Author} from '../tree-interface';
import {gitLock} from './git-lock';
import {loadHistory, loadRepository} from './loaders';
import {runGitOperation} from './run-operation';

/**
 * The branch name is settled once here, so that the new repository, the binding and the result
 * agree on it.
 */
export function initRepository({defaultBranch = 'main', ...options}: BindOptions): Promise<{defaultBranch: string}> {
  const {vm, projectId} = options;
  return runGitOperation('init', async onProgress => {
    await initRepo({defaultBranch, vm, onProgress});
    await bind({...options, defaultBranch});
    await loadRepository({vm, projectId});
    await loadHistory();
    return {defaultBranch};
  });
}

export interface CloneRepositoryOptions {
  vm: VM;
  projectId?: string | null;
  url: string;
  ref?: string;
  onAuth?: OnAuth;
  author?: Author | null;
}

/** When anything fails, or the user does not want to lose the present history, all is as before. */
export function cloneRepository(options: CloneRepositoryOptions): Promise<{url: string}> {
  const {vm, projectId, url, author} = options;
  return runGitOperation(
    'clone',
    async onProgress => {
      await cloneRepo(
        {...options, onProgress},
        {
          // Throwing here is what stops the clone. The check for project files comes first, so
          // that nobody is asked to give up work for a repository that cannot be opened.
          async check(folder) {
            const files = await getFs().promises.listFiles(folder, '.git');
            if (!files.some(path => /\.(plinken|sb3)$/i.test(path))) {
              throw new GitError('NOT_PLINKEN', 'Not a plinken project (no .plinken files found)', {
                raw: 'Not a plinken project'
              });
            }
            await askForEverybody();
            // Without a repository there is no history or uncommitted text to lose, so the two
            // questions below are left out.
            if (!(await repoExists())) return;
            await askToReplaceText();
            await askToReplaceHistory();
          },
          restore: () => restoreProjectFromCurrentRef(vm, {isOwn: false})
        }
      );
      await bind({vm, projectId, author});
      await loadRepository({vm, projectId});
      await loadHistory();
      return {url};
    },
    'NETWORK'
  );
}

export const deleteRepository = (): Promise<void> =>
  runGitOperation('delete-repo', async () => {
    const {promises} = getFs();
    // Only a repository that has an owner, and a different one, is left in place. One without an
    // owner is deleted like one's own.
    const isOthers = !(await isOwner(promises)) && (await hasOwner(promises));
    // The one of a project that was open before stays with that.
    await (isOthers ? leaveRepository() : deleteRepo());
    // No repository is readable after a deletion, and loading then empties the store.
    await loadRepository();
  });

export const bindProject = (options: BindOptions): ReturnType<typeof bind> =>
  runGitOperation('bind-project', async () => {
    const result = await bind(options);
    // The options carry the project id on, so the store names the project that has just been
    // bound.
    await loadRepository(options);
    return result;
  });

/**
 * As this is no shown operation, a failure reaches the caller alone and leaves the error in the
 * store untouched.
 */
export const loadReadme = (): Promise<string> => gitLock.run('readme-read', readReadme);
export const saveReadme = (text: string): Promise<void> => runGitOperation('readme-write', () => writeReadme(text));

export const exportRepositoryConfig = (options: {projectId?: string} = {}): ConfigFile =>
  gitRegistry.exportConfig(options);

/** Of each project; the first one's author and branch become the user's own. */
export const importRepositoryConfig = (
  file: {projects: ReadonlyArray<Partial<RepositoryConfig>>},
  options?: {overwriteProjectId?: string}
): Promise<ReturnType<typeof gitRegistry.importConfig>> =>
  runGitOperation('config-import', async () => {
    const result = gitRegistry.importConfig(file, options);
    const [first] = file.projects;
    const {name, email} = getDefaultAuthor();
    // Name and email fall back one by one: a file that gives only a name changes the name and
    // keeps the present email. An empty string counts as missing.
    if (first?.author) setDefaultAuthor({name: first.author.name || name, email: first.author.email || email});
    // A file without projects, or whose first one has no branch, leaves the preference alone.
    if (first?.defaultBranch) setGitDefaultBranch(first.defaultBranch);
    return result;
  });
