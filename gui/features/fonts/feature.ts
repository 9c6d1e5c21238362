/*
 * Registers two font windows, each imported when first opened, and the start-up hook for project
 * fonts.
 */
import type {Feature} from '../../base/feature';
import {showProjectFonts} from './page-fonts';

export const fonts: Feature = {
  windows: {
    'vn-fonts-window': () => import('./fonts-window'),
    fontsModal: () => import('./project-fonts-window')
  },
  start: showProjectFonts
};
