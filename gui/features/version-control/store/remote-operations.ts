/*
 * Lets the user add, remove, fetch, push and pull remotes as operations that take their turn and
 * report progress and failure through the store. Each first does its work in the remotes module
 * and then reloads the parts of the store that this can have altered. If the work throws, the
 * reloading after it is skipped, except in a pull, which reloads on failure too.
 */
import type {MessageDescriptor} from 'react-intl';
import {pageText} from '../../../../ui/locales/page-text';
import type {VM} from '../../../../vm/virtual-machine';
import type {OnAuth} from '../remotes/credentials';
import * as remotes from '../remotes/remotes';
import {restoreProjectFromCurrentRef} from '../history/restore';
import {getState} from './git-store';
import {loadHistory, loadRemotes, loadRepository, loadTracking} from './loaders';
import {runGitOperation} from './run-operation';

export const addRemoteEntry = (options: {vm: VM; name: string; url: string}): Promise<void> =>
  runGitOperation(
    'add-remote',
    async () => {
      await remotes.addRemote(options);
      await loadRemotes();
    },
    'NETWORK'
  );

export const removeRemoteEntry = (options: {vm: VM; name: string}): Promise<void> =>
  runGitOperation('remove-remote', async () => {
    await remotes.removeRemote(options);
    await loadRemotes();
    // The upstream may have been on the remote that is now gone.
    await loadTracking();
  });

interface RemoteOptions {
  remote?: string;
  onAuth?: OnAuth;
}

export const fetchRemote = (options: RemoteOptions = {}): Promise<{status: 'fetched'}> =>
  runGitOperation(
    'fetch',
    async onProgress => {
      const result = await remotes.fetchRemote({...options, onProgress});
      // A fetch moves the remote's branches but not the user's own, so the counts and the graph
      // are reloaded and the changes are not.
      await loadTracking();
      await loadHistory();
      return result;
    },
    'NETWORK'
  );

export interface PushBranchOptions extends RemoteOptions {
  vm: VM;
  branch?: string;
  setUpstream?: boolean;
}

const pushing: MessageDescriptor = {id: 'vn.git.busy.pushing', defaultMessage: 'Pushing {branch} to {remote}…'};

/** Rejects when the server refuses. */
export const pushBranch = (options: PushBranchOptions): Promise<void> =>
  runGitOperation(
    'push',
    async onProgress => {
      // These defaults serve the message only. `remotes.push` gets the options as they came.
      const {branch = getState().repo.branch, remote = 'origin'} = options;
      onProgress({phase: 'push', message: pageText(pushing, {branch, remote})});
      await remotes.push({...options, onProgress});
      await loadTracking();
      await loadHistory();
    },
    'NON_FAST_FORWARD'
  );

export interface PullBranchOptions extends RemoteOptions {
  vm: VM;
  /** Of the project that is replaced. */
  restorePointLabel?: string;
}
export interface PullOutcome {
  kind: 'fast-forwarded' | 'ahead' | 'up-to-date';
  /** The new head. */
  oid: string | null;
}

export const pullBranch = ({
  vm,
  restorePointLabel = 'Before git pull',
  ...options
}: PullBranchOptions): Promise<PullOutcome> =>
  runGitOperation(
    'pull',
    async onProgress => {
      const result = await remotes
        .pull({vm, ...options, onProgress}, present =>
          restoreProjectFromCurrentRef(vm, {present, isOwn: false, label: restorePointLabel})
        )
        .catch(async error => {
          // What has come is there, and the user is about to merge it.
          await Promise.all([loadTracking(), loadHistory()]).catch(() => {});
          // The first error goes on to the caller even if the reloading fails, as that failure is
          // swallowed above.
          throw error;
        });
      // This covers tracking as well, so only the history remains to be loaded.
      await loadRepository({vm});
      await loadHistory();
      // Only a pull that moved the branch has a new oid; "ahead" and "up-to-date" pass through
      // with null.
      return result.status === 'pulled' ? {kind: 'fast-forwarded', oid: result.oid} : {kind: result.status, oid: null};
    },
    'DIVERGED'
  );
