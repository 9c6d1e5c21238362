/*
 * Registers two help commands and the window they open; both dispatch openHelpModal, one with no
 * topic and one with a topic id, and the window's module loads through a dynamic import when it is
 * asked for.
 */
import {CircleHelp} from 'lucide-react';
import type {Feature} from '../../base/feature';
import {openHelpModal} from '../../base/reducers/modals';

export const help: Feature = {
  commands: [
    {
      id: 'help',
      menu: ['edit', 4, 1],
      icon: CircleHelp,
      label: {id: 'vn.menuBar.help', defaultMessage: 'Help'},
      searchId: 'open-help',
      keywords: ['help', 'docs', 'documentation', 'guide', 'support'],
      run: ({store}) => store.dispatch(openHelpModal())
    },
    {
      id: 'help-blocks',
      label: {id: 'middle-click-popup/action-help-blocks', defaultMessage: 'Help with blocks'},
      keywords: ['help', 'blocks', 'docs', 'reference', 'palette'],
      // The id must be that of a topic in the help list, which the help test checks; for an
      // unknown id the window falls back to the first topic found.
      run: ({store}) => store.dispatch(openHelpModal('blocks-palette'))
    }
  ],
  windows: {helpModal: () => import('./help-window')}
};
