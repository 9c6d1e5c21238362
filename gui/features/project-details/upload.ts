/*
 * Fetches what the platform knows of the project that is open now. The hook follows the current
 * project, and a change of the project or of the count starts a new request, which moves the state
 * through 'loading' to the record or null.
 */
import {useEffect, useState, useSyncExternalStore} from 'react';
import {guiLog} from '../../../ui/desktop/gui-log';
import {getCurrentProject, subscribeCurrentProject} from '../../opening-and-saving/current-project';
import {projectServices, type Upload} from '../../opening-and-saving/project-services';

/** Null for a project that is not on the platform, and when that does not answer. Asks again for each count. */
export function useUpload(count: number): Upload | 'loading' | null {
  const shown = useSyncExternalStore(subscribeCurrentProject, getCurrentProject);
  const [upload, setUpload] = useState<Upload | 'loading' | null>(null);
  useEffect(() => {
    // Cleared by the cleanup, so a late answer for an earlier project or count cannot replace the
    // newer one.
    let isWanted = true;
    const show = (value: Upload | 'loading' | null): void => {
      if (isWanted) setUpload(value);
    };
    const load = async (): Promise<void> => {
      if (!shown?.id || !projectServices.platform) return show(null);
      show('loading');
      const platform = await projectServices.platform();
      show((await platform.getProject(shown.id)).project);
    };
    // Catches a failure of either await, which would otherwise leave the state at 'loading'.
    load().catch(error => {
      guiLog.warn('The platform does not tell the size of the project:', error);
      show(null);
    });
    return () => {
      isWanted = false;
    };
  }, [count, shown]);
  return upload;
}
