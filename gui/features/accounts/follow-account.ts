/*
 * Carries the state of the account session into one editor: into its store, the author stamped on
 * saved projects, the display name and the notification events of the window. followAccount
 * compares session and store at every change and sets the user up anew only when the id or the
 * name differs. signIn starts a login and reports its failure, while the user it brings reaches
 * the store through followAccount.
 */
import type {Stop} from '../../../common/event-emitter';
import {setMetaAuthor} from '../../../serialization/sb3/meta-stamp';
import {getAccountState, loginAccount, startAccount, subscribeAccountState} from '../../../ui/accounts/account-session';
import {usernameOverride} from '../../../ui/accounts/settings-cloud-sync';
import {
  avatarUrlForUser,
  subscribeTalvoNotificationRemovals,
  subscribeTalvoNotifications,
  type TalvoNotification
} from '../../../ui/accounts/talvo-client';
import type {AccountUser} from '../../../ui/accounts/tokens';
import {NotificationSystem} from '../../../ui/notices/notification-system';
import type {Editor} from '../../base/commands/command';
import {closeModal} from '../../base/reducers/modals';
import {
  clearTalvo,
  setTalvoError,
  setTalvoStatus,
  setTalvoUser,
  setTalvoUsernameOverride
} from '../../base/reducers/talvo';
import {setIdentitySources} from './identity';

/** Binds the account to the editor: its name, the author of saved projects, and the news. */
export function followAccount({store}: Editor): Stop {
  const {dispatch, getState} = store;
  let stopNews: Stop | null = null;
  // The ban text now on screen. Comparing with it keeps follow from putting up the same notice at
  // every change of the account.
  let shownBan: string | null = null;
  let notice = '';

  const follow = (): void => {
    const {status, user, banMessage} = getAccountState();
    const {id, username} = getState().scratchGui.talvo;
    // A new name under the same id counts as well, since the avatar's address and the display name
    // are made from the name.
    if (user && (user.id !== id || user.username !== username)) {
      // Without this, a switch straight from one user to another would leave two forwardings, and
      // news would be told twice.
      stopNews?.();
      dispatch(setTalvoUser({...user, avatarUrl: avatarUrlForUser({handle: user.username})}));
      dispatch(setTalvoUsernameOverride(usernameOverride.get() ?? ''));
      setMetaAuthor(user);
      setIdentitySources({talvo: user.username});
      stopNews = forwardNews();
    } else if (!user && username) {
      stopNews?.();
      stopNews = null;
      dispatch(clearTalvo());
      setMetaAuthor(null);
      setIdentitySources({talvo: ''});
    }
    // An error in the store outlasts an idle session, so an idle status does not wipe it; any
    // other status, such as that of a new login, replaces it.
    if (getState().scratchGui.talvo.status !== 'error' || status !== 'idle') dispatch(setTalvoStatus(status));
    if (banMessage === shownBan) return;
    // It is not meant for whoever signs in next.
    NotificationSystem.dismiss(notice);
    notice = banMessage ? NotificationSystem.error(banMessage, 0) : '';
    shownBan = banMessage;
  };

  const ends = [
    subscribeAccountState(follow),
    usernameOverride.subscribe(name => dispatch(setTalvoUsernameOverride(name ?? '')))
  ];
  // The order counts: subscribe, take over the state that is already there, then start the
  // session, so that a change made by startAccount finds its listener.
  follow();
  startAccount();
  // stopNews is not among the ends because it changes with the user; the one that is current at
  // the end has to be called.
  return () => {
    for (const end of ends) end();
    stopNews?.();
  };
}

/** What the bell and the list of notifications listen to. */
function forwardNews(): Stop {
  const tell = (name: string, detail: TalvoNotification): unknown =>
    window.dispatchEvent(new CustomEvent(name, {detail}));
  // Only read === true holds one back; one without that field is told as new.
  const ends = [
    subscribeTalvoNotifications(one => one.read !== true && tell('vn:notifications-push', one)),
    subscribeTalvoNotificationRemovals(one => tell('vn:notifications-removed', one))
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** Null when the user has thought better of it. */
export async function signIn({dispatch}: Editor['store']): Promise<AccountUser | null> {
  try {
    const user = await loginAccount();
    dispatch(closeModal('talvoLoginModal'));
    return user;
  } catch (error) {
    // Giving up is no failure: the store gets no error and the caller no exception.
    if ((error as {code?: string}).code === 'aborted') return null;
    dispatch(setTalvoError((error as Error).message));
    throw error;
  }
}
