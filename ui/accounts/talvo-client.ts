import {addresses} from '../desktop/brand';
import {loginWithTalvoToken, request} from './accounts-client';
import {hasAccounts} from './service';
import {connectTokens, getTokens, readUser, setTokens, signedInUser, type AccountUser} from './tokens';

/** How often the service is asked for news. */
const NEWS_EVERY = 60_000;
const LOOK_EVERY = 250;

/** A failure that the user has caused, and need not be told. */
const cancelled = (): Error => Object.assign(new Error('The login window was closed'), {code: 'aborted'});

let loginWindow: Window | null = null;

/** Signs in through the service's own page, in a window that only hands over what it has got there. */
export async function talvoLogin(): Promise<AccountUser> {
  if (!hasAccounts) throw new Error('登录已禁用');
  const account = await askForAccount();
  setTokens({account, session: ''});
  try {
    await loginWithTalvoToken(account);
    const user = readUser(await request('/me', {cache: false, account}));
    if (!user) throw new Error('Ovelt Accounts did not say who has signed in');
    return user;
  } catch (error) {
    if (getTokens().account === account) setTokens({account: '', session: ''});
    throw error;
  }
}

function askForAccount(): Promise<string> {
  const opened = window.open(`${addresses.accountsLogin}/`, '_blank', 'popup,width=520,height=700');
  if (!opened) return Promise.reject(new Error('The login window could not be opened'));
  loginWindow = opened;
  return new Promise<string>((resolve, reject) => {
    let wasClosed = false;
    const timer = setInterval(() => {
      // What the page has sent before it closed itself arrives first.
      if (wasClosed) end(() => reject(cancelled()));
      wasClosed = opened.closed;
    }, LOOK_EVERY);
    const hear = ({source, origin, data}: MessageEvent): void => {
      if (source !== opened || origin !== addresses.accountsLogin) return;
      if (typeof data?.token === 'string' && data.token) end(() => resolve(data.token));
    };
    const end = (settle: () => void): void => {
      clearInterval(timer);
      window.removeEventListener('message', hear);
      loginWindow = null;
      opened.close();
      settle();
    };
    window.addEventListener('message', hear);
  });
}

export const cancelTalvoLogin = (): void => loginWindow?.close();

/** Null when the account may not come in any more. Without a connection it is who it was. */
export async function fetchTalvoUser(): Promise<AccountUser | null> {
  const {account} = getTokens();
  if (!account) return null;
  try {
    return readUser(await request('/me', {cache: false, account}));
  } catch (error) {
    // A refused account has lost its tokens. Anything else may pass.
    return getTokens().account === account ? signedInUser.get() : null;
  }
}

/** Something that the service tells the user. */
export interface TalvoNotification {
  id: string;
  read?: boolean;
  type?: string;
  [field: string]: unknown;
}
type Listener = (notification: TalvoNotification) => void;
const pushed = new Set<Listener>();
const removed = new Set<Listener>();
let known: {account: string; notifications: Map<string, TalvoNotification>} | null = null;
let polling: ReturnType<typeof setInterval> | undefined;

export async function fetchTalvoNotifications(): Promise<TalvoNotification[]> {
  await connectTokens();
  const {account} = getTokens();
  if (!account) return [];
  const answer = await request('/notifications', {cache: false, account});
  const list = Array.isArray(answer) ? answer : answer.notifications;
  return Array.isArray(list) ? list.filter(one => one && typeof one === 'object') : [];
}

export const markTalvoNotificationsRead = (): Promise<unknown> => request('/notifications/read', {method: 'POST'});

export const subscribeTalvoNotifications = (listener: Listener): (() => void) => listen(pushed, listener);
export const subscribeTalvoNotificationRemovals = (listener: Listener): (() => void) => listen(removed, listener);

function listen(listeners: Set<Listener>, listener: Listener): () => void {
  listeners.add(listener);
  if (!polling) {
    void lookForNews();
    polling = setInterval(() => void lookForNews(), NEWS_EVERY);
  }
  return () => {
    listeners.delete(listener);
    if (pushed.size + removed.size > 0) return;
    clearInterval(polling);
    polling = undefined;
    known = null;
  };
}

/** The service does not call: what has come or gone since the last look counts as told. */
async function lookForNews(): Promise<void> {
  await connectTokens();
  const {account} = getTokens();
  if (!account || document.visibilityState === 'hidden') return;
  const found = await fetchTalvoNotifications().catch(() => null);
  if (!found || getTokens().account !== account || !polling) return;
  const notifications = new Map(found.map(one => [String(one.id), one]));
  const before = known?.account === account ? known.notifications : notifications;
  known = {account, notifications};
  // The newest stand first, and are told last.
  for (const [id, one] of [...notifications].toReversed()) if (!before.has(id)) tell(pushed, one);
  for (const [id, one] of before) if (!notifications.has(id)) tell(removed, one);
}

function tell(listeners: Set<Listener>, notification: TalvoNotification): void {
  for (const listener of [...listeners]) listener(notification);
}

/** Of a user's picture; empty when the service has no place for them. */
export const talvoAvatarUrl = (handle: unknown, folder = ''): string =>
  addresses.accountAvatars &&
  `${addresses.accountAvatars}/${folder}${encodeURIComponent(String(handle).toLowerCase())}`;

/** Of what a user has put over the picture. Not everybody has. */
export const talvoOverlayUrl = (handle: unknown): string => talvoAvatarUrl(handle, '.overlay/');

export const avatarUrlForUser = (user: {handle?: unknown} | null | undefined): string | null =>
  typeof user?.handle === 'string' && user.handle ? talvoAvatarUrl(user.handle) || null : null;
