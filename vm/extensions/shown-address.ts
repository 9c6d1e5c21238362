import {withoutLogin} from '../../common/without-login';

/** For messages: an address may hold the whole script, or a password. */
export function shownAddress(url: string): string {
  const shown = withoutLogin(url);
  return shown.length > 200 ? `${shown.slice(0, 200)}…` : shown;
}
