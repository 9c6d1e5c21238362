import type {AccountLink, AccountTokens} from '../../common/desktop-bridge';
import {Listeners} from '../../common/listeners';
import {jsonSetting} from '../preferences/setting';
import {hasAccounts} from './service';

/** The user, as the accounts host describes them. */
export interface AccountUser {
  id: string;
  username: string;
  isAdmin: boolean;
}

/**
 * Who is signed in. It stands here, unlike what signs them in, so that the name is known without a connection, and the
 * key store opens for nobody else.
 */
export const signedInUser = jsonSetting<AccountUser | null>('vn:account-user', null, readUser);

export function readUser(record: any): AccountUser | null {
  if (typeof record?.username !== 'string' || !record.username) return null;
  const {id, username, isAdmin} = record;
  return {id: String(id ?? username), username, isAdmin: isAdmin === true};
}

let tokens: AccountTokens = {account: '', session: ''};
let link: AccountLink | null = null;
let connecting: Promise<void> | null = null;
let areKept = true;
const listeners = new Listeners<[before: AccountTokens]>();

/** To be called as the page starts: later it would not be given what signs the user in. */
export const connectTokens = (): Promise<void> => (connecting ??= hasAccounts ? connect() : Promise.resolve());

async function connect(): Promise<void> {
  const given = await window.EditorPreload?.connectAccount(signedInUser.get() !== null, (changed, isKept) => {
    const before = tokens;
    tokens = changed;
    areKept = isKept;
    listeners.tell(before);
  });
  link = given ?? null;
  if (given) ({tokens, isKept: areKept} = given);
}

export const getTokens = (): AccountTokens => tokens;

/** For all pages of the application. */
export function setTokens(changed: Partial<AccountTokens>): void {
  const next = {...tokens, ...changed};
  if (next.account === tokens.account && next.session === tokens.session) return;
  tokens = next;
  void Promise.resolve(link?.keep(next) ?? false)
    .catch(() => false)
    .then(isKept => {
      areKept = isKept;
    });
}

/** False when the user will have to sign in again after the application has ended. */
export const areTokensKept = (): boolean => areKept;

/** The listener hears what other pages change, and gets what held before. */
export const subscribeTokens = listeners.subscribe;
