const LONGEST = 100;
const FORBIDDEN = /[\p{Cc}<>:"/\\|?*]/gu;
/** Names of devices that Windows does not give to files, whatever follows after a dot. */
const RESERVED = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i;

const clean = (text: string): string =>
  text.replace(FORBIDDEN, '_').trim().replace(/[. ]+$/, '').slice(0, LONGEST);

/** A name that every file system takes. */
export function safeDownloadFileName(name: string | null | undefined, fallback: string, extension: string): string {
  const base = clean(name ?? '') || clean(fallback) || 'project';
  return `${RESERVED.test(base) ? '_' : ''}${base}.${extension}`;
}
