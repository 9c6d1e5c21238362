/*
 * Adds a tools menu command that dispatches the opening of the project details window, and
 * registers that window with a loader, so that import() fetches its code on demand.
 */
import {Info} from 'lucide-react';
import type {Feature} from '../../base/feature';
import {openProjectMetadataModal} from '../../base/reducers/modals';

export const projectDetails: Feature = {
  commands: [
    {
      id: 'projectMetadata',
      menu: ['tools', 1, 4],
      icon: Info,
      label: {id: 'vn.menuBar.projectMetadata', defaultMessage: 'Project metadata'},
      run: ({store}) => store.dispatch(openProjectMetadataModal())
    }
  ],
  windows: {projectMetadataModal: () => import('./project-details')}
};
