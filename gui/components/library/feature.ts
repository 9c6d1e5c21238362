/*
 * Registers the library windows, each imported when its loader is called. The one for tips exists
 * only if there are decks.
 */
import type {Feature} from '../../features';
import {decks} from '../../lib/tutorial-decks';

export const libraries: Feature = {
  windows: {
    spriteLibrary: () => import('./sprite-library'),
    costumeLibrary: () => import('./costume-library'),
    backdropLibrary: () => import('./backdrop-library'),
    soundLibrary: () => import('./sound-library'),
    ...(Object.keys(decks).length > 0 && {tipsLibrary: () => import('./tips-library')})
  }
};
