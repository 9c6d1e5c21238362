/*
 * Puts two entries for restore points into the file menu, one to open their window and one to make
 * a point at once, and has the window's code imported only when it is asked for.
 */
import {Camera, History} from 'lucide-react';
import type {Feature} from '../../base/feature';
import {openRestorePointModal} from '../../base/reducers/modals';

export const restorePoints: Feature = {
  commands: [
    {
      id: 'restorePoints',
      key: 'Ctrl+Shift+P',
      category: 'file',
      action: ['redux', 'openRestorePointModal'],
      label: {id: 'shortcut.restorePoints', defaultMessage: 'Restore Points'},
      menu: ['file', 7, 1],
      icon: History,
      menuLabel: {id: 'zp.menuBar.restorePoints', defaultMessage: 'Restore points'},
      run: ({store}) => store.dispatch(openRestorePointModal())
    },
    {
      id: 'createRestorePoint',
      menu: ['file', 7, 2],
      icon: Camera,
      keepsMenu: true,
      label: {id: 'zp.menuBar.createRestorePoint', defaultMessage: 'Create restore point'},
      // The controller listens for this event once it is started.
      run: ({vm}) => vm.emit('TRIGGER_MANUAL_RESTORE_POINT')
    }
  ],
  windows: {restorePointModal: () => import('./window')}
};
