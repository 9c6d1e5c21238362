/*
 * Adds a menu command with the Ctrl+Shift+V shortcut and a window to the editor. Command and
 * window share one key, and the window's code is imported only when its loader is called.
 */
import {Variable} from 'lucide-react';
import {toolWindow} from '../../base/commands/tool-window';
import type {Feature} from '../../base/feature';

const WINDOW = 'variableManagerModal';
const {run, start} = toolWindow(WINDOW, '__vantelleVariableManagerToggle');

export const variableManager: Feature = {
  commands: [
    {
      id: 'variableManager',
      addon: 'variable-manager',
      key: 'Ctrl+Shift+V',
      menu: ['tools', 2, 2],
      icon: Variable,
      label: {id: 'zp.menuBar.variableManager', defaultMessage: 'Variable Manager'},
      run
    }
  ],
  windows: {[WINDOW]: () => import('./window')},
  start
};
