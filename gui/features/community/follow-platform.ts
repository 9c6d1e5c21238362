/*
 * Keeps the editor's record of the current project in step with the platform. The project is
 * fetched again at the start, after each load, when a user signs in and when the file menu opens.
 * Each change of the current project also copies its id to the VM and announces the offers anew.
 * The returned function ends all the subscriptions.
 */
import type {Stop} from '../../../common/event-emitter';
import {ApiError} from '../../../ui/accounts/accounts-client';
import {getAccountState, subscribeAccountState} from '../../../ui/accounts/account-session';
import {hasAccounts} from '../../../ui/accounts/service';
import type {Editor} from '../../base/commands/command';
import {announceOffers} from '../../base/commands/offers';
import {clearOneShotParams} from '../../opening-and-saving/address-sources';
import {
  getCurrentProject,
  getCurrentProjectId,
  setCurrentProject,
  subscribeCurrentProject
} from '../../opening-and-saving/current-project';
import {removeEmptyProjects} from './new-projects';
import {platformApi} from './platform-api';

/** Keeps what the editor knows of the platform's project true. */
export function followPlatform({vm, store}: Editor): Stop {
  if (!hasAccounts) return () => {};
  const note = (): void => {
    vm.home = getCurrentProjectId() ?? '';
    announceOffers();
  };
  note();

  let user = getAccountState().user?.id;
  let isSignedIn = user !== undefined;
  const ends = [
    subscribeCurrentProject(note),
    vm.listen('PROJECT_LOADED', () => {
      // Who fetches a project, or restores one, says itself where it belongs.
      if (['file', 'collaboration'].includes(vm.lastLoad.cause)) setCurrentProject(null);
      void refresh();
    }),
    // Nothing of one user stays for the next.
    subscribeAccountState(state => {
      if (state.user && state.status === 'ready') void removeEmptyProjects(state.user.id);
      const wasSignedIn = isSignedIn;
      isSignedIn = state.user !== null;
      // `user` outlives signing out: the same user coming back only causes a refresh, while
      // another one first loses the current project and the one-shot parameters.
      if (!state.user || (wasSignedIn && state.user.id === user)) return;
      if (user !== undefined && user !== state.user.id && getCurrentProject()) {
        setCurrentProject(null);
        clearOneShotParams();
      }
      user = state.user.id;
      void refresh();
    })
  ];
  let wasOpen = false;
  ends.push(
    store.subscribe(() => {
      const isOpen = store.getState().scratchGui.menus.fileMenu;
      // Only the step from closed to open counts, as the store reports other changes too.
      if (isOpen && !wasOpen) void refresh();
      wasOpen = isOpen;
    })
  );
  void refresh();
  return () => {
    for (const end of ends) end();
  };
}

/** Others may have renamed, shared or deleted it, here or on the platform's own pages. */
async function refresh(): Promise<void> {
  const id = getCurrentProjectId();
  if (!id) return;
  // Another project may have become current during the request; its record must not be overwritten
  // by this answer.
  const isCurrent = (): boolean => getCurrentProjectId() === id;
  try {
    const {project} = await platformApi.getProject(id);
    if (isCurrent()) setCurrentProject(project);
  } catch (error) {
    // Only a 404 means that the project is gone. After other failures, such as a lost connection,
    // the known record stays.
    if (error instanceof ApiError && error.status === 404 && isCurrent()) setCurrentProject(null);
  }
}
