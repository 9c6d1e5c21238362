import {base64ToUint8Array} from '../../../../common/base64';
import {plainFileName} from '../../../../common/file-names';

const LONGEST_ADDRESS = 100;
const LONGEST_NAME = 80;
const LONGEST_ENDING = 30;

/** The site stands by itself: a long address could hide it. Names and passwords in it are nobody's business. */
export function splitAddress(url: string): {host: string; address: string} {
  if (!URL.canParse(url)) return {host: '', address: shorten(url)};
  const parsed = new URL(url);
  const {host} = parsed;
  parsed.username = parsed.password = '';
  return {host, address: shorten(parsed.href)};
}

const shorten = (text: string): string =>
  text.length > LONGEST_ADDRESS ? `${text.slice(0, LONGEST_ADDRESS)}...` : text;

/** What a data URL holds, as text; the whole address when it cannot be read. */
export function decodeDataUrl(url: string): string {
  const comma = url.indexOf(',');
  if (comma < 0) return url;
  const payload = url.slice(comma + 1);
  try {
    if (!/;base64$/i.test(url.slice(0, comma))) return decodeURIComponent(payload);
    return new TextDecoder().decode(base64ToUint8Array(payload));
  } catch {
    return url;
  }
}

/** The ending always shows: it tells what the file does when it is opened. */
export function splitFileName(given: string): {base: string; ending: string | null} {
  const name = plainFileName(given);
  const dot = name.lastIndexOf('.');
  if (dot < 0) return {base: name, ending: null};
  const [base, ending] = [name.slice(0, dot), name.slice(dot + 1)];
  return {
    base: base.length > LONGEST_NAME ? `${base.slice(0, LONGEST_NAME)}[...]` : base,
    ending: ending.length > LONGEST_ENDING ? `[...]${ending.slice(-LONGEST_ENDING)}` : ending
  };
}
