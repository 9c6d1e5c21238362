import {useSyncExternalStore} from 'react';
import {Listeners} from '../../common/listeners';
import {logout, refusals} from './accounts-client';
import {hasAccounts} from './service';
import {beginCloudSync, endCloudSync, exchangePreferences, sendLocalChanges} from './settings-cloud-sync';
import {fetchTalvoUser, talvoLogin} from './talvo-client';
import {connectTokens, getTokens, setTokens, signedInUser, subscribeTokens, type AccountUser} from './tokens';

export interface AccountState {
  status: 'idle' | 'restoring' | 'logging-in' | 'ready';
  user: AccountUser | null;
  /** Why the user may not come in any more. */
  banMessage: string | null;
}

let state: AccountState = {status: 'idle', user: hasAccounts ? signedInUser.get() : null, banMessage: null};
/** What the state's user has signed in with; empty for one who is only remembered. */
let account = '';
const listeners = new Listeners<[state: AccountState]>();

export const getAccountState = (): AccountState => state;

export const subscribeAccountState = listeners.subscribe;

/** The account, as it is now. */
export const useAccount = (): AccountState => useSyncExternalStore(subscribeAccountState, getAccountState);

function setLoginState(patch: Partial<AccountState>): void {
  state = {...state, ...patch};
  listeners.tell(state);
}

function enter(user: AccountUser): AccountUser {
  const isNew = account !== getTokens().account;
  beginCloudSync(user.id);
  ({account} = getTokens());
  signedInUser.set(user);
  setLoginState({status: 'ready', user, banMessage: null});
  if (isNew) exchangePreferences();
  return user;
}

/** Who has not signed out may come back, as after a login has expired: the user's settings stay. */
function leave(banMessage: string | null = null): void {
  account = '';
  setTokens({account: '', session: ''});
  signedInUser.reset();
  setLoginState({status: 'idle', user: null, banMessage});
}

let restoring: Promise<AccountUser | null> | null = null;

/** Finds out who is signed in. */
export function restoreAccountSession(): Promise<AccountUser | null> {
  return (restoring ??= restore().finally(() => {
    restoring = null;
  }));
}

async function restore(): Promise<AccountUser | null> {
  setLoginState({status: 'restoring'});
  await connectTokens();
  const asked = getTokens().account;
  const user = await fetchTalvoUser();
  if (getTokens().account !== asked) return restore();
  if (user) return enter(user);
  leave(state.banMessage);
  return null;
}

export async function loginAccount(): Promise<AccountUser> {
  const {user} = state;
  setLoginState({status: 'logging-in', banMessage: null});
  try {
    return enter(await talvoLogin());
  } catch (error) {
    setLoginState({status: user ? 'ready' : 'idle', user});
    throw error;
  }
}

/** Nothing of the user stays behind. */
function leaveForGood(banMessage?: string): void {
  endCloudSync();
  leave(banMessage);
}

export function logoutAccount(): void {
  void logout().catch(() => {});
  leaveForGood();
}

/** To be called once in each page, as it starts. */
export function startAccount(): void {
  if (!hasAccounts) return;
  refusals.onValidatorFailure = () => leave();
  refusals.onBanned = message => leaveForGood(message || 'This account is banned from Ovelt.');
  subscribeTokens(() => {
    const tokens = getTokens();
    if (!tokens.account) {
      if (state.user) leave();
    }
    // Without a session the other page is still signing in.
    else if (tokens.session && tokens.account !== account) void restoreAccountSession();
  });
  sendLocalChanges();
  void restoreAccountSession();
}
