/*
 * Registers the settings window, whose code is imported only when asked for.
 */
import type {Feature} from '../../base/feature';

export const settings: Feature = {windows: {settingsModal: () => import('./settings-modal')}};
