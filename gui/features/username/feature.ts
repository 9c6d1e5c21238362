/*
 * Adds the command for changing the username to the edit menu and registers the window that it
 * opens. The window's code is imported on demand.
 */
import {UserPen} from 'lucide-react';
import {defineMessages} from 'react-intl';
import {isDesktopApp} from '../../../ui/desktop/is-desktop-app';
import {pageText} from '../../../ui/locales/page-text';
import {showAlert} from '../../base/dialogs/simple-dialogs';
import type {Feature} from '../../base/feature';
import {openUsernameModal} from '../../base/reducers/modals';

const messages = defineMessages({
  title: {id: 'zp.menuBar.changeUsername', defaultMessage: 'Change Username'},
  runningUsername: {
    id: 'zp.changeUsername.cannotChangeWhileRunning',
    defaultMessage: 'Username cannot be changed while the project is running.'
  }
});

export const username: Feature = {
  commands: [
    {
      id: 'changeUsername',
      menu: ['edit', 3, 2],
      icon: UserPen,
      label: messages.title,
      // The state is read when the command is run, so it is the current one. While the project
      // runs, an alert takes the place of the window, except in the desktop app, where the name
      // can be changed at any time.
      run: editor => {
        if (editor.store.getState().scratchGui.vmStatus.running && !isDesktopApp())
          void showAlert(pageText(messages.title), pageText(messages.runningUsername));
        else editor.store.dispatch(openUsernameModal());
      }
    }
  ],
  windows: {usernameModal: () => import('./username-window')}
};
