import {SOURCE_ENDING} from '../source-tree';

/**
 * Projects know no files. A script from another source file than the main one carries that file's name in the id of its
 * first block and in a small comment beside it, and so comes back to its file when the project becomes text again.
 */
const ID_START = 'plinken_h';
const ID_END = '_plinken_';
/** Begins with an invisible separator, so that nobody writes such a comment by hand. */
const COMMENT_START = '\u2063plinken:file:';
const MAIN = 'main';

/** The file's path without its ending, in parts that lead nowhere else; null when it has no such form. */
export function normalizeTagPath(path: string | null | undefined): string | null {
  const text = (path ?? '')
    .replaceAll('\\', '/')
    .replace(new RegExp(`\\${SOURCE_ENDING}$`, 'i'), '')
    .replace(/^\/+|\/+$/g, '');
  const parts = text.split('/').filter(part => part !== '');
  if (!parts.length || /^[A-Za-z]:\//.test(text) || parts.some(part => part.startsWith('.'))) return null;
  return parts.join('/');
}

/** Every character as four digits. */
function digitsOf(path: string | null | undefined): string | null {
  const normal = normalizeTagPath(path);
  if (normal === null || normal === MAIN) return null;
  return Array.from({length: normal.length}, (_, i) => normal.charCodeAt(i).toString(16).padStart(4, '0')).join('');
}

function pathOf(digits: string | undefined): string | null {
  if (!digits || digits.length % 4) return null;
  return normalizeTagPath(digits.replace(/.{4}/g, code => String.fromCharCode(parseInt(code, 16))));
}

export function tagIdPrefix(path: string | null | undefined): string | null {
  const digits = digitsOf(path);
  return digits && `${ID_START}${digits}${ID_END}`;
}
export function tagCommentText(path: string | null | undefined): string | null {
  const digits = digitsOf(path);
  return digits && `${COMMENT_START}${digits}`;
}

const TAGGED_ID = new RegExp(`^${ID_START}([0-9a-fA-F]+)${ID_END}`);
const TAG_COMMENT = new RegExp(`^${COMMENT_START}([0-9a-fA-F]+)$`);
export const tagPathFromBlockId = (id: string): string | null => pathOf(TAGGED_ID.exec(id)?.[1]);
export const tagPathFromComment = (text: string): string | null => pathOf(TAG_COMMENT.exec(text)?.[1]);

/** The id as it may stand behind the prefix. */
export function tagSafeId(id: string | null | undefined): string {
  return id ? id.replace(/[^A-Za-z0-9_-]/g, '_') : 'top';
}
