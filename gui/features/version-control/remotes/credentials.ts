import {defineMessages} from 'react-intl';
import {mayShareLogin} from '../../../../common/login-origin';
import {jsonSetting} from '../../../../ui/preferences/setting';
import {pageText} from '../../../../ui/locales/page-text';
import {showConfirm} from '../../../base/dialogs/simple-dialogs';
import {getDefaultAuthor} from '../history/author';
import {presentAddress} from './remote-address';
import {gitTokenHolder} from './git-token';

const messages = defineMessages({
  title: {id: 'vn.git.sendToken.title', defaultMessage: 'Send your access token?'},
  question: {
    id: 'vn.git.sendToken',
    defaultMessage: 'Send your access token to {address}? The server asks you to sign in.'
  },
  yes: {id: 'vn.git.sendToken.yes', defaultMessage: 'Send'},
  no: {id: 'vn.git.sendToken.no', defaultMessage: 'Don’t send'}
});

/** Servers that the user has let have the token, as "https://host:port". A project of somebody else brings its own. */
const servers = jsonSetting<string[]>('vn:git-token-hosts', [], stored => (Array.isArray(stored) ? stored : []));

/** Asks unless the server of this address has it already. */
export async function mayHaveToken(address: string): Promise<boolean> {
  const {origin} = new URL(address);
  // Earlier versions kept hosts only: whoever listened on the way to one could ask for the token.
  if (servers.get().some(known => URL.canParse(known) && mayShareLogin(known, origin))) return true;
  const answers = {yes: pageText(messages.yes), no: pageText(messages.no)};
  if (!(await showConfirm(pageText(messages.title), pageText(messages.question, {address: origin}), answers)))
    return false;
  servers.set([...servers.get(), origin]);
  return true;
}

export interface Login {
  username: string;
  password: string;
}
/** Git calls it when a server asks for a login. With `cancel` it gives up. */
export type OnAuth = (url: string) => Promise<Login | {cancel: true}>;

/** Undefined without a token: then nobody is signed in. */
export function createGitAuthCallback({token, username}: {token?: string; username?: string}): OnAuth | undefined {
  const password = String(token ?? '').trim();
  if (!password) return undefined;
  const name = String(username ?? '').trim() || 'x-access-token';
  return async url => ((await mayHaveToken(presentAddress(url))) ? {username: name, password} : {cancel: true});
}

/** As the user, with the token that the page holds. */
export const signIn = (): OnAuth | undefined =>
  createGitAuthCallback({token: gitTokenHolder.get(), username: getDefaultAuthor().name});
