/*
 * Describes live collaboration to the editor in one object: a command in the tools menu that opens
 * the modal through the store, an overlay, and the members' avatars for the account item.
 */
import {UsersRound} from 'lucide-react';
import type {Feature} from '../../base/feature';
import {openCollaborationModal} from '../../base/reducers/collaboration';
import {CollaboratorAvatars} from './presence/avatars';
import {CollaborationOverlay} from './window/collaboration-overlay';

export const collaboration: Feature = {
  commands: [
    {
      id: 'collaboration',
      menu: ['tools', 1, 3],
      icon: UsersRound,
      label: {id: 'zp.menuBar.collaboration', defaultMessage: 'Live Collaboration'},
      keywords: ['room', 'together', 'host', 'join', 'multiplayer'],
      run: ({store}) => store.dispatch(openCollaborationModal())
    }
  ],
  Overlay: CollaborationOverlay,
  AccountItem: CollaboratorAvatars
};
