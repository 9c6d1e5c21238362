/*
 * Ties the id project-complexity to a window module imported on demand.
 */
import type {Feature} from '../../feature';

export const projectStatistics: Feature = {windows: {'project-complexity': () => import('./window')}};
