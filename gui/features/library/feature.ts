/*
 * Registers the library windows and the shortcuts for three of them. Each window is a function
 * around a dynamic import, so its module loads only when that function is called. The tutorials
 * window joins only if there are decks: spreading `false` adds nothing to the object.
 */
import {libraryAccess} from '../../base/commands/library-access';
import type {Feature} from '../../base/feature';
import {decks} from '../tutorials/decks';

export const libraries: Feature = {
  commands: [
    {
      id: 'spriteLibrary',
      key: 'Ctrl+Shift+A',
      ...libraryAccess('spriteLibrary', 'openSpriteLibrary'),
      label: {id: 'shortcut.spriteLibrary', defaultMessage: 'Open Sprite Library'}
    },
    {
      id: 'costumeLibrary',
      key: 'Ctrl+Shift+C',
      ...libraryAccess('costumeLibrary', 'openCostumeLibrary'),
      label: {id: 'shortcut.costumeLibrary', defaultMessage: 'Open Costume Library'}
    },
    {
      id: 'soundLibrary',
      key: 'Ctrl+Shift+M',
      ...libraryAccess('soundLibrary', 'openSoundLibrary'),
      label: {id: 'shortcut.soundLibrary', defaultMessage: 'Open Sound Library'}
    }
  ],
  windows: {
    spriteLibrary: () => import('./sprite-library'),
    costumeLibrary: () => import('./costume-library'),
    // This one has no shortcut among the commands above.
    backdropLibrary: () => import('./backdrop-library'),
    soundLibrary: () => import('./sound-library'),
    ...(Object.keys(decks).length > 0 && {tipsLibrary: () => import('./tips-library')})
  }
};
