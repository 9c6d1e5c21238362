/*
 * Registers two font windows, each imported when its loader is called.
 */
import type {Feature} from '../../features';

export const fonts: Feature = {
  windows: {
    'vn-fonts-window': () => import('./fonts-window'),
    fontsModal: () => import('./project-fonts-window')
  }
};
