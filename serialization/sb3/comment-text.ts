import type {CommentEntry} from './format';

type StoredText = Pick<CommentEntry, 'text' | 'extraText'>;

/** Other programs refuse projects with longer comments. */
export const COMMENT_TEXT_LENGTH = 8000;

/** What is too long stands apart. */
export function storeCommentText(text: string): StoredText {
  return {
    text: text.slice(0, COMMENT_TEXT_LENGTH),
    ...(text.length > COMMENT_TEXT_LENGTH && {extraText: text.slice(COMMENT_TEXT_LENGTH)})
  };
}

export function readCommentText({text, extraText}: StoredText): string {
  return String(text ?? '') + (typeof extraText === 'string' ? extraText : '');
}
