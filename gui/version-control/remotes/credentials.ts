import {defineMessages} from 'react-intl';
import {jsonSetting} from '../../../ui/preferences/setting';
import {pageText} from '../../../ui/locales/page-text';
import {showConfirm} from '../../dialogs/simple-dialogs';
import {getDefaultAuthor} from '../history/author';
import {gitTokenHolder} from './git-token';

const messages = defineMessages({
  title: {id: 'vn.git.sendToken.title', defaultMessage: 'Send your access token?'},
  question: {
    id: 'vn.git.sendToken',
    defaultMessage: 'Send your access token to {host}? The server asks you to sign in.'
  },
  yes: {id: 'vn.git.sendToken.yes', defaultMessage: 'Send'},
  no: {id: 'vn.git.sendToken.no', defaultMessage: 'Don’t send'}
});

/** Hosts that the user has let have the token. A project of somebody else brings addresses of its own. */
const hosts = jsonSetting<string[]>('vn:git-token-hosts', [], stored => (Array.isArray(stored) ? stored : []));

async function mayHaveToken(host: string): Promise<boolean> {
  if (hosts.get().includes(host)) return true;
  const answers = {yes: pageText(messages.yes), no: pageText(messages.no)};
  if (!(await showConfirm(pageText(messages.title), pageText(messages.question, {host}), answers))) return false;
  hosts.set([...hosts.get(), host]);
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
  return async url => ((await mayHaveToken(new URL(url).host)) ? {username: name, password} : {cancel: true});
}

/** As the user, with the token that the page holds. */
export const signIn = (): OnAuth | undefined =>
  createGitAuthCallback({token: gitTokenHolder.get(), username: getDefaultAuthor().name});
