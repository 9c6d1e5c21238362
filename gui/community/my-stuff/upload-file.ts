import {getTokens} from '../../../ui/accounts/tokens';
import {pageText} from '../../../ui/locales/page-text';
import {platformApiOf} from '../platform-api';

/** A project file becomes a project of the platform, or leaves nothing there. */
export async function uploadSb3File(file: File): Promise<{id: string}> {
  const title =
    file.name.replace(/\.sb3$/i, '') || pageText({id: 'vn.community.myStuff.untitled', defaultMessage: 'Untitled'});
  // Another user may sign in meanwhile.
  const platformApi = platformApiOf(getTokens().account);
  const {id} = await platformApi.createProject({title});
  try {
    await platformApi.uploadProject(id, file);
  } catch (error) {
    await platformApi.deleteProject(id).catch(() => {});
    throw error;
  }
  return {id};
}
