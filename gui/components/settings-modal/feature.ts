/*
 * Ties the id settingsModal to a window module imported on demand.
 */
import type {Feature} from '../../feature';

export const settings: Feature = {windows: {settingsModal: () => import('./settings-modal')}};
