import {ApiError, requestOnce} from '../../../ui/accounts/accounts-client';
import {path} from '../../../ui/accounts/service';
import {signedInUser} from '../../../ui/accounts/tokens';
import {jsonSetting} from '../../../ui/preferences/setting';
import {platformApi} from './platform-api';

/** Projects that stand empty on the platform until their first upload has arrived: their users by id. */
const emptyProjects = jsonSetting<Record<string, string>>('vn:empty-projects', {}, stored =>
  Object.fromEntries(Object.entries(stored).map(([id, user]) => [id, String(user)]))
);

function note(id: string, user?: string): void {
  const {[id]: _, ...others} = emptyProjects.get();
  emptyProjects.set(user === undefined ? others : {...others, [id]: user});
}

/** The page holds it while it fills the project, and no longer than it lives. */
const lockOf = (id: string): string => `vn:new-project:${id}`;

/** Gives a project that has just been made its content. If that fails, the account keeps no empty project. */
export function fillNewProject<T>(id: string, account: string, fill: () => Promise<T>): Promise<T> {
  return navigator.locks.request(lockOf(id), async () => {
    note(id, signedInUser.get()?.id);
    try {
      const filled = await fill();
      note(id);
      return filled;
    } catch (error) {
      await requestOnce(path`/projects/${id}`, {method: 'DELETE', account}).then(
        () => note(id),
        () => {}
      );
      throw error;
    }
  });
}

/** Those whose upload ended with the application, or with the connection. */
export async function removeEmptyProjects(user: string): Promise<void> {
  const own = Object.entries(emptyProjects.get()).filter(([, owner]) => owner === user);
  for (const [id] of own) {
    await navigator.locks.request(lockOf(id), {ifAvailable: true}, async lock => {
      if (!lock) return;
      try {
        const {project} = await platformApi.getProject(id);
        // The upload may have arrived, and only its answer not.
        if (project.sizeBytes === 0) await platformApi.deleteProject(id);
        note(id);
      } catch (error) {
        if (error instanceof ApiError && error.status === 404) note(id);
      }
    });
  }
}
