import type {Feature} from '../../features';

export const projectStatistics: Feature = {windows: {'project-complexity': () => import('./window')}};
