/*
 * Turns the name of a running version-control operation into the message to show meanwhile. The
 * name is looked up in one table of react-intl descriptors, and a descriptor comes back rather
 * than a finished string, so translating is left to the caller. No name at all and a name without
 * an entry lead to two different fallbacks.
 */
import type {MessageDescriptor} from 'react-intl';

/**
 * Keys are matched exactly, and as the table is typed by plain strings the compiler won't notice a
 * misspelt one: the text then silently becomes the general fallback. The last two entries share
 * one id, so their default texts must stay equal.
 */
const texts: Record<string, MessageDescriptor> = {
  init: {id: 'vn.git.busy.initializing', defaultMessage: 'Initializing repository…'},
  clone: {id: 'vn.git.busy.cloning', defaultMessage: 'Cloning…'},
  commit: {id: 'vn.git.busy.committing', defaultMessage: 'Committing…'},
  'undo-commit': {id: 'vn.git.busy.undoing', defaultMessage: 'Undoing commit…'},
  'create-branch': {id: 'vn.git.busy.creatingBranch', defaultMessage: 'Creating branch…'},
  checkout: {id: 'vn.git.busy.checkingOut', defaultMessage: 'Checking out branch…'},
  'checkout-commit': {id: 'vn.git.busy.restoring', defaultMessage: 'Restoring commit…'},
  'delete-repo': {id: 'vn.git.busy.deletingRepo', defaultMessage: 'Deleting repository…'},
  'delete-branch': {id: 'vn.git.busy.deletingBranch', defaultMessage: 'Deleting branch…'},
  'add-remote': {id: 'vn.git.busy.addingRemote', defaultMessage: 'Adding remote…'},
  'remove-remote': {id: 'vn.git.busy.removingRemote', defaultMessage: 'Removing remote…'},
  pull: {id: 'vn.git.busy.pulling', defaultMessage: 'Pulling…'},
  fetch: {id: 'vn.git.busy.fetching', defaultMessage: 'Fetching from the remote…'},
  'download-commit': {id: 'vn.git.busy.preparingDownload', defaultMessage: 'Preparing download…'},
  'readme-write': {id: 'vn.git.busy.savingReadme', defaultMessage: 'Saving README…'},
  'merge-preview': {id: 'vn.git.busy.analyzingMerge', defaultMessage: 'Analyzing merge…'},
  'merge-start': {id: 'vn.git.busy.preparingMerge', defaultMessage: 'Preparing merge…'},
  merge: {id: 'vn.git.busy.merging', defaultMessage: 'Merging…'},
  'merge-complete': {id: 'vn.git.busy.merging', defaultMessage: 'Merging…'}
};
/**
 * Stands in for a named operation without an entry above: 'push' is not in the table, so
 * busyText('push') gives this.
 */
const working: MessageDescriptor = {id: 'vn.git.working', defaultMessage: 'Working…'};
const refreshing: MessageDescriptor = {id: 'vn.git.busy.refreshing', defaultMessage: 'Refreshing…'};

/** What runs, for operations that say nothing themselves yet. Without one, the repository is being looked for. */
export const busyText = (operation?: string): MessageDescriptor =>
  operation === undefined ? refreshing : (texts[operation] ?? working);
