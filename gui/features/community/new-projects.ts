import {ApiError, requestOnce} from '../../../ui/accounts/accounts-client';
import {path} from '../../../ui/accounts/service';
import {getTokens, signedInUser} from '../../../ui/accounts/tokens';
import {jsonSetting} from '../../../ui/preferences/setting';
import {platformApiOf} from './platform-api';

/** Projects that stand empty on the platform until their first upload has arrived: their users by id. */
const emptyProjects = jsonSetting<Record<string, string>>('vn:empty-projects', {}, stored =>
  Object.fromEntries(Object.entries(stored).map(([id, user]) => [id, String(user)]))
);

function note(id: string, user?: string): void {
  const {[id]: _, ...others} = emptyProjects.get();
  emptyProjects.set(user === undefined ? others : {...others, [id]: user});
}

/** Shared by all saves that fill the project, and held no longer than their pages live. */
const lockOf = (id: string): string => `vn:new-project:${id}`;

/** The title of a project that may have been made although no answer has come. */
let unanswered: {account: string; title: string} | null = null;

/** Makes an empty project, for `fillNewProject`. */
export async function createProject(account: string, fields: {title: string; scratchOrigin?: string}): Promise<string> {
  const api = platformApiOf(account);
  if (unanswered?.account === account) {
    const {title} = unanswered;
    const {projects} = await api.myProjects(signedInUser.get()!.username);
    const found = projects.find((project: any) => project.title === title && project.sizeBytes === 0);
    if (found && title !== fields.title) await api.updateProject(found.id, {title: fields.title});
    unanswered = null;
    if (found) return String(found.id);
  }
  try {
    return String((await api.createProject(fields)).id);
  } catch (error) {
    if (!(error instanceof ApiError) || error.status >= 500) unanswered = {account, title: fields.title};
    throw error;
  }
}

/** Its first upload has not arrived yet, as far as this computer knows. */
export const isEmptyProject = (id: string): boolean => id in emptyProjects.get();

/** Gives an empty project its content. If that fails, the account keeps no empty project: `onRemoved` hears of it. */
export async function fillNewProject<T>(
  id: string,
  account: string,
  fill: () => Promise<T>,
  onRemoved?: () => void
): Promise<T> {
  try {
    return await navigator.locks.request(lockOf(id), {mode: 'shared'}, async () => {
      note(id, signedInUser.get()?.id);
      const filled = await fill();
      note(id);
      return filled;
    });
  } catch (error) {
    if (await removeIfEmpty(id, account)) onRemoved?.();
    throw error;
  }
}

/**
 * Answers whether the project is gone. The upload may have arrived, and only its answer not. While another save fills the
 * project, or when the service cannot be asked, it stays, to be filled or removed later.
 */
const removeIfEmpty = (id: string, account: string): Promise<boolean> =>
  navigator.locks.request(lockOf(id), {ifAvailable: true}, async lock => {
    if (!lock) return false;
    const at = path`/projects/${id}`;
    try {
      const {project} = await requestOnce(at, {account, cache: false});
      const isEmpty = project.sizeBytes === 0;
      if (isEmpty) await requestOnce(at, {method: 'DELETE', account});
      note(id);
      return isEmpty;
    } catch (error) {
      const isGone = error instanceof ApiError && error.status === 404;
      if (isGone) note(id);
      return isGone;
    }
  });

/** Those whose upload ended with the application, or with the connection. */
export async function removeEmptyProjects(user: string): Promise<void> {
  const {account} = getTokens();
  const own = Object.entries(emptyProjects.get()).filter(([, owner]) => owner === user);
  for (const [id] of own) await removeIfEmpty(id, account);
}
