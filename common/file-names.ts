const LONGEST = 100;
/** File systems count bytes, of which a Chinese character takes three. */
const MOST_BYTES = 200;
const FORBIDDEN = /[\p{Cc}<>:"/\\|?*]/gu;
/** Names of devices that Windows does not give to files, whatever follows after a dot. */
const RESERVED = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i;

/** A name that every file system takes. `filler` stands for each character that some do not. */
export function safeDownloadFileName(
  name: string | null | undefined,
  fallback: string,
  extension: string,
  filler = '_'
): string {
  const base = clean(name ?? '', filler) || clean(fallback, filler) || 'project';
  return `${RESERVED.test(base) ? '_' : ''}${base}.${extension}`;
}

/** A file's name as it reads: control characters in it turn "gpj.scr" around, so that it seems to be a picture. */
export const plainFileName = (name: string): string =>
  name.replace(/[\p{Cc}\p{Surrogate}\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/gu, '');

function clean(text: string, filler: string): string {
  const letters = [
    ...text
      .replace(FORBIDDEN, filler)
      .trim()
      .replace(/[. ]+$/, '')
  ].slice(0, LONGEST);
  while (new TextEncoder().encode(letters.join('')).length > MOST_BYTES) letters.pop();
  return letters.join('');
}
