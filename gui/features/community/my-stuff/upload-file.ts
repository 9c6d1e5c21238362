import {getTokens} from '../../../../ui/accounts/tokens';
import {pageText} from '../../../../ui/locales/page-text';
import {createProject, fillNewProject} from '../new-projects';
import {platformApiOf} from '../platform-api';

/** A project file becomes a project of the platform, or leaves nothing there. */
export async function uploadSb3File(file: File): Promise<{id: string}> {
  const title =
    file.name.replace(/\.sb3$/i, '') || pageText({id: 'vn.community.myStuff.untitled', defaultMessage: 'Untitled'});
  // Another user may sign in meanwhile.
  const {account} = getTokens();
  const id = await createProject(account, {title});
  await fillNewProject(id, account, () => platformApiOf(account).uploadProject(id, file));
  return {id};
}
