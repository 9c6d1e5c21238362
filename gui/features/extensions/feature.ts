/*
 * Declares the commands and windows for adding and managing extensions. A command joins its id,
 * shortcut and menu place with whatever libraryAccess returns for a window name and an opener
 * name. The windows record maps such names to loaders that import the window's code when they are
 * called.
 */
import {Blocks, Puzzle} from 'lucide-react';
import {libraryAccess} from '../../base/commands/library-access';
import type {Feature} from '../../base/feature';

/** What adds blocks to a project, and what takes them away. */
export const extensions: Feature = {
  commands: [
    {
      id: 'extensionLibrary',
      key: 'Ctrl+.',
      ...libraryAccess('extensionLibrary', 'openExtensionLibrary'),
      label: {id: 'shortcut.extensionLibrary', defaultMessage: 'Open Extension Library'},
      menu: ['tools', 4, 1],
      icon: Blocks,
      menuLabel: {id: 'zp.menuBar.extensions.addImport', defaultMessage: 'Add Extension'},
      searchId: 'open-extensions',
      keywords: ['extension', 'library', 'add', 'pen', 'music']
    },
    {
      id: 'extensionManager',
      key: 'Ctrl+Shift+E',
      ...libraryAccess('extensionManagerModal', 'openExtensionManagerModal'),
      label: {id: 'shortcut.extensionManager', defaultMessage: 'Extension Manager'},
      menu: ['tools', 4, 2],
      icon: Puzzle,
      menuLabel: {id: 'zp.menuBar.extensions.manage', defaultMessage: 'Manage Extensions'},
      searchId: 'manage-extensions',
      keywords: ['extension', 'manager', 'remove', 'reorder']
    }
  ],
  windows: {
    // The keys are the names by which a window is opened: extensionLibrary and
    // extensionManagerModal must match the first argument of libraryAccess above.
    extensionLibrary: () => import('./library/extension-library'),
    // The two custom windows have no command in this record.
    customExtensionModal: () => import('./custom/custom-extension'),
    customGalleryModal: () => import('./custom/custom-gallery'),
    extensionManagerModal: () => import('./manager/extension-manager')
  }
};
