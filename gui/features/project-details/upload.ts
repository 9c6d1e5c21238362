import {useEffect, useState} from 'react';
import {guiLog} from '../../../ui/desktop/gui-log';
import {projectServices, type Upload} from '../../opening-and-saving/project-services';

/** Null for a project that is not on the platform, and when that does not answer. Asks again for each count. */
export function useUpload(count: number): Upload | 'loading' | null {
  const [upload, setUpload] = useState<Upload | 'loading' | null>(null);
  useEffect(() => {
    let isWanted = true;
    const show = (value: Upload | 'loading' | null): void => {
      if (isWanted) setUpload(value);
    };
    const load = async (): Promise<void> => {
      const platform = await projectServices.platform?.();
      const id = platform?.getCurrentProjectId();
      if (!id) return;
      show('loading');
      show((await platform!.getProject(id)).project);
    };
    load().catch(error => {
      guiLog.warn('The platform does not tell the size of the project:', error);
      show(null);
    });
    return () => {
      isWanted = false;
    };
  }, [count]);
  return upload;
}
