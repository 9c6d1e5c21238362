/*
 * Offers the sound recorder window, whose code is imported on demand.
 */
import type {Feature} from '../../base/feature';

export const sounds: Feature = {windows: {soundRecorder: () => import('./sound-recorder')}};
