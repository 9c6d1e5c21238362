/*
 * Tells whether the editor runs on a page of the platform and, if so, fetches the record of the
 * project shown there; a failure is logged and answered like no project, with null.
 */
import {guiLog} from '../../../../ui/desktop/gui-log';
import {projectServices, type Platform, type PlatformProject} from '../../../opening-and-saving/project-services';

function isPlatformPage(): boolean {
  const query = new URLSearchParams(location.search);
  return query.has('vn_assets') || query.has('platform_project') || location.hash.startsWith('#ov-');
}

/** The platform's project that the editor shows, if it shows one. */
export async function getPlatformProject(): Promise<{platform: Platform; project: PlatformProject} | null> {
  if (!isPlatformPage() || !projectServices.platform) return null;
  try {
    const platform = await projectServices.platform();
    const project = platform.getCurrentProject();
    // A missing project is passed on as it is.
    return project && {platform, project};
  } catch (error) {
    guiLog.warn('The record of the platform cannot be read:', error);
    return null;
  }
}
