/*
 * Registers the help window, imported when its loader is called.
 */
import type {Feature} from '../../features';

export const help: Feature = {windows: {helpModal: () => import('./help-window')}};
