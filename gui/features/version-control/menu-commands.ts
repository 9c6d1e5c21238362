/*
 * Offers commit, push and pull in the File menu, according to one shared snapshot of the
 * repository. A store subscription notices the menu opening and starts a read in the background;
 * the result replaces the snapshot and is then announced, so that entries can change while the
 * menu is open. The entries themselves look only at the snapshot, without waiting. The git store
 * and the actions are imported on demand.
 */
import {CloudDownload, CloudUpload, GitCommitHorizontal} from 'lucide-react';
import {guiLog} from '../../../ui/desktop/gui-log';
import type {Command, Editor} from '../../base/commands/command';
import {announceOffers} from '../../base/commands/offers';
import {loadOrTell} from '../../base/dialogs/not-loaded';
import {mayHaveRepository} from './may-have-repository';

const nothing = {hasChanges: false, remotes: [] as string[]};
/** What the menu offers, as the repository was when the menu last opened. */
let known = nothing;

/** Looks again each time the File menu opens; the entries follow while it is open. */
export function followFileMenu({vm, store}: Editor): () => void {
  let wasOpen = false;
  const read = async (): Promise<typeof nothing> => {
    if (!(await mayHaveRepository())) return nothing;
    const git = await import('./store');
    // Text still being typed has to be written before the refresh, or the changes read below would
    // lack it.
    await git.writeOpenText();
    await git.refreshRepository({vm});
    const {changes, remotes} = git.getState();
    return {hasChanges: changes.length > 0, remotes: remotes.map(({name}) => name)};
  };
  const look = async (): Promise<void> => {
    // A failed read empties the snapshot, so no entry is offered from an earlier opening.
    known = await read().catch(error => {
      guiLog.error('Failed to refresh git state', error);
      return nothing;
    });
    announceOffers();
  };
  return store.subscribe(() => {
    const isOpen = store.getState().scratchGui.menus.fileMenu;
    // The listener runs after every dispatch, also while the menu stays open. Only the step from
    // closed to open starts a read.
    if (isOpen && !wasOpen) void look();
    wasOpen = isOpen;
  });
}

const loadActions = () => loadOrTell(import('./menu-actions'));
/**
 * Two remotes give push and pull two entries apiece; an empty list gives them none.
 */
const eachRemote: Command['each'] = () => known.remotes.map(remote => ({remote}));

export const menuCommands: Command[] = [
  {
    id: 'gitCommit',
    menu: ['file', 6, 1],
    icon: GitCommitHorizontal,
    label: {id: 'vn.menuBar.gitCommit', defaultMessage: 'Commit to Git…'},
    isOffered: () => known.hasChanges,
    run: async editor => (await loadActions())?.commit(editor)
  },
  {
    id: 'gitPush',
    menu: ['file', 6, 2],
    icon: CloudUpload,
    label: {id: 'vn.menuBar.gitPush', defaultMessage: 'Push to {remote}'},
    each: eachRemote,
    run: async (editor, {remote} = {}) => (await loadActions())?.push(editor, remote)
  },
  {
    id: 'gitPull',
    menu: ['file', 6, 3],
    icon: CloudDownload,
    label: {id: 'vn.menuBar.gitPull', defaultMessage: 'Pull from {remote}'},
    each: eachRemote,
    run: async (editor, {remote} = {}) => (await loadActions())?.pull(editor, remote)
  }
];
