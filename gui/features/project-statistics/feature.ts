/*
 * Registers the complexity analysis window, whose code import() loads on demand.
 */
import type {Feature} from '../../base/feature';

export const projectStatistics: Feature = {windows: {'project-complexity': () => import('./window')}};
