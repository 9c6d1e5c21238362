import {withoutLogin} from '../common/without-login';

/** An address as logs and messages may show it: queries carry tokens and names, data addresses whole files. */
export function shownAddress(url: string): string {
  if (/^data:/i.test(url)) return `data:${url.slice(5).split(/[;,]/, 1)[0]}`;
  return withoutLogin(url).split(/[?#]/, 1)[0];
}
