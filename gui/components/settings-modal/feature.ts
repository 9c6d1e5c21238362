import type {Feature} from '../../features';

export const settings: Feature = {windows: {settingsModal: () => import('./settings-modal')}};
