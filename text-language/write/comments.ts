import {readCommentText} from '../../serialization/sb3/comment-text';
import type {CommentEntry, TargetEntry} from '../../serialization/sb3/format';
import {tagPathFromComment} from './file-tags';
import type {BlockLinks} from './links';
import {numberText, quote} from './names';

export interface TargetComments {
  /** By the statement that they are written at. */
  ofBlocks: Map<string, CommentEntry>;
  /** Those of the workspace. */
  free: CommentEntry[];
  /** Source files of scripts, by the first block. */
  files: Map<string, string>;
}

/** Sorts a target's comments. Those of reporters belong to the statement that holds the reporter. */
export function collectComments({comments}: TargetEntry, links: BlockLinks): TargetComments {
  const result: TargetComments = {ofBlocks: new Map(), free: [], files: new Map()};
  for (const comment of Object.values(comments ?? {})) {
    if (typeof comment !== 'object' || comment === null) continue;
    const owner = comment.blockId ? links.statementOf(comment.blockId) : null;
    const file = tagPathFromComment(comment.text ?? '');
    if (file !== null && owner) result.files.set(owner, file);
    // A block has room for one comment; another one lies free beside it.
    else if (owner && !result.ofBlocks.has(owner)) result.ofBlocks.set(owner, comment);
    else result.free.push(comment);
  }
  return result;
}

/** Whether `// text` says all of it: it has no place and the usual size. */
export function isSimple(comment: CommentEntry): boolean {
  const {x, y, width, height, minimized} = comment;
  const text = readCommentText(comment);
  return !x && !y && width === 200 && height === 200 && !minimized && text === text.trim() && !/[\n\r]/.test(text);
}

export const lineComment = (comment: CommentEntry): string => `// ${readCommentText(comment)}`.trimEnd();

export function commentLine(comment: CommentEntry): string {
  const {x, y, width = 200, height = 200, minimized} = comment;
  const place = x || y ? ` at ${numberText(x)},${numberText(y)}` : '';
  const size = ` size ${numberText(width)}x${numberText(height)}`;
  return `comment ${quote(readCommentText(comment))}${place}${size}${minimized ? ' minimized' : ''};`;
}

/** A statement with its comment: a simple one stands above it, any other below. */
export function stepText(comment: CommentEntry | undefined, text: string, indent: string): string {
  if (!comment) return `${indent}${text}\n`;
  if (isSimple(comment)) return `${indent}${lineComment(comment)}\n${indent}${text}\n`;
  return `${indent}${text}\n${indent}${commentLine(comment)}\n`;
}
