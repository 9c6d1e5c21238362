/*
 * Ties the id projectMetadataModal to a window module imported on demand.
 */
import type {Feature} from '../../features';

export const projectDetails: Feature = {windows: {projectMetadataModal: () => import('./project-details')}};
