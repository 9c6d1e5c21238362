/*
 * Offers one toggle for the project assets window in two ways: as a menu command and as a function
 * on the browser's window object. Both read the store's modal state when they run, so either can
 * close what the other opened.
 */
import {FolderTree} from 'lucide-react';
import type {Command} from '../../commands/command';
import type {Feature} from '../../features';
import {closeModal, openModal} from '../../reducers/modals';

const WINDOW = 'projectAssetsManagerModal';

const toggleWindow: Command = {
  id: 'projectAssets',
  menu: ['tools', 2, 3],
  icon: FolderTree,
  label: {id: 'zp.menuBar.projectAssets', defaultMessage: 'Project Assets Manager'},
  run: ({store}) => store.dispatch(store.getState().scratchGui.modals[WINDOW] ? closeModal(WINDOW) : openModal(WINDOW))
};

type Toggling = Window & {__oveltProjectAssetsManagerToggle?: (() => void) | null};

export const projectAssets: Feature = {
  commands: [toggleWindow],
  windows: {[WINDOW]: () => import('./project-assets-manager')},
  start(editor) {
    const page: Toggling = window;
    const toggle = (): void => void toggleWindow.run(editor);
    page.__oveltProjectAssetsManagerToggle = toggle;
    return () => {
      // A later start may have put its own function here; that one has to stay.
      if (page.__oveltProjectAssetsManagerToggle === toggle) page.__oveltProjectAssetsManagerToggle = null;
    };
  }
};
