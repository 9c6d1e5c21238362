/*
 * Ties the id soundRecorder to a window module imported on demand.
 */
import type {Feature} from '../../feature';

export const sounds: Feature = {windows: {soundRecorder: () => import('./sound-recorder')}};
