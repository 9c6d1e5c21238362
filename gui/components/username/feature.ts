import type {Feature} from '../../features';

export const username: Feature = {windows: {usernameModal: () => import('./username-window')}};
