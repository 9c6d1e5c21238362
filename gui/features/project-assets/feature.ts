/*
 * Adds the project assets window to the tools menu. The command and the start hook come from the
 * same `toolWindow` call, and the window's code is loaded through a dynamic import.
 */
import {FolderTree} from 'lucide-react';
import {toolWindow} from '../../base/commands/tool-window';
import type {Feature} from '../../base/feature';

const WINDOW = 'projectAssetsManagerModal';
const {run, start} = toolWindow(WINDOW, '__oveltProjectAssetsManagerToggle');

export const projectAssets: Feature = {
  commands: [
    {
      id: 'projectAssets',
      menu: ['tools', 2, 3],
      icon: FolderTree,
      label: {id: 'zp.menuBar.projectAssets', defaultMessage: 'Project Assets Manager'},
      run
    }
  ],
  windows: {[WINDOW]: () => import('./project-assets-manager')},
  start
};
