import type {Feature} from '../../features';

export const sounds: Feature = {windows: {soundRecorder: () => import('./sound-recorder')}};
