/*
 * Adds the platform to the editor: two commands in the file menu, the account item, three windows
 * and a start hook. The larger parts are behind dynamic imports and load only when used. Label,
 * availability and action of the save command all come from actionOf, which combines the current
 * project with the store's changed flag.
 */
import {CloudUpload, ExternalLink} from 'lucide-react';
import {hasAccounts} from '../../../ui/accounts/service';
import {addresses} from '../../../ui/desktop/brand';
import type {Editor} from '../../base/commands/command';
import {loadOrTell} from '../../base/dialogs/not-loaded';
import type {Feature} from '../../base/feature';
import {projectServices} from '../../opening-and-saving/project-services';
import {getCurrentProject, getSaveAction, type SaveAction} from '../../opening-and-saving/current-project';
import {CommunityItem} from './community-item';
import {followPlatform} from './follow-platform';
import {communityProjectPath, openCommunityPage} from './links';
import {MY_STUFF_WINDOW, NOTIFICATIONS_WINDOW} from './window-ids';
import {SHARE_WINDOW, shareTitles} from './share-request';

const isReady = ({store}: Editor): boolean => hasAccounts && store.getState().scratchGui.talvo.status === 'ready';
const actionOf = ({store}: Editor): SaveAction | null =>
  getSaveAction(getCurrentProject(), store.getState().scratchGui.projectChanged);

// In a build without accounts, this leaves the platform service unset.
if (hasAccounts) projectServices.platform = () => import('./platform');

/** Projects are kept on the platform, and shared there. */
export const community: Feature = {
  commands: [
    {
      id: 'saveToPlatform',
      menu: ['file', 3, 1],
      icon: CloudUpload,
      keywords: ['ovelt', 'share', 'publish', 'upload', 'online'],
      // The label falls back to the one for saving, as it can be asked for even when there is no
      // action.
      label: editor => shareTitles[actionOf(editor) ?? 'save'],
      isOffered: editor => isReady(editor) && actionOf(editor) !== null,
      async run(editor) {
        // The result can be empty when the module does not load, in which case nothing more
        // happens.
        const saving = await loadOrTell(import('./save-smart'));
        saving?.askToSave(editor.store, actionOf(editor)!);
      }
    },
    {
      id: 'projectPage',
      menu: ['file', 3, 2],
      icon: ExternalLink,
      label: {id: 'vn.menuBar.projectPage', defaultMessage: 'See project page'},
      // The last condition is what lets run() read the project's id without a check.
      isOffered: editor => isReady(editor) && addresses.communitySite !== '' && getCurrentProject() !== null,
      run: () => openCommunityPage(communityProjectPath(getCurrentProject()!.id))
    }
  ],
  AccountItem: CommunityItem,
  windows: {
    [SHARE_WINDOW]: () => import('./share-window'),
    [NOTIFICATIONS_WINDOW]: () => import('./notifications-window'),
    [MY_STUFF_WINDOW]: () => import('./my-stuff/my-stuff-window')
  },
  start: followPlatform
};
