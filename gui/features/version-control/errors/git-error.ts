import {errorText} from '../../../../common/error-text';
import {pageText} from '../../../../ui/locales/page-text';
import {findFailure} from './failures';

const codes = [
  'NOT_INITIALIZED',
  'NO_CHANGES',
  'SNAPSHOT_MISSING',
  'NO_BRANCH',
  'NO_UPSTREAM',
  'DIVERGED',
  'NON_FAST_FORWARD',
  'AUTH',
  'FORBIDDEN',
  'NOT_FOUND',
  'NETWORK',
  'INVALID_NAME',
  'NOT_PLINKEN',
  'DETACHED_HEAD',
  'NO_PREVIOUS_COMMIT',
  'ABORTED',
  'UNKNOWN'
] as const;
export type GitErrorCode = (typeof codes)[number];
export const GitErrorCode = Object.freeze(
  Object.fromEntries(codes.map(code => [code, code])) as {[C in GitErrorCode]: C}
);

/** A failure of version control. `code` tells what can be done about it. */
export class GitError extends Error {
  override readonly name = 'GitError';
  readonly code: GitErrorCode;
  /** The message as it was first thrown. */
  readonly raw: string;
  readonly hint: string;

  constructor(
    code: GitErrorCode = 'UNKNOWN',
    message = '',
    {raw = message, hint = '', ...options}: {raw?: string; hint?: string; cause?: unknown} = {}
  ) {
    super(message, options);
    this.code = code;
    this.raw = raw;
    this.hint = hint;
  }
}

/** `fallback` is the code for a message that says nothing known. */
export function toGitError(error: unknown, fallback: GitErrorCode = 'UNKNOWN'): GitError {
  if (error instanceof GitError) return error;
  const message = (error as Error | null)?.message || errorText(error);
  const isGivenUp = (error as Error | null)?.name === 'AbortError' || message === 'The operation was canceled.';
  const code = isGivenUp ? 'ABORTED' : (findFailure(message)?.code ?? fallback);
  return new GitError(code, message, {cause: error});
}

/** What the user is told, in the editor's language. A message that says nothing known gives `fallback`. */
export function localizeGitError(message: unknown, fallback = typeof message === 'string' ? message : ''): string {
  const failure = typeof message === 'string' ? findFailure(message) : undefined;
  if (!failure?.text) return fallback;
  const detail = failure.hasDetail && (message as string).split(':').slice(1).join(':').trim();
  if (!detail) return pageText(failure.text);
  // The reason can be one that we have better words for.
  return pageText(withReason, {what: pageText(failure.text), reason: localizeGitError(detail)});
}
const withReason = {id: 'vn.git.error.reason', defaultMessage: '{what}: {reason}'};
