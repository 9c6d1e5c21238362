/*
 * Puts a command in the edit menu that opens the username window, whose code is loaded only on
 * demand through a dynamic import.
 */
import {UserPen} from 'lucide-react';
import {defineMessages} from 'react-intl';
import {isDesktopApp} from '../../../ui/desktop/is-desktop-app';
import {pageText} from '../../../ui/locales/page-text';
import type {Feature} from '../../features';
import {openUsernameModal} from '../../reducers/modals';

const messages = defineMessages({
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
      label: {id: 'zp.menuBar.changeUsername', defaultMessage: 'Change Username'},
      run: editor => {
        // The running state is read at the click, not when the command is made. Only outside the
        // desktop app does a running project block the change.
        if (editor.store.getState().scratchGui.vmStatus.running && !isDesktopApp())
          alert(pageText(messages.runningUsername));
        else editor.store.dispatch(openUsernameModal());
      }
    }
  ],
  windows: {usernameModal: () => import('./username-window')}
};
