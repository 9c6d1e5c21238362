/*
 * Manages a repository's remotes and upstream branches, and fetches, pushes, pulls and clones
 * through isomorphic-git. Network work runs on a copy of the files while the git lock rests, and
 * what fetching or cloning brings is checked for size before that work ends. Moving a branch or
 * replacing the repository comes afterwards, in one atomic step. Because the repository may change
 * during the network part, callers read branches and commits again once it is over.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';
import type {GitProgressEvent, PushResult} from 'isomorphic-git';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {pageText} from '../../../../ui/locales/page-text';
import type {VM} from '../../../../vm/virtual-machine';
import {getDefaultAuthor} from '../history/author';
import {initRepo} from '../history/commits';
import type {OnAuth} from './credentials';
import {failed, givenUp} from '../errors/given-up';
import type {FileSystem} from '../files/file-system';
import {expectProject, forgetProjects} from '../files/whose-history';
import {gitHttp} from './git-http';
import {gitTokenHolder} from './git-token';
import {splitLogin, stripCredentials} from './remote-address';
import type {OnProgress} from '../progress';
import {
  forgetRead,
  getFs,
  git,
  here,
  isDescendant,
  readCurrentBranch,
  REPO_DIR,
  repoExists
} from '../history/repository';
import {askToReplaceProject} from '../project-and-tree';
import {checkTree} from '../history/tree-limits';
import {hasSoundSizes} from '../project-files/object-sizes';
import {checkOut} from '../history/restore';
import {gitLock} from '../store/git-lock';
import {copyProjectSide, keepWaiting} from '../unapplied';

export interface Remote {
  name: string;
  url: string;
}
/** A branch of a remote. */
export interface Upstream {
  remote: string;
  branch: string;
}

const messages = defineMessages({
  fetch: {id: 'vn.git.fetchProgress', defaultMessage: 'Fetching… {phase}'},
  push: {id: 'vn.git.pushProgress', defaultMessage: 'Pushing… {phase}'},
  clone: {id: 'vn.git.cloneProgress', defaultMessage: 'Cloning… {phase}'}
});
/**
 * Keyed by the wording that git reports; a step that is not listed is shown as git words it.
 */
const phases: Record<string, MessageDescriptor> = {
  'Analyzing workdir': {id: 'vn.git.phase.analyzing', defaultMessage: 'Analyzing workdir'},
  'Receiving objects': {id: 'vn.git.phase.receiving', defaultMessage: 'Receiving objects'},
  'Resolving deltas': {id: 'vn.git.phase.resolving', defaultMessage: 'Resolving deltas'},
  'Updating workdir': {id: 'vn.git.phase.updating', defaultMessage: 'Updating workdir'}
};

/** What git reports, in the editor's language. */
const report =
  (phase: keyof typeof messages, onProgress?: OnProgress) =>
  ({phase: step = '', loaded, total}: GitProgressEvent): void => {
    // Without a step the placeholder is empty, and trimming takes away the space left after
    // "Fetching…".
    const name = phases[step] ? pageText(phases[step]) : step;
    onProgress?.({phase, message: pageText(messages[phase], {phase: name}).trim(), completed: loaded, total});
  };

/** No proxy, whatever the repository's own configuration says: it would read the token. */
const network = {http: gitHttp, corsProxy: ''};

/**
 * Exchanges commits with a server. Others may change the repository meanwhile, as a server that does not answer must not
 * keep anybody from saving. What has come is kept when all of it is there.
 */
function exchange<T>(work: (place: ReturnType<typeof here>) => Promise<T>, folder = REPO_DIR): Promise<T> {
  // The cache object serves as the mark of the open repository. If another one is in use
  // afterwards, the throw in the last step replaces the outcome, even that of work which
  // succeeded. The work itself gets an empty cache of its own.
  const {cache} = here();
  return getFs().promises.apart(folder, copy =>
    gitLock
      .rest(() => work({fs: {promises: copy}, dir: REPO_DIR, cache: {}}))
      .finally(() => {
        // The user has opened another project, whose history has nothing to do with this server.
        if (here().cache !== cache) throw givenUp();
      })
  );
}

/** What a server sends is kept only within the limits of what project files bring: it would be read again and again. */
async function receive(
  {fs, dir}: Pick<ReturnType<typeof here>, 'fs' | 'dir'>,
  fetch: () => Promise<unknown>
): Promise<void> {
  const folder = '.git/objects/pack';
  const list = (): Promise<string[]> => fs.promises.listFiles(`${dir}/${folder}`);
  // Noted before the fetch, to tell new pack files from those that were there: only the new ones
  // are read and measured.
  const known = new Set(await list());
  await fetch();
  const received = new Map<string, Uint8Array>();
  for (const name of await list()) {
    if (!known.has(name)) received.set(`${folder}/${name}`, await fs.promises.readFile(`${dir}/${folder}/${name}`));
  }
  // Thrown within the work given to the exchange, so that the exchange itself rejects instead of
  // finishing with these files.
  if (!(await hasSoundSizes(received))) throw new Error('Too large files in a version');
}

async function prepare(vm: VM): Promise<void> {
  if (!vm) throw new Error('VM is required');
  await initRepo({vm});
}

/** A password in the address becomes the token: addresses travel in project files. */
export async function addRemote({vm, name, url}: {vm: VM; name: string; url: string}): Promise<void> {
  await prepare(vm);
  const {password} = splitLogin(url);
  await git.addRemote({...here(), remote: name, url: stripCredentials(url)});
  // Only after git has taken the remote: if the name is in use already, the former token stays.
  if (password) gitTokenHolder.set(password);
}

export async function removeRemote({vm, name}: {vm: VM; name: string}): Promise<void> {
  await prepare(vm);
  // The names come without the folder that was asked for: "main" stands for
  // "refs/remotes/origin/main", so the prefix is put back for deleting.
  const places = await git.listRefs({...here(), filepath: `refs/remotes/${name}`});
  await getFs().promises.atomically(async () => {
    // Branches that follow this remote lose their upstream, or their configuration would go on
    // naming a remote that is gone.
    for (const branch of await git.listBranches(here())) {
      const upstream = await getUpstreamBranch({branch});
      if (upstream?.remote === name) await setUpstreamBranch(branch, null);
    }
    for (const branch of places) await git.deleteRef({...here(), ref: `refs/remotes/${name}/${branch}`});
    await git.deleteRemote({...here(), remote: name});
  });
}

export async function getRemotes(vm: VM): Promise<Remote[]> {
  await prepare(vm);
  return listRemotes();
}

/**
 * Logins are taken out on reading as well, since an address may have come into the configuration
 * by another way than addRemote.
 */
export const listRemotes = async (): Promise<Remote[]> =>
  (await git.listRemotes(here())).map(({remote, url}) => ({name: remote, url: stripCredentials(url)}));

interface FetchOptions {
  remote?: string;
  ref?: string;
  onAuth?: OnAuth;
  onProgress?: OnProgress;
}

/**
 * Without a ref all branches are fetched, with one only that. The flag for tags also decides on
 * pruning: a plain fetch removes remote branches that the server no longer has, while a pull
 * leaves them.
 */
async function fetchFrom({remote = 'origin', ref, onAuth, onProgress}: FetchOptions, withTags: boolean): Promise<void> {
  await exchange(place =>
    receive(place, () =>
      git.fetch({
        ...place,
        ...network,
        remote,
        ref,
        singleBranch: ref !== undefined,
        tags: withTags,
        prune: withTags,
        onAuth,
        onProgress: report('fetch', onProgress)
      })
    )
  );
}

/**
 * Moves only what is known of the remote's branches; local branches and the working tree stay as
 * they are.
 */
export async function fetchRemote(options: FetchOptions = {}): Promise<{status: 'fetched'}> {
  if (!(await repoExists())) throw new Error('Repository not initialized');
  await fetchFrom(options, true);
  return {status: 'fetched'};
}

/** What else git's own push takes, such as `force`, is handed on. */
export interface PushOptions extends Omit<Partial<Parameters<typeof git.push>[0]>, 'onProgress'> {
  vm: VM;
  /**
   * Counts only without a ref; when both are missing, the current branch is pushed.
   */
  branch?: string;
  setUpstream?: boolean;
  onProgress?: OnProgress;
}

/** Rejects when the server refuses. */
export async function push({
  vm,
  remote = 'origin',
  ref,
  branch: named,
  setUpstream = true,
  onProgress,
  ...options
}: PushOptions): Promise<PushResult> {
  await prepare(vm);
  const branch = ref ?? named ?? (await readCurrentBranch());
  if (!branch) throw new Error('No branch to push. Check out a branch first.');
  // Each filled field of the author goes into the repository's configuration, the name as
  // "user.name". Empty ones are passed over, so a value that is already there stays.
  for (const [key, value] of Object.entries(getDefaultAuthor())) {
    if (value) await git.setConfig({...here(), path: `user.${key}`, value});
  }
  // The caller's options are spread first, so they cannot replace the file system, the HTTP
  // client, the empty proxy or the refs. The branch has the same name on both sides.
  const result = await exchange(place =>
    git.push({
      ...options,
      ...place,
      ...network,
      remote,
      ref: branch,
      remoteRef: branch,
      onProgress: report('push', onProgress)
    })
  );
  // Written only once the push has gone through. A failure here is logged and not thrown, because
  // the commits are on the server by then.
  if (setUpstream) {
    await setUpstreamBranch(branch, {remote, branch}).catch(error =>
      guiLog.error('Failed to set upstream tracking:', error)
    );
  }
  return result;
}

/**
 * Null removes both settings, as git deletes an entry whose value is undefined. For "main" at
 * "origin" they become "origin" and "refs/heads/main".
 */
async function setUpstreamBranch(name: string, upstream: Upstream | null): Promise<void> {
  const merge = upstream ? `refs/heads/${upstream.branch}` : undefined;
  await git.setConfig({...here(), path: `branch.${name}.remote`, value: upstream?.remote});
  await git.setConfig({...here(), path: `branch.${name}.merge`, value: merge});
}

export async function getUpstreamBranch({branch}: {branch?: string | null} = {}): Promise<Upstream | null> {
  const name = branch ?? (await readCurrentBranch());
  if (!name || !(await repoExists())) return null;
  // A setting that cannot be read counts as missing, and both are needed for an upstream.
  const read = (key: string): Promise<unknown> =>
    git.getConfig({...here(), path: `branch.${name}.${key}`}).catch(() => null);
  const [remote, merge] = await Promise.all([read('remote'), read('merge')]);
  // Slashes belong to the name: "refs/heads/feature/a" gives "feature/a". A missing value becomes
  // a text such as "null", which does not match.
  const found = /^refs\/heads\/(.+)$/.exec(String(merge));
  return typeof remote === 'string' && remote && found ? {remote, branch: found[1]} : null;
}

export const TrackingState = Object.freeze({
  UP_TO_DATE: 'up-to-date',
  LOCAL_AHEAD: 'local-ahead',
  FAST_FORWARD: 'fast-forward',
  DIVERGED: 'diverged'
} as const);
export type TrackingState = (typeof TrackingState)[keyof typeof TrackingState];

/** How our commit stands to the remote's. */
export async function classifyTracking(
  ours: string | null,
  theirs: string | null,
  isDescendant?: (oid: string, ancestor: string) => Promise<boolean>
): Promise<TrackingState> {
  // Without a commit on either side there is nothing to compare, so pull refuses instead of moving
  // the branch.
  if (!ours || !theirs) return TrackingState.DIVERGED;
  if (ours === theirs) return TrackingState.UP_TO_DATE;
  // If B follows A, ours at B and theirs at A is ahead, and the other way round is a fast-forward.
  // When neither descends from the other, or no function is given to find out, different commits
  // count as diverged.
  if (await isDescendant?.(ours, theirs)) return TrackingState.LOCAL_AHEAD;
  return (await isDescendant?.(theirs, ours)) ? TrackingState.FAST_FORWARD : TrackingState.DIVERGED;
}

export type PullResult = {status: 'up-to-date' | 'ahead'} | {status: 'pulled'; oid: string};

/**
 * Brings the current branch up to the remote's, when that only has commits more. `restore` then loads the project: if it
 * rejects, the branch stays where it was. It gets the running project as text. Without it, that stays until the working
 * tree is applied.
 */
export async function pull(
  {vm, remote = 'origin', ref, ...options}: FetchOptions & {vm: VM},
  restore: (present: FileSystem) => Promise<void> = keepWaiting
): Promise<PullResult> {
  if (!vm) throw new Error('VM is required');
  if (!(await repoExists())) throw new Error('Repository not initialized');
  const branch = ref ?? (await readCurrentBranch());
  if (!branch) throw new Error('No branch checked out to pull into');
  // The ref is not handed on, so this brings all branches of the remote, without tags.
  await fetchFrom({remote, ...options}, false);
  // The repository was open to others during the fetch. Going on after a switch would check out
  // the former branch again over the new one. A ref that the caller named needs no such check.
  if (!ref && (await readCurrentBranch()) !== branch) throw new Error('Another branch was checked out meanwhile');
  const upstream = `${remote}/${branch}`;
  const resolve = (name: string): Promise<string | null> => git.resolveRef({...here(), ref: name}).catch(() => null);
  const theirs = await resolve(`refs/remotes/${upstream}`);
  if (!theirs) {
    throw new Error(
      `No upstream branch ${upstream} on the remote. Push the branch once with "Push" to publish it, then pull will track it.`
    );
  }
  // Our commit is read after the fetch, so one that was saved meanwhile counts in the comparison.
  const state = await classifyTracking(await resolve(`refs/heads/${branch}`), theirs, isDescendant);
  if (state === TrackingState.UP_TO_DATE) return {status: 'up-to-date'};
  if (state === TrackingState.LOCAL_AHEAD) return {status: 'ahead'};
  if (state === TrackingState.DIVERGED) {
    throw new Error(
      'Diverged branches: your local branch and the remote have commits the other side does not. Fast-forward is impossible — merge manually in the Branches view (Merge…) then pull again.'
    );
  }
  // Stands before the atomic step and outside its error handling: a rejection here leaves the
  // branch and the working tree alone and reaches the caller as it is.
  await askToReplaceProject(vm);
  await getFs()
    .promises.atomically(async () => {
      // Order matters: the running project is copied before anything moves, the branch is set
      // before it is checked out, and restoring comes last, when the working tree has the new
      // commit.
      const present = await copyProjectSide();
      // Forced because the branch exists already; git would refuse to write over it otherwise.
      await git.writeRef({...here(), ref: `refs/heads/${branch}`, value: theirs, force: true});
      await checkOut(branch);
      await restore(present);
    })
    .catch(failed('Failed to pull'));
  return {status: 'pulled', oid: theirs};
}

/** Changes whenever a branch of a remote does. */
export async function getRemoteTrackingState(): Promise<string> {
  // What cannot be read is left out instead of rejecting, so a repository without remotes gives an
  // empty text.
  const remotes = await listRemotes().catch(() => []);
  const branches = await Promise.all(
    remotes.map(async ({name: remote}) => {
      const names = await git.listBranches({...here(), remote}).catch(() => []);
      // HEAD only points to one of the other branches, whose own entry shows the change.
      return names.filter(name => name !== 'HEAD').map(name => `${remote}/${name}`);
    })
  );
  const entries = await Promise.all(
    branches.flat().map(async name => {
      const oid = await git.resolveRef({...here(), ref: `refs/remotes/${name}`}).catch(() => null);
      return oid ? [`${name}:${oid}`] : [];
    })
  );
  // Sorted, so that the order in which git lists branches does not look like a change. The parts
  // read like "origin/main:" and the commit, joined by "|".
  return entries.flat().toSorted().join('|');
}

export interface CloneOptions {
  url: string;
  ref?: string;
  onAuth?: OnAuth;
  onProgress?: OnProgress;
}
interface CloneSteps {
  /** Rejects when the clone is of no use, or when the user does not want to lose what is there. */
  check?(folder: string): Promise<void>;
  /** The clone stands in its place. */
  restore?(): Promise<void>;
}

/** Puts a copy of a remote repository in the place of the present one. When any step fails, that stays. */
export async function cloneRepo(
  {url, ref, onAuth, onProgress}: CloneOptions,
  {check, restore}: CloneSteps = {}
): Promise<{fs: {promises: FileSystem}; dir: string}> {
  const address = typeof url === 'string' ? url.trim() : '';
  if (!address) throw new Error('Repository URL is required');
  // A login in the address answers the server in place of the caller's callback, but only if it
  // has a password; a user name alone is dropped.
  const {username, password} = splitLogin(address);
  const {promises} = getFs();
  // A folder beside the present repository, which stays untouched until the finished clone is
  // renamed over it.
  const dir = `${REPO_DIR}-clone`;
  const clone = async (): Promise<void> => {
    // A window that was killed may have left one.
    await promises.rm(dir, {recursive: true, force: true});
    // The exchange covers the root instead of the repository's folder, as the clone lies outside
    // of that.
    await exchange(async place => {
      const copy = {...place, dir, onProgress: report('clone', onProgress)};
      await receive(copy, () =>
        git.clone({
          ...copy,
          ...network,
          url: stripCredentials(address),
          ref,
          singleBranch: false,
          noCheckout: true,
          onAuth: password ? async () => ({username, password}) : onAuth
        })
      );
      // A repository without branches has no commit that HEAD could name, so checking or writing
      // out its files would fail.
      const isEmpty = !(await git.listBranches(copy)).length;
      if (isEmpty) return;
      // Comes before the checkout, which is why the clone itself was told not to write files: a
      // tree beyond the limits is refused before it is unpacked.
      await checkTree('HEAD', copy);
      await git.checkout(copy);
    }, '/');
    // The last chance to refuse while the present repository still stands in its place.
    await check?.(dir);
    await promises.atomically(async () => {
      await promises.rename(dir, REPO_DIR);
      // What was read so far belongs to the repository that has just been replaced, and restoring
      // must not see it.
      forgetRead();
      await forgetProjects(promises);
      if (restore) await restore();
      else expectProject();
    });
  };
  await clone()
    .finally(async () => {
      // Runs after success and failure alike. After a failure, nothing read from the clone may
      // pass for the repository that stayed. After success the folder has been renamed, and
      // forcing makes its removal pass without an error.
      forgetRead();
      await promises.rm(dir, {recursive: true, force: true});
    })
    .catch(failed('Failed to clone'));
  // Reached only when the clone has succeeded, so a mistyped password does not replace the token.
  if (password) gitTokenHolder.set(password);
  return {fs: getFs(), dir: REPO_DIR};
}
