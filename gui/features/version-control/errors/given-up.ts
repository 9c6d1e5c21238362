import {errorText} from '../../../../common/error-text';
import {GitError} from './git-error';

/** The user was asked and did not want to go on. */
export const givenUp = (): DOMException => new DOMException('Given up by the user', 'AbortError');

export const isGivenUp = (error: unknown): boolean => {
  const {name, code} = Object(error) as {name?: unknown; code?: unknown};
  return name === 'AbortError' || code === 'UserCanceledError';
};

/** For `catch`: says in front of the reason what has failed. Who has given up needs no reason. */
export const failed =
  (what: string) =>
  (error: unknown): never => {
    if (isGivenUp(error)) throw givenUp();
    throw error instanceof GitError ? error : new Error(`${what}: ${errorText(error)}`, {cause: error});
  };
